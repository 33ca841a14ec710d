/*
 * Checks how settings are read from free text such as an object's name, how they are written back,
 * and how two sets of them are merged. Most cases go through parse_params and then params_text, so
 * one table covers both directions. Where the text would hide a difference, the tests look at the
 * fields themselves.
 */
#include "params/text/settings_text.h"

#include <gtest/gtest.h>

namespace purnel {
namespace {

std::string written(const Params& params) {
  std::string text;
  for (const std::string& token : params_text(params)) text += (text.empty() ? "" : " ") + token;
  return text;
}

// Joins `count` copies with "+", to build lists that just meet or just pass a limit. The result
// holds one copy even if the count is below 1.
std::string repeated(std::string_view item, int count) {
  std::string text(item);
  for (int i = 1; i < count; ++i) text.append("+").append(item);
  return text;
}

// What is read shows in what is written back: "" means that nothing was set.
TEST(Settings, Reads) {
  struct Case {
    // This owns its text because some cases come from repeated(), and a view of such a temporary
    // would dangle by the time the loop runs.
    std::string text;
    // Tokens come out in a fixed order and under their short names, whatever the order they were
    // read in.
    std::string expected;
  };
  // Escapes such as _x3D_ stand for the character with that code, here "=", but need a small x. A
  // later token replaces an earlier one, and if its value can't be read the setting is cleared:
  // "a=45 a=x" gives nothing. A comma between digits is a decimal point and otherwise separates,
  // so "pc=0,3,a=45" is 0.3 and 45. Some numbers are moved into range, as r=12 to 9, and others
  // refused, as s=0.04. Start and end wrap round, so 2.5 becomes 0.5.
  const Case cases[] = {
      {"", ""},
      {"path12", ""},
      {"Satin_A_x3D_45", "satin a=45"},
      {"a_x3d_45;fill,s=0.3", "fill a=45 s=0.3"},
      {"a_X3D_45", ""},
      {"leaf_x0020_satin_x0020_a_x003D_45", "satin a=45"},
      {"leaf_x1920_satin", "satin"},
      {"satin\ta=45", ""},  // a tab doesn't separate
      {"a=45 a=x", ""},
      {"a=45 b=3 a", "a=45"},
      {"a=45 a=inf", ""},
      {"angle=nan", ""},
      {"=5", ""},
      {"s=0.04", ""},
      {"density=0.05", "s=0.05"},
      {"l=0.29", ""},
      {"length=0.3", "l=0.3"},
      {"pull=0", "pc=0"},
      {"pc=-0.1", ""},
      {"r=0", "r=1"},
      {"r=12", "r=9"},
      {"repeats=2.7", "r=2"},
      {"w=0", ""},
      {"o=-1", ""},
      {"o=3.9", "o=3"},
      {"order=5e9", "o=4294967295"},
      {"ui=5 pos=-3 lean=75 tol=2 fade=-250 contrast=1e9", "ui=3 pos=0 lean=60 fade=-100 contrast=100 tol=1"},
      {"st=1 en=2.5", "st=0 en=0.5"},
      {"start=-0.25", "st=0.75"},
      {"cell=0.9", ""},
      {"hide=yes lock=on keep=true", "hide=1 keep=1 lock=1"},
      {"hide hide=1 hide=0", ""},
      {"set=agent", "set=agent"},
      {"set=agents", ""},
      {"sews=light", "sews=light"},
      {"sews=dark", "sews=dark"},
      {"sews=grey", ""},
      {"border spiral trim stop even cut mitred overlap nobg trimbefore",
       "border spiral trimbefore=1 trim stop even=1 overlap cut mitred nobg"},
      {"cut=0 mitred=no overlap=off nobg=false trimbefore=0 even=0",
       "trimbefore=0 even=0 overlap=0 cut=0 mitred=0 nobg=0"},
      {"cut cut=2", ""},
      {"u=1 ss=0", "u=1 ss=0"},
      {"t=##FF8000", "t=ff8000"},
      {"t=fff", ""},
      {"layout=brick-by-column", "layout=brickcol"},
      {"style=s-stitch", "style=s"},
      {"style=zz", "style=zigzag"},
      {"APPLIQUé step=tackdown join=run", "applique join=run step=tackdown"},
      {"ul=c/edge|z", "ul=center+contour+zigzag"},
      {"ul=none fu=0", "ul=none fu=none"},
      {"ul=none+c", ""},
      {"ul=c+", ""},
      {"fu=r/w", "fu=walk+rows"},
      {"rails=2++3", "rails=2+3"},
      {"rails=+2+3", ""},
      {"rails=1+1", ""},
      {"rails=0+3", ""},
      {"rails=2", ""},
      {"tile=2:3.5", "tile=2:3.5"},
      {"tile=2:3:4", ""},
      {"tile=0:3", ""},
      {"guide=0:0", ""},
      {"guide=0:0:1:1:2:2+10:0", "guide=0:0:1:1:2:2+10:0"},
      {"guide=0:0+10001:0", ""},
      {"guide=0:0+10:0+", ""},
      {"guide=0:0:1+10:0", ""},
      {"guide=" + repeated("1:2", 65), ""},
      {"via=direct", "via=direct"},
      {"via=direct via=", ""},
      {"via=" + repeated("1:2", 2000), "via=" + repeated("1:2", 2000)},
      {"via=" + repeated("1:2", 2001), ""},
      {"motif=0:0+1:1/5:5", "motif=0:0+1:1"},
      {"motif=0:0+1:1/", ""},
      {"motif=5:5", ""},
      {"sett=ff0000:4+#00ff00:2", "sett=ff0000:4+00ff00:2"},
      {"sett=ff0000:0", ""},
      {"sett=" + repeated("ff0000:4", 257), ""},
      {"colors=ff0000+00ff00", "colors=ff0000+00ff00"},
      {"colors=ff0000+", ""},
      {"letters=3t+x+5j", "letters=3t+5j"},
      {"letters=x", ""},
      {"stroke.a=10 a=20", "a=20"},
      {"l=2,5 pc=0,3,a=45,satin tile=1,5:2", "satin a=45 l=2.5 pc=0.3 tile=1.5:2"},
      {"pc_x3D_0_x2C_3", "pc=0.3"},
  };
  for (const Case& c : cases) EXPECT_EQ(written(parse_params(c.text)), c.expected) << c.text;
}

TEST(Settings, OffIsNotUnset) {
  // Off is a value of its own for border, so that it can override a border from elsewhere. For
  // hide, off is the same as unset.
  EXPECT_EQ(parse_params("border=0").border, false);
  EXPECT_EQ(parse_params("border border=2").border, std::nullopt);
  EXPECT_EQ(parse_params("hide=0").hide, std::nullopt);
  EXPECT_EQ(parse_params("lean=0").lean, 0);
}

TEST(Settings, StartLiesBelowOneEvenAHairBelowZero) {
  // Wrapping adds 1, and -1e-20 + 1 rounds to exactly 1, which is outside the range. It has to
  // become 0.
  EXPECT_EQ(parse_params("st=-1e-20").start, 0);
  EXPECT_EQ(parse_params("en=-1e-20").end, 0);
}

TEST(Settings, StrokeTokensWinInStrokeMode) {
  // With the flag set, a "stroke." token beats a plain one even if the plain one comes later:
  // satin beats fill, and 10 beats 20. The plain s=0.4 still counts, as nothing with the prefix
  // sets it.
  EXPECT_EQ(written(parse_params("Stroke.Satin_fill_stroke.a=10_a=20_s=0.4", true)), "satin a=10 s=0.4");
  // Some settings aren't taken from plain tokens in this mode. With the prefix, as below, via is.
  EXPECT_EQ(written(parse_params("via=direct keep=1", true)), "");
  EXPECT_EQ(written(parse_params("stroke.via=direct", true)), "via=direct");
}

TEST(Settings, WritesNumbersShort) {
  // The fields are set directly, because the parser would wrap or refuse some of these values.
  Params params;
  params.angle = -0.0004;
  params.spacing = 0.12345;
  params.lean = -0.0;
  params.start = 0.9999;
  params.guide = {{1, 2, {}, {}}, {1, 2, {}, {0.5, 0}}};
  params.letters.emplace();
  // Three decimals are kept, and -0.0004 loses its minus sign. 0.9999 is written as 1 without
  // wrapping. The zero lean and the empty letters leave no token. In a guide node, zero pairs are
  // dropped from the end, but one in the middle stays to hold its place.
  EXPECT_EQ(written(params), "a=0 s=0.123 st=1 guide=1:2+1:2:0:0:0.5:0");
}

TEST(Settings, JoinThreshold) {
  using Join = std::pair<LetterJoin, double>;
  // The number is brought into 0.5 to 20, though j0 is refused below instead of being raised.
  EXPECT_EQ(parse_join_threshold("j30"), (Join{LetterJoin::Jump, 20}));
  EXPECT_EQ(parse_join_threshold("r0.1"), (Join{LetterJoin::Run, 0.5}));
  for (const char* bad : {"", "j", "j0", "x5", "rinf"})
    EXPECT_EQ(parse_join_threshold(bad), std::nullopt) << bad;
}

TEST(Settings, MergeTakesWhatIsSetAndKeepsAnObjectsOwnThings) {
  Params base = parse_params(
      "fill a=30 s=0.4 border colors=ff0000 guide=0:0+1:1 via=direct step=cover set=agent letters=1t keep=1");
  Params over = parse_params("a=45 border=0");
  // An empty list still counts as set, so it replaces the red of the base.
  over.colors.emplace();
  Params merged = merge_params(base, over);
  // guide, via, step, set, letters and keep of the base are missing here: they belong to one
  // object and aren't handed on.
  Params expected = parse_params("fill a=45 s=0.4 border=0");
  expected.colors.emplace();
  EXPECT_EQ(merged, expected);
  // As the second argument, the same settings keep all of those.
  EXPECT_EQ(merge_params({}, base), base);
}

}  // namespace
}  // namespace purnel
