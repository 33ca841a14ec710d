#include "design/searches/bridge_ends.h"

#include <algorithm>
#include <tuple>
#include <vector>

#include "geom/box.h"

namespace purnel {

namespace {

/// What it costs not to use a piece's own end: just enough to settle a tie.
constexpr double detour = 1e-6;

struct Candidate {
  Point point;
  std::optional<std::size_t> index;
};

/// The bank's own end, and its points without the first `head` and the last `tail`, as far as they lie in a
/// box.
std::vector<Candidate> candidates(const Bank& bank, Point own_end, std::size_t head, std::size_t tail,
                                  const Box& box) {
  std::vector<Candidate> found;
  if (holds(box, own_end)) found.push_back({own_end, std::nullopt});
  for (std::size_t i = head; bank.is_plain_column && i + tail < bank.points.size(); ++i) {
    if (holds(box, bank.points[i])) found.push_back({bank.points[i], i});
  }
  return found;
}

}  // namespace

std::optional<BridgeEnds> nearest_bridge_ends(const Bank& from, const Bank& to, double within) {
  if (from.points.size() < 2 || to.points.size() < 2) return std::nullopt;
  Box from_box = box_around(from.points), to_box = box_around(to.points);
  if (!(box_gap(from_box, to_box) <= within)) return std::nullopt;

  // A bridge needs a few stitches before it and beyond it.
  std::vector<Candidate> ways_out = candidates(
      from, from.points.back(), std::max<std::size_t>(from.covered_head, 2) + 1, 3, grown(to_box, within));
  std::vector<Candidate> ways_in = candidates(
      to, to.points.front(), std::max<std::size_t>(to.covered_head, 1), 1, grown(from_box, within));
  auto x_of = [](const Candidate& candidate) { return candidate.point.x; };
  std::ranges::sort(ways_in, {}, x_of);

  std::optional<BridgeEnds> best;
  double best_score = within + 3 * detour;
  for (const Candidate& out : ways_out) {
    auto in = std::ranges::lower_bound(ways_in, out.point.x - best_score - detour, {}, x_of);
    for (; in != ways_in.end() && in->point.x <= out.point.x + best_score + detour; ++in) {
      Point gap = in->point - out.point;
      if (dot(gap, gap) > within * within) continue;
      double score = length(gap) + detour * (out.index.has_value() + in->index.has_value());
      if (best && std::tie(best_score, best->leaves, best->enters) <= std::tie(score, out.index, in->index))
        continue;
      best = BridgeEnds{out.index, in->index};
      best_score = score;
    }
  }
  return best;
}

}  // namespace purnel
