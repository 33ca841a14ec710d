#pragma once

#include <array>
#include <cstddef>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "design/objects/object_analysis.h"
#include "design/objects/object_stitches.h"
#include "design/order/together/work_items.h"
#include "design/plan_settings.h"
#include "design/stitched_design.h"
#include "design/travel/nearby/sewn_segments.h"
#include "design/travel/own_area.h"
#include "design/travel/routes/blend_route.h"
#include "design/travel/sewn_outlines.h"
#include "design/travel/travel_grids.h"

namespace purnel {

/// Fewer threads than this may be crossed in the open: nobody sees that.
inline constexpr std::size_t visible_crossings = 5;

/// What all objects of a design share while their pieces are joined.
struct TravelPlan {
  const PlanSettings& settings;
  std::span<const std::size_t> order;
  const SewnOutlines& outlines;
  TravelGrids& grids;
  bool is_hasty = false;  // no order of pieces is searched for
};

struct TravelResult {
  /// The stitches on the way, without its start and as a rule without its end: a way along an outline or
  /// through a grid brings that too. None when the thread has to be cut.
  std::optional<Polyline> points;
  bool shown = false;  // a straight line in plain sight, short enough to be accepted
  TravelKind kind = TravelKind::Direct;
  Polyline blend_route = {};  // of the kind Routed: the way before it was cut into stitches
};

/// One object's view of the ground while it is sewn: where thread can hide in and around it, and what a
/// way would cross.
///
/// Everything costly is worked out at its first use and kept. Asking for travel changes nothing else, so
/// ways can be tried out and dropped.
class TravelContext {
  using BlendRoutes = std::map<std::array<std::int64_t, 5>, std::optional<Polyline>>;

 public:
  /// Whatever counts as sewn while it lives is taken back when it ends, and leaves no trace in any answer.
  class Trial {
   public:
    explicit Trial(TravelContext& context);
    ~Trial();
    Trial(const Trial&) = delete;
    Trial& operator=(const Trial&) = delete;

   private:
    TravelContext& context_;
    std::size_t sewn_;
    std::vector<std::size_t> sewn_parts_;
    bool strict_crossings_;
    BlendRoutes blend_routes_;
  };

  /// `object` is what is sewn for the item, `own_area` what its stitches cover, none for lines. `dot_before`
  /// is where the thread comes from if that is a dot of a word that was turned into paths.
  TravelContext(const TravelPlan& plan, const PlanWorkItem& item, const DesignObject& object,
                std::shared_ptr<const ObjectAnalysis> analysis, const OwnArea* own_area,
                std::optional<Point> dot_before = {});

  /// A way for the thread from one needle point to another that nobody will see, or hardly. The object's
  /// own outline and area may carry it only with `allow_own`: between two pieces of the object.
  TravelResult find_travel(Point from, Point to, bool trim_wanted, bool allow_own);

  const PlanSettings& settings() const { return plan_.settings; }
  bool is_hasty() const { return plan_.is_hasty; }
  bool is_satin() const { return is_satin_; }
  bool checks_crossings() const { return checks_crossings_; }
  bool has_area() const { return own_ != nullptr; }

  /// What is sewn and stays in sight so far.
  const SewnSegments& sewn() const { return sewn_; }
  void add_sewn(std::span<const Segment> segments);
  const ObjectAnalysis* analysis() const { return analysis_.get(); }

  /// The parts of a satin object that can't hide thread any more.
  bool is_sewn(std::size_t part) const;
  void add_sewn_part(std::size_t part);

  /// The next ways are for a piece that other pieces of the satin cover: what they cross counts more.
  void set_strict_crossings(bool strict);

  /// Whether every sample of a straight way, both ends left out, lies in what the object covers.
  bool is_within_own_area(Point from, Point to) const;

  /// Whether thread on such a way would lie across a gap in the object, where nothing of the object hides it.
  bool crosses_gap(Point from, std::span<const Point> between, Point to) const;

  /// Whether thread on such a way would tie a dot of a text to something else: "i" would read "l".
  bool ties_dot(Point from, std::span<const Point> between, Point to) const;

  /// A way along the object's own outline, a little inside it.
  std::optional<Polyline> along_outline(Point from, Point to) const;

  /// Where thread hides under the objects that are sewn later, between this one and `anchor`.
  HidingPlace object_travel_grid(Point anchor) const;

  /// A way through the grid of that place, whatever it crosses.
  std::optional<Polyline> route_in(const HidingPlace& place, Point from, Point to) const;

  /// The objects sewn before this one that hide the cloth, the latest first.
  std::span<const ColouredArea> ground();

  /// The objects sewn after this one, in their order.
  std::span<const std::size_t> later() const { return plan_.order.subspan(last_position_ + 1); }

 private:
  struct Asked {
    Point from;
    Point to;
    bool allow_own;
    TravelResult answer;
  };
  /// The satin parts that still hide thread.
  struct HidingParts {
    std::vector<const KeyedShape*> parts;
    Shape rings;
    std::optional<KeyedShape> shape;  // of the rings; none without any
    std::vector<KeyedShape> bands;
    Point seen_from;
  };

  TravelResult search(Point from, Point to, bool allow_own);
  TravelResult unseen_way(Point from, Point to, bool allow_own);
  std::optional<Polyline> grid_route(Point from, Point to);
  bool crosses_too_much(Point from, const Polyline& route);
  std::optional<Polyline> blend_route(Point from, Point to, bool allow_own);

  HidingPlace hiding_place(Point from);
  HidingPlace hiding_place(Point from, std::optional<HidingParts>& hiding, bool with_fills);
  void collect_route_points(HidingParts& hiding, bool with_fills);
  bool has_many_parts() const;
  const RouteGrid* later_grid();
  void forget_hiding_places();

  /// Crossings that stay in sight: those on a step whose middle lies in the grid don't.
  std::size_t exposed_crossings(std::span<const Point> way,
                                const std::function<const RouteGrid*()>& grid) const;

  TravelPlan plan_;
  std::size_t position_;
  std::size_t last_position_;  // of several rails sewn as one
  const DesignObject& object_;
  const OwnArea* own_;
  std::optional<Point> dot_before_;
  std::shared_ptr<const ObjectAnalysis> analysis_;
  bool is_satin_;
  bool checks_crossings_;
  bool own_hides_;
  bool strict_crossings_ = false;

  std::vector<Asked> asked_;  // since the last piece was sewn

  SewnSegments sewn_;
  std::vector<std::size_t> sewn_parts_;  // ascending

  std::vector<KeyedShape> part_shapes_;
  std::map<std::size_t, KeyedShape> band_of_part_;
  std::optional<std::shared_ptr<RouteGrid>> later_grid_;
  std::optional<HidingParts> hiding_;
  std::optional<HidingParts> surely_hiding_;
  std::optional<std::vector<ColouredArea>> ground_;
  BlendRoutes blend_routes_;
};

}  // namespace purnel
