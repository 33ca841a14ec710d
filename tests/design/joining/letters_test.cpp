/*
 * Checks how the thread passes from one letter to the next and where it has to break off. The
 * first cases call nearest_glyph and bridge_letters directly on hand-made boxes and zig-zag
 * columns and compare the points that come back. The later ones compile whole designs from text,
 * paths or bare rings and look at the runs: thread that goes on stays in one run and a break
 * starts another, so most of them read the number of runs less one as the number of trims. Ring
 * coordinates are tenths of a millimetre.
 */
#include "design/joining/letters.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "design/compile.h"
#include "design/drawing.h"
#include "design/joining/letter_bridges.h"
#include "geom/segment.h"
#include "support/letterings.h"

namespace purnel {
namespace {

LetterBox box_from(double left, double right) {
  LetterBox letter;
  letter.corners = {{{left, 0}, {right, 0}, {right, 100}, {left, 100}}};
  return letter;
}

// The first two boxes overlap from x = 40 to 50, so 45 goes to the earlier one, while 50 goes to
// the second because a box does not hold its right edge. In the gap, 100 lies 10 from both
// neighbours and the earlier wins; 101 is 9 from the third box and 11 from the second. Without
// boxes there is no answer.
TEST(NearestGlyph, IsTheFirstThatHoldsThePointElseTheNearest) {
  const LetterBox letters[] = {box_from(0, 50), box_from(40, 90), box_from(110, 160)};
  const std::pair<double, std::size_t> cases[] = {{45, 0}, {50, 1}, {100, 1}, {101, 2}, {-500, 0}};
  for (auto [x, letter] : cases) EXPECT_EQ(nearest_glyph(letters, {x, 50}), letter) << x;
  EXPECT_FALSE(nearest_glyph({}, {}));
}

/// A zig-zag 2 mm wide and 10 mm long, downwards from its left corner.
StitchPiece column(std::size_t letter, Point corner) {
  StitchPiece piece;
  // Even points lie on the left edge and odd ones on the right, each 2 lower than the last, so
  // point 25 is corner + (20, 50) and point 50 ends at corner + (0, 100).
  for (int i = 0; i <= 50; ++i) piece.points.push_back(corner + Point{i % 2 * 20.0, i * 2.0});
  piece.direction = false;
  piece.letter = letter;
  return piece;
}

PieceGroup bridged(StitchPiece first, StitchPiece second) {
  // One distance per letter: a gap of up to 10, or 1 mm, may be bridged.
  const std::optional<double> distances[] = {10, 10};
  return bridge_letters({std::move(first), std::move(second)}, distances, {});
}

// The second column starts at (28, 50), only 8 from point 25 of the first at (20, 50) but far from
// its end at (0, 100). So the first is split there: the head stops at (20, 50), and the excursion
// runs down the middle and zig-zags back up to the same point, from where the thread crosses over.
TEST(LetterBridges, LeaveAColumnHalfWayAndStillSewAllOfIt) {
  StitchPiece first = column(0, {0, 0}), second = column(1, {28, 50});
  PieceGroup pieces = bridged(first, second);
  ASSERT_EQ(pieces.size(), 3u);
  const StitchPiece &head = pieces[0], &excursion = pieces[1];
  EXPECT_EQ(excursion.points.back(), (Point{20, 50}));
  EXPECT_EQ(excursion.direction, true);
  EXPECT_EQ(pieces[2].points, second.points);

  // The points before covered_head are the run down the middle, x = 10, which the zig-zag then
  // hides; those from there on are the visible stitches.
  auto on_top = excursion.points.begin() + static_cast<std::ptrdiff_t>(excursion.covered_head);
  EXPECT_LE(excursion.covered_head, 4u);
  for (auto point = excursion.points.begin() + 1; point != on_top; ++point) EXPECT_EQ(point->x, 10);
  Polyline sewn = head.points;
  // The lower half was sewn upwards, so it is reversed to compare it with the original. Its last
  // point is dropped, as the head already ends on it.
  std::reverse_copy(on_top, excursion.points.end() - 1, std::back_inserter(sewn));
  EXPECT_EQ(sewn, first.points);
}

// The mirror case: the first piece ends at (-8, 60), 8 from the left edge of the column at (0, 60)
// but 60 below its start. The thread enters there, runs up to the start under covered_head and
// then sews the whole column unchanged.
TEST(LetterBridges, EnterAColumnHalfWayAndRunToItsStart) {
  StitchPiece first = one_way_piece({{-50, 60}, {-30, 60}, {-8, 60}}), second = column(1, {0, 0});
  first.letter = 0;
  PieceGroup pieces = bridged(first, second);
  ASSERT_EQ(pieces.size(), 2u);
  const Polyline& points = pieces[1].points;
  EXPECT_EQ(points.front(), (Point{0, 60}));
  EXPECT_EQ(Polyline(points.begin() + static_cast<std::ptrdiff_t>(pieces[1].covered_head), points.end()),
            second.points);

  // Its start lies 3 mm from its middle: too long a stitch, unless there is such a one already.
  second.points.insert(second.points.begin(), {-20, 0});
  EXPECT_EQ(bridged(first, second)[1].points, second.points);
  // The first piece now has a stitch of 35, from -65 to -30, so one of 30 is no longer the longest
  // and the bridge is made.
  first.points[0].x = -65;
  EXPECT_NE(bridged(first, second)[1].points, second.points);
}

// Three reasons to leave the second piece as it is: a gap of 11 where 10 is allowed, two columns
// of the same letter, and a start only 8 below the end of the first column, which is near enough
// without a detour.
TEST(LetterBridges, AreOnlyForNearLettersThatDoNotMeetAnyway) {
  for (const StitchPiece& second : {column(1, {31, 50}), column(0, {28, 50}), column(1, {0, 108})}) {
    PieceGroup pieces = bridged(column(0, {0, 0}), second);
    ASSERT_EQ(pieces.size(), 2u);
    EXPECT_EQ(pieces[1].points, second.points);
  }
}

TEST(SatinText, IsSewnInReadingOrder) {
  Document document = design_of(
      "<text id='satin' font-family='Liberation Sans' font-size='10'><tspan x='9' y='20'>I I</tspan>"
      "<tspan x='9' y='32'>I I</tspan></text>");
  std::vector<StitchRun> runs =
      compile_design("", document.objects, plan_settings(document)).blocks.at(0).runs;
  ASSERT_EQ(runs.size(), 4u);
  for (std::size_t i = 0; i < 4; ++i) {
    // Odd runs are the right-hand letters and the last two runs the lower line, so the order is
    // left to right, then down.
    EXPECT_EQ(runs[i].points.front().x > 0, i % 2 == 1) << i;
    EXPECT_EQ(runs[i].points.front().y > 0, i >= 2) << i;
  }

  // The contours of the first letter cross.
  DesignObject letters = area(
      StitchKind::Satin, {rectangle(0, 40, 100, 20), rectangle(40, 0, 20, 100), rectangle(200, 0, 20, 100)});
  // The third bar spans x = 200 to 220, so a last stitch beyond 190 shows that the crossing bars
  // were finished before it.
  letters.is_text = true;
  EXPECT_GT(compile_design("", {letters}, {}).blocks.at(0).runs.back().points.back().x, 190);
}

/// The stitches of the object that cross the line from one point to the other, and its trims.
struct SewnLetters {
  explicit SewnLetters(const DesignObject& object, const PlanSettings& settings = {})
      : runs(compile_design("", {object}, settings).blocks.at(0).runs) {}

  // Needs at least one run, since the unsigned difference would wrap round at none.
  std::size_t trims() const { return runs.size() - 1; }

  std::ptrdiff_t stitches_across(const Segment& line) const {
    std::ptrdiff_t count = 0;
    for (const StitchRun& run : runs)
      for (std::size_t i = 1; i < run.points.size(); ++i)
        count += cross_properly(line, {run.points[i - 1], run.points[i]});
    return count;
  }

  std::vector<StitchRun> runs;
};

// The test line stands in the middle of the gap between the uprights, x = 8 to 17, and stops 4
// above the bar at y = 22. A stitch across it would close the letter.
TEST(SatinLetters, AUStaysOpen) {
  Ring u{{0, 0}, {8, 0}, {8, 22}, {17, 22}, {17, 0}, {25, 0}, {25, 30}, {0, 30}};
  SewnLetters sewn(area(StitchKind::Satin, {u}));
  EXPECT_EQ(sewn.stitches_across({{12.5, -5}, {12.5, 18}}), 0);
  EXPECT_EQ(sewn.trims(), 0u);
}

TEST(SatinText, KeepsItsDotsApart) {
  auto letter = [](Shape dots) {
    DesignObject object = area(StitchKind::Satin, std::move(dots));
    // The stem comes after the dots in the list of rings and stands at x = 0 to 9, y = 0 to 50;
    // the gaps below are measured from it.
    object.outline.rings.push_back(rectangle(0, 0, 9, 50));
    object.is_text = true;
    return object;
  };
  Ring dot = rectangle(0, -16, 9, 9);
  // The dot ends at y = -7, which leaves a gap of 7. With the same gap a square of 29 is sewn on
  // without a trim, as it is too large for a dot, and so is a dot only 3 away.
  EXPECT_EQ(SewnLetters(letter({dot})).trims(), 1u);
  EXPECT_EQ(SewnLetters(letter({rectangle(-8, -16, 9, 9), rectangle(8, -16, 9, 9)})).trims(), 2u);
  EXPECT_EQ(SewnLetters(letter({rectangle(16, 41, 9, 9)})).trims(), 1u) << "nor has a full stop a tail";
  EXPECT_EQ(SewnLetters(letter({rectangle(-4, -28, 17, 17)})).trims(), 1u);
  EXPECT_EQ(SewnLetters(letter({rectangle(-10, -36, 29, 29)})).trims(), 0u) << "no dot, but a letter";
  EXPECT_EQ(SewnLetters(letter({rectangle(0, -12, 9, 9)})).trims(), 0u) << "the stitches close such a gap";

  auto text = [](Shape areas) {
    DesignObject object = area(StitchKind::Satin, std::move(areas));
    object.is_text = true;
    return object;
  };
  EXPECT_EQ(SewnLetters(text({rectangle(0, 0, 50, 9), rectangle(57, 0, 9, 9)})).trims(), 1u) << "runs down";
  // The full stop has a gap of 6 on either side, and the thread may not use it as a stepping stone
  // between the stems.
  EXPECT_EQ(
      SewnLetters(text({rectangle(0, 0, 9, 50), rectangle(15, 41, 9, 9), rectangle(30, 0, 9, 50)})).trims(),
      2u)
      << "nor does thread pass below a full stop";
  // Builds a U open at the top with strokes as thick as the pen: size 50 and pen 4 give uprights
  // of 4 and a bar from y = 46 to 50.
  auto u = [](Point corner, double size, double pen) {
    const double inner = size - pen;
    Ring ring{{0, 0}, {pen, 0}, {pen, inner}, {inner, inner}, {inner, 0}, {size, 0}, {size, size}, {0, size}};
    for (Point& point : ring) point += corner;
    return ring;
  };
  const Ring thin_u = u({0, 0}, 50, 4);
  EXPECT_EQ(SewnLetters(text({thin_u, rectangle(56, 23, 25, 4)})).trims(), 1u) << "a hyphen";
  EXPECT_EQ(SewnLetters(text({thin_u, rectangle(56, 0, 4, 50)})).trims(), 0u) << "a stem";
  EXPECT_EQ(SewnLetters(text({u({0, 0}, 60, 5), u({66, 40}, 20, 3), u({92, 40}, 20, 3),
                              rectangle(118, 40, 3, 20), u({127, 40}, 20, 3)}))
                .trims(),
            0u)
      << "a stem of small print beside a large letter";
  EXPECT_EQ(SewnLetters(text({thin_u, rectangle(8, -28, 4, 20), rectangle(28, -28, 4, 20)})).trims(), 2u)
      << "the accents of a letter alone";
  Shape slanting = {{{0, 0}, {4, 0}, {4, 46}, {196, 46}, {196, 0}, {200, 0}, {200, 50}, {0, 50}},
                    rectangle(206, 0, 4, 50)};
  // Turns the shape by 45 degrees; 0.7 is close to the cosine, so lengths shrink by about one
  // percent and the gap of 6 stays nearly the same.
  for (Ring& ring : slanting)
    for (Point& p : ring) p = 0.7 * Point{p.x - p.y, p.x + p.y};
  EXPECT_EQ(SewnLetters(text(slanting)).trims(), 0u) << "a stem beside a long word that runs down";
  Shape mostly_dots = {rectangle(0, 0, 9, 50)};
  // The dots outnumber the stem here, so what counts as a letter can't be judged by the commonest
  // size.
  for (double x : {-24, -8, 8, 24}) mostly_dots.push_back(rectangle(x, -16, 9, 9));
  EXPECT_EQ(SewnLetters(text(mostly_dots)).trims(), 4u);
  EXPECT_EQ(SewnLetters(text({rectangle(0, 0, 9, 40), rectangle(16, 31, 300, 9)})).trims(), 0u)
      << "a small letter beside joined ones is no dot";

  EXPECT_EQ(
      SewnLetters(text({rectangle(0, 0, 9, 12), rectangle(16, 0, 9, 12), rectangle(32, 0, 9, 12)})).trims(),
      0u)
      << "tiny letters are none either";

  PlanSettings sewn_across;
  // A connect of 30 exceeds the gap of 7, and this wish for joined thread wins over keeping dots
  // apart.
  sewn_across.connect = 30;
  EXPECT_EQ(SewnLetters(letter({dot}), sewn_across).trims(), 0u);
  DesignObject no_text = letter({dot});
  no_text.is_text = false;
  EXPECT_EQ(SewnLetters(no_text).trims(), 0u);
  no_text.is_drawn_word = true;
  EXPECT_EQ(SewnLetters(no_text).trims(), 1u) << "a word that was turned into paths";
}

TEST(SatinWordInPaths, KeepsItsDotsApart) {
  auto trims = [](const std::string& paths) {
    const Document document = design_of("<g id='name_satin'>" + paths + "</g>");
    std::size_t runs = 0;
    for (const ColorBlock& block : compile_design("", document.objects, plan_settings(document)).blocks)
      runs += block.runs.size();
    // Runs are summed over all blocks, so the count does not depend on everything landing in the
    // first.
    return runs - 1;
  };
  const std::string word = "M0 0h.8v6h4v-6h.8v7h-5.6zM6.3 0h.8v6h5v-6h.8v7h-6.6zM13.6 0h.8v6h4v-6h.8v7h-5.6z";
  EXPECT_EQ(trims("<path d='" + word + "'/>"), 0u);
  EXPECT_EQ(trims("<path d='" + word + "M2.4-2.5h.8v.8h-.8z'/>"), 1u);
  std::string letters = "<path d='" + word + "'/>";
  // Gives each letter a path of its own. The loop ends because the replacement puts other text
  // between z and M, so a found pair does not come up again.
  for (std::size_t at; (at = letters.find("zM")) != std::string::npos;)
    letters.replace(at, 2, "z'/><path d='M");
  EXPECT_EQ(trims(letters), 0u);
  EXPECT_EQ(trims(letters + "<path d='M19.9 6.2h.8v.8h-.8z'/>"), 1u);
  EXPECT_EQ(trims("<path d='M-1.5 6.2h.8v.8h-.8z'/>" + letters), 1u);
  // Goes into the first letter's path, right after its closing z. The dot ends at x = 6.2, while
  // the next letter begins at 6.3.
  letters.insert(letters.find('z') + 1, "M5.4-1.2h.8v.8h-.8z");
  EXPECT_EQ(trims(letters), 1u) << "a dot that nearly touches the next letter";
}

TEST(LetterJoins, SpareTheTrimsBetweenSatinLetters) {
  auto runs = [](const std::string& name, const std::string& link) {
    Document document =
        design_of("<text id='" + lettering_id(name, "font=Liberation Sans;size=12;link=" + link, "IOIOI") +
                  "'>H</text>");
    std::vector<StitchRun> all =
        compile_design("", document.objects, plan_settings(document)).blocks.at(0).runs;
    // Returns the number of runs and how many of them begin with a trim; the two differ when
    // letters are joined by jumps.
    return std::pair(all.size(), std::ranges::count(all, true, &StitchRun::trim_before));
  };
  EXPECT_GE(runs("satin", "none").second, 4);
  EXPECT_EQ(runs("satin", "r5").first, 1u);
  // Five letters stay five runs with no trim between them, whereas r5 above sews them as one run.
  EXPECT_EQ(runs("satin", "j5"), (std::pair<std::size_t, std::ptrdiff_t>(5, 0)));
  // The setting for letter 0 overrides the link of the whole lettering, so just one trim comes
  // back.
  EXPECT_EQ(runs("satin_letters=0t", "r5").second, 1);
}

TEST(LetterJoins, BelongToTheLetterBeforeTheGapAlsoFromTheRight) {
  // The shape sewn first lies left of the text, then right of it, so the thread arrives from
  // either side.
  for (const char* nearby : {"M0 50h5v5h-5z", "M90 50h5v5h-5z"}) {
    Document document =
        design_of("<path id='fill' d='" + std::string(nearby) + "'/><text x='30' y='50' id='" +
                  lettering_id("fill_letters=0j", "font=Liberation Sans;size=12", "II") + "'>H</text>");
    std::vector<StitchRun> runs =
        compile_design("", document.objects, plan_settings(document)).blocks.at(0).runs;
    // One run for the shape and one for each letter, so runs[2] begins at the gap between the
    // letters.
    ASSERT_EQ(runs.size(), 3u);
    EXPECT_FALSE(runs[2].trim_before) << nearby;
  }
}

}  // namespace
}  // namespace purnel
