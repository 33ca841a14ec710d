// Shows what the tracer makes of a picture: OUT-clean.png, OUT-labels.png and the shapes in OUT.svg.
//
//   trace logo.png OUT mode=color palette_method=automatic speck_area=25 gradients nodes
//
// The words after OUT are the fields of `TraceOptions`; a switch is set by its name and cleared by `name=0`,
// and lists have commas. Beside them: `max_anchors=N`, and `nodes`, which marks corners red and smooth nodes
// blue.

#include <fmt/format.h>

#include <algorithm>
#include <chrono>
#include <map>
#include <string>

#include "base/files/files.h"
#include "base/numbers.h"
#include "image/load_image.h"
#include "image/png_writer.h"
#include "tracer/labels/label_picture.h"
#include "tracer/trace_image.h"

using namespace purnel;

namespace {

// Traces a picture into shapes and writes them as SVG, along with two PNGs that show the stages
// before tracing. Words holds the command line's options, and read_request moves them by name into
// a Request, refusing those that nothing took. From the loaded picture, write_analysis then makes
// the cleaned picture and the label map, except for a flat logo, and write_shapes runs the tracer
// and prints its figures. The two work separately: the tracer gets the original picture, not the
// results of the analysis.
struct Request {
  TraceOptions options;
  std::size_t max_anchors = 60'000;
  bool nodes = false;
};

/// The words of the command line, each to be taken by the field of its name.
class Words {
 public:
  // Splits each word at its first equals sign: speck_area=25 is stored as 25 under speck_area, and
  // a bare gradients as 1, which number later turns into true. If a name comes twice, the last
  // value wins.
  explicit Words(std::span<char*> words) {
    for (const std::string word : words) {
      const std::size_t equals = word.find('=');
      values_[word.substr(0, equals)] = equals == word.npos ? "1" : word.substr(equals + 1);
    }
  }

  // Takes the value out of the map, so a name can be read once and whatever is left at the end is
  // unknown to the program.
  std::optional<std::string> text(const std::string& name) {
    auto found = values_.extract(name);
    return found ? std::optional(found.mapped()) : std::nullopt;
  }

  // Leaves the field at its default when the name wasn't given. Switches come through here too:
  // the cast turns 0 into false and other numbers into true.
  template <class Number>
  void number(const std::string& name, Number& field) {
    const std::optional<std::string> value = text(name);
    if (!value) return;
    if (!parse_number(*value)) throw Error(name + " takes a number");
    field = static_cast<Number>(*parse_number(*value));
  }

  template <class Enum>
  void choice(const std::string& name, Enum& field, const std::vector<std::string>& choices) {
    const std::optional<std::string> value = text(name);
    if (!value) return;
    const auto found = std::ranges::find(choices, *value);
    if (found == choices.end()) throw Error(fmt::format("{} is one of {}", name, fmt::join(choices, ", ")));
    // The position in the list becomes the enum's value, so the choices must stand in the order of
    // the enumerators, which must count up from 0. For mode, color is at position 2 and becomes
    // the enumerator with value 2.
    field = static_cast<Enum>(found - choices.begin());
  }

  // Splits at commas: a,b gives two items and a,,b three, the middle one empty. A missing name or
  // an empty value gives no items.
  std::vector<std::string> list(const std::string& name) {
    std::vector<std::string> items;
    for (char c : text(name).value_or("")) {
      if (items.empty() || c == ',') items.emplace_back();
      if (c != ',') items.back() += c;
    }
    return items;
  }

  // Call this after all options have been taken, or valid ones are refused. It names the first one
  // left in alphabetical order.
  void expect_no_more() const {
    if (!values_.empty()) throw Error("there is no option " + values_.begin()->first);
  }

 private:
  std::map<std::string, std::string> values_;
};

// Takes Words by value because reading empties it. A new option needs its line here, before
// expect_no_more.
Request read_request(Words words) {
  Request request;
  TraceOptions& options = request.options;
  words.choice("mode", options.mode, {"black_and_white", "grayscale", "color", "flat_logo"});
  words.choice("palette_method", options.palette_method, {"counted", "detailed", "automatic", "preset"});
  // These are turned into colours here, while the fixed, logo and background colours are handed on
  // as text.
  for (const std::string& text : words.list("palette_colours"))
    options.palette_colours.push_back(option_colour(text));
  options.fixed_colours = words.list("fixed_colours");
  options.logo_colours = words.list("logo_colours");
  options.background_colour = words.text("background_colour");
  words.number("colour_detail", options.colour_detail);
  words.number("path_detail", options.path_detail);
  words.number("fidelity", options.fidelity);
  words.number("line_width", options.line_width);
  words.number("colour_count", options.colour_count);
  words.number("speck_area", options.speck_area);
  words.number("stacked", options.stacked);
  words.number("use_background", options.use_background);
  words.number("keep_enclosed_background", options.keep_enclosed_background);
  words.number("corners", options.corners);
  words.number("primitive_shapes", options.primitive_shapes);
  words.number("find_containers", options.find_containers);
  words.number("gradients", options.gradients);
  words.number("fill_regions", options.fill_regions);
  words.number("centre_lines", options.centre_lines);
  words.number("white_background", options.white_background);
  words.number("threshold", options.threshold);
  words.number("max_anchors", request.max_anchors);
  words.number("nodes", request.nodes);
  words.expect_no_more();
  return request;
}

void write_analysis(const RgbaImage& picture, const TraceOptions& options, const std::string& out) {
  // Must outlive the rows written below, since clean_row reads from it.
  CleanPicture clean(picture, options);
  const QuantisedPicture quantised = label_picture(clean, options, [] {}).quantised;
  auto clean_row = [&](std::size_t y, std::uint8_t* row) {
    std::copy_n(clean.picture().at(0, y), 4 * picture.width, row);
  };
  // Labels lie row after row: in a picture 100 wide, the pixel at x = 5, y = 2 has label 205. A
  // pixel without a label must not be looked up in the palette; it gets alpha 0 and so shows as
  // transparent.
  auto label_row = [&](std::size_t y, std::uint8_t* row) {
    for (std::size_t x = 0; x < picture.width; ++x) {
      const Label label = quantised.labels[y * picture.width + x];
      const Rgb colour = label == no_label ? Rgb{} : quantised.palette[label];
      row = std::ranges::copy(std::array{colour.r, colour.g, colour.b}, row).out;
      *row++ = label == no_label ? 0 : 255;
    }
  };
  write_file(out + "-clean.png", png_bytes(picture.width, picture.height, clean_row));
  write_file(out + "-labels.png", png_bytes(picture.width, picture.height, label_row));
}

// Gathers the elements of all subpaths before converting them, so that an outline and its holes
// end up in a single path.
std::string path_data(const GeomPath& outline) {
  std::vector<GeomElement> elements;
  for (const GeomSubpath& subpath : outline.subpaths) subpath.to_elements(elements);
  return bezier_path_to_svg_data(bezier_path_from_commands(elements, {}));
}

// With userSpaceOnUse the end points are in the picture's own coordinates, not relative to the
// shape's box. The id is the shape's index, by which shape_svg refers to it.
std::string gradient_svg(const LinearGradient& gradient, std::size_t id) {
  std::string svg =
      fmt::format("<linearGradient id='g{}' gradientUnits='userSpaceOnUse' x1='{}' y1='{}' x2='{}' y2='{}'>",
                  id, gradient.start.x, gradient.start.y, gradient.end.x, gradient.end.y);
  for (const LinearGradient::Stop& stop : gradient.stops) {
    svg += fmt::format("<stop offset='{}' stop-color='{}'/>", stop.position, hex_text(stop.colour));
  }
  return svg + "</linearGradient>\n";
}

std::string shape_svg(const TraceOutput& output, std::size_t index) {
  const TracedShape& shape = output.shapes[index];
  std::string svg = shape.gradient ? gradient_svg(*shape.gradient, index) : "";
  svg += fmt::format("<path id='s{}'", index);
  // The list of containers may be empty as a whole, so that is checked before indexing; otherwise
  // it has an entry for each shape, set where the shape lies in another.
  if (!output.containers.empty() && output.containers[index])
    svg += fmt::format(" data-in='s{}'", *output.containers[index]);
  if (shape.primitive) {
    // The names must follow the order of the primitive's alternatives, since index() picks among
    // them.
    svg +=
        fmt::format(" class='{}'", std::array{"rectangle", "ellipse", "polygon"}[shape.primitive->index()]);
  }
  if (shape.kind == TracedShape::Kind::Stroke) {
    svg +=
        fmt::format(" fill='none' stroke='{}' stroke-width='{}' stroke-linejoin='round' stroke-linecap='{}'",
                    hex_text(shape.colour), shape.stroke_width,
                    shape.cap == TracedShape::Cap::Round ? "round" : "square");
  } else {
    svg +=
        fmt::format(" fill='{}'", shape.gradient ? fmt::format("url(#g{})", index) : hex_text(shape.colour));
  }
  return svg + fmt::format(" d='{}'/>\n", path_data(shape.outline));
}

std::string nodes_svg(const TracedShape& shape, double radius) {
  std::string svg;
  for (const GeomSubpath& subpath : shape.outline.subpaths) {
    for (const GeomNode& node : subpath.all_nodes()) {
      svg += fmt::format("<circle cx='{}' cy='{}' r='{}' fill='{}'/>\n", node.point.x, node.point.y, radius,
                         node.kind == NodeKind::Corner ? "#f00" : "#08f");
    }
  }
  return svg;
}

void write_shapes(const RgbaImage& picture, const Request& request, const std::string& out) {
  // Times the tracing alone, without the analysis or the writing of files.
  const auto start = std::chrono::steady_clock::now();
  const TraceOutput output = trace_image(picture, request.options, request.max_anchors);
  const std::chrono::duration<double> time = std::chrono::steady_clock::now() - start;

  std::string svg =
      fmt::format("<svg xmlns='http://www.w3.org/2000/svg' width='{0}' height='{1}' viewBox='0 0 {0} {1}'>\n",
                  picture.width, picture.height);
  // Node marks are kept apart and appended after all shapes, or later shapes would cover them.
  std::string marks;
  std::size_t anchors = 0;
  for (std::size_t i = 0; i < output.shapes.size(); ++i) {
    svg += shape_svg(output, i);
    // The radius grows with the longer side, so marks look alike at any size: 800 pixels give a
    // radius of 2.
    if (request.nodes) marks += nodes_svg(output.shapes[i], std::max(picture.width, picture.height) / 400.0);
    anchors += output.shapes[i].outline.node_count();
  }
  write_file(out + ".svg", svg + marks + "</svg>\n");

  fmt::print("{} shapes, {} anchors, {:.3f} s, {} colours:", output.shapes.size(), anchors, time.count(),
             output.palette.size());
  for (Rgb colour : output.palette) fmt::print(" {}", hex_text(colour));
  for (const std::string& text : output.unmatched_colours) fmt::print(" (no {})", text);
  fmt::print("{}\n", output.background_only ? " (background only)" : "");
}

}  // namespace

int main(int count, char** arguments) try {
  if (count < 3) throw Error("usage: trace PICTURE OUT [OPTION[=VALUE]]...");
  // Options come before the picture is loaded, so a mistyped one is reported without waiting for
  // that. With count at 3 the span is empty and the defaults apply.
  const Request request = read_request(Words({arguments + 3, arguments + count}));
  const RgbaImage picture = load_image(read_file(arguments[1]));
  // A flat logo has no label map: its outlines come from the shares of the colours in each pixel.
  if (request.options.mode != TraceMode::FlatLogo) write_analysis(picture, request.options, arguments[2]);
  write_shapes(picture, request, arguments[2]);
} catch (const Error& error) {
  fmt::print(stderr, "{}\n", error_report(error));
  return 1;
}
