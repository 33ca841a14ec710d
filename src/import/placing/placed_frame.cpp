#include "import/placing/placed_frame.h"

#include <algorithm>
#include <cstdint>
#include <map>

#include "document/editing/transformed_settings.h"

namespace purnel {

namespace {

/// What `use` had copied and turned are now elements of their own, but still have the stitches of the first
/// one: those are turned here.
void turn_copies(Document& document, const std::vector<std::size_t>& places,
                 const std::vector<DesignObject>& own) {
  std::vector<DesignObject>& objects = document.objects;
  std::map<std::uint32_t, Transform> turns;  // by place in the drawing
  for (const DesignObject& object : own) {
    if (object.source.turn) turns.emplace(object.source.place, *object.source.turn);
  }
  if (turns.empty() || places.size() != own.size()) return;
  std::uint32_t first = objects.at(places.front()).source.place;
  for (std::size_t i : places) first = std::min(first, objects[i].source.place);
  for (std::size_t i : places) {
    DesignObject& object = objects[i];
    auto turn = turns.find(object.source.place - first + own.front().source.place);
    if (turn != turns.end()) transform_hand_stitches(document, object, turn->second);
  }
}

void move_line(std::vector<LinePoint>& line, const Transform& to_host) {
  for (LinePoint& point : line) {
    Point moved = to_host(Point{point.x, point.y} * 10) / 10;
    point = {moved.x, moved.y, to_host.linear(point.h_in), to_host.linear(point.h_out)};
  }
}

}  // namespace

void move_with_frame(Document& document, const std::vector<std::size_t>& places,
                     const std::vector<DesignObject>& own, const Transform& to_host) {
  turn_copies(document, places, own);
  // Stitches and guide lines hang on their object's origin: only the scale changes them.
  Transform scale{to_host.a, 0, 0, to_host.d, 0, 0};
  for (std::size_t i : places) {
    DesignObject& object = document.objects[i];
    if (scale != Transform{}) {
      transform_hand_stitches(document, object, scale);
      if (object.params.guide) move_line(*object.params.guide, scale);
    }
    if (object.params.via) move_line(*object.params.via, to_host);
  }
}

}  // namespace purnel
