/*
 * Checks that `sync_source` writes the state of the objects into the ids and attributes of the SVG
 * text without altering what is sewn. The tests read a page, often change objects in memory, sync,
 * and then compare `summary` before and after or look for exact pieces of the new text. Several
 * sync twice, because the second pass must find nothing to do. Others cover shared or taken ids,
 * references from CSS and `use`, and the resizing of the page to a hoop.
 */
#include "document/writing/write_back.h"

#include <gtest/gtest.h>

#include "params/text/settings_text.h"

namespace purnel {
namespace {

// The tag is left open so that a test can add attributes before closing it. The origin is in the
// middle of the page, and a unit is 1 mm.
constexpr const char* mm_page =
    "<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"100mm\" height=\"100mm\" viewBox=\"-50 -50 100 100\"";

std::string page(const std::string& content) {
  return std::string(mm_page) + ">" + content + "</svg>";
}

/// What the user sees of a design: its objects in sewing order.
std::vector<std::string> summary(const Document& document) {
  std::vector<std::string> lines;
  for (const DesignObject& object : document.objects) {
    std::string line = std::to_string(object.uid) + " " + hex_text(object.thread_rgb);
    // Works on a copy, since order and thread are removed: the place in the list and the colour at
    // the start of the line already tell them.
    Params params = object.params;
    params.order.reset();
    params.thread.reset();
    for (const std::string& token : params_text(params)) line += " " + token;
    // These are not written where they are off.
    if (params.border == false) line += " border=0";
    if (params.lean == 0) line += " lean=0";
    if (params.spiral == false) line += " spiral=0";
    if (params.trim == false) line += " trim=0";
    if (params.stop == false) line += " stop=0";
    lines.push_back(line);
  }
  return lines;
}

TEST(WriteBack, FirstTimeSettlesTheIdsAndThenNothingChanges) {
  std::string content =
      "<g id=\"Layer 1\"><g id=\"Flower_a=30\"><path id=\"leaf\" d=\"M-20 -20H0V0H-20Z\" fill=\"#f00\" "
      "stroke=\"#000\" stroke-width=\"2\"/><path id=\"stem_o=1\" d=\"M5 5V25\" fill=\"none\" stroke=\"#0a0\" "
      "stroke-width=\".5\"/><path id=\"leaf\" d=\"M10 -20H20V-10H10Z\" fill=\"#00f\"/></g></g>";
  Document document = document_from_svg(page(content), "");
  std::vector<std::string> before = summary(document);
  sync_source(document);
  // The places are counted afresh over all objects. The stem, the only one with a place of its
  // own, comes first with o=0; the fill and outline of the first leaf get 1 and 2, the second leaf
  // 3. The angle of the group is spelled out in each id, and the two leaves no longer share one.
  // `mm_page + 4` skips "<svg", so that the settings can go in front of the old attributes.
  EXPECT_EQ(document.source,
            "<svg data-purnel=\"fabric=standard overlaps=1 hat=0 hoop=100x100\"" + std::string(mm_page + 4) +
                "><g id=\"Layer 1\"><g id=\"Flower_a=30\"><path "
                "id=\"leaf_a=30_o=1_stroke.a=30_stroke.o=2\" d=\"M-20 -20H0V0H-20Z\" "
                "fill=\"#f00\" stroke=\"#000\" stroke-width=\"2\"/><path id=\"stem_a=30_o=0\" d=\"M5 5V25\" "
                "fill=\"none\" stroke=\"#0a0\" stroke-width=\".5\"/><path id=\"leaf_a=30_o=3\" d=\"M10 "
                "-20H20V-10H10Z\" fill=\"#00f\"/></g></g></svg>");
  EXPECT_EQ(summary(document), before);
  std::uint64_t generation = document.source_generation;
  sync_source(document);
  // An unchanged generation shows that the second sync didn't replace the text at all, not just
  // that it wrote the same.
  EXPECT_EQ(document.source_generation, generation);
}

TEST(WriteBack, KeepsWhatAGroupSaysOtherwise) {
  // In each case an id must say something its surroundings contradict or can't express. The first
  // two, for example, switch off in the shape what the group switches on, and an omitted "off"
  // would let the group's setting through again.
  const char* contents[] = {
      "<g id='g_border_lean=9_spiral_trim_stop_t=ff0000'><path "
      "id='a_border=0_lean=0_spiral=0_trim=0_stop=0_t=00ff00' "
      "d='M0 0H9V9Z' fill='#0f0' stroke='#0f0'/></g>",
      "<g id='g_stroke.border_stroke.a=5_a=6_stroke.trimbefore=1'><path "
      "id='a_border=0_a=7_trimbefore=0_guide=0:0+1:1' "
      "d='M0 0H9' fill='none' stroke='#0f0'/></g>",
      // A group that is sewn first.
      "<path id='a' d='M0 0H9V9Z'/><g id='g_o=1'><path id='b' d='M0 0H9V9Z'/><path id='c' d='M0 "
      "0H9V9Z'/></g>",
      // Shown in two groups, of which one has an angle.
      "<defs><path id='a' d='M0 0H9V9Z'/></defs><g id='g_a=5'><use href='#a'/></g><g id='h'><use "
      "href='#a'/></g>"
      "<path id='x_o=1' d='M0 0H9V9Z'/>",
      // References that don't spell the id as it stands.
      "<path id='é' d='M0 0H9V9Z'/><use href='#%C3%A9'/><path id='b' d='M0 0H9V9Z'/><use href=' #b '/>",
      // Different shapes that share an id no edit can tell apart.
      "<defs><g id='d'><path id='a' d='M0 0H9V9Z'/><path id='a' d='M0 0H5V9Z'/></g></defs><use href='#d'/>"};
  for (const char* content : contents) {
    Document document = document_from_svg(page(content), "");
    std::vector<std::string> before = summary(document);
    sync_source(document);
    EXPECT_EQ(summary(document), before) << document.source;
    std::string source = document.source;
    sync_source(document);
    EXPECT_EQ(document.source, source);
  }
}

TEST(WriteBack, ChangesMadeInMemory) {
  Document document = document_from_svg(
      page("<g id='g_t=ff0000_o=5'><path id='a' d='M0 0H9V9Z' fill='#00f' data-purnel-stitches='0,0 5,5'/>"
           "<path id='b' d='M0 0H9V9Z' stroke='#f00'/></g>"),
      "");
  // The objects are the fill of a and then the fill and outline of b, with the uids 0, 1 and 2.
  // The new thread differs from the group's t=ff0000, so the element must overrule it.
  document.objects[0].thread_rgb = {0, 0, 255};
  // Dropping the edited stitches must also take their attribute out of the text, which the last
  // check looks for.
  document.objects[0].edited = nullptr;
  document.objects[1].params.angle = 1.0 / 3;
  std::swap(document.objects[1], document.objects[2]);
  sync_source(document);
  // The uids move with the swapped objects, hence 0, 2, 1. The angle of 1/3 shows as 0.333.
  EXPECT_EQ(summary(document),
            (std::vector<std::string>{"0 #0000ff fill", "2 #ff0000 satin", "1 #ff0000 fill a=0.333"}));
  EXPECT_EQ(document.source.find("data-purnel-stitches"), std::string::npos);
}

TEST(WriteBack, TheOrderStaysWhereTheTextCannotSayIt) {
  // Two copies share the place in their element's id.
  Document document = document_from_svg(
      page("<defs><path id='a' d='M0 0H9V9Z'/></defs><use href='#a'/><path id='b' d='M0 0H9V9Z'/><use "
           "href='#a'/><path id='c' d='M0 0H9V9Z'/>"),
      "");
  // The sewing order becomes a, c, a, b. The two copies of a would need the places 0 and 2, but
  // their one id can hold only one number, so the order in memory must outlast the sync.
  std::swap(document.objects[1], document.objects[3]);
  std::vector<std::string> before = summary(document);
  sync_source(document);
  EXPECT_EQ(summary(document), before);
}

TEST(WriteBack, ReferencesFollowTheNewIds) {
  Document document = document_from_svg(
      "<svg xmlns='http://www.w3.org/2000/svg' xmlns:xlink='x'><style><![CDATA[#leaf , g > "
      "#leaf.a{fill:#abc} #leaf_2{fill:#leaf}]]></style>"
      "<path id='leaf' d='M0 0H9V9Z'/><path id='leaf' d='M0 0H9V9Z'/><use xlink:href='#leaf'/></svg>",
      "");
  ASSERT_EQ(summary(document),
            (std::vector<std::string>{"0 #aabbcc fill", "1 #aabbcc fill", "2 #aabbcc fill"}));
  // Objects 0 and 2 are the first path and its copy. Changing both alike lets the setting go into
  // the id of the element they share.
  document.objects[0].params.kind = document.objects[2].params.kind = StitchKind::Contour;
  std::vector<std::string> before = summary(document);
  sync_source(document);
  EXPECT_EQ(summary(document), before) << document.source;
  EXPECT_NE(document.source.find("xlink:href='#leaf_contour'"), std::string::npos) << document.source;
  // Neither part of this rule may be renamed: #leaf_2 is a different id that merely begins alike,
  // and the #leaf in its braces is a value, not a selector.
  EXPECT_NE(document.source.find("#leaf_2{fill:#leaf}"), std::string::npos) << document.source;
}

TEST(WriteBack, IdsOfUntouchedElementsAreTaken) {
  Document document = document_from_svg(page("<path id='leaf_a=05' d='M0 0H9V9Z'/><path id='leaf_a=5' d='' "
                                             "fill='none'/><g id='qm-2'/><path d='M0 0H9V9Z'/>"),
                                        "");
  sync_source(document);
  // a=05 is written as a=5, which would give the id of the second path. That path isn't an object
  // but still owns its id, so a suffix keeps the two apart.
  EXPECT_EQ(document.objects[0].id, "leaf_a=5_#2");
  // The path without an id gets the first free number; qm-2 belongs to the group.
  EXPECT_EQ(document.objects[1].id, "qm-1");
}

TEST(WriteBack, ThePageGoesWithTheHoopThatTheFileNames) {
  // Half of the viewBox is 50 units here but 65.25 on the wider page below, so the shape depends
  // on the page it stands on.
  std::string content = "<rect id='a' width='50%' height='10'/>";
  Document plain = document_from_svg(page(content), "");
  // A hoop set only in memory must leave the page as it is, also at the second sync, when the
  // first has already written the settings.
  plain.settings.hoop = {130, 180};
  sync_source(plain);
  EXPECT_NE(plain.source.find("viewBox=\"-50 -50 100 100\""), std::string::npos);
  sync_source(plain);
  EXPECT_NE(plain.source.find("viewBox=\"-50 -50 100 100\""), std::string::npos);

  Document hooped =
      document_from_svg(std::string(mm_page) + " data-quillomark='hoop=130.5x180'>" + content + "</svg>", "");
  Point center = hooped.center;
  Point place = hooped.objects[0].origin;
  sync_source(hooped);
  // The viewBox is laid around the old middle: half of 130.5 is 65.25 and half of 180 is 90. The
  // settings move to the attribute `data-purnel`.
  EXPECT_NE(hooped.source.find("width=\"130.5mm\" height=\"180mm\" viewBox=\"-65.25 -90 130.5 180\" "
                               "data-purnel='fabric=standard overlaps=1 hat=0 hoop=130.5x180'"),
            std::string::npos)
      << hooped.source;
  // The page grows by 30.5 mm and 80 mm, half of it on the left and top, which shifts the middle
  // by 15.25 mm and 40 mm, or 152.5 and 400 tenths. Object origins are relative to the middle and
  // stay put.
  EXPECT_EQ(hooped.center, center + Point(152.5, 400));
  EXPECT_LT(distance(hooped.objects[0].origin, place), 1e-6);
}

}  // namespace
}  // namespace purnel
