#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "document/design_object.h"
#include "geom/point.h"
#include "params/colour.h"

namespace purnel {

struct ObjectAnalysis;

/// Needle positions that are sewn without a cut.
struct StitchRun {
  Polyline points;
  bool trim_before = false;  // else the machine jumps to the first point
};

/// What is sewn with one thread before the next is put in.
struct ColorBlock {
  std::vector<StitchRun> runs;
  Rgb color;
};

/// What became of an object.
enum class Outcome : std::uint8_t { Sewn, SewnBadly, LeftOut };

/// What the user should know about an object's stitches.
struct ObjectNote {
  std::size_t object = 0;
  std::string text;
  Outcome outcome = Outcome::Sewn;
};

/// Whose points they are, from `first_point` up to the next owner's.
struct RunOwner {
  std::size_t first_point = 0;
  std::size_t object = 0;
  friend bool operator==(const RunOwner&, const RunOwner&) = default;
};

enum class TravelKind : std::uint8_t {
  Direct,    // a straight line inside the object, or no longer than a hop
  Outline,   // along the object's own outline
  Grid,      // under what is sewn later
  Straight,  // a straight line that shows
  Routed,    // in the open, where its colour blends with what it lies on
  Via,       // along the way that was drawn for it
};

/// A gap wider than a hop that the thread crosses without a cut.
struct Connection {
  std::size_t object = 0;  // the one that is joined
  std::size_t block = 0;
  std::size_t run = 0;
  std::size_t point_before = 0;
  std::size_t point_after = 0;
  TravelKind kind = TravelKind::Direct;
};

/// Which way round a part with a direction of its own was sewn.
struct ObjectLink {
  std::size_t object = 0;
  std::size_t part = 0;
  bool flipped = false;
};

/// The points `first` up to, not including, `last` lead into an object.
struct ObjectRange {
  std::size_t block = 0;
  std::size_t run = 0;
  std::size_t first = 0;
  std::size_t last = 0;
};

struct MarkedRange {
  enum class Kind : std::uint8_t { LeadIn = 1, WithinObject = 2 };
  std::size_t block = 0;
  std::size_t run = 0;
  std::size_t from = 0;
  std::size_t to = 0;
  Kind kind = Kind::LeadIn;
};

struct TravelLine {
  Point from;
  Point to;
};

struct TravelPath {
  std::size_t object = 0;
  Polyline points;
};

/// A whole design in stitches, and for every stitch the reason why it is there.
///
/// Objects are named by their place in the document. No block is without runs and no run without
/// points; `owners` and `block_objects` have one entry for each block, and `owners` one below it for
/// each run.
struct StitchedDesign {
  std::string name;
  std::vector<ColorBlock> blocks;
  std::vector<std::size_t> object_stitch_counts;
  std::vector<std::size_t> order;  // of sewing
  std::vector<ObjectNote> notes;
  std::vector<std::vector<std::size_t>> block_objects;
  std::vector<bool> covered;  // not sewn: others lie on it, or it is a hairline on its fill
  std::vector<std::vector<std::vector<RunOwner>>> owners;
  std::vector<Connection> connections;

  /// Where the thread travels, and what was turned round to get there. No command reads these.
  std::vector<TravelLine> straight_travel;
  std::vector<Polyline> routed_travel;
  std::vector<TravelPath> travel_paths;
  std::vector<ObjectLink> object_links;
  std::vector<ObjectRange> object_ranges;
  std::vector<MarkedRange> marked_ranges;

  /// What later objects leave of each one; none where it is sewn whole.
  std::vector<std::optional<ObjectOutline>> cut_outlines;

  /// How each satin that is sewn by itself was cut into columns; null for all other objects.
  std::vector<std::shared_ptr<const ObjectAnalysis>> satin_analyses;

  /// False for an object that isn't counted.
  bool left_out(std::size_t object) const;

  /// Whose stitch a point of a run is; none where nobody is named.
  std::optional<std::size_t> owner(std::size_t block, std::size_t run, std::size_t point) const;

  /// Around all needle positions; none for a design without any. One that isn't finite doesn't count.
  std::optional<Box> extent() const;
};

}  // namespace purnel
