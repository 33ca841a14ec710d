#include <gtest/gtest.h>

#include <string>

#include "commands/program.h"

// Small files that ask for hours of work or for all the memory there is.

namespace purnel {
namespace {

std::string times(int count, const std::string& text) {
  std::string all;
  for (int i = 0; i < count; ++i) all += text;
  return all;
}

/// The content, 100,000 times.
std::string multiplied(const std::string& content) {
  std::string text = "<defs><g id='0'>" + content + "</g>";
  for (int level = 1; level <= 5; ++level) {
    text += "<g id='" + std::to_string(level) + "'>" +
            times(10, "<use href='#" + std::to_string(level - 1) + "'/>") + "</g>";
  }
  return text + "</defs><use href='#5'/>";
}

std::string page(const std::string& content) {
  return "<svg width='100mm' height='100mm' viewBox='0 0 100 100'>" + content + "</svg>";
}

std::string scribble(unsigned points) {
  std::string data = "M0 0";
  for (unsigned i = 1; i < points; ++i) {
    data += " " + std::to_string(i * i * 7919 % 997) + "e-1 " + std::to_string(i * i * i % 991) + "e-1";
  }
  return data;
}

TEST(HostileFiles, AnObjectThatTakesTooMuchIsLeftOutAndTheRestIsSewn) {
  for (const std::string& object : {
           "<path id='run_l=0.3' fill='none' stroke='red' d='M0 0" + times(900, "h9000h-9000") + "'/>",
           "<path id='manual' fill='none' stroke='red' d='M0 0" + times(9000, "h9000h-9000") + "'/>",
           std::string("<path id='fill_pc=9000' d='M0 0H90V900H0Z'/>"),
           "<path id='satin' d='" + scribble(3000) + "'/>",
           "<path id='fill_s=0.1_tile=3:3_motif=0:0" + times(150, "+1:9+2:0") + "' d='M0 0H250V250H0Z'/>",
       }) {
    Program program;
    program.write("a.svg", page(object + "<path fill='#00f' d='M-5 0h9v9z'/>"));
    ProgramRun run = program.run({"info", "a.svg"});
    EXPECT_EQ(run.status, 0) << object.substr(0, 40);
    EXPECT_NE(run.errors.find("(it takes too many stitches or too much work)"), std::string::npos)
        << run.errors;
    EXPECT_NE(run.errors.find(" 1 colors"), std::string::npos) << run.errors;
  }
}

TEST(HostileFiles, ASharpCornerDoesNotMakeABorderWide) {
  Program program;
  program.write("a.svg", page("<path id='satin_border_w=3' d='M20 40L60 29L60 51Z'/>"));
  ProgramRun run = program.run({"info", "a.svg"});
  EXPECT_EQ(run.status, 0);
  EXPECT_EQ(run.errors.find("Sewn in rows"), std::string::npos) << run.errors;
}

TEST(HostileFiles, ALetteringThatIsTooLongSaysSo) {
  Program program;
  program.write("a.svg", page("<text id='type=size=5_txt=" + times(1500, "B") + "'>a</text>"));
  ProgramRun run = program.run({"info", "a.svg"});
  EXPECT_EQ(run.status, 0);
  EXPECT_NE(run.errors.find("it's sewn as it was drawn"), std::string::npos) << run.errors;
}

TEST(HostileFiles, ADrawingThatTakesTooMuchIsRefused) {
  struct Case {
    std::string text;
    const char* reason = "too much work";
  };
  for (const Case& each : {
           Case{page(multiplied("<path d='M0 0" + times(90, "c9e4 0 0 9e4 0 0") + "'/>")),
                "multiply the drawing too often"},
           Case{page("<style>g{transform:" + times(10'000, "scale(1)") + "}</style>" + multiplied(""))},
           Case{page("<style>" + times(40'000, ".a") + "{fill:red}</style>" + multiplied("<g class='a'/>")),
                "style rules take too long"},
           Case{page("<style>:first-child{fill:red}</style>" + multiplied(times(9000, "a<!---->") + "<g/>")),
                "style rules take too long"},
           Case{"<!DOCTYPE svg [<!ATTLIST g " + times(3000, "name CDATA '' ") + ">]>" + page("<g/>"),
                "declares too many attributes"},
           Case{page(times(3, "<path id='fill_pc=9000' d='M0 0H90V900H0Z'/>"))},
       }) {
    Program program;
    program.write("a.svg", each.text);
    ProgramRun run = program.run({"convert", "a.svg", "-o", "a.dst"});
    EXPECT_EQ(run.status, 1) << each.text.substr(0, 120);
    EXPECT_NE(run.errors.find(each.reason), std::string::npos) << run.errors;
    EXPECT_FALSE(program.has("a.dst"));
  }
}

}  // namespace
}  // namespace purnel
