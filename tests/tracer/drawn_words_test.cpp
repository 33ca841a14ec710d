/*
 * Builds letters from overlapping rectangles and checks which areas are recognised as words. An
 * answer lists each word as the indices of its areas in the list passed in. Three searches are
 * tried: `find_drawn_words`, through `words_of`, for upright rows, `find_joined_words` for letters
 * that hang together in one area, and `find_words_all_round` for rows at any angle. Each of them
 * is also given shapes in which it must find nothing.
 */
#include "tracer/drawn_words.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "geom/angles.h"
#include "geom/transform.h"
#include "support/rectangle.h"

namespace purnel {
namespace {

using Words = std::vector<std::vector<std::size_t>>;

Words words_of(const std::vector<Shape>& areas) {
  std::vector<const Shape*> pointers;
  for (const Shape& area : areas) pointers.push_back(&area);
  return find_drawn_words(pointers);
}

/// 60 high, of strokes as broad as `pen`.
Shape letter(char name, double x, double y = 0, double pen = 8) {
  // A name without a width of its own, such as 'I', gives a single upright stroke as wide as the
  // pen.
  const double width = name == 'L' ? 30 : name == 'U' ? 36 : name == 'H' ? 40 : name == 'O' ? 44 : pen;
  const Ring left = rectangle(x, y, pen, 60), right = rectangle(x + width - pen, y, pen, 60);
  // y runs downwards, so the foot of a letter lies at y + 60.
  const Ring top = rectangle(x, y, width, pen), middle = rectangle(x, y + 26, width, pen),
             bottom = rectangle(x, y + 60 - pen, width, pen);
  const Shape strokes = name == 'L'   ? Shape{left, bottom}
                        : name == 'U' ? Shape{left, right, bottom}
                        : name == 'H' ? Shape{left, right, middle}
                        : name == 'O' ? Shape{left, right, top, bottom}
                                      : Shape{left};
  return normalize_shape(strokes, FillRule::NonZero);
}

Shape one_path(const std::vector<Shape>& letters) {
  return union_shapes(letters);
}

TEST(DrawnWords, AreLettersOfOnePenBesideEachOther) {
  const std::vector<Shape> hull = {letter('H', 0), letter('U', 50), letter('L', 96), letter('L', 136)};
  EXPECT_EQ(words_of(hull), Words({{0, 1, 2, 3}}));
  // United into one path, the letters are still a word, which then has the single index 0.
  EXPECT_EQ(words_of({one_path(hull)}), Words({{0}}));
  EXPECT_EQ(words_of({letter('L', 0), letter('O', 40), letter('U', 94)}), Words({{0, 1, 2}}));
  // The letters start at 0, 9, 26 and 50, so the steps of 9, 17 and 24 grow as on a curve.
  EXPECT_EQ(words_of({letter('L', 0), letter('O', 40, 9), letter('U', 94, 26), letter('H', 140, 50)}),
            Words({{0, 1, 2, 3}}));  // on an arc
  EXPECT_EQ(words_of({letter('O', 0), letter('H', 50, 15), letter('L', 96)}), Words({{0, 1, 2}}));  // "Opa"
  EXPECT_EQ(words_of({letter('U', 0), letter('I', 44), letter('L', 60), letter('L', 96), letter('I', 134)}),
            Words({{0, 1, 2, 3, 4}}));
}

TEST(DrawnWords, MayBeALongLineWithFewBentLetters) {
  std::vector<Shape> line;
  // Only letters 0, 8 and 16 are a "U"; the other seventeen repeat one shape, which must not make
  // the line a pattern.
  for (int i = 0; i < 20; ++i) line.push_back(letter(i % 8 == 0 ? 'U' : 'L', 46 * i));
  ASSERT_EQ(words_of(line).size(), 1U);
  EXPECT_EQ(words_of(line).front().size(), line.size());
}

TEST(DrawnWords, HaveTheirDotsAndShortNeighbours) {
  // The dot ends at 60, on the letters' foot line, and stands in the wide gap between the "L",
  // which ends at 126, and the "O" at 185.
  EXPECT_EQ(
      words_of(
          {letter('H', 0), letter('U', 50), letter('L', 96), {rectangle(130, 50, 10, 10)}, letter('O', 185)}),
      Words({{0, 1, 2, 3, 4}}));
  EXPECT_EQ(words_of({letter('H', 0), letter('U', 50), letter('L', 96), {rectangle(130, 25, 60, 14)}}),
            Words({{0, 1, 2, 3}}));
}

TEST(DrawnWords, MayBeACapitalAndJoinedLetters) {
  Shape joined = {rectangle(50, 52, 110, 8)};
  for (double x : {50, 75, 101, 126, 152}) joined.push_back(rectangle(x, 25, 8, 35));
  joined = normalize_shape(joined, FillRule::NonZero);
  // The joined letters are a single area and count only beside the capital; alone they are no word
  // for this search.
  EXPECT_EQ(words_of({letter('L', 10), joined}), Words({{0, 1}}));
  EXPECT_EQ(words_of({joined}), Words());
}

/// Legs as long as these hang on a bar, the last one as broad as `last`.
Shape joined(const std::vector<double>& legs, double last = 8) {
  Shape strokes;
  double x = 0;
  for (double leg : legs) {
    // The size is read before this leg is added, so only the last leg gets the breadth `last`.
    strokes.push_back(rectangle(x, 0, strokes.size() + 1 < legs.size() ? 8 : last, leg));
    x += 26;
  }
  // After the loop x is 26 past the start of the last leg; taking off 18 leaves 8, so the bar ends
  // flush with a leg of the usual breadth.
  strokes.push_back(rectangle(0, 0, x - 18, 8));
  return normalize_shape(strokes, FillRule::NonZero);
}

TEST(DrawnWords, MayHangTogether) {
  const Shape name = joined({60, 60, 61, 80, 60, 59, 60});
  EXPECT_EQ(words_of({name}), Words());
  EXPECT_EQ(find_joined_words({&name}), Words({{0}}));
  const Shape initial = letter('L', -40), point = {rectangle(150, -20, 8, 8)}, far = letter('L', 600);
  // The dot above and the "L" just before the name join it, but the "L" at x = 600 is too far off.
  // Indices follow the list passed in, not the places on the page.
  EXPECT_EQ(find_joined_words({&point, &name, &far, &initial}), Words({{0, 1, 3}}));
  for (const Shape& other :
       {joined({60, 30, 45, 80, 64, 15, 95}), joined({60, 60, 61, 80, 60, 59, 60}, 30), letter('H', 0)})
    EXPECT_EQ(find_joined_words({&other}), Words());  // a branch, what hangs on a blot, a letter
}

Shape turned(Shape area, double degrees) {
  const double cos = std::cos(radians(degrees)), sin = std::sin(radians(degrees));
  // The turn is about the origin and not about each area's middle, so letters turned by the same
  // angle keep their places beside each other.
  for (Ring& ring : area) std::ranges::transform(ring, ring.begin(), Transform{cos, sin, -sin, cos});
  return area;
}

TEST(DrawnWords, AreKnownAllRoundWhereThatIsAsked) {
  for (double angle : {0, 15, 45, 90, 170, 270, 310}) {
    const std::vector<Shape> areas = {turned(letter('L', 0), angle), turned(letter('O', 40), angle),
                                      turned(letter('U', 94), angle)};
    EXPECT_EQ(find_words_all_round({&areas[0], &areas[1], &areas[2]}), Words({{0, 1, 2}})) << angle;
    // The upright search finds the word at 0 degrees only; 15 are already too many.
    EXPECT_EQ(words_of(areas).empty(), angle > 0) << angle;
  }
}

TEST(DrawnWords, ShareALineOnATurnedPage) {
  std::vector<Shape> spots = {letter('L', 0), letter('O', 50, 20), letter('U', 114, -4),
                              letter('H', 170, 18)};
  EXPECT_EQ(words_of(spots), Words({{0, 1, 2, 3}}));
  std::vector<const Shape*> areas;
  // The turned shape is stored back into `spot` before its address is taken, so the pointers lead
  // into `spots` and not to a temporary.
  for (Shape& spot : spots) areas.push_back(&(spot = turned(spot, 90)));
  // The row that jumps up and down counts as a word upright, but not after a quarter turn, even
  // for the search that looks all round.
  EXPECT_EQ(find_words_all_round(areas), Words());
}

TEST(DrawnWords, MayRunRoundABadge) {
  std::vector<Shape> arc;
  std::vector<const Shape*> areas;
  // Each letter starts above the origin at a height of 250 and is turned 15 degrees further than
  // the one before, so the sixteen span 225 degrees of a circle.
  for (int i = 0; i < 16; ++i) arc.push_back(turned(letter("HULO"[i % 4], -20, -250), 15 * i));
  // Pointers are taken only once `arc` is full, as a growing vector moves its elements and would
  // leave them dangling.
  for (const Shape& area : arc) areas.push_back(&area);
  ASSERT_EQ(find_words_all_round(areas).size(), 1U);
  EXPECT_EQ(find_words_all_round(areas).front().size(), arc.size());
}

TEST(DrawnWords, AreNoOtherShapesInARow) {
  // Four times the same letter at equal steps.
  EXPECT_EQ(words_of({letter('U', 0), letter('U', 50), letter('U', 100), letter('U', 150)}),
            Words());  // a fence
  // The pens are 8, 4 and 12 broad, too uneven for one hand of letters.
  EXPECT_EQ(words_of({letter('H', 0), letter('U', 50, 0, 4), letter('L', 96, 0, 12)}),
            Words());  // brush strokes
  EXPECT_EQ(words_of({{rectangle(0, 0, 20, 60)}, {rectangle(30, 0, 22, 60)}, {rectangle(62, 0, 24, 60)}}),
            Words());
  // Each letter lies 15 lower than the last. Three areas on such a slope are too few for a word,
  // while the four on the arc above are enough.
  EXPECT_EQ(words_of({letter('H', 0), letter('U', 50, 15), letter('L', 96, 30)}),
            Words());  // three by chance
  EXPECT_EQ(
      words_of({letter('O', 0), {rectangle(12, 12, 8, 36)}, {rectangle(24, 12, 8, 36)}, letter('H', 50)}),
      Words());  // panes
  // The "H" starts at (2, 30), on top of the "O" that spans 44 × 60, and not beside it.
  EXPECT_EQ(words_of({letter('O', 0), letter('H', 2, 30), letter('L', 54)}),
            Words());  // a body and its limbs
}

}  // namespace
}  // namespace purnel
