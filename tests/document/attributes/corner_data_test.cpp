#include "document/attributes/corner_data.h"

#include <gtest/gtest.h>

namespace purnel {
namespace {

TEST(CornerData, ReadsBackOrNotAtAll) {
  const std::string path = ";M0 0 L10 0 L10 10 Z M1 1 L2 2";
  const std::string turned = "1 2 3 4 5;0.707106781 0.707106781 -0.707106781 0.707106781";
  const std::pair<std::string, std::string> cases[] = {
      {turned + path, turned + path},       {" -3\tnan 2.0004\n0 1e1; 1 0 0 1" + path, "0 0 2 0 10;" + path},
      {"1 2 3 4;" + path, "none"},          {"1 2 3 4 5 6;" + path, "none"},
      {"1 2 x 4 5;" + path, "none"},        {"1 2 3 4 5" + path, "none"},
      {"1 2 3 4 5;1 0 0" + path, "none"},   {"1 2 3 4 5;1 0 0 inf" + path, "none"},
      {"1 2 3 4 5;1 2 2 4" + path, "none"}, {";;nothing", "none"}};
  for (const auto& [text, expected] : cases) {
    std::optional<CornerData> corners = parse_corner_data(text);
    EXPECT_EQ(corners ? corner_data_text(*corners) : "none", expected) << text;
  }
}

TEST(CornerData, RoundsInItsFrame) {
  CornerData corners = parse_corner_data("0 4 0;2 0 0 1;M0 0 L10 0 L10 10").value();
  EXPECT_EQ(bezier_path_to_svg_data(rounded_corner_path(corners).value()),
            "M0 0 L8 0 C9.105 0 10 1.791 10 4 L10 10");
}

}  // namespace
}  // namespace purnel
