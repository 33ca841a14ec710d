#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>

#include "design/joining/colour_blocks.h"
#include "design/joining/prepare_piece.h"
#include "design/stitched_design.h"
#include "design/travel/find_travel.h"

namespace purnel {

/// Lays prepared pieces one after another into the runs of a design: with hidden travel where there is a
/// way, else with a cut, a jump or a straight line as the object before asked for.
///
/// What an object asks for outlives it: it decides how the next one that sews anything is joined.
class PieceJoiner {
 public:
  PieceJoiner(const TravelPlan& plan, StitchedDesign& design, ColourBlocks& blocks)
      : plan_(plan), design_(design), blocks_(blocks) {}

  void begin_object(const Params& params);

  /// `position` is the object's place in the sewing order, `object` the one that the piece belongs to.
  void join(PreparedPiece piece, std::size_t object, std::size_t position, const DesignObject& placed,
            bool is_start, TravelContext& context);

  void end_object(const Params& params);

  /// Where the needle is; none before the first stitch.
  std::optional<Point> needle() const { return needle_; }
  bool is_trim_wanted() const { return trim_wanted_; }
  bool has_begun_object() const { return object_begun_; }
  bool has_begun_block() const { return !design_.blocks.empty() && !design_.blocks.back().runs.empty(); }

 private:
  enum class Join : std::uint8_t { Jump, Run, Trim };

  std::optional<Polyline> via_path(std::span<const LinePoint> via, Point to, std::size_t object,
                                   std::size_t position, Rgb thread, TravelContext& context);
  void start_run(PreparedPiece piece, std::size_t object, bool trim_before);
  void append(const Polyline& travel, TravelKind kind, const PreparedPiece& piece, std::size_t object,
              bool by_hand);
  void has_sewn();
  void report_cut(std::size_t object, Point to) const;

  TravelPlan plan_;
  StitchedDesign& design_;
  ColourBlocks& blocks_;

  std::optional<Point> needle_;
  Join next_join_ = Join::Trim;  // into the next object
  bool trim_wanted_ = false;
  bool stop_pending_ = false;
  bool object_begun_ = false;
};

}  // namespace purnel
