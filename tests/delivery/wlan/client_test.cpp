#include "delivery/wlan/client.h"

#include <gtest/gtest.h>

#include <deque>
#include <set>

#include "support/error_of.h"

namespace purnel {
namespace {

using std::chrono::seconds;

/// Gives its replies one after another, and keeps what was posted.
struct Script : WlanTransport {
  std::deque<HttpReply> replies;
  std::vector<FormBody> posted;

  HttpReply get(std::string_view, std::string_view, seconds) override {
    if (replies.empty()) throw Error("no answer");
    HttpReply reply = replies.front();
    replies.pop_front();
    return reply;
  }
  HttpReply post(std::string_view host, std::string_view path, const FormBody& body,
                 seconds time_out) override {
    posted.push_back(body);
    return get(host, path, time_out);
  }
  bool probe_https(Ipv4Address, std::chrono::milliseconds) override { return false; }
  std::vector<NetworkPrefix> local_prefixes() override { return {}; }
};

HttpReply info(int postsize = 1500) {
  return {200, R"({"apis": {"pedxml": {"version": 1}}, "features": {"postsize": )" +
                   std::to_string(postsize) + "}}"};
}

HttpReply pocket(const std::string& content = "") {
  return {200, "<error_code>0</error_code>" + content};
}

HttpReply pocket_with_room(int size, int free) {
  return pocket("<upload_size>" + std::to_string(size) + "</upload_size><upload_freesize>" +
                std::to_string(free) + "</upload_freesize>");
}

class Client : public ::testing::Test {
 protected:
  /// The name in the pocket, "-" without one, or the error.
  std::string send(std::deque<HttpReply> replies, std::string_view name = "a.pes") {
    script->replies = std::move(replies);
    std::string sent;
    std::string fault = error_of([&] { sent = client.send_design("m", name, Bytes(1500)).value_or("-"); });
    EXPECT_TRUE(script->replies.empty()) << sent << fault;
    return sent + fault;
  }

  std::shared_ptr<Script> script = std::make_shared<Script>();
  WlanClient client{script};
};

TEST(Forms, AreExactToTheByte) {
  FormBody upload = multipart_body(FormStyle::Urlencoded, AppState::Upload, "B",
                                   FormFile{"é \"a-1\".PES", as_bytes("\r\n{}")});
  EXPECT_EQ(upload.content_type, "multipart/form-data;boundary=B");
  EXPECT_EQ(upload.bytes,
            "--B\r\n"
            "Content-Disposition:form-data;name=\"req_parameter\";filename=\"req_parameter\"\r\n"
            "Content-Type:application/x-www-form-urlencoded\r\n\r\n"
            "req_sessionid=0&req_appid=23&req_appver=100&req_appstate=3\r\n"
            "--B\r\n"
            "Content-Disposition:form-data;name=\"myfile\";filename=\"___a-1_.PES\"\r\n"
            "Content-Type:application/octet-stream\r\n\r\n"
            "\r\n{}\r\n"
            "--B--\r\n");
  EXPECT_EQ(pocket_request_body(FormStyle::TextPlain, "B").bytes,
            "--B\r\n"
            "Content-Disposition:form-data;name=\"req_parameter\";filename=\"req_parameter\"\r\n"
            "Content-Type:text/plain\r\n\r\n"
            "req_sessionid=0&req_appid=23&req_appver=120&req_appstate=2\r\n"
            "--B--\r\n");
  EXPECT_NE(multipart_body(FormStyle::TextPlain, AppState::Upload, "B", FormFile{"é._", {}})
                .bytes.find("\"design.pes\""),
            std::string::npos);
}

TEST_F(Client, KeepsToTheStyleThatTheMachineTook) {
  EXPECT_EQ(send({info(), {404, ""}, pocket(), {204, ""}, pocket()}), "-");
  ASSERT_EQ(script->posted.size(), 4U);
  EXPECT_EQ(script->posted[0].bytes, "req_sessionid=0&req_appid=23&req_appver=1.2.0&req_appstate=2");
  std::set<std::string> boundaries;
  for (const FormBody& form : std::span(script->posted).subspan(1)) {
    EXPECT_NE(form.bytes.find("text/plain\r\n\r\nreq_sessionid=0&req_appid=23&req_appver=120&"),
              std::string::npos);
    EXPECT_EQ(form.bytes.find('\r'), 2U + 39U);
    boundaries.insert(form.content_type);
  }
  EXPECT_EQ(boundaries.size(), 3U);
  EXPECT_EQ(client.remembered_form_style("https://m/"), FormStyle::TextPlain);
  EXPECT_FALSE(client.remembered_form_style("another"));
}

TEST_F(Client, SendsNothingThatTheMachineCannotTake) {
  EXPECT_EQ(send({}, "a.JEF"), "these machines read .pes, .phc, .phx, .dst, .pen, not .jef");
  EXPECT_TRUE(send({}, "pes").ends_with("not a file without an extension"));
  EXPECT_EQ(send({{503, ""}}), "the machine at m answered HTTP 503");
  EXPECT_EQ(send({info(), {404, ""}, {400, ""}}), "the machine at m answered HTTP 400");
  EXPECT_EQ(send({{200, "{}"}, pocket()}),
            "This machine doesn't take designs over Wi-Fi (its transfer is off).");
  EXPECT_EQ(send({info(1000), pocket_with_room(9, 0)}),
            "The file is 2 KB and the machine takes at most 1 KB.");
  EXPECT_EQ(
      send({info(), pocket_with_room(9000, 999)}),
      "The file is 2 KB and the machine has 999 bytes free: turn it off and on to empty its Wi-Fi pocket.");
}

TEST_F(Client, TellsWhatBecameOfAnUpload) {
  const std::string old_name = "<file_name>1.PES</file_name>", new_name = "<file_name>2.PES</file_name>";
  EXPECT_EQ(send({info(), pocket(old_name), pocket(), pocket(old_name + new_name)}), "2.PES");
  EXPECT_EQ(send({info(), pocket(old_name), {200, ""}, pocket(old_name)}), "-");
  EXPECT_EQ(send({info(), pocket_with_room(9000, 1500), {204, ""}}), "-") << "the last query may fail";
  EXPECT_EQ(send({info(), pocket(), {200, "<error_code>5</error_code>"}}), "the machine said no (error 5)");
  EXPECT_TRUE(
      send({info(), pocket(), {500, ""}}).starts_with("the machine didn't take the design (HTTP 500)."));
}

}  // namespace
}  // namespace purnel
