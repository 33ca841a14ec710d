#include "tracer/centre_lines/trace_centre_lines.h"

#include <algorithm>
#include <cmath>
#include <span>
#include <utility>

#include "base/median.h"
#include "base/numbers.h"
#include "geom/angles.h"
#include "tracer/centre_lines/simplify_graph.h"
#include "tracer/curves/fit_edges.h"

namespace purnel {
namespace {

/// In pixels. The end of a thinner stroke has no shape that could be told.
constexpr double least_shaped_width = 3;
/// An end's roundness is about 0.14 for a half circle, and 0 for a square cut.
constexpr double least_round_end = 0.07;

/// Which ends of an edge meet no other.
struct FreeEnds {
  FreeEnds(const CentreLineEdge& edge, std::span<const std::size_t> degrees)
      : start(!edge.start || degrees[*edge.start] < 2), end(!edge.end || degrees[*edge.end] < 2) {}
  bool start, end;
};

struct WidthSamples {
  std::vector<double> widths;
  std::size_t anti_aliased = 0;
};

/// Moves the points from the cells' centres onto the middle of the stroke. Junctions stay, so that lines
/// meet.
void refine_points(CentreLineEdge& edge, FreeEnds free, const ColourProbe& probe, WidthSamples& samples) {
  const Polyline before = edge.points;
  const std::size_t count = before.size();
  for (std::size_t i = 0; i < count; ++i) {
    if (i == 0 ? !free.start : i + 1 == count && !free.end) continue;
    const std::size_t behind = edge.closed ? (i + count - 2) % count : i - std::min<std::size_t>(i, 2);
    const std::size_t ahead = edge.closed ? (i + 2) % count : std::min(i + 2, count - 1);
    const std::optional<ColourProbe::Section> section =
        probe.section_at(before[i], before[ahead] - before[behind]);
    if (!section) continue;
    edge.points[i] = section->middle;
    samples.widths.push_back(section->width);
    samples.anti_aliased += section->is_anti_aliased;
  }
}

/// The width at which the lines and their caps would cover the area.
double width_from_area(const CentreLineGraph& graph, std::size_t area) {
  double total = 0;
  for (const CentreLineEdge& edge : graph.edges) total += edge.length();
  return std::fmax((std::sqrt(4 * static_cast<double>(area) + total * total) - total) / 2, 1);
}

bool attachment_map_near(const ThinPart& part, Point place, double width) {
  if (part.attachments.empty()) return false;
  const double radius = width / 2 + 1.5;
  const Point centre = place - part.mask.origin - Point{0.5, 0.5};
  auto first = [&](double middle) { return to_count<std::size_t>(std::floor(middle - radius)); };
  auto end = [&](double middle, std::size_t count) {
    return std::min(to_count<std::size_t>(std::ceil(middle + radius) + 1), count);
  };
  for (std::size_t row = first(centre.y); row < end(centre.y, part.mask.rows); ++row) {
    for (std::size_t column = first(centre.x); column < end(centre.x, part.mask.columns); ++column) {
      const Point cell = {static_cast<double>(column), static_cast<double>(row)};
      if (part.attachments[row * part.mask.columns + column] && distance(cell, centre) <= radius) return true;
    }
  }
  return false;
}

/// Puts free ends where a cap of the stroke's width ends with the colour, and learns on the way which cap.
class EndSetter {
 public:
  EndSetter(const ThinPart& part, const ColourProbe& probe, double width)
      : part_(part), probe_(probe), width_(width) {}

  void set_end(Polyline& line, bool at_start) {
    auto from_end = [&](std::size_t steps) -> Point& {
      steps = std::min(steps, line.size() - 1);
      return line[at_start ? steps : line.size() - 1 - steps];
    };
    // Thinning bends a line towards a corner of its end over about one width; the anchor lies before that.
    const std::size_t bent =
        std::max<std::size_t>(std::min(to_count<std::size_t>(std::round(width_)), line.size()) + 2, 3);
    const Point end = from_end(0), anchor = from_end(bent), course = anchor - from_end(2 * bent);
    const bool touches_body = attachment_map_near(part_, end, width_);
    const bool veers = std::abs(cross(course, end - anchor)) > std::fmax(width_ / 4, 1) * length(course);
    const bool straighten = line.size() > 2 * bent && width_ >= least_shaped_width && (touches_body || veers);
    const Point way = straighten ? course : end - anchor;
    if (length(way) < 1e-9) return;

    const Point outwards = unit(way);
    auto in_line = [&](Point point) {
      return anchor + std::fmax(dot(point - anchor, outwards), 0) * outwards;
    };
    for (std::size_t steps = 0; straighten && steps < bent; ++steps)
      from_end(steps) = in_line(from_end(steps));
    const Point tip = in_line(end);
    if (touches_body) {
      from_end(0) = tip + (width_ / 2 + 0.5) * outwards;
      return;
    }
    const double run = probe_.colour_run_along_ray(tip, outwards);
    if (width_ >= least_shaped_width) measure_roundness(tip, outwards, run);
    const double shift = run - width_ / 2;
    if (std::abs(shift) > 0.05 && distance(anchor, tip) + shift > 1) from_end(0) = tip + shift * outwards;
  }

  TracedShape::Cap cap() const {
    return measured_ends_ > 0 && roundness_sum_ / measured_ends_ < least_round_end ? TracedShape::Cap::Square
                                                                                   : TracedShape::Cap::Round;
  }

 private:
  /// How much sooner the colour ends near the stroke's sides than along its middle, in widths.
  void measure_roundness(Point tip, Point outwards, double middle_run) {
    const Point aside = 0.35 * width_ * left_of(outwards);
    const double side_run = (probe_.colour_run_along_ray(tip + aside, outwards) +
                             probe_.colour_run_along_ray(tip - aside, outwards)) /
                            2;
    roundness_sum_ += (middle_run - side_run) / width_;
    ++measured_ends_;
  }

  const ThinPart& part_;
  const ColourProbe& probe_;
  double width_;
  double roundness_sum_ = 0;
  int measured_ends_ = 0;
};

/// The middle of a hard-edged stroke goes in steps of half a pixel, which are not the drawing's.
void loosen_for_steps(TraceTuning& tuning) {
  tuning.fit_tolerance *= 2.5;
  tuning.line_deviation *= 2.5;
  tuning.smoothing = 1.5;
}

GeomPath fit_centre_lines(std::span<const CentreLineEdge> edges, const TraceTuning& tuning) {
  GeomPath path;
  for (const CentreLineEdge& edge : edges) {
    const CubicChain chain = edge.closed ? fit_closed_ring(edge.points, tuning).value_or(CubicChain{})
                                         : fit_open_polyline(edge.points, tuning, false);
    if (std::optional<GeomSubpath> line = segments_to_subpath(chain, edge.closed))
      path.subpaths.push_back(std::move(*line));
  }
  return path;
}

}  // namespace

std::optional<TracedShape> trace_centre_lines(const ThinPart& part, double line_width,
                                              const ColourProbe& probe, TraceTuning tuning) {
  std::optional<CentreLineGraph> graph = build_centre_line_graph(
      part.mask, [&part](std::size_t cell) { return part.distances[cell]; }, line_width);
  if (!graph) return std::nullopt;
  const std::vector<std::size_t> degrees = node_degrees(*graph);

  WidthSamples samples;
  for (CentreLineEdge& edge : graph->edges) refine_points(edge, {edge, degrees}, probe, samples);
  const double measured =
      samples.widths.empty() ? width_from_area(*graph, part.area) : upper_median(samples.widths);

  TracedShape shape;
  shape.kind = TracedShape::Kind::Stroke;
  shape.weight = part.area;
  shape.stroke_width = std::clamp(measured, 0.25, std::fmax(line_width, 1));

  EndSetter ends(part, probe, shape.stroke_width);
  for (CentreLineEdge& edge : graph->edges) {
    if (edge.closed || edge.points.size() < 2) continue;
    const FreeEnds free(edge, degrees);
    if (free.start) ends.set_end(edge.points, true);
    if (free.end) ends.set_end(edge.points, false);
  }
  shape.cap = ends.cap();

  if (4 * samples.anti_aliased < samples.widths.size()) loosen_for_steps(tuning);
  shape.outline = fit_centre_lines(graph->edges, tuning);
  if (shape.outline.subpaths.empty()) return std::nullopt;
  return shape;
}

}  // namespace purnel
