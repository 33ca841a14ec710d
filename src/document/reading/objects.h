#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "document/design_object.h"
#include "svg/tree.h"

namespace purnel {

/// What a drawing gives to sew.
struct ReadObjects {
  std::vector<DesignObject> objects;  // in drawing order, in 0.1 mm from the page's corner
  std::vector<std::string> notes;     // what was left out, as whole sentences
  bool had_far_objects = false;       // which were left out for lying metres away

  // Of `settle_looks`:
  std::vector<DesignObject> unseen = {};  // what isn't sewn, as nobody sees it or it would hide more
  std::map<std::uint32_t, SvgOpening> openings = {};  // what shows of nodes that are cut or left out
  std::vector<std::string> differences = {};          // where stitches won't look like the drawing
};

/// A shape that is filled and stroked gives two objects, a text never more than one.
ReadObjects objects_from_tree(const SvgTree& tree);

/// The stitch that an object's id, a group or an edit names; none where it has the one that suits it.
std::optional<StitchKind> named_kind(const DesignObject& object);

/// In 0.1 mm; `transform` leads to pixels.
double width_on_page(const SvgStroke& stroke, const Transform& transform);

/// Around an object's outline, as a transform would leave it.
Box outline_box(const DesignObject& object, const Transform& transform = {});

/// The middle of that; (0, 0) without a point.
Point outline_middle(const DesignObject& object, const Transform& transform = {});

/// Around the outlines of all objects, without the width of lines; none when there is nothing.
std::optional<Box> extent_of(const std::vector<DesignObject>& objects);

/// The point, in whole 0.1 mm, that is (0, 0) in a design of this extent.
Point design_middle(const Box& extent);

}  // namespace purnel
