#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <map>
#include <set>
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

struct Include {
  std::filesystem::path file, included;
};

std::vector<Include> all_includes() {
  const std::filesystem::path src = std::filesystem::path(PURNEL_SOURCE_DIR) / "src";
  const std::string mark = "#include \"";
  std::vector<Include> includes;
  for (const auto& entry : std::filesystem::recursive_directory_iterator(src)) {
    if (entry.path().extension() != ".h" && entry.path().extension() != ".cpp") continue;
    std::filesystem::path file = std::filesystem::relative(entry.path(), src);
    if (file == "main.cpp") continue;
    std::ifstream text(entry.path());
    for (std::string line; std::getline(text, line);) {
      if (!line.starts_with(mark)) continue;
      includes.push_back({file, line.substr(mark.size(), line.find('"', mark.size()) - mark.size())});
    }
  }
  EXPECT_FALSE(includes.empty());
  return includes;
}

TEST(Includes, PointOnlyUpTheRoad) {
  for (const auto& [file, included] : all_includes()) {
    std::size_t here = place_of(*file.begin());
    EXPECT_LT(here, road.size()) << file << " stands in a folder that has no place on the road";
    EXPECT_LE(place_of(*included.begin()), here) << file << " includes " << included;
  }
}

TEST(Includes, NeverLeadInACircleFromRoomToRoom) {
  // Rooms are compared with those beside them, in the folder where the two paths part.
  std::map<std::string, std::set<std::string>> uses;
  for (const auto& [file, included] : all_includes()) {
    std::filesystem::path from = file.parent_path(), to = included.parent_path(), shared;
    auto a = from.begin(), b = to.begin();
    for (; a != from.end() && b != to.end() && *a == *b; ++a, ++b) shared /= *a;
    if (a != from.end() && b != to.end()) uses[shared / *a].insert(shared / *b);
  }
  // Take away the rooms that use none of those that are left: only circles, and ways into them, remain.
  auto is_left = [&](const std::string& room) { return uses.contains(room); };
  auto uses_none = [&](const auto& room) { return std::ranges::none_of(room.second, is_left); };
  while (std::erase_if(uses, uses_none) > 0) {
  }
  EXPECT_TRUE(uses.empty()) << ::testing::PrintToString(uses);
}

}  // namespace
