/*
 * Parses small documents and compares names, values, ranges and fault messages with what the
 * source holds. Ranges are tested by cutting them out of the source with `slice`. Faults go
 * through `fault_of`, where an empty text means that parsing succeeded.
 */
#include "base/encodings/xml.h"

#include <gtest/gtest.h>

#include "base/error.h"

namespace purnel {
namespace {

// `end` is exclusive, and both ends count bytes from the start of the source, byte-order mark
// included.
std::string_view slice(std::string_view text, TextRange range) {
  return text.substr(range.start, range.end - range.start);
}

TEST(Xml, KnowsWhereEverythingStands) {
  // The declaration says latin1, but the byte-order mark and the é are UTF-8, and the é must come
  // out intact.
  std::string_view text =
      "\xef\xbb\xbf<?xml version='1.0' encoding='latin1'?><!-- <b> -->\r\n"
      "<s:svg xmlns:s = 'urn:s'\n a=\"x &lt; é\"><s:g id = 'a>b'/>one<!-- / -->two "
      "&amp;\r\n<![CDATA[<3]]></s:svg >";
  XmlDocument xml = XmlDocument::parse(text);
  // The root, the group and two texts. A comment makes no node but parts the texts around it; a
  // reference or a CDATA section doesn't part them.
  ASSERT_EQ(xml.nodes().size(), 4U);

  const XmlNode& root = xml.root();
  EXPECT_EQ(root.name, "svg");
  EXPECT_EQ(root.prefix, "s");
  EXPECT_EQ(root.namespace_uri, "urn:s");
  EXPECT_EQ(slice(text, root.end_tag), "</s:svg >");
  EXPECT_EQ(root.range, (TextRange{root.start_tag.start, text.size()}));
  const XmlAttribute* a = XmlDocument::attribute(root, "a");
  ASSERT_NE(a, nullptr);
  // The value is decoded, while its range still covers the raw `&lt;`.
  EXPECT_EQ(a->value, "x < é");
  EXPECT_EQ(slice(text, a->value_range), "x &lt; é");

  const XmlNode& group = xml.node(root.first_child);
  EXPECT_EQ(slice(text, group.range), "<s:g id = 'a>b'/>");
  // In an element that closes itself the start tag is the whole element, and the end tag is an
  // empty range behind it.
  EXPECT_EQ(group.start_tag, group.range);
  EXPECT_EQ(group.end_tag, (TextRange{group.range.end, group.range.end}));
  EXPECT_EQ(slice(text, group.attributes[0].whole), "id = 'a>b'");
  EXPECT_EQ(group.attributes[0].quote, '\'');

  EXPECT_EQ(xml.node(2).text, "one");
  // The line break becomes a single `\n` in the text, but the range keeps both of its bytes.
  EXPECT_EQ(xml.node(3).text, "two &\n<3");
  EXPECT_EQ(slice(text, xml.node(3).range), "two &amp;\r\n<![CDATA[<3]]>");
  EXPECT_EQ(root.last_child, 3U);
}

TEST(Xml, ResolvesDeclaredEntities) {
  std::string_view text =
      "<!DOCTYPE svg [<!ENTITY ns 'urn:x'><!ENTITY part '<g id=\"in\"><a/></g>'>"
      "<!ATTLIST svg xmlns:y CDATA #FIXED 'urn:y'>]>"
      "<svg xmlns=\"&ns;\">&part;<y:b/><c/></svg>";
  XmlDocument xml = XmlDocument::parse(text);
  EXPECT_EQ(xml.root().namespace_uri, "urn:x");
  // The fixed `xmlns:y` from the DTD isn't listed as an attribute, yet it gives `y:b` its
  // namespace below.
  EXPECT_EQ(xml.root().attributes.size(), 1U);
  const XmlNode& inside = xml.node(1);
  EXPECT_TRUE(inside.from_entity);
  // What comes out of an entity has no place of its own in the source, so its range is that of the
  // reference.
  EXPECT_EQ(slice(text, inside.range), "&part;");
  EXPECT_EQ(slice(text, inside.attributes[0].whole), "&part;");
  EXPECT_EQ(inside.attributes[0].value, "in");
  EXPECT_TRUE(xml.node(2).from_entity);
  EXPECT_EQ(xml.node(3).namespace_uri, "urn:y");
  EXPECT_FALSE(xml.node(3).from_entity);
  EXPECT_EQ(slice(text, xml.node(4).range), "<c/>");
}

TEST(Xml, KeepsItsTextsWhenItMoves) {
  XmlDocument from = XmlDocument::parse("<a b='&#99;'/>");
  // The value `c` is decoded from `&#99;` and so is no slice of the source; it must survive the
  // move.
  XmlDocument to = std::move(from);
  EXPECT_EQ(to.root().name, "a");
  EXPECT_EQ(to.root().attributes[0].value, "c");
}

std::string fault_of(std::string_view text) {
  try {
    XmlDocument::parse(text);
  } catch (const Error& error) {
    return error.message();
  }
  return "";
}

TEST(Xml, NamesTheLineOfAFault) {
  EXPECT_EQ(fault_of("<a>\n<b>\n</a>"), "line 3: mismatched tag");
  EXPECT_EQ(fault_of(""), "line 1: no element found");
  EXPECT_EQ(fault_of("<a>\xff</a>"), "line 1: not well-formed (invalid token)");
}

TEST(Xml, TellsHowToWriteWhatLooksLikeMarkup) {
  for (const char* text : {"<a>Oma & Opa</a>", "<a>R&D</a>", "<a b='R&D'/>"})
    EXPECT_EQ(fault_of(text), "line 1: for \"&\" in a text, write \"&amp;\"") << text;
  for (const char* text : {"<a>I <3 you</a>", "<a>1 < 2</a>", "<a>Tom<Jerry</a>"})
    EXPECT_EQ(fault_of(text), "line 1: for \"<\" in a text, write \"&lt;\"") << text;
  // Other faults keep the plain message, without advice on how to write it.
  EXPECT_EQ(fault_of("<a b=5/>"), "line 1: not well-formed (invalid token)");
}

std::string repeated(std::string_view piece, int times) {
  std::string text;
  for (int i = 0; i < times; ++i) text += piece;
  return text;
}

TEST(Xml, RefusesBombs) {
  EXPECT_EQ(fault_of(repeated("<a>", 1000) + repeated("</a>", 1000)), "");
  // The tags are never closed, yet the depth is the fault that is reported.
  EXPECT_EQ(fault_of(repeated("<a>", 100000)), "line 1: elements are nested more than 1,000 deep");

  std::string laughs = "<!DOCTYPE a [<!ENTITY l0 '<b/>'>";
  std::string chain = "<!DOCTYPE a [<!ENTITY l0 'x'>";
  for (int i = 1; i < 100000; ++i) {
    std::string before = "&l" + std::to_string(i - 1) + ";";
    std::string declaration = "<!ENTITY l" + std::to_string(i) + " '";
    if (i < 30) laughs += declaration + repeated(before, 10) + "'>";
    // In `laughs` each entity holds ten of the one before, so `l29` would give 10^29 elements. In
    // `chain` each holds just one: nothing grows, but the references nest 99,999 deep.
    chain += declaration + before + "'>";
  }
  EXPECT_NE(fault_of(laughs + "]><a>&l29;</a>").find("amplification"), std::string::npos);
  EXPECT_EQ(fault_of(chain + "]><a>&l99999;</a>"), "line 1: too many entities refer to others");
}

}  // namespace
}  // namespace purnel
