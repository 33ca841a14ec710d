#include "tracer/flat_logo/unmixing/alternative_support.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>

namespace purnel {

namespace {

constexpr double line_reach = 8.0 / 255;
constexpr std::size_t longest_walk = 5;
constexpr int deepest_search = 6;

/// A cell whose colour lies on the line, and where: 0 at its first colour, 1 at its second.
struct OnLine {
  std::size_t cell = 0;
  double along = 0;
};

/// At most the eight neighbours of a cell.
struct LineNeighbours {
  std::array<OnLine, 8> found;
  std::size_t count = 0;

  const OnLine* begin() const { return found.data(); }
  const OnLine* end() const { return found.data() + count; }
};

/// The line from one colour of an alternative to the other, as seen from the cell in question.
class BlendLine {
 public:
  BlendLine(const FirstReading& reading, std::span<const MemberColours> members, std::size_t cell,
            const Blend& alternative)
      : reading_(reading),
        members_(members),
        cell_(cell),
        first_(alternative.components[0].index),
        second_(alternative.components[1].index),
        start_(reading.palette[first_]),
        span_(reading.palette[second_] - start_),
        squared_length_(dot(span_, span_)),
        length_(std::sqrt(squared_length_)) {}

  /// The support distance against a reading with other colours; none when the line has no support.
  std::optional<std::size_t> support_against(const Blend& best) const {
    if (squared_length_ <= 1e-12) return std::nullopt;
    const LineNeighbours around = line_neighbours(cell_);
    std::optional<std::size_t> distance;
    for (auto [rival, weight] : best) {
      if (!(weight > 0) || rival == first_ || rival == second_) continue;
      const double along = position_of(reading_.palette[rival]);
      const std::optional<std::size_t> steps = along >= 0 && along <= 1
                                                   ? against_rival_between(around, rival, along)
                                                   : against_rival_beyond(around, along);
      if (!steps) return std::nullopt;
      distance = std::max(distance.value_or(0), *steps);
    }
    return distance;
  }

 private:
  double position_of(LogoColour colour) const { return dot(colour - start_, span_) / squared_length_; }

  std::optional<OnLine> on_line(std::size_t cell) const {
    const LogoColour colour = reading_.colour_of(cell);
    const double along = position_of(colour);
    if (squared_distance(colour - start_, span_ * along) > line_reach * line_reach) return std::nullopt;
    return OnLine{cell, along};
  }

  /// Whether a difference of positions is more than noise.
  bool is_a_step(double difference) const { return difference * length_ > colour_noise; }

  LineNeighbours line_neighbours(std::size_t cell) const {
    LineNeighbours neighbours;
    const PixelGrid grid = reading_.picture.grid;
    grid.for_each_in(grid.window(cell, 1), [&](std::size_t other) {
      if (other == cell) return;
      if (const std::optional<OnLine> found = on_line(other)) neighbours.found[neighbours.count++] = *found;
    });
    return neighbours;
  }

  /// `direction` is 1 towards the second colour and -1 towards the first. The last of equals.
  static std::optional<OnLine> furthest_on_line(const LineNeighbours& neighbours, double direction) {
    std::optional<OnLine> furthest;
    for (const OnLine& neighbour : neighbours) {
      if (!furthest || direction * neighbour.along >= direction * furthest->along) furthest = neighbour;
    }
    return furthest;
  }

  std::size_t colour_towards(double direction) const { return direction > 0 ? second_ : first_; }

  // A rival between the line's ends, such as grey between black and white: both ways must lead past it.

  std::optional<std::size_t> against_rival_between(const LineNeighbours& around, std::size_t rival,
                                                   double rival_along) const {
    std::size_t most = 0;
    for (double direction : {-1.0, 1.0}) {
      const std::optional<std::size_t> steps = walk_to_colour(around, direction, rival, rival_along);
      if (!steps) return std::nullopt;
      most = std::max(most, *steps);
    }
    return most;
  }

  bool looks_like(std::size_t rival, std::size_t cell, std::size_t cell_before) const {
    auto is_rival = [&](std::size_t at) {
      return is_same_colour(reading_.colour_of(at), reading_.palette[rival]);
    };
    if (members_[rival].empty()) return is_rival(cell);
    return members_[rival].contains_near(reading_.colour_of(cell)) ||
           (is_rival(cell_before) && is_rival(cell));
  }

  /// The steps to a clear cell of the line's end; none when the walk doesn't get past the rival.
  std::optional<std::size_t> walk_to_colour(const LineNeighbours& around, double direction, std::size_t rival,
                                            double rival_along) const {
    // With the other end right behind it, the cell is the whole edge, and a rival ahead is an area of its
    // own.
    const std::optional<OnLine> behind = furthest_on_line(around, -direction);
    const bool rival_ends_walk = behind && reading_.is_clearly(behind->cell, colour_towards(-direction));

    OnLine here = {cell_, -direction * std::numeric_limits<double>::infinity()};
    bool passed = false;
    for (std::size_t step = 1; step <= longest_walk; ++step) {
      const std::optional<OnLine> next =
          furthest_on_line(step == 1 ? around : line_neighbours(here.cell), direction);
      if (!next || (next->along - here.along) * direction <= 0) break;
      if (rival_ends_walk && !passed && looks_like(rival, next->cell, here.cell)) return std::nullopt;
      passed = passed || is_a_step((next->along - rival_along) * direction);
      if (passed && reading_.is_clearly(next->cell, colour_towards(direction))) return step;
      here = *next;
    }
    return passed ? std::optional(out_of_sight) : std::nullopt;
  }

  // A rival beyond one end, such as black behind a line from grey to white: the slope must stop at that end.

  std::optional<std::size_t> against_rival_beyond(const LineNeighbours& around, double rival_along) const {
    if (lie_on_both_sides(around, rival_along)) return out_of_sight;
    const double direction = rival_along < 0 ? -1 : 1;
    if (std::ranges::any_of(around, [&](const OnLine& other) { return overshoots(other, direction); })) {
      return std::nullopt;
    }
    const std::optional<OnLine> own = on_line(cell_);
    if (!own || !lie_on_both_sides(around, own->along) || !slope_reaches_end(*own, direction))
      return std::nullopt;
    return out_of_sight;
  }

  bool lie_on_both_sides(const LineNeighbours& neighbours, double along) const {
    return std::ranges::any_of(neighbours,
                               [&](const OnLine& other) { return is_a_step(along - other.along); }) &&
           std::ranges::any_of(neighbours,
                               [&](const OnLine& other) { return is_a_step(other.along - along); });
  }

  /// Negative for what lies before that end.
  static double past_end(const OnLine& place, double direction) {
    return direction > 0 ? place.along - 1 : -place.along;
  }

  bool overshoots(const OnLine& place, double direction) const {
    return is_a_step(past_end(place, direction));
  }

  bool slope_reaches_end(const OnLine& from, double direction) const {
    const std::size_t end_colour = colour_towards(direction);
    auto way_left = [&](const OnLine& place) { return std::abs(past_end(place, direction)); };
    std::vector<OnLine> seen = {from};  // level after level
    std::size_t next = 0;
    for (int level = 0; level <= deepest_search; ++level) {
      for (const std::size_t level_end = seen.size(); next < level_end; ++next) {
        const OnLine here = seen[next];
        if (!is_a_step(way_left(here)) || reading_.is_anchor_of(here.cell, end_colour)) return true;
        for (const OnLine& other : line_neighbours(here.cell)) {
          if (reading_.is_anchor_of(other.cell, end_colour) &&
              !is_a_step(std::abs(other.along - here.along))) {
            return true;
          }
          const bool leads_on = !overshoots(other, direction) && way_left(other) < way_left(here);
          if (leads_on && std::ranges::count(seen, other.cell, &OnLine::cell) == 0) seen.push_back(other);
        }
      }
    }
    return false;
  }

  const FirstReading& reading_;
  std::span<const MemberColours> members_;
  std::size_t cell_;
  std::size_t first_, second_;  // in the palette
  LogoColour start_, span_;
  double squared_length_, length_;
};

}  // namespace

std::vector<SupportedAlternative> supported_alternatives(const FirstReading& reading,
                                                         std::span<const MemberColours> members,
                                                         std::size_t cell) {
  const MixtureFit& fit = reading.fits.at(reading.cells[cell].fit);
  std::vector<SupportedAlternative> supported;
  for (const Blend& alternative : fit.alternatives) {
    if (const auto distance = BlendLine(reading, members, cell, alternative).support_against(fit.best)) {
      supported.push_back({alternative, *distance});
    }
  }
  return supported;
}

}  // namespace purnel
