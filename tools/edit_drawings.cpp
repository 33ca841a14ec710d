// Edits many drawings in ways that must leave them as they were, and prints those that change all the same:
// every second element is transformed and then transformed back, or turned into a path.
//
// usage: find FOLDER -name '*.svg' | edit_drawings

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <iostream>
#include <set>
#include <string>
#include <vector>

#include "base/error.h"
#include "base/files/files.h"
#include "document/editing/drawn_path.h"
#include "document/editing/shape_to_path.h"
#include "document/editing/transform_objects.h"
#include "document/writing/write_back.h"
#include "geom/segment.h"

using namespace purnel;

namespace {

/// In 0.1 mm. The same curve may be flattened to other points, each within 0.3 of it.
constexpr double unseen = 0.5;

std::vector<Polyline> lines_of(const DesignObject& object) {
  std::vector<Polyline> lines = object.outline.rings;
  for (const LinePath& line : object.outline.lines) lines.push_back(line.points);
  return lines;
}

double farthest_from(const std::vector<Polyline>& lines, const std::vector<Polyline>& others) {
  double farthest = 0;
  for (std::size_t i = 0; i < lines.size(); ++i) {
    for (std::size_t k = 0; k < lines[i].size(); ++k) {
      double nearest =
          i < others.size() && k < others[i].size() ? distance(lines[i][k], others[i][k]) : INFINITY;
      for (std::size_t j = 0; j < others.size() && nearest > 0.01; ++j)
        nearest = std::fmin(nearest, distance_to_ring(lines[i][k], others[j]));
      farthest = std::fmax(farthest, nearest);
    }
  }
  return farthest;
}

/// Empty when there is none. Rows at 0° are what no angle means, and an angle is kept in tenths of a degree.
std::string difference(const DesignObject& before, const DesignObject& after, bool was_edited) {
  Params params = after.params;
  if (was_edited && std::abs(params.angle.value_or(0) - before.params.angle.value_or(0)) < 0.15)
    params.angle = before.params.angle;
  if (before.uid != after.uid || params != before.params || before.thread_rgb != after.thread_rgb)
    return "has other settings";
  std::vector<Polyline> from = lines_of(before), to = lines_of(after);
  if (!was_edited) return from == to ? "" : "wasn't edited, but moved";
  double moved = std::fmax(farthest_from(from, to), farthest_from(to, from));
  return moved <= unseen ? "" : fmt::format("moved by {:.2f} mm", moved / 10);
}

/// Such an object goes along with the path that it marks.
bool lies_in_a_marker(const XmlDocument& xml, std::uint32_t element) {
  while (element != XmlNode::none && xml.node(element).name != "marker") element = xml.node(element).parent;
  return element != XmlNode::none;
}

std::string difference(const Document& before, const Document& after,
                       const std::vector<std::size_t>& edited) {
  if (before.objects.size() != after.objects.size())
    return fmt::format("{} objects became {}", before.objects.size(), after.objects.size());
  std::set<std::string> ids;
  for (std::size_t index : edited) ids.insert(before.objects[index].id);
  for (std::size_t i = 0; i < before.objects.size(); ++i) {
    const DesignObject& object = before.objects[i];
    bool was_edited = ids.contains(object.id) || lies_in_a_marker(before.tree->xml(), object.source.element);
    std::string found = difference(object, after.objects[i], was_edited);
    if (!found.empty()) return object.id + " " + found;
  }
  return "";
}

/// Of the paths and shapes that are drawn where they stand.
std::vector<std::size_t> every_second_shape(const Document& document) {
  std::vector<std::size_t> indices;
  std::set<std::string> seen;
  for (std::size_t i = 0; i < document.objects.size(); ++i) {
    const SvgNode* node = document.tree->find(document.objects[i].id);
    if (!node || node->kind != SvgNode::Kind::Path || !document.tree->parent_frame(node->element)) continue;
    if (seen.insert(node->id).second && seen.size() % 2 == 1) indices.push_back(i);
  }
  return indices;
}

void there_and_back(Document& document, const std::vector<std::size_t>& indices) {
  constexpr Transform mirror_and_shear{-1.3, 0.4, 0.25, 0.9, 70, -31};
  transform_objects(document, indices, mirror_and_shear);
  transform_objects(document, indices, *mirror_and_shear.inverse());
}

void into_paths(Document& document, const std::vector<std::size_t>& indices) {
  std::vector<PathEdit> edits;
  for (std::size_t index : indices) edits.push_back({drawn_path(document, index).path, index, std::nullopt});
  shape_to_path(document, edits);
}

}  // namespace

int main() {
  std::size_t drawings = 0, shapes = 0, changed = 0;
  for (std::string path; std::getline(std::cin, path);) {
    for (auto [name, edit] :
         {std::pair("there and back", &there_and_back), std::pair("into paths", &into_paths)}) {
      std::string outcome;
      try {
        Document before = document_from_svg(as_text(read_file(path)), path);
        sync_source(before);
        std::vector<std::size_t> indices = every_second_shape(before);
        shapes += indices.size();
        Document after = before;
        edit(after, indices);
        outcome = difference(before, after, indices);
      } catch (const Error& error) {
        outcome = error.message();
      }
      if (outcome.empty()) continue;
      ++changed;
      fmt::print("{}, {}: {}\n", path, name, outcome);
    }
    ++drawings;
  }
  fmt::print("{} drawings, {} edits of shapes, {} differences\n", drawings, shapes, changed);
}
