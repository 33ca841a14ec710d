/*
 * Rebuilds whole attribute values from a Bluetooth recording. Each data packet goes to the
 * FrameJoiner, and a frame that it completes goes to the AttDecoder, which keeps state between
 * frames: the handle last asked for, the latest read in each direction and the parts of prepared
 * writes. Frames must therefore arrive in the order of the recording. The operations are handed
 * out once, at the end.
 */
#include "delivery/recording/read_capture.h"

#include <map>
#include <optional>

#include "delivery/recording/l2cap_frames.h"

namespace purnel {

namespace {

constexpr std::uint16_t attribute_channel = 4;

void append_rest(Bytes& value, ByteReader& reader) {
  ByteView rest = reader.bytes(reader.remaining());
  value.insert(value.end(), rest.begin(), rest.end());
}

/// Follows the attribute protocol from frame to frame. Each is an opcode and its little-endian parameters.
class AttDecoder {
 public:
  void add(const L2capFrame& frame) {
    if (frame.channel != attribute_channel || frame.payload.empty()) return;
    ByteReader parameters(frame.payload);
    AttOp op{frame.time, frame.direction, AttOpcode{parameters.u8()}, 0, {}};
    // An opcode that isn't listed matches no case, and its frame is passed over.
    switch (op.opcode) {
      case AttOpcode::ReadRequest:
      case AttOpcode::ReadBlobRequest:
        return ask_to_read(parameters);
      case AttOpcode::ReadResponse:
        return begin_read(std::move(op), parameters);
      case AttOpcode::ReadBlobResponse:
        return continue_read(op.direction, parameters);
      case AttOpcode::WriteRequest:
      case AttOpcode::WriteCommand:
      case AttOpcode::Notification:
      case AttOpcode::Indication:
        return add_whole_value(std::move(op), parameters);
      case AttOpcode::PrepareWriteRequest:
        return prepare_write(std::move(op), parameters);
      case AttOpcode::ExecuteWriteRequest:
        return execute_writes(op.direction);
    }
  }

  std::vector<AttOp> take() { return std::move(ops_); }

 private:
  void ask_to_read(ByteReader& parameters) {
    read_handle_ = parameters.u16_le();
    // A cut request also forgets the handle before it, so that the next response isn't listed
    // under that one.
    if (parameters.ran_out()) read_handle_.reset();
  }

  void begin_read(AttOp op, ByteReader& parameters) {
    // When a recording begins between a request and its response, the handle isn't known and the
    // value is dropped.
    if (!read_handle_) return;
    op.handle = *read_handle_;
    append_rest(op.value, parameters);
    // An index, because push_back may move the operations and would leave a pointer dangling.
    latest_reads_[op.direction] = ops_.size();
    ops_.push_back(std::move(op));
  }

  void continue_read(Direction direction, ByteReader& parameters) {
    auto latest = latest_reads_.find(direction);
    if (latest != latest_reads_.end()) append_rest(ops_[latest->second].value, parameters);
  }

  void add_whole_value(AttOp op, ByteReader& parameters) {
    op.handle = parameters.u16_le();
    if (parameters.ran_out()) return;
    append_rest(op.value, parameters);
    ops_.push_back(std::move(op));
  }

  void prepare_write(AttOp op, ByteReader& parameters) {
    std::uint16_t handle = op.handle = parameters.u16_le();
    parameters.skip(2);  // the offset: parts come in order
    if (parameters.ran_out()) return;
    // try_emplace keeps the operation of the first part, with its time; later parts for the same
    // handle only add bytes. Parts of 18, 18 and 4 bytes make one value of 40.
    AttOp& first_part = prepared_.try_emplace(handle, std::move(op)).first->second;
    append_rest(first_part.value, parameters);
  }

  /// Also when the request cancels them: the recording shows what was said.
  void execute_writes(Direction direction) {
    for (auto& [handle, op] : prepared_) {
      // The writes come in ascending order of handle, at the place of the execute request but with
      // the time of their first part.
      ops_.push_back({op.time, direction, AttOpcode::WriteRequest, handle, std::move(op.value)});
    }
    prepared_.clear();
  }

  std::vector<AttOp> ops_;
  std::optional<std::uint16_t> read_handle_;       // a response doesn't name it
  std::map<Direction, std::size_t> latest_reads_;  // in `ops_`
  std::map<std::uint16_t, AttOp> prepared_;        // by handle
};

}  // namespace

std::vector<AttOp> read_capture(ByteView file) {
  FrameJoiner joiner;
  AttDecoder decoder;
  for_each_data_packet(file, [&](const HciPacket& packet) {
    if (std::optional<L2capFrame> frame = joiner.add(packet)) decoder.add(*frame);
  });
  return decoder.take();
}

}  // namespace purnel
