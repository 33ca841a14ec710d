#pragma once

#include <optional>

#include "image/rgba_image.h"
#include "tracer/cleaning/deblock.h"
#include "tracer/options.h"
#include "tracer/palette/census.h"

namespace purnel {

/// A picture without its JPEG seams and its grain, and what is known of it before a palette is chosen: the
/// part of a trace that several traces of one picture can share.
class CleanPicture {
 public:
  /// `input` must outlive it.
  CleanPicture(const RgbaImage& input, const TraceOptions& options);

  /// Whether a trace with these options would clean the picture in the same way.
  bool serves(const TraceOptions& options) const;

  const RgbaImage& picture() const { return cleaned_ ? *cleaned_ : input_; }

  /// Taken when it is first asked for.
  const ColourCensus& census();

 private:
  const RgbaImage& input_;
  Deblocking deblocking_;
  std::optional<RgbaImage> cleaned_;
  std::optional<ColourCensus> census_;
};

}  // namespace purnel
