/*
 * Steps through a triangulation from one shared edge to the next as long as there is just one way
 * on, and uses that walk to gather a branch or to tell where it heads. A walk starts with its
 * first chord already crossed, so callers use that chord before they call `advance`.
 */
#include "stitch/satin/skeleton/chordal_axis/axis_walk.h"

namespace purnel {

AxisWalk::AxisWalk(const Triangulation& mesh, AxisExit exit)
    : mesh_(mesh),
      start_(exit.triangle),
      previous_(exit.triangle),
      current_(mesh.triangles[exit.triangle].neighbours[exit.slot].value()),
      chord_(mesh.triangles[exit.triangle].edge(exit.slot)) {}

bool AxisWalk::advance() {
  const Triangle& here = mesh_.triangles[current_];
  if (is_back_at_start() || here.links() != 2) return false;
  std::optional<std::size_t> slot = here.first_slot(previous_);
  if (!slot) return false;
  travelled_ += distance(mesh_.midpoint(chord_), mesh_.midpoint(here.edge(*slot)));
  chord_ = here.edge(*slot);
  previous_ = current_;
  current_ = *here.neighbours[*slot];
  return true;
}

AxisBranch collect_branch(const Triangulation& mesh, AxisExit exit) {
  AxisBranch branch{.chords = {}, .triangles = {exit.triangle}};
  AxisWalk walk(mesh, exit);
  do {
    branch.chords.push_back(walk.chord());
    branch.triangles.push_back(walk.current());
  } while (walk.advance());
  return branch;
}

double triangle_mean_edge(const Triangulation& mesh, std::size_t triangle) {
  const Triangle& edges = mesh.triangles[triangle];
  return (mesh.length(edges.edge(2)) + mesh.length(edges.edge(0)) + mesh.length(edges.edge(1))) / 3;
}

Point branch_direction(const Triangulation& mesh, AxisExit exit) {
  double limit = 2 * triangle_mean_edge(mesh, exit.triangle);
  AxisWalk walk(mesh, exit);
  // With a mean edge of 5 and chords at 0, 4, 8 and 12 along the way, this stops at 12, the first
  // beyond 10; a shorter branch stops at its last chord.
  while (!(walk.travelled() > limit) && walk.advance()) {
  }
  return unit(mesh.midpoint(walk.chord()) - mesh.centroid(exit.triangle));
}

std::size_t unlink_triangles(Triangulation& mesh, AxisExit exit) {
  std::optional<std::size_t>& link = mesh.triangles[exit.triangle].neighbours[exit.slot];
  // Read before the reset, since `link` refers into the mesh. Both sides have to be cleared, or
  // the neighbour would still lead back here.
  std::size_t other = link.value();
  link.reset();
  Triangle& neighbour = mesh.triangles[other];
  neighbour.neighbours[neighbour.slot_to(exit.triangle).value()].reset();
  return other;
}

}  // namespace purnel
