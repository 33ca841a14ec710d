#include "platform/network.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>

#include <algorithm>
#include <bit>

#include "base/files/open_file.h"

namespace purnel {

namespace {

/// False when it isn't connected yet; `errno` tells why.
bool connect_to(const OpenFile& socket, Ipv4Address host, std::uint16_t port) {
  sockaddr_in address{};
  address.sin_family = AF_INET;
  address.sin_port = htons(port);
  address.sin_addr = std::bit_cast<in_addr>(host);
  return ::connect(socket.descriptor(), reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0;
}

/// Whether the attempt to connect ends, one way or the other, before the deadline.
bool is_answered(const OpenFile& socket, std::chrono::steady_clock::time_point deadline) {
  while (true) {
    auto left = std::chrono::ceil<std::chrono::milliseconds>(deadline - std::chrono::steady_clock::now());
    pollfd wanted{socket.descriptor(), POLLOUT, 0};
    int ready = ::poll(&wanted, 1, std::max(0, static_cast<int>(left.count())));
    if (ready >= 0 || errno != EINTR) return ready > 0;
  }
}

}  // namespace

std::optional<Ipv4Address> local_address_towards(Ipv4Address host, std::uint16_t port) {
  int descriptor = ::socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
  if (descriptor < 0) return std::nullopt;
  OpenFile socket(descriptor);
  // To connect a UDP socket only makes the system choose a route.
  if (!connect_to(socket, host, port)) return std::nullopt;
  sockaddr_in local{};
  socklen_t size = sizeof local;
  if (::getsockname(descriptor, reinterpret_cast<sockaddr*>(&local), &size) != 0) return std::nullopt;
  return std::bit_cast<Ipv4Address>(local.sin_addr);
}

bool accepts_connection(Ipv4Address host, std::uint16_t port, std::chrono::milliseconds time_out) {
  int descriptor = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
  if (descriptor < 0) return false;
  OpenFile socket(descriptor);
  if (connect_to(socket, host, port)) return true;
  if (errno != EINPROGRESS || !is_answered(socket, std::chrono::steady_clock::now() + time_out)) return false;
  int fault = 0;
  socklen_t size = sizeof fault;
  return ::getsockopt(descriptor, SOL_SOCKET, SO_ERROR, &fault, &size) == 0 && fault == 0;
}

bool is_ipv6_address(const std::string& text) {
  in6_addr address;
  return ::inet_pton(AF_INET6, text.c_str(), &address) == 1;
}

}  // namespace purnel
