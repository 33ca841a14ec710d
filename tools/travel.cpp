// Lists travel that shows: thread on its way to another place that crosses open cloth, or stitches of another
// colour, and that nothing sewn later covers.
//
// usage: travel DRAWING.svg...
//
// One line for each stretch: the place in the document of the object that it leads to, how the way was found,
// from where to where, and how much of it shows.

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <cstdio>
#include <exception>
#include <map>
#include <string>
#include <unordered_map>
#include <vector>

#include "commands/steps/load_input.h"

using namespace purnel;

namespace {

constexpr double half_thread = 2;    // a stitch covers 0.4 mm
constexpr double worth_telling = 5;  // half a millimetre

/// What lies on top of every tenth of a millimetre of cloth.
class Cloth {
 public:
  struct Top {
    const Connection* travel = nullptr;  // none: a stitch that is meant to be seen
    Rgb color;
    bool on_cloth = true;
    Rgb below;
  };

  void sew(Point from, Point to, Rgb color, const Connection* travel) {
    double reach = travel ? 0 : half_thread;
    int steps = static_cast<int>(distance(from, to)) + 1;
    for (int i = 0; i <= steps; ++i) {
      Point at = from + (static_cast<double>(i) / steps) * (to - from);
      for (double y = -reach; y <= reach; ++y)
        for (double x = -reach; x <= reach; ++x)
          if (x * x + y * y <= reach * reach) cover(at + Point{x, y}, color, travel);
    }
  }

  /// How much of each travel is left to see, in 0.1 mm: on cloth, and on stitches of another colour.
  std::map<const Connection*, std::array<double, 2>> shown() const {
    std::map<const Connection*, std::array<double, 2>> lengths;
    for (const auto& [place, top] : tops_)
      if (top.travel && (top.on_cloth || top.below != top.color)) ++lengths[top.travel][top.on_cloth ? 0 : 1];
    return lengths;
  }

 private:
  void cover(Point at, Rgb color, const Connection* travel) {
    auto column = static_cast<std::int32_t>(std::floor(at.x));
    auto row = static_cast<std::int32_t>(std::floor(at.y));
    auto [entry, is_bare] = tops_.try_emplace(std::int64_t{column} * 1'000'000 + row);
    Top& top = entry->second;
    if (travel && top.travel == travel) return;
    top = {travel, color, is_bare || (top.travel && top.on_cloth), top.travel ? top.below : top.color};
  }

  std::unordered_map<std::int64_t, Top> tops_;
};

void list_travel(const std::string& file) {
  StitchedDesign design = plan_design(load_input(file));
  std::map<std::array<std::size_t, 3>, const Connection*> travel;  // by block, run and point
  for (const Connection& way : design.connections)
    for (std::size_t i = way.point_before; i < way.point_after; ++i) travel[{way.block, way.run, i}] = &way;

  Cloth cloth;
  for (std::size_t block = 0; block < design.blocks.size(); ++block) {
    const ColorBlock& thread = design.blocks[block];
    for (std::size_t run = 0; run < thread.runs.size(); ++run) {
      const Polyline& points = thread.runs[run].points;
      for (std::size_t i = 0; i + 1 < points.size(); ++i) {
        auto way = travel.find({block, run, i});
        cloth.sew(points[i], points[i + 1], thread.color, way == travel.end() ? nullptr : way->second);
      }
    }
  }

  constexpr std::array<const char*, 6> kinds = {"direct", "outline", "grid", "straight", "blend", "via"};
  auto shown = cloth.shown();
  for (const Connection& way : design.connections) {
    auto [on_cloth, on_stitches] = shown[&way];
    if (on_cloth + on_stitches < worth_telling) continue;
    const Polyline& points = design.blocks[way.block].runs[way.run].points;
    Point from = points[way.point_before], to = points[std::min(way.point_after, points.size() - 1)];
    fmt::print(
        "{}: to {}, {}, ({:.1f}, {:.1f}) to ({:.1f}, {:.1f}): {:.1f} mm on cloth, {:.1f} mm on stitches\n",
        file, way.object, kinds.at(static_cast<std::size_t>(way.kind)), from.x / 10, from.y / 10, to.x / 10,
        to.y / 10, on_cloth / 10, on_stitches / 10);
  }
}

}  // namespace

int main(int argc, char** argv) {
  for (int i = 1; i < argc; ++i) {
    try {
      list_travel(argv[i]);
    } catch (const std::exception& error) {
      fmt::print(stderr, "{}: {}\n", argv[i], error.what());
    }
  }
}
