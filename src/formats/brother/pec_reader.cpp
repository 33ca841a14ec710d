#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <cstdlib>
#include <optional>

#include "base/error.h"
#include "base/text/unicode.h"
#include "formats/brother/pec.h"
#include "params/threads/thread_palettes.h"

namespace purnel {

namespace {

constexpr std::string_view thread_mismatch =
    "Its header lists {} thread{} but the stitches change thread {} time{}: a machine may show the wrong "
    "colours.";

/// The signed 12 bits of a step that takes two bytes.
int long_step(int first, int second) {
  int step = (first & 0x0f) << 8 | second;
  return step < 0x800 ? step : step - 0x1000;
}

struct PecCode {
  enum class Kind { Move, ColorChange, End, CutShort };
  Kind kind = Kind::End;
  int dx = 0, dy = 0;
  bool jump = false, trim = false;
};

/// The codes of a block's stitches one by one. The file may end after any of them; when it ends inside one,
/// that is `CutShort`.
class PecCodes {
 public:
  PecCodes(ByteView bytes, std::size_t start) : bytes_(bytes.subspan(std::min(start, bytes.size()))) {}

  bool at_end() const { return at_ >= bytes_.size(); }

  PecCode next() {
    PecCode code;
    if (bytes_[at_] == 0xff) return code;
    if (bytes_[at_] == 0xfe && at_ + 1 < bytes_.size() && bytes_[at_ + 1] == 0xb0) {
      at_ += 3;
      code.kind = PecCode::Kind::ColorChange;
      return code;
    }
    bool whole = read_step(code.dx, code) && read_step(code.dy, code);
    code.kind = whole ? PecCode::Kind::Move : PecCode::Kind::CutShort;
    return code;
  }

 private:
  bool read_step(int& step, PecCode& code) {
    if (at_ >= bytes_.size()) return false;
    int first = bytes_[at_++];
    if (first < 0x80) {
      step = first < 0x40 ? first : first - 0x80;
      return true;
    }
    if (at_ >= bytes_.size()) return false;
    step = long_step(first, bytes_[at_++]);
    code.jump |= (first & 0x10) != 0;
    code.trim |= (first & 0x20) != 0;
    return true;
  }

  ByteView bytes_;
  std::size_t at_ = 0;
};

/// The corner of what is sewn from `start` on; none when that doesn't read as stitches to its end.
std::optional<std::array<std::int64_t, 2>> sewn_corner(ByteView bytes, std::size_t start) {
  std::optional<std::array<std::int64_t, 2>> corner;
  std::int64_t x = 0, y = 0;
  for (PecCodes codes(bytes, start); !codes.at_end();) {
    PecCode code = codes.next();
    if (code.kind == PecCode::Kind::End) break;
    if (code.kind == PecCode::Kind::CutShort) return std::nullopt;
    if (code.kind == PecCode::Kind::ColorChange) continue;
    x += code.dx;
    y += code.dy;
    if (!corner) corner = {x, y};
    corner = {std::min((*corner)[0], x), std::min((*corner)[1], y)};
  }
  return corner;
}

/// Some writers put two words before the stitches that say where the design's corner lies, and some don't.
/// Nothing marks them, but they fit the stitches after them only when that is what they are.
std::size_t stitches_start(ByteView bytes, std::size_t block) {
  constexpr std::size_t words = 528, after_words = 532;
  if (block + after_words > bytes.size()) return block + words;
  ByteView pair = bytes.subspan(block + words, after_words - words);
  if (pair[0] < 0x80 || pair[2] < 0x80) return block + words;
  auto corner = sewn_corner(bytes, block + after_words);
  bool fits = corner && std::abs(long_step(pair[0], pair[1]) + (*corner)[0]) < 3 &&
              std::abs(long_step(pair[2], pair[3]) + (*corner)[1]) < 3;
  return block + (fits ? after_words : words);
}

/// A thread for every number in the block's list.
std::vector<FileThread> choose_threads(std::span<const std::size_t> numbers,
                                       std::span<const FileThread> known) {
  if (known.size() >= numbers.size()) return {known.begin(), known.begin() + std::ssize(numbers)};
  // A shorter list names each thread once, in the order in which the numbers first occur.
  std::span<const PaletteThread> table = pec_thread_table();
  std::vector<std::optional<FileThread>> by_number(table.size());
  std::vector<FileThread> threads;
  for (std::size_t number : numbers) {
    std::optional<FileThread>& thread = by_number[number];
    if (!thread && known.empty()) {
      thread = FileThread{table[number].colour, {}};
    } else if (!thread) {
      thread = known.front();
      known = known.subspan(1);
    }
    threads.push_back(*thread);
  }
  return threads;
}

/// The threads as the table behind the pictures has them. None without that table, or when it has a colour
/// that the header doesn't know: then these bytes are something else.
std::optional<std::vector<FileThread>> threads_from_table(ByteView bytes, std::size_t block,
                                                          std::size_t count,
                                                          std::span<const FileThread> known) {
  constexpr std::size_t picture_size_at = 34, stitches_at = 512, numbers_size = 128, sign_size = 144;
  ByteReader file(bytes);
  file.seek(block + picture_size_at);
  std::size_t picture_size = file.u8();
  picture_size *= file.u8();
  file.seek(block + stitches_at + 2);
  std::size_t pictures = file.u16_le();
  pictures += (std::size_t{file.u8()} << 16) + block + stitches_at;
  std::size_t table = pictures + (count + 1) * picture_size;
  file.seek(table);
  if (file.u8() != count - 1) return std::nullopt;
  file.seek(table + numbers_size + count * sign_size);

  std::vector<FileThread> threads;
  for (std::size_t i = 0; i < count; ++i) {
    Rgb color{file.u8(), file.u8(), file.u8()};
    // Of several threads with one colour, that at the block's own place is the likeliest.
    auto thread = known.size() >= count && known[i].color == color
                      ? known.begin() + static_cast<std::ptrdiff_t>(i)
                      : std::ranges::find(known, color, &FileThread::color);
    if (file.ran_out() || thread == known.end()) return std::nullopt;
    threads.push_back(*thread);
  }
  return threads;
}

}  // namespace

MachineDesign read_pec(ByteView bytes) {
  return read_pec_block(bytes, std::string_view("#PEC0001").size(), {});
}

MachineDesign read_pec_block(ByteView bytes, std::size_t offset, std::span<const FileThread> threads) {
  constexpr std::size_t label = 3, label_size = 16, thread_count = 48;
  if (offset + thread_count >= bytes.size()) throw Error("PEC header is truncated");
  std::string name(trim(repaired_utf8(as_text(bytes.subspan(offset + label, label_size)))));

  ByteReader header(bytes);
  header.seek(offset + thread_count);
  std::vector<std::size_t> numbers(std::size_t{1} + header.u8());
  for (std::size_t& number : numbers) number = header.u8() % pec_thread_table().size();

  MachineReadState reading;
  bool ended = false;
  for (PecCodes codes(bytes, stitches_start(bytes, offset)); !codes.at_end() && !ended;) {
    PecCode code = codes.next();
    if (code.kind == PecCode::Kind::CutShort) break;
    ended = code.kind == PecCode::Kind::End;
    Point move{static_cast<double>(code.dx), static_cast<double>(code.dy)};
    if (code.kind == PecCode::Kind::ColorChange) {
      reading.change_thread();
    } else if (code.kind == PecCode::Kind::Move && (code.jump || code.trim)) {
      if (code.trim) reading.trim();
      reading.jump(move);
    } else if (code.kind == PecCode::Kind::Move) {
      reading.stitch(move);
    }
  }

  std::size_t used = reading.threads_used();
  if (used != numbers.size()) {
    reading.warn(fmt::format(thread_mismatch, numbers.size(), numbers.size() == 1 ? "" : "s", used - 1,
                             used == 2 ? "" : "s"));
  }
  if (!ended) reading.warn(std::string(no_end_mark));
  std::optional<std::vector<FileThread>> exact = threads_from_table(bytes, offset, numbers.size(), threads);
  MachineDesign design = reading.finish(exact ? *exact : choose_threads(numbers, threads));
  design.name = std::move(name);
  return design;
}

}  // namespace purnel
