#include "tracer/palette/touching_colours.h"

#include <algorithm>
#include <optional>
#include <utility>
#include <vector>

#include "tracer/pixels/oklab.h"
#include "tracer/pixels/tally.h"

namespace purnel {
namespace {

/// Pixel edges in common for each pixel of the rarer colour.
constexpr double touching_share = 0.15;
constexpr double mingled_share = 0.5;

struct Colour {
  RealRgb rgb;
  Oklab look;
  bool is_protected = false;
  double pixels = 0;  ///< 0 once it has gone into another.
  std::vector<double> border_with = {};
};

/// A row for each label: how often it has each other label to its right or below it. On the diagonal, its
/// pixels.
std::vector<std::uint64_t> count_contacts(const QuantisedPicture& quantised, PixelGrid grid) {
  const std::size_t count = quantised.palette.size();
  return tally(grid, count * count, [&](std::uint64_t* cells, PixelBox rows) {
    const std::size_t width = grid.width;
    for (std::size_t y = rows.y0; y < rows.y1; ++y) {
      const Label* row = &quantised.labels[y * width];
      const Label* below = y + 1 < grid.height ? row + width : row;
      for (std::size_t x = 0, end = 0; x < width; x = end) {
        const Label label = row[x];
        while (end < width && row[end] == label) ++end;
        if (label == no_label) continue;
        std::uint64_t* meets = cells + label * count;
        meets[label] += end - x;
        if (end < width && row[end] != no_label) ++meets[row[end]];
        for (; x < end; ++x) {
          if (below[x] != label && below[x] != no_label) ++meets[below[x]];
        }
      }
    }
  });
}

std::vector<Colour> measure_colours(const QuantisedPicture& quantised, PixelGrid grid,
                                    std::span<const Rgb> protected_colours) {
  const std::size_t count = quantised.palette.size();
  const std::vector<std::uint64_t> table = count_contacts(quantised, grid);
  std::vector<Colour> colours;
  for (std::size_t label = 0; label < count; ++label) {
    const Rgb rgb = quantised.palette[label];
    Colour colour{real_rgb(rgb), srgb_to_oklab(rgb), std::ranges::count(protected_colours, rgb) > 0,
                  static_cast<double>(table[label * count + label])};
    for (std::size_t other = 0; other < count; ++other) {
      colour.border_with.push_back(
          static_cast<double>(table[label * count + other] + table[other * count + label]));
    }
    colours.push_back(std::move(colour));
  }
  return colours;
}

bool look_alike(const Colour& a, const Colour& b, bool mingled, Likeness likeness) {
  if (likeness == Likeness::ByOklab) return distance(a.look, b.look) < (mingled ? 5 : 1.5);
  return std::sqrt(squared_distance(a.rgb, b.rgb)) < (mingled ? 30 : 12);
}

/// The first of the pairs that look alike and touch most.
std::optional<std::pair<Label, Label>> pair_to_merge(const std::vector<Colour>& colours, Likeness likeness) {
  auto may_merge = [&](Label label) { return colours[label].pixels > 0 && !colours[label].is_protected; };
  std::optional<std::pair<Label, Label>> best;
  double best_share = touching_share;
  for (Label a = 0; a < colours.size(); ++a) {
    if (!may_merge(a)) continue;
    for (Label b = a + 1; b < colours.size(); ++b) {
      if (!may_merge(b)) continue;
      const double share = colours[a].border_with[b] / std::min(colours[a].pixels, colours[b].pixels);
      if (share > best_share && look_alike(colours[a], colours[b], share > mingled_share, likeness)) {
        best = {a, b};
        best_share = share;
      }
    }
  }
  return best;
}

void merge(std::vector<Colour>& colours, Label kept_label, Label gone_label) {
  Colour &kept = colours[kept_label], &gone = colours[gone_label];
  kept.rgb = (kept.rgb * kept.pixels + gone.rgb * gone.pixels) / (kept.pixels + gone.pixels);
  kept.look = srgb_to_oklab(kept.rgb);
  kept.pixels += std::exchange(gone.pixels, 0);
  for (std::size_t other = 0; other < colours.size(); ++other) {
    kept.border_with[other] += gone.border_with[other];
    colours[other].border_with[kept_label] = kept.border_with[other];
  }
}

}  // namespace

void merge_touching_colours(QuantisedPicture& quantised, PixelGrid grid,
                            std::span<const Rgb> protected_colours, Likeness likeness) {
  if (quantised.palette.size() < 2) return;
  std::vector<Colour> colours = measure_colours(quantised, grid, protected_colours);
  std::vector<Label> merged_into;
  for (Label label = 0; label < colours.size(); ++label) merged_into.push_back(label);
  bool merged = false;
  while (const auto pair = pair_to_merge(colours, likeness)) {
    merge(colours, pair->first, pair->second);
    std::ranges::replace(merged_into, pair->second, pair->first);
    merged = true;
  }
  if (!merged) return;
  // A colour always goes into an earlier one, so compacting keeps that one's place and hands it the pixels.
  for (std::size_t label = 0; label < colours.size(); ++label) {
    quantised.palette[label] = rounded_rgb(colours[merged_into[label]].rgb);
  }
  compact_palette(quantised);
}

}  // namespace purnel
