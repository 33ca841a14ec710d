#pragma once

// Which texts name a machine, and on which networks one may be looked for.

#include <optional>
#include <string>
#include <string_view>

#include "delivery/wlan/transport.h"

namespace purnel {

/// A host without what a browser shows around it: " https://10.0.0.7/ " gives "10.0.0.7".
std::string wlan_host_text(std::string_view typed);

/// Whether a URL with this host means one machine and nothing else: no user, no path, and none of the
/// brackets of which curl makes a range ("10.0.0.[1-254]").
bool is_machine_address(std::string_view host);

/// The /24 network around a private address. Other networks are not ours to search.
std::optional<NetworkPrefix> private_prefix(Ipv4Address address);

}  // namespace purnel
