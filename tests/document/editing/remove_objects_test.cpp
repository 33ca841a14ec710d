#include "document/editing/remove_objects.h"

#include <gtest/gtest.h>

#include "base/error.h"
#include "document/reading/reload.h"
#include "document/writing/write_back.h"

namespace purnel {
namespace {

std::vector<std::uint64_t> uids(const Document& document) {
  std::vector<std::uint64_t> uids;
  for (const DesignObject& object : document.objects) uids.push_back(object.uid);
  return uids;
}

using Uids = std::vector<std::uint64_t>;

TEST(RemoveObjects, ChangesTheTextAsLittleAsItCan) {
  std::string start = "<svg><g id='g'>";
  std::string leaf = "<path id='leaf' style='fill:#f00; Stroke:#000;stroke-width:2' d='M0 0H9V9Z'/>";
  std::string plain = "<rect id='plain' width='9' height='9' stroke='red'/>";
  std::string end = "</g></svg>";
  struct Case {
    std::vector<std::size_t> indices;
    std::string text;
    Uids left;
  };
  const Case cases[] = {
      {{1}, start + "<path id='leaf' style='fill:#f00;stroke:none' d='M0 0H9V9Z'/>" + plain + end, {0, 2, 3}},
      {{3},
       start + leaf + "<rect style=\"stroke:none\" id='plain' width='9' height='9' stroke='red'/>" + end,
       {0, 1, 2}},
      {{2}, start + leaf + plain + end, {0, 1, 3}},
      {{1, 0, 1}, start + plain + end, {2, 3}},
      {{0, 1, 3},
       start + "<rect style=\"stroke:none\" id='plain' width='9' height='9' stroke='red'/>" + end,
       {2}},
      {{}, start + leaf + plain + end, {0, 1, 2, 3}}};
  for (const Case& each : cases) {
    Document document = document_from_svg(start + leaf + plain + end, "");
    remove_objects(document, each.indices);
    EXPECT_EQ(document.source, each.text);
    EXPECT_EQ(uids(document), each.left);
    // They stay away when the design is read again, and when it is written back first.
    replace_source(document, document.source);
    EXPECT_EQ(uids(document), each.left);
    sync_source(document);
    EXPECT_EQ(uids(document), each.left) << document.source;
  }
}

TEST(RemoveObjects, OneCopyGoesAndTheOthersStay) {
  Document document = document_from_svg(
      "<svg><defs><path id='a' d='M0 0H9V9Z' stroke='red'/></defs><use href='#a'/><use href='#a' "
      "x='9'/></svg>",
      "");
  std::string source = document.source;
  remove_objects(document, {0, 1});
  EXPECT_EQ(document.source, source);
  replace_source(document, source);
  EXPECT_EQ(uids(document), (Uids{2, 3}));
}

TEST(RemoveObjects, WhatHangsOnAPathStays) {
  for (std::string rest : {"marker-end='url(#m)'/><marker id='m'><rect width='2' height='2'/></marker>",
                           "/><text><textPath href='#a'>Ab</textPath></text>"}) {
    Document document =
        document_from_svg("<svg><path id='a' d='M0 0H90' fill='none' stroke='red' " + rest + "</svg>", "");
    remove_objects(document, {0});
    sync_source(document);
    EXPECT_EQ(uids(document), Uids{1}) << document.source;
  }
}

TEST(RemoveObjects, RefusesWhatIsNotThere) {
  Document document = document_from_svg("<svg><path id='a' d='M0 0H9V9Z'/></svg>", "");
  EXPECT_THROW(remove_objects(document, {0, 7}), Error);
  EXPECT_EQ(document.objects.size(), 1U);
}

}  // namespace
}  // namespace purnel
