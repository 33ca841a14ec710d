#include "import/stitch_svg.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>

#include "base/encodings/xml.h"
#include "base/numbers.h"
#include "base/text/unicode.h"
#include "document/attributes/thread_attribute.h"
#include "geom/box.h"

namespace purnel {

namespace {

struct Placement {
  Point corner;  // of all stitches, 0.1 mm
  Point size;
  Point center;  // whole 0.1 mm
};

Placement place(const MachineDesign& design) {
  Box box = empty_box;
  for (const MachineColorBlock& block : design.blocks) {
    for (const MachineRun& run : block.runs) box = box_around(box, box_around(run.points));
  }
  if (is_empty(box)) box = {};
  Point size = box.max - box.min;
  Point middle = box.min + size * 0.5;
  return {box.min, size, {std::round(middle.x), std::round(middle.y)}};
}

/// 0.1 mm as mm with one decimal. Nearly all stitches of machine files lie on whole 0.1 mm.
void push_tenths(std::string& text, double tenths) {
  auto whole = to_count<std::int32_t>(tenths);
  if (whole != tenths || whole == 0) {
    text += fixed_text(tenths / 10, 1);
    return;
  }
  std::array<char, 16> digits;
  char* end = std::to_chars(digits.data(), digits.data() + digits.size(), std::abs(whole)).ptr;
  if (whole < 0) text += '-';
  if (end - digits.data() == 1) text += '0';
  text.append(digits.data(), end - 1);
  text += '.';
  text += end[-1];
}

std::string path_data(const Polyline& points, Point center) {
  std::string data;
  for (Point point : points) {
    data += data.empty() ? 'M' : 'L';
    push_tenths(data, point.x - center.x);
    data += ',';
    push_tenths(data, point.y - center.y);
    data += ' ';
  }
  if (!data.empty()) data.pop_back();
  return data;
}

/// An attribute's value. Names in machine files may hold characters that no XML text can have.
std::string attribute_value(std::string_view text) {
  std::string allowed;
  while (!text.empty()) {
    char32_t c = take_character(text);
    if (c != 0xfffe && c != 0xffff) push_character(allowed, c);
  }
  return xml_escape(allowed);
}

class StitchSvg {
 public:
  StitchSvg(const MachineDesign& design, std::optional<std::string_view> group_id)
      : design_(design), placement_(place(design)) {
    open_root();
    if (group_id) svg_ += "  <g id=\"" + attribute_value(*group_id) + "\">\n";
    if (group_id && design.blocks.size() == 1 && design.blocks.front().runs.size() == 1) {
      const MachineColorBlock& block = design.blocks.front();
      push_path(settings_words(0, 0), block.runs.front(), block, thread_attribute(block));
    } else {
      push_blocks();
    }
    if (group_id) svg_ += "  </g>\n";
    svg_ += "</svg>\n";
  }

  std::string take() { return std::move(svg_); }

 private:
  void open_root() {
    constexpr double smallest = 1;  // mm
    std::string width = fixed_text(std::max(placement_.size.x / 10, smallest), 2);
    std::string height = fixed_text(std::max(placement_.size.y / 10, smallest), 2);
    Point corner = (placement_.corner - placement_.center) / 10;
    svg_ = "<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"" + width + "mm\" height=\"" + height +
           "mm\" viewBox=\"" + fixed_text(corner.x, 2) + " " + fixed_text(corner.y, 2) + " " + width + " " +
           height + "\">\n";
  }

  void push_blocks() {
    for (std::size_t b = 0; b < design_.blocks.size(); ++b) {
      const MachineColorBlock& block = design_.blocks[b];
      std::string number = std::to_string(b + 1);
      std::string thread = thread_attribute(block);
      svg_ += "  <g id=\"color_" + number + "\">\n";
      for (std::size_t r = 0; r < block.runs.size(); ++r) {
        std::string id = "stitches_" + number + "_" + std::to_string(r + 1) + "_" + settings_words(b, r);
        push_path(id, block.runs[r], block, thread);
      }
      svg_ += "  </g>\n";
    }
  }

  /// Only its maker knows why a machine file has its order: cloth may be laid on between two blocks.
  std::string settings_words(std::size_t block, std::size_t run) const {
    if (!design_.from_machine_file) return "manual";
    bool stops = run + 1 == design_.blocks[block].runs.size() && ends_in_stop(block);
    return stops ? "manual_keep=1_stop" : "manual_keep=1";
  }

  /// Two blocks of one colour would become one, but the machine has to pause between them: for an appliqué.
  /// The last block ends in a stop when its colour is made up: what is placed after it may need
  /// another thread.
  bool ends_in_stop(std::size_t block) const {
    if (block + 1 == design_.blocks.size()) return !design_.blocks[block].own_color;
    return design_.blocks[block + 1].color == design_.blocks[block].color;
  }

  std::string thread_attribute(const MachineColorBlock& block) const {
    if (!design_.from_machine_file) return "";
    ThreadAttr thread{block.own_color ? std::optional(block.color) : std::nullopt, block.thread};
    return " data-purnel-thread=\"" + attribute_value(thread_attr_text(thread)) + "\"";
  }

  void push_path(const std::string& id, const MachineRun& run, const MachineColorBlock& block,
                 const std::string& thread) {
    svg_ += "    <path id=\"" + id + "\" d=\"";
    svg_ += path_data(run.points, placement_.center);
    svg_ +=
        "\" fill=\"none\" stroke=\"" + hex_text(block.color) + "\" stroke-width=\"0.4\"" + thread + "/>\n";
  }

  const MachineDesign& design_;
  Placement placement_;
  std::string svg_;
};

}  // namespace

std::string stitches_to_svg(const MachineDesign& design, std::optional<std::string_view> group_id) {
  return StitchSvg(design, group_id).take();
}

}  // namespace purnel
