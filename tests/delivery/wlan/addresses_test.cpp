/*
 * Checks how a typed address is tidied and judged, and which networks may be searched.
 */
#include "delivery/wlan/addresses.h"

#include <gtest/gtest.h>

namespace purnel {
namespace {

TEST(WlanAddresses, LoseOneSchemeAndTheirSlashes) {
  EXPECT_EQ(wlan_host_text("\u00a0https:// 10.0.0.7:8443 // "), "10.0.0.7:8443");
  EXPECT_EQ(wlan_host_text("https://http://a"), "http://a");
  EXPECT_EQ(wlan_host_text("http://"), "");
}

TEST(WlanAddresses, MeanOneMachine) {
  for (const char* host : {"10.0.0.7", "sewing-room.local:443", "[fe80::1]", "[::ffff:10.0.0.7]:8443"}) {
    EXPECT_TRUE(is_machine_address(host)) << host;
  }
  // Braces and bracketed ranges are refused because curl would expand them into several addresses;
  // brackets may hold just an IPv6 address.
  for (const char* host : {"", "HTTPS://a", "me@a", "a b", "{a,b}", "10.0.0.[1-254]", "[1-9].0.0.1", "[a-f]",
                           "[1-9:2]", "[::1]:[1-9]", "[::1]a", "[::1", "::1]", "[]"}) {
    EXPECT_FALSE(is_machine_address(host)) << host;
  }
}

TEST(WlanAddresses, OnlyPrivateNetworksAreSearched) {
  // The prefix is the first three numbers. In 172 the private range runs from 16 to 31, so 15 and
  // 32 fail below.
  for (Ipv4Address own : {Ipv4Address{10, 9, 8, 7}, {172, 16, 0, 1}, {172, 31, 5, 1}, {192, 168, 1, 20}}) {
    EXPECT_EQ(private_prefix(own), (NetworkPrefix{own[0], own[1], own[2]}));
  }
  for (Ipv4Address own : {Ipv4Address{172, 15, 0, 1}, {172, 32, 0, 1}, {169, 254, 1, 1}, {192, 169, 1, 1}}) {
    EXPECT_FALSE(private_prefix(own));
  }
}

}  // namespace
}  // namespace purnel
