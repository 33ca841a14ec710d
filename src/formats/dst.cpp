/*
 * Writes and reads DST, a header of 512 bytes followed by records of three bytes, each a short
 * move and a command. Two tables made at compile time from `digits` do the coding: `encoded_steps`
 * turns a move into bits, and `decoded_steps` turns each byte back into its part of the move.
 * `write_dst` puts down the header and then the records for the stitches. `read_dst` feeds the
 * moves to a `MachineReadState`, numbers the records as it goes and asks `colors`, if it is set,
 * which colour a stitch has.
 */
#include "formats/dst.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <cstdlib>

#include "base/error.h"
#include "base/text/unicode.h"
#include "formats/machine_reading.h"

namespace purnel {

namespace {

constexpr std::size_t header_size = 512;

// The kinds of command, in the third byte.
constexpr std::uint8_t stitch_code = 0x03, jump_code = 0x83, color_change_code = 0xc3, end_code = 0xf3;

// A move is written with the digits 81, 27, 9, 3 and 1, each added, taken away or left out. For x the
// digit's bit adds it and the next higher bit takes it away; the bits for y lie mirrored in the same byte.
struct Digit {
  int value;
  int byte;
  int bit;
};
constexpr Digit digits[] = {{81, 2, 2}, {27, 1, 2}, {9, 0, 2}, {3, 1, 0}, {1, 0, 0}};
constexpr int longest_step = 121;

using Record = std::array<std::uint8_t, 3>;

// Uses a digit when the smaller ones together can't cover what is left. For 5 that is +9, leaving
// -4, then -3 and -1. `move` must lie within 121 either way, or a rest is lost.
constexpr Record encode_axis(int move, bool is_y) {
  Record record{};
  int reach = longest_step;  // of the digits that are left
  for (auto [value, byte, bit] : digits) {
    reach -= value;
    int sign = move > reach ? 1 : move < -reach ? -1 : 0;
    move -= sign * value;
    if (sign < 0) ++bit;
    if (sign != 0)
      record[static_cast<std::size_t>(byte)] |= static_cast<std::uint8_t>(1 << (is_y ? 7 - bit : bit));
  }
  return record;
}

struct EncodedSteps {
  std::array<Record, 2 * longest_step + 1> x, y;
};
constexpr EncodedSteps encoded_steps = [] {
  EncodedSteps steps{};
  for (int move = -longest_step; move <= longest_step; ++move) {
    auto index = static_cast<std::size_t>(move + longest_step);
    steps.x[index] = encode_axis(move, false);
    steps.y[index] = encode_axis(move, true);
  }
  return steps;
}();

struct Step {
  // Wide enough for one byte's share, 81 at most; the three shares add up to 121.
  std::int8_t x = 0, y = 0;
};
/// What each value of each of the three bytes adds to a move.
constexpr std::array<std::array<Step, 256>, 3> decoded_steps = [] {
  std::array<std::array<Step, 256>, 3> steps{};
  for (auto [value, byte, bit] : digits) {
    for (int held = 0; held < 256; ++held) {
      // A digit whose two bits are both set cancels out, so the 0xf3 of the end mark moves
      // nothing.
      auto sign = [&](int plus, int minus) { return (held >> plus & 1) - (held >> minus & 1); };
      Step& step = steps[static_cast<std::size_t>(byte)][static_cast<std::size_t>(held)];
      step.x = static_cast<std::int8_t>(step.x + value * sign(bit, bit + 1));
      step.y = static_cast<std::int8_t>(step.y + value * sign(7 - bit, 6 - bit));
    }
  }
  return steps;
}();

/// The move is the design's, y down; the file has y up.
void push_record(ByteWriter& file, int dx, int dy, std::uint8_t code) {
  // Keeps the table index in range; longer moves have to be split before they get here.
  if (std::abs(dx) > longest_step || std::abs(dy) > longest_step) {
    throw Error(fmt::format("DST step ({}, {}) out of range", dx, dy));
  }
  const Record& x = encoded_steps.x[static_cast<std::size_t>(dx + longest_step)];
  const Record& y = encoded_steps.y[static_cast<std::size_t>(-dy + longest_step)];
  // The two axes use different bits, and the commands stay clear of both except for the end mark,
  // which is written without a move.
  const Record record{static_cast<std::uint8_t>(x[0] | y[0]), static_cast<std::uint8_t>(x[1] | y[1]),
                      static_cast<std::uint8_t>(x[2] | y[2] | code)};
  file.bytes(record);
}

std::string dst_header(std::string_view name, std::span<const MachineStitch> stitches) {
  std::string label;
  for (char c : name) {
    if (c >= 0x20 && c < 0x7f && label.size() < 16) label += c;
  }
  auto count = [&](MachineStitchKind kind) {
    return std::count_if(stitches.begin(), stitches.end(),
                         [&](const MachineStitch& s) { return s.kind == kind; });
  };
  // A trim takes up three records, two more than its one entry in `stitches`.
  auto records = std::ssize(stitches) + 2 * count(MachineStitchKind::Trim);
  MachineExtents extents = machine_extents(stitches);
  MachineStitch last = stitches.empty() ? MachineStitch{} : stitches.back();
  std::string header =
      fmt::format("LA:{:<16}\rST:{:>7}\rCO:{:>3}\r", label, records, count(MachineStitchKind::ColorChange));
  header += fmt::format("+X:{:>5}\r-X:{:>5}\r+Y:{:>5}\r-Y:{:>5}\r", std::abs(extents.max_x),
                        std::abs(extents.min_x), std::abs(extents.max_y), std::abs(extents.min_y));
  // The sign of y is turned, as in the records.
  header += fmt::format("AX:{}{:>5}\rAY:{}{:>5}\r", last.x < 0 ? '-' : '+', std::abs(last.x),
                        last.y > 0 ? '-' : '+', std::abs(last.y));
  header += "MX:+    0\rMY:+    0\rPD:******\r\x1a";
  header.resize(header_size, ' ');
  return header;
}

struct DstHeader {
  std::string name;
  std::vector<FileThread> threads;
};

DstHeader read_header(ByteView bytes) {
  DstHeader header;
  std::string text = repaired_utf8(as_text(bytes));
  std::replace(text.begin(), text.end(), '\n', '\r');
  for (std::string_view line : split(text, '\r')) {
    // Lines shorter than three characters give an empty value instead of an exception from
    // `substr`.
    std::string_view value = line.substr(std::min<std::size_t>(line.size(), 3));
    if (line.starts_with("LA:")) {
      header.name = trim(value);
    } else if (line.starts_with("TC:")) {
      std::string_view color = value.substr(0, value.find(','));
      if (std::optional<Rgb> rgb = parse_hex_color(trim(color))) header.threads.push_back({*rgb, {}});
    }
  }
  return header;
}

}  // namespace

Bytes write_dst(std::string_view name, std::span<const MachineStitch> stitches) {
  ByteWriter file;
  file.reserve(header_size + 3 * stitches.size() + 4096);
  file.text(dst_header(name, stitches));
  MachineStitch before;
  for (const MachineStitch& stitch : stitches) {
    int dx = stitch.x - before.x;
    int dy = stitch.y - before.y;
    switch (stitch.kind) {
      case MachineStitchKind::Stitch:
        push_record(file, dx, dy, stitch_code);
        break;
      case MachineStitchKind::Jump:
        push_record(file, dx, dy, jump_code);
        break;
      case MachineStitchKind::Trim:
        // A trim is written as three jumps that lead back to where they began: 2 - 4 + 2 = 0.
        push_record(file, 2, 2, jump_code);
        push_record(file, -4, -4, jump_code);
        push_record(file, 2, 2, jump_code);
        break;
      case MachineStitchKind::ColorChange:
        push_record(file, 0, 0, color_change_code);
        break;
      case MachineStitchKind::End:
        push_record(file, 0, 0, end_code);
        break;
    }
    // Trims, color changes and ends write no net move, so each must have the position of the entry
    // before it, or all that follows is shifted.
    before = stitch;
  }
  return file.take();
}

MachineDesign read_dst(ByteView bytes, const DstColors& colors) {
  if (bytes.size() < header_size) throw Error("DST file is too short");
  DstHeader header = read_header(bytes.first(header_size));

  MachineReadState reading;
  bool ended = false;
  DstStitchNumber number;
  // One or two bytes left over at the end are ignored.
  for (ByteView rest = bytes.subspan(header_size); rest.size() >= 3 && !ended; rest = rest.subspan(3)) {
    Point move;
    for (std::size_t i = 0; i < 3; ++i) {
      Step step = decoded_steps[i][rest[i]];
      move += Point{static_cast<double>(step.x), static_cast<double>(-step.y)};
    }
    std::uint8_t code = rest[2];
    // The order of the tests matters: 0xf3 has all the bits of 0xc3, and that has all the bits of
    // 0x83.
    if ((code & end_code) == end_code) {
      ended = true;
    } else if ((code & color_change_code) == color_change_code) {
      reading.change_thread();
      reading.jump(move);
      // The change itself counts in the design but not in the new thread. In jump, stitch, change,
      // stitch the last has `of_design` 3 and `of_thread` 0.
      ++number.thread;
      ++number.of_design;
      number.of_thread = 0;
      continue;
    } else if ((code & jump_code) == jump_code) {
      reading.jump(move);
    } else if (!reading.is_first_hole(move)) {
      // Asked before the stitch is added, so that the stitch already has the new colour. Without
      // an answer no change is made.
      if (std::optional<Rgb> color = colors ? colors(number) : std::nullopt) reading.change_color(*color);
      reading.stitch(move);
    }
    // Jumps count as well as stitches, so the numbers are those of records.
    ++number.of_design;
    ++number.of_thread;
  }
  // A file that stops before its end mark still gives a design, with a warning.
  if (!ended) reading.warn(std::string(no_end_mark));
  MachineDesign design = reading.finish(header.threads);
  design.name = std::move(header.name);
  return design;
}

}  // namespace purnel
