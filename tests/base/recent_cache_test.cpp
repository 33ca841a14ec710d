#include "base/recent_cache.h"

#include <gtest/gtest.h>

#include <string>

namespace purnel {
namespace {

TEST(RecentCache, ForgetsWhatWasNotUsedForLongest) {
  RecentCache<char, int> cache(2);
  std::string made;
  for (char key : std::string("abacab")) cache.get(key, [&] { return made += key, 0; });
  EXPECT_EQ(made, "abcb");
}

TEST(RecentCache, IsOpenWhileAValueIsMadeAndTheFirstStoredWins) {
  RecentCache<char, int> cache(2);
  EXPECT_EQ(cache.get('a', [&] { return cache.get('a', [] { return 1; }) + 1; }), 1);
}

}  // namespace
}  // namespace purnel
