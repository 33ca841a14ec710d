/*
 * Turns the pieces of one object into runs of stitches in a section and decides how the thread
 * gets from each to the next. A piece either continues the last run, after travel that was found,
 * drawn or laid straight, or it opens a new run after a cut or a jump. Both ways end by moving the
 * needle, clearing the cut that was asked for and marking the object as begun, so whatever needs
 * the old position must come earlier. After the last piece, the requests are turned into the state
 * that the next object starts from.
 */
#include "design/joining/join_pieces.h"

#include <fmt/core.h>

#include <algorithm>
#include <utility>

#include "base/numbers.h"
#include "design/joining/letters.h"
#include "design/travel/outline_travel.h"
#include "design/travel/segments.h"
#include "design/travel/via_path.h"
#include "design/trims_switch.h"
#include "geom/polyline.h"

namespace purnel {

namespace {

// Lengths are in tenths of a millimetre, so this is 10 m.
constexpr double longest_via = 100'000;
// How much more visible the drawn way must be before the shortened one replaces it.
constexpr double clearly_more_visible = 10;

std::string in_mm(double value) {
  return fixed_text(value / 10, 1);
}
std::string in_mm(Point point) {
  return fmt::format("({}, {})", in_mm(point.x), in_mm(point.y));
}

double total_length(std::span<const Polyline> lines) {
  double sum = 0;
  for (const Polyline& line : lines) sum += polyline_length(line);
  return sum;
}

}  // namespace

PieceJoiner::PieceJoiner(const TravelPlan& plan, const ThreadState& state, const Params& params,
                         std::span<const LetterBox> letters, SewnSection& section)
    : plan_(plan),
      state_(state),
      section_(section),
      design_(section.design),
      blocks_(section, state.stop_wanted),
      letters_(letters) {
  // Either side can ask for the cut: a request left by the object before isn't undone by this one.
  state_.asked_for = state.asked_for || params.trim_before == true;
}

// An object that has sewn nothing passes on what it found: a cut or stop asked for earlier still
// holds for the next one. Once something is sewn, only the object's own parameters count, and
// without a join among them the thread is cut. A stop or a trim overrules any join.
ThreadState PieceJoiner::end_object(const Params& params) {
  blocks_.drop_empty_block();
  bool trim = params.trim == true || (!object_begun_ && state_.asked_for);
  bool stop = params.stop == true || (!object_begun_ && state_.stop_pending);
  Join join = object_begun_ ? Join::Trim : state_.join_mode;
  if (params.join) join = *params.join == JoinMode::Jump ? Join::Jump : Join::Run;
  state_.join_mode = stop || trim ? Join::Trim : join;
  state_.asked_for = trim;
  state_.stop_pending = stop;
  state_.stop_wanted = stop || blocks_.is_stop_wanted();
  if (!design_.blocks.empty()) state_.colour = design_.blocks.back().color;
  return state_;
}

void PieceJoiner::join(PreparedPiece piece, std::size_t object, const DesignObject& placed, bool is_start,
                       TravelContext& context) {
  // Asked before the early return below, because it also remembers the letter of this piece for
  // the next call.
  std::optional<LetterJoin> letter = letter_join(piece.points);
  // Without a run there is nothing to append to, and without a needle position there is no way to
  // look for.
  if (!has_begun_block() || !state_.needle) return start_run(std::move(piece), object, false);

  Point to = piece.points.front();
  Point from = *state_.needle;
  bool trim_wanted = state_.asked_for || letter == LetterJoin::Trim;
  TravelResult travel = context.find_travel(from, to, trim_wanted, object_begun_);
  // A drawn way counts only on the way into the object, and replaces travel that was found, along
  // with its mark as shown. If it is refused, the found travel stays.
  if (!trim_wanted && !object_begun_ && placed.params.via) {
    if (std::optional<Polyline> drawn =
            via_path(*placed.params.via, to, object, placed.thread_rgb, context)) {
      travel = {.points = std::move(drawn), .kind = TravelKind::Via};
    }
  }
  if (travel.shown) design_.straight_travel.push_back({from, to});
  if (travel.points && travel.kind == TravelKind::Routed) {
    design_.routed_travel.push_back(std::move(travel.blend_route));
  }
  // Second choice between two pieces of an object: a straight way, split with the help of the part
  // that is still unsewn.
  if (!travel.points && !trim_wanted && !is_start && piece.travel.unsewn_part) {
    travel.points = straight_travel_split(context, from, to, *piece.travel.unsewn_part);
    if (travel.points) travel.kind = TravelKind::Grid;
  }

  Join join = join_without_travel(letter);
  // Where a run was asked for, a visible straight line is better than a cut; it is recorded as
  // such.
  if (!travel.points && join == Join::Run) {
    design_.straight_travel.push_back({from, to});
    travel = {.points = straight_split(from, to), .kind = TravelKind::Straight};
  }
  if (travel.points) {
    append(*travel.points, travel.kind, piece, object, placed.edited != nullptr);
  } else {
    // Must come before the new run starts, which moves the needle and clears the request that the
    // report mentions.
    if (reports_cuts()) report_cut(object, to);
    start_run(std::move(piece), object, join == Join::Trim);
  }
}

/// When this piece is of another letter than the last one: what the letter before the gap says, also where
/// the text is sewn backwards.
std::optional<LetterJoin> PieceJoiner::letter_join(const Polyline& points) {
  // The first piece has no letter before it. From the second on, the needle is set, and as there
  // are boxes, the new letter is too, so both can be read below.
  std::optional<std::size_t> left = std::exchange(previous_letter_, letter_of(letters_, points));
  if (!left || left == previous_letter_) return std::nullopt;
  return join_after(letters_[std::min(*left, *previous_letter_)], distance(*state_.needle, points.front()));
}

// Into the object, the wish of the object before decides; between its pieces only a change of
// letter can avoid the cut.
PieceJoiner::Join PieceJoiner::join_without_travel(std::optional<LetterJoin> letter) const {
  if (!object_begun_) return state_.asked_for ? Join::Trim : state_.join_mode;
  if (letter == LetterJoin::Jump) return Join::Jump;
  return letter == LetterJoin::Run ? Join::Run : Join::Trim;
}

std::optional<Polyline> PieceJoiner::via_path(std::span<const LinePoint> via, Point to, std::size_t object,
                                              Rgb thread, TravelContext& context) {
  BezierSubpath path = bezier_from_relative(*state_.needle, via, to);
  std::vector<Polyline> drawn = segment_polylines(path.nodes);
  std::vector<Polyline> cut = cut_to_nearest(drawn, *state_.needle, to);
  // The shortened way is taken only when it hides clearly more: with visibilities of 42 and 30 it
  // is, with 35 and 30 the drawn one stays. Points inside the outline of a later object count as
  // hidden.
  if (cut != drawn) {
    VisibilityInputs ground{.sewn = context.ground(), .cloth = plan_.settings.background, .thread = thread};
    auto is_hidden = [&](Point point) {
      std::span<const std::size_t> later = context.later();
      return std::any_of(later.begin(), later.end(), [&](std::size_t other) {
        const KeyedShape* covered = plan_.outlines.outline(other);
        return covered && covered->index().contains(point);
      });
    };
    double more = travel_visibility(ground, drawn, is_hidden) - travel_visibility(ground, cut, is_hidden);
    if (more >= clearly_more_visible) drawn = std::move(cut);
  }
  // Written as a negation so that a length that isn't a number is refused too. Nothing is recorded
  // for a refused way.
  if (!(total_length(drawn) <= longest_via)) return std::nullopt;

  // Keeps the nodes of the whole drawn path, even when the shortened one is sewn.
  TravelPath& recorded = design_.travel_paths.emplace_back();
  recorded.object = object;
  for (const BezierNode& node : path.nodes) recorded.points.push_back(node.point);
  return travel_run_stitches(drawn);
}

// Needs a last run with at least one point.
void PieceJoiner::has_sewn() {
  state_.needle = design_.blocks.back().runs.back().points.back();
  state_.asked_for = false;
  object_begun_ = true;
}

void PieceJoiner::start_run(PreparedPiece piece, std::size_t object, bool trim_before) {
  // Counted before the points are moved away.
  std::size_t covered = std::min(piece.lead_in, piece.points.size());
  blocks_.start_run(std::move(piece.points), object, trim_before);
  if (covered > 0) {
    design_.marked_ranges.push_back({.block = design_.blocks.size() - 1,
                                     .run = design_.blocks.back().runs.size() - 1,
                                     .from = 0,
                                     .to = covered,
                                     .kind = MarkedRange::Kind::LeadIn});
  }
  has_sewn();
}

// Continues the last run, which must have a point. Say it has 40 points and 6 of travel are added,
// the last of them too near the piece: 45 remain, the travel is the range from 40 to 45, and a
// connection goes from point 39 to point 45.
void PieceJoiner::append(const Polyline& travel, TravelKind kind, const PreparedPiece& piece,
                         std::size_t object, bool by_hand) {
  std::size_t block = design_.blocks.size() - 1;
  std::size_t run = design_.blocks.back().runs.size() - 1;
  Polyline& points = design_.blocks.back().runs.back().points;
  std::vector<RunOwner>& owners = design_.owners.back().back();
  double min_stitch = plan_.settings.min_stitch;
  std::size_t before = points.size();
  // Leaves out a point that would make a stitch shorter than the minimum, so fewer points may be
  // sewn than are given.
  auto sew = [&](Point point) {
    if (!(distance(points.back(), point) < min_stitch)) points.push_back(point);
  };

  // Travel belongs to the object that it leads into.
  if (owners.back().object != object) owners.push_back({before, object});
  for (Point point : travel) sew(point);
  // Travel gives way to the first point of the piece, which would otherwise be left out as too
  // near. Stitches from before the travel aren't touched.
  Point first = piece.points.front();
  while (points.size() > before && distance(points.back(), first) < min_stitch) points.pop_back();
  std::size_t arrived = points.size();

  if (!object_begun_) {
    design_.object_ranges.push_back({block, run, before, arrived});
  } else if (!by_hand && arrived > before) {
    design_.marked_ranges.push_back({block, run, before, arrived, MarkedRange::Kind::WithinObject});
  }
  // The needle still stands where the last piece ended; shorter gaps than a hop aren't recorded as
  // connections.
  if (distance(*state_.needle, first) > plan_.settings.hop) {
    design_.connections.push_back({.object = object,
                                   .block = block,
                                   .run = run,
                                   .point_before = before - 1,
                                   .point_after = arrived,
                                   .kind = kind});
  }

  for (Point point : piece.points) sew(point);
  std::size_t sewn = points.size() - arrived;
  section_.stitch_counts.emplace_back(object, sewn);
  // Points left out are taken off the lead-in, so its range can't reach past what was sewn: with a
  // lead-in of 10 and 48 of 50 points sewn, 8 are marked. The comparison keeps the unsigned
  // difference from wrapping.
  std::size_t covered = std::min(piece.lead_in, piece.points.size());
  std::size_t skipped = piece.points.size() - sewn;
  if (covered > skipped) {
    design_.marked_ranges.push_back(
        {block, run, arrived, arrived + covered - skipped, MarkedRange::Kind::LeadIn});
  }
  has_sewn();
}

void PieceJoiner::report_cut(std::size_t object, Point to) {
  section_.report += fmt::format("trim before shape {} ({}): {} -> {}, {} mm (a hop is {}){}\n", object,
                                 plan_.outlines.objects()[object].id, in_mm(*state_.needle), in_mm(to),
                                 in_mm(distance(*state_.needle, to)), in_mm(plan_.settings.hop),
                                 state_.asked_for ? ", asked for" : "");
}

}  // namespace purnel
