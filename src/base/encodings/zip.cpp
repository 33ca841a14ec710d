/*
 * Builds a zip archive in memory: a header and the data of each file in turn, then the directory,
 * then the end record. Contents are packed beforehand in a parallel step; writing goes file by
 * file, since an offset depends on everything before it. Header and directory entry take their
 * shared fields from one function, so they agree on sizes, checksum and time.
 */
#include "base/encodings/zip.h"

#include <algorithm>

#include "base/encodings/compression.h"
#include "base/parallel.h"
#include "base/text/unicode.h"

namespace purnel {

namespace {

/// Date and time as MS-DOS kept them, in UTC.
struct DosTime {
  std::uint16_t time = 0;
  std::uint16_t date = 0;

  explicit DosTime(std::chrono::system_clock::time_point when) {
    using namespace std::chrono;
    // Moments before 1970 count as its first second. Below, the year alone is clamped, so one in
    // June 1990 stays as it is, while June 1975 ends up in January 1980.
    auto second = std::max(floor<seconds>(when), sys_seconds{});
    auto day = floor<days>(second);
    year_month_day calendar(day);
    hh_mm_ss clock(second - day);
    int year = std::clamp(static_cast<int>(calendar.year()), 1980, 2107);
    // Hours start at bit 11, minutes at bit 5, and seconds are halved to fit five bits: 13:45:30
    // gives 13 * 2048 + 45 * 32 + 15 = 28079.
    time = static_cast<std::uint16_t>(clock.hours().count() * 2048 + clock.minutes().count() * 32 +
                                      clock.seconds().count() / 2);
    date =
        static_cast<std::uint16_t>((year - 1980) * 512 + static_cast<int>(unsigned{calendar.month()}) * 32 +
                                   static_cast<int>(unsigned{calendar.day()}));
  }
};

/// What both a file's own header and its entry in the directory say about it.
void push_description(ByteWriter& out, const OutputFile& file, bool deflated, std::size_t packed_size,
                      const DosTime& when) {
  constexpr unsigned version = 20, name_is_utf8 = 0x0800;
  out.u16_le(version);
  out.u16_le(is_ascii(file.name) ? 0 : name_is_utf8);
  out.u16_le(deflated ? 8 : 0);
  out.u16_le(when.time);
  out.u16_le(when.date);
  // The checksum and the second size are those of the unpacked bytes, also when the data is
  // deflated.
  out.u32_le(crc32(file.bytes));
  out.u32_le(packed_size);
  out.u32_le(file.bytes.size());
  out.u16_le(file.name.size());
  out.u16_le(0);
}

}  // namespace

Bytes zip_bytes(std::span<const OutputFile> files, std::chrono::system_clock::time_point time) {
  const DosTime when(time);
  ByteWriter archive;
  ByteWriter directory;
  std::vector<Bytes> all_packed = parallel_map(files.size(), [&](std::size_t i) {
    bool is_packed_already = ascii_lower(files[i].name).ends_with(".png");
    return is_packed_already ? Bytes() : deflate_raw(files[i].bytes);
  });
  for (std::size_t i = 0; i < files.size(); ++i) {
    const OutputFile& file = files[i];
    const Bytes& packed = all_packed[i];
    std::size_t offset = archive.size();
    // Stored unpacked unless deflating really saves bytes. PNG files, left empty by the packing
    // step, and empty files end up here as stored too.
    bool deflated = !packed.empty() && packed.size() < file.bytes.size();
    const Bytes& data = deflated ? packed : file.bytes;

    archive.u32_le(0x04034b50);
    push_description(archive, file, deflated, data.size(), when);
    archive.text(file.name);
    archive.bytes(data);

    directory.u32_le(0x02014b50);
    // In an archive made on DOS some programs take names for a code page's, whatever its flags say.
    constexpr unsigned made_on_unix = 0x0314, plain_file = 0100644;
    directory.u16_le(made_on_unix);
    push_description(directory, file, deflated, data.size(), when);
    directory.fill(6, 0);  // no comment, first disk, no attributes but those of Unix
    // The upper 16 bits hold the Unix mode: a regular file that its owner may write and others may
    // read.
    directory.u32_le(plain_file << 16);
    directory.u32_le(offset);
    directory.text(file.name);
  }
  std::size_t directory_offset = archive.size();
  archive.bytes(directory.bytes());
  archive.u32_le(0x06054b50);
  // Two 16-bit disk numbers at once, both zero for an archive in one piece.
  archive.u32_le(0);
  archive.u16_le(files.size());
  archive.u16_le(files.size());
  archive.u32_le(directory.size());
  archive.u32_le(directory_offset);
  archive.u16_le(0);
  return archive.take();
}

}  // namespace purnel
