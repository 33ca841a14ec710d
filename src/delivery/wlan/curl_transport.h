#pragma once

#include "delivery/wlan/transport.h"

namespace purnel {

/// The real network. Every request is one run of the `curl` program, so no other command pays for loading a
/// TLS library. It goes past any proxy, and the machine's certificate is checked as curl is set up to.
class CurlTransport : public WlanTransport {
 public:
  HttpReply get(std::string_view host, std::string_view path, std::chrono::seconds time_out) override;
  HttpReply post(std::string_view host, std::string_view path, const FormBody& body,
                 std::chrono::seconds time_out) override;
  bool probe_https(Ipv4Address address, std::chrono::milliseconds time_out) override;
  std::vector<NetworkPrefix> local_prefixes() override;
};

/// The final answer in what curl printed: blocks of headers, then the body.
HttpReply parse_curl_output(std::string_view output);

}  // namespace purnel
