#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "params/colour.h"

namespace purnel {

enum class TraceMode : std::uint8_t {
  BlackAndWhite,  ///< Two labels, split at a luma.
  Grayscale,      ///< Grey levels found in the luma histogram.
  Color,          ///< Regions of a palette that is found in the picture.
  FlatLogo,       ///< A few flat colours, their blended edges unmixed. Refuses other pictures.
};

/// How `Color` mode comes by its palette.
enum class PaletteMethod : std::uint8_t {
  Counted,    ///< `colour_count` colours.
  Detailed,   ///< As many as `colour_detail` asks for, up to 256.
  Automatic,  ///< The true colours of a flat picture, rare ones too; for others much as `Detailed`.
  Preset,     ///< The `colour_count` most used of `palette_colours`; `Counted` when there are none.
};

/// What a trace is asked for. Percentages are meant for 0 to 100, lengths are in picture pixels, and colours
/// given as text are "#rrggbb".
struct TraceOptions {
  /// A label for the caller; no stage reads it.
  std::string name = "document";
  std::vector<Rgb> palette_colours = {};
  /// When there are any, only layers that match one of them are traced.
  std::vector<std::string> fixed_colours = {};
  /// `FlatLogo`: the palette, in place of the one that would be found.
  std::vector<std::string> logo_colours = {};
  /// A remark for the caller; no stage reads it.
  std::optional<std::string> extra_value = {};
  /// What `use_background` leaves out; near-white when there is none.
  std::optional<std::string> background_colour = {};
  /// Percent: the higher, the smaller the share of the picture that a colour needs to count.
  double colour_detail = 85;
  /// Percent: how closely curves follow the pixels.
  double path_detail = 60;
  /// Percent: the higher, the gentler the bends that count as corners.
  double fidelity = 60;
  /// The width of centre lines, and the greatest thickness of the parts that become one.
  double line_width = 10;
  /// Colours or grey levels wanted.
  std::uint32_t colour_count = 8;
  /// Smaller regions go to a neighbour, smaller holes are closed. Square pixels; in `FlatLogo` tenths of one.
  std::uint32_t speck_area = 0;
  /// Each layer also lies under the layers above it, so that no gap opens between them.
  bool stacked = false;
  /// Layers of the background colour are not traced…
  bool use_background = false;
  /// …but for their parts that don't reach the picture's border.
  bool keep_enclosed_background = false;
  /// Straight lines and arcs are taken more readily.
  bool corners = true;
  /// A region may become an exact rectangle, ellipse or regular polygon.
  bool primitive_shapes = false;
  /// Fills `TraceOutput::containers`.
  bool find_containers = false;
  /// `Grayscale` and `Color`: smooth ramps become layers of their own, filled with a gradient.
  bool gradients = false;
  /// With `centre_lines` and without this, regions are drawn as outlines one pixel wide.
  bool fill_regions = true;
  /// Thin parts of a layer become strokes along their middle.
  bool centre_lines = false;
  /// `FlatLogo`: near-white is background.
  bool white_background = true;
  TraceMode mode = TraceMode::Color;
  PaletteMethod palette_method = PaletteMethod::Counted;
  /// `BlackAndWhite`: a luma below this is black.
  std::uint8_t threshold = 128;
};

/// Hears how many layers of how many are done, (0, 0) before they are known, and answers whether the trace
/// shall go on. Several threads may call it at once.
using TraceProgress = std::function<bool(std::size_t done, std::size_t total)>;

/// The `TraceProgress` of a caller that never cancels.
inline bool always_go_on(std::size_t /*done*/, std::size_t /*total*/) {
  return true;
}

}  // namespace purnel
