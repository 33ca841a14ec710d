/*
 * Turns pixels into coloured shapes, either by the flat-logo tracer or by cleaning, labelling and
 * choosing layers and then tracing them. `PictureTracer::trace` checks the picture, runs
 * `trace_pipeline` and adds the containers if they are wanted. `trace_pipeline` branches on the
 * mode; outside flat-logo mode it ends in `trace_labels`, which builds the `LayerContext` that
 * both ways of tracing layers read. Where the code here calls the progress callback, a false
 * answer ends the trace with `TraceError::cancelled`. The cleaned picture stays in `clean_` from
 * one call to the next.
 */
#include "tracer/trace_image.h"

#include <algorithm>
#include <iterator>
#include <optional>
#include <span>
#include <utility>
#include <vector>

#include "base/parallel.h"
#include "tracer/cleaning/clean_picture.h"
#include "tracer/containment/find_containers.h"
#include "tracer/flat_logo/logo_picture.h"
#include "tracer/flat_logo/trace_flat_logo.h"
#include "tracer/labels/label_picture.h"
#include "tracer/layers/choose_layers.h"
#include "tracer/outlines/trace_layer.h"
#include "tracer/stacked/vectorize_layers.h"

namespace purnel {
namespace {

// The division rounds down, so without the test of the remainder 11 bytes would pass for 2 pixels.
bool is_well_formed(const RgbaImage& picture) {
  return picture.pixel_count() > 0 && picture.pixels.size() % 4 == 0 &&
         picture.pixels.size() / 4 == picture.pixel_count();
}

/// At least 1.
std::size_t largest_box_area(const LayerContext& context) {
  std::size_t largest = 1;
  // A layer without a box counts as 0 and leaves the result as it is.
  for (const std::optional<PixelBox>& box : context.boxes) largest = std::max(largest, box ? box->area() : 0);
  return largest;
}

// Keeps the order in which colours first come up; the search is linear.
void add_colour_once(std::vector<Rgb>& palette, Rgb colour) {
  if (std::ranges::count(palette, colour) == 0) palette.push_back(colour);
}

/// The shapes and the palette, each layer traced by itself.
TraceOutput trace_layers(const LayerContext& context, std::span<const LayerEntry> layers,
                         const TraceProgress& progress) {
  // Reports 0 of all layers before any work starts, so that a caller can still stop here at no
  // cost.
  if (!progress(0, layers.size())) throw TraceError::cancelled();
  LayerJobs jobs{context, progress, layers.size()};
  // Results come in the order of `layers`, whichever job ends first, so the shapes below keep that
  // order too.
  auto results = parallel_map(
      layers.size(), [&](std::size_t i) { return trace_layer(jobs, layers[i]); },
      most_layers_at_once(largest_box_area(context)));
  // Asked before the results are looked at: otherwise a layer without a result would be reported
  // as too many anchors though the caller had cancelled.
  if (jobs.stopped) throw TraceError::cancelled();

  TraceOutput output;
  for (std::optional<std::vector<TracedShape>>& shapes : results) {
    // No result means too many anchors, while an empty list is just a layer without shapes, which
    // adds no colour. The colour is read before the shapes are moved out.
    if (!shapes) throw TraceError::too_many_anchors(context.anchor_limit);
    if (!shapes->empty()) add_colour_once(output.palette, shapes->front().colour);
    std::ranges::move(*shapes, std::back_inserter(output.shapes));
  }
  return output;
}

/// The shapes and the palette, all layers traced together.
TraceOutput trace_stacked_regions(const LayerContext& context, std::span<const LayerEntry> layers,
                                  const TraceProgress& progress) {
  TraceOutput output;
  output.shapes = vectorize_layers(context, layers, largest_box_area(context), progress);
  // The palette follows the order of the layers, not of the shapes, and leaves out a colour that
  // no shape ended up with.
  for (LayerEntry entry : layers) {
    const Rgb colour = context.quantised.palette.at(entry.layer);
    if (std::ranges::find(output.shapes, colour, &TracedShape::colour) != output.shapes.end())
      add_colour_once(output.palette, colour);
  }
  return output;
}

TraceOutput trace_labels(const RgbaImage& picture, const LabelledPicture& labelled, LayerChoice choice,
                         const TraceOptions& options, std::size_t max_anchors,
                         const TraceProgress& progress) {
  // The `erased_labels` of the choice, if there are any, replace the quantised labels, and the
  // luma levels below are measured on them too. Only some members are moved out of `choice`;
  // `to_trace`, `unmatched_colours` and `background_only` are still needed further down.
  LayerContext context{.options = options,
                       .tuning = make_trace_tuning(options),
                       .picture = picture,
                       .width = picture.width,
                       .height = picture.height,
                       .quantised = labelled.quantised,
                       .labels = choice.erased_labels ? *choice.erased_labels : labelled.quantised.labels,
                       .skipped = std::move(choice.skipped),
                       .boxes = std::move(choice.boxes),
                       .ranks = std::move(choice.ranks),
                       .gradients = labelled.gradients,
                       .anchor_limit = max_anchors};
  if (options.mode == TraceMode::BlackAndWhite) context.luma_levels = luma_levels(picture, context.labels);

  // Only filled regions are traced together; with centre lines, or without `fill_regions`, even a
  // stacked trace goes layer by layer.
  const bool by_regions = options.stacked && options.fill_regions && !options.centre_lines;
  TraceOutput output = by_regions ? trace_stacked_regions(context, choice.to_trace, progress)
                                  : trace_layers(context, choice.to_trace, progress);
  output.unmatched_colours = std::move(choice.unmatched_colours);
  output.background_only = choice.background_only;
  return output;
}

}  // namespace

TraceOutput trace_image(const RgbaImage& picture, const TraceOptions& options, std::size_t max_anchors,
                        const TraceProgress& progress) {
  return PictureTracer(picture).trace(options, max_anchors, progress);
}

PictureTracer::PictureTracer(const RgbaImage& picture) : picture_(picture) {}

// Defined here because the header only declares `CleanPicture`, and `unique_ptr` needs the
// complete type to delete it.
PictureTracer::~PictureTracer() = default;

TraceOutput PictureTracer::trace(const TraceOptions& options, std::size_t max_anchors,
                                 const TraceProgress& progress) {
  // Must come first: the steps after it can then count on at least one pixel and on four bytes for
  // each.
  if (!is_well_formed(picture_)) return {};
  TraceOutput output = trace_pipeline(options, max_anchors, progress);
  if (options.find_containers) {
    const bool stacked = options.stacked || options.mode == TraceMode::FlatLogo || options.centre_lines;
    output.containers = find_containers(output.shapes, grid_of(picture_), stacked);
  }
  return output;
}

// Keeps the cleaned picture while it `serves` the options. Otherwise a new one replaces it, and
// references from earlier calls dangle.
CleanPicture& PictureTracer::clean_picture(const TraceOptions& options) {
  if (!clean_ || !clean_->serves(options)) clean_ = std::make_unique<CleanPicture>(picture_, options);
  return *clean_;
}

TraceOutput PictureTracer::trace_pipeline(const TraceOptions& options, std::size_t max_anchors,
                                          const TraceProgress& progress) {
  // Reports 0 of 0, as the number of layers isn't known before they are chosen.
  auto checkpoint = [&] {
    if (!progress(0, 0)) throw TraceError::cancelled();
  };
  const NamedColours named = NamedColours::of(options);
  if (options.mode == TraceMode::FlatLogo) {
    checkpoint();
    // A larger picture loses its noise when its pixels are averaged into cells.
    const bool is_noisy = picture_.lossy && std::max(picture_.width, picture_.height) <= most_cells_a_side;
    return trace_flat_logo(is_noisy ? clean_picture(options).picture() : picture_, options, max_anchors);
  }

  CleanPicture& clean = clean_picture(options);
  const LabelledPicture labelled = label_picture(clean, options, checkpoint);
  LayerChoice choice = choose_layers(labelled.quantised, grid_of(picture_), options, named);
  return trace_labels(clean.picture(), labelled, std::move(choice), options, max_anchors, progress);
}

}  // namespace purnel
