#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "params/params.h"
#include "svg/tree.h"

namespace purnel {

/// What the groups around an element hand down to it.
struct WalkContext {
  Params fill;    // for what is filled
  Params stroke;  // for what is drawn as a line
  std::vector<std::string> groups;
  std::string name;
  std::string typed_name;  // of the very element that stands here; says what its id doesn't set
  std::size_t weight = 0;  // how much text this was made from
};

/// The context inside an element with this id.
WalkContext apply_object_settings(const WalkContext& parent, std::string_view id);

/// The settings that an id gives to strokes alone ("stroke.run").
Params parse_stroke_params(std::string_view id);

/// The settings of an element's fill.
Params fill_settings(const WalkContext& own);

/// The settings of its stroke. Plain settings in the id of a filled element are meant for the fill: its
/// stroke takes those of the groups, save for their kind. A stroke that is all there is takes them itself.
Params stroke_settings(const WalkContext& around, const WalkContext& own, bool filled);

/// Whether settings keep their object from being sewn.
inline bool is_switched_off(const Params& settings) {
  return settings.kind == StitchKind::Skip || settings.hide == true;
}

/// What a line of this width (0.1 mm) is sewn as, where that wasn't said or suits areas only.
StitchKind line_kind(std::optional<StitchKind> kind, double width);

/// Whether that makes it a satin that nobody asked for.
bool is_satin_by_width(std::optional<StitchKind> kind, double width);

/// A path or text of the drawing and the context that it stands in.
struct DrawnPath {
  const SvgNode* node = nullptr;
  std::shared_ptr<const WalkContext> around;
};

/// In drawing order, without those of groups that aren't sewn at all. Throws an `Error` when they would
/// inherit more than fits into a memory.
std::vector<DrawnPath> drawn_paths(const SvgTree& tree);

}  // namespace purnel
