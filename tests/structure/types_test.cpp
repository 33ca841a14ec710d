#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <regex>
#include <string>

namespace {

/// All share one namespace: of two with one name the linker takes one for the other, in silence.
TEST(Types, HaveNamesOfTheirOwn) {
  const std::regex definition("(class|struct) (\\w+)[^;]*\\{.*");
  std::map<std::string, std::filesystem::path> defined;
  for (const auto& entry : std::filesystem::recursive_directory_iterator(PURNEL_SOURCE_DIR "/src")) {
    if (entry.path().extension() != ".h") continue;
    std::ifstream text(entry.path());
    for (std::string line; std::getline(text, line);) {
      std::smatch match;
      if (!std::regex_match(line, match, definition)) continue;
      const auto [first, is_new] = defined.emplace(match[2], entry.path());
      EXPECT_TRUE(is_new) << match[2] << " stands in " << first->second << " and " << entry.path();
    }
  }
  EXPECT_FALSE(defined.empty());
}

}  // namespace
