/*
 * Checks the fold search against a brute-force answer. Both get the same subdivided outline and
 * the same trial rules. The reference tries the pairs of outline points one by one, and the two
 * lists must agree in length, order and rails.
 */
#include "stitch/satin/rails/narrowest_folds.h"

#include <gtest/gtest.h>

#include <random>

#include "stitch/satin/rails/ring_rails.h"
#include "support/rectangle.h"
#include "support/satin_shapes.h"

namespace purnel {
namespace {

TEST(NarrowestFolds, AreThoseThatMeasuringEveryPairFinds) {
  // Even shapes are full of ties and of columns that are a whole number of steps long.
  std::vector<Ring> rings{rectangle(0, 0, 200, 40), circle_ring(30, 60), letter_t(), letter_f()};
  // A fixed seed gives the same blobs on each run, so a failure can be repeated.
  std::mt19937 random(1);
  for (int blob = 0; blob < 6; ++blob) {
    rings.push_back(circle_ring(1, 9));
    for (Point& point : rings.back()) point = point * static_cast<double>(10 + random() % 90);
  }

  for (const Ring& ring : rings) {
    Ring points = subdivide_ring(ring, 5);
    TrialRules rules{.keep = 12, .steps = 12, .least_balance = 0.45};
    std::vector<TrialColumn> expected;
    for (std::size_t i = 0; i < points.size(); ++i) {
      for (std::size_t j = i + 1; j < points.size(); ++j) {
        Column column = rails_between(points, i, j);
        if (std::optional<double> width = trial_width(column, rules)) expected.push_back({column, *width});
      }
      // Trimming after each i, not once at the end, keeps the list from growing with the square of
      // the point count.
      keep_narrowest(expected, rules.keep);
    }

    FoldRange all{0, points.size() - 1, 0, points.size() - 1};
    std::vector<TrialColumn> found =
        narrowest_folds(twice_round(points), points.size(), {&all, 1}, rules).columns;
    ASSERT_EQ(found.size(), expected.size());
    for (std::size_t i = 0; i < found.size(); ++i) {
      EXPECT_EQ(found[i].column.rail_a, expected[i].column.rail_a);
      EXPECT_EQ(found[i].column.rail_b, expected[i].column.rail_b);
    }
  }
}

}  // namespace
}  // namespace purnel
