#include "output/worksheet.h"

#include <gtest/gtest.h>

#include "base/budget.h"
#include "base/encodings/base64.h"
#include "formats/brother/pec.h"
#include "image/load_image.h"
#include "output/machine_files.h"
#include "params/threads/thread_palettes.h"

namespace purnel {
namespace {

/// The text between two others, the first time they occur after `from`.
std::string between(const std::string& text, std::string_view start, std::string_view end,
                    std::size_t from = 0) {
  std::size_t begin = text.find(start, from);
  if (begin == std::string::npos) return "(not found)";
  begin += start.size();
  return text.substr(begin, text.find(end, begin) - begin);
}

std::string fact(const std::string& page, const std::string& name) {
  return between(page, "<dt>" + name + "</dt><dd>", "</dd>", page.find("class=\"page operator\""));
}

/// A row without its picture.
std::string row(const std::string& page, std::size_t number) {
  std::size_t start = 0;
  for (; number > 0; --number) start = page.find("<tr data-", start + 1);
  std::string text = "<tr " + between(page, "<tr ", "</tr>", start);
  std::size_t picture = text.find("src=\""), end = text.find('"', picture + 5);
  return text.erase(picture, end + 1 - picture);
}

StitchRun run_of(std::size_t points, bool trim_before = false) {
  StitchRun run{{}, trim_before};
  for (std::size_t i = 0; i < points; ++i) run.points.push_back({static_cast<double>(i % 101), 0});
  return run;
}

TEST(Worksheet, CountsAndTimesEveryBlock) {
  StitchedDesign design;
  design.blocks.push_back({{run_of(300)}, {0x0e, 0x1f, 0x7c}});
  design.blocks.push_back({{run_of(600), run_of(600, true), run_of(600, true)}, {1, 2, 3}});
  design.blocks.push_back({{run_of(10)}, {1, 2, 3}});
  design.block_objects = {{0}, {1, 9, 0}, {1}};
  WorksheetInput input;
  input.name = "R&D <\"rose's\">";
  input.fabric = "Felt";
  input.object_labels = {"leaf", "stem & thorns"};
  input.threads = {{{1, 2, 3}, {"Isacord", "0020", ""}}};
  std::string page = worksheet_html(design, input);

  EXPECT_EQ(between(page, "<title>", "</title>"), "R&amp;D &lt;&quot;rose&#39;s&quot;&gt; · worksheet");
  EXPECT_NE(between(page, "<thead>", "</thead>").find("R&amp;D"), std::string::npos)
      << "later pages have no name";
  EXPECT_EQ(fact(page, "Size"), "10.0 × 0.0 mm");
  EXPECT_EQ(fact(page, "Stitches"), "2110");
  EXPECT_EQ(fact(page, "Thread changes"), "1");
  EXPECT_EQ(fact(page, "Stops"), "1");
  EXPECT_EQ(fact(page, "Trims"), "2");
  EXPECT_EQ(fact(page, "Hoop"), "—");
  EXPECT_EQ(between(page, "id=\"total\">", "<"), "about 7 min");

  EXPECT_EQ(
      row(page, 1),
      R"(<tr data-stitches=300 data-trims=0 data-change=0><td class="n">1</td><td class="pic"><img alt="Step 1" >)"
      R"(</td><td class="thread"><span class="sw" style="background:#0e1f7c"></span><b><bdi>Prussian Blue</bdi></b>)"
      R"(<div class="dim"><bdi>Brother</bdi> <bdi>007</bdi><br> #0e1f7c</div></td><td class="r">300</td><td class="r">0</td>)"
      R"(<td class="r t">45 s</td><td class="objects"><div class="names"><bdi>leaf</bdi></div><div class="note" )"
      R"(contenteditable role="textbox" aria-label="Notes on step 1" data-ph="Notes…"></div></td>)");
  EXPECT_EQ(between(row(page, 2), "<b>", "</div>"),
            "<bdi>0020</bdi></b><div class=\"dim\"><bdi>Isacord</bdi> <br> #010203");
  EXPECT_EQ(between(row(page, 2), "class=\"r t\">", "<"), "5:16");
  EXPECT_EQ(between(row(page, 2), "class=\"names\">", "</div>"),
            "<bdi>stem &amp; thorns</bdi>, <bdi>leaf</bdi>");
  EXPECT_EQ(between(row(page, 3), "class=\"names\">", "</div>"),
            "<b>Stop</b>, same thread · <bdi>stem &amp; thorns</bdi>");
}

TEST(Worksheet, SaysWhatToDoWhereAnAppliqueStops) {
  StitchedDesign design;
  design.blocks.assign(3, {{run_of(10)}, {}});
  design.block_objects.assign(3, {0});
  design.owners.assign(3, {{{0, 0}}});
  WorksheetInput input;
  input.object_labels = {"patch"};
  input.appliques = {0};
  std::string page = worksheet_html(design, input);
  EXPECT_EQ(between(row(page, 2), "class=\"names\">", " · "), "<b>Stop</b>: lay the patch over the line");
  EXPECT_EQ(between(row(page, 3), "class=\"names\">", " · "),
            "<b>Stop</b>: cut the patch off outside the stitches");
}

TEST(Worksheet, WarnsWhereTheHoopIsTooSmall) {
  StitchedDesign design;
  design.blocks.push_back({{run_of(101)}, {}});
  WorksheetInput input;
  input.hoop = HoopSize{10, 10};
  EXPECT_EQ(fact(worksheet_html(design, input), "Hoop"), "10 × 10 mm");
  input.hoop->width = 9;
  EXPECT_EQ(fact(worksheet_html(design, input), "Hoop"), "9 × 10 mm<br>The design is larger!");
}

TEST(Worksheet, NamesThreadsInTheChartThatItIsGiven) {
  StitchedDesign design;
  design.blocks.push_back({{run_of(10)}, {1, 1, 1}});
  WorksheetInput input;
  input.thread_chart.kind = ThreadRange::Kind::Janome;
  std::string page = worksheet_html(design, input);
  EXPECT_EQ(between(row(page, 1), "<b>", "<br>"),
            "<bdi>Black</bdi></b><div class=\"dim\"><bdi>Janome</bdi> <bdi>002</bdi>");
  EXPECT_EQ(between(page, "Threads are from the ", " chart"), "Janome");
}

TEST(Worksheet, NamesTheThreadsOfThePes) {
  StitchedDesign design;
  for (Rgb brown : {Rgb{0xe8, 0xdc, 0xb8}, Rgb{0xe4, 0xda, 0xb0}})
    design.blocks.push_back({{run_of(10)}, brown});
  std::string page = worksheet_html(design, {});
  std::vector<std::size_t> numbers = choose_pec_threads(block_colors(design));
  for (std::size_t i : {0, 1}) {
    EXPECT_EQ(between(row(page, i + 1), "<bdi>", "<"), pec_thread_table()[numbers[i]].name);
  }
  EXPECT_NE(between(row(page, 1), "<bdi>", "<"), between(row(page, 2), "<bdi>", "<"));
}

TEST(Worksheet, WritesLongTimesInHours) {
  auto times = [](std::size_t stitches) {
    StitchedDesign design;
    design.blocks.push_back({{run_of(stitches)}, {}});
    WorksheetInput input;
    input.stitches_per_minute = 60;
    std::string page = worksheet_html(design, input);
    return between(page, "class=\"r t\">", "<") + ", " + between(page, "id=\"total\">", "<");
  };
  EXPECT_EQ(times(59), "59 s, about 1 min");
  EXPECT_EQ(times(61), "1:01, about 2 min");
  EXPECT_EQ(times(3590), "59:50, about 1 h 00 min");
  EXPECT_EQ(times(3600), "1 h 00 min, about 1 h 00 min");
  EXPECT_EQ(times(3601), "1 h 01 min, about 1 h 01 min");
}

TEST(Worksheet, PicturesMarkTheMiddleOfTheHoopButForTheClient) {
  StitchedDesign design;
  design.blocks.push_back({{{{{100, -20}, {140, 20}}, false}}, {255, 0, 0}});
  std::string page = worksheet_html(design, {});
  auto middle = [&](const char* picture) {  // it shows from -3 to 17 mm
    RgbaImage image = load_image(base64_bytes(between(page, "base64,", "\"", page.find(picture))));
    return image.at(image.width * 3 / 20, image.height / 2)[0];
  };
  EXPECT_EQ(middle("alt=\"Step 1\""), 0);
  EXPECT_EQ(middle("alt=\"Stitch preview\""), 255) << "the client's proof shows the same picture";
  EXPECT_EQ(between(page, "<svg viewBox=\"", "\""), "-30.0 -50.0 200.0 100.0");
}

TEST(Worksheet, PaysForItsTextAndHasAsManyPicturesAsTheBudgetAllows) {
  StitchedDesign design;
  design.blocks.assign(100, {{run_of(10)}, {}});
  design.block_objects.assign(100, {0});
  WorksheetInput input;
  input.threads.push_back({{}, {}});
  input.threads[0].thread.name.assign(20'000, 'w');
  Budget budget(10e6, "too much");
  std::string page = worksheet_html(design, input);
  EXPECT_NE(page.find("alt=\"Step 20\""), std::string::npos);
  EXPECT_EQ(page.find("alt=\"Step 100\""), std::string::npos);
  EXPECT_NE(page.find("<td class=\"n\">100<"), std::string::npos);
  EXPECT_LT(page.size(), 1'000'000U);

  input.object_labels = {std::string(100'000, 'w')};
  EXPECT_THROW(worksheet_html(design, input), OverBudget);
}

TEST(Worksheet, AnEmptyDesignStillHasItsPage) {
  std::string page = worksheet_html({}, {});
  EXPECT_EQ(between(page, "<h1>", "</h1>"), "Design");
  EXPECT_EQ(fact(page, "Size"), "0.0 × 0.0 mm");
  EXPECT_EQ(between(page, "id=\"total\">", "<"), "about 1 min");
  EXPECT_EQ(page.find("<tr data-"), std::string::npos);
  EXPECT_EQ(page.find("{{"), std::string::npos);
}

}  // namespace
}  // namespace purnel
