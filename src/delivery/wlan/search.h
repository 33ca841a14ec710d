#pragma once

#include <cstddef>
#include <functional>
#include <string>
#include <vector>

#include "delivery/wlan/client.h"

namespace purnel {

struct FoundMachine {
  std::string host;
  MachineInfo info;
};

/// Called once for each address, from many threads at once.
using SearchProgress = std::function<void(std::size_t done, std::size_t total)>;

/// The machines on this computer's own network that take designs, in the order of their addresses. Machines
/// don't announce themselves, so every address is tried: that takes a little over 4 s where most are silent.
/// Whatever fails to answer as a machine is left out without a word.
std::vector<FoundMachine> find_machines(const WlanClient& client, const SearchProgress& progress = {});

}  // namespace purnel
