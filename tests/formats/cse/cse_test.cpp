#include "formats/cse/cse.h"

#include <gtest/gtest.h>

#include "base/encodings/zip.h"
#include "base/error.h"
#include "formats/dst.h"
#include "support/commands.h"

namespace purnel {
namespace {

const OutputFile stitches{
    "Design/STITCHES.dst",
    write_dst("Rose", commands("S(1,0) S(2,0) S(3,0) S(4,0) C(4,0) S(5,0) S(6,0) S(7,0) E(7,0)"))};

constexpr std::string_view manifest =
    "\uFEFF\uFEFF<manifest><StitchData>x\\stitches.DST</StitchData><Palette>colors.xml</Palette>"
    "<Thread>Thread1.xml</Thread><thread><x/></thread><thread> thread2.xml </thread></manifest>";

constexpr std::string_view palette =
    "<palette>"
    "<LabColor id=' white '><L>100</L></LabColor><labcolor ID='grey'><L>50,0</L><A>0</A><B>0</B></labcolor>"
    "<labcolor id='dark'><L>20</L></labcolor><labcolor id='light'><L>80</L></labcolor>"
    "<gradient id='fade'><gradientstop><Position>1</Position><Swatch>light</Swatch></gradientstop>"
    "<gradientstop><Position>0</Position><Swatch>dark</Swatch></gradientstop></gradient>"
    "<striped id='rings'><OneStripe><Swatch>fade</Swatch></OneStripe></striped>"
    "<striped id='circle'><stripe><Swatch>circle</Swatch></stripe></striped>"
    "</palette>";

std::string section(std::string_view start, std::string_view swatch) {
  return "<section><StartStitch>" + std::string(start) + "</StartStitch><Swatch>" + std::string(swatch) +
         "</Swatch></section>";
}

/// Each block as its colour and number of stitches after its first hole.
std::string blocks_of(const MachineDesign& design) {
  std::string text;
  for (const MachineColorBlock& block : design.blocks) {
    std::size_t count = 0;
    for (const MachineRun& run : block.runs) count += run.points.size() - 1;
    text += hex_text(block.color) + "×" + std::to_string(count) + " ";
  }
  return text;
}

std::string read_with(const std::string& thread1, const std::string& thread2) {
  std::vector<OutputFile> files{{"Manifest.xml", to_bytes(manifest)},
                                stitches,
                                {"a/colors.xml", to_bytes(palette)},
                                {"Thread1.xml", to_bytes("<t>" + thread1 + "</t>")},
                                {"b/THREAD2.xml", to_bytes("<t>" + thread2 + "</t>")}};
  return blocks_of(read_cse(zip_bytes(files)));
}

TEST(Cse, EachStretchOfAThreadBecomesABlock) {
  // Counted over the whole design: the second thread begins at stitch 5.
  EXPECT_EQ(
      read_with(section("2", "grey") + section("0", "white"), section("5", "dark") + section("7", "light")),
      "#ffffff×1 #777777×2 #303030×1 #c6c6c6×1 ");
  // Counted from the start of each thread.
  EXPECT_EQ(read_with(section("0", "white"), section("0", "white") + section("2", "grey")),
            "#ffffff×3 #ffffff×1 #777777×1 ");
  // What leads nowhere keeps the DST's colours.
  EXPECT_EQ(read_with(section("0", "circle"), section("0", "unknown")), "#1e1e1e×3 #c82828×2 ");
}

TEST(Cse, GradientsAndStripesShowOneColourAndSaySo) {
  std::vector<OutputFile> files{{"Manifest.xml", to_bytes(manifest)},
                                stitches,
                                {"colors.xml", to_bytes(palette)},
                                {"thread1.xml", to_bytes("<t>" + section("0", "rings") + "</t>")}};
  MachineDesign design = read_cse(zip_bytes(files));
  EXPECT_EQ(blocks_of(design), "#777777×3 #c82828×2 ");
  ASSERT_EQ(design.warnings.size(), 1U);
  EXPECT_EQ(design.warnings[0].substr(0, 39), "Its thread changes color as it sews (a ");
}

TEST(Cse, ReadsUtf16OfEitherByteOrder) {
  for (bool big_endian : {false, true}) {
    Bytes text;
    for (char16_t unit :
         std::u16string_view(u"\uFEFF<manifest><StitchData>\u00E9\U0001F339.dst</StitchData></manifest>")) {
      text.push_back(static_cast<std::uint8_t>(big_endian ? unit >> 8 : unit));
      text.push_back(static_cast<std::uint8_t>(big_endian ? unit : unit >> 8));
    }
    std::vector<OutputFile> files{{"Manifest.xml", text},
                                  {"other.dst", write_dst("Other", commands("S(1,0) S(2,0) E(2,0)"))},
                                  {"\u00E9\U0001F339.dst", stitches.bytes}};
    EXPECT_EQ(blocks_of(read_cse(zip_bytes(files))), "#1e1e1e×3 #c82828×2 ");
  }
}

// Every element looks through all that lies below it: without a limit a file of 2 KB takes a minute.
TEST(Cse, ElementsNestedTooDeepCostTheColours) {
  auto colors_at_depth = [](int depth) {
    std::string thread = section("0", "white");
    for (int i = 0; i < depth; ++i) thread = "<b>" + thread + "</b>";
    return read_with(thread, "");
  };
  EXPECT_EQ(colors_at_depth(10), "#ffffff×3 #c82828×2 ");
  EXPECT_EQ(colors_at_depth(30), "#1e1e1e×3 #c82828×2 ");
}

TEST(Cse, SaysWhyAFileIsNoDesign) {
  struct Case {
    std::vector<OutputFile> files;
    const char* message;
  };
  const Case cases[] = {
      {{}, "not a Coloreel CSE file (it has no Manifest.xml)"},
      {{{"Manifest.xml", to_bytes("<a>")}}, "the CSE file's Manifest.xml can't be read: "},
      {{{"Manifest.xml", to_bytes("<LibraryManifest/>")}, stitches},
       "this is a Coloreel color library (CSL), not a design: it has no stitches"},
      {{{"Manifest.xml", to_bytes("<a/>")}}, "the CSE file has no stitches in it (no DST)"},
      {{{"Manifest.xml", to_bytes("<a/>")}, {"x.dst", to_bytes("")}}, "reading the stitches in the CSE file"},
  };
  for (const Case& c : cases) {
    try {
      read_cse(zip_bytes(c.files));
      ADD_FAILURE() << c.message;
    } catch (const Error& error) {
      EXPECT_TRUE(error.message().starts_with(c.message)) << error.message();
    }
  }
  Bytes cut = zip_bytes({{{"Manifest.xml", to_bytes("<a/>")}, stitches}});
  cut.resize(cut.size() - 1);
  EXPECT_THROW(read_cse(cut), Error);
}

}  // namespace
}  // namespace purnel
