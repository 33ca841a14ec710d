/*
 * Tables that pair the words of the settings grammar with enum values, flag bits or fields of
 * Params, and two searches over them. find_word goes from a word to its value and serves the
 * readers; word_of goes back from a value to its word and serves the writer. Both walk a table
 * from the front, so the order of its rows decides which word is written. The match is exact, so
 * upper case or blanks have to be dealt with before a text gets here.
 */
#pragma once

#include <cstddef>
#include <optional>
#include <string_view>

#include "params/params.h"

namespace purnel {

/// A word of the settings grammar. Where several stand for one value, the first is the one written.
template <class Value>
struct SettingsWord {
  // A view of a string literal, so the views that word_of hands out stay valid for the whole run.
  std::string_view text;
  Value value;
};

// A new StitchKind needs a row here: without one kind_word gives an empty text, and params_text
// adds that as an empty token. The comparison goes byte by byte, so "appliqué" matches just the
// same encoding of its last letter.
inline constexpr SettingsWord<StitchKind> kind_words[] = {
    {"fill", StitchKind::Fill},          {"tatami", StitchKind::Fill},
    {"satin", StitchKind::Satin},        {"run", StitchKind::Run},
    {"running", StitchKind::Run},        {"skip", StitchKind::Skip},
    {"off", StitchKind::Skip},           {"nostitch", StitchKind::Skip},
    {"contour", StitchKind::Contour},    {"blanket", StitchKind::Blanket},
    {"estitch", StitchKind::Blanket},    {"applique", StitchKind::Applique},
    {"appliqué", StitchKind::Applique},  {"manual", StitchKind::Manual},
    {"meander", StitchKind::Meander},    {"ripple", StitchKind::Ripple},
    {"cross", StitchKind::Cross},        {"crossstitch", StitchKind::Cross},
    {"cross-stitch", StitchKind::Cross}, {"tartan", StitchKind::Tartan},
    {"plaid", StitchKind::Tartan},       {"motif", StitchKind::Motif},
    {"photo", StitchKind::Photo}};

// "satin" stands first and is therefore what params_text writes for Plain, as "style=satin". The
// same word is also a stitch kind; the key keeps the two apart, since a kind is written without
// one.
inline constexpr SettingsWord<StitchStyle> style_words[] = {{"satin", StitchStyle::Plain},
                                                            {"plain", StitchStyle::Plain},
                                                            {"s", StitchStyle::SStitch},
                                                            {"sstitch", StitchStyle::SStitch},
                                                            {"s-stitch", StitchStyle::SStitch},
                                                            {"zigzag", StitchStyle::Zz},
                                                            {"zz", StitchStyle::Zz}};

/// The reader drops blanks and hyphens first: "brick-by-row" is "brickbyrow".
inline constexpr SettingsWord<TileLayout> layout_words[] = {{"grid", TileLayout::Grid},
                                                            {"brick", TileLayout::Brick},
                                                            {"brickrow", TileLayout::Brick},
                                                            {"brickbyrow", TileLayout::Brick},
                                                            {"brickcol", TileLayout::BrickColumn},
                                                            {"brickcolumn", TileLayout::BrickColumn},
                                                            {"brickbycolumn", TileLayout::BrickColumn},
                                                            {"hex", TileLayout::Hex},
                                                            {"hexrow", TileLayout::Hex},
                                                            {"hexbyrow", TileLayout::Hex},
                                                            {"hexcol", TileLayout::HexColumn},
                                                            {"hexcolumn", TileLayout::HexColumn},
                                                            {"hexbycolumn", TileLayout::HexColumn}};

inline constexpr SettingsWord<AppliqueStep> step_words[] = {{"placement", AppliqueStep::Placement},
                                                            {"tackdown", AppliqueStep::TackDown},
                                                            {"cover", AppliqueStep::Cover}};

// "run" is in kind_words too, so this table is meant for the value of "join=" and not for a bare
// word.
inline constexpr SettingsWord<JoinMode> join_words[] = {{"jump", JoinMode::Jump}, {"run", JoinMode::Run}};

// These words must stay one character long. parse_letters cuts the last character off an item and
// looks it up here: "12t" is letter 12 with Trim. A longer word could be written but not read
// back.
inline constexpr SettingsWord<LetterJoin> letter_join_words[] = {
    {"t", LetterJoin::Trim}, {"j", LetterJoin::Jump}, {"r", LetterJoin::Run}};

// "contour" comes before "edge", so "ul=edge" is written back as "ul=contour"; both read as the
// same flag. flags_text asks for the words of single bits, so a row whose value joined several
// bits could be read but would not be written.
inline constexpr SettingsWord<SatinUnderlayFlags> satin_underlay_words[] = {
    {"center", satin_underlay::center}, {"c", satin_underlay::center}, {"contour", satin_underlay::edge},
    {"edge", satin_underlay::edge},     {"e", satin_underlay::edge},   {"zigzag", satin_underlay::zigzag},
    {"z", satin_underlay::zigzag}};

inline constexpr SettingsWord<FillUnderlayFlags> fill_underlay_words[] = {{"walk", fill_underlay::walk},
                                                                          {"w", fill_underlay::walk},
                                                                          {"rows", fill_underlay::rows},
                                                                          {"r", fill_underlay::rows}};

/// A flag that also works as a bare word: "border" is "border=1".
struct SettingsFlag {
  // What stands in the text, which may differ from the field's name: "nobg" sets no_background.
  std::string_view text;
  // A pointer to the member, so one loop over the table can reach whichever field a word names.
  // The field is optional because unset and false are different states.
  std::optional<bool> Params::*field;
};
// The writer doesn't use this table: params_text names its flags one by one. A new row therefore
// needs a line there as well, or the setting is lost when it is written.
inline constexpr SettingsFlag settings_flags[] = {{"cut", &Params::cut},
                                                  {"trim", &Params::trim},
                                                  {"stop", &Params::stop},
                                                  {"even", &Params::even},
                                                  {"nobg", &Params::no_background},
                                                  {"border", &Params::border},
                                                  {"spiral", &Params::spiral},
                                                  {"mitred", &Params::mitred},
                                                  {"overlap", &Params::overlap},
                                                  {"trimbefore", &Params::trim_before}};

// The array is taken by reference so that its length is deduced and no caller has to pass it. No
// match gives nothing rather than a default value, which lets parse_flags refuse an unknown word.
template <class Value, std::size_t count>
std::optional<Value> find_word(const SettingsWord<Value> (&words)[count], std::string_view text) {
  for (const SettingsWord<Value>& word : words) {
    if (word.text == text) return word.value;
  }
  return std::nullopt;
}

/// The word that is written for a value.
template <class Value, std::size_t count>
std::string_view word_of(const SettingsWord<Value> (&words)[count], Value value) {
  // Stopping at the first match is what picks the written word: Skip has the rows "skip", "off"
  // and "nostitch" and gives "skip".
  for (const SettingsWord<Value>& word : words) {
    if (word.value == value) return word.text;
  }
  // A value without a row gives an empty text, and Tokens::choice would then write the key and "="
  // with nothing after it.
  return {};
}

}  // namespace purnel
