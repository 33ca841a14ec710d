/*
 * Checks the 64-bit keys that are made from settings and shapes, and the debug text of settings.
 * One test builds the expected key by hand with the same Fingerprint class, so it fixes the order
 * and width of what is written, not the hash function. The others check which values have to share
 * a key and which have to differ.
 */
#include "params/fingerprint.h"

#include <gtest/gtest.h>

#include <limits>
#include <set>

#include "params/text/settings_text.h"

namespace purnel {
namespace {

std::uint64_t key(const Params& params) {
  Fingerprint fingerprint;
  hash_params(params, fingerprint);
  return fingerprint.finish();
}

// The bytes are spelt out once: keys that were written by one version have to be found by the next.
TEST(ParamsFingerprint, WritesEveryFieldInOrder) {
  Params params = parse_params(
      "satin a=45 ul=c t=010203 r=3 rails=4+5 border=0 colors=040506 sett=070809:2 motif=1:2+3:4 "
      "guide=1:2+3:4 tile=6:7 letters=9j");
  Fingerprint expected;
  // An unset field is one 64-bit zero, and a set one has a 1 before its value. That keeps
  // border=0, written as 1 and 0, apart from a border that isn't set.
  auto unset = [&](int fields) {
    for (int i = 0; i < fields; ++i) expected.write_u64(0);
  };
  auto line = [&](std::initializer_list<double> numbers) {
    for (double number : numbers) expected.write_f64(number);
  };
  expected.write_u64(1), expected.write_u64(1);   // kind
  expected.write_u64(1), expected.write_f64(45);  // angle
  unset(3);                                       // spacing, len, underlay
  expected.write_u64(1), expected.write_u8(1);    // satin_underlay
  unset(4);                                       // fill_underlay to satin_position
  expected.write_u64(1), expected.write_u32(3);   // repeats
  unset(1);                                       // width
  expected.write_u64(1), expected.write_u8(0);    // border
  unset(1);                                       // short_stitches
  // A colour is written as its length, 3, and then its red, green and blue bytes.
  expected.write_u64(1), expected.write_u64(3);   // thread
  expected.write_bytes("\x01\x02\x03");
  unset(7);                                                             // order to overlap
  expected.write_u64(1), expected.write_u32(4), expected.write_u32(5);  // rails
  unset(4);                                                             // start, end, spiral, style
  // A list has its flag, then its count, then its items: here one colour of three bytes.
  expected.write_u64(1), expected.write_u64(1), expected.write_u64(3);  // colors
  expected.write_bytes("\x04\x05\x06");
  // The flag is a single byte here, as it is for motif, guide and via, while the fields before it
  // use eight. Changing the width would change the keys.
  expected.write_u8(1), expected.write_u64(1), expected.write_u64(3);  // sett
  expected.write_bytes("\x07\x08\x09"), expected.write_f64(2);
  unset(2);                                                            // cell, fade
  // After the flag come the number of lines, 1, and the number of points in that line, 2.
  expected.write_u8(1), expected.write_u64(1), expected.write_u64(2);  // motif
  line({1, 2, 3, 4});
  expected.write_u8(1), expected.write_u64(2);  // guide
  // Each node of the guide is six numbers. The pairs that "1:2" leaves out are hashed as zeros.
  line({1, 2, 0, 0, 0, 0, 3, 4, 0, 0, 0, 0});
  expected.write_u64(1), line({6, 7});  // tile
  unset(5);                             // layout to tolerance
  expected.write_u8(0);                 // via
  unset(4);                             // trim, join, step, agent_set
  expected.write_u64(1), expected.write_u64(1), expected.write_u64(9), expected.write_u64(1);  // letters
  unset(5);  // trim_before to keep
  EXPECT_EQ(key(params), expected.finish());
}

TEST(ParamsFingerprint, OneZeroAndOneNan) {
  Params a, b;
  // The two zeros compare equal but differ in their bits, so hashing the raw bits would give equal
  // settings two keys.
  a.angle = 0.0, b.angle = -0.0;
  EXPECT_EQ(key(a), key(b));
  EXPECT_EQ(params_debug_text(a), params_debug_text(b));
  // The negated NaN has the other sign bit, and still has to give the same key.
  a.angle = std::numeric_limits<double>::quiet_NaN(), b.angle = -*a.angle;
  EXPECT_EQ(key(a), key(b));
}

TEST(ParamsFingerprint, ShapesKeepTheSignOfZero) {
  auto shape_key = [](double x, FillRule rule) {
    Fingerprint fingerprint;
    hash_shape_key(Shape{{{x, 1}}}, rule, fingerprint);
    return fingerprint.finish();
  };
  // Unlike in settings, the sign of a zero coordinate counts in a shape's key, and so does the
  // fill rule.
  EXPECT_NE(shape_key(0.0, FillRule::NonZero), shape_key(-0.0, FillRule::NonZero));
  EXPECT_NE(shape_key(0.0, FillRule::NonZero), shape_key(0.0, FillRule::EvenOdd));
}

TEST(ParamsDebugText, TellsSettingsApart) {
  // These are easily confused: an empty list and none, "none" and unset, off and on, two angles
  // that agree to three decimals, and one motif line of three points against two lines of two.
  Params empty_list;
  empty_list.sett.emplace();
  const Params all[] = {{},
                        empty_list,
                        parse_params("ul=none"),
                        parse_params("fu=none"),
                        parse_params("border=0"),
                        parse_params("border"),
                        parse_params("a=1"),
                        parse_params("a=1.0000001"),
                        parse_params("motif=1:2+3:4+5:6"),
                        parse_params("motif=1:2+3:4/5:6+7:8")};
  std::set<std::string> texts;
  std::set<std::uint64_t> keys;
  for (const Params& params : all) {
    texts.insert(params_debug_text(params));
    keys.insert(key(params));
  }
  // A set drops duplicates, so the sizes match only if no two settings share a text or a key.
  EXPECT_EQ(texts.size(), std::size(all));
  EXPECT_EQ(keys.size(), std::size(all));
}

}  // namespace
}  // namespace purnel
