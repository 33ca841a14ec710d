/*
 * Times two ways from a shape to columns: `overlap_columns` takes the shape as it is, the other
 * goes by skeleton, branches and centrelines to `skeleton_columns`. One loop runs both, so a
 * reported time is their sum.
 */
#include <benchmark/benchmark.h>

#include <cmath>
#include <numbers>

#include "stitch/satin/skeleton/overlap_columns.h"
#include "stitch/satin/skeleton/skeleton_columns.h"

namespace purnel {
namespace {

Ring letter_t(double size, double stroke) {
  // Centres the stem under the bar: size 120 and stroke 16 give left 52 and right 68.
  double left = (size - stroke) / 2, right = left + stroke;
  return {{0, 0},        {size, 0},    {size, stroke}, {right, stroke},
          {right, size}, {left, size}, {left, stroke}, {0, stroke}};
}

/// Twelve petals; with `roughness` as a bad trace would leave them.
Ring flower(int points, double roughness) {
  Ring ring;
  for (int i = 0; i < points; ++i) {
    double angle = 2 * std::numbers::pi * i / points;
    // The cosine swings the radius between 40 and 300, twelve times in a turn. The sine of i²
    // jumps about like noise, yet is the same in every run.
    double radius = 170 + 130 * std::cos(12 * angle) + roughness * std::sin(1.0 * i * i);
    ring.push_back(radius * Point{std::cos(angle), std::sin(angle)});
  }
  return ring;
}

void both_kinds_of_columns(benchmark::State& state, const Ring& ring) {
  Shape shape = {ring};
  for (auto _ : state) {
    benchmark::DoNotOptimize(overlap_columns(shape));
    std::optional<Skeleton> skeleton = build_skeleton(shape);
    // No skeleton means no branches either, so the one check below covers both failures.
    std::optional<SkeletonBranches> branches = skeleton ? skeleton_branches(*skeleton, {}) : std::nullopt;
    if (!branches) continue;
    benchmark::DoNotOptimize(skeleton_columns(
        skeleton->rings, branch_centrelines(*skeleton, branches->end_links), branches->cuts, false));
  }
}
BENCHMARK_CAPTURE(both_kinds_of_columns, letter, letter_t(120, 16))->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(both_kinds_of_columns, metre, letter_t(10'000, 40))->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(both_kinds_of_columns, flower, flower(720, 0))->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(both_kinds_of_columns, rough, flower(3000, 5))->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace purnel
