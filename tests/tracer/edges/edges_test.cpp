/*
 * Checks, on a few hand-drawn rows of labels, which pixels at an edge count as mixtures and which
 * colour they end up with. A sketch gives a picture together with its quantised labels. Where
 * relabelling is tested, pixels are repainted in the picture alone, so that colour and label
 * disagree. The relabelling then changes the labels in place, and colour_of reads the outcome.
 */
#include <gtest/gtest.h>

#include "tracer/edges/alpha_fringe.h"
#include "tracer/edges/blends.h"
#include "tracer/edges/core_mask.h"
#include "tracer/label_sketch.h"

namespace purnel {
namespace {

using namespace inks;

TEST(CoreMask, LeavesOutMixesOfClearlyDifferentSides) {
  struct Case {
    Rgb left, middle, right;
    bool is_core;
  };
  // The last two cases differ by one step in the right side's blue, 120 or 121, which fixes how
  // far apart the sides must be before a pixel between them counts as a mix. Likewise 6 is still
  // near enough to black to be core, while 7 is not. Red is no mix of black and white, so it stays
  // core.
  const Case cases[] = {{black, {128, 128, 128}, white, false},
                        {black, black, white, true},
                        {black, {6, 6, 6}, grey, true},
                        {black, {7, 7, 7}, grey, false},
                        {black, red, white, true},
                        {grey, {100, 100, 110}, {100, 100, 120}, true},
                        {grey, {100, 100, 110}, {100, 100, 121}, false}};
  for (const auto& [left, middle, right, is_core] : cases) {
    const LabelSketch row({"012"}, {left, middle, right});
    EXPECT_EQ(core_mask(row.picture, {1, 1, 1}), (PixelMask{1, is_core, 1})) << hex_text(middle);
    // With the left pixel out of the mask the middle lacks a side to be mixed from, so it stays
    // core in all cases.
    EXPECT_EQ(core_mask(row.picture, {0, 1, 1}), (PixelMask{0, 1, 1}));
  }
}

TEST(AlphaFringe, GoesToItsAreaWhenItHasItsColour) {
  for (const bool darkened : {true, false}) {
    const Rgb rim = darkened ? Rgb{184, 16, 16} : Rgb{16, 16, 184};
    LabelSketch row({".0111"}, {rim, red});
    set_pixel(row.picture, 1, 0, rim, 200);
    EXPECT_EQ(solid_mask(row.picture, Seen::InColour), (PixelMask{0, !darkened, 1, 1, 1}));
    // The result marks the pixels that were moved. The darkened rim was the whole of its area, so
    // its palette entry goes too.
    EXPECT_EQ(relabel_alpha_fringe(row.quantised, row.picture, Seen::InColour),
              (PixelMask{0, darkened, 0, 0, 0}));
    EXPECT_EQ(row.colour_of(1), darkened ? red : rim);
    EXPECT_EQ(row.quantised.palette.size(), darkened ? 1 : 2);
  }
}

TEST(AlphaFringe, ReachesTwoStepsInwards) {
  LabelSketch rows({".00000", "000000"}, {red});
  fill_box(rows.picture, {1, 0, 6, 1}, {184, 16, 16}, 200);
  // Three pixels drop out: the one beside the transparent corner and two further in. The next two
  // have the same colour and alpha but remain solid.
  EXPECT_EQ(solid_mask(rows.picture, Seen::InColour), (PixelMask{0, 0, 0, 0, 1, 1, 1, 1, 1, 1, 1, 1}));
}

/// What becomes of the one pixel that is not core: that at `place`, labelled grey but of the given level.
Rgb relabelled(bool by_strips, const std::string& labels, std::size_t place, std::uint8_t level) {
  LabelSketch row({labels}, {black, white, grey});
  set_pixel(row.picture, place, 0, {level, level, level});
  PixelMask core(labels.size(), 1);
  core[place] = 0;
  if (by_strips) {
    relabel_blends_by_strips(row.quantised, row.picture, core, Seen::InColour);
  } else {
    relabel_blends_by_rows(row.quantised, row.picture, core);
  }
  return row.colour_of(place);
}

TEST(Blends, ByRowsGoToTheNearerSideUnlessTheirOwnColourIsNear) {
  // 127 and 128 lie on either side of 127.5, the middle between black and white.
  EXPECT_EQ(relabelled(false, "00211", 2, 127), black);
  EXPECT_EQ(relabelled(false, "00211", 2, 128), white);
  EXPECT_EQ(relabelled(false, "00212", 2, 128), grey);
  EXPECT_EQ(relabelled(false, "002..1", 2, 128), grey);
}

TEST(Blends, ByStripsLookEightPixelsFarAndPreferTheShortestWay) {
  // White is at place 9, eight pixels from place 1, and is reached across transparent ones; one
  // more puts it out of reach.
  EXPECT_EQ(relabelled(true, "02.......1", 1, 128), white);
  EXPECT_EQ(relabelled(true, "02........1", 1, 128), grey);
  // Grey is a candidate itself here, and the pixel lies between it and white.
  EXPECT_EQ(relabelled(true, "0211112", 1, 200), grey);
}

TEST(Blends, ByStripsSpareAPixelWithinFourOfItsOwnColour) {
  for (const std::string labels : {"021112", "0211112"}) {
    LabelSketch row({labels}, {black, white, red});
    // The label says red but the colour is grey, so black and white explain it better. The other
    // red is four pixels away in the first row and five in the second.
    set_pixel(row.picture, 1, 0, grey);
    PixelMask core(labels.size(), 1);
    core[1] = 0;
    relabel_blends_by_strips(row.quantised, row.picture, core, Seen::InColour);
    EXPECT_EQ(row.colour_of(1), labels.size() == 6 ? red : black);
  }
}

}  // namespace
}  // namespace purnel
