#include "import/place.h"

#include <gtest/gtest.h>

#include "base/error.h"
#include "document/writing/write_back.h"
#include "geom/box.h"
#include "params/text/settings_text.h"

namespace purnel {
namespace {

constexpr const char* page_100mm =
    "<svg xmlns='http://www.w3.org/2000/svg' width='100mm' height='100mm' viewBox='0 0 100 100'>";

std::vector<std::size_t> add(Document& document, const std::string& text, const AddOptions& options = {}) {
  return add_svg(document, as_bytes(text), options);
}

std::string settings_of(const DesignObject& object) {
  std::string text = object.id + " " + hex_text(object.thread_rgb);
  for (const std::string& token : params_text(object.params)) text += " " + token;
  return text;
}

TEST(PlaceSvg, GoesToTheMiddleInOneGroup) {
  Document document = document_from_svg("<svg></svg>", "");
  EXPECT_EQ(add(document, "<svg><rect id='a' width='100' height='100'/></svg>"), std::vector<std::size_t>{0});
  EXPECT_NE(document.source.find("<g id=\"qm-added-1\" transform=\"matrix(1 0 0 1 -50 -50)\">"),
            std::string::npos)
      << document.source;
  EXPECT_EQ(document.objects[0].groups, std::vector<std::string>{});
}

TEST(PlaceSvg, FitsTheSizeAskedFor) {
  Document document =
      document_from_svg(std::string(page_100mm) + "<path id='h' d='M10 10H30V30Z'/></svg>", "");
  AddOptions options{{5, -5}, 40.0, 20.0};
  std::vector<std::size_t> places =
      add(document, "<svg><g id='g' opacity='.5'><rect id='a' width='7' height='7'/></g></svg>", options);
  ASSERT_EQ(places, std::vector<std::size_t>{1});
  const Ring& ring = document.objects[1].outline.rings.at(0);
  EXPECT_LT(distance(ring[0], Point{-50, -150}), 0.01);
  EXPECT_LT(distance(ring[2], Point{150, 50}), 0.01);
}

TEST(PlaceSvg, ShowsNoMoreThanTheDrawingDoes) {
  const std::string rules = "<style>g,path{clip-path:none!important}</style>";
  Document host =
      document_from_svg(std::string(page_100mm) + rules + "<path id='h' d='M0 0H9V9Z'/></svg>", "");
  const std::string drawing =
      "<svg viewBox='0 0 100 100'><clipPath id='c'><path d='M30 30H50V90H30Z'/></clipPath><g "
      "transform='rotate(90)' clip-path='url(#c)'><path id='cut' d='M0-90H90V0H0Z'/></g>"
      "<path id='scrap' d='M200 0h9v9z'/></svg>";
  std::vector<Ring> alone = document_from_svg(drawing, "").objects.at(0).outline.rings;
  ASSERT_EQ(add(host, drawing), std::vector<std::size_t>{1});
  for (int times = 0; times < 2; ++times) {
    ASSERT_EQ(host.objects.size(), 2u);
    Box box = box_around(host.objects[1].outline.rings);
    EXPECT_LT(distance(box_size(box), box_size(box_around(alone))), 0.01);
    EXPECT_LT(distance(box.min, -box.max), 1.01);
    sync_source(host);
  }
}

TEST(PlaceSvg, LeavesTheDesignAsItWas) {
  Document document = document_from_svg(
      std::string(page_100mm) +
          "<style>path{fill:#f00!important}#rose{stroke:#0f0}</style><path id='rose' d='M0 0H9V9Z'/>" +
          "<path id='last' d='M0 0H9V9Z'/><path id='first_o=1' d='M0 0H9V9Z'/></svg>",
      "");
  std::vector<std::uint64_t> uids;
  for (const DesignObject& object : document.objects) uids.push_back(object.uid);
  std::vector<std::size_t> places =
      add(document,
          "<svg><g id='rose'><path id='first_o=0_a=5' d='M0 0H9V9Z' fill='#00f'/><path id='last_o=3'"
          " d='M0 0H9V9Z' fill='url(#g)'/></g><linearGradient id='g'><stop stop-color='#123456'/><stop "
          "offset='1' stop-color='#123456'/></linearGradient></svg>");
  ASSERT_EQ(document.objects.size(), 6U);
  EXPECT_EQ(places, (std::vector<std::size_t>{4, 5}));
  for (std::size_t i = 0; i < uids.size(); ++i) EXPECT_EQ(document.objects[i].uid, uids[i]);
  EXPECT_EQ(settings_of(document.objects[0]), "first_o=0 #ff0000 fill o=0");
  EXPECT_EQ(document.objects[1].id, "rose_o=1_stroke.o=2");
  EXPECT_EQ(settings_of(document.objects[4]), "first_o=0_a=5 #0000ff fill a=5 o=0");
  // The same id stands in the design already.
  EXPECT_EQ(settings_of(document.objects[5]), "last_o=3_#2 #123456 fill o=3");
  EXPECT_EQ(document.objects[5].groups, std::vector<std::string>{"rose"});
}

TEST(PlaceSvg, FindsTheEndOfTheRootElement) {
  const char* hosts[] = {"<s:svg xmlns:s='http://www.w3.org/2000/svg'><s:path id='h' d='M0 0H9V9Z'/></s:svg>",
                         "<svg><path id='h' d='M0 0H9V9Z'/><svg></svg><!-- </svg> --></svg><!-- </svg> -->",
                         "<svg/>"};
  for (const char* host : hosts) {
    Document document = document_from_svg(host, "");
    std::size_t before = document.objects.size();
    EXPECT_EQ(add(document, "<svg><path id='a' d='M0 0H9V9Z'/></svg>"), std::vector<std::size_t>{before})
        << host;
    EXPECT_EQ(document.tree->xml().node(document.tree->find("qm-added-1")->element).parent, 0U)
        << document.source;
  }
}

TEST(PlaceSvg, BringsStitchesPicturesAndRoutes) {
  Document document = document_from_svg(std::string(page_100mm) + "<path id='h' d='M0 0H30V30Z'/></svg>", "");
  std::string added =
      "<svg xmlns='http://www.w3.org/2000/svg' width='50mm' height='50mm' viewBox='0 0 50 50'><image id='i' "
      "href='a.png'/>"
      "<rect id='a_photo' width='10' height='10' data-purnel-photo='i' data-purnel-thread='#ff0000;A'/>"
      "<path id='b_via=1:2+3:4_guide=0:0+1:5' d='M0 0H10V10Z' inkscape:label='s=2' "
      "data-purnel-stitches='0,0 100,0 t 100,100'/></svg>";
  std::vector<std::size_t> places = add(document, added, {{10, 20}, {}, {}});
  ASSERT_EQ(places.size(), 2U);
  const DesignObject& photo = document.objects[places[0]];
  EXPECT_EQ(*photo.photo->href, "a.png");
  EXPECT_EQ(document.threads.at(photo.id).thread->brand, "A");
  const DesignObject& sewn = document.objects[places[1]];
  EXPECT_EQ(sewn.edited->text, "0,0 100,0 t 100,100");
  EXPECT_EQ(sewn.params.spacing, 2);
  EXPECT_NEAR(sewn.params.via->at(0).x, 11, 0.01);
  EXPECT_NEAR(sewn.params.via->at(0).y, 22, 0.01);

  // Twice as large, stitches and all.
  places = add(document, added, {{0, 0}, 20.0, {}});
  EXPECT_EQ(document.objects[places[1]].edited->text, "0,0 200,0 t 200,200");
  EXPECT_EQ(document.objects[places[1]].params.via->at(1).x, 6);
  EXPECT_EQ(document.objects[places[1]].params.guide->at(1).y, 10);
}

TEST(PlaceSvg, KeepsTheColoursOfPicturesInPatternsAndMasks) {
  // Three pixels of four are red, the last is blue.
  const std::string picture =
      "<image id='i' width='4' height='1' href='data:image/png;base64,"
      "iVBORw0KGgoAAAANSUhEUgAAAAQAAAABCAIAAAB2XpiaAAAAD0lEQVR42mP8zwAFjAz/AQ0QAgG64QS/AAAAAElFTkSuQmCC'/>";
  const std::string drawing =
      "<svg><defs>" + picture +
      "</defs><pattern id='p' width='1' height='1' patternContentUnits='objectBoundingBox'><use href='#i' "
      "transform='scale(.25 1)'/></pattern><mask id='m'><use href='#i' transform='scale(25 200)'/></mask>"
      "<path id='a' fill='url(#p)' d='M0 0H99V99H0Z'/><path id='b' mask='url(#m)' d='M0 "
      "100H99V199H0Z'/></svg>";
  std::vector<DesignObject> alone = document_from_svg(drawing, "").objects;
  ASSERT_EQ(alone.size(), 2u);
  EXPECT_EQ(alone[0].thread_rgb, (Rgb{210, 210, 210}));  // black that hardly shows
  EXPECT_EQ(alone[1].thread_rgb, (Rgb{255, 0, 0}));
  Document host = document_from_svg(std::string(page_100mm) + "</svg>", "");
  ASSERT_EQ(add(host, drawing).size(), 2u);
  for (std::size_t i = 0; i < 2; ++i) EXPECT_EQ(host.objects[i].thread_rgb, alone[i].thread_rgb);
  EXPECT_EQ(host.source.find("base64"), std::string::npos);
}

TEST(PlaceSvg, CopiesOfAPhotoShareItsPicture) {
  Document document = template_document();
  add(document,
      "<svg><image id='i' href='a.png'/><rect id='a_photo' width='9' height='9' data-purnel-photo='i'/>"
      "<use href='#a_photo' x='20'/></svg>",
      {});
  ASSERT_EQ(document.objects.size(), 2U);
  EXPECT_EQ(document.objects[0].photo.value().href, document.objects[1].photo.value().href);
}

TEST(PlaceSvg, CopiesKeepTheirStitchesAndOldObjectsTheirOrder) {
  // Neither the copies nor the shape without an id can be given a place in the text.
  Document document = document_from_svg(
      "<svg><defs><path id='a' d='M0 0H9V9Z' data-purnel-stitches='0,0 100,0'/><g id='g'><path d='M0 "
      "0H9V9Z'/></g></defs><use href='#a'/><use href='#g'/><use href='#a' transform='rotate(90)'/></svg>",
      "");
  Bytes turned(document.source.begin(), document.source.end());
  for (int i = 0; i < 2; ++i) {
    EXPECT_EQ(add_svg(document, turned, {}).size(), 3U);
    EXPECT_EQ(
        add(document, "<svg><path id='x_o=2' d='M0 0H9V9Z'/><path id='y_o=1' d='M0 0H9V9Z'/></svg>").size(),
        2U);
  }
  for (std::size_t i = 0; i < 13; ++i) EXPECT_EQ(document.objects.at(i).uid, i);
  for (std::size_t i : {0, 3, 8}) {
    EXPECT_EQ(document.objects[i].edited->text, "0,0 100,0");
    EXPECT_EQ(document.objects[i + 2].edited->text, "0,0 0,100");
  }
}

TEST(PlaceSvg, LooksTheSameUnderTheRulesOfTheDesign) {
  const std::string added = "<svg viewBox='0 0 20 20'><path id='a' d='M0 0H9V9Z' fill='red'/></svg>";
  Document plain = document_from_svg(std::string(page_100mm) + "</svg>", "");
  add(plain, added);
  for (const char* rules : {"g,path{display:none;opacity:0;transform:scale(2);transform-origin:9px 0}",
                            "*{opacity:0!important;visibility:hidden!important}svg{opacity:1!important}"}) {
    Document document = document_from_svg(std::string(page_100mm) + "<style>" + rules + "</style></svg>", "");
    ASSERT_EQ(add(document, added).size(), 1U) << document.source;
    EXPECT_EQ(settings_of(document.objects[0]), settings_of(plain.objects[0]));
    for (std::size_t i = 0; i < 3; ++i) {
      EXPECT_LT(distance(document.objects[0].outline.rings[0].at(i), plain.objects[0].outline.rings[0].at(i)),
                1e-3);
    }
  }
}

TEST(PlaceSvg, ObjectsStandInTheSameGroups) {
  // Rails that stand in a group may be sewn as one, others are sewn apart.
  const char* added =
      "<svg viewBox='0 0 9 9' opacity='.5'><defs><g id='d'><g><path id='p' d='M0 "
      "0H9V9Z'/></g></g></defs><use "
      "href='#d'/><a><path id='a' d='M0 0H9V9Z'/></a><svg><g id='Layer 1'><path id='b' d='M0 0H9V9Z'/></g>"
      "</svg><g id='c'><switch><path id='s' d='M0 0H9V9Z'/></switch></g></svg>";
  Document alone = document_from_svg(added, "");
  Document document = document_from_svg(std::string(page_100mm) + "</svg>", "");
  ASSERT_EQ(add(document, added).size(), 4U);
  for (std::size_t i = 0; i < 4; ++i) EXPECT_EQ(document.objects[i].groups, alone.objects.at(i).groups);
  EXPECT_EQ(alone.objects[3].groups, std::vector<std::string>{"c"});
}

TEST(PlaceSvg, RefusesWhatShowsNothing) {
  Document document = document_from_svg(std::string(page_100mm) + "</svg>", "");
  const std::pair<const char*, const char*> cases[] = {
      {"<svg><defs><path d='M0 0H9V9Z'/></defs></svg>", "the added SVG has nothing visible in it"},
      {"<svg><g></svg>", "parsing the added SVG"},
      {"\x1f\x8b\x08", "parsing the added SVG"}};
  for (auto [text, message] : cases) {
    try {
      add(document, text);
      ADD_FAILURE() << text;
    } catch (const Error& error) {
      EXPECT_EQ(error.message(), message);
    }
  }
  std::string line = "<svg><path d='M0 0H9' stroke='red' stroke-width='0.001'/></svg>";
  EXPECT_EQ(add(document, line).size(), 1U);
  for (const char* host : {"<svg width='0'></svg>", "<svg><style>svg{display:none}</style></svg>"}) {
    Document hidden = document_from_svg(host, "");
    EXPECT_THROW(add(hidden, line), Error) << host;
  }
}

}  // namespace
}  // namespace purnel
