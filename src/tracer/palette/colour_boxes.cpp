/*
 * Starts with one box of all bins and keeps replacing the box whose cut gains most by its two
 * halves, until there are enough boxes or none may be cut. A box finds its best cut when it is
 * made, so choosing one only compares stored gains. Boxes hold pointers into the caller's bins and
 * copy none.
 */
#include "tracer/palette/colour_boxes.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "tracer/pixels/oklab.h"

namespace purnel {
namespace {

using Members = std::vector<const ColourBin*>;

// The first `lower_count` of the sorted members go to one half. The gain is the drop in weighted
// squared deviation along the channel, less any discount for dark greys.
struct Cut {
  std::size_t lower_count = 0;
  double gain = 0;
};

struct ColourBox {
  Members members;
  double largest_range = 0;
  /// The best cut, if the box may be cut, and the members in their order along its channel.
  std::optional<Cut> cut = {};
  Members sorted = {};
};

ColourSum sum_of(const Members& members) {
  ColourSum sum;
  for (const ColourBin* bin : members) sum.add(*bin);
  return sum;
}

// Needs at least one member. Cuts leave one or more on each side, so no box is ever empty.
double largest_range(const Members& members) {
  double largest = 0;
  for (std::size_t channel = 0; channel < 3; ++channel) {
    auto [low, high] =
        std::ranges::minmax(members, {}, [&](const ColourBin* bin) { return bin->mean[channel]; });
    largest = std::max(largest, high->mean[channel] - low->mean[channel]);
  }
  return largest;
}

bool is_dark_grey(Oklab colour) {
  constexpr double dark_lightness = 30, grey_chroma = 3;
  return colour.l < dark_lightness && std::sqrt(colour.a * colour.a + colour.b * colour.b) < grey_chroma;
}

/// What is left of the gain of a cut between two colours.
double visible_share(RealRgb lower_mean, RealRgb upper_mean, double dark_grey_divisor) {
  const Oklab upper = srgb_to_oklab(upper_mean);
  if (!is_dark_grey(upper)) return 1;
  const Oklab lower = srgb_to_oklab(lower_mean);
  if (!is_dark_grey(lower)) return 1;
  // The share grows with the square of the distance: 2 apart with a divisor of 4 leaves 4 / 16, a
  // quarter of the gain.
  return std::min(1.0, squared_distance(lower, upper) / (dark_grey_divisor * dark_grey_divisor));
}

/// The first of the best cuts.
std::optional<Cut> best_cut(const Members& sorted, std::size_t channel, double dark_grey_divisor) {
  const ColourSum all = sum_of(sorted);
  ColourSum lower;
  std::optional<Cut> best;
  for (std::size_t count = 1; count < sorted.size(); ++count) {
    lower.add(*sorted[count - 1]);
    const ColourSum upper = {all.sum - lower.sum, all.weight - lower.weight};
    if (lower.weight <= 0 || upper.weight <= 0) continue;
    const double apart = lower.sum[channel] / lower.weight - upper.sum[channel] / upper.weight;
    // Weights 3 and 1 with means 10 and 20 gain 100 * 3 * 1 / 4 = 75.
    double gain = apart * apart * lower.weight * upper.weight / all.weight;
    // The discount can only lower a gain, so a cut that is no better before it is dropped without
    // the costly change to Oklab.
    if (best && gain <= best->gain) continue;
    if (dark_grey_divisor > 0) gain *= visible_share(lower.mean(), upper.mean(), dark_grey_divisor);
    if (!best || gain > best->gain) best = Cut{count, gain};
  }
  return best;
}

/// `box_count`: how many boxes there are with this one and its sibling.
ColourBox make_colour_box(Members members, std::size_t box_count, const BoxSplitting& splitting) {
  ColourBox box{std::move(members)};
  box.largest_range = largest_range(box.members);
  // As long as boxes are too few, even narrow ones get a cut, so that the second search in
  // `split_colour_boxes` finds something to split. A box of a single bin has range 0 and never
  // gets one.
  const double threshold = box_count < splitting.least_boxes ? 0 : std::max(splitting.threshold, 0.0);
  if (box.largest_range <= threshold) return box;
  for (std::size_t channel = 0; channel < 3; ++channel) {
    // The stable sort keeps bins of equal level in their earlier order, so the result is
    // repeatable. On equal gains the earlier channel wins.
    Members sorted = box.members;
    std::ranges::stable_sort(sorted, {}, [&](const ColourBin* bin) { return bin->mean[channel]; });
    const std::optional<Cut> cut = best_cut(sorted, channel, splitting.dark_grey_divisor);
    if (cut && (!box.cut || cut->gain > box.cut->gain)) {
      box.cut = cut;
      box.sorted = std::move(sorted);
    }
  }
  return box;
}

/// Of the boxes that span more than `threshold`, the last with the greatest gain.
ColourBox* pick_box_to_split(std::vector<ColourBox>& boxes, double threshold) {
  ColourBox* best = nullptr;
  for (ColourBox& box : boxes) {
    if (box.cut && box.largest_range > threshold && (!best || box.cut->gain >= best->cut->gain)) best = &box;
  }
  return best;
}

BoxColour colour_of(const ColourBox& box) {
  const ColourSum sum = sum_of(box.members);
  return {sum.mean(), sum.weight, std::ranges::max(box.members, {}, &ColourBin::weight)->weight};
}

}  // namespace

std::vector<BoxColour> split_colour_boxes(std::span<const ColourBin> bins, const BoxSplitting& splitting) {
  // The code below relies on boxes with members, so this case has to leave early.
  if (bins.empty()) return {{{255, 255, 255}}};
  Members all;
  for (const ColourBin& bin : bins) all.push_back(&bin);
  std::vector<ColourBox> boxes;
  boxes.push_back(make_colour_box(std::move(all), 1, splitting));

  while (boxes.size() < splitting.most_boxes) {
    ColourBox* chosen = pick_box_to_split(boxes, splitting.threshold);
    // Boxes within the threshold are split only when no wider one is left and `least_boxes` isn't
    // reached.
    if (!chosen && boxes.size() < splitting.least_boxes) chosen = pick_box_to_split(boxes, 0);
    if (!chosen) break;
    // The chosen box goes to the back so that it can be removed cheaply. It is moved out first,
    // because its sorted members are still needed, and `chosen` is not used after this.
    std::swap(*chosen, boxes.back());
    const ColourBox whole = std::move(boxes.back());
    boxes.pop_back();
    const auto middle = whole.sorted.begin() + static_cast<std::ptrdiff_t>(whole.cut->lower_count);
    const std::size_t box_count = boxes.size() + 2;
    boxes.push_back(make_colour_box({whole.sorted.begin(), middle}, box_count, splitting));
    boxes.push_back(make_colour_box({middle, whole.sorted.end()}, box_count, splitting));
  }

  std::vector<BoxColour> colours;
  for (const ColourBox& box : boxes) colours.push_back(colour_of(box));
  return colours;
}

std::vector<RealRgb> mean_colours(std::span<const BoxColour> boxes) {
  std::vector<RealRgb> colours;
  // Keeps the order, so an index means the same box in both lists.
  for (const BoxColour& box : boxes) colours.push_back(box.mean);
  return colours;
}

}  // namespace purnel
