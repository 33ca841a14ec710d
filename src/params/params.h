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
  std::optional<double> angle;
  std::optional<double> spacing;
  std::optional<double> len;
  std::optional<bool> underlay;
  std::optional<SatinUnderlayFlags> satin_underlay;
  std::optional<FillUnderlayFlags> fill_underlay;
  std::optional<double> pull;
  std::optional<double> underlay_inset;
  std::optional<double> satin_position;
  std::optional<std::uint32_t> repeats;
  std::optional<double> width;
  std::optional<bool> border;
  std::optional<bool> short_stitches;
  std::optional<Rgb> thread;
  std::optional<std::uint32_t> order;
  std::optional<double> split;
  std::optional<double> lean;
  std::optional<bool> even;
  std::optional<bool> cut;
  std::optional<bool> mitred;
  std::optional<bool> overlap;
  std::optional<std::pair<std::uint32_t, std::uint32_t>> rails;
  std::optional<double> start;
  std::optional<double> end;
  std::optional<bool> spiral;
  std::optional<StitchStyle> style;
  std::optional<std::vector<Rgb>> colors;
  std::optional<std::vector<std::pair<Rgb, double>>> sett;
  std::optional<double> cell;
  std::optional<double> fade;
  std::optional<std::vector<Polyline>> motif;
  std::optional<std::vector<LinePoint>> guide;
  std::optional<std::pair<double, double>> tile;
  std::optional<TileLayout> layout;
  std::optional<double> contrast;
  std::optional<bool> dark;
  std::optional<bool> no_background;
  std::optional<double> tolerance;
  std::optional<std::vector<LinePoint>> via;
  std::optional<bool> trim;
  std::optional<JoinMode> join;
  std::optional<AppliqueStep> step;
  std::optional<bool> agent_set;
  std::optional<std::vector<std::pair<std::uint64_t, LetterJoin>>> letters;
  std::optional<bool> trim_before;
  std::optional<bool> hide;
  std::optional<bool> lock;
  std::optional<bool> stop;
  std::optional<bool> keep;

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
