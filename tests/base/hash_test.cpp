#include "base/hash.h"

#include <gtest/gtest.h>

namespace purnel {
namespace {

TEST(Fingerprint, DependsOnTheBytesAndNotOnHowTheyWereWritten) {
  Fingerprint whole;
  whole.write_bytes(std::string_view("\x01\x02\x03\x04\x05\x06\x07\x08\x09\x0a\x0b\x0c\x0d", 13));
  Fingerprint pieces;
  pieces.write_u8(1);
  pieces.write_u64(0x0908070605040302);
  pieces.write_u32(0x0d0c0b0a);
  EXPECT_EQ(whole.finish(), pieces.finish());
  EXPECT_NE(whole.finish(), Fingerprint().finish());
}

TEST(Fingerprint, IsSipHash13) {
  // Values of the reference algorithm with one compression and three final rounds, both keys 0.
  EXPECT_EQ(Fingerprint().finish(), 0xd1fba762150c532cU);
}

TEST(Fnv1a, GivesThePublishedValues) {
  EXPECT_EQ(fnv1a(""), 0xcbf29ce484222325U);
  EXPECT_EQ(fnv1a("foobar"), 0x85944171f73967e8U);
}

}  // namespace
}  // namespace purnel
