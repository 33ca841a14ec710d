#include "import/tracing/letter_joins.h"

#include <gtest/gtest.h>

#include "geom/polyline.h"

namespace purnel {
namespace {

using Letter = std::vector<Polyline>;

const Letter r = {{{0, 0}, {0, 20}}, {{0, 4}, {6, 0}}};
const Letter dot = {{{8, -6}, {8.5, -6}}};

Letter stem(double x) {
  return {{{x, 0}, {x, 20}}};
}

TEST(LetterJoins, LieAtTheFeetAlone) {
  // Nearest to each other are the tops of "ri", which would read "n". Joined below, it would be a "u".
  EXPECT_TRUE(letter_joins({r, stem(8), dot}).empty());

  const Letter t = {{{0, 0}, {0, 18}, {4, 20}}, {{-3, 5}, {7, 5}}};
  const std::vector<Polyline> joins = letter_joins({t, dot, stem(10)});
  ASSERT_EQ(joins.size(), 1U);
  EXPECT_EQ(joins[0], (Polyline{{4, 20}, {10, 20}}));
}

TEST(LetterJoins, LieAboveATailAndNotBetweenWords) {
  const Letter g = {{{0, 0}, {0, 28}, {-8, 28}}, {{0, 18}, {5, 20}}};
  const std::vector<Polyline> joins = letter_joins({g, stem(10), stem(30)});
  ASSERT_EQ(joins.size(), 1U);
  EXPECT_EQ(joins[0], (Polyline{{5, 20}, {10, 20}}));
}

}  // namespace
}  // namespace purnel
