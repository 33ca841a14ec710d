#pragma once

#include <cstddef>
#include <string>
#include <string_view>
#include <utility>

#include "base/error.h"
#include "params/colour.h"

namespace purnel {

/// Why a trace was given up. Callers that have another way to try look at the `kind`.
class TraceError : public Error {
 public:
  enum class Kind { NotFlatLogo, BadColour, TooManyAnchors, Cancelled };

  /// `matched_share`, 0 to 1: how much of the picture's solid areas a few flat colours explain.
  static TraceError not_flat_logo(double matched_share);
  static TraceError glitter();
  static TraceError bad_colour(std::string_view text);
  static TraceError too_many_anchors(std::size_t limit);
  static TraceError cancelled();

  Kind kind() const { return kind_; }

 private:
  TraceError(Kind kind, std::string message) : Error(std::move(message)), kind_(kind) {}

  Kind kind_;
};

/// A colour that the options give as text; white space around it doesn't matter. Throws `BadColour`.
Rgb option_colour(std::string_view text);

}  // namespace purnel
