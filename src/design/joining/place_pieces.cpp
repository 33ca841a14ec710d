#include "design/joining/place_pieces.h"

#include <algorithm>
#include <limits>

namespace purnel {

namespace {

std::size_t last_sewn_group(const ObjectStitches& stitches) {
  for (std::size_t i = stitches.groups.size(); i-- > 0;) {
    if (!stitches.groups[i].empty()) return i;
  }
  return 0;
}

bool holds(const std::vector<std::size_t>& list, std::size_t value) {
  return std::find(list.begin(), list.end(), value) != list.end();
}

Rgb colour_of_group(const ObjectStitches& stitches, std::size_t group, Rgb otherwise) {
  for (const GroupColour& entry : stitches.group_colours) {
    if (entry.group == group) return entry.colour;
  }
  return otherwise;
}

}  // namespace

void PiecePlacer::place(const WorkItem& item, ObjectStitches stitches) {
  const DesignObject& object = item.object(objects_);
  std::size_t last_group = last_sewn_group(stitches);
  for (std::size_t group = 0; group < stitches.groups.size(); ++group) {
    if (holds(stitches.stops, group)) blocks_.stop_before_next();
    if (stitches.groups[group].empty()) continue;
    blocks_.sew_in(colour_of_group(stitches, group, object.thread_rgb), item.members);

    // Later groups of the object are sewn over an earlier one, unless a section ends with it.
    bool sewn_over = !object.edited && group != last_group && !holds(stitches.section_ends, group);
    for (StitchPiece& piece : stitches.groups[group]) {
      std::size_t covered = sewn_over ? std::numeric_limits<std::size_t>::max() : piece.covered_head;
      place_piece(item, std::move(piece), object.edited ? 0 : covered);
    }
  }
  if (object.params.stop == true) blocks_.stop_before_next();
}

void PiecePlacer::add_link(const ObjectLink& link) {
  const std::vector<ObjectLink>& links = design_.object_links;
  for (std::size_t i = links.size(); i-- > 0 && links[i].object == link.object;) {
    if (links[i].part == link.part) return;
  }
  design_.object_links.push_back(link);
}

void PiecePlacer::place_piece(const WorkItem& item, StitchPiece piece, std::size_t covered) {
  std::size_t object = item.members.front();
  if (piece.direction && piece.part < item.members.size()) object = item.members[piece.part];
  if (piece.direction && !item.merged) add_link({object, piece.part, *piece.direction});

  Polyline points = piece.replacement ? std::move(*piece.replacement) : std::move(piece.points);
  std::size_t marked = std::min(covered, points.size());
  blocks_.start_run(std::move(points), object, true);
  if (marked == 0) return;
  std::size_t block = design_.blocks.size() - 1;
  std::size_t run = design_.blocks.back().runs.size() - 1;
  design_.marked_ranges.push_back(
      {.block = block, .run = run, .from = 0, .to = marked, .kind = MarkedRange::Kind::LeadIn});
}

}  // namespace purnel
