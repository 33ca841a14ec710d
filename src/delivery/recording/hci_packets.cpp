#include "delivery/recording/hci_packets.h"

#include <fmt/core.h>

#include <bit>
#include <optional>

#include "base/error.h"

namespace purnel {

namespace {

using Visit = std::function<void(const HciPacket&)>;

constexpr std::string_view btsnoop_mark("btsnoop\0", 8);
constexpr std::uint32_t datalink_untyped = 1001, datalink_typed = 1002;
constexpr std::uint32_t flag_received = 1, flag_not_data = 2;
constexpr std::uint8_t h4_data = 2;

constexpr std::size_t logger_length_size = 4;
constexpr std::uint32_t logger_least_length = 9;  // the time and the type
constexpr std::uint32_t logger_most_first_length = 65536;
constexpr std::uint8_t logger_data_sent = 2, logger_data_received = 3;

/// Makes the times of records count from the first of them.
class RecordingClock {
 public:
  double since_start(double seconds) {
    if (!start_) start_ = seconds;
    return seconds - *start_;
  }

 private:
  std::optional<double> start_;
};

void read_btsnoop(ByteView file, const Visit& visit) {
  ByteReader reader(file);
  reader.skip(btsnoop_mark.size() + 4);
  std::uint32_t datalink = reader.u32_be();
  if (reader.ran_out()) throw Error("btsnoop file is too short");
  if (datalink != datalink_untyped && datalink != datalink_typed) {
    throw Error(fmt::format("btsnoop datalink {} isn't HCI", datalink));
  }
  RecordingClock clock;
  while (true) {
    reader.skip(4);
    std::uint32_t length = reader.u32_be(), flags = reader.u32_be();
    reader.skip(4);
    auto microseconds = static_cast<std::int64_t>(reader.u64_be());
    ByteView packet = reader.bytes(length);
    if (reader.ran_out()) return;

    double time = clock.since_start(static_cast<double>(microseconds) / 1e6);
    if (packet.empty()) continue;
    bool is_typed = datalink == datalink_typed;
    bool is_data = is_typed ? packet[0] == h4_data : !(flags & flag_not_data);
    Direction direction = flags & flag_received ? Direction::FromMachine : Direction::ToMachine;
    if (is_data) visit({time, direction, packet.subspan(is_typed ? 1 : 0)});
  }
}

std::uint32_t read_u32(ByteReader& reader, std::endian order) {
  return order == std::endian::big ? reader.u32_be() : reader.u32_le();
}

/// The one in which the first record's length makes sense.
std::endian logger_byte_order(ByteView file) {
  for (std::endian order : {std::endian::big, std::endian::little}) {
    ByteReader reader(file);
    std::uint32_t length = read_u32(reader, order);
    bool is_likely = length >= logger_least_length && length <= logger_most_first_length;
    if (is_likely && logger_length_size + length <= file.size()) return order;
  }
  throw Error("not a PacketLogger file");
}

void read_packet_logger(ByteView file, const Visit& visit) {
  std::endian order = logger_byte_order(file);
  ByteReader reader(file);
  RecordingClock clock;
  while (true) {
    std::uint32_t length = read_u32(reader, order);
    ByteReader record(reader.bytes(length));
    if (reader.ran_out() || length < logger_least_length) return;

    std::uint32_t seconds = read_u32(record, order), microseconds = read_u32(record, order);
    double time = clock.since_start(seconds + microseconds / 1e6);
    std::uint8_t type = record.u8();
    ByteView packet = record.bytes(record.remaining());
    if (type == logger_data_sent) visit({time, Direction::ToMachine, packet});
    if (type == logger_data_received) visit({time, Direction::FromMachine, packet});
  }
}

}  // namespace

void for_each_data_packet(ByteView file, const Visit& visit) {
  if (as_text(file).starts_with(btsnoop_mark)) {
    read_btsnoop(file, visit);
  } else {
    read_packet_logger(file, visit);
  }
}

}  // namespace purnel
