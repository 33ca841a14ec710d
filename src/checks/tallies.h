#pragma once

#include <cstddef>
#include <functional>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "checks/finding.h"
#include "geom/point.h"

namespace purnel {

/// How often one kind of trouble occurs in an object, and where it is worst.
struct CheckTally {
  std::optional<std::size_t> object;
  std::size_t count = 0;
  Point at;
  double worst = 0;
};

/// One kind of trouble in a whole design, object by object: an operator wants to hear about it once, not
/// at every stitch.
class Tallies {
 public:
  /// A higher `score` is worse; of equally bad places the first one is shown.
  void add(std::optional<std::size_t> object, Point at, double score, std::size_t count = 1);

  /// One finding for each object, in the order in which they first had trouble.
  void report(Severity severity, const std::function<std::string(const CheckTally&)>& message,
              std::vector<Finding>& findings) const;

 private:
  std::vector<CheckTally> tallies_;
  std::unordered_map<std::optional<std::size_t>, std::size_t> places_;  // of the objects in `tallies_`
};

}  // namespace purnel
