#include "formats/thread_match.h"

#include <gtest/gtest.h>

#include <string>

namespace purnel {
namespace {

std::string names(std::span<const PaletteThread> palette, std::vector<std::uint32_t> colors) {
  std::vector<Rgb> blocks;
  for (std::uint32_t color : colors) blocks.push_back(rgb_from_number(color));
  std::string text;
  for (std::size_t thread : match_threads(blocks, palette))
    text.append(text.empty() ? "" : ", ").append(palette[thread].name);
  return text;
}

TEST(ThreadMatch, AThreadHasTheHueThatWasDrawn) {
  struct Case {
    std::uint32_t color;
    const char *brother, *janome;
  };
  for (auto [color, brother, janome] : {Case{0xff0000, "Red", "Red"},
                                        {0x0000ff, "Ultramarine", "Blue"},
                                        {0x355e3b, "Emerald Green", "Olive Green"},
                                        {0x722f37, "Amber Red", "Wine Red"},
                                        {0x20406a, "Ultramarine", "Blue"}}) {
    EXPECT_EQ(names(pec_thread_table(), {color}), brother);
    EXPECT_EQ(names(janome_thread_table(), {color}), janome);
  }
}

TEST(ThreadMatch, WhiteKeepsWhiteBesideAPaleGrey) {
  EXPECT_EQ(names(pec_thread_table(), {0xeeeeee, 0xffffff}), "Warm Gray, White");
}

TEST(ThreadMatch, TwoBluesAreToldApart) {
  EXPECT_EQ(names(janome_thread_table(), {0x1a73e8, 0xffffff, 0x174ea6}), "Sola Blue, White, Ocean Blue");
}

}  // namespace
}  // namespace purnel
