// How long a search takes when all 254 addresses are silent. Every probe goes to one port of this computer's
// loopback device, which drops whatever comes: nothing reaches a network.

#include <arpa/inet.h>
#include <benchmark/benchmark.h>
#include <linux/filter.h>
#include <sys/socket.h>

#include "base/files/open_file.h"
#include "delivery/wlan/curl_transport.h"
#include "delivery/wlan/search.h"

namespace purnel {
namespace {

class SilentNetwork : public CurlTransport {
 public:
  SilentNetwork() {
    sock_filter drop = BPF_STMT(BPF_RET | BPF_K, 0);
    sock_fprog filter{1, &drop};
    sockaddr_in place{
        .sin_family = AF_INET, .sin_port = 0, .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
    auto* as_socket = reinterpret_cast<sockaddr*>(&place);
    socklen_t size = sizeof place;
    int deaf = listener_.descriptor();
    if (::setsockopt(deaf, SOL_SOCKET, SO_ATTACH_FILTER, &filter, sizeof filter) ||
        ::bind(deaf, as_socket, size) || ::listen(deaf, 1) || ::getsockname(deaf, as_socket, &size)) {
      throw_system_error();
    }
    port_ = ntohs(place.sin_port);
  }

  std::vector<NetworkPrefix> local_prefixes() override { return {{127, 0, 0}}; }
  bool probe_https(Ipv4Address, std::chrono::milliseconds time_out) override {
    return accepts_connection({127, 0, 0, 1}, port_, time_out);
  }

 private:
  OpenFile listener_{::socket(AF_INET, SOCK_STREAM, 0)};
  std::uint16_t port_ = 0;
};

void search_silent_network(benchmark::State& state) {
  WlanClient client(std::make_shared<SilentNetwork>());
  for (auto _ : state) benchmark::DoNotOptimize(find_machines(client));
}
BENCHMARK(search_silent_network)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace purnel
