/*
 * Finds the members of a zip file through the directory near its end and unpacks them on demand.
 * The constructor looks for the closing record, follows it to the directory and lists the members
 * under their bare names. `find` looks names up there, `read` unpacks a member and keeps the
 * result, and `read_text` turns that into UTF-8. Unpacked members are filed by their address in
 * `members_`, which therefore must not change once the constructor is done.
 */
#include "formats/cse/cse_archive.h"

#include <algorithm>
#include <optional>

#include "base/encodings/compression.h"
#include "base/error.h"
#include "base/text/unicode.h"

namespace purnel {

namespace {

constexpr std::size_t largest_member = 64 << 20;
// Shared by all that one archive unpacks: 128 MiB, against 64 MiB for a single member.
constexpr std::size_t all_members = 2 * largest_member;
constexpr std::size_t largest_text = 8 << 20;  // XML takes forty times its size once it is read
constexpr std::size_t most_members = 4096;

constexpr std::size_t end_record_size = 22;
constexpr std::uint32_t end_record_mark = 0x06054b50, entry_mark = 0x02014b50, member_mark = 0x04034b50;

Error too_large(const CseArchive::Member& member) {
  return Error(member.name + " in the CSE file is too large to read");
}

constexpr std::string_view not_cse = "not a Coloreel CSE file";

ByteReader reader_at(ByteView bytes, std::size_t position) {
  ByteReader reader(bytes);
  reader.seek(position);
  return reader;
}

/// The record that closes a zip file stands before a comment of unknown length.
std::size_t find_end_record(ByteView bytes) {
  constexpr std::size_t longest_comment = 0xffff;
  if (bytes.size() < end_record_size) throw Error(std::string(not_cse));
  std::size_t last = bytes.size() - end_record_size;
  std::size_t first = last - std::min(last, longest_comment);
  std::optional<std::size_t> found;
  // Goes backwards from the last place where the record fits. A mark whose stated comment length
  // reaches exactly to the end of the file wins at once; failing that, the mark nearest the end is
  // taken, which also copes with bytes added after the zip. The test comes before the decrement,
  // so the body doesn't see `at` wrap round when `first` is 0.
  for (std::size_t at = last + 1; at-- > first;) {
    if (reader_at(bytes, at).u32_le() != end_record_mark) continue;
    if (reader_at(bytes, at + 20).u16_le() == last - at) return at;
    if (!found) found = at;
  }
  if (!found) throw Error(std::string(not_cse));
  return *found;
}

// Without a slash `find_last_of` gives `npos`, and adding 1 wraps to 0: the whole path.
std::string_view last_component(std::string_view path) {
  return path.substr(path.find_last_of("/\\") + 1);
}

std::string from_utf16(ByteView bytes, bool big_endian) {
  ByteReader reader(bytes);
  auto next = [&] { return big_endian ? reader.u16_be() : reader.u16_le(); };
  std::string text;
  char32_t high = 0;  // the first half of a character that takes two units
  while (reader.remaining() >= 2) {
    char32_t unit = next();
    bool is_low = unit >= 0xdc00 && unit < 0xe000;
    if (high != 0 && is_low) {
      // U+1F600 comes as 0xd83d 0xde00: 0x10000 + (0x3d << 10) + 0x200.
      push_character(text, 0x10000 + ((high - 0xd800) << 10) + (unit - 0xdc00));
      high = 0;
      continue;
    }
    // A first half without its second becomes U+FFFD, and the unit at hand is then looked at
    // afresh.
    if (high != 0) push_character(text, 0xfffd);
    high = unit >= 0xd800 && unit < 0xdc00 ? unit : 0;
    if (high == 0) push_character(text, is_low ? 0xfffd : unit);
  }
  if (high != 0) push_character(text, 0xfffd);
  return text;
}

}  // namespace

CseArchive::CseArchive(ByteView bytes) : bytes_(bytes), room_(all_members) {
  std::size_t end_record = find_end_record(bytes);
  // Entries beyond the limit are ignored, not refused.
  std::size_t count = std::min<std::size_t>(reader_at(bytes, end_record + 10).u16_le(), most_members);
  ByteReader directory = reader_at(bytes, reader_at(bytes, end_record + 16).u32_le());
  for (std::size_t i = 0; i < count; ++i) {
    Member member;
    bool marked = directory.u32_le() == entry_mark;
    directory.skip(6);
    member.method = directory.u16_le();
    directory.skip(8);
    // The packed size is taken from the directory because the member's own header may hold 0 when
    // the size was written after the data.
    member.size = directory.u32_le();
    directory.skip(4);
    std::size_t name_size = directory.u16_le();
    std::size_t extra_size = directory.u16_le();
    std::size_t comment_size = directory.u16_le();
    directory.skip(8);
    member.offset = directory.u32_le();
    member.name = repaired_utf8(directory.text(name_size));
    // The fields are read first and judged here together, before the entry is put into any list.
    if (!marked || directory.ran_out()) throw Error(std::string(not_cse));
    directory.skip(extra_size + comment_size);
    std::string_view name = last_component(member.name);
    by_name_.emplace(name, i);
    by_lower_name_.emplace(ascii_lower(name), i);
    members_.push_back(std::move(member));
  }
}

const CseArchive::Member* CseArchive::find(std::string_view name) const {
  std::string_view wanted = last_component(trim(name));
  auto found = by_name_.find(wanted);
  if (found != by_name_.end()) return &members_[found->second];
  found = by_lower_name_.find(ascii_lower(wanted));
  return found != by_lower_name_.end() ? &members_[found->second] : nullptr;
}

const Bytes& CseArchive::read(const Member& member) {
  auto known = unpacked_.find(&member);
  if (known != unpacked_.end()) return known->second;
  Bytes bytes = unpack(member);
  if (bytes.size() > room_) throw too_large(member);
  room_ -= bytes.size();
  // Map nodes don't move, so references handed out earlier survive later reads.
  return unpacked_[&member] = std::move(bytes);
}

Bytes CseArchive::unpack(const Member& member) const {
  auto damaged = [&] { return Error("the CSE file is cut short or damaged (at " + member.name + ")"); };
  ByteReader reader = reader_at(bytes_, member.offset);
  bool marked = reader.u32_le() == member_mark;
  reader.skip(22);
  // The lengths are read anew because the extra field here may differ in length from the one in
  // the directory.
  std::size_t name_size = reader.u16_le();
  std::size_t extra_size = reader.u16_le();
  reader.skip(name_size + extra_size);
  ByteView packed = reader.bytes(member.size);
  if (!marked || reader.ran_out()) throw damaged();

  constexpr std::uint16_t stored = 0, deflated = 8;
  if (member.method == stored) {
    if (packed.size() > largest_member) throw too_large(member);
    return {packed.begin(), packed.end()};
  }
  if (member.method != deflated) {
    throw Error(member.name + " in the CSE file is packed in a way Purnel doesn't read (zip method " +
                std::to_string(member.method) + ")");
  }
  try {
    return inflate_raw(packed, largest_member);
  } catch (const Error&) {
    throw damaged();
  }
}

std::string CseArchive::read_text(const Member& member) {
  ByteView bytes = read(member);
  if (bytes.size() > largest_text) throw too_large(member);
  // The byte order mark decides; without one of UTF-16 the text counts as UTF-8.
  if (bytes.size() >= 2 && bytes[0] == 0xfe && bytes[1] == 0xff) return from_utf16(bytes.subspan(2), true);
  if (bytes.size() >= 2 && bytes[0] == 0xff && bytes[1] == 0xfe) return from_utf16(bytes.subspan(2), false);
  constexpr std::string_view mark = "\uFEFF";
  std::string_view text = as_text(bytes);
  while (text.starts_with(mark)) text.remove_prefix(mark.size());
  return repaired_utf8(text);
}

}  // namespace purnel
