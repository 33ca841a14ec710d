/*
 * Cuts the unpacked stream into letters. A search finds one plausible stitch record after another,
 * and the bytes between the end of one and the start of the next are that letter's properties,
 * from which baseline, order and character are picked by tag. A doubtful record is passed over and
 * a letter lacking a part is dropped, while a bad letter count or too many points ends the reading
 * with an error.
 */
#include "fonts/bx/bx_letters.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <string>
#include <string_view>

#include "base/error.h"
#include "base/text/unicode.h"
#include "fonts/bx/bx_texts.h"
#include "geom/box.h"

namespace purnel {

namespace {

using namespace std::string_view_literals;

constexpr std::string_view record_tag = "\2\0\0\0\2\0\0\0"sv;
constexpr std::uint32_t begins_line = 2;

constexpr std::size_t most_letters = 10'000;
constexpr std::size_t most_entries = 10'000;
constexpr std::size_t most_points_in_a_letter = 1'000'000;
constexpr double farthest_point = 10'000'000;

/// Those of refused records count too, or a few packed bytes could have the same million read again and
/// again. A large font has a twentieth of these.
constexpr std::size_t most_points = 10'000'000;

// `start` and `end` are offsets in the whole stream: `start` is that of the tag, `end` is where
// the properties begin.
struct StitchRecord {
  std::vector<Polyline> lines;
  std::size_t start = 0;
  std::size_t end = 0;
};

bool is_flag(std::uint32_t flag) {
  // The line bit may come with each of the three values, so it is cleared first: 0x10002 passes as
  // 0x10000, but 0x10001 is refused.
  flag &= ~begins_line;
  return flag == 0 || flag == 0x10000 || flag == 0x20000;
}

// One search has to serve the whole stream, since it carries the running total of points that the
// limit applies to.
class RecordSearch {
 public:
  explicit RecordSearch(ByteView stream) : stream_(stream) {}

  std::optional<StitchRecord> next(std::size_t from) {
    // Goes on by a single byte after a refusal, because tags can overlap. In 2 0 0 0 2 0 0 0 2 0 0
    // 0 one starts at byte 0 and another at byte 4, and the second may be the real one.
    for (std::size_t at = from; (at = as_text(stream_).find(record_tag, at)) != std::string_view::npos;
         ++at) {
      if (std::optional<StitchRecord> record = read(at)) return record;
    }
    return std::nullopt;
  }

 private:
  std::optional<StitchRecord> read(std::size_t start) {
    ByteReader reader(stream_.subspan(start + record_tag.size()));
    std::size_t count = reader.u32_le();
    // Each point takes 4 + 4 + 2 + 2 = 12 bytes. The count is bounded before the multiplication,
    // so that can't overflow.
    if (count == 0 || count > most_points_in_a_letter || 12 * count > reader.remaining()) return std::nullopt;
    reader.skip(4 * count);
    ByteReader flags(reader.bytes(4 * count));
    ByteReader across(reader.bytes(2 * count));
    ByteReader up(reader.bytes(2 * count));

    std::vector<Polyline> lines;
    Point point;
    for (std::size_t i = 0; i < count; ++i) {
      if (++points_ > most_points) throw Error("its unpacked letters exceed the size limit");
      std::uint32_t flag = flags.u32_le();
      // Positions add up over the whole record; a new line doesn't return to 0.
      point.x += across.i16_le();
      point.y += up.i16_le();
      if (!is_flag(flag) || std::max(std::abs(point.x), std::abs(point.y)) > farthest_point)
        return std::nullopt;
      if (flag & begins_line) {
        // A line that never got a second point is overwritten by the next start, so flags 2, 2, 0
        // make one line, from the second point to the third.
        if (lines.empty() || lines.back().size() > 1) lines.emplace_back();
        lines.back() = {point};
      } else if (lines.empty()) {
        return std::nullopt;
      } else if (point != lines.back().back()) {
        lines.back().push_back(point);
      }
    }
    // Only the last line can still be too short here. `lines` isn't empty, as the first point had
    // to begin one. A record may end up without lines; it still marks where properties end, and
    // its letter is dropped later.
    if (lines.back().size() < 2) lines.pop_back();
    return StitchRecord{std::move(lines), start, start + record_tag.size() + reader.position()};
  }

  ByteView stream_;
  std::size_t points_ = 0;
};

/// What follows the first occurrence of a tag; nothing when there is none.
std::string_view after(std::string_view tag, std::string_view bytes) {
  // The empty view lets calls be chained without checks: a missing tag shows in the end as a
  // reader that ran out.
  std::size_t at = bytes.find(tag);
  return at == bytes.npos ? std::string_view() : bytes.substr(at + tag.size());
}

bool is_name(std::string_view bytes) {
  return bytes.size() >= 2 && bytes.back() == '\0' &&
         std::all_of(bytes.begin(), bytes.end() - 1, [](char c) { return c >= 0x20 && c <= 0x7E; });
}

std::string_view entry_value(ByteReader& reader) {
  std::size_t name_size = reader.u32_le();
  // Peeks on a copy, since the four bytes just read are either the length of a name or the first
  // four of a six-byte key. In the second case only two more are skipped.
  ByteReader ahead = reader;
  reader.skip(is_name(ahead.text(name_size)) && !ahead.ran_out() ? name_size : 2);
  return reader.text(reader.u32_le());
}

std::optional<double> read_baseline(std::string_view properties) {
  constexpr std::string_view tag = "IDMDTL";
  constexpr std::size_t entries_to_baseline = 66;
  std::size_t expanded = properties.find("Expanded\0"sv);
  if (expanded == properties.npos) return std::nullopt;
  // The tag may occur more than once, so the search runs backwards from "Expanded".
  std::size_t at = properties.substr(0, expanded).rfind(tag);
  if (at == properties.npos) return std::nullopt;
  ByteReader reader(as_bytes(properties.substr(at + tag.size())));
  std::size_t entries = reader.u32_le();
  if (entries > most_entries) return std::nullopt;
  for (std::size_t i = 0; i < entries && !reader.ran_out(); ++i) entry_value(reader);
  reader.skip(entries_to_baseline);
  // Fixed point with 16 fractional bits: 98,304 reads as 1.5.
  double baseline = reader.i32_le() / 65536.0;
  return reader.ran_out() ? std::nullopt : std::optional(baseline);
}

std::optional<std::uint32_t> read_order(std::string_view item) {
  ByteReader reader(as_bytes(after("index\0"sv, item)));
  reader.skip(4);
  std::uint32_t order = reader.u32_le();
  return reader.ran_out() ? std::nullopt : std::optional(order);
}

std::optional<char32_t> read_character(std::string_view item) {
  // No real file has shown which gap is right. Read a byte too early, an entry has no value, or no end.
  for (std::size_t gap : {1, 2}) {
    ByteReader reader(as_bytes(after("\t", after("\t\t\t", item))));
    reader.skip(gap);
    std::string text = decode_bx_text(entry_value(reader));
    std::string_view rest = text;
    if (!reader.ran_out() && !text.empty()) return take_character(rest);
  }
  return std::nullopt;
}

std::optional<BxGlyph> letter_of(std::vector<Polyline> lines, std::string_view properties) {
  std::string_view item = after("treeitem\0"sv, properties);
  std::optional<double> baseline = read_baseline(properties);
  std::optional<std::uint32_t> order = read_order(item);
  std::optional<char32_t> character = read_character(item);
  // A letter needs all four parts, as none has a usable default.
  if (!baseline || !order || !character || lines.empty()) return std::nullopt;
  BxGlyph glyph;
  glyph.character = *character;
  glyph.order = *order;
  // Has to come before the lines are moved away.
  glyph.box = box_around(lines);
  glyph.stitch_lines = std::move(lines);
  glyph.baseline = *baseline;
  return glyph;
}

}  // namespace

std::vector<BxGlyph> read_bx_letters(ByteView stream) {
  ByteReader head(stream);
  std::size_t count = head.u32_le();
  if (head.ran_out()) throw Error("empty");
  if (count == 0 || count > most_letters) throw Error(std::to_string(count) + " letters");

  std::vector<BxGlyph> glyphs;
  RecordSearch search(stream);
  // Starts behind the count, whose own bytes, if it is 2, could pass for the first half of a tag.
  for (std::optional<StitchRecord> record = search.next(head.position()); record;) {
    // The next record is found first because its start bounds this letter's properties. With a
    // count of 2, the second pass doesn't search any more and its properties run to the end of the
    // stream.
    std::optional<StitchRecord> next = --count > 0 ? search.next(record->end) : std::nullopt;
    std::string_view properties =
        as_text(stream.first(next ? next->start : stream.size()).subspan(record->end));
    if (auto glyph = letter_of(std::move(record->lines), properties)) glyphs.push_back(std::move(*glyph));
    record = std::move(next);
  }
  return glyphs;
}

}  // namespace purnel
