#include "base/error.h"
#include "base/text/unicode.h"
#include "formats/brother/pec.h"
#include "formats/brother/pes.h"

namespace purnel {

namespace {

/// How many bytes lie between the strings that follow a version's first five; none for versions without a
/// list of threads.
std::vector<std::size_t> gaps_before_threads(std::string_view version) {
  if (version == "0050" || version == "0055" || version == "0056") return {24, 24};
  if (version == "0060" || version == "0070") return {36, 24};
  if (version == "0080") return {38, 26};
  if (version == "0090") return {14, 30, 34};
  if (version == "0100") return {14, 38, 34};
  return {};
}

std::string read_string(ByteReader& file) {
  return repaired_utf8(file.text(file.u8()));
}

/// The threads in the order in which they are sewn. Empty when anything about the list is odd: the PEC
/// block's own thread numbers then say enough.
std::vector<FileThread> read_threads(ByteView bytes, std::string_view version) {
  std::vector<std::size_t> gaps = gaps_before_threads(version);
  if (gaps.empty()) return {};
  ByteReader file(bytes);
  file.seek(16);
  for (int i = 0; i < 5; ++i) read_string(file);
  for (std::size_t i = 0; i < gaps.size(); ++i) {
    if (i > 0) read_string(file);
    file.skip(gaps[i]);
  }
  for (int i = 0; i < 3; ++i) {
    if (file.u16_le() != 0) return {};
  }
  std::size_t count = file.u16_le();

  std::vector<FileThread> threads;
  for (std::size_t i = 0; i < count && !file.ran_out(); ++i) {
    std::string code = read_string(file);
    Rgb color{file.u8(), file.u8(), file.u8()};
    file.skip(5);
    std::string description = read_string(file);
    std::string brand = read_string(file);
    std::string chart = read_string(file);
    threads.push_back({color, make_machine_thread(brand, chart, code, description)});
  }
  if (file.ran_out()) return {};
  return threads;
}

}  // namespace

MachineDesign read_pes(ByteView bytes) {
  ByteReader file(bytes);
  if (file.text(4) != "#PES") throw Error("not a PES file");
  std::string_view version = file.text(4);
  std::int32_t pec_offset = file.i32_le();
  if (file.ran_out()) throw Error("PES header is truncated");
  if (pec_offset < 0) throw Error("PES header points before the start of the file");
  return read_pec_block(bytes, static_cast<std::size_t>(pec_offset), read_threads(bytes, version));
}

}  // namespace purnel
