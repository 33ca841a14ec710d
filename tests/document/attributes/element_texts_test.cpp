#include <gtest/gtest.h>

#include "document/attributes/edited_path.h"
#include "document/attributes/id_words.h"
#include "document/attributes/thread_attribute.h"
#include "document/markup/layers.h"
#include "document/object_labels.h"
#include "params/text/settings_text.h"

namespace purnel {
namespace {

std::string rewritten_thread(const char* text) {
  std::optional<ThreadAttr> read = parse_thread_attr(text);
  return read ? thread_attr_text(*read) : "bad";
}

TEST(ThreadAttribute, ReadsAndWrites) {
  const std::pair<const char*, const char*> cases[] = {{" #FF8000 ", "#ff8000"},
                                                       {"none", "none"},
                                                       {"None", "bad"},
                                                       {"red;Red", "bad"},
                                                       {"#ff8000;;;", "#ff8000"},
                                                       {"#ff8000;Orange", "#ff8000;Orange;;"},
                                                       {"#ff8000;A;B;C;D", "#ff8000;A;B;C;D"}};
  for (auto [text, written] : cases) EXPECT_EQ(rewritten_thread(text), written) << text;
  EXPECT_EQ(thread_attr_text({Rgb{0, 0, 255}, MachineThread{"a;b", "c", "d;e"}}), "#0000ff;a,b;c;d;e");
  EXPECT_EQ(parse_thread_attr("#000000;A;B;C;D")->thread->name, "C;D");
}

std::string rewritten_stitches(const char* text) {
  std::shared_ptr<const EditedPath> path = parse_edited_path(text);
  return path ? path->text : "bad";
}

TEST(EditedPath, ReadsAndWrites) {
  const std::pair<const char*, const char*> cases[] = {
      {"0,0 0,0 10,0", "0,0 10,0"},
      {"stop 0,0\t10,0 ; t 1,1 s 2,2 u +3,-3", "stop 0,0 10,0;t 1,1 s 2,2 u 3,-3"},
      {"s 0,0 10,0", "0,0 10,0"},
      {"0,0", "bad"},
      {"0,0 5,5;", "bad"},
      {"", "bad"},
      {"0,0 stop 10,0", "bad"},
      {"1000001,0 0,0", "bad"},
      {"0,0 1.5,0", "bad"}};
  for (auto [text, written] : cases) EXPECT_EQ(rewritten_stitches(text), written) << text;
}

TEST(EditedPath, BuildsInHundredthsAndPassesAStopOn) {
  // Both points of the first subpath fall on (0, 0) and (0, 0.1): it goes, its stop stays.
  std::vector<Polyline> rings{{{0.04, 0}, {0, 0}}, {{0, 0}, {-0.05, 0}, {1, 1}}};
  EXPECT_EQ(build_edited_path(rings, {{}, {0, 2}}, {1})->text, "stop 0,0 t -1,0 s 10,10");
  EXPECT_EQ(build_edited_path(std::span(rings).first(1), {}, {}), nullptr);
  rings[1][0].x = 1e9;
  EXPECT_EQ(build_edited_path(rings, {}, {}), nullptr);

  auto path = parse_edited_path("0,0 t 10,20");
  EXPECT_EQ(edited_path_transformed(*path, {0, 1, -1, 0, 500, 500})->text, "0,0 t -20,10");
  EXPECT_EQ(edited_rings_shifted(*path, {5, 5})[0], (Polyline{{5, 5}, {6, 7}}));
}

TEST(IdWords, TellNamesFromSettings) {
  using Words = std::vector<std::string>;
  EXPECT_EQ(id_name_words("Leaf_satin_w=3"), Words{"Leaf"});
  EXPECT_EQ(id_name_words("qm-added-2"), Words{});
  EXPECT_EQ(id_name_words("Logo #2"), Words{"Logo"});
  EXPECT_EQ(id_name_words("_x41_pple"), Words{"Apple"});
  EXPECT_EQ(id_name_words("l=2,5_1,2"), (Words{"1", "2"}));
  for (const char* token : {"Stroke.Run", "CUT", "trimbefore", "w=3", "stroke.a=1", "="}) {
    EXPECT_TRUE(is_settings_token(token)) << token;
  }
  for (const char* word : {"stroke.", "leaf", "cutter", ""}) EXPECT_FALSE(is_settings_token(word)) << word;
}

TEST(IdWords, PiecesReadBackWhateverTheyLookLike) {
  using Pieces = std::vector<std::string>;
  const Pieces cases[] = {
      {"star", "x10", "satin"}, {"star", "x0041", "satin"}, {"x41", "x42", "x43"}, {"a\nb", "x4", "\x01"}};
  for (const Pieces& pieces : cases) {
    std::string id;
    for (const std::string& piece : pieces) add_id_piece(id, piece);
    std::string decoded = decode_name_escapes(id);
    std::vector<std::string_view> read = id_pieces(decoded);
    EXPECT_EQ(Pieces(read.begin(), read.end()), pieces) << id;
  }
  std::string escaped = "a_x41_x10";  // the second "_" belongs to the "A"
  add_id_piece(escaped, "run");
  EXPECT_EQ(escaped, "a_x41_x10_run");
}

TEST(Layers, AreMarkedOrNamedAtTheTop) {
  XmlDocument xml = XmlDocument::parse(
      "<svg><g id='Layer 1'><g id='layer_2'/><g id='deep' x:groupmode='layer'/></g>"
      "<svg><g id='qm-added-1'><g id='LAYER-3-1'/></g></svg>"
      "<g id='logo' data-name='Layer 7'/><g id='cut' style='clip-path:url(#a)'/><g id='outline'/></svg>");
  EXPECT_EQ(layer_group_ids(xml),
            (std::unordered_set<std::string>{"Layer 1", "deep", "LAYER-3-1", "logo", "cut"}));
  for (const char* name : {"layer", "layers", "layer a", "layer 1a"}) {
    EXPECT_FALSE(looks_like_layer_name(name)) << name;
  }
}

DesignObject named(const char* id, ElementPart part, std::uint64_t uid) {
  DesignObject object;
  object.id = object.name = id;
  object.part = part;
  object.uid = uid;
  return object;
}

TEST(ObjectLabels, TellObjectsApart) {
  std::vector<DesignObject> objects{
      named("leaf", ElementPart::Fill, 0),       named("leaf", ElementPart::Stroke, 1),
      named("leaf_run", ElementPart::Fill, 2),   named("stem", ElementPart::Stroke, 3),
      named("leaf_run", ElementPart::Stroke, 4), named("qm-1", ElementPart::Fill, 5),
      named("Big_leaf", ElementPart::Fill, 6),   named("satin_type=_txt=Hi%0Ayou", ElementPart::Fill, 7)};
  EXPECT_EQ(object_labels(objects),
            (std::vector<std::string>{"leaf", "leaf (outline)", "leaf (2)", "stem", "leaf (outline) (2)",
                                      "Shape 6", "Big leaf", "Hi you"}));
}

TEST(ObjectLabels, AreShortHoweverLongTheId) {
  std::string start = std::string(119, 'w') + "é";
  EXPECT_EQ(object_labels({named((start + "a").c_str(), ElementPart::Fill, 0),
                           named((start + "b").c_str(), ElementPart::Fill, 1),
                           named(start.c_str(), ElementPart::Fill, 2)}),
            (std::vector<std::string>{start + "…", start + "… (2)", start}));
}

}  // namespace
}  // namespace purnel
