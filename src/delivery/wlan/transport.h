#pragma once

#include <array>
#include <chrono>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "platform/network.h"

namespace purnel {

struct HttpReply {
  std::uint16_t status = 0;
  std::string body;  // bytes, as they came
};

struct FormBody {
  std::string content_type;
  std::string bytes;
};

/// The first three octets of a /24 network.
using NetworkPrefix = std::array<std::uint8_t, 3>;

/// All that the talk with machines and the search for them see of the network. Many threads call it at once.
///
/// A host is what the user typed: an IPv4 address, a name or an IPv6 address in brackets, perhaps with a
/// port, a scheme or trailing slashes. A request that gets no answer throws an `Error`.
class WlanTransport {
 public:
  virtual ~WlanTransport() = default;

  virtual HttpReply get(std::string_view host, std::string_view path, std::chrono::seconds time_out) = 0;
  virtual HttpReply post(std::string_view host, std::string_view path, const FormBody& body,
                         std::chrono::seconds time_out) = 0;

  /// Whether anything listens on the HTTPS port.
  virtual bool probe_https(Ipv4Address address, std::chrono::milliseconds time_out) = 0;

  /// The networks that a search covers.
  virtual std::vector<NetworkPrefix> local_prefixes() = 0;
};

}  // namespace purnel
