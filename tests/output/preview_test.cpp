#include "output/preview.h"

#include <gtest/gtest.h>
#include <png.h>

#include <limits>

namespace purnel {
namespace {

constexpr double nan = std::numeric_limits<double>::quiet_NaN();

StitchedDesign two_runs() {
  StitchedDesign design;
  design.blocks.push_back({{{{{0, 0}, {nan, 3}, {25, 20.04}}}}, {255, 0, 0}});
  design.blocks.push_back({{{{{-10, -0.01}}}}, {0, 0, 255}});
  return design;
}

TEST(Preview, DrawsRunsAndJumpsInMillimetres) {
  PreviewOptions options;
  options.hoop = HoopSize{20, 10};
  EXPECT_EQ(
      preview_svg(two_runs(), options),
      R"(<svg xmlns="http://www.w3.org/2000/svg" width="26.0mm" height="16.0mm" viewBox="-13.0 -8.0 26.0 16.0">)"
      R"(<rect x="-13.0" y="-8.0" width="26.0" height="16.0" fill="#f4f1ea"/>)"
      R"(<rect x="-10.0" y="-5.0" width="20.0" height="10.0" rx="4" fill="none" stroke="#9a9488" )"
      R"(stroke-width="0.3" stroke-dasharray="2 1"/>)"
      R"(<polyline fill="none" stroke-linejoin="round" stroke-linecap="round" stroke-width="0.32" )"
      R"(stroke="#ff0000" points="0.00,0.00 2.50,2.00 "/>)"
      R"(<line x1="2.50" y1="2.00" x2="-1.00" y2="-0.00" stroke="#888" stroke-width="0.08" )"
      R"(stroke-dasharray="0.4 0.4"/>)"
      R"(<polyline fill="none" stroke-linejoin="round" stroke-linecap="round" stroke-width="0.32" )"
      R"(stroke="#0000ff" points="-1.00,-0.00 "/></svg>)"
      "\n");
}

TEST(Preview, FrameHoldsTheDesignOrTheViewAskedFor) {
  auto frame = [](const StitchedDesign& design, const PreviewOptions& options) {
    std::string svg = preview_svg(design, options);
    std::size_t start = svg.find("viewBox=\"") + 9;
    return svg.substr(start, svg.find('"', start) - start);
  };
  PreviewOptions options;
  EXPECT_EQ(frame({}, options), "-3.0 -3.0 6.0 6.0");
  EXPECT_EQ(frame(two_runs(), options), "-4.0 -3.0 9.5 8.0");
  options.view = Box{{-50, -40}, {100, 20}};
  EXPECT_EQ(frame(two_runs(), options), "-5.0 -4.0 15.0 6.0");
  options.view = Box{{10, 0}, {0, 0}};
  EXPECT_EQ(frame(two_runs(), options), "-4.0 -3.0 9.5 8.0");
}

struct Picture {
  std::size_t width = 0, height = 0;
  std::vector<std::uint32_t> pixels;  // "rrggbbaa"

  explicit Picture(const Bytes& file) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    EXPECT_TRUE(png_image_begin_read_from_memory(&image, file.data(), file.size()));
    EXPECT_EQ(image.format, static_cast<png_uint_32>(PNG_FORMAT_RGBA));
    Bytes rows(PNG_IMAGE_SIZE(image));
    png_image_finish_read(&image, nullptr, rows.data(), 0, nullptr);
    width = image.width;
    height = image.height;
    ByteReader reader(rows);
    while (!reader.at_end()) pixels.push_back(reader.u32_be());
  }
  std::uint32_t at(std::size_t x, std::size_t y) const { return pixels.at(y * width + x); }
};

TEST(Preview, PictureShowsTheSameInPixels) {
  StitchedDesign design;
  design.blocks.push_back({{{{{-50, 0}, {50, 0}}}}, {255, 0, 0}});
  PreviewOptions options;
  options.view = Box{{-100, -50}, {100, 50}};
  options.stroke_width = 2;
  Picture picture(preview_png(design, options, 200));  // 10 pixels a mm
  ASSERT_EQ(picture.width, 200U);
  ASSERT_EQ(picture.height, 100U);
  EXPECT_EQ(picture.at(100, 50), 0xff0000ffU);
  EXPECT_EQ(picture.at(100, 61), 0xf4f1eaffU);
  EXPECT_EQ(picture.at(42, 50), 0xff0000ffU);  // the round end
  EXPECT_EQ(picture.at(38, 50), 0xf4f1eaffU);

  // A third of a pixel row below the picture's last line is see-through, in the background's own colour.
  options.view = Box{{0, 0}, {300, 100}};
  Picture partial(preview_png({}, options, 100));
  ASSERT_EQ(partial.height, 34U);
  EXPECT_NEAR(partial.at(50, 33) & 0xff, 85, 2);
  EXPECT_NEAR(partial.at(50, 33) >> 24, 0xf4, 2);
}

TEST(Preview, PictureKeepsToItsLargestSize) {
  PreviewOptions options;
  options.view = Box{{0, 0}, {100, 1000}};
  Picture tall(preview_png({}, options, 1200));
  EXPECT_EQ(tall.height, 4096U);
  EXPECT_EQ(tall.width, 410U);
  options.view = Box{{0, 0}, {100, 100}};
  EXPECT_EQ(Picture(preview_png({}, options, 10)).width, 64U);
}

}  // namespace
}  // namespace purnel
