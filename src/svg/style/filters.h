#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

#include "base/encodings/xml.h"
#include "svg/style/cascade.h"
#include "svg/style/element_ids.h"
#include "svg/style/length.h"

namespace purnel {

/// What a place looks like that is painted evenly all around.
struct Patch {
  std::array<double, 4> pixel{};  // red, green, blue and opacity; the colours are multiplied by that
  double blur = 0;                // the standard deviation by which it is spread
};

/// Tells what the `filter` elements of a drawing do, by what becomes of a patch.
class Filters {
 public:
  Filters(const XmlDocument& xml, ElementIds& ids, Cascade& cascade)
      : xml_(xml), ids_(ids), cascade_(cascade) {}

  /// None when a filter does more than to blur, to change colours and to lay or cut pictures by each other.
  std::optional<Patch> apply(std::uint32_t filter, const Patch& source);

  /// The standard deviation by which a filter blurs, 0 when it does anything else, too. A percentage is one
  /// of the size of what is drawn. Where only soft edges are left, as of an inner shadow, it is endless.
  SvgLength blur_of(std::uint32_t filter);

 private:
  std::vector<std::uint32_t> steps_of(std::uint32_t filter);
  std::optional<Patch> apply_step(std::uint32_t step, const Patch& in, const Patch& in2);
  Patch flood(std::uint32_t step);

  const XmlDocument& xml_;
  ElementIds& ids_;
  Cascade& cascade_;
};

/// The standard deviation of "blur(2px)", which needs no such element.
SvgLength parse_blur(std::string_view text);

}  // namespace purnel
