#include "stitch/satin/turning/spine.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <vector>

#include "base/median.h"
#include "base/numbers.h"
#include "geom/polygons/triangulation.h"
#include "geom/ring.h"

namespace purnel {

namespace {

/// Triangles, each a neighbour of the one before.
using TriangleChain = std::vector<std::size_t>;

/// The triangles of a longer outline would take a noticeable time, and a rough line needs no more of them.
constexpr double longest_outline = 3000 * outline_sample_step;

/// Beyond that length the samples lie farther apart.
Triangulation few_triangles(Shape rings) {
  double scale = std::fmax(outline_length(rings) / longest_outline, 1);
  for (Ring& ring : rings)
    for (Point& point : ring) point = point / scale;
  Triangulation mesh = triangulate_rings(rings);
  for (Point& point : mesh.points) point = point * scale;
  return mesh;
}

/// Marks all triangles but those of the ring round a hole.
std::vector<bool> dead_ends(const Triangulation& mesh) {
  std::vector<std::size_t> links, stack;
  for (const Triangle& triangle : mesh.triangles) {
    if (triangle.links() <= 1) stack.push_back(links.size());
    links.push_back(triangle.links());
  }
  std::vector<bool> is_dead(links.size());
  while (!stack.empty()) {
    std::size_t triangle = stack.back();
    stack.pop_back();
    is_dead[triangle] = true;
    for (std::optional<std::size_t> neighbour : mesh.triangles[triangle].neighbours)
      if (neighbour && !is_dead[*neighbour] && --links[*neighbour] == 1) stack.push_back(*neighbour);
  }
  return is_dead;
}

/// Ends with its first triangle; empty when there is no such way.
TriangleChain chain_round_hole(const Triangulation& mesh) {
  std::vector<bool> is_dead = dead_ends(mesh);
  auto start = std::find(is_dead.begin(), is_dead.end(), false);
  if (start == is_dead.end()) return {};
  TriangleChain chain = {static_cast<std::size_t>(start - is_dead.begin())};
  auto leads_on = [&](std::optional<std::size_t> next) {
    return next && !is_dead[*next] && (chain.size() < 2 || *next != chain[chain.size() - 2]);
  };
  do {
    const auto& neighbours = mesh.triangles[chain.back()].neighbours;
    auto next = std::ranges::find_if(neighbours, leads_on);
    if (next == neighbours.end() || chain.size() > mesh.triangles.size()) return {};
    chain.push_back(**next);
  } while (chain.back() != chain.front());
  return chain;
}

/// From the triangle that is farthest from `start` back to it.
TriangleChain chain_from_farthest(const Triangulation& mesh, std::size_t start) {
  std::vector<std::optional<double>> way(mesh.triangles.size());
  std::vector<std::size_t> came_from(mesh.triangles.size()), stack = {start};
  std::size_t farthest = start;
  way[start] = 0;
  while (!stack.empty()) {
    std::size_t triangle = stack.back();
    stack.pop_back();
    for (std::optional<std::size_t> next : mesh.triangles[triangle].neighbours) {
      if (!next || way[*next]) continue;
      way[*next] = *way[triangle] + distance(mesh.centroid(triangle), mesh.centroid(*next));
      came_from[*next] = triangle;
      stack.push_back(*next);
      if (*way[*next] > *way[farthest]) farthest = *next;
    }
  }
  TriangleChain chain = {farthest};
  while (chain.back() != start) chain.push_back(came_from[chain.back()]);
  return chain;
}

Point corner_away_from(const Triangulation& mesh, std::size_t triangle, std::size_t neighbour) {
  const Triangle& end = mesh.triangles[triangle];
  return mesh.points[end.corners[end.slot_to(neighbour).value()]];
}

}  // namespace

std::optional<Spine> find_spine(const Shape& rings) {
  if (rings.size() > 2) return std::nullopt;
  Triangulation mesh = few_triangles(rings);
  if (mesh.triangles.size() < 3) return std::nullopt;
  Spine spine;
  spine.closed = rings.size() == 2;
  TriangleChain chain =
      spine.closed ? chain_round_hole(mesh) : chain_from_farthest(mesh, chain_from_farthest(mesh, 0).front());
  if (chain.size() < 3) return std::nullopt;

  std::vector<double> widths;
  if (!spine.closed) spine.points.push_back(corner_away_from(mesh, chain[0], chain[1]));
  for (std::size_t i = 0; i + 1 < chain.size(); ++i) {
    const Triangle& triangle = mesh.triangles[chain[i]];
    TriangleEdge chord = triangle.edge(triangle.slot_to(chain[i + 1]).value());
    spine.points.push_back(mesh.midpoint(chord));
    widths.push_back(mesh.length(chord));
  }
  if (!spine.closed) spine.points.push_back(corner_away_from(mesh, chain.back(), chain[chain.size() - 2]));
  spine.width = upper_median(std::move(widths));
  return spine;
}

}  // namespace purnel
