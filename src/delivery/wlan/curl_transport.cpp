/*
 * Runs the curl program for each HTTP request and reads the reply from its standard output. The
 * host is cleaned and checked before it enters the URL, the request's body goes in through
 * standard input, and the output is split into headers and body. An HTTP status such as 404 is no
 * error here: curl still exits with 0, and the caller judges the status. A curl that fails, an
 * output that was cut, or a host that isn't an address ends in an `Error`. Probing a port and
 * finding the local network don't use curl.
 */
#include "delivery/wlan/curl_transport.h"

#include <fmt/core.h>

#include <algorithm>

#include "base/numbers.h"
#include "base/text/printable.h"
#include "base/text/unicode.h"
#include "delivery/wlan/addresses.h"
#include "platform/child.h"

namespace purnel {

namespace {

ChildCommand curl_command(const std::string& url, const FormBody* body, std::chrono::seconds time_out) {
  // A time-out of 30 gives curl 8 seconds to connect and 30 in all; a time-out of 3 gives 3 for
  // both.
  constexpr std::int64_t longest_connect = 8;
  std::int64_t seconds = std::max<std::int64_t>(time_out.count(), 1);  // 0 would mean for ever
  ChildCommand curl;
  auto add = [&](std::initializer_list<std::string> words) { curl.words.insert(curl.words.end(), words); };
  add({"curl", "--silent", "--show-error"});
  // The equals sign allows HTTPS and no other protocol. The two TLS options together pin version
  // 1.2.
  add({"--proto", "=https", "--tlsv1.2", "--tls-max", "1.2"});
  add({"--connect-timeout", std::to_string(std::min(seconds, longest_connect))});
  add({"--max-time", std::to_string(seconds)});
  add({"--user-agent", "Design Database Transfer"});
  // "Expect:" with nothing behind it removes that header. Otherwise curl may add it to a larger
  // post and wait for an interim answer before it sends the body.
  add({"-H", "Accept-Language: 1046", "-H", "Cache-Control: no-cache", "-H", "Expect:"});
  // Headers and body go to the same output, headers first, which is the layout that
  // `parse_curl_output` takes apart.
  add({"--dump-header", "-", "--output", "-"});
  if (body) {
    // The data option is what makes this a POST; without a body curl sends a GET. Unlike `--data`,
    // the binary form keeps the line breaks that a multipart body depends on.
    add({"-H", "Content-Type: " + body->content_type, "--data-binary", "@-"});
    curl.input = as_bytes(body->bytes);
  }
  // The two dashes end the options, so the last word can't be read as one.
  add({"--", url});
  curl.environment = {"no_proxy=*"};  // in lower case, which curl prefers to any other
  return curl;
}

// A curl that ran and failed comes back as a result with its status; the exception caught here is
// for one that didn't start.
ChildResult run_curl(const ChildCommand& curl) {
  try {
    return run_child(curl);
  } catch (const ChildNotStarted& fault) {
    throw Error(fmt::format("couldn't run curl, which talks to the machine ({})", fault.message()));
  }
}

/// Without curl's name in front. It may have several lines, and quote the machine.
std::string reason_of_curl(std::string_view errors) {
  constexpr std::string_view lead = "curl: ";
  errors = trim(errors);
  while (errors.starts_with(lead)) errors.remove_prefix(lead.size());
  std::string reason;
  for (std::string_view line : split(trim(errors), '\n')) reason += printable(line) + '\n';
  // Takes off the last line break. This needs at least one piece from `split`, also when curl said
  // nothing.
  reason.pop_back();
  return reason;
}

HttpReply curl_request(std::string_view typed_host, std::string_view path, const FormBody* body,
                       std::chrono::seconds time_out) {
  std::string host = wlan_host_text(typed_host);
  if (!is_machine_address(host)) throw Error(fmt::format("“{}” isn't a machine's address", trim(typed_host)));
  ChildResult curl = run_curl(curl_command(fmt::format("https://{}{}", host, path), body, time_out));
  // A cut output is refused even when curl reports success, because the body would lack its end.
  if (curl.status == 0 && !curl.output_is_cut) return parse_curl_output(curl.output);
  std::string reason = curl.output_is_cut ? "its answer is too long" : reason_of_curl(curl.errors);
  throw Error(
      fmt::format("couldn't reach the machine at {}{}", host, reason.empty() ? "" : " (" + reason + ")"));
}

/// Takes the headers and the blank line after them off the front.
std::string_view take_headers(std::string_view& output) {
  // Going position by position finds the earliest blank line, whichever of the two line endings it
  // uses. A later one may belong to the body.
  for (std::size_t end = 0; end < output.size(); ++end) {
    for (std::string_view blank_line : {"\r\n\r\n", "\n\n"}) {
      if (!output.substr(end).starts_with(blank_line)) continue;
      std::string_view headers = output.substr(0, end);
      output.remove_prefix(end + blank_line.size());
      return headers;
    }
  }
  throw Error("the machine's answer has no headers");
}

std::uint16_t status_in(std::string_view headers) {
  // In "HTTP/1.1 200 OK" the second word is the status. Without a line break the whole text is
  // taken as the first line.
  std::vector<std::string_view> words = split_white_space(headers.substr(0, headers.find('\n')));
  std::optional<std::uint16_t> status =
      words.size() < 2 ? std::nullopt : parse_whole<std::uint16_t>(words[1]);
  if (!status) throw Error("the machine's answer has no status");
  return *status;
}

std::optional<NetworkPrefix> local_ipv4() {
  // An address that is kept for documentation: no network has a route of its own for it.
  constexpr Ipv4Address far_away = {192, 0, 2, 1};
  constexpr std::uint16_t discard_port = 9;
  std::optional<Ipv4Address> own = local_address_towards(far_away, discard_port);
  // An own address outside the private ranges gives no prefix, and so no network to search.
  return own ? private_prefix(*own) : std::nullopt;
}

}  // namespace

HttpReply parse_curl_output(std::string_view output) {
  // A "100 Continue" block is taken off and the next block read. Each pass shortens `output` or
  // throws, so the loop ends, and what is left after the final headers is the body.
  while (true) {
    std::uint16_t status = status_in(take_headers(output));
    bool is_interim = status >= 100 && status <= 199;
    if (!is_interim) return {status, std::string(output)};
  }
}

HttpReply CurlTransport::get(std::string_view host, std::string_view path, std::chrono::seconds time_out) {
  return curl_request(host, path, nullptr, time_out);
}

HttpReply CurlTransport::post(std::string_view host, std::string_view path, const FormBody& body,
                              std::chrono::seconds time_out) {
  return curl_request(host, path, &body, time_out);
}

bool CurlTransport::probe_https(Ipv4Address address, std::chrono::milliseconds time_out) {
  constexpr std::uint16_t https_port = 443;
  return accepts_connection(address, https_port, time_out);
}

std::vector<NetworkPrefix> CurlTransport::local_prefixes() {
  if (std::optional<NetworkPrefix> prefix = local_ipv4()) return {*prefix};
  return {};
}

}  // namespace purnel
