#include <fmt/core.h>
#include <gtest/gtest.h>

#include <algorithm>

#include "base/text/unicode.h"
#include "commands/program.h"
#include "formats/inf.h"

namespace purnel {
namespace {

/// Two threads, 30 and 20 mm of stitches that were placed by hand: nothing about them is Purnel's choice.
constexpr const char* two_lines =
    R"(<svg xmlns="http://www.w3.org/2000/svg" width="100mm" height="100mm" viewBox="0 0 100 100">
<path id="top_manual" fill="none" stroke="#d02020" stroke-width=".3" d="M 35 40 L 41 40 L 47 40 L 53 40 L 59 40 L 65 40"/>
<path id="low_manual" fill="none" stroke="#2020d0" stroke-width=".3" d="M 40 60 L 45 60 L 50 60 L 55 60 L 60 60"/>
</svg>)";

constexpr const char* summary =
    "30.0 × 20.0 mm, 11 stitches, 2 colors, 0 trims\n"
    "  color 1: #d02020, 6 stitches\n"
    "  color 2: #2020d0, 5 stitches\n";

class Designs : public ::testing::Test {
 protected:
  void SetUp() override { program.write("lines.svg", two_lines); }
  Program program;
};

TEST_F(Designs, AreConverted) {
  ProgramRun run = program.run({"convert", "lines.svg", "-o", "b.EXP", "-o", "a.dst"});
  EXPECT_EQ(run.status, 0) << run.errors;
  EXPECT_EQ(run.output, "");
  EXPECT_TRUE(run.errors.starts_with(std::string("wrote b.EXP\nwrote b.inf\nwrote a.dst\n") + summary))
      << run.errors;
  std::size_t last = run.errors.rfind('\n', run.errors.size() - 2) + 1;
  EXPECT_TRUE(run.errors.substr(last).starts_with("loaded in ")) << run.errors;
  EXPECT_EQ(program.read("a.dst").substr(0, 8), "LA:lines");
}

TEST_F(Designs, AreWrittenThoughNobodyHearsOfIt) {
  EXPECT_EQ(program.run_line("purnel convert lines.svg -o a.dst -o b.dst 2>/dev/full").status, 0);
  EXPECT_TRUE(program.has("b.dst"));
}

TEST_F(Designs, AreDescribed) {
  ProgramRun run = program.run({"info", "lines.svg"});
  EXPECT_EQ(run.status, 0);
  EXPECT_TRUE(run.errors.starts_with(std::string("fabric: Standard (twill, denim, patches)\n") + summary))
      << run.errors;

  run = program.run({"info", "lines.svg", "--hat", "--keep-overlaps", "--machine", "brother-4x4",
                     "--min-stitch", "0.25", "--lock", "none"});
  EXPECT_TRUE(
      run.errors.starts_with("fabric: Standard (twill, denim, patches), cap order, overlaps kept, machine "
                             "brother-4x4, min stitch 0.25 mm, lock none\n"))
      << run.errors;
}

TEST_F(Designs, AreCheckedByTheSmallestHoopThatHoldsThem) {
  program.write("limits.json", R"({"format": "stitch-limits", "name": "Loom", "machine":
      {"hoops": [[200, 200], [25, 40], [20, 20]]}, "limits": {"hoop_room": 0}})");
  ProgramRun run = program.run({"check", "lines.svg", "--limits", "limits.json"});
  EXPECT_EQ(run.status, 0) << run.errors;
  program.write("limits.json", R"({"format": "stitch-limits", "name": "Loom", "machine":
      {"hoops": [[25, 40], [20, 20]]}, "limits": {"hoop_room": 0}})");
  run = program.run({"check", "lines.svg", "--limits", "limits.json"});
  EXPECT_EQ(run.status, 1);
  EXPECT_TRUE(run.errors.starts_with(
      "checking by Loom's limits\n"
      "error: Design is 30.0 × 20.0 mm; the hoop sews 25 × 40 mm. Turned a quarter turn, it fits.\n"))
      << run.errors;
  EXPECT_TRUE(run.errors.ends_with("lines.svg: outside the limits (1 errors and warnings)\n")) << run.errors;

  EXPECT_EQ(program.run({"check", "lines.svg"}).status, 0);
  run = program.run({"check", "lines.svg", "--strict"});
  EXPECT_NE(run.errors.find(run.status == 0 ? "within" : "(0 errors and warnings, "), std::string::npos)
      << run.errors;
}

TEST_F(Designs, AreNeverLostToTheirOwnOutput) {
  std::filesystem::create_symlink("lines.svg", program.folder() / "alias.dst");
  for (const char* output : {"lines.svg", "alias.dst", "./lines.svg"}) {
    ProgramRun run = program.run({"convert", "lines.svg", "-o", "first.dst", "-o", output});
    EXPECT_EQ(run.status, 1);
    EXPECT_NE(run.errors.find(std::string(output) + " is a file that this design is made from"),
              std::string::npos)
        << run.errors;
  }
  EXPECT_EQ(program.read("lines.svg"), two_lines);
  program.write("limits.svg", "{}");
  EXPECT_EQ(program.run({"convert", "lines.svg", "-o", "limits.svg", "--limits", "limits.svg"}).status, 1);
  EXPECT_EQ(program.read("limits.svg"), "{}");
  EXPECT_FALSE(program.has("first.dst")) << "something was written before the refusal";
}

TEST_F(Designs, LoseNothingInAFolderOfEveryFormat) {
  ASSERT_EQ(program.run({"convert", "lines.svg", "-o", "lines.pes"}).status, 0);
  std::string placed = program.read("lines.pes");
  for (std::vector<std::string> words :
       {std::vector<std::string>{"convert", "lines.pes"}, {"convert", "lines.svg", "--place", "lines.pes"}}) {
    words.insert(words.end(), {"--all", "-o", "."});
    ProgramRun run = program.run(words);
    EXPECT_EQ(run.status, 0);
    EXPECT_NE(run.errors.find("\nkept ./lines.pes as it was (an original of this design)\n"),
              std::string::npos)
        << run.errors;
    EXPECT_EQ(program.read("lines.pes"), placed);
    EXPECT_TRUE(program.has("lines.dst"));
  }

  ProgramRun run = program.run({"convert", "lines.svg", "--all", "-o", "out"});
  EXPECT_EQ(run.status, 0) << run.errors;
  EXPECT_TRUE(run.errors.starts_with("wrote out/lines.pes\n")) << run.errors;
  EXPECT_TRUE(program.has("out/lines.png") && program.has("out/README.txt"));
  run = program.run({"convert", "lines.svg", "--all", "--no-extras", "-o", "out.zip"});
  EXPECT_TRUE(run.errors.starts_with("wrote out.zip (8 files)\n")) << run.errors;
}

TEST_F(Designs, KeepTheColoursBesideAnOpenedExp) {
  auto colors = [&] {
    std::vector<Rgb> listed = read_own_inf(as_bytes(program.read("lines.inf"))).value();
    std::string text;
    for (Rgb color : listed) text += hex_text(color);
    return text;
  };
  ASSERT_EQ(program.run({"convert", "lines.svg", "-o", "lines.exp"}).status, 0);
  for (const char* output : {"lines.exp", "./lines.EXP"}) {
    EXPECT_EQ(program.run({"convert", "lines.exp", "-o", output}).status, 0);
    EXPECT_EQ(colors(), "#d02020#2020d0");
  }
  program.write("dot.svg",
                R"(<svg xmlns="http://www.w3.org/2000/svg"><path d="M0 0h40v40z" fill="#00ff00"/></svg>)");
  program.run({"convert", "lines.exp", "--place", "dot.svg", "-o", "lines.exp"});
  EXPECT_EQ(colors(), "#d02020#2020d0#00ff00");
}

TEST_F(Designs, KnowWhichColoursAreTheirOwn) {
  auto opened = [&](const std::string& file) {
    return program.run({"convert", file, "-o", "a.html"}).errors;
  };
  auto worksheet_says = [&](const char* words) {
    return program.read("a.html").find(words) != std::string::npos;
  };
  program.run({"convert", "lines.svg", "--lock", "none", "-o", "lines.exp"});
  EXPECT_NE(opened("lines.exp").find(summary), std::string::npos);
  EXPECT_FALSE(worksheet_says("No color in the file"));
  program.run({"convert", "lines.svg", "--place", "lines.exp", "-o", "a.exp"});
  EXPECT_NE(opened("a.exp").find("color 4: #2020d0"), std::string::npos);

  program.write("lines.inf", program.read("a.inf"));  // which has too many
  EXPECT_EQ(opened("lines.exp").find("#d02020"), std::string::npos);
  EXPECT_TRUE(worksheet_says("No color in the file"));

  std::filesystem::remove(program.folder() / "lines.inf");
  std::filesystem::create_symlink("/proc/self/mem", program.folder() / "lines.inf");  // can't be read
  EXPECT_NE(opened("lines.exp").find(" 2 colors"), std::string::npos);
}

TEST_F(Designs, OpenAgainFromMachineFiles) {
  ASSERT_EQ(program.run({"convert", "lines.svg", "--lock", "none", "-o", "lines.dst"}).status, 0);
  ProgramRun run = program.run({"convert", "lines.dst", "--lock", "none", "-o", "lines.dst"});
  EXPECT_EQ(run.status, 0) << run.errors;
  EXPECT_NE(run.errors.find("30.0 × 20.0 mm, 11 stitches, 2 colors"), std::string::npos) << run.errors;

  std::string bytes = program.read("lines.dst");
  program.write("cut.dst", std::string_view(bytes).substr(0, bytes.size() - 12));
  EXPECT_TRUE(program.run({"info", "cut.dst"}).errors.starts_with("cut.dst: "))
      << "damage went by in silence";
  run = program.run({"convert", "lines.svg", "--place", "cut.dst", "-o", "x.dst"});
  EXPECT_TRUE(run.errors.starts_with("cut.dst: ")) << run.errors;
}

TEST_F(Designs, OpenFromMachineFilesUnderAnotherEnding) {
  for (const std::string format : {"pes", "pec", "vp3", "dst"}) {
    ASSERT_EQ(program.run({"convert", "lines.svg", "-o", "a." + format}).status, 0);
    for (const char* renamed : {"b.dst", "b.pes", "b.txt"}) {
      program.write(renamed, program.read("a." + format));
      EXPECT_EQ(program.run({"info", renamed}).errors, program.run({"info", "a." + format}).errors);
    }
    const std::string cut = program.read("a." + format).substr(0, 20);
    program.write("b.exp", cut);
    EXPECT_EQ(program.run({"info", "b.exp"}).status, 1) << format;
  }
}

TEST_F(Designs, KeepTheStopsOfMachineFiles) {
  program.write("stop.svg", R"(<svg fill="none" stroke="red"><path id="manual_stop" d="M0 0h9v9"/>
      <path id="manual" d="M20 0h9v9"/></svg>)");
  ASSERT_EQ(program.run({"convert", "stop.svg", "-o", "stop.pes"}).status, 0);
  EXPECT_NE(program.run({"info", "stop.pes"}).errors.find(" 2 colors"), std::string::npos);
  ProgramRun run = program.run({"convert", "lines.svg", "--place", "stop.pes", "-o", "a.dst"});
  EXPECT_NE(run.errors.find(" 4 colors"), std::string::npos) << run.errors;
}

TEST_F(Designs, KeepTheOrderAndTheBlocksOfMachineFiles) {
  // Red and black in turn, nine times. No two lines touch, and a cap would have them in another order.
  std::string lines;
  for (int y : {0, 90, 5, 11, 20, 31, 40, 51, 60, 71, 80}) {
    lines +=
        fmt::format("<path id='manual_keep=1' stroke='{}' d='M0 {}h9'/>", y % 10 == 1 ? "black" : "red", y);
  }
  program.write("nine.svg", "<svg width='99mm' viewBox='0 0 99 99' fill='none'>" + lines + "</svg>");
  auto converted = [&](std::vector<std::string> words, const std::string& output) {
    words.insert(words.begin(), {"convert", "--lock", "none", "-o", output});
    return program.run(words).errors;
  };
  for (const char* file : {"n.pes", "n.pec", "n.dst", "n.exp", "n.jef", "n.vp3"}) {
    converted({"nine.svg"}, file);
    EXPECT_NE(converted({file}, "a.dst").find(" 9 colors"), std::string::npos) << file;
    converted({file, "--hat"}, "hat.dst");
    EXPECT_TRUE(program.read("hat.dst") == program.read("a.dst")) << file;
    EXPECT_NE(converted({"lines.svg", "--place", file}, "a.dst").find(" 11 colors"), std::string::npos)
        << file;
  }
  // Nobody knows whether two files without colours mean one thread.
  EXPECT_NE(converted({"n.dst", "--place", "n.dst"}, "a.dst").find(" 18 colors"), std::string::npos);
  EXPECT_NE(converted({"n.pes", "--place", "n.pes"}, "a.dst").find(" 17 colors"), std::string::npos);
}

TEST_F(Designs, PlaceADrawingByWhatIsSewnOfIt) {
  auto placed = [&](const std::string& data) {
    program.write("b.svg", "<svg width='9mm' viewBox='0 0 9 9'><path d='" + data + "'/></svg>");
    EXPECT_EQ(program.run({"convert", "lines.svg", "--place", "b.svg", "-o", "a.dst"}).status, 0);
    return program.read("a.dst");
  };
  EXPECT_EQ(placed("M0 0h9v9zM0 40000h1"), placed("M0 0h9v9z"));
}

TEST_F(Designs, TakeInOtherFiles) {
  program.write("bar.svg",
                R"(<svg xmlns="http://www.w3.org/2000/svg" width="20mm" height="5mm" viewBox="0 0 20 5">
      <path id="bar" d="M 0 0 H 20 V 5 H 0 Z"/></svg>)");
  std::vector<std::string> line{"convert", "lines.svg", "--place",  "bar.svg@0,30",
                                "-o",      "a.dst",     "--objects"};
  ProgramRun run = program.run(line);
  EXPECT_EQ(run.status, 0) << run.errors;
  EXPECT_TRUE(run.errors.starts_with("placed bar.svg (1 objects)\nwrote a.dst\nwrote a.dst.objects.json\n"))
      << run.errors;
  EXPECT_NE(program.read("a.dst.objects.json").find("\"name\": \"bar\""), std::string::npos);

  line.insert(line.end(), {"--set", "run l=5"});
  EXPECT_NE(program.run(line).errors, run.errors);
  line[3] = "rose.svg";
  EXPECT_EQ(
      program.run(line).errors,
      "Error: placing rose.svg\n\nCaused by:\n    0: reading rose.svg\n    1: No such file or directory\n");
}

TEST_F(Designs, SayOfEveryFileWhichFontIsMissing) {
  program.write("a.svg", "<svg><text font-family='Lost a.svg'>Hi</text></svg>");
  program.write("b.svg", "<svg><text font-family='Lost b.svg'>Hi</text></svg>");
  ProgramRun run = program.run({"convert", "a.svg", "--place", "b.svg", "-o", "x.dst"});
  for (const char* file : {"a.svg", "b.svg"}) {
    EXPECT_NE(run.errors.find(std::string(file) + ": The font \"Lost " + file), std::string::npos)
        << run.errors;
  }
}

TEST_F(Designs, SayOnceOfEveryFileWhatWillNotLookAsDrawn) {
  const std::string drawing =
      "<svg><path id='p' d='M0 0h9'/><g opacity='.1'><rect width='50' height='50'/><circle r='30'/></g>"
      "<text stroke='red'><textPath href='#p'>Hamburg</textPath></text></svg>";
  for (const char* file : {"a.svg", "b.svg"}) program.write(file, drawing);
  ProgramRun run =
      program.run({"convert", "a.svg", "--place", "b.svg", "--place", "lines.svg", "-o", "x.dst"});
  for (auto [file, count] : {std::pair("a.svg: ", 3), {"b.svg: ", 3}, {"lines.svg: ", 0}}) {
    auto is_about_it = [start = file](std::string_view line) { return line.starts_with(start); };
    EXPECT_EQ(std::ranges::count_if(split(run.errors, '\n'), is_about_it), count) << run.errors;
  }
}

TEST_F(Designs, SayWhenTheyHaveNoStitches) {
  const std::pair<std::string, std::string> cases[] = {
      {"<image width='9' height='9' href='me.png'/>", ": it holds only a picture."},
      {"<rect width='90' height='90' fill='none'/>", ": it shows no shape"},
      {"<rect id='skip' width='90' height='90'/>", ": all its shapes are set to skip"},
      {"<rect width='0.4' height='0.1'/>", ": it is only 0.1 × 0.0 mm."},
      {"<rect width='90' height='0.01'/>", ".\n"}};
  for (const auto& [content, reason] : cases) {
    program.write("a.svg", "<svg>" + content + "</svg>");
    ProgramRun run = program.run({"convert", "a.svg", "-o", "a.pes"});
    EXPECT_TRUE(run.errors.starts_with("The design has no stitches" + reason)) << run.errors;
    EXPECT_EQ(program.run({"check", "a.svg"}).status, 1);
  }
}

TEST_F(Designs, FailTheCheckWithoutTheirText) {
  program.write("a.svg",
                "<svg><rect width='90' height='90'/><text y='9' fill='none' stroke='red'>Anna</text></svg>");
  ProgramRun run = program.run({"check", "a.svg"});
  EXPECT_EQ(run.status, 1);
  EXPECT_TRUE(run.errors.ends_with("a.svg: outside the limits (1 errors and warnings)\n")) << run.errors;
}

TEST_F(Designs, NameTheFirstFindingsOfAKind) {
  // They lie on both sides of the middle, so that their places differ in signs too.
  std::string drawing = "<svg viewBox='0 0 90 90' width='90mm' height='90mm' stroke='red' stroke-width='.3'>";
  for (int i = 1; i <= 8; ++i) drawing += fmt::format("<path id='p{0}' d='M{0}0 10h1M{0}0 20h1'/>", i);
  program.write("specks.svg", drawing + "</svg>");
  auto named = [&](const std::vector<std::string>& arguments, const std::string& rest) {
    const std::string errors = program.run(arguments).errors;
    const std::ptrdiff_t count = std::ranges::count_if(split(errors, '\n'), [](std::string_view line) {
      return line.find(": 2 pieces hard to trim") != line.npos;
    });
    return std::pair(count, errors.find("\nwarning: 3 more like this" + rest + "\n") != errors.npos);
  };
  const std::string all = "; `purnel check` names all";
  EXPECT_EQ(named({"info", "specks.svg"}, all), std::pair(5L, true));
  EXPECT_EQ(named({"check", "specks.svg"}, all), std::pair(8L, false));
  EXPECT_EQ(named({"convert", "specks.svg", "--place", "lines.svg@0,40", "-o", "a.dst"}, ""),
            std::pair(5L, true));
}

TEST_F(Designs, SayWhyTheyCannotBeOpenedOrWritten) {
  program.write("noise.svgz", "\x1f\x8b\xff");
  program.write("empty.pes", "");
  for (const char* foreign : {"logo.PDF", "cat.heic"}) program.write(foreign, "%");
  struct Case {
    std::vector<std::string> arguments;
    const char* errors;
  };
  for (const Case& c : {
           Case{{"info", "rose.svg"},
                "Error: reading rose.svg\n\nCaused by:\n    No such file or directory\n"},
           Case{{"info", "noise.svgz"},
                "Error: noise.svgz isn't a file Purnel can open: it opens SVG, images to trace, and pes, "
                "pec, dst, exp, jef, vp3, cse machine files\n"},
           Case{{"info", "logo.PDF"},
                "Error: logo.PDF is a drawing in PDF format: open it in a drawing program and save it as "
                "SVG\n"},
           Case{{"photo", "cat.heic", "-o", "a.pes"},
                "Error: cat.heic is a picture in HEIC format: save it as JPEG or PNG\n"},
           Case{{"photo", "lines.svg", "-o", "a.pes"},
                "Error: lines.svg is a drawing, not a photo: use `purnel convert`\n"},
           Case{{"info", "empty.pes"}, "Error: empty.pes is empty: save or download it again\n"},
           Case{{"convert", "lines.svg", "-o", "x.XYZ"},
                "Error: unknown output format '.xyz' (use .pes .dst .exp .jef .vp3 .pec .pen .svg .png, or "
                ".html for a worksheet)\n"},
           Case{{"convert", "lines.svg", "-o", "x.zip"},
                "Error: unknown output format '.zip' (use .pes .dst .exp .jef .vp3 .pec .pen .svg .png, or "
                ".html for a worksheet; add --all for every machine's file in a folder or zip)\n"},
           Case{{"convert", "rose.svg", "--all", "-o", "a", "-o", "b"},
                "Error: --all writes into one folder or .zip: give one -o\n"},
           Case{{"check", "lines.svg", "--limits", "noise.svgz"},
                "Error: reading noise.svgz\n\nCaused by:\n    the file isn't valid UTF-8\n"},
       }) {
    ProgramRun run = program.run(c.arguments);
    EXPECT_EQ(run.status, 1);
    EXPECT_EQ(run.errors, c.errors);
  }
}

}  // namespace
}  // namespace purnel
