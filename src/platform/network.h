#pragma once

// The little that Purnel asks of the network by itself; requests are curl's work. Nothing here throws.

#include <array>
#include <chrono>
#include <cstdint>
#include <optional>
#include <string>

namespace purnel {

using Ipv4Address = std::array<std::uint8_t, 4>;

/// The address from which this computer would talk to that one; none without a route. No packet is sent.
std::optional<Ipv4Address> local_address_towards(Ipv4Address host, std::uint16_t port);

/// Whether a TCP connection comes about in time. It is closed at once.
bool accepts_connection(Ipv4Address host, std::uint16_t port, std::chrono::milliseconds time_out);

bool is_ipv6_address(const std::string& text);

}  // namespace purnel
