#include "import/stitch_svg.h"

#include <gtest/gtest.h>

namespace purnel {
namespace {

MachineDesign two_blocks() {
  MachineDesign design;
  design.from_machine_file = true;
  design.blocks.push_back({{{{{-3, 20}, {0, 20}}}, {{{4, -25}, {-1, 0}}, true}},
                           MachineThread{"Isa;cord",
                                         "1\x01"
                                         "2",
                                         "\"R\" & B"},
                           true,
                           {255, 0, 0}});
  design.blocks.push_back({{{{{4, 5}, {1, -2}}}}, std::nullopt, false, {0x1e, 0x1e, 0x1e}});
  return design;
}

TEST(StitchSvg, EveryRunIsAPathThatIsSewnAsItStands) {
  // The extent of 7 has its middle at 0.5, which counts as 1.
  const std::string thread = R"( data-purnel-thread="#ff0000;Isa,cord;12;&quot;R&quot; &amp; B")";
  EXPECT_EQ(
      stitches_to_svg(two_blocks()),
      R"(<svg xmlns="http://www.w3.org/2000/svg" width="1.00mm" height="4.50mm" viewBox="-0.40 -2.20 1.00 4.50">
  <g id="color_1">
    <path id="stitches_1_1_manual_keep=1" d="M-0.4,2.3 L-0.1,2.3" fill="none" stroke="#ff0000" stroke-width="0.4")" +
          thread + R"(/>
    <path id="stitches_1_2_manual_keep=1" d="M0.3,-2.2 L-0.2,0.3" fill="none" stroke="#ff0000" stroke-width="0.4")" +
          thread + R"(/>
  </g>
  <g id="color_2">
    <path id="stitches_2_1_manual_keep=1_stop" d="M0.3,0.8 L0.0,0.1" fill="none" stroke="#1e1e1e" stroke-width="0.4" data-purnel-thread="none"/>
  </g>
</svg>
)");
}

TEST(StitchSvg, ASingleRunNeedsNoColourGroup) {
  MachineDesign design;
  design.blocks.push_back({{{{{0, 0}, {2.5, 100}}}}, std::nullopt, true, {0, 0, 255}});
  EXPECT_EQ(
      stitches_to_svg(design, "R&D's"),
      R"(<svg xmlns="http://www.w3.org/2000/svg" width="1.00mm" height="10.00mm" viewBox="-0.10 -5.00 1.00 10.00">
  <g id="R&amp;D's">
    <path id="manual" d="M-0.1,-5.0 L0.1,5.0" fill="none" stroke="#0000ff" stroke-width="0.4"/>
  </g>
</svg>
)");
  EXPECT_NE(stitches_to_svg(design).find("stitches_1_1_manual"), std::string::npos);
  EXPECT_NE(stitches_to_svg({}).find(R"(width="1.00mm" height="1.00mm" viewBox="0.00 0.00 1.00 1.00")"),
            std::string::npos);
}

}  // namespace
}  // namespace purnel
