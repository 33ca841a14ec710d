#include "commands/command_line.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "commands/arguments/parser.h"
#include "commands/program.h"

namespace purnel {
namespace {

template <class T>
T read(std::vector<std::string> words) {
  words.insert(words.begin(), "purnel");
  return std::get<T>(read_command(words));
}

TEST(CommandLine, KeepsWhatIsGivenInItsOrder) {
  Convert convert = read<Convert>({"convert", "-o", "a.pes", "info", "--place", "x.svg@1,2", "--out=b.dst",
                                   "--place", "y.svg", "--hoop", "130x180", "--set", "pc=0.3 ul=center",
                                   "--min-stitch", "nan", "--set=s=0.4", "-o=c.jef", "-od.vp3", "--hat"});
  EXPECT_EQ(convert.input, "info");
  EXPECT_EQ(convert.out, (std::vector<std::filesystem::path>{"a.pes", "b.dst", "c.jef", "d.vp3"}));
  ASSERT_EQ(convert.place.size(), 2U);
  EXPECT_EQ(convert.place[0].offset, (Point{1, 2}));
  EXPECT_EQ(convert.place[1].file, "y.svg");
  EXPECT_EQ(convert.hoop, (HoopSize{130, 180}));
  EXPECT_EQ(convert.settings.set, (std::vector<std::string>{"pc=0.3 ul=center", "s=0.4"}));
  EXPECT_TRUE(convert.settings.min_stitch && std::isnan(*convert.settings.min_stitch));
  EXPECT_TRUE(convert.settings.hat);
  EXPECT_FALSE(convert.all || convert.objects || convert.settings.over_sewn);
}

TEST(CommandLine, HasDefaults) {
  Photo photo = read<Photo>({"photo", "me.jpg", "-o", "me.pes"});
  EXPECT_EQ(photo.angle, 0);
  EXPECT_EQ(photo.spacing, 1.6);
  EXPECT_EQ(photo.contrast, 0);
  EXPECT_EQ(photo.density, 0.45);
  EXPECT_EQ(photo.gamma, 1);
  EXPECT_EQ(photo.background_tolerance, 0.3);
  EXPECT_FALSE(photo.width || photo.thread || photo.hoop);

  photo = read<Photo>(
      {"photo", "me.jpg", "-o", "me.pes", "--angle", "-45", "--contrast", "-30", "--spacing", "9"});
  EXPECT_EQ(photo.angle, -45);
  EXPECT_EQ(photo.contrast, -30);
  EXPECT_EQ(photo.spacing, 9);
}

TEST(CommandLine, GoesIntoCommandsOfCommands) {
  EXPECT_EQ(std::get<WlanFind>(read<Wlan>({"wlan", "find", "--wait", "30"}).command).wait, 30U);
  EXPECT_TRUE(std::holds_alternative<UsbList>(read<Usb>({"usb", "list"}).command));
  Skitch skitch = read<Skitch>({"skitch", "--name", "PP1", "settings", "--label="});
  EXPECT_EQ(skitch.machine_name, "PP1");
  EXPECT_EQ(skitch.scan, 10U);
  EXPECT_EQ(std::get<SkitchSettingsCommand>(skitch.command).label, "");
}

TEST(CommandLine, TakesAnyFileName) {
  EXPECT_EQ(read<Info>({"info", "--", "-a.svg"}).input, "-a.svg");
  for (const char* name : {"++", "[a,b]", "{}", "help", "info", "-"}) {
    EXPECT_EQ(read<Info>({"info", name, "--hat"}).input, name);
    EXPECT_EQ(read<Info>({"info", "a.svg", "--limits", name}).settings.limits, name);
  }
}

TEST(CommandLine, RefusesWhatItCannotUnderstand) {
  struct Case {
    std::vector<std::string> words;
    const char* says;
  };
  const std::string hoop = "use WIDTHxHEIGHT in mm, e.g. 130x180, each side 10 to 1000";
  for (const Case& c : {
           Case{{}, "Usage: purnel <COMMAND>"},
           Case{{"usb"}, "Usage: purnel usb <COMMAND>"},
           Case{{"sew"}, "'sew'"},
           Case{{"skitch", "--name", "x"}, "subcommand"},
           Case{{"skitch", "info", "--name", "x"}, "--name"},
           Case{{"skitch", "--scan", "x", "info"}, "Usage: purnel skitch [OPTIONS] <COMMAND>"},
           Case{{"convert", "x.svg"}, "--out"},
           Case{{"convert", "-o", "x.pes"}, "INPUT"},
           Case{{"convert", "", "-o", "x.pes"}, "empty"},
           Case{{"convert", "x.svg", "-o"}, "--out"},
           Case{{"convert", "x.svg", "-o", "x.zip", "--no-extras"}, "--all"},
           Case{{"convert", "x.svg", "-o", "x.pes", "--hoop", " 130"}, hoop.c_str()},
           Case{{"convert", "x.svg", "-o", "x.pes", "--hoop", "9.99"}, hoop.c_str()},
           Case{{"convert", "x.svg", "-o", "x.pes", "--fabric", "knit", "--fabric", "knit"}, "only once"},
           Case{{"convert", "x.svg", "-o", "x.pes", "--hat", "--hat"}, "only once"},
           Case{{"convert", "x.svg", "-o", "x.pes", "--hat=no"}, "no value"},
           Case{{"convert", "x.svg", "-o", "x.pes", "--fabric", "\xFF"}, "UTF-8"},
           Case{{"photo", "x.png", "-o", "x.pes", "--width", "-5"}, "--width <MM> needs a value"},
           Case{{"info", "x.svg", "--min-stitch", "abc"}, "number"},
           Case{{"wlan", "find", "--wait", "-3"}, "--wait"},
           Case{{"wlan", "find", "--wait", "+3"}, "whole number"},
           Case{{"fabrics", "knit"}, "not expected: knit. Put names with blanks in quotes.\n"},
           Case{{"convert", "a.svg", "--width=80"},
                "unexpected argument '--width=80': a drawing is sewn as large"},
           Case{{"check", "a.svg", "--hoop", "130x180"}, "'--hoop': name your machine with --machine, or"},
           Case{{"help", "sew"}, "'sew'"},
       }) {
    std::vector<std::string> words = c.words;
    words.insert(words.begin(), "purnel");
    try {
      read_command(words);
      ADD_FAILURE() << "took " << ::testing::PrintToString(c.words);
    } catch (const CommandLineAnswer& answer) {
      EXPECT_TRUE(answer.is_fault);
      EXPECT_NE(answer.text.find(c.says), std::string::npos) << answer.text;
      EXPECT_NE(answer.text.find("Usage: purnel"), std::string::npos) << answer.text;
    }
  }
}

TEST(CommandLine, ReadsHoopsAndPlaces) {
  for (const char* text : {"130x130", " 130 X 130 ", "130 × 130", "130", "1.3e2"}) {
    HoopSize hoop;
    read_value(text, hoop);
    EXPECT_EQ(hoop, (HoopSize{130, 130})) << text;
  }
  struct Case {
    const char *text, *file;
    std::optional<Point> offset;
  };
  for (const Case& c : {Case{"logo.svg@10,-5.5", "logo.svg", Point{10, -5.5}},
                        Case{"a@b/l.svg@ 3 , 4 ", "a@b/l.svg", Point{3, 4}}, Case{"logo@2x", "logo@2x", {}},
                        Case{"l.svg@1,2,3", "l.svg@1,2,3", {}}, Case{"l.svg@inf,0", "l.svg@inf,0", {}},
                        Case{"@3,4", "", Point{3, 4}}}) {
    Placement place;
    read_value(c.text, place);
    EXPECT_EQ(place.file, c.file) << c.text;
    EXPECT_EQ(place.offset, c.offset) << c.text;
  }
}

TEST(Program, AnswersOnTheRightStreamWithTheRightStatus) {
  Program program;
  ProgramRun version = program.run({"--version"});
  EXPECT_EQ(version.status, 0);
  EXPECT_EQ(version.output, "purnel 0.1.21\n");

  ProgramRun help = program.run({"help", "convert"});
  EXPECT_EQ(help.status, 0);
  EXPECT_EQ(help.output, program.run({"convert", "--help"}).output);
  EXPECT_NE(help.output.find("--place <FILE[@X,Y]>"), std::string::npos) << help.output;
  EXPECT_EQ(help.errors, "");

  ProgramRun nothing = program.run({});
  EXPECT_EQ(nothing.status, 2);
  EXPECT_EQ(nothing.output, "");
  EXPECT_EQ(nothing.errors, program.run({"--help"}).output);
}

TEST(Program, FailsWhenWhatWasAskedForCannotBeWritten) {
  Program program;
  for (const char* line : {"purnel machines >/dev/full 2>&1", "purnel --help >/dev/full 2>&1"}) {
    EXPECT_EQ(program.run_line(line).status, 1) << line;
  }
}

TEST(Program, ListsFabricsAndMachines) {
  Program program;
  ProgramRun fabrics = program.run({"fabrics"});
  EXPECT_EQ(fabrics.status, 0);
  EXPECT_EQ(fabrics.errors, "");
  EXPECT_EQ(std::count(fabrics.output.begin(), fabrics.output.end(), '\n'), 16);
  EXPECT_TRUE(
      fabrics.output.starts_with("standard        Standard (twill, denim, patches)\n"
                                 "                Stable woven fabric. Classic densities.\n"));

  ProgramRun machines = program.run({"machines"});
  EXPECT_EQ(machines.status, 0);
  EXPECT_EQ(std::count(machines.output.begin(), machines.output.end(), '\n'), 180);
}

}  // namespace
}  // namespace purnel
