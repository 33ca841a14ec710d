#include "tracer/palette/rare_colours.h"

#include <algorithm>
#include <limits>
#include <optional>

#include "tracer/palette/rare_spots.h"
#include "tracer/pixels/oklab.h"

namespace purnel {
namespace {

constexpr std::size_t most_rare_colours = 6;
/// Two colours must meet at one in so many of a spot's pixels for the spot to be their mix.
constexpr std::size_t pixels_per_meeting = 32;
/// A mix has at least this share of its main parent.
constexpr double least_main_share = 0.45;
/// A spot with no larger piece is so slight that it gets all of its mixes' pixels.
constexpr std::size_t slight_piece = 7;

/// Tells the spots that are colours of their own from those that are mixes. Colours are numbered through the
/// palette and on through the spots.
class MixSorter {
 public:
  MixSorter(const RgbaImage& picture, const PixelMask& solid, std::span<const RealRgb> palette,
            std::vector<RareSpot> spots)
      : picture_(picture),
        solid_(solid),
        first_spot_(palette.size()),
        spots_(std::move(spots)),
        colours_(palette.begin(), palette.end()) {
    for (const RareSpot& spot : spots_) colours_.push_back(spot.colour);
    parents_.resize(colours_.size());
    // The slightest first, while all the others may still be its parents.
    for (std::size_t colour = colours_.size(); colour-- > first_spot_;) {
      if (spot(colour).suspect) parents_[colour] = find_parents(colour);
    }
  }

  RareColours result() const {
    RareColours rare;
    std::vector<std::optional<std::size_t>> index_of(colours_.size());
    for (std::size_t colour = 0; colour < first_spot_; ++colour) index_of[colour] = colour;
    for (std::size_t colour = first_spot_; colour < colours_.size(); ++colour) {
      auto is_same = [&](RealRgb kept) { return apart(kept, colours_[colour]) < rare_colour_distance; };
      if (parents_[colour] || rare.colours.size() == most_rare_colours) continue;
      if (std::ranges::any_of(rare.colours, is_same)) continue;
      index_of[colour] = first_spot_ + rare.colours.size();
      rare.colours.push_back(colours_[colour]);
    }

    for (std::size_t colour = first_spot_; colour < colours_.size(); ++colour) {
      if (!parents_[colour]) continue;
      auto [main, second] = *parents_[colour];
      if (spot(main).largest_piece <= slight_piece || !spot(main).touches_fringe) {
        second = main;
      } else if (parents_[second]) {
        second = parents_[second]->main;
      }
      if (index_of[main] && index_of[second]) {
        rare.blends.push_back({colours_[colour], *index_of[main], *index_of[second]});
      }
    }
    return rare;
  }

 private:
  struct Parents {
    std::size_t main;  ///< Always a spot.
    std::size_t second;
  };
  using Pair = std::pair<std::size_t, std::size_t>;

  static double apart(RealRgb a, RealRgb b) { return distance(srgb_to_oklab(a), srgb_to_oklab(b)); }

  const RareSpot& spot(std::size_t colour) const { return spots_.at(colour - first_spot_); }

  std::optional<Parents> find_parents(std::size_t own) const {
    std::vector<std::size_t> others;
    std::vector<RealRgb> other_colours;
    for (std::size_t colour = 0; colour < colours_.size(); ++colour) {
      if (colour == own || parents_[colour]) continue;
      others.push_back(colour);
      other_colours.push_back(colours_[colour]);
    }
    const std::vector<Pair> pairs = blend_pairs(other_colours, colours_[own]);
    if (pairs.empty()) return std::nullopt;
    const std::vector<std::size_t> meetings = count_meetings(own, other_colours, pairs);

    std::optional<Parents> best;
    double nearest = std::numeric_limits<double>::infinity();
    auto consider = [&](std::size_t main, std::size_t second) {
      if (main < first_spot_) return;
      if (share_along(colours_[own], colours_[second], colours_[main]) < least_main_share) return;
      const double away = apart(colours_[main], colours_[own]);
      if (away < nearest) best = Parents{main, second};
      nearest = std::min(nearest, away);
    };
    for (std::size_t i = 0; i < pairs.size(); ++i) {
      if (meetings[i] * pixels_per_meeting < spot(own).pixels.size()) continue;
      consider(others[pairs[i].first], others[pairs[i].second]);
      consider(others[pairs[i].second], others[pairs[i].first]);
    }
    return best;
  }

  /// For each pair of the `others`, around how many of the spot's pixels both are seen.
  std::vector<std::size_t> count_meetings(std::size_t own, const std::vector<RealRgb>& others,
                                          const std::vector<Pair>& pairs) const {
    // The colours behind the others catch the pixels that speak for none of them.
    std::vector<Oklab> looks = srgb_to_oklab(others);
    looks.push_back(srgb_to_oklab(colours_[own]));
    for (const std::optional<Parents>& parents : parents_) {
      if (parents) looks.push_back(srgb_to_oklab(colours_[parents->main]));
    }

    const PixelGrid grid = grid_of(picture_);
    std::vector<std::size_t> meetings(pairs.size());
    std::vector<bool> seen;
    for (std::size_t pixel : spot(own).pixels) {
      seen.assign(looks.size(), false);
      grid.for_each_in(grid.window(pixel, 1), [&](std::size_t near) {
        if (!is_opaque(picture_, near)) return;
        const Oklab look = srgb_to_oklab(colour_at(picture_, near));
        const std::size_t nearest = nearest_oklab(looks, look);
        if (solid_[near] || distance(look, looks[nearest]) < rare_colour_distance) seen[nearest] = true;
      });
      for (std::size_t i = 0; i < pairs.size(); ++i)
        meetings[i] += seen[pairs[i].first] && seen[pairs[i].second];
    }
    return meetings;
  }

  const RgbaImage& picture_;
  const PixelMask& solid_;
  std::size_t first_spot_;
  std::vector<RareSpot> spots_;
  std::vector<RealRgb> colours_;
  /// Of the colours that have turned out to be mixes.
  std::vector<std::optional<Parents>> parents_;
};

}  // namespace

RareColours find_rare_colours(const RgbaImage& picture, const ColourCensus& census,
                              std::span<const RealRgb> palette) {
  if (palette.empty()) return {};
  return MixSorter(picture, census.masks.solid, palette, find_rare_spots(picture, census, palette)).result();
}

}  // namespace purnel
