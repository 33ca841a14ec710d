/*
 * Checks the reading of BX fonts, from the bytes of a file to glyphs, and the library that finds
 * fonts by name. Helpers build small files in memory out of letters made of stitch lines, so each
 * test can spoil or vary one detail. Damaged letters are dropped while the rest of the font stays
 * usable; a file without usable letters fails with a message. The last tests cover the filled
 * shape of a glyph, files with the same name and the parsing of family lists.
 */
#include "fonts/bx/bx_font.h"

#include <gtest/gtest.h>

#include "base/error.h"
#include "base/files/files.h"
#include "fonts/bx_library.h"
#include "geom/box.h"
#include "support/bx_file.h"
#include "support/temporary_folder.h"

namespace purnel {
namespace {

// One slanted stitch from the ground up to `top`; the height of the letter is then `top` less the
// baseline.
BxFileLetter bar(const std::string& character, double top, int baseline = 0, unsigned order = 0) {
  return {character, {{{0, 0}, {10, top}}}, baseline, order};
}

BxFont font_of(const std::vector<BxFileLetter>& letters) {
  return parse_bx_font(bx_file("A", letters), "");
}

std::string failure(const Bytes& bytes) {
  try {
    parse_bx_font(bytes, "");
  } catch (const Error& error) {
    return error.message();
  }
  // An empty text means that the bytes were read without an error.
  return "";
}

TEST(BxFont, HasTheLettersThatCanBeRead) {
  // Of the four lines two survive: the first loses its repeated point, and the second shrinks to a
  // single point and goes, like the last, which has only one to begin with.
  BxFileLetter lines{
      "\xC9", {{{5, -20}, {5, -20}, {9, 80}}, {{1, 1}, {1, 1}}, {{-3, 0}, {0, 0}}, {{99, 99}}}, -7};
  BxFileLetter bad_flag = bar("B", 10), no_start = bar("C", 10);
  bad_flag.line_flag = 6;
  no_start.line_flag = 0;
  BxFont font =
      font_of({bar("A", 70, 0, 7), bad_flag, lines, no_start, bar("A", 30, 0, 3), bar("", 10), bar("s", 10)});
  // A, É and s remain. The letters with a wrong flag and the one without a character are left out,
  // and the two As count once.
  ASSERT_EQ(font.letters.size(), 3u);
  const BxGlyph& glyph = font.letters.at(U'É');
  EXPECT_EQ(glyph.stitch_lines, (std::vector<Polyline>{{{5, -20}, {9, 80}}, {{-3, 0}, {0, 0}}}));
  // From -3 to 9 makes 12. The height runs from the baseline at -7 to 80, which makes 87.
  EXPECT_EQ(glyph.width(), 12);
  EXPECT_EQ(glyph.height(), 87);
  // A missing letter is replaced by its other case, in both directions. Of the two As, the one
  // with the lower order, 3, wins although it comes later in the file.
  EXPECT_EQ(font.glyph(U'é'), &glyph);
  EXPECT_EQ(font.glyph('A')->height(), 30);
  EXPECT_TRUE(font.glyph('S'));
  EXPECT_FALSE(font.glyph(U'ß'));
}

TEST(BxFont, FindsACharacterOneOrTwoBytesAfterItsTab) {
  using namespace std::string_literals;
  // The suffix `s` keeps the zero bytes; as plain C strings these would end at the first one.
  for (const std::string& gap : {"."s, ".."s, "\0\0"s}) {
    for (const std::string& key : {"\5\0\0\0name\0"s, "\2\0\0\0a\0"s, "\4\0\0\0\7\7"s}) {
      BxFileLetter letter;
      letter.key = gap + key;
      EXPECT_TRUE(font_of({letter}).glyph('H'));
    }
  }
}

TEST(BxFont, IsMeasuredByACapital) {
  EXPECT_EQ(font_of({bar("E", 30), bar("I", 20), bar("H", 10)}).letter_height, 10);
  EXPECT_EQ(font_of({bar("E", 30), bar("I", 20), bar("H", 10, 10)}).letter_height, 20);
  // Without any of those letters the tallest capital counts, accents included, and the taller l is
  // ignored. Only a font without capitals is measured by its tallest small letter.
  EXPECT_EQ(font_of({bar("A", 30), bar("Ä", 40), bar("l", 50)}).letter_height, 40);
  EXPECT_EQ(font_of({bar("a", 30), bar("l", 50)}).letter_height, 50);
}

TEST(BxFont, IsNamedByItsHeaderOrItsFile) {
  // A number in brackets at the end is dropped, but empty brackets or a letter in them stay. The
  // bytes are Windows-1252, where 80 is the euro sign. A name ends at a zero byte, and a blank one
  // gives way to the file name, which loses its number too.
  const std::pair<std::string, std::string> cases[] = {{"  Block (12) ", "Block"},
                                                       {"Caf\xE9\t\x80", "Café€"},
                                                       {"A ()", "A ()"},
                                                       {"A (b)", "A (b)"},
                                                       {" ", "File"},
                                                       {std::string("A\0B", 3), "A"}};
  for (const auto& [written, name] : cases) EXPECT_EQ(parse_bx_font(bx_file(written), "File (2)").name, name);
}

TEST(BxFont, SaysWhyItCannotBeRead) {
  Bytes cut = bx_file("A");
  cut.resize(cut.size() - 20);
  // The counts are little-endian: 0x2711 is 10,001, one more than allowed, while 0x2710 is 10,000
  // and passes that check, only to find no letters behind it.
  const std::pair<Bytes, std::string> cases[] = {
      {to_bytes("BX002"), "not a BX font"},
      {to_bytes("BX001"), "its letters aren't there"},
      {cut, "unpacking its letters"},
      {bx_file_around("A", {1, 0, 0}), "empty"},
      {bx_file_around("A", {0x11, 0x27, 0, 0}), "10001 letters"},
      {bx_file_around("A", {0x10, 0x27, 0, 0}), "no letters"},
      {bx_file("A", {bar("H", 10, 20)}), "its letters have no height"}};
  for (const auto& [bytes, words] : cases) EXPECT_TRUE(failure(bytes).starts_with(words)) << failure(bytes);
}

TEST(BxFont, GivesUpOnRecordsThatAllFailLate) {
  // Every third number begins a record of 131,074 points, whose flags are the same numbers but for one.
  ByteWriter stream;
  stream.u32_le(1);
  for (int i = 1; i <= 150'000; ++i) {
    // There are three numbers a round, so a 4 stands at every 120,000th. No run of 131,074 numbers
    // can avoid one, and reading each record up to that point would take very long without a limit
    // on the total.
    for (unsigned number : {2, 2, i % 40'000 == 0 ? 4 : 0x20002}) stream.u32_le(number);
  }
  EXPECT_EQ(failure(bx_file_around("A", stream.take())), "its unpacked letters exceed the size limit");
}

TEST(BxGlyph, CoversWhatItsStitchesCover) {
  auto fill = [](std::vector<Polyline> lines) {
    return font_of({{"H", std::move(lines), -1}}).glyph('H')->fill();
  };
  EXPECT_EQ(fill({{{0, 0}, {400, 0}}, {{0, 20}, {400, 20}}}).size(), 1u);
  EXPECT_EQ(fill({{{0, 0}, {400, 0}}, {{0, 40}, {400, 40}}}).size(), 2u);
  Shape frame = fill({{{0, 0}, {480, 0}, {480, 200}, {0, 200}, {0, 0}}});
  // The outer edge and the hole inside it.
  EXPECT_EQ(frame.size(), 2u);
  EXPECT_EQ(box_around(frame), (Box{{0, 0}, {490, 210}}));
  for (Point corner : {Point{481, 0}, Point{20, 0}, Point{30'000, 30'000}})
    EXPECT_EQ(box_around(fill({{{0, 0}, corner}})), grown({{0, 0}, corner}, 10));
}

TEST(FontLibrary, TakesTheLastFileOfANameThatCanBeRead) {
  const TemporaryFolder folder;
  std::vector<std::filesystem::path> files = {folder.path() / "gone"};
  // The names differ only in case, apart from Zé. The last file has no letters and can't be read,
  // so the third file, "script", is the last that counts.
  for (const Bytes& bytes : {bx_file("Script"), bx_file("Zé"), bx_file("script"), bx_file("SCRIPT", {})})
    write_file(files.emplace_back(folder.path() / std::to_string(files.size())), bytes);
  FontLibrary library(files);
  EXPECT_EQ(library.names(), (std::vector<std::string>{"script", "Zé"}));
  // The missing file and the one without letters aren't counted; the replaced "Script" is.
  EXPECT_EQ(library.registrations(), 3u);

  // The fonts must be found without their files, so the library can't put off reading them until
  // here.
  std::filesystem::remove_all(folder.path());
  EXPECT_EQ(library.find(" sCript ")->name, "script");
  // Case is ignored for plain Latin letters but not for É.
  EXPECT_FALSE(library.find("ZÉ"));
}

TEST(FontLibrary, ReadsTheFirstFamilyOfAList) {
  // A comma inside quotes belongs to the name, and a backslash makes the next quote part of it. A
  // quote that is never closed ends with the list.
  const std::pair<std::string, std::string> cases[] = {
      {" A b , c", "A b"}, {"'a, \\'b', serif", "a, 'b"}, {"\"a'\\", "a'"}, {", a", ""}};
  for (const auto& [list, name] : cases) EXPECT_EQ(first_family(list), name);
}

}  // namespace
}  // namespace purnel
