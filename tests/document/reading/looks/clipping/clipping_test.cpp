/*
 * Cuts small drawings with clip paths and masks and measures what is left to sew, as areas in
 * square mm or as lengths in mm. Most tests use the same 40 mm square, so the expected numbers can
 * be worked out by hand. Shapes that are cut lose area or length, while a mask that lets half the
 * light through changes the thread's colour instead. Where cutting takes too much work or a mask
 * can't be read, the tests check what is sewn in its place and that the design's differences
 * mention it.
 */
#include <gtest/gtest.h>

#include "base/budget.h"
#include "document/reading/objects.h"
#include "document/writing/write_back.h"
#include "geom/box.h"
#include "geom/polygons/shapes.h"
#include "geom/polyline.h"
#include "geom/ring.h"

namespace purnel {
namespace {

// Spans 10 to 50 both ways, so uncut it has 1600 square mm.
std::string square(const std::string& attributes = "") {
  return "<rect id='leaf' x='10' y='10' width='40' height='40' " + attributes + "/>";
}

// 99 mm for 99 steps of the viewBox: one unit in the content is one mm.
Document drawing(const std::string& content) {
  return document_from_svg("<svg width='99mm' height='99mm' viewBox='0 0 99 99'>" + content + "</svg>", "a");
}

/// In square mm, of all areas together.
double sewn_area(const Document& document) {
  // Each object is measured by itself, so where two overlap the ground counts twice. Normalizing
  // by the fill rule first keeps holes out of the sum. Outlines are in 0.1 mm, hence 100 square
  // units to one square mm.
  double area = 0;
  for (const DesignObject& object : document.objects)
    area += shape_area(normalize_shape(object.outline.rings, object.outline.fill_rule)) / 100;
  return area;
}

/// In mm, of the lines that the only object is made of.
std::vector<double> line_lengths(const Document& document) {
  std::vector<double> lengths;
  for (const LinePath& line : document.objects.at(0).outline.lines) {
    Polyline points = line.points;
    // A closed line doesn't repeat its first point; without this the square would measure 120 mm
    // instead of 160.
    if (line.closed) points.push_back(points.front());
    lengths.push_back(polyline_length(points) / 10);
  }
  return lengths;
}

// The clip path's id is always c, so content that needs a second one has to call it otherwise,
// such as d.
std::string clipped(const std::string& clip, const std::string& attributes = "",
                    const std::string& content = square()) {
  return "<clipPath id='c' " + attributes + ">" + clip + "</clipPath><g clip-path='url(#c)'>" + content +
         "</g>";
}

// A clip path goes by the geometry of its shapes, so this one opens the whole page although
// nothing of it is painted.
const std::string page = "<rect width='99' height='99' fill='none'/>";
const std::string disc = "<circle cx='30' cy='30' r='20'/>";
// 3.1416 * 20 * 20. The disc touches the sides of the square from within, so all of it shows.
constexpr double disc_area = 1256.6;

TEST(Clipping, CutsAreasToClipPaths) {
  // Outer edge and hole run the same way round, so the hole of 9 * 9 = 81 is there by the even-odd
  // rule but filled by the nonzero one.
  const std::string holed = "<path d='M0 0H99V99H0ZM20 20h9v9h-9Z'/>";
  const std::string left = "<rect width='30' height='99'/>";
  // Boxes for objectBoundingBox are those of the uncut content: where d leaves x from 10 to 20,
  // half the box still ends at 30, so 10 * 40 = 400 stay. Going by the cut rest would leave 200.
  // The clip path that starts at 10.3 would take off 12, yet such a sliver isn't cut. A clip path
  // without shapes hides everything, while one that doesn't exist hides nothing. Hand-placed
  // stitches keep their shape whole.
  const std::pair<std::string, double> cases[] = {
      {clipped(disc), disc_area},
      {clipped(disc, "", "<g id='satin'>" + square() + "</g>"), disc_area},
      {clipped(""), 0},
      {clipped(holed, "clip-rule='evenodd'"), 1600 - 81},
      {clipped(page, "transform='translate(20)'"), 1200},
      {clipped("<rect width='.5' height='1'/>", "clipPathUnits='objectBoundingBox'"), 800},
      {clipped("<path d='M0 0H99V30H0Z'/>", "", "<g clip-path='url(#d)'>" + square() + "</g>") +
           "<clipPath id='d' clipPathUnits='objectBoundingBox'><rect width='.5' height='1'/></clipPath>",
       400},
      {clipped("<rect width='.5' height='1'/>", "clipPathUnits='objectBoundingBox'",
               "<g clip-path='url(#d)'>" + square() + "</g>") +
           "<clipPath id='d'><rect width='20' height='99'/></clipPath>",
       400},
      {clipped(disc) + square(), disc_area + 1600},
      {clipped(left, "", "<text x='60' y='30'>a</text>"), 0},
      {"<style>rect{clip-path:url('#c')}</style><clipPath id='c'>" + disc + "</clipPath>" + square(),
       disc_area},
      {clipped(page), 1600},
      {clipped(holed), 1600},
      {clipped(disc, "", disc), disc_area},
      {clipped("<use href='#leaf'/>"), 1600},
      {clipped("<rect x='-1e6' y='-1e6' width='2e6' height='2e6'/>"), 1600},
      {clipped(left + "<rect x='30' width='30' height='99'/>"), 1600},
      {clipped("<rect x='10.3' width='99' height='99'/>"), 1600},
      {square("clip-path='url(#gone)'"), 1600},
      {clipped(left, "", square("data-purnel-stitches='0,0 9,0'")), 1600}};
  for (const auto& [content, area] : cases) {
    Document document = drawing(content);
    EXPECT_NEAR(sewn_area(document), area, 3) << content;
    EXPECT_EQ(document.differences, std::vector<std::string>{}) << content;
    // Bringing the source up to date must neither cut the shapes a second time nor undo the cut.
    sync_source(document);
    EXPECT_NEAR(sewn_area(document), area, 3) << content;
  }
}

TEST(Clipping, CutsAreasToMasks) {
  // Where the mask is white the square shows, and where it is black the square is gone.
  auto masked = [](const std::string& ground, const std::string& on_it = "",
                   const std::string& attributes = "") {
    return "<mask id='m' " + attributes + "><rect width='99' height='99' fill='" + ground + "'/>" + on_it +
           "</mask>" + square("mask='url(#m)'");
  };
  auto filtered = [](const std::string& steps, const std::string& content,
                     const std::string& attributes = "") {
    return "<filter id='f'>" + steps + "</filter><mask id='m' " + attributes + "><g style='filter:url(#f)'>" +
           content + "</g></mask>" + square("mask='url(#m)'");
  };
  // Each colour becomes 1 minus itself and alpha stays, so a black path opens the mask and a white
  // one closes it.
  const std::string invert = "<feColorMatrix values='-1 0 0 0 1  0 -1 0 0 1  0 0 -1 0 1  0 0 0 1 0'/>";
  // Sets all colours to 1 and keeps alpha, which turns the black spot into a white one on nothing.
  // The numbers are parted by a line break and by single spaces on purpose.
  const std::string whiten = "<feColorMatrix values='0 0 0 0 1 0 0 0 0 1\n0 0 0 0 1 0 0 0 1 0'/>";
  const std::string flood = "<feFlood style='flood-color:rgb(100%,100%,100%);flood-opacity:1' result='a'/>";
  // No row takes anything from the input, so the result is solid white whatever the background
  // holds.
  const std::string background =
      "<feColorMatrix in='BackgroundImage' result='a' values='0 0 0 0 1 0 0 0 0 1 0 0 0 0 1 0 0 0 0 1'/>";
  // Puts the mask's own content over the step named a, so a black spot stays visible on white
  // ground.
  const std::string lay = "<feBlend in='SourceGraphic' in2='a'/>";
  const std::string spot = "<circle cx='30' cy='30' r='10'/>";
  // Taken at its word, this region is 1 by 1 at the page's corner and would hide the whole square;
  // the cases below expect it to hide nothing.
  const std::string inkscapes = "maskUnits='userSpaceOnUse' x='0' y='0' width='1' height='1'";
  // The spot has 314 square mm, and the stroke 3 wide takes 3 * 40 = 120. By alpha, solid black
  // opens the mask just as white does. A ground of #333 lets so little through that it counts as
  // closed. The circle with r 5 doesn't reach the square's corner, 14 from the origin, and the one
  // with r 80 covers even its far corner, at 70.7.
  const std::pair<std::string, double> cases[] = {
      {filtered(invert, "<path d='M0 0H99V99H0Z'/>"), 1600},
      {filtered(invert, "<path fill='white' d='M0 0H99V99H0Z'/>"), 0},
      {filtered(whiten, spot), 314},
      {filtered(flood + lay, spot), 1600 - 314},
      {filtered(background + lay, spot), 1600 - 314},
      {filtered("<feComposite operator='lighter'/>", "<path fill='white' d='M0 0H99V99H0Z'/>"), 1600},
      {filtered("<feComposite operator='unknown'/>", "<path fill='white' d='M0 0H99V99H0Z'/>"), 1600},
      {masked("black"), 0},
      {masked("white", spot), 1600 - 314},
      {masked("white", "<path d='M0 30H99' stroke='black' stroke-width='3'/>"), 1600 - 120},
      {masked("white"), 1600},
      {masked("black", "", "style='mask-type:alpha'"), 1600},
      {filtered("<feFlood flood-color='#333' result='a'/>" + lay,
                "<circle cx='30' cy='30' r='10' fill='white'/>"),
       314},
      {masked("white", "<circle r='5'/>"), 1600},
      {masked("black", "<circle r='80' fill='white'/>"), 1600},
      {masked("white", "", "maskUnits='userSpaceOnUse' x='0' width='20'"), 400},
      {masked("white", "", inkscapes), 1600},
      {filtered(flood + lay, spot, inkscapes), 1600 - 314},
      {masked("white", "", "x='0' width='.5'"), 800}};
  for (const auto& [content, area] : cases) EXPECT_NEAR(sewn_area(drawing(content)), area, 3) << content;
}

TEST(Clipping, CutsToWhatCutsAMask) {
  auto mask = [](const std::string& id, const std::string& content) {
    return "<mask id='" + id + "'>" + content + "</mask>";
  };
  const std::string through_m = square("mask='url(#m)'");
  auto white = [](const std::string& attributes) { return square("fill='white' " + attributes); };
  // 16 × 16 pixels, white around 8 × 8 black ones.
  const std::string picture =
      "<image x='10' y='10' width='40' height='40' "
      "href='data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAABAAAAAQAQAAAAA3iMLMAAAAE0lE"
      "QVR42mP4/58Bjj7wY0dIagBBkhfpC56fmAAAAABJRU5ErkJggg=='/>";
  // A pixel is 40 / 16 = 2.5 mm wide, so the black part is 20 by 20 mm and 1600 - 400 remain. In
  // the last case the mask refers to itself, twice; those references must come to an end and are
  // as good as absent.
  const std::pair<std::string, double> cases[] = {
      {mask("m", picture) + through_m, 1200},
      {mask("m", white("mask='url(#a)'")) + mask("a", picture) + through_m, 1200},
      {mask("m", "<g clip-path='url(#c)'>" + white("") + "</g>") + "<clipPath id='c'>" + disc +
           "</clipPath>" + through_m,
       disc_area},
      {"<clipPath id='c'>" + square("clip-path='url(#d)'") + "</clipPath><clipPath id='d'>" + disc +
           "</clipPath>" + square("clip-path='url(#c)'"),
       disc_area},
      {mask("m", white("mask='url(#m)'") + white("mask='url(#m)'")) + through_m, 1600}};
  for (const auto& [content, area] : cases) EXPECT_NEAR(sewn_area(drawing(content)), area, 5) << content;
}

/// A square behind a mask that is a picture, twice as wide as it is high and white in its right half.
std::string behind_a_picture(const std::string& attributes) {
  // The attributes have to give the picture's place and size, for nothing else here does.
  return "<mask id='m'><image " + attributes +
         " href='data:image/png;base64,"
         "iVBORw0KGgoAAAANSUhEUgAAAgAAAAEAAQAAAADt6/"
         "PKAAAAVUlEQVR42u3MMQEAAAwCIPuX3iJ4+EIAkuKKCAQCgUAgEAgEAoFA"
         "IBAIBAKBQCAQCAQCgUAgEAgEAoFAIBAIBAKBQCAQCAQCgUAgEAgEAoFAIBBswQPZsuHSiBhGhgAAAABJRU5ErkJggg=='/></"
         "mask>" +
         square("mask='url(#m)'");
}

TEST(Clipping, KeepsTheProportionsOfAPictureInAMask) {
  const std::string in_square = "x='10' y='10' width='40' height='40' ";
  const std::string in_tall_box = "x='10' y='10' width='40' height='80' ";
  const std::string in_wide_box = "x='10' y='10' width='160' height='40' ";
  // In the square box the picture is 40 by 20, and its white half is 20 by 20 = 400. To fill that
  // box it grows to 80 by 40: the left end shows black, the right end white, the middle half of
  // each. In the tall box it sits at y 10, 40 or 70, of which the square, ending at 50, meets 20,
  // 10 or 0 mm. In the wide box it is 80 wide, and after the shift its white half starts at 10 or
  // at 50.
  const std::pair<std::string, double> cases[] = {
      {in_square, 400},
      {in_square + "preserveAspectRatio='none'", 800},
      {in_square + "preserveAspectRatio='xMinYMid slice'", 0},
      {in_square + "preserveAspectRatio='xMidYMid slice'", 800},
      {in_square + "preserveAspectRatio='xMaxYMid slice'", 1600},
      {in_tall_box + "preserveAspectRatio='xMidYMin'", 400},
      {in_tall_box + "preserveAspectRatio='xMidYMid meet'", 200},
      {in_tall_box + "preserveAspectRatio='xMidYMax'", 0},
      {in_wide_box + "transform='translate(-40)' preserveAspectRatio='xMinYMid'", 1600},
      {in_wide_box + "transform='translate(-40)'", 0}};
  for (const auto& [attributes, area] : cases)
    EXPECT_NEAR(sewn_area(drawing(behind_a_picture(attributes))), area, 3) << attributes;
}

TEST(Clipping, ReadsAPictureOnceForAllThatItMasks) {
  std::string content = behind_a_picture("width='80' height='60' preserveAspectRatio='none'");
  for (int i = 1; i < 50; ++i)
    content += "<rect width='80' height='1' y='" + std::to_string(i) + "' mask='url(#m)'/>";
  // The budget isn't passed to any call; it has to be alive while the drawing is read. It must do
  // for all fifty shapes behind the one picture.
  Budget budget(40e6, "too much");
  Document document = drawing(content);
  EXPECT_EQ(document.differences, std::vector<std::string>{});
  // White begins at x = 40: the square has 10 by 40 mm there and each of the 49 strips 40 by 1.
  EXPECT_NEAR(sewn_area(document), 10 * 40 + 49 * 40, 3);
}

TEST(Clipping, GoesOnAfterAPathThatIsTooDeep) {
  // Each group draws the one before it, so g599 nests 600 deep.
  std::string chain = "<g id='g0'><path d='M0 0H9V9Z'/></g>";
  for (int i = 1; i < 600; ++i)
    chain += "<g id='g" + std::to_string(i) + "'><use href='#g" + std::to_string(i - 1) + "'/></g>";
  Document document = drawing("<defs>" + chain + "</defs><clipPath id='d'>" + disc + "</clipPath>" +
                              square("clip-path='url(#d)'") + clipped("<use href='#g599'/>"));
  // The clip path that is too deep is dropped and its square stays whole, while the other square
  // is still cut to the disc.
  EXPECT_NEAR(sewn_area(document), 1600 + disc_area, 3);
  EXPECT_EQ(document.differences.size(), 1u);
}

TEST(Clipping, ShowsAsMuchAsAMaskLetsThroughOnAverage) {
  auto masked = [](const std::string& content) {
    return "<mask id='m'>" + content + "</mask>" + square("mask='url(#m)'");
  };
  auto picture = [](const std::string& data) {
    return "<image x='10' y='10' width='40' height='40' preserveAspectRatio='none' "
           "href='data:image/png;base64," +
           data + "'/>";
  };
  const std::string black_and_white =
      "iVBORw0KGgoAAAANSUhEUgAAAAIAAAABCAAAAADRSSBWAAAAC0lEQVR42mNg+A8AAQIBANEay48AAAAASUVORK5CYII=";
  // A tile is a tenth of the square's 40 mm, so 4 wide, and white for 2 of them.
  const std::string stripes =
      "<pattern id='f' width='.1' height='1'><rect width='2' height='99' fill='white'/></pattern>";
  // The second stop names no colour and is black, so the average is about half.
  const std::string fading =
      "<linearGradient id='f'><stop stop-color='#fff'/><stop offset='1'/></linearGradient>";
  for (const std::string& content :
       {picture(black_and_white), stripes + square("fill='url(#f)'"), fading + square("fill='url(#f)'"),
        "<g opacity='.5'>" + square("fill='white'") + "</g>",
        "<filter id='f'><feColorMatrix values='0 0 0 0 1 0 0 0 0 1 0 0 0 0 1 0 0 0 1 0'/></filter>" +
            square("fill-opacity='.5' filter='url(#f)'")}) {
    Document document = drawing(masked(content));
    ASSERT_EQ(document.objects.size(), 1u) << content;
    // Half of black thread on white cloth is 255 / 2, about 128. The shape itself isn't cut.
    EXPECT_NEAR(document.objects[0].thread_rgb.r, 128, 4) << content;
    EXPECT_NEAR(sewn_area(document), 1600, 1) << content;
  }

  const std::string unreadable = masked(picture("AAAA"));
  Document alone = drawing(unreadable);
  EXPECT_EQ(alone.objects.at(0).thread_rgb, Rgb{});
  ASSERT_EQ(alone.differences.size(), 1u);
  EXPECT_TRUE(alone.differences[0].starts_with(
      "Shapes that a clip path or a mask would cut (such as \"leaf\") are sewn whole"));
  // With something beneath it, the square isn't sewn whole, as that would hide the circle; it is
  // left out instead.
  Document on_others = drawing("<circle cx='30' cy='30' r='5' fill='red'/>" + unreadable);
  ASSERT_EQ(on_others.objects.size(), 1u);
  EXPECT_EQ(on_others.objects[0].thread_rgb, (Rgb{255, 0, 0}));
  ASSERT_EQ(on_others.differences.size(), 1u);
  EXPECT_TRUE(
      on_others.differences[0].starts_with("Shapes under a mask that can't be read (such as \"leaf\")"));
}

TEST(Clipping, EndsLinesAtTheOpening) {
  const std::string line = "fill='none' stroke='red' stroke-width='.5'";
  const std::string left = "<rect width='30' height='99'/>";
  // The opening ends at x = 30. A line from 20 to 50 keeps 10 mm; one that returns to 10 comes in
  // again and gives a second stretch of 20. Of the square, 20 + 40 + 20 = 80 remain in one piece.
  // A dot has length 0 but is still a line, as long as it lies inside.
  const std::pair<std::string, std::vector<double>> cases[] = {
      {clipped(left, "", "<path d='M20 10H50' " + line + "/>"), {10}},
      {clipped(left, "", "<path d='M20 10H50V20H10' " + line + "/>"), {10, 20}},
      // The stretch goes on over the point where the line is closed.
      {clipped(left, "", square(line)), {80}},
      {clipped(left, "", "<path d='M20 10H29M35 10H50' " + line + "/>"), {9}},
      {clipped(left, "", "<path d='M20 10h0M40 10h0' stroke-linecap='round' stroke='red' stroke-width='3'/>"),
       {0}},
      // Half the width of such a line shows.
      {clipped(disc, "", "<circle cx='30' cy='30' r='20' " + line + "/>"), {125.6}}};
  for (const auto& [content, lengths] : cases) {
    std::vector<double> found = line_lengths(drawing(content));
    ASSERT_EQ(found.size(), lengths.size()) << content;
    for (std::size_t i = 0; i < lengths.size(); ++i) EXPECT_NEAR(found[i], lengths[i], 0.25) << content;
  }
  // At x = 31 and .5 wide, the line reaches no further than 30.75, so no object is left.
  EXPECT_TRUE(drawing(clipped(left, "", "<path d='M31 10V50' " + line + "/>")).objects.empty());

  // A round end doesn't reach over the edge, even where satin is as wide as somebody said.
  const std::string round =
      "<path id='w=8' d='M10 20H29.5' stroke='red' stroke-width='8' stroke-linecap='round'/>";
  // The line stops at 29.5, inside the opening, but a round end 8 wide would reach 4 mm further,
  // to 33.5.
  EXPECT_EQ(drawing(clipped(left, "", round)).objects.at(0).outline.lines.at(0).marks.end, LineCap::Butt);
}

TEST(Clipping, ABroadLineIsOnlyWhereItShows) {
  // The stroke spans y from 24 to 36 and starts at x = 40, so the opening leaves 10 by 6 mm of it,
  // which is 100 by 60 in units. The blue shape ends at y = 29, above the opening: it lies on the
  // stroke as drawn, but not on what shows.
  const Document document = drawing(clipped("<rect x='20' y='30' width='30' height='60'/>", "",
                                            "<path d='M40 30H99' stroke='red' stroke-width='12'/>") +
                                    "<path d='M41 25H49V29H41Z' fill='blue' opacity='.5'/>");
  ASSERT_EQ(document.objects.size(), 2u);
  const Box box = extent_of({document.objects[0]}).value();
  EXPECT_NEAR(box_size(box).x, 100, 3);
  EXPECT_NEAR(box_size(box).y, 60, 3);
  EXPECT_EQ(document.objects[1].thread_rgb, (Rgb{128, 128, 255})) << "as on bare cloth";
}

TEST(Clipping, BroadLinesThatTouchDontOverlapWhereTheyAreCut) {
  // The stripes cover 22 to 26 and 26 to 30, so they share just an edge.
  const Document stripes = drawing(clipped(disc, "",
                                           "<path d='M0 24H99' stroke='red' stroke-width='4'/>"
                                           "<path d='M0 28H99' stroke='blue' stroke-width='4'/>"));
  ASSERT_EQ(stripes.objects.size(), 2u);
  const Shape &above = stripes.objects[0].outline.clipped, &below = stripes.objects[1].outline.clipped;
  // Without this, two stripes that were lost altogether would pass the next check.
  ASSERT_FALSE(above.empty() || below.empty());
  // Shrinking by 0.5 removes anything up to 1 unit wide, so an overlap of 0.1 mm or less is let
  // pass.
  EXPECT_TRUE(offset_normalized(intersect_shapes(above, FillRule::NonZero, below), -0.5).empty());
}

TEST(Clipping, CutsTwentyBroadWaves) {
  std::string waves;
  for (int i = 0; i < 20; ++i) {
    waves += "<path fill='none' stroke='red' stroke-width='2' d='M0 " + std::to_string(5 * i);
    for (int bend = 0; bend < 10; ++bend) waves += "q2.5-3 5 0t5 0";
    waves += "'/>";
  }
  // Twenty curved strokes are a fair amount of work, and yet none may be reported as left whole.
  EXPECT_EQ(drawing(clipped(disc, "", waves)).differences, std::vector<std::string>{});
}

TEST(Clipping, LeavesLinesWholeThatTakeTooMuch) {
  std::string zigzag;
  // Adds 4000 strokes that cross nothing of the clip path's edge at y = 60 by much more than they
  // have to: each runs 40 mm down or up, from y = 40 to 80.
  for (int i = 0; i < 2000; ++i) zigzag += "l.01 40 .01-40";
  Budget budget(350e3, "too much");
  Document document =
      drawing(clipped("<rect width='99' height='60'/>", "",
                      "<path d='M5 5H35M5 50V70M40 40" + zigzag + "' fill='none' stroke='red'/>"));
  std::vector<double> lengths = line_lengths(document);
  ASSERT_EQ(lengths.size(), 3u);
  EXPECT_NEAR(lengths[0], 30, 0.1);
  // The cut at y = 60 would leave 10 mm of this line. It stays 20, because the path is left whole
  // with all its lines, not just the zigzag.
  EXPECT_NEAR(lengths[1], 20, 0.1);
  EXPECT_EQ(document.differences.size(), 1u);
}

TEST(Clipping, LeavesPatternsAloneThatTakeTooMuch) {
  std::string layers;
  // The layers lie exactly on each other, so they add work without changing how the pattern looks.
  for (int i = 0; i < 50; ++i) layers += "<path d='M0 0H10V10H0Z' fill='red'/>";
  const std::string pattern =
      "<pattern id='p' patternUnits='userSpaceOnUse' width='10' height='10'>" + layers + "</pattern>";
  Budget budget(500e3, "too much");
  Document document = drawing(pattern + "<mask id='m'>" + square("fill='url(#p)'") + "</mask>" +
                              square("mask='url(#m)'") + "<circle cx='80' cy='80' r='9' fill='url(#p)'/>");
  ASSERT_EQ(document.objects.size(), 2u);
  // The circle is filled with the same pattern and must still get its colour after the mask has
  // been given up.
  EXPECT_EQ(document.objects[1].thread_rgb, (Rgb{255, 0, 0}));
}

TEST(Clipping, LeavesALetteringWhereItIs) {
  const std::string lettering =
      "<text x='30' y='40' id='type=font=Liberation%20Sans%3Bsize=10_txt=HH'>HH</text>";
  Document whole = drawing(lettering);
  Document cut = drawing(clipped("<rect width='40' height='99'/>", "", lettering));
  // Cutting the letters at x = 40 would change their rings and could move the middle; both have to
  // match the uncut drawing exactly.
  EXPECT_EQ(cut.center, whole.center);
  EXPECT_EQ(cut.objects.at(0).outline.rings, whole.objects.at(0).outline.rings);
}

TEST(Clipping, LeavesTheSettingsOfAShapeAsTheyAre) {
  const std::string id = "leaf_contour_a=5_stroke.a=7";
  // The stroke reaches 3 mm over the edge at 50, to 53, while the opening begins at 51. So the
  // fill is gone, a strip of the stroke is the one object left, and its angle is the stroke's 7,
  // not the 5 of the fill.
  Document document =
      drawing(clipped("<rect x='51' width='9' height='99'/>", "",
                      "<path id='" + id + "' d='M10 10H50V50H10Z' stroke='red' stroke-width='6'/>"));
  // The second time round looks at the design after sync_source, which must not drop the settings
  // of the hidden fill from the id.
  for (int times = 0; times < 2; ++times) {
    ASSERT_EQ(document.objects.size(), 1u);
    EXPECT_EQ(document.objects[0].id, id);
    EXPECT_EQ(document.objects[0].params.angle, 7);
    sync_source(document);
  }
}

}  // namespace
}  // namespace purnel
