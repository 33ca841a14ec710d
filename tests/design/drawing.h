#pragma once

#include <utility>
#include <vector>

#include "document/design_object.h"
#include "support/rectangle.h"

namespace purnel {

inline constexpr Rgb red{208, 32, 32};
inline constexpr Rgb blue{0, 0, 255};

inline DesignObject area(StitchKind kind, Shape rings, Rgb thread = red) {
  DesignObject object;
  object.params.kind = kind;
  object.outline.rings = std::move(rings);
  object.thread_rgb = thread;
  return object;
}

/// The stroke of an element that isn't filled.
inline DesignObject lines(StitchKind kind, std::vector<Polyline> paths, Rgb thread = red) {
  DesignObject object;
  object.params.kind = kind;
  object.outline.kind = ObjectOutline::Kind::Lines;
  object.outline.width = 5;
  for (Polyline& path : paths) object.outline.lines.push_back({.points = std::move(path), .closed = false});
  object.part = ElementPart::Stroke;
  object.thread_rgb = thread;
  return object;
}

/// Hardly any stitches, but each of its many pieces is as near to another such object as all others.
inline DesignObject hard_to_compare(double y) {
  Polyline there_and_back;
  for (int i = 0; i < 200; ++i) there_and_back.push_back({static_cast<double>(i % 2), y});
  return lines(StitchKind::Run, {there_and_back, {{0, y}, {1, y}}});
}

inline DesignObject sewn_by_hand(DesignObject object, Polyline stitches) {
  auto path = std::make_shared<EditedPath>();
  path->rings = {std::move(stitches)};
  object.edited = path;
  return object;
}

}  // namespace purnel
