#include "tracer/cleaning/clean_picture.h"

#include <utility>

#include "tracer/cleaning/denoise.h"
#include "tracer/cleaning/needs_denoising.h"

namespace purnel {
namespace {

/// The fewer the colours, the less a lost nuance matters and the more a false outline does; one threshold
/// minds neither.
Deblocking deblocking_for(const TraceOptions& options) {
  if (options.mode == TraceMode::BlackAndWhite) return {2, 8, 0.5};
  return options.colour_count <= 16 ? Deblocking{8, 13, 0.5} : Deblocking{4, 16, 0};
}

}  // namespace

CleanPicture::CleanPicture(const RgbaImage& input, const TraceOptions& options)
    : input_(input), deblocking_(deblocking_for(options)), cleaned_(deblock_picture(input, deblocking_)) {
  if (options.mode == TraceMode::BlackAndWhite || !(input.lossy || needs_denoising(picture()))) return;
  cleaned_ = denoise_picture(cleaned_ ? std::move(*cleaned_) : copy_of(input));
  cleaned_->lossy = input.lossy;  // some noise is left
}

bool CleanPicture::serves(const TraceOptions& options) const {
  // `BlackAndWhite`, which alone never denoises, also has a deblocking of its own.
  return deblocking_for(options) == deblocking_;
}

const ColourCensus& CleanPicture::census() {
  if (!census_) census_.emplace(picture());
  return *census_;
}

}  // namespace purnel
