#pragma once

#include <map>
#include <string>
#include <vector>

#include "support/hex.h"

namespace purnel {

/// A Skitch as far as its two characteristics go, for whatever stands in for the radio.
struct StandInSkitch {
  static constexpr const char* service = "a76eb9e0-f3ac-4990-84cf-3a94d2426b2b";
  static constexpr const char* reply_uuid = "a76eb9e1-f3ac-4990-84cf-3a94d2426b2b";
  static constexpr const char* command_uuid = "a76eb9e2-f3ac-4990-84cf-3a94d2426b2b";

  /// Model "PP1", serial "U1234567A", firmware 2.60.3, 100 × 99.5 mm; bytes that nobody should read are EE.
  static constexpr const char* info =
      "0000 0104 553132333435363741 EEEEEEEEEE 0123456789AB EEEE 1234 EEEEEE E803 E303 EEEE 03 EEEEEE"
      "2050503100000000000000";

  /// By the code of the request; all others are answered with nothing.
  std::map<std::string, std::string> replies = {
      {"0000", info},      {"0001", "0001 10 EE 0A"}, {"0707", "0707 3412 FFFF 000000000000"},
      {"070A", "070A 00"}, {"0C02", "0C02 0A 1F FF"}, {"1200", "1200 00"}};
  std::vector<Bytes> heard;

  static std::string code_of(ByteView message) { return hex(message.first(1)) + hex(message.subspan(1, 1)); }

  Bytes reply() const {
    auto found = replies.find(code_of(heard.back()));
    return found == replies.end() ? Bytes() : from_hex(found->second);
  }
};

}  // namespace purnel
