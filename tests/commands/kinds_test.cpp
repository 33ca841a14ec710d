#include <gtest/gtest.h>

#include "commands/program.h"

namespace purnel {
namespace {

TEST(KindWords, SewWhatTheySay) {
  const std::pair<std::string, std::string> cases[] = {
      {"id='ripple' width='110' height='110'", "8.5 × 8.5 mm, 27 stitches, 1 colors, 0 trims"},
      {"id='cross' width='212' height='112'", "20.0 × 10.0 mm, 129 stitches"},
      {"id='meander' width='100' height='100'", "9.0 × 9.0 mm, 60 stitches"},
      {"id='applique' width='200' height='200'", " 3 colors"},
  };
  Program purnel;
  for (const auto& [rectangle, summary] : cases) {
    purnel.write(
        "patch.svg",
        "<svg xmlns='http://www.w3.org/2000/svg' width='100mm' height='100mm' viewBox='0 0 1000 1000'>"
        "<rect x='100' y='100' " +
            rectangle + "/></svg>");
    std::string said = purnel.run({"convert", "patch.svg", "-o", "patch.pes"}).errors;
    EXPECT_NE(said.find(summary), std::string::npos) << said;
  }
}

}  // namespace
}  // namespace purnel
