/*
 * Checks the changes made to SVG text in place, without writing the whole tree anew. Edits are
 * ranges of the old text with their replacements, and attribute edits are made from a parsed tree
 * of that same text. The id tests compare whole texts, so they also show that everything else
 * stays untouched.
 */
#include "document/markup/text_edits.h"

#include <gtest/gtest.h>

#include "document/markup/unique_ids.h"

namespace purnel {
namespace {

TEST(TextEdits, ApplyInTheOrderOfTheTextAndOfTheList) {
  // Offsets refer to the old text, so earlier edits don't shift later ones: "1" and "2" both go in
  // before b, c is dropped and e becomes E.
  EXPECT_EQ(apply_text_edits("abcdef", {{4, 5, "E"}, {1, 1, "1"}, {1, 1, "2"}, {2, 3, ""}}), "a12bdEf");
  // The second one begins inside the first one's range.
  EXPECT_EQ(apply_text_edits("abcdef", {{1, 4, "X"}, {2, 5, "Y"}}), "aXYf");
  EXPECT_EQ(apply_text_edits("abc", {}), "abc");
}

TEST(TextEdits, AttributesKeepTheirQuotes) {
  const char* text = "<svg:g a='1'/>";
  XmlDocument xml = XmlDocument::parse(text);
  std::vector<TextEdit> edits{value_replacement(xml.root().attributes[0], "it's <\"&"),
                              attribute_insertion(xml.root(), "b", "it's\n\"")};
  // A raw line break in an attribute would be read back as a space, hence &#10;.
  EXPECT_EQ(apply_text_edits(text, edits), "<svg:g b=\"it's&#10;&quot;\" a='it&apos;s &lt;&quot;&amp;'/>");
}

std::string unique(const char* text, std::uint64_t counter = 0) {
  return ensure_unique_ids(text, counter);
}

TEST(UniqueIds, TheFirstKeepsItsIdAndGroupsGoFirst) {
  // An old number is replaced, not added to: the second b_#7 becomes b_#2.
  EXPECT_EQ(unique("<svg><path id='a'/><path id='a'/><g id='a'/><path id='b_#7'/><path id='b_#7'/></svg>"),
            "<svg><path id='a_#2'/><path id='a_#3'/><g id='a'/><path id='b_#7'/><path id='b_#2'/></svg>");
  // What exists anywhere is not given again.
  EXPECT_EQ(unique("<svg><defs><path id='a_#2'/></defs><rect id='a'/><rect id='a'/></svg>"),
            "<svg><defs><path id='a_#2'/></defs><rect id='a'/><rect id='a_#3'/></svg>");
  EXPECT_EQ(unique("<svg><path id='a&amp;\"'/><path id='a&amp;\"'/></svg>"),
            "<svg><path id='a&amp;\"'/><path id='a&amp;&quot;_#2'/></svg>");
}

TEST(UniqueIds, NewIdsSayTheSameAndLookTheSame) {
  // "_x10_" would be read as a character, and "satin" be gone with it.
  EXPECT_EQ(unique("<svg><path id='a_satin_x10'/><path id='a_satin_x10'/></svg>"),
            "<svg><path id='a_satin_x10'/><path id='a_satin_x5F_x10_#2'/></svg>");
  // The styles must reach the new id too. In CSS, \23 stands for #, and the space after it keeps
  // the 2 out of the escape.
  EXPECT_EQ(
      unique("<svg><style>g &gt; #a,[id=\"a\"]{}</style><g id='g'><path id='a'/></g><path id='a'/></svg>"),
      "<svg><style>g &gt; #a,g &gt; #a_\\23 2,[id=\"a\"],[id=a_\\23 2]{}</style><g id='g'><path id='a'/></g>"
      "<path id='a_#2'/></svg>");
}

TEST(UniqueIds, UnnamedShapesGetNumbers) {
  // Groups are numbered first: 1 is taken, so g gets 2, then the path 3 and the image 4.
  EXPECT_EQ(
      unique("<svg><s:path d=''/><use id='qm-1'/><g><tspan/><image id=''/></g></svg>"),
      "<svg><s:path id=\"qm-3\" d=''/><use id='qm-1'/><g id=\"qm-2\"><tspan/><image id='qm-4'/></g></svg>");
  EXPECT_EQ(unique("<svg><symbol><path/></symbol><path/></svg>", 8),
            "<svg><symbol><path/></symbol><path id=\"qm-9\"/></svg>");
}

TEST(UniqueIds, WhatAnEntityDrawsStaysAsItIs) {
  const char* text = "<!DOCTYPE svg [<!ENTITY leaf '<path/>'>]><svg>&leaf;</svg>";
  EXPECT_EQ(unique(text), text);
}

TEST(UniqueIds, GeneratedNumbers) {
  // 0 means that the id holds no generated number.
  const std::pair<const char*, std::uint64_t> cases[] = {
      {"qm-lettering-12", 12}, {"qm-7", 7},     {"qm-probe", 0},   {"qm-arc-", 0}, {"qm-+5", 5},
      {"drawing_7_x", 7},      {"drawing_", 0}, {"lettering-4", 0}};
  for (auto [id, number] : cases) EXPECT_EQ(generated_id_number(id), number) << id;
}

}  // namespace
}  // namespace purnel
