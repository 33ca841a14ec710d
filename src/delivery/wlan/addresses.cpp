/*
 * Strips a typed host down to its bare form, checks that a host can stand in a URL, and finds the
 * /24 prefix of a private IPv4 address.
 */
#include "delivery/wlan/addresses.h"

#include <algorithm>

#include "base/text/ascii.h"
#include "base/text/unicode.h"

namespace purnel {

std::string wlan_host_text(std::string_view typed) {
  std::string_view host = trim(typed);
  // At most one scheme is removed, and it must be in small letters.
  for (std::string_view scheme : {"https://", "http://"}) {
    if (!host.starts_with(scheme)) continue;
    host.remove_prefix(scheme.size());
    break;
  }
  while (host.ends_with('/')) host.remove_suffix(1);
  return std::string(trim(host));
}

bool is_machine_address(std::string_view host) {
  auto is_plain = [](char c) { return is_ascii_letter_or_digit(c) || c == '-' || c == '.' || c == ':'; };
  if (!host.starts_with('[')) return !host.empty() && std::ranges::all_of(host, is_plain);
  // "[::1]:443" splits into the address "::1" and the rest ":443". The rest may be empty, but
  // otherwise has to begin with a colon.
  auto parts = split_once(host.substr(1), ']');
  if (!parts) return false;
  auto [address, port] = *parts;
  return is_ipv6_address(std::string(address)) && (port.empty() || port.starts_with(':')) &&
         std::ranges::all_of(port, is_plain);
}

std::optional<NetworkPrefix> private_prefix(Ipv4Address address) {
  auto [first, second, third, host] = address;
  bool is_private =
      first == 10 || (first == 172 && second >= 16 && second <= 31) || (first == 192 && second == 168);
  if (!is_private) return std::nullopt;
  return NetworkPrefix{first, second, third};
}

}  // namespace purnel
