#include <algorithm>
#include <cstdlib>
#include <string>

#include "base/error.h"
#include "base/text/unicode.h"
#include "formats/machine_reading.h"
#include "formats/vp3/vp3.h"

namespace purnel {

namespace {

constexpr std::string_view cut_inside_thread =
    "It ends in the middle of a thread's stitches: the file was cut short, so the end of the design is "
    "missing.";

/// Places stand in micrometres with y up.
Point read_place(ByteReader& file) {
  double x = file.i32_be();
  double y = file.i32_be();
  return {x / 100, y / -100};
}

std::string read_vp3_string(ByteReader& file) {
  return repaired_utf8(file.text(file.u16_be()));
}

/// From behind the magic word to the count of threads. Of all that stands there only the design's middle is
/// needed.
Point read_header(ByteReader& file) {
  file.skip(1);
  read_vp3_string(file);  // the producer
  file.skip(7);
  read_vp3_string(file);
  file.skip(32);  // the design's sides, and counts
  Point center = read_place(file);
  file.skip(27);  // its sides again, from the middle
  read_vp3_string(file);
  file.skip(24);
  read_vp3_string(file);  // the producer again
  return center;
}

void read_stitches(ByteView bytes, MachineReadState& reading) {
  constexpr std::uint16_t long_move = 0x8001, long_move_end = 0x8002, trim = 0x8003;
  constexpr double longest_stitch = 255;
  ByteReader codes(bytes);
  // Wide satin has long moves in a row. One alone leads to another place, and so does one beyond 255; a jump
  // can take several of these.
  std::vector<Point> long_moves;
  auto may_sew = [&](std::size_t i) {
    return i < long_moves.size() &&
           std::max(std::abs(long_moves[i].x), std::abs(long_moves[i].y)) <= longest_stitch;
  };
  auto is_sewn = [&](std::size_t i) { return may_sew(i) && (may_sew(i - 1) || may_sew(i + 1)); };
  auto end_row = [&] {
    for (std::size_t i = 0; i < long_moves.size(); ++i) {
      if (is_sewn(i)) {
        reading.hole(long_moves[i]);
      } else {
        reading.jump(long_moves[i]);
        if (i + 1 == long_moves.size() || is_sewn(i + 1)) reading.hole({});
      }
    }
    long_moves.clear();
  };
  while (codes.remaining() >= 2) {
    std::uint16_t code = codes.u16_be();
    if (code == long_move) {
      double x = codes.i16_be();
      double y = codes.i16_be();
      if (!codes.ran_out()) long_moves.push_back({x, y});
    } else if (code != long_move_end) {
      end_row();
      if (code == trim) {
        reading.trim();
      } else if (code >> 8 != 0x80) {
        reading.hole({static_cast<double>(static_cast<std::int8_t>(code >> 8)),
                      static_cast<double>(static_cast<std::int8_t>(code))});
      }
    }
  }
  end_row();
}

/// One thread with its stitches. Returns whether all of them were in the file.
bool read_thread(ByteReader& file, ByteView bytes, Point center, MachineReadState& reading,
                 std::vector<FileThread>& threads) {
  file.skip(3);
  std::uint32_t length = file.u32_be();
  if (length > 0x7fffffff) throw Error("VP3 thread block has no length");
  std::size_t end = file.position() + length;
  reading.start_at(read_place(file) + center);

  std::size_t color_count = file.u8();
  file.skip(1);
  Rgb color;
  if (color_count > 0) {
    color = {file.u8(), file.u8(), file.u8()};
    file.skip(3 + 6 * (color_count - 1));
  }
  file.skip(2);
  std::string code = read_vp3_string(file);
  std::string name = read_vp3_string(file);
  std::string brand = read_vp3_string(file);
  if (file.ran_out()) throw Error("VP3 file is truncated");
  file.skip(18);  // where the thread ends, and the length of its stitches
  if (file.ran_out() || end < file.position()) throw Error("VP3 thread block is truncated");
  threads.push_back({color, make_machine_thread(brand, "", code, name)});

  std::size_t there = std::min(end, bytes.size());
  read_stitches(bytes.subspan(file.position(), there - file.position()), reading);
  file.seek(there);
  return end <= bytes.size();
}

}  // namespace

MachineDesign read_vp3(ByteView bytes) {
  ByteReader file(bytes);
  if (file.text(5) != "%vsm%") throw Error("not a VP3 file");
  Point center = read_header(file);
  std::size_t thread_count = file.u16_be();
  if (file.ran_out()) throw Error("VP3 file is truncated");

  MachineReadState reading;
  std::vector<FileThread> threads;
  for (std::size_t i = 0; i < thread_count && !file.at_end(); ++i) {
    if (i > 0) reading.change_thread();
    bool whole = false;
    try {
      whole = read_thread(file, bytes, center, reading, threads);
    } catch (const Error&) {
      if (i == 0) throw;
    }
    if (!whole) {
      reading.warn(std::string(cut_inside_thread));
      break;
    }
  }
  return reading.finish(threads);
}

}  // namespace purnel
