#include "import/placing/placed_frame.h"

#include <algorithm>

#include "document/editing/transformed_settings.h"

namespace purnel {

namespace {

/// What `use` had copied and turned are now elements of their own, but still have the stitches of the first
/// one: those are turned here.
void turn_copies(Document& document, const std::vector<std::size_t>& places,
                 const std::vector<DesignObject>& own) {
  auto is_turned = [](const DesignObject& object) { return object.source.turn.has_value(); };
  if (places.size() != own.size() || std::ranges::none_of(own, is_turned)) return;
  std::vector<std::size_t> drawn = places;
  std::ranges::sort(drawn, {}, [&](std::size_t i) { return document.objects[i].source.place; });
  for (std::size_t i = 0; i < own.size(); ++i) {
    if (is_turned(own[i])) transform_hand_stitches(document, document.objects[drawn[i]], *own[i].source.turn);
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
