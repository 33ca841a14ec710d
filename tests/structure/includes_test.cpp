#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <string>
#include <vector>

namespace {

// The road of a design, as in CMakeLists.txt. A folder knows itself and the ones before it.
const std::vector<std::string> road = {"base",   "platform", "geom",   "params",   "formats", "image",
                                       "tracer", "fonts",    "svg",    "document", "stitch",  "design",
                                       "checks", "output",   "import", "delivery", "commands"};

std::size_t place_of(const std::string& folder) {
  return static_cast<std::size_t>(std::find(road.begin(), road.end(), folder) - road.begin());
}

TEST(Includes, PointOnlyUpTheRoad) {
  std::filesystem::path src = std::filesystem::path(PURNEL_SOURCE_DIR) / "src";
  std::size_t seen = 0;
  for (const auto& entry : std::filesystem::recursive_directory_iterator(src)) {
    if (entry.path().extension() != ".h" && entry.path().extension() != ".cpp") continue;
    std::filesystem::path file = std::filesystem::relative(entry.path(), src);
    if (file == "main.cpp") continue;
    std::size_t here = place_of(file.begin()->string());
    EXPECT_LT(here, road.size()) << file << " stands in a folder that has no place on the road";
    std::ifstream text(entry.path());
    const std::string mark = "#include \"";
    for (std::string line; std::getline(text, line);) {
      if (!line.starts_with(mark)) continue;
      std::string included = line.substr(mark.size(), line.find('"', mark.size()) - mark.size());
      std::size_t there = place_of(included.substr(0, included.find('/')));
      EXPECT_LE(there, here) << file << " includes " << included;
      ++seen;
    }
  }
  EXPECT_GT(seen, 0U);
}

}  // namespace
