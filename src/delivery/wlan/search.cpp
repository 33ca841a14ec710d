#include "delivery/wlan/search.h"

#include <fmt/format.h>

#include <algorithm>
#include <atomic>
#include <future>

namespace purnel {

namespace {

/// These threads only wait, so they are not the pool's, which has one for each processor.
constexpr std::size_t most_probes_at_once = 48;
constexpr std::chrono::milliseconds probe_time_out{700};
constexpr std::chrono::seconds info_time_out{6};

/// In rising order, without those of the networks themselves (.0) and of their broadcasts (.255).
std::vector<Ipv4Address> addresses_in(const std::vector<NetworkPrefix>& networks) {
  std::vector<Ipv4Address> addresses;
  for (const auto& [first, second, third] : networks) {
    for (std::uint8_t host = 1; host <= 254; ++host) addresses.push_back({first, second, third, host});
  }
  std::ranges::sort(addresses);
  return addresses;
}

std::optional<FoundMachine> machine_at(Ipv4Address address, const WlanClient& client) {
  if (!client.transport().probe_https(address, probe_time_out)) return std::nullopt;
  std::string host = fmt::format("{}", fmt::join(address, "."));
  try {
    MachineInfo info = client.machine_info(host, info_time_out);
    if (info.takes_designs) return FoundMachine{host, info};
  } catch (const Error&) {
    // A router, a printer.
  }
  return std::nullopt;
}

}  // namespace

std::vector<FoundMachine> find_machines(const WlanClient& client, const SearchProgress& progress) {
  const std::vector<Ipv4Address> addresses = addresses_in(client.transport().local_prefixes());
  std::vector<std::optional<FoundMachine>> answers(addresses.size());
  std::atomic<std::size_t> next = 0, done = 0;
  auto probe_worker = [&] {
    for (std::size_t i = next++; i < addresses.size(); i = next++) {
      answers[i] = machine_at(addresses[i], client);
      if (progress) progress(++done, addresses.size());
    }
  };
  std::vector<std::future<void>> workers(std::min(addresses.size(), most_probes_at_once));
  for (std::future<void>& worker : workers) worker = std::async(std::launch::async, probe_worker);
  for (std::future<void>& worker : workers) worker.get();

  std::vector<FoundMachine> found;
  for (std::optional<FoundMachine>& answer : answers) {
    if (answer) found.push_back(std::move(*answer));
  }
  return found;
}

}  // namespace purnel
