/*
 * Checks the parsers for what comes back from a machine, using fixed texts: curl's output with
 * headers and body, the JSON of /info, and the pocket's reply. A text that can't be used must give
 * a readable error without control characters.
 */
#include <gtest/gtest.h>

#include "delivery/wlan/curl_transport.h"
#include "delivery/wlan/machine_info.h"
#include "delivery/wlan/pocket.h"
#include "support/error_of.h"

namespace purnel {
namespace {

using namespace std::string_literals;

TEST(CurlOutput, EndsInTheFinalAnswer) {
  // An interim 100 answer is passed over. Headers end at the first empty line, with either kind of
  // line end, and all after it is body, blank lines included.
  HttpReply reply =
      parse_curl_output("HTTP/1.1 100 Continue\r\n\r\nHTTP/1.1 200 OK\nA: b\n\n\r\n\r\nbody\n\n");
  EXPECT_EQ(reply.status, 200);
  EXPECT_EQ(reply.body, "\r\n\r\nbody\n\n");
  EXPECT_EQ(parse_curl_output("HTTP/2 204\r\n\r\n").status, 204);
  for (const char* output : {"", "HTTP/1.1 200 OK\r\n", "HTTP/1.1 100 Continue\r\n\r\n"}) {
    EXPECT_EQ(error_of([&] { parse_curl_output(output); }), "the machine's answer has no headers");
  }
  // The status must stand on the first line and fit 16 bits, so 65536 fails.
  for (const char* output : {"\n\n", "HTTP/1.1\r\n200\r\n\r\n", "HTTP/1.1 65536\n\n", "HTTP/1.1 OK\n\n"}) {
    EXPECT_EQ(error_of([&] { parse_curl_output(output); }), "the machine's answer has no status");
  }
}

TEST(MachineInfo, IsDescribedByWhatItHas) {
  // Sizes are in tenths of a millimetre and are left out if one is 0. The model
  // 9223372036854775808 is one too large for a signed 64-bit number and is ignored. Space around a
  // name is trimmed, then control characters become "?".
  for (auto [answer, line] : {
           std::pair{"[]", "Brother machine, firmware "},
           {R"({"name": " ", "model": -56, "version": 1.5})", "Brother (model -56), firmware 1.5"},
           {R"({"name": [], "model": 9223372036854775808})", "Brother machine, firmware "},
           {R"({"name": 7, "features": {"embwidth": 1300, "embheight": 1805.0}})",
            "7, sews 130 × 180.5 mm, firmware "},
           {R"({"name": "A", "features": {"embwidth": 1300, "embheight": 0}})", "A, firmware "},
           {R"({"name": "\n\u001b[2Jé\u009b", "version": "1\n\u007f"})", "?[2Jé?, firmware 1??"},
       }) {
    EXPECT_EQ(describe_wlan_machine("10.0.0.7", parse_info_json(answer)), "10.0.0.7         "s + line);
  }
}

TEST(MachineInfo, CountsOnlyWholePositiveNumbers) {
  for (std::string number : {"1", "0", "-1", "1.5", "\"1\""}) {
    MachineInfo info = parse_info_json(R"({"features": {"postsize": )" + number +
                                       R"(}, "apis": {"pedxml": {"version": )" + number + "}}}");
    EXPECT_EQ(info.takes_designs, number == "1");
    EXPECT_EQ(info.postsize.has_value(), number == "1");
  }
}

TEST(MachineInfo, IsOneShallowJsonValue) {
  auto nested = [](std::size_t depth) {
    // The brackets and the escaped quote inside the string must not count as depth, or 128 levels
    // would already be too many.
    return std::string(depth, '[') + R"("\"[[")" + std::string(depth, ']');
  };
  EXPECT_NO_THROW(parse_info_json(nested(128)));
  for (const std::string& answer : {""s, "<html>"s, "{} {}"s, "{}\0x"s, nested(129), "\"\u009b\x7f"s}) {
    try {
      parse_info_json(answer);
      ADD_FAILURE() << answer;
    } catch (const Error& error) {
      EXPECT_EQ(error.message(), "the machine's /info isn't JSON");
      EXPECT_EQ(error.causes().at(0).find_first_of("\x9b\x7f"), std::string::npos);
    }
  }
}

TEST(PocketReply, NeedsNoWellFormedXml) {
  // The first error_code decides. A negative size counts as 0, and names stay undecoded; a tag
  // with an attribute or without an end is passed over.
  PocketStatus pocket = parse_pocket_reply(
      "<error_code> 0 </error_code><error_code>1</error_code><upload_size>-5</upload_size>"
      "<upload_freesize>+12</upload_freesize><file_name>a&amp;</file_name><file_name "
      "id='2'>b</file_name><file_name>c");
  EXPECT_EQ(pocket.upload_size, 0U);
  EXPECT_EQ(pocket.upload_freesize, 12U);
  EXPECT_EQ(pocket.file_names, std::vector<std::string>{"a&amp;"});
}

TEST(PocketReply, NeedsTheErrorCodeZero) {
  auto fault = [](const std::string& answer) { return error_of([&] { parse_pocket_reply(answer); }); };
  // The code is compared as text, so 00 is an error.
  EXPECT_EQ(fault("<error_code>00</error_code>"), "the machine said no (error 00)");
  EXPECT_EQ(fault("<error_code>\a</error_code>"), "the machine said no (error ?)");
  const std::string lead = "the machine's answer has no error code: ", filler(118, 'x');
  // Up to 120 characters are quoted, counted after trimming and not in bytes: é, ? and 118 x just
  // fit, and one more brings the ellipsis.
  EXPECT_EQ(fault(" é\a" + filler + "\n"), lead + "é?" + filler);
  EXPECT_EQ(fault("é\a" + filler + "y"), lead + "é?" + filler + "…");
}

}  // namespace
}  // namespace purnel
