#include "stitch/fill/row_pieces.h"

#include <algorithm>
#include <cmath>

#include "base/budget.h"
#include "base/numbers.h"
#include "geom/winding.h"

namespace purnel {

namespace {

// A fill of 10 m at the closest rows has fewer; more would only come from a nonsensical spacing.
constexpr double most_rows = 1'000'000;

/// Where an edge crosses a row, a segment ends that has to be chained to others.
constexpr double steps_per_crossing = 60;

/// How long a stretch has to be to get a stitch.
double shortest_piece(double spacing) {
  return std::max(0.5 * spacing, 3.0);
}

/// The pull on one side of a span: two neighbours never grow into each other.
double shared_pull(double pull, double gap) {
  return pull > 0 ? std::min(pull, std::max(0.0, (gap - pull) * 0.5)) : pull;
}

}  // namespace

RowFrame::RowFrame(double angle, Point origin)
    : cos_(std::cos(angle)), sin_(std::sin(angle)), origin_(origin) {}

Point RowFrame::to_rows(Point p) const {
  Point d = p - origin_;
  return {cos_ * d.x + sin_ * d.y, cos_ * d.y - sin_ * d.x};
}

Point RowFrame::to_design(Point p) const {
  return {cos_ * p.x - sin_ * p.y + origin_.x, sin_ * p.x + cos_ * p.y + origin_.y};
}

RowPieces::RowPieces(std::span<const Ring> rings, FillRule rule, const FillSettings& settings)
    : settings_(settings), frame_(settings.angle, settings.origin), rule_(rule) {
  collect_edges(rings);
  if (!edges_.empty()) cut_rows(place_rows());
}

std::span<const RowSegment> RowPieces::row(std::size_t i) const {
  return std::span(segments_).subspan(row_starts_[i], row_starts_[i + 1] - row_starts_[i]);
}

void RowPieces::collect_edges(std::span<const Ring> rings) {
  for (const Ring& ring : rings) {
    if (ring.size() < 3) continue;
    Point from = frame_.to_rows(ring.back());
    for (Point corner : ring) {
      Point to = frame_.to_rows(corner);
      bool rises = to.y > from.y;
      Point low = rises ? from : to;
      Point high = rises ? to : from;
      // Even a nearly level edge counts: a row between its ends would run on across open cloth without it.
      if (high.y > low.y) {
        edges_.push_back({low.y, high.y, low.x, (high.x - low.x) / (high.y - low.y), rises ? 1 : -1});
      }
      from = to;
    }
  }
  std::stable_sort(edges_.begin(), edges_.end(),
                   [](const RowEdge& a, const RowEdge& b) { return total_less(a.low, b.low); });
}

std::vector<double> RowPieces::place_rows() {
  double spacing = settings_.spacing;
  double low = edges_.front().low;
  double high = low;
  for (const RowEdge& edge : edges_) high = std::max(high, edge.high);
  if (!(spacing > 0) || !((high - low) / spacing < most_rows)) return {};
  if (settings_.fade != 0 && spacing < high - low) return place_faded_rows(low, high);

  std::vector<double> rows;
  first_row_ = to_count<std::int64_t>(std::ceil(low / spacing - 0.5));
  auto last = to_count<std::int64_t>(std::floor(high / spacing - 0.5));
  for (std::int64_t i = first_row_; i <= last; ++i) {
    rows.push_back((static_cast<double>(i) + 0.5) * spacing);
  }
  return rows;
}

/// Walks across the shape in thin slices and sets a row wherever the density has added up to one more.
std::vector<double> RowPieces::place_faded_rows(double low, double high) const {
  double height = high - low;
  auto slices = static_cast<double>(
      std::clamp<std::size_t>(to_count<std::size_t>(std::ceil(height / settings_.spacing * 8)), 64, 100'000));
  double drop = std::min(std::abs(settings_.fade), 1.0);
  std::vector<double> rows;
  double count = 0;
  double next = 0.5;
  for (double slice = 0; slice < slices; ++slice) {
    double t = (slice + 0.5) / slices;
    if (settings_.fade < 0) t = 1 - t;
    t = std::clamp(t, 0.0, 1.0);
    double density = 1 - drop * (t * t * (3 - 2 * t));
    double share = density * (1 / slices) * height / settings_.spacing;
    if (share > 0) {
      for (; count + share >= next; ++next) {
        rows.push_back(((next - count) / share + slice) / slices * height + low);
      }
    }
    count += share;
  }
  return rows;
}

void RowPieces::cut_rows(const std::vector<double>& rows) {
  std::vector<std::uint32_t> active;
  std::vector<Crossing> crossings;
  std::size_t next_edge = 0;
  for (std::size_t i = 0; i < rows.size(); ++i) {
    double y = rows[i];
    while (next_edge < edges_.size() && edges_[next_edge].low <= y) {
      active.push_back(static_cast<std::uint32_t>(next_edge++));
    }
    spend(static_cast<double>(1 + active.size()) * steps_per_crossing);
    if (i > 0) {
      band_edges_.insert(band_edges_.end(), active.begin(), active.end());
      band_starts_.push_back(band_edges_.size());
    }
    std::erase_if(active, [&](std::uint32_t edge) { return edges_[edge].high <= y; });

    crossings.clear();
    for (std::uint32_t edge : active) crossings.push_back({edges_[edge].x_at(y), edges_[edge].winding, edge});
    std::sort(crossings.begin(), crossings.end(), [this](const Crossing& a, const Crossing& b) {
      if (a.x != b.x) return total_less(a.x, b.x);
      // Edges that begin at one point of the row lie as they do right after it.
      double turn = edges_[a.edge].slope - edges_[b.edge].slope;
      return turn != 0 ? turn < 0 : a.edge < b.edge;
    });
    keep_borders(crossings);
    add_segments(first_row_ + static_cast<std::int64_t>(i), y, crossings);
    row_starts_.push_back(segments_.size());
  }
}

/// Leaves the crossings at which the row enters the shape, and between them those where it leaves it.
void RowPieces::keep_borders(std::vector<Crossing>& crossings) const {
  std::size_t kept = 0;
  int winding = 0;
  for (Crossing crossing : crossings) {
    bool was_inside = is_inside(winding, rule_);
    winding += crossing.winding;
    if (is_inside(winding, rule_) == was_inside) continue;
    if (!was_inside && kept > 0 && is_seam(crossings[kept - 1], crossing)) {
      --kept;
    } else {
      crossings[kept++] = crossing;
    }
  }
  crossings.resize(kept);
}

/// Whether the row leaves one area of the shape and enters the next one through an edge that they share.
/// A drawing made of squares would otherwise be sewn in hundreds of pieces.
bool RowPieces::is_seam(const Crossing& out, const Crossing& in) const {
  constexpr double same_place = 1e-6;
  if (!(std::abs(in.x - out.x) < same_place)) return false;
  const RowEdge& left = edges_[out.edge];
  const RowEdge& right = edges_[in.edge];
  double end = std::min(left.high, right.high);
  return std::abs(left.x_at(end) - right.x_at(end)) < same_place;
}

void RowPieces::add_segments(std::int64_t row, double y, std::span<const Crossing> borders) {
  double inset = settings_.inset;
  double pull = settings_.pull;
  for (std::size_t i = 0; i + 1 < borders.size(); i += 2) {
    double from = borders[i].x;
    double to = borders[i + 1].x;
    length_ += to - from;
    if (shortest_piece(settings_.spacing) > (to - from) - 2 * inset) {
      bare_length_ += to - from;
      continue;
    }
    double start_pull = i > 0 ? shared_pull(pull, from - borders[i - 1].x) : pull;
    double end_pull = i + 3 < borders.size() ? shared_pull(pull, borders[i + 2].x - to) : pull;
    segments_.push_back(
        {row, y, from + inset - start_pull, (to - inset) + end_pull, from + inset, to - inset, false});
  }
}

bool RowPieces::link_inside(const RowSegment& a, const RowSegment& b, bool at_end) const {
  // The turn lies on the shape's edge, or beyond it by the pull: what counts is the area just behind it.
  double inward = std::max(settings_.pull - settings_.inset, 0.0) +
                  std::min({0.25 * (a.x_end - a.x_start), 1.0, 0.25 * (b.x_end - b.x_start)});
  Point from = at_end ? Point{a.x_end - inward, a.y} : Point{a.x_start + inward, a.y};
  Point to = at_end ? Point{b.x_end - inward, b.y} : Point{b.x_start + inward, b.y};
  auto band = static_cast<std::size_t>(std::min(a.row, b.row) - first_row_);
  for (double part : {0.25, 0.5, 0.75}) {
    if (!holds(band, from + part * (to - from))) return false;
  }
  return true;
}

bool RowPieces::holds(std::size_t band, Point point) const {
  spend(static_cast<double>(band_starts_.at(band + 1) - band_starts_.at(band)) / 4);
  int winding = 0;
  for (std::size_t i = band_starts_.at(band); i < band_starts_.at(band + 1); ++i) {
    const RowEdge& edge = edges_[band_edges_[i]];
    if (edge.low <= point.y && point.y < edge.high && point.x > edge.x_at(point.y)) winding += edge.winding;
  }
  return is_inside(winding, rule_);
}

}  // namespace purnel
