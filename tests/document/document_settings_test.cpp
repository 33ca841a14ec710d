#include "document/document_settings.h"

#include <gtest/gtest.h>

namespace purnel {
namespace {

TEST(DocumentSettings, ReadsWhatItKnows) {
  DocumentSettings read = parse_document_settings(
      "fabric=pile overlaps=0 hat=1 hoop=130x180 group=0 connect=1.5 blend=99 oversewn=1 cloth=FF8000 "
      "look=denim machine=janome-mc400e minst=5 lock=triangle:0.5:3 chats=a1 ignore=a%2Cb,,1,2,50% junk x=1");
  DocumentSettings expected;
  expected.fabric = "pile";
  expected.overlaps = false;
  expected.hat = true;
  expected.hoop = {130, 180};
  expected.group = false;
  expected.connect = 1.5;
  expected.blend = 15;
  expected.oversewn = true;
  expected.cloth = {0xff, 0x80, 0};
  expected.look = FabricClass::Denim;
  expected.machine = "janome-mc400e";
  expected.minst = 1;
  expected.lock = {LockStyle::Triangle, 0.5, 3};
  expected.chats = "a1";
  expected.ignore = {"a,b", "1", "2"};
  EXPECT_EQ(read, expected);
  EXPECT_EQ(parse_document_settings(document_settings_text(read)), read);
}

TEST(DocumentSettings, BadValues) {
  // After a good value: some fall back to the default, others leave what was there.
  const std::pair<const char*, const char*> cases[] = {
      {"hoop=70x70 hoop=2", "hoop=130x180"},
      {"hoop=70x70 hoop=5", ""},
      {"hoop=70x70 hoop=+", ""},
      {"hat=1 hat=true", ""},
      {"group=0 group=false", ""},
      {"lock=none lock=knot", ""},
      {"blend=3 blend=-3", ""},
      {"blend=3 blend=nan", ""},
      {"minst=0.5 minst=inf", "minst=0.5"},
      {"minst=0.01", "minst=0.1"},
      {"cloth=ff0000 cloth=#00ff00", "cloth=ff0000"},
      {"machine=one machine=Two", "machine=one"},
      {"fabric=knit fabric=Knit", "fabric=knit"},
      {"ignore=a ignore=", ""},
      {"hoop=130,5x180 lock=back:0,5:3", "hoop=130.5x180 lock=back:0.5:3"},
      {"HAT=1 hat", ""}};
  for (auto [text, same_as] : cases) {
    EXPECT_EQ(parse_document_settings(text), parse_document_settings(same_as)) << text;
  }
}

TEST(DocumentSettings, WritesOnlyWhatDiffers) {
  EXPECT_EQ(document_settings_text({}), "fabric=standard overlaps=1 hat=0 hoop=100x100");
  DocumentSettings settings;
  settings.cloth = {1, 2, 0xfe};
  settings.minst = 0.25;
  settings.machine = "Not an id";
  settings.ignore = {"a b", "Ü#-.:_~"};
  EXPECT_EQ(document_settings_text(settings),
            "fabric=standard overlaps=1 hat=0 hoop=100x100 cloth=0102fe minst=0.25 "
            "ignore=a%20b,%C3%9C#-.:_~");
}

}  // namespace
}  // namespace purnel
