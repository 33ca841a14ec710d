// Places drawings in one another, each in the one before it, and prints where that changed the look or the
// settings of anything: of the objects that were there before, or of the placed ones beside their own file.
//
// usage: find FOLDER -name '*.svg' | place_drawings

#include <fmt/format.h>

#include <algorithm>
#include <iostream>
#include <string>

#include "base/error.h"
#include "base/files/files.h"
#include "document/document.h"
#include "import/place.h"
#include "params/text/settings_text.h"

using namespace purnel;

namespace {

std::string settings_of(const DesignObject& object) {
  Params params = object.params;
  params.order.reset();
  params.thread.reset();
  std::string text = hex_text(object.thread_rgb) + " " + hex_text(object.svg_rgb);
  for (const std::string& token : params_text(params)) text += " " + token;
  return text;
}

bool same_points(const Polyline& a, const Polyline& b, Point shift) {
  return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                    [shift](Point p, Point q) { return distance(p + shift, q) < 0.01; });
}

/// What differs between two objects of which the second lies elsewhere; empty when nothing does.
std::string difference(const DesignObject& a, const DesignObject& b, Point shift) {
  if (settings_of(a) != settings_of(b)) return settings_of(a) + " became " + settings_of(b);
  if (std::abs(a.outline.width - b.outline.width) > 1e-3) {
    return fmt::format("width {} became {}", a.outline.width, b.outline.width);
  }
  bool same = a.outline.fill_rule == b.outline.fill_rule &&
              a.outline.rings.size() == b.outline.rings.size() &&
              a.outline.lines.size() == b.outline.lines.size();
  for (std::size_t i = 0; same && i < a.outline.rings.size(); ++i) {
    same = same_points(a.outline.rings[i], b.outline.rings[i], shift);
  }
  for (std::size_t i = 0; same && i < a.outline.lines.size(); ++i) {
    same = same_points(a.outline.lines[i].points, b.outline.lines[i].points, shift);
  }
  return same ? "" : "another outline";
}

/// The first fault among objects that should be the same.
std::string compare(const std::vector<DesignObject>& before, const std::vector<DesignObject>& after,
                    std::size_t first) {
  if (before.empty()) return "";
  Point shift = after.at(first).origin - before[0].origin;
  for (std::size_t i = 0; i < before.size(); ++i) {
    std::string fault = difference(before[i], after.at(first + i), shift);
    if (!fault.empty()) return before[i].id + ": " + fault;
  }
  return "";
}

std::string place(const std::string& host_path, const std::string& path) {
  Document host = document_from_svg(as_text(read_file(host_path)), host_path);
  Bytes bytes = read_file(path);
  Document alone = document_from_svg(as_text(bytes), path);
  std::vector<DesignObject> before = host.objects;
  std::vector<std::size_t> places = add_svg(host, bytes, {});
  if (places.size() != alone.objects.size()) {
    return fmt::format("{} objects became {}", alone.objects.size(), places.size());
  }
  std::string fault = compare(before, host.objects, 0);
  if (!fault.empty()) return "in the host, " + fault;
  return places.empty() ? "" : compare(alone.objects, host.objects, places.front());
}

}  // namespace

int main() {
  std::string host;
  std::string path;
  std::size_t placed = 0;
  std::size_t faults = 0;
  while (std::getline(std::cin, path)) {
    std::string fault;
    try {
      if (!host.empty()) fault = place(host, path);
    } catch (const Error& error) {
      fault = error_report(error);
    }
    ++placed;
    if (!fault.empty()) {
      ++faults;
      fmt::print("{} in {}: {}\n", path, host, fault);
    }
    host = path;
  }
  fmt::print("{} drawings placed, {} with faults\n", placed, faults);
}
