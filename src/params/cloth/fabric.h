#pragma once

#include <span>
#include <string>
#include <string_view>

namespace purnel {

/// What a cloth asks of stitches whose object says nothing else. Lengths in mm.
struct FabricPreset {
  std::string_view id;
  std::string_view label;
  std::string_view description;
  double fill_spacing = 0;
  double fill_length = 0;
  double fill_pull = 0;
  double underlay_spacing = 0;
  double satin_spacing = 0;
  double satin_pull = 0;
  double satin_underlay_from = 0;  // narrower satin gets no underlay of its own accord
  double run_length = 0;
  bool edge_walk = false;
};

std::span<const FabricPreset> fabric_presets();

/// The preset with exactly this id; null when there is none.
const FabricPreset* fabric_preset(std::string_view id);

/// For the user who named one that there isn't.
std::string unknown_fabric_text(std::string_view id);

}  // namespace purnel
