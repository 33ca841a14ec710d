#include <gtest/gtest.h>

#include "document/writing/write_back.h"
#include "support/letterings.h"

namespace purnel {
namespace {

/// Capitals of 5 mm.
const std::string small = "font-family='Liberation Sans' font-size='7'";
const std::string large = "font-family='Liberation Sans' font-size='9'";
const std::string bold = "font-family='Liberation Sans' font-weight='bold' font-size='15'";

StitchKind kind_of_first(const std::string& content) {
  return design_of(content).objects.at(0).params.kind.value();
}

TEST(SatinText, HasFineStrokesOrLowCapitals) {
  using enum StitchKind;
  const std::pair<std::string, StitchKind> cases[] = {
      {"<text " + small + ">lj</text>", Satin},
      {"<text " + large + ">ace</text>", Satin},
      {"<text " + bold + ">ace</text>", Fill},
      {"<text " + large + ">I ♥♥♥♥♥</text>", Satin},
      {"<text " + large + ">♥</text>", Fill},
      {"<text " + bold + " transform='rotate(30) scale(5 .5)'>H</text>", Satin},
      {"<text " + bold + ">Large<tspan x='0' y='9' font-size='5'>small</tspan></text>", Satin},
      {"<text " + bold + ">Large<tspan x='0' y='9' font-size='5'> </tspan></text>", Fill},
      {"<text " + small + " id='a_fill'>H</text>", Fill},
      {"<g id='fill'><text " + small + ">H</text></g>", Fill},
      {"<text " + small + " id='a' data-purnel-stitches='M0 0 10 0 10 10'>H</text>", Fill},
      {"<path d='M0 0h1v5h-1z'/>", Fill}};
  for (const auto& [content, kind] : cases) EXPECT_EQ(kind_of_first(content), kind) << content;
}

TEST(SatinText, HasLowCapitalsByItsFontNotByItsLetters) {
  EXPECT_TRUE(design_of("<text " + small + ">ace</text>").objects.at(0).has_tiny_letters);
  EXPECT_FALSE(design_of("<text " + large + ">ace</text>").objects.at(0).has_tiny_letters);
}

TEST(SatinText, IsSmallTextFirstWhereThereIsTooMuch) {
  std::string page;
  for (int i = 0; i < 40; ++i) {
    const std::string size = std::to_string(10 + i * 0.01);
    page += "<text y='" + std::to_string(i * 2) + "' font-family='Liberation Serif' font-size='" + size +
            "'>Sphinx of black quartz, judge my vow</text>";
  }
  const Document document = design_of(page + "<text " + small + ">small</text>");
  EXPECT_EQ(document.objects.front().params.kind, StitchKind::Fill);
  EXPECT_EQ(document.objects.back().params.kind, StitchKind::Satin);
}

TEST(SatinText, HasFewerWordsWhereTheirLettersAreJoined) {
  auto kind_of_words = [](int count, const std::string& spacing) {
    std::string words;
    for (int i = 0; i < count; ++i) words += std::to_string(1234 + 7 * i) + ' ';
    return kind_of_first("<text font-family='Liberation Serif' font-size='10' letter-spacing='" + spacing +
                         "'>" + words + "</text>");
  };
  EXPECT_EQ(kind_of_words(300, "0"), StitchKind::Satin);
  EXPECT_EQ(kind_of_words(300, "-2"), StitchKind::Fill);
  EXPECT_EQ(kind_of_words(90, "-2"), StitchKind::Satin);
}

TEST(SatinText, NamesNoStitchInTheText) {
  Document document = design_of("<text id='a_a=5' " + small + ">H</text>");
  sync_source(document);
  EXPECT_NE(document.source.find("id='a_a=5'"), std::string::npos) << document.source;
  EXPECT_EQ(document.objects[0].params.kind, StitchKind::Satin);
}

TEST(SatinText, IsMeasuredAnewWhereALetteringIsSetAnew) {
  for (const auto& [size, kind] : {std::pair{"20", StitchKind::Fill}, {"5", StitchKind::Satin}}) {
    for (const std::string& stand_in : {small, bold}) {
      const std::string id = lettering_id("a", std::string("font=Liberation Sans;size=") + size, "HI");
      Document document = design_of("<text id='" + id + "' y='50' " + stand_in + ">H</text>");
      EXPECT_EQ(document.objects.at(0).params.kind, kind) << size;
      EXPECT_FALSE(named_kind(document.objects[0])) << size;
    }
  }
}

}  // namespace
}  // namespace purnel
