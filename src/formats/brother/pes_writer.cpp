/*
 * Writes a PES file of version 0001: a part for editing programs, then the PEC block. The editing
 * part cuts the stitches into segments of one kind and one thread, and a log tells at which
 * segment the thread changes. Both parts choose their threads from the same colours by the same
 * function, so their numbers agree. Offsets and counts that come before what they describe are
 * written as 0 and filled in later.
 */
#include <algorithm>
#include <bit>
#include <limits>
#include <vector>

#include "formats/brother/pec.h"
#include "formats/brother/pes.h"

namespace purnel {

namespace {

constexpr std::size_t most =
    std::numeric_limits<std::uint16_t>::max();  // of points, segments and log entries
constexpr std::size_t black = 20;               // among Brother's threads

void push_float(ByteWriter& file, double value) {
  file.u32_le(std::bit_cast<std::uint32_t>(static_cast<float>(value)));
}

void push_block_name(ByteWriter& file, std::string_view name) {
  file.u16_le(0xffff);
  file.u16_le(0);
  file.u16_le(name.size());
  file.text(name);
}

/// The design as stretches of one thread, each a line of stitches or a single jump.
class SegmentWriter {
 public:
  SegmentWriter(ByteWriter& file, const MachineExtents& extents) : file_(file), extents_(extents) {}

  std::size_t count() const { return count_; }

  void write(std::span<const MachineStitch> stitches, std::span<const Rgb> colors) {
    std::vector<std::size_t> threads = choose_pec_threads(colors);
    std::size_t block = 0;
    // A block beyond the list of colours is shown in black.
    auto use_block_color = [&] { color_ = block < threads.size() ? threads[block] : black; };
    use_block_color();
    MachineStitch last_stitch;
    while (!stitches.empty()) {
      MachineStitchKind kind = stitches.front().kind;
      // The run goes up to the first item of another kind. Trims and the end make no segment, but
      // they do part the runs beside them.
      auto end = std::find_if(stitches.begin(), stitches.end(),
                              [&](const MachineStitch& s) { return s.kind != kind; });
      std::span<const MachineStitch> run = stitches.first(static_cast<std::size_t>(end - stitches.begin()));
      stitches = stitches.subspan(run.size());
      if (kind == MachineStitchKind::ColorChange) {
        ++block;
        use_block_color();
      } else if (kind == MachineStitchKind::Stitch) {
        last_stitch = run.back();
        // A segment's count of points has 16 bits, so 70000 stitches become segments of 65535 and
        // 4465.
        for (; !run.empty(); run = run.subspan(std::min(run.size(), most))) {
          push_segment(0, run.first(std::min(run.size(), most)));
        }
      } else if (kind == MachineStitchKind::Jump) {
        // Jumps in a row become one straight way from the last stitch to where the last of them
        // lands.
        const MachineStitch way[] = {last_stitch, run.back()};
        push_segment(1, way);
      }
    }
  }

  void write_color_log() {
    file_.u16_le(log_.size());
    for (auto [segment, color] : log_) {
      file_.u16_le(segment);
      file_.u16_le(color);
    }
  }

 private:
  struct LogEntry {
    std::size_t segment;
    std::size_t color;
  };

  void push_segment(unsigned kind, std::span<const MachineStitch> points) {
    // Editing programs see no more of such a design; machines sew the PEC block, which has it all.
    if (count_ == most) return;
    if (count_ > 0) file_.u16_le(0x8003);
    // Only a new thread number makes an entry, so neighbouring blocks with the same number share
    // one. The index is that of the segment about to be written.
    if (log_.empty() || log_.back().color != color_) log_.push_back({count_, color_});
    file_.u16_le(kind);
    file_.u16_le(color_);
    file_.u16_le(points.size());
    for (const MachineStitch& point : points) {
      file_.u16_le(static_cast<unsigned>(point.x - extents_.min_x));
      // Zero at the bottom and negative above it: a place 300 higher is -300, or 0xfed4 in 16
      // bits.
      file_.u16_le(static_cast<unsigned>(point.y - extents_.max_y));
    }
    ++count_;
  }

  ByteWriter& file_;
  // Not a copy, so the extents must outlive the writer.
  const MachineExtents& extents_;
  std::size_t color_ = 0;
  std::size_t count_ = 0;
  std::vector<LogEntry> log_;
};

void push_editing_part(ByteWriter& file, std::span<const MachineStitch> stitches,
                       std::span<const Rgb> colors) {
  MachineExtents extents = machine_extents(stitches);
  push_block_name(file, "CEmbOne");
  file.fill(16, 0);
  for (double factor : {1.0, 0.0, 0.0, 1.0}) push_float(file, factor);
  push_float(file, 1000 - 0.5 * extents.width());
  // Segments count y from the bottom, so the middle of a design 300 high is at -150, and 1150
  // brings it to 1000.
  push_float(file, 1000 + 0.5 * extents.height());
  file.u16_le(1);
  file.u16_le(0);
  file.u16_le(0);
  file.u16_le(static_cast<unsigned>(extents.width()));
  file.u16_le(static_cast<unsigned>(extents.height()));
  file.fill(8, 0);
  // The place of the count, which is known only when the segments are written.
  std::size_t segment_count = file.size();
  file.u16_le(0);

  push_block_name(file, "CSewSeg");
  SegmentWriter segments(file, extents);
  segments.write(stitches, colors);
  segments.write_color_log();
  file.put_u16_le(segment_count, segments.count());
}

}  // namespace

Bytes write_pes(std::string_view name, std::span<const MachineStitch> stitches, std::span<const Rgb> colors) {
  ByteWriter file;
  // A stitch takes four bytes as a point of a segment and mostly two in the PEC block.
  file.reserve(6 * stitches.size() + 4096);
  file.text("#PES0001");
  std::size_t pec_offset = file.size();
  file.u32_le(0);
  file.u16_le(1);
  file.u16_le(1);
  file.u16_le(stitches.empty() ? 0 : 1);
  // An empty design has no editing part, but its PEC block is still written.
  if (!stitches.empty()) push_editing_part(file, stitches, colors);
  file.u16_le(0);
  file.u16_le(0);
  // Must come right before `pec_block`, while the file's size is still the place where that block
  // begins.
  file.put_u32_le(pec_offset, file.size());
  pec_block(file, name, stitches, colors);
  return file.take();
}

}  // namespace purnel
