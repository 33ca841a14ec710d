#pragma once

#include <cstdint>
#include <optional>
#include <utility>
#include <vector>

#include "geom/point.h"
#include "params/colour.h"

namespace purnel {

enum class StitchKind : std::uint8_t {
  Fill,
  Satin,
  Run,
  Skip,
  Contour,
  Blanket,
  Applique,
  Manual,
  Meander,
  Ripple,
  Cross,
  Tartan,
  Motif,
  Photo
};
enum class StitchStyle : std::uint8_t { Plain, SStitch, Zz };
enum class TileLayout : std::uint8_t { Grid, Brick, BrickColumn, Hex, HexColumn };
enum class AppliqueStep : std::uint8_t { Placement, TackDown, Cover };
enum class JoinMode : std::uint8_t { Jump, Run };
enum class LetterJoin : std::uint8_t { Trim, Jump, Run };

/// A set of the bits below; the empty set asks for none, which isn't the same as not asking.
using SatinUnderlayFlags = std::uint8_t;
namespace satin_underlay {
inline constexpr SatinUnderlayFlags center = 1, edge = 2, zigzag = 4;
}

using FillUnderlayFlags = std::uint8_t;
namespace fill_underlay {
inline constexpr FillUnderlayFlags walk = 1, rows = 2;
}

/// A point of a guide line or of a route that the thread is to take, with its two Bezier handles.
struct LinePoint {
  double x = 0;
  double y = 0;
  Point h_in;
  Point h_out;
  friend bool operator==(const LinePoint&, const LinePoint&) = default;
};

/// What one object says about its stitches. Whatever it leaves open comes from its group, then from the
/// command line, then from the fabric. Lengths in mm, angles in degrees.
struct Params {
  std::optional<StitchKind> kind;
  std::optional<double> angle;    // direction of the rows
  std::optional<double> spacing;  // from row to row, or from stitch to stitch along a satin's edge
  std::optional<double> len;      // of a stitch
  std::optional<bool> underlay;   // whether there is any; the next two say which
  std::optional<SatinUnderlayFlags> satin_underlay;
  std::optional<FillUnderlayFlags> fill_underlay;
  std::optional<double> pull;            // pull compensation, on each side
  std::optional<double> underlay_inset;  // how far underlay stays inside the edge
  std::optional<double> satin_position;  // percentage of a border that lies on the inner side of its line
  std::optional<std::uint32_t> repeats;  // of a running stitch, there and back
  std::optional<double> width;  // of a line, a border or an appliqué's satin; length of a blanket's prongs
  std::optional<bool> border;   // satin along the outline in place of the area
  std::optional<bool> short_stitches;  // on the inside of bends, where holes would crowd
  std::optional<Rgb> thread;
  std::optional<std::uint32_t> order;  // place from the bottom up, as if drawn there
  std::optional<double> split;         // longer satin stitches are split; 0 never splits
  std::optional<double> lean;          // slant of satin stitches
  std::optional<bool> even;            // all of them lean; else every other one goes straight across
  std::optional<bool> cut;  // into strokes at inner corners; else they follow the middle, as do the next two
  std::optional<bool> mitred;   // strokes meet in mitres
  std::optional<bool> overlap;  // strokes overlap where they meet
  /// Which two lines of the path, counted from 1.
  std::optional<std::pair<std::uint32_t, std::uint32_t>> rails;
  std::optional<double> start;  // where sewing starts and ends, as a share of the way round the outline
  std::optional<double> end;
  std::optional<bool> spiral;  // of a contour or a ripple
  std::optional<StitchStyle> style;
  std::optional<std::vector<Rgb>> colors;                   // stripes along a satin
  std::optional<std::vector<std::pair<Rgb, double>>> sett;  // a tartan's stripes and their widths
  std::optional<double> cell;                               // size of a cross
  std::optional<double> fade;  // percentage by which a fill thins out; the sign says to which side
  std::optional<std::vector<Polyline>> motif;     // the drawing that is repeated
  std::optional<std::vector<LinePoint>> guide;    // the line that rows follow
  std::optional<std::pair<double, double>> tile;  // from one motif to the next, across and down
  std::optional<TileLayout> layout;
  std::optional<double> contrast;             // a photo's, from -100 to 100
  std::optional<bool> dark;                   // for dark cloth: the thread is the photo's light
  std::optional<bool> no_background;          // leaves a photo's surround bare
  std::optional<double> tolerance;            // how much counts as surround, from 0 to 1
  std::optional<std::vector<LinePoint>> via;  // the thread's way to this object; straight when empty
  std::optional<bool> trim;                   // after it
  std::optional<JoinMode> join;               // how the thread goes on where it can't hide; else with a trim
  std::optional<AppliqueStep> step;           // only this one of an appliqué
  std::optional<bool> agent_set;              // a mark for editors, as `lock` is
  /// How the thread goes on after single letters, counted from 0.
  std::optional<std::vector<std::pair<std::uint64_t, LetterJoin>>> letters;
  std::optional<bool> trim_before;
  std::optional<bool> hide;  // isn't sewn
  std::optional<bool> lock;
  std::optional<bool> stop;  // the machine stops after it
  std::optional<bool> keep;  // stays in its place, and nothing is moved past it

  friend bool operator==(const Params&, const Params&) = default;
};

/// What isn't said to be anything else is a fill.
inline StitchKind kind_of(const Params& params) {
  return params.kind.value_or(StitchKind::Fill);
}

/// The settings of `over`, and those of `base` where it leaves them open. What belongs to one object only
/// (`guide`, `via`, `step`, `agent_set`, `letters`, `keep`) never comes from `base`.
Params merge_params(const Params& base, const Params& over);

}  // namespace purnel
