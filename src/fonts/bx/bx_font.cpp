/*
 * Turns the bytes of a font file into a map from characters to stitch glyphs. The packed letters
 * are located behind a marker, unpacked under a size limit and parsed; name, notice and usage come
 * from the unpacked header. The reference height is taken last, as it is measured on the finished
 * map. Lookup afterwards falls back to the other case of a letter.
 */
#include "fonts/bx/bx_font.h"

#include <algorithm>

#include "base/encodings/compression.h"
#include "base/error.h"
#include "base/files/files.h"
#include "base/files/paths.h"
#include "base/text/unicode.h"
#include "fonts/bx/bx_letters.h"
#include "fonts/bx/bx_texts.h"

namespace purnel {

namespace {

constexpr std::string_view bzip2_block_magic = "\x31\x41\x59\x26\x53\x59";
// Counted from the start of the marker: 16 characters, one byte and the four of the size.
constexpr std::size_t marker_to_letters = 21;
constexpr std::size_t most_unpacked = std::size_t{256} << 20;

/// The marker may also stand where no letters follow.
std::string_view packed_letters(std::string_view file) {
  for (std::size_t at = file.find(bx_marker); at != file.npos;
       at = file.find(bx_marker, at + bx_marker.size())) {
    // Clamped because `substr` throws beyond the end. A marker too near the end gives an empty
    // view, which fails the test below, and the search goes on.
    std::string_view packed = file.substr(std::min(at + marker_to_letters, file.size()));
    if (packed.starts_with(bzip2_block_magic)) return packed;
  }
  throw Error("its letters aren't there (a native BX font, made of shapes, can't be read)");
}

Bytes unpacked_letters(std::string_view file) {
  // Puts back the four bytes that the file leaves out. The 9 declares the largest block size, so
  // blocks packed with a smaller one fit as well.
  std::string stream = "BZh9" + std::string(packed_letters(file));
  std::optional<Bytes> letters =
      with_context("unpacking its letters", [&] { return bunzip2(as_bytes(stream), most_unpacked); });
  if (!letters) throw Error("its unpacked letters exceed the size limit");
  return std::move(*letters);
}

template <class Counts>
double tallest(const BxFont& font, Counts counts) {
  // Starting from 0 makes "no such letter" and "nothing above the baseline" the same answer, which
  // the caller takes as a sign to try the next group.
  double height = 0;
  for (const auto& [character, glyph] : font.letters) {
    if (counts(character)) height = std::max(height, glyph.height());
  }
  return height;
}

/// That of a capital with a flat top, if there is one.
double reference_height(const BxFont& font) {
  for (char32_t flat : {U'H', U'I', U'E'}) {
    if (double height = tallest(font, [flat](char32_t c) { return c == flat; }); height > 0) return height;
  }
  if (double height = tallest(font, is_upper_case); height > 0) return height;
  if (double height = tallest(font, [](char32_t) { return true; }); height > 0) return height;
  throw Error("its letters have no height");
}

std::optional<char32_t> other_case(char32_t character) {
  std::string own;
  push_character(own, character);
  std::string other = is_lower_case(character) ? to_upper(own) : to_lower(own);
  // A letter whose other case is written with several characters has no single key to look up.
  if (character_count(other) != 1) return std::nullopt;
  std::string_view rest = other;
  return take_character(rest);
}

}  // namespace

const BxGlyph* BxFont::glyph(char32_t character) const {
  auto found = letters.find(character);
  // Without another case the same key is looked up again, fails again and ends in null.
  if (found == letters.end()) found = letters.find(other_case(character).value_or(character));
  return found == letters.end() ? nullptr : &found->second;
}

BxFont parse_bx_font(ByteView bytes, std::string_view fallback_name) {
  if (!as_text(bytes).starts_with("BX001")) throw Error("not a BX font");
  std::vector<BxGlyph> glyphs = read_bx_letters(unpacked_letters(as_text(bytes)));
  if (glyphs.empty()) throw Error("no letters (a native BX font, made of shapes, can't be read)");
  std::ranges::stable_sort(glyphs, {}, &BxGlyph::order);

  BxFont font;
  font.name = bx_font_name(bytes, fallback_name);
  font.notice = bx_header_value(bytes, "(c)");
  font.usage = bx_header_value(bytes, "usage");
  // `try_emplace` keeps the first glyph of each character. After the stable sort that is the one
  // with the lowest order, or the earlier in the file where orders are equal.
  for (BxGlyph& glyph : glyphs) font.letters.try_emplace(glyph.character, std::move(glyph));
  font.letter_height = reference_height(font);
  return font;
}

BxFont load_bx_font(const std::filesystem::path& path) {
  return with_context("reading " + path_text(path),
                      [&] { return parse_bx_font(read_file(path), design_name(path)); });
}

std::string bx_font_name(ByteView bytes, std::string_view fallback_name) {
  std::string name = clean_font_name(bx_header_value(bytes, "installName").value_or(""));
  return name.empty() ? clean_font_name(fallback_name) : name;
}

}  // namespace purnel
