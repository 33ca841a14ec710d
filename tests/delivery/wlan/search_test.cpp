#include "delivery/wlan/search.h"

#include <gtest/gtest.h>

#include <condition_variable>
#include <mutex>
#include <set>
#include <thread>

namespace purnel {
namespace {

using namespace std::chrono_literals;

/// A network in which no probe ends before 48 are under way.
struct Network : WlanTransport {
  std::vector<NetworkPrefix> prefixes;
  std::mutex mutex;
  std::condition_variable probe_came;
  std::multiset<Ipv4Address> probed;
  std::set<std::thread::id> threads;

  std::vector<NetworkPrefix> local_prefixes() override { return prefixes; }

  bool probe_https(Ipv4Address address, std::chrono::milliseconds time_out) override {
    EXPECT_EQ(time_out, 700ms);
    std::unique_lock lock(mutex);
    probed.insert(address);
    threads.insert(std::this_thread::get_id());
    probe_came.notify_all();
    EXPECT_TRUE(probe_came.wait_for(lock, 20s, [&] { return probed.size() >= 48; }));
    return std::set{1, 2, 3, 9, 100, 254}.contains(address[3]);
  }

  HttpReply get(std::string_view host, std::string_view, std::chrono::seconds time_out) override {
    EXPECT_EQ(time_out, 6s);
    if (host.ends_with(".1")) return {200, "<html>"};
    if (host.ends_with(".2")) return {200, R"({"name": "its transfer is off"})"};
    if (host.ends_with(".3")) throw Error("no answer");
    return {200, R"({"apis": {"pedxml": {"version": 1}}})"};
  }

  HttpReply post(std::string_view, std::string_view, const FormBody&, std::chrono::seconds) override {
    ADD_FAILURE() << "a search only asks";
    return {};
  }
};

TEST(Search, TriesEachAddressOnceAndListsMachinesByNumber) {
  auto network = std::make_shared<Network>();
  EXPECT_TRUE(find_machines(WlanClient(network)).empty());

  network->prefixes = {{10, 0, 5}};
  std::set<std::size_t> counts;
  auto progress = [&](std::size_t done, std::size_t total) {
    std::lock_guard lock(network->mutex);
    EXPECT_TRUE(counts.insert(done).second && done >= 1 && done <= total);
  };
  std::string hosts;
  for (const FoundMachine& machine : find_machines(WlanClient(network), progress))
    hosts += machine.host + " ";
  EXPECT_EQ(hosts, "10.0.5.9 10.0.5.100 10.0.5.254 ");
  EXPECT_EQ(network->probed.size(), 254U);
  EXPECT_EQ(std::set(network->probed.begin(), network->probed.end()).size(), 254U);
  EXPECT_EQ(network->threads.size(), 48U);
  EXPECT_EQ(counts.size(), 254U);
}

}  // namespace
}  // namespace purnel
