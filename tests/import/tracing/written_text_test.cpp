#include "import/tracing/written_text.h"

#include <gtest/gtest.h>

#include "import/tracing/items.h"
#include "import/tracing/pen_lines.h"

namespace purnel {
namespace {

TEST(WrittenText, IsSatinOrThinLinesAsAWhole) {
  std::vector items = word(4.5);
  draw_pen_lines(items, 1);
  ASSERT_EQ(items.size(), 6U);
  for (const TracedItem& item : items) EXPECT_TRUE(item.satin);

  items = word(3.5);
  draw_pen_lines(items, 1);
  ASSERT_EQ(items.size(), 1U);
  EXPECT_FALSE(items[0].is_region());
}

TEST(WrittenText, LinesOfTextAreToldApartByTheirStrokes) {
  std::vector items = word(3);
  auto add_below = [&](double pen) {
    for (TracedItem& item : word(pen)) {
      for (Ring& ring : item.rings)
        for (Point& point : ring) point.y += 70;
      items.push_back(region(item.rings, red));
    }
  };
  add_below(6);
  ASSERT_EQ(find_written_text(items).size(), 2U);
  EXPECT_EQ(find_written_text(items)[0].letters.size(), 6U);
  items.resize(6);
  add_below(3.2);
  EXPECT_EQ(find_written_text(items).size(), 1U);
}

TEST(WrittenText, IsNoPairOfBrowsAndNoRowOfButtons) {
  EXPECT_TRUE(
      find_written_text({region({rectangle(0, 0, 40, 6)}, red), region({rectangle(60, 0, 40, 6)}, red)})
          .empty());
  std::vector<TracedItem> buttons;
  for (int i = 0; i < 5; ++i) buttons.push_back(region({rectangle(20 * i, 0, 12, 12)}, red));
  EXPECT_TRUE(find_written_text(buttons).empty());
}

TEST(WrittenWords, AreLevel) {
  const std::vector<TracedItem> level = word(9);
  std::vector<TracedItem> upright;
  for (const TracedItem& letter : level) {
    Shape turned = letter.rings;
    for (Ring& ring : turned)
      for (Point& point : ring) point = {-point.y, point.x};
    upright.push_back(region(std::move(turned), red));
  }
  const std::vector<char> all(level.size(), true);
  EXPECT_EQ(find_written_words(level, all).size(), 1U);
  EXPECT_TRUE(find_written_words(upright, all).empty());
}

}  // namespace
}  // namespace purnel
