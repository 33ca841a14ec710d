#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

namespace purnel {

/// The material that a cloth is made of.
enum class FabricClass : std::uint8_t {
  Jersey,
  Fleece,
  Denim,
  Canvas,
  Pique,
  Rib,
  Terry,
  Twill,
  Sweater,
  Wool,
  Mesh,
  Corduroy,
  Linen,
  Felt,
  Nylon,
  Satin,
  Leather
};

std::optional<FabricClass> fabric_class(std::string_view word);
std::string_view fabric_class_name(FabricClass material);

}  // namespace purnel
