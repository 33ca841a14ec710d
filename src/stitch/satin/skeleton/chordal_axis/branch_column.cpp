/*
 * Turns a branch of chords, or a closed cycle of them, into a column with two rails and the sync
 * pairs that tie them together. The chords are first turned so that their first ends make rail a
 * and their second ends rail b. An open branch gets a cap at either end, chosen by the marks of
 * its end triangle, and its rails go round what was absorbed on the way; its ties are averaged
 * into sync pairs. A cycle has no caps, and its ties are filtered rather than averaged.
 */
#include "stitch/satin/skeleton/chordal_axis/branch_column.h"

#include <algorithm>
#include <array>
#include <cstddef>

#include "stitch/satin/column/rungs.h"

namespace purnel {

namespace {

using Vertices = std::vector<std::size_t>;

/// Something for rail a and something for rail b.
template <class Thing>
using Sides = std::array<Thing, 2>;

/// The vertices after `from` up to `to`, the shorter way round. None when they lie on different rings.
std::optional<Vertices> ring_path(const Triangulation& mesh, std::size_t from, std::size_t to) {
  const VertexOrigin &start = mesh.origins[from], &end = mesh.origins[to];
  if (start.ring != end.ring) return std::nullopt;
  std::size_t count = start.ring_len;
  // `count` is added first so that the unsigned difference can't wrap. From 8 to 1 on a ring of
  // 10, forward is 3 and backward 7, so the path is 9, 0, 1. From a vertex to itself it is empty.
  std::size_t forward = (count + end.index - start.index) % count;
  std::size_t backward = (count + start.index - end.index) % count;
  Vertices path;
  for (std::size_t step = 1; step <= std::min(forward, backward); ++step)
    path.push_back(mesh.along_ring(from, backward < forward ? count - step : step));
  return path;
}

/// The chords with their first ends all on one side of the branch.
std::vector<TriangleEdge> orient_chords(std::vector<TriangleEdge> chords) {
  // Chords that follow each other share a vertex, which must keep its side: after {3, 9}, {9, 4}
  // becomes {4, 9}.
  for (std::size_t i = 1; i < chords.size(); ++i)
    if (chords[i][1] == chords[i - 1][0] || chords[i][0] == chords[i - 1][1])
      std::swap(chords[i][0], chords[i][1]);
  return chords;
}

Polyline points_by_index(const Triangulation& mesh, const Vertices& vertices) {
  Polyline points;
  for (std::size_t vertex : vertices) points.push_back(mesh.points[vertex]);
  return points;
}

/// Only the rail that is nearer to a sharp corner runs on to it.
Sides<Vertices> cap_to_corner(const Triangulation& mesh, TriangleEdge chord, std::size_t corner) {
  std::optional<Vertices> from_a = ring_path(mesh, chord[0], corner),
                          from_b = ring_path(mesh, chord[1], corner);
  if (from_a && (!from_b || from_a->size() <= from_b->size())) return {*from_a, {}};
  return {Vertices{}, from_b.value_or(Vertices{})};
}

/// Each rail runs to the farthest pruned tip on its half of the end; between the two the end stays open.
Sides<Vertices> cap_to_tips(const Triangulation& mesh, TriangleEdge chord, const Vertices& tips) {
  // The path leaves out `chord[0]` but ends with `chord[1]`, which is why rail b skips one vertex
  // when it reads the path backwards. Of eight vertices 0 to 7 with tips at 2 and 5, rail a takes
  // 0, 1, 2 and rail b takes 6, 5, while 3 and 4 lie in the gap.
  Vertices path = ring_path(mesh, chord[0], chord[1]).value_or(Vertices{});
  auto end_of_a = path.begin(), end_of_b = path.end();
  for (std::size_t tip : tips) {
    auto place = std::ranges::find(path, tip);
    if (place == path.end()) continue;
    if (place - path.begin() <= std::ssize(path) / 2)
      end_of_a = std::max(end_of_a, place + 1);
    else
      end_of_b = std::min(end_of_b, place);
  }
  Sides<Vertices> cap = {Vertices(path.begin(), end_of_a), {}};
  if (end_of_b != path.end()) cap[1].assign(path.rbegin() + 1, std::make_reverse_iterator(end_of_b));
  return cap;
}

/// How the rails go on from the outermost chord into an end of the column.
Sides<Vertices> column_end_cap(const ReducedAxis& axis, std::size_t end, TriangleEdge chord) {
  const Triangulation& mesh = axis.mesh;
  const TriangleMarks& marks = axis.marks[end];
  std::size_t apex = mesh.triangles[end].corners[mesh.triangles[end].first_slot().value()];
  if (marks.tip) return cap_to_corner(mesh, chord, *marks.tip);
  if (marks.cut) {
    // The rails have to stop at the two ends of the cut: with chord {3, 9}, apex 5 and cut {5, 9},
    // rail a goes on to 5 and rail b stays at 9.
    bool starts_at_b = std::ranges::is_permutation(*marks.cut, TriangleEdge{chord[1], apex});
    return starts_at_b ? Sides<Vertices>{Vertices{apex}, {}} : Sides<Vertices>{Vertices{}, {apex}};
  }
  if (marks.absorbed.empty()) return {Vertices{apex}, {apex}};
  if (marks.absorbed.size() > 1) return cap_to_tips(mesh, chord, marks.absorbed);
  return {ring_path(mesh, chord[0], marks.absorbed[0]).value_or(Vertices{}),
          ring_path(mesh, chord[1], marks.absorbed[0]).value_or(Vertices{})};
}

/// A chord as the indices of its ends on the rails.
struct RailTie {
  std::size_t on_a = 0;
  std::size_t on_b = 0;
  std::size_t stretch = 0;  // a new one begins wherever a rail goes round a bump
};

/// Chords zig-zag from rail to rail: the mean of a few neighbours lies square to the column.
std::vector<SyncPair> smoothed_syncs(const std::vector<RailTie>& ties, const RailTable& a,
                                     const RailTable& b) {
  constexpr std::size_t window = 4;
  auto is_between_ends = [](double along, const RailTable& rail) {
    return 1e-6 < along && along < rail.total() - 1e-6;
  };
  std::vector<SyncPair> syncs;
  for (std::size_t i = 0; i < ties.size(); ++i) {
    SyncPair sum;
    double count = 0;
    // Up to four ties on either side, fewer near the ends: of ten ties, number 2 is averaged over
    // 0 to 6. Tie i always counts itself, so `count` can't be 0.
    for (std::size_t k = i - std::min(i, window); k < std::min(i + window + 1, ties.size()); ++k) {
      if (ties[k].stretch != ties[i].stretch) continue;
      sum.along_a += a.lengths[ties[k].on_a];
      sum.along_b += b.lengths[ties[k].on_b];
      ++count;
    }
    SyncPair mean = {sum.along_a / count, sum.along_b / count};
    if (is_between_ends(mean.along_a, a) && is_between_ends(mean.along_b, b)) syncs.push_back(mean);
  }
  return syncs;
}

}  // namespace

std::optional<Column> column_along_branch(const ReducedAxis& axis, const AxisBranch& branch) {
  const Triangulation& mesh = axis.mesh;
  std::vector<TriangleEdge> chords = orient_chords(branch.chords);
  Sides<Polyline> rails;
  auto append = [&](std::size_t side, const Vertices& vertices) {
    for (std::size_t vertex : vertices) rails[side].push_back(mesh.points[vertex]);
  };

  Sides<Vertices> start = column_end_cap(axis, branch.triangles.front(), chords.front());
  // A cap is listed from the chord outwards, but at the start the rails run inwards.
  for (std::size_t side : {0, 1}) append(side, {start[side].rbegin(), start[side].rend()});

  std::vector<RailTie> ties;
  std::size_t stretch = 0;
  for (std::size_t i = 0; i < chords.size(); ++i) {
    std::size_t before = branch.triangles[i], after = branch.triangles[i + 1];
    for (std::size_t side : {0, 1}) {
      if (i > 0 && !axis.marks[before].absorbed.empty()) {
        std::optional<Vertices> bump = ring_path(mesh, chords[i - 1][side], chords[i][side]);
        // A path of one vertex is a plain edge of the ring and needs no detour.
        if (bump && bump->size() >= 2) {
          append(side, *bump);
          ++stretch;
        }
      }
      Point point = mesh.points[chords[i][side]];
      // Neighbouring chords share a vertex, and a bump already ends at this point; neither may put
      // it on the rail twice.
      if (rails[side].empty() || distance(rails[side].back(), point) > 1e-9) rails[side].push_back(point);
    }
    if (!axis.was_junction[before] && !axis.was_junction[after])
      ties.push_back({rails[0].size() - 1, rails[1].size() - 1, stretch});
  }

  Sides<Vertices> end = column_end_cap(axis, branch.triangles.back(), chords.back());
  for (std::size_t side : {0, 1}) append(side, end[side]);
  if (rails[0].size() < 2 || rails[1].size() < 2) return std::nullopt;
  // This measures the whole rails, caps included, and has to come before they are moved into the
  // column.
  std::vector<SyncPair> syncs = smoothed_syncs(ties, rail_table(rails[0]), rail_table(rails[1]));
  return Column{std::move(rails[0]), std::move(rails[1]), std::move(syncs)};
}

std::optional<Column> column_round_cycle(const Triangulation& mesh, const AxisBranch& cycle) {
  Sides<Vertices> rings;
  std::vector<RailTie> ties;
  for (TriangleEdge chord : orient_chords(cycle.chords)) {
    for (std::size_t side : {0, 1})
      if (rings[side].empty() || rings[side].back() != chord[side]) rings[side].push_back(chord[side]);
    ties.push_back({rings[0].size() - 1, rings[1].size() - 1});
  }
  for (Vertices& ring : rings) {
    // A cycle comes back to its first vertex, which would otherwise be there twice.
    if (ring.size() >= 2 && ring.back() == ring.front()) ring.pop_back();
    if (ring.size() < 3) return std::nullopt;
  }

  Column column{points_by_index(mesh, rings[0]), points_by_index(mesh, rings[1]), {}, true};
  std::vector<double> along_a = rail_table(column.rail_a).lengths,
                      along_b = rail_table(column.rail_b).lengths;
  for (const RailTie& tie : ties) {
    // A tie to a vertex that was popped above is now out of range. The tie at the start of both
    // rails is left out too.
    if (tie.on_a >= along_a.size() || tie.on_b >= along_b.size() || tie.on_a + tie.on_b == 0) continue;
    SyncPair pair = {along_a[tie.on_a], along_b[tie.on_b]};
    // Both rails must have moved on since the last pair that was kept: of (1, 0), (1, 1), (2, 1)
    // and (2, 2) only the first and the third stay.
    if (column.syncs.empty() ||
        (pair.along_a > column.syncs.back().along_a && pair.along_b > column.syncs.back().along_b))
      column.syncs.push_back(pair);
  }
  column.syncs.push_back({along_a.back(), along_b.back()});
  column.rail_a.push_back(column.rail_a.front());
  column.rail_b.push_back(column.rail_b.front());
  return column;
}

}  // namespace purnel
