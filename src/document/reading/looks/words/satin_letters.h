#pragma once

#include <set>
#include <utility>
#include <vector>

#include "document/design_object.h"
#include "geom/polygons/shapes.h"

// Which letters would a fill blur, so that they are better satin? And what does that take?

namespace purnel {

/// A fill blurs strokes that are hardly wider, however high the letters are.
inline constexpr double widest_blurred = 12;

/// A fill of lower capitals can't be read, however bold they are.
inline constexpr double lowest_filled_capitals = 60;

/// The mean one of these letters, in 0.1 mm.
double stroke_width(const std::vector<DesignObject*>& letters);

/// For letters that nobody chose a stitch for. A border is meant for areas: it would blot them.
void sew_in_satin(DesignObject& letters);

/// Spends what satin takes to find out how the columns of areas meet. Letters and joined words cost nothing
/// where they come again. Those whose points a file has rounded are others each time, for satin as well.
class SatinCosts {
 public:
  void spend_on(const std::vector<OverlayPolygon>& areas);

  /// What all that came again would have cost.
  double saved() const { return saved_; }

 private:
  std::set<std::pair<double, double>> known_;
  double saved_ = 0;
};

}  // namespace purnel
