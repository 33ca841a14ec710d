#include <gtest/gtest.h>

#include "document/lettering/id_tokens.h"
#include "document/lettering/option_text.h"
#include "document/lettering/read_lettering.h"
#include "document/writing/write_back.h"
#include "fonts/families.h"
#include "support/letterings.h"

namespace purnel {
namespace {

Lettering parsed(const std::string& options) {
  return parse_lettering_attr(options, "Hi", {}, StitchKind::Fill);
}

TEST(LetteringOptions, FallBackFieldByField) {
  const std::string usual = "size=8;spacing=0.4;arc=0;bold=1;italic=0";
  const std::pair<std::string, std::string> cases[] = {
      {"", usual},
      {"size=0.5;spacing=inf;arc=x;bold=true;italic=1", "size=1;spacing=0;arc=0;bold=0;italic=1"},
      {"size=12;size=x;size= 3;Size=4;size", "size=12;spacing=0.4;arc=0;bold=1;italic=0"},
      {"leading=2;leading=x;align=left;align=justify;case=Upper;link=t2;offset=1;end=1", usual},
      {"leading=9;align=end;hscale=10;vscale=900", usual + ";leading=5;align=right;hscale=20;vscale=400"},
      {"case=title;like=script;link=j0.1", usual + ";case=title;like=script;link=j0.5"},
      {"kern=1:1;kern=+2:0.5,x:1,-2:3,7:,:5,4:-0.2", usual + ";kern=2:0.5,4:-0.2"}};
  for (const auto& [options, written] : cases)
    EXPECT_EQ(lettering_options_text(parsed("font=Lost;" + options)), "font=Lost;" + written) << options;

  EXPECT_EQ(parsed("").font, default_font_family());
  EXPECT_EQ(parsed("font=").font, "");
  EXPECT_TRUE(lettering_options_text(parsed("font=Liberation Mono;like=serif")).ends_with(";like=mono"));
}

TEST(LetteringCase, PartsWordsAtBlanksAndLinesOnly) {
  EXPECT_EQ(apply_letter_case(LetterCase::Title, " hello  wORLD\naGAIN-ßa ßa"),
            " Hello  World\nAgain-ßa SSa");
  EXPECT_EQ(apply_letter_case(LetterCase::Upper, "Maß"), "MASS");
}

TEST(LetteringIds, HoldAWholeLettering) {
  Lettering lettering = parsed("font=A_b, c;size=9;offset=0.25;flip=1;end=0.5;link=r2");
  lettering.text = " Grüße_1\n%41;";
  lettering.path = parse_svg_path_data("M0 0C10 -50 90 -50 100 0");
  std::vector<std::string> tokens = lettering_attr_text(lettering);
  EXPECT_EQ(tokens.at(1), "txt=%20Gr%C3%BC%C3%9Fe%5F1%0A%2541%3B");
  EXPECT_EQ(lettering_from_id("name_" + tokens[0] + "_" + tokens[1] + "_txt=no", {}, StitchKind::Fill),
            lettering);

  EXPECT_FALSE(lettering_from_id("type=a", {}, StitchKind::Fill));
  EXPECT_FALSE(lettering_from_id("type=a_txt=%20%0A%01", {}, StitchKind::Fill));
  EXPECT_FALSE(lettering_from_id(lettering_id("a", "path=M0 0L1 1", "b"), {}, StitchKind::Fill)->path);
  EXPECT_EQ(percent_decode_id_text("%zz%c3%bc%00%1B%EF%BF%BF%FF%41%4"), "%zzü\uFFFDA%4");
}

TEST(LetteringElements, GiveTheirLinesAsSvgSetsThem) {
  const std::pair<std::string, std::string> cases[] = {
      {"><tspan>  a\tb</tspan>x<tspan> <a>c</a> </tspan>", "a b\n c"},
      {"><tspan>a </tspan><tspan/><tspan> b</tspan>", "a\n\n b"},
      {"xml:space='preserve'><tspan> a  </tspan><tspan>b</tspan>", " a  \nb"},
      {">a <a>b</a>", "a b"}};
  for (const auto& [rest, text] : cases) {
    Document document = design_of("<text data-qm-lettering='size=5' " + rest + "</text><text>z</text>");
    EXPECT_EQ(object_lettering(document, 0).value().text, text) << rest;
    EXPECT_FALSE(object_lettering(document, 1));
  }
}

TEST(LetteringElements, AreWrittenIntoTheirIds) {
  Document document =
      design_of("<text id='Name_type=old_txt=old' data-qm-lettering='font=Lost;size=5'>Al</text>");
  sync_source(document);
  EXPECT_EQ(document.objects.at(0).id,
            lettering_id("Name", "font=Lost;size=5;spacing=0.4;arc=0;bold=1;italic=0", "Al"));
}

}  // namespace
}  // namespace purnel
