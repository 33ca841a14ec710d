/*
 * Finds travel thread that should have disappeared but lies visibly across stitches sewn before
 * it. Each connection is measured by itself, in parallel: `add_what_shows` drops the stitches that
 * are covered or blend in, then counts the earlier rows that the others cross in the open.
 * `check_exposed_travel` goes through the results afterwards, leaves out the slight ones and
 * tallies the rest by object. Coordinates are in tenths of a millimetre.
 */
#include "checks/travel/exposed_travel.h"

#include <fmt/core.h>

#include <array>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <numeric>

#include "base/parallel.h"
#include "checks/tallies.h"
#include "design/stitch_lengths.h"
#include "design/travel/nearby/clustered_count.h"

namespace purnel {

namespace {

constexpr double thread_reach = 3;       // a stitch this near covers a point
constexpr double sparsest_rows = 7;      // over rows farther apart than this, thread doesn't stand out
constexpr double across_sine = 0.87;     // from about 60° on
constexpr double alongside_sine = 0.26;  // up to about 15°
constexpr std::size_t fewest_rows = 8;
constexpr double unseen_in_fade_mm = 5;

// What shows of one connection, summed over its stitches. While `rows` is 0 nothing has been
// found, and `at` holds no place yet.
struct ExposedTravel {
  std::size_t object = 0;
  double exposed_mm = 0;
  std::size_t rows = 0;
  Point at;
  TravelKind kind = TravelKind::Direct;
};

bool wants_travel_lines() {
  // The environment is read at the first call, and the answer then stays the same for the whole
  // process.
  static const bool wanted = std::getenv("PURNEL_TRAVEL_DEBUG") != nullptr;
  return wanted;
}

// A `Via` route is judged by `check_drawn_routes` instead, by colour and not by rows crossed.
bool is_meant_to_hide(const Connection& connection) {
  return connection.kind != TravelKind::Routed && connection.kind != TravelKind::Via;
}

/// Whether two later stitches lie across a segment at a point, as the top of a fill does on its underlay.
bool is_buried(const StitchGrid& grid, const StitchSegment& segment, Point point, const Travel& travel) {
  Point direction = unit(segment.to - segment.from);
  if (length(direction) < 1e-9) return false;
  const StitchSegment* first_across = nullptr;
  // The time span starts where the segment ends and stops where the travel begins, so this is
  // about stitches sewn between the two.
  return grid.any_near(point, thread_reach, {segment.last, travel.first}, [&](const StitchSegment& over) {
    Point way = over.to - over.from;
    if (length(way) < 1e-9) return false;
    if (!(std::abs(cross(direction, way)) / (length(direction) * length(way)) > across_sine)) return false;
    if (!first_across) first_across = &over;
    // The grid may visit a stitch more than once. Comparing addresses makes sure that two
    // different ones were found, and not the same one twice.
    return first_across != &over;
  });
}

/// How far along a stitch of the travel it crosses earlier stitches that still show. Touching is no crossing.
std::vector<double> stitch_grid_query(const StitchGrid& grid, const Segment& stitch, const Travel& travel) {
  std::vector<double> crossings;
  Point way = stitch.to - stitch.from;
  for (const StitchSegment* row : grid.beside(stitch, before(travel))) {
    Point along = row->to - row->from;
    double from_side = cross(along, stitch.from - row->from), to_side = cross(along, stitch.to - row->from);
    // The ends of the travel stitch must lie on opposite sides of the row, and in the next test
    // the other way round. A product of 0 means that an end just touches the line.
    if (!(from_side * to_side < 0)) continue;
    if (!(cross(way, row->from - stitch.from) * cross(way, row->to - stitch.from) < 0)) continue;
    // The distances from the row's line divide the stitch in proportion. With sides 6 and -2 and a
    // length of 40, the crossing is at 40 * 6 / 8 = 30. The signs differ here, so the divisor
    // can't be 0.
    double place = length(way) * (from_side / (from_side - to_side));
    if (!is_buried(grid, *row, stitch.from + unit(way) * place, travel)) crossings.push_back(place);
  }
  return crossings;
}

template <class Test>
bool at_all_quarters(const Segment& stitch, const Test& test) {
  // The ends are left out. One quarter that fails the test is enough to keep the stitch under
  // suspicion.
  return std::ranges::all_of(std::array{0.25, 0.5, 0.75}, [&](double share) {
    return test(stitch.from + share * (stitch.to - stitch.from));
  });
}

bool covered_by_later_stitch(const StitchGrid& grid, Point point, const Travel& travel) {
  return grid.any_near(point, thread_reach, after(travel));
}

/// Thread that runs along an earlier stitch looks like one more of them.
bool covered_by_earlier_stitch(const StitchGrid& grid, Point point, Point way, const Travel& travel) {
  return grid.any_near(point, thread_reach, before(travel), [&](const Segment& earlier) {
    Point along = earlier.to - earlier.from;
    // The cross product is the sine of the angle times both lengths. Multiplying the limit by them
    // avoids a division, which a stitch without length would turn into one by 0.
    return std::abs(cross(way, along)) <= length(along) * length(way) * alongside_sine;
  });
}

void add_what_shows(const StitchGrid& grid, const Segment& stitch, const Travel& travel,
                    ExposedTravel& exposed) {
  Point way = stitch.to - stitch.from;
  auto is_covered = [&](Point point) { return covered_by_later_stitch(grid, point, travel); };
  auto blends_in = [&](Point point) { return covered_by_earlier_stitch(grid, point, way, travel); };
  // One of the two reasons has to hold at all three points. A stitch that is covered at one
  // quarter and blends in at the other two goes on to the count.
  if (at_all_quarters(stitch, is_covered) || at_all_quarters(stitch, blends_in)) return;

  std::vector<double> crossings = stitch_grid_query(grid, stitch, travel);
  // A stitch 70 long has to cross at least 10 clustered positions, or the rows under it are too
  // sparse for the thread to stand out. Buried rows are already gone from the list here, but those
  // under later stitches still count.
  if (length(way) / sparsest_rows > static_cast<double>(count_clustered_positions(crossings))) return;
  // Taken before the covered crossings are erased, because the share of open ones is needed below.
  auto all = static_cast<double>(crossings.size());
  std::erase_if(crossings, [&](double place) { return is_covered(stitch.from + unit(way) * place); });
  if (crossings.empty()) return;

  auto open = static_cast<double>(crossings.size());
  // The place comes from the first stitch that shows: the mean of its open crossings. This has to
  // happen before `rows` grows and before the list is moved away.
  if (exposed.rows == 0) {
    exposed.at = stitch.from + unit(way) * (std::accumulate(crossings.begin(), crossings.end(), 0.0) / open);
  }
  // The length counts in proportion to its open crossings: 80 long with 12 of 16 open gives 8 * 12
  // / 16 = 6 mm.
  exposed.exposed_mm += length(way) / 10 * open / all;
  exposed.rows += count_clustered_positions(std::move(crossings));
}

/// One for each connection; without rows where nothing shows.
std::vector<ExposedTravel> exposed_travel(const StitchedDesign& design, const StitchGrid& grid) {
  return parallel_map(design.connections.size(), [&](std::size_t i) {
    const Connection& connection = design.connections[i];
    ExposedTravel exposed{.object = connection.object, .at = {}, .kind = connection.kind};
    std::optional<Travel> travel = is_meant_to_hide(connection) ? grid.travel(connection) : std::nullopt;
    // Without a travel the loop doesn't start, and the result keeps 0 rows.
    for (std::size_t j = 1; travel && j < travel->points.size(); ++j) {
      add_what_shows(grid, {travel->points[j - 1], travel->points[j]}, *travel, exposed);
    }
    return exposed;
  });
}

void print_travel_line(const ExposedTravel& exposed) {
  constexpr std::array kind_names{"Across", "Edge", "Under", "Open"};
  std::string line = fmt::format("exposed: shape {} {} {:.1f} mm over {} rows at ({:.1f}, {:.1f})\n",
                                 exposed.object, kind_names.at(static_cast<std::size_t>(exposed.kind)),
                                 exposed.exposed_mm, exposed.rows, exposed.at.x / 10, exposed.at.y / 10);
  std::fputs(line.c_str(), stderr);
}

bool is_worth_a_note(const ExposedTravel& exposed, const std::vector<DesignObject>& objects) {
  // Fewer than 8 rows are never worth a note. From 5 mm on the length decides alone; below that,
  // an object with a fade gets none, since the thread is taken to go unseen there.
  if (exposed.rows < fewest_rows || exposed.kind == TravelKind::Straight) return false;
  if (exposed.exposed_mm >= unseen_in_fade_mm || exposed.object >= objects.size()) return true;
  return fade_of(objects[exposed.object].params) == 0;
}

}  // namespace

bool wants_exposed_travel(const StitchedDesign& design, bool over_sewn) {
  // Over sewn stitches there are no notes to give, so the work is worth doing only for the debug
  // lines.
  return (!over_sewn || wants_travel_lines()) && std::ranges::any_of(design.connections, is_meant_to_hide);
}

std::vector<Finding> check_exposed_travel(const std::vector<DesignObject>& objects,
                                          const StitchedDesign& design, const StitchGrid& grid,
                                          bool over_sewn) {
  Tallies tallies;
  for (const ExposedTravel& exposed : exposed_travel(design, grid)) {
    // Printed before the filter below, so that slight stretches appear too.
    if (exposed.rows > 0 && wants_travel_lines()) print_travel_line(exposed);
    if (over_sewn || !is_worth_a_note(exposed, objects)) continue;
    tallies.add(exposed.object, exposed.at, static_cast<double>(exposed.rows), exposed.rows);
  }
  std::vector<Finding> findings;
  auto message = [](const CheckTally& tally) {
    return fmt::format(
        "Thread shows on top: it crosses {} sewn stitches between parts of this object. "
        "Try another a=.",
        tally.count);
  };
  tallies.report(Severity::Note, message, findings);
  return findings;
}

}  // namespace purnel
