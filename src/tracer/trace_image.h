#pragma once

// The tracer: pixels into coloured outlines. This is its door.

#include <cstddef>
#include <memory>

#include "image/rgba_image.h"
#include "tracer/options.h"
#include "tracer/output.h"
#include "tracer/trace_error.h"

namespace purnel {

/// The picture as filled regions and strokes, with at most `max_anchors` nodes in all. Throws `TraceError`.
/// A picture without pixels, or whose bytes aren't as many as its size says, gives an empty output.
TraceOutput trace_image(const RgbaImage& picture, const TraceOptions& options, std::size_t max_anchors,
                        const TraceProgress& progress = always_go_on);

class CleanPicture;

/// `trace_image` for a caller that tries several options on one picture: the same results, but the picture is
/// cleaned and its colours are counted only once. The picture must outlive it.
class PictureTracer {
 public:
  explicit PictureTracer(const RgbaImage& picture);
  ~PictureTracer();

  TraceOutput trace(const TraceOptions& options, std::size_t max_anchors,
                    const TraceProgress& progress = always_go_on);

 private:
  CleanPicture& clean_picture(const TraceOptions& options);
  TraceOutput trace_pipeline(const TraceOptions& options, std::size_t max_anchors,
                             const TraceProgress& progress);

  const RgbaImage& picture_;
  std::unique_ptr<CleanPicture> clean_;
};

}  // namespace purnel
