#pragma once

#include <cstddef>
#include <optional>
#include <span>
#include <utility>
#include <vector>

#include "document/design_object.h"
#include "geom/box.h"
#include "geom/segment.h"

namespace purnel {

/// What is sewn next, by its place in a run. An open line is sewn from end to end, one way or the other.
struct RunStep {
  std::size_t place = 0;
  bool backwards = false;

  RunStep turned() const { return {place, !backwards}; }
};

/// How far it is from each object of a run to each other one. Lines of running stitch go by their ends, and
/// may be sewn in any order: nobody sees which of two lies on top.
class RunDistances {
 public:
  /// A run of more objects than this goes by their boxes and the ends of lines alone.
  static constexpr std::size_t longest_measured_run = 300;

  /// For the objects of a run, and their boxes, which have to outlive this.
  RunDistances(const std::vector<DesignObject>& objects, std::span<const std::size_t> run,
               std::span<const Box> boxes);

  /// From where the needle leaves one to where it comes to the other. Between two lines it counts what a cut
  /// costs, too.
  double operator()(RunStep from, RunStep to) const;

  /// Whether they have to keep their order.
  bool touch(std::size_t a, std::size_t b) const;

  /// Whether it matters which way round it is sewn.
  bool has_two_ends(std::size_t place) const { return open_lines_[place].has_value(); }

  /// The lines to which it may be no more than a hop, among others. The hop costs no cut.
  std::vector<std::size_t> lines_after(RunStep from) const;
  static constexpr double longest_hop = 10;

 private:
  double gap(std::size_t a, std::size_t b) const;
  void measure(const std::vector<DesignObject>& objects, std::span<const std::size_t> run);

  std::span<const Box> boxes_;
  std::vector<bool> is_line_;
  std::vector<std::optional<Segment>> open_lines_;    // from their first point to their last
  std::vector<std::pair<double, std::size_t>> ends_;  // of those, from left to right
  std::vector<double> gaps_;                          // between every two objects; none in a long run
};

}  // namespace purnel
