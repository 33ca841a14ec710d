#include "tracer/edges/alpha_fringe.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <optional>

#include "tracer/pixels/oklab.h"

namespace purnel {
namespace {

/// How many pixels away the area of a fringe pixel is looked for.
constexpr std::size_t search_reach = 2;
constexpr std::size_t search_side = 2 * search_reach + 1;
/// How many steps the fringe may reach inwards from its outermost pixels.
constexpr int growth_steps = 2;
/// In Oklab: how far a fringe colour may lie from the darkened forms of its area's colour.
constexpr double fringe_tolerance = 8;

bool is_semi_opaque(const RgbaImage& picture, std::size_t pixel) {
  return is_opaque(picture, pixel) && alpha_at(picture, pixel) < 255;
}

template <class Test>
bool any_neighbour(const RgbaImage& picture, std::size_t pixel, Test test) {
  bool found = false;
  grid_of(picture).for_each_neighbour(pixel, [&](std::size_t other) { found = found || test(other); });
  return found;
}

/// The picture's border doesn't count as transparent.
bool is_alpha_edge(const RgbaImage& picture, std::size_t pixel) {
  return is_semi_opaque(picture, pixel) &&
         any_neighbour(picture, pixel, [&](std::size_t other) { return !is_opaque(picture, other); });
}

bool fringe_matches(Oklab fringe, Rgb area, std::uint8_t alpha) {
  const Oklab darkest = srgb_to_oklab(real_rgb(area) * (alpha / 510.0));
  const Oklab way = srgb_to_oklab(area) - darkest, off = fringe - darkest;
  const double share = dot(way, way) > 0 ? std::clamp(dot(off, way) / dot(way, way), 0.0, 1.0) : 0;
  return squared_distance(off, way * share) <= fringe_tolerance * fringe_tolerance;
}

/// Calls `visit(pixel, matches)` for the fully opaque pixels near `start` that no transparent ones part from
/// it, until it answers false. `matches` tells whether `start` has the colour of a fringe of that pixel.
template <class Visit>
void search_areas(const RgbaImage& picture, Seen seen, std::size_t start, Visit visit) {
  struct Place {
    std::size_t x, y;
  };
  const PixelGrid grid = grid_of(picture);
  const PixelBox window = grid.window(start, search_reach);
  std::array<bool, search_side * search_side> visited{};
  std::array<Place, search_side * search_side> stack;
  std::size_t waiting = 0;
  auto push = [&](std::size_t x, std::size_t y) {
    if (x < window.x0 || x >= window.x1 || y < window.y0 || y >= window.y1) return;
    bool& was_visited = visited[(y - window.y0) * search_side + (x - window.x0)];
    if (was_visited || !is_opaque(picture, y * grid.width + x)) return;
    was_visited = true;
    stack[waiting++] = {x, y};
  };

  const Oklab own_colour = srgb_to_oklab(colour_at(picture, start, seen));
  std::optional<Rgb> tested;  // Most areas are of one colour, and the test is dear.
  bool matches = false;
  push(start % grid.width, start / grid.width);
  while (waiting > 0) {
    const auto [x, y] = stack[--waiting];
    const std::size_t pixel = y * grid.width + x;
    if (alpha_at(picture, pixel) == 255) {
      const Rgb colour = colour_at(picture, pixel, seen);
      if (tested != colour) matches = fringe_matches(own_colour, colour, alpha_at(picture, start));
      tested = colour;
      if (!visit(pixel, matches)) return;
    }
    push(x - 1, y);
    push(x + 1, y);
    push(x, y - 1);
    push(x, y + 1);
  }
}

bool is_alpha_fringe(const RgbaImage& picture, Seen seen, std::size_t pixel) {
  bool found = false;
  search_areas(picture, seen, pixel, [&](std::size_t, bool matches) {
    found = matches;
    return !found;
  });
  return found;
}

/// The labels of the areas that a pixel may be the fringe of, in the order in which they were met.
struct Votes {
  struct Candidate {
    Label label;
    int count;
  };
  std::vector<Candidate> candidates;

  void add(Label label) {
    auto known = std::ranges::find(candidates, label, &Candidate::label);
    if (known == candidates.end()) {
      candidates.push_back({label, 1});
    } else {
      ++known->count;
    }
  }

  /// The one with most votes; of those the one nearest to the pixel's colour.
  Label winner(const std::vector<Oklab>& palette, Oklab colour) const {
    auto standing = [&](const Candidate& candidate) {
      return std::pair(-candidate.count, squared_distance(palette.at(candidate.label), colour));
    };
    return std::ranges::min(candidates, {}, standing).label;
  }
};

}  // namespace

PixelMask solid_mask(const RgbaImage& picture, Seen seen) {
  const PixelGrid grid = grid_of(picture);
  PixelMask solid = empty_mask(picture);
  std::atomic<bool> has_fringe = false;
  for_each_pixel(grid, [&](std::size_t pixel) {
    const bool fringe = is_alpha_edge(picture, pixel) && is_alpha_fringe(picture, seen, pixel);
    if (fringe) has_fringe.store(true, std::memory_order_relaxed);
    solid[pixel] = is_opaque(picture, pixel) && !fringe;
  });

  for (int step = 0; has_fringe && step < growth_steps; ++step) {
    const PixelMask before = solid;
    auto was_fringe = [&](std::size_t pixel) { return is_opaque(picture, pixel) && !before[pixel]; };
    for_each_pixel(grid, [&](std::size_t pixel) {
      if (is_semi_opaque(picture, pixel) && before[pixel] && any_neighbour(picture, pixel, was_fringe) &&
          is_alpha_fringe(picture, seen, pixel)) {
        solid[pixel] = false;
      }
    });
  }
  return solid;
}

PixelMask relabel_alpha_fringe(QuantisedPicture& quantised, const RgbaImage& picture, Seen seen) {
  LabelMap& labels = quantised.labels;
  const std::vector<Oklab> palette = srgb_to_oklab(quantised.palette);
  PixelMask fringe = empty_mask(picture);
  std::atomic<bool> changed = false;
  // In place: only fully opaque pixels vote, and they never change.
  for_each_pixel(grid_of(picture), [&](std::size_t pixel) {
    if (!is_alpha_edge(picture, pixel) || labels[pixel] == no_label) return;
    Votes votes;
    bool own_label_is_near = false;
    search_areas(picture, seen, pixel, [&](std::size_t other, bool matches) {
      own_label_is_near = own_label_is_near || labels[other] == labels[pixel];
      if (matches && labels[other] != no_label) votes.add(labels[other]);
      return true;
    });
    fringe[pixel] = !votes.candidates.empty();
    if (!fringe[pixel] || own_label_is_near) return;
    labels[pixel] = votes.winner(palette, srgb_to_oklab(colour_at(picture, pixel, seen)));
    changed.store(true, std::memory_order_relaxed);
  });
  if (changed) compact_palette(quantised);
  return fringe;
}

}  // namespace purnel
