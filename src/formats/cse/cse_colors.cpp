/*
 * Works out one RGB colour for each section of a thread. The palette's constructor files its
 * entries by id; `color` then follows an id through gradients and stripes, which refer to further
 * ids, down to a Lab colour and converts that. `resolve_swatch` and `resolve_mixture` call each
 * other on the way, one level deeper each time, and results for mixtures are kept.
 * `read_cse_sections` asks for the colours as it reads, which is also what sets `saw_gradient_`.
 */
#include "formats/cse/cse_colors.h"

#include <algorithm>
#include <cmath>

#include "base/numbers.h"
#include "base/text/unicode.h"
#include "formats/cse/cse_xml.h"

namespace purnel {

CsePalette::CsePalette(const XmlDocument& document) {
  for (const CseElement& element : cse_elements(document)) {
    std::optional<std::string_view> id = element.id();
    if (!id) continue;
    Entry entry;
    if (element.is("labcolor")) {
      entry.lab = {element.number_of("L").value_or(0), element.number_of("A").value_or(0),
                   element.number_of("B").value_or(0)};
    } else if (element.is("gradient")) {
      entry.kind = Entry::Kind::Gradient;
      for (const CseElement& stop : element.below("gradientstop")) {
        std::optional<double> position = stop.number_of("Position");
        std::optional<std::string_view> swatch = stop.text_of("Swatch");
        if (position && swatch) entry.stops.push_back({*position, std::string(*swatch)});
      }
      std::stable_sort(entry.stops.begin(), entry.stops.end(),
                       [](const Stop& a, const Stop& b) { return total_less(a.position, b.position); });
    } else if (element.is("striped")) {
      entry.kind = Entry::Kind::Stripes;
      for (const CseElement& stripe : element.below()) {
        if (!ascii_lower(stripe.name()).ends_with("stripe")) continue;
        if (std::optional<std::string_view> swatch = stripe.text_of("Swatch")) {
          entry.stops.push_back({0, std::string(*swatch)});
        }
      }
    } else {
      continue;
    }
    // Of several entries with the same id the last one counts.
    entries_.insert_or_assign(std::string(*id), std::move(entry));
  }
}

std::optional<Rgb> CsePalette::color(std::string_view id) {
  std::optional<Lab50> lab = resolve_swatch(id, 0);
  if (!lab) return std::nullopt;
  return lab_to_rgb(*lab);
}

std::optional<CsePalette::Lab50> CsePalette::resolve_swatch(std::string_view id, int depth) {
  constexpr int deepest = 8;  // entries may refer to each other in a circle
  auto found = entries_.find(trim(id));
  if (depth > deepest || found == entries_.end()) return std::nullopt;
  const Entry& entry = found->second;
  if (entry.kind == Entry::Kind::Color) return entry.lab;
  saw_gradient_ = true;
  // The depth is part of the key because it decides how far the search may still go, and so the
  // result. Without this store, gradients whose stops lead to more gradients would multiply the
  // work at each level.
  auto known = resolved_.find({&entry, depth});
  if (known == resolved_.end())
    known = resolved_.emplace(std::pair(&entry, depth), resolve_mixture(entry, depth)).first;
  return known->second;
}

std::optional<CsePalette::Lab50> CsePalette::resolve_mixture(const Entry& entry, int depth) {
  if (entry.kind == Entry::Kind::Stripes) {
    if (entry.stops.empty()) return std::nullopt;
    return resolve_swatch(entry.stops.front().swatch, depth + 1);
  }
  constexpr double middle = 0.5;
  struct ColorStop {
    double position;
    Lab50 lab;
  };
  std::optional<ColorStop> before;
  for (const Stop& stop : entry.stops) {
    std::optional<Lab50> lab = resolve_swatch(stop.swatch, depth + 1);
    if (!lab) continue;
    // The negation makes a position that isn't a number count as before the middle too.
    if (!(stop.position >= middle)) {
      before = {stop.position, *lab};
      continue;
    }
    if (!before) return lab;
    // Stops at 0.4 and 0.8 give t = 0.1 / 0.4 = 0.25, so an L of 40 and one of 80 make 50. The
    // test fails only if the earlier position isn't a number; that stop's colour is then used as
    // it is.
    double t = stop.position > before->position
                   ? (middle - before->position) / (stop.position - before->position)
                   : 0;
    auto between = [t](double from, double to) { return from + (to - from) * t; };
    return Lab50{between(before->lab.l, lab->l), between(before->lab.a, lab->a),
                 between(before->lab.b, lab->b)};
  }
  if (!before) return std::nullopt;
  // No usable stop lies at or after the middle, so the last one before it holds.
  return before->lab;
}

// Goes from Lab to XYZ under D50, on to linear sRGB and through its curve to bytes. Lab (100, 0,
// 0) makes `fy` 1, XYZ (0.96422, 1, 0.82521) and 255 in each channel.
Rgb CsePalette::lab_to_rgb(const Lab50& lab) {
  double fy = (std::clamp(lab.l, 0.0, 100.0) + 16) / 116;
  auto linear = [](double f) {
    double cube = f * f * f;
    return cube > 0.008856451679035631 ? cube : (116 * f - 16) / 903.2962962962963;
  };
  double x = linear(fy + lab.a / 500) * 0.96422;
  double y = linear(fy);
  double z = linear(fy - lab.b / 200) * 0.82521;
  auto channel = [](double light) {
    light = std::clamp(light, 0.0, 1.0);
    double value = light <= 0.0031308 ? 12.92 * light : 1.055 * std::pow(light, 1 / 2.4) - 0.055;
    return to_count<std::uint8_t>(std::round(value * 255));
  };
  return {channel(3.1338561 * x - 1.6168667 * y - 0.4906146 * z),
          channel(-0.9787684 * x + 1.9161415 * y + 0.033454 * z),
          channel(0.0719453 * x - 0.2289914 * y + 1.4052427 * z)};
}

std::vector<ThreadSection> read_cse_sections(const XmlDocument& thread, CsePalette& palette) {
  std::vector<ThreadSection> sections;
  for (const CseElement& element : cse_elements(thread)) {
    if (!element.is("section")) continue;
    ThreadSection& section = sections.emplace_back();
    section.start = to_count<std::uint64_t>(element.number_of("StartStitch").value_or(0));
    // A section without a known colour is kept all the same, as it ends the one before it.
    if (std::optional<std::string_view> swatch = element.text_of("Swatch"))
      section.color = palette.color(*swatch);
  }
  // Of sections with the same start the last in the file wins, as the lookup takes the one just
  // before the next start; the stable sort keeps them in that order.
  std::stable_sort(sections.begin(), sections.end(),
                   [](const ThreadSection& a, const ThreadSection& b) { return a.start < b.start; });
  return sections;
}

}  // namespace purnel
