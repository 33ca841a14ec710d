#pragma once

#include <cstddef>
#include <optional>
#include <span>

#include "design/joining/colour_blocks.h"
#include "design/joining/prepare_piece.h"
#include "design/stitched_design.h"
#include "design/travel/find_travel.h"

namespace purnel {

/// Lays the prepared pieces of one object one after another: with hidden travel where there is a way, else
/// with a cut, a jump or a straight line as the object before asked for.
///
/// What an object asks for outlives it: it decides how the next one that sews anything is joined.
class PieceJoiner {
 public:
  /// `state` is what the object before has left. Of a lettering, `letters` say how one is joined to the next.
  PieceJoiner(const TravelPlan& plan, const ThreadState& state, const Params& params,
              std::span<const LetterBox> letters, SewnSection& section);

  /// `object` is the one that the piece belongs to.
  void join(PreparedPiece piece, std::size_t object, const DesignObject& placed, bool is_start,
            TravelContext& context);

  /// After the last piece: what the next object finds.
  ThreadState end_object(const Params& params);

  ColourBlocks& blocks() { return blocks_; }
  std::span<const LetterBox> letters() const { return letters_; }

  /// Where the needle is; none before the first stitch.
  std::optional<Point> needle() const { return state_.needle; }
  bool is_trim_wanted() const { return state_.asked_for; }
  bool has_begun_object() const { return object_begun_; }
  bool has_begun_block() const { return !design_.blocks.empty() && !design_.blocks.back().runs.empty(); }

 private:
  using Join = ThreadState::Join;

  std::optional<LetterJoin> letter_join(const Polyline& points);
  Join join_without_travel(std::optional<LetterJoin> letter) const;
  std::optional<Polyline> via_path(std::span<const LinePoint> via, Point to, std::size_t object, Rgb thread,
                                   TravelContext& context);
  void start_run(PreparedPiece piece, std::size_t object, bool trim_before);
  void append(const Polyline& travel, TravelKind kind, const PreparedPiece& piece, std::size_t object,
              bool by_hand);
  void has_sewn();
  void report_cut(std::size_t object, Point to);

  TravelPlan plan_;
  ThreadState state_;
  SewnSection& section_;
  StitchedDesign& design_;
  ColourBlocks blocks_;
  std::span<const LetterBox> letters_;
  std::optional<std::size_t> previous_letter_;
  bool object_begun_ = false;
};

}  // namespace purnel
