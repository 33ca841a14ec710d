// How long does it take to list a Bluetooth recording of 100 MB?

#include <benchmark/benchmark.h>

#include "../tests/support/hex.h"
#include "../tests/support/recordings.h"
#include "delivery/recording/listing.h"

namespace purnel {
namespace {

/// One value is read, and then the operations come again and again.
void list_recording(benchmark::State& state, const char* sent, const char* received) {
  constexpr std::size_t file_size = 100'000'000;
  auto records = [](const char* request, const char* reply) {
    return packet_logger_file(
        {{0, true, att_packet(from_hex(request))}, {0, false, att_packet(from_hex(reply))}},
        std::endian::little);
  };
  Bytes file = records("0A 1000", "0B 0C02"), again = records(sent, received);
  while (file.size() < file_size) file.insert(file.end(), again.begin(), again.end());
  for (auto _ : state) {
    std::vector<AttOp> ops = read_capture(file);
    benchmark::DoNotOptimize(print_exchanges(pair_exchanges(ops), true));
  }
}

BENCHMARK_CAPTURE(list_recording, polling, "12 0E00 0001", "0B 0001 10 00 00")->Unit(benchmark::kMillisecond);
// Each blob belongs to the one read at the start, behind ever more writes.
BENCHMARK_CAPTURE(list_recording, late_blobs, "12 0E00 0001", "0D 01")->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace purnel
