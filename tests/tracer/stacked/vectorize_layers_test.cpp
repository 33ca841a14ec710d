/*
 * Checks the tracing in which shapes are stacked: a region is filled across its holes, and what
 * lies in them is drawn later, on top. Most cases paint nested square frames, trace them through
 * stacked and compare a short text of labels and holes made by told. Others use random pictures to
 * check the visible result pixel by pixel, or to compare runs with different numbers of threads.
 * Failures arrive as a thrown TraceError, and the order of the returned shapes matters, because
 * later ones cover earlier ones.
 */
#include "tracer/stacked/vectorize_layers.h"

#include <gtest/gtest.h>

#include "base/parallel.h"
#include "geom/winding.h"
#include "tracer/outlines/painted_layers.h"
#include "tracer/stacked/child_holes.h"
#include "tracer/stacked/region_outlines.h"
#include "tracer/trace_image.h"

namespace purnel {
namespace {

const std::vector<LayerEntry> all_layers = {{0, 0}, {1, 1}, {2, 2}, {3, 3}};

std::vector<TracedShape> stacked(PaintedLayers& layers, std::span<const LayerEntry> entries = all_layers,
                                 const TraceProgress& progress = always_go_on) {
  layers.options.stacked = true;
  // Anchors add up in the context, so every run starts again from zero. The last case relies on
  // this to read off what one run needs.
  layers.context.anchors = 0;
  return vectorize_layers(layers.context, entries, layers.picture.pixel_count(), progress);
}

/// Square frames four pixels wide, labelled from the outside in.
PaintedLayers frames(std::string labels) {
  const auto size = static_cast<std::uint32_t>(8 * labels.size());
  return {size, size,
          [=](Point at) -> Label {
            // The distance to the nearest edge, divided by 4, picks the label. In "0123" the sheet
            // is 32 wide, and a point 13 from the edge gets label 3.
            return labels.at(static_cast<std::size_t>(std::min({at.x, at.y, size - at.x, size - at.y}) / 4)) -
                   '0';
          },
          1};
}

/// For each shape its label, and an "o" for each hole.
std::string told(const PaintedLayers& layers, const std::vector<TracedShape>& shapes) {
  std::string text;
  for (const TracedShape& shape : shapes) {
    // The label is found again as the place of the colour in the palette, so the palette's colours
    // have to differ.
    text += std::to_string(std::ranges::find(layers.quantised.palette, shape.colour) -
                           layers.quantised.palette.begin());
    // The first subpath is the outer ring and the others are holes. A shape without subpaths would
    // make the subtraction wrap round.
    text.append(shape.outline.subpaths.size() - 1, 'o');
  }
  return text;
}

TEST(StackedRegions, DrawWhatLiesInAHoleOnTop) {
  for (std::string labels : {"0123", "3210", "030", "1302031"}) {
    PaintedLayers layers = frames(labels);
    const std::vector<TracedShape> shapes = stacked(layers);
    EXPECT_EQ(told(layers, shapes), labels);
    for (std::size_t i = 0; i < shapes.size(); ++i)
      EXPECT_EQ(shapes[i].weight, 64 * (labels.size() - i) * (labels.size() - i));
  }
}

TEST(StackedRegions, KeepHolesOpenThatShowTheBackground) {
  PaintedLayers layers = frames("02130");
  layers.context.skipped = {1, 0, 0, 0};
  // Layer 0 is not drawn, yet it shows in the middle, so the three frames around it must stay
  // open. They then come in the order of the layers and not from the outside in.
  EXPECT_EQ(told(layers, stacked(layers, std::span(all_layers).subspan(1))), "1o2o3o");
}

TEST(StackedRegions, StopSplittingWhenThatHasCostEnough) {
  std::string labels;
  // Fifty nested frames exceed what is spent on splitting. The outer ones come filled and
  // alternating; the rest are left with open holes, down to the innermost, which has none.
  for (int i = 0; i < 25; ++i) labels += "01";
  PaintedLayers layers = frames(labels);
  const std::string text = told(layers, stacked(layers, std::span(all_layers).first(2)));
  EXPECT_TRUE(text.starts_with("010101")) << text;
  EXPECT_TRUE(text.ends_with("1o1o1")) << text;
}

TEST(StackedRegions, ShowEveryPlaceInItsColour) {
  for (unsigned seed = 0; seed < 20; ++seed) {
    PaintedLayers layers(64, 64, confetti(seed), seed % 3 ? 4 : 1);
    layers.options.primitive_shapes = seed % 2;
    std::vector<std::pair<Rgb, WindingIndex>> painted;
    for (const TracedShape& shape : stacked(layers)) {
      Shape rings;
      // Curves become polylines so that the winding test can use them. The tolerance of 0.05 is
      // far smaller than the pixels compared.
      for (const GeomSubpath& ring : shape.outline.subpaths) rings.push_back(ring.flattened(0.05));
      painted.emplace_back(shape.colour, WindingIndex(rings, FillRule::NonZero));
    }
    const PixelGrid grid = {64, 64};
    for (std::size_t pixel = 0; pixel < 64 * 64; ++pixel) {
      std::optional<Rgb> shown;
      for (const auto& [colour, inside] : painted) {
        // Painting is replayed from bottom to top at the middle of the pixel, so the last shape
        // that contains it wins. If none does, the optional stays empty and the comparison fails.
        if (inside.contains({pixel % 64 + 0.5, pixel / 64 + 0.5})) shown = colour;
      }
      // On an edge a lower layer may peep out: each fits its own curve.
      const LabelMap& labels = layers.quantised.labels;
      bool is_near_edge = false;
      // Pixels with another label within two pixels are exempt from the comparison.
      grid.for_each_in(grid.window(pixel, 2),
                       [&](std::size_t near) { is_near_edge |= labels[near] != labels[pixel]; });
      ASSERT_TRUE(is_near_edge || shown == layers.quantised.palette[labels[pixel]]) << seed << ' ' << pixel;
    }
  }
}

TEST(StackedRegions, AreTheSameWithAnyNumberOfThreads) {
  std::vector<PaintedLayers::Painter> tiles;
  for (unsigned seed = 0; seed < 36; ++seed) tiles.push_back(confetti(seed));
  const PaintedLayers layers(
      384, 384,
      [&](Point at) {
        const Point in_tile = {std::fmod(at.x, 64), std::fmod(at.y, 64)};
        // The sheet is 6 × 6 tiles of 64 pixels, numbered by row. A band of label 1, three pixels
        // wide, runs along the top and left of each tile and joins up across the tiles.
        return std::min(in_tile.x, in_tile.y) < 3
                   ? 1
                   : tiles[static_cast<int>(at.x / 64) + 6 * static_cast<int>(at.y / 64)](in_tile);
      },
      1);
  auto trace_with = [&](std::size_t threads) {
    ThreadLimit limit(threads);
    std::vector<std::pair<Rgb, GeomPath>> shapes;
    const TraceOutput output = trace_image(layers.picture, {.colour_count = 4, .stacked = true}, 60'000);
    EXPECT_EQ(output.palette.size(), 4u);
    for (const TracedShape& shape : output.shapes) shapes.push_back({shape.colour, shape.outline});
    return shapes;
  };
  const auto alone = trace_with(1);
  // The comparison says something only if there is plenty of work to share out, hence the lower
  // bound on the shapes.
  EXPECT_GT(alone.size(), 300u);
  EXPECT_TRUE(trace_with(2) == alone);
  EXPECT_TRUE(trace_with(8) == alone);
}

TEST(StackedRegions, FindContoursAgainThatWereNotKept) {
  PaintedLayers layers = frames("1302031");
  layers.options.stacked = true;
  const LayerRegion region = {all_layers, std::nullopt, {0, 0, 56, 56}};
  auto outlines = [&](std::size_t bytes_in_use) {
    HoleOwners owners(56 * 56);
    const TraceProgress go_on = always_go_on;
    SharedProgress progress(go_on, 1);
    const BackgroundRuns background;
    FirstPass pass{layers.context, background, owners, progress, 0, bytes_in_use};
    std::vector<CellContours> cells = layer_cell_regions(pass, region);
    // With 2^28 bytes already in use, the first pass drops the contours it found. region_outlines
    // then has to find them again and arrive at the same text.
    EXPECT_EQ(cells[1].contours.has_value(), bytes_in_use == 0);
    std::string text;
    for (std::size_t place = 0; place < 4; ++place)
      text += told(layers, region_outlines(layers.context, owners, region, cells, place).value().shapes);
    return text;
  };
  EXPECT_EQ(outlines(0), "13");
  EXPECT_EQ(outlines(std::size_t{1} << 28), "13");
}

TEST(StackedRegions, SplitAHoleWhereItTouchesItself) {
  const std::vector<std::uint8_t> mask = {1, 1, 1, 1, /**/ 1, 1, 0, 1, /**/ 1, 0, 1, 1, /**/ 1, 1, 1, 1};
  // The two empty pixels meet only at the corner (2, 2). The mask has them as a single hole, and
  // the split gives each its own ring through that corner.
  const std::vector<PixelContour> inside = contours_in_hole(mask_contours(mask, 4, 4).at(0).holes.at(0));
  ASSERT_EQ(inside.size(), 2u);
  EXPECT_EQ(inside[0].outer.points, (std::vector<PixelCorner>{{2, 1}, {3, 1}, {3, 2}, {2, 2}}));
  EXPECT_EQ(inside[1].outer.points, (std::vector<PixelCorner>{{1, 2}, {2, 2}, {2, 3}, {1, 3}}));
  EXPECT_EQ(inside[1].pixel_count, 1u);
}

TEST(StackedRegions, EndAtAnyRefusalAndAtOneAnchorTooMany) {
  // One thread keeps the reports in a fixed number and order, so the nth refusal below hits the
  // nth report of the first run.
  ThreadLimit one_thread(1);
  PaintedLayers layers = frames("1302031");
  auto failure = [&](const TraceProgress& progress) -> std::optional<TraceError::Kind> {
    try {
      stacked(layers, all_layers, progress);
      return std::nullopt;
    } catch (const TraceError& error) {
      return error.kind();
    }
  };
  std::vector<double> shares;
  EXPECT_FALSE(failure(
      [&](std::size_t done, std::size_t total) { return shares.emplace_back(1.0 * done / total) <= 1; }));
  EXPECT_TRUE(std::ranges::is_sorted(shares) && shares.front() == 0 && shares.back() == 1);
  // The successful run's count becomes the limit. It must still suffice afterwards, and one anchor
  // less must fail.
  layers.context.anchor_limit = layers.context.anchors;
  for (std::size_t refused = 0; refused < shares.size(); ++refused) {
    std::size_t calls = 0;
    EXPECT_EQ(failure([&](std::size_t, std::size_t) { return calls++ != refused; }),
              TraceError::Kind::Cancelled);
  }
  EXPECT_FALSE(failure(always_go_on));
  --layers.context.anchor_limit;
  EXPECT_EQ(failure(always_go_on), TraceError::Kind::TooManyAnchors);
  EXPECT_TRUE(stacked(layers, {}).empty());
}

}  // namespace
}  // namespace purnel
