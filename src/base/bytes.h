#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>
#include <utility>
#include <vector>

namespace purnel {

using Bytes = std::vector<std::uint8_t>;
using ByteView = std::span<const std::uint8_t>;

inline std::string_view as_text(ByteView bytes) {
  return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}
inline ByteView as_bytes(std::string_view text) {
  return {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()};
}
inline Bytes to_bytes(std::string_view text) {
  return {text.begin(), text.end()};
}

/// Reads numbers out of bytes from outside, front to back, and never beyond their end.
///
/// What lies past the end reads as 0 and sets `ran_out`, so a whole header can be read before one check.
class ByteReader {
 public:
  explicit ByteReader(ByteView bytes) : bytes_(bytes) {}

  std::size_t position() const { return position_; }
  std::size_t remaining() const { return bytes_.size() - position_; }
  bool at_end() const { return position_ == bytes_.size(); }
  bool ran_out() const { return ran_out_; }

  /// Goes to a place counted from the start; one past the end counts as running out.
  void seek(std::size_t position);
  void skip(std::size_t count);

  std::uint8_t u8() { return static_cast<std::uint8_t>(little(1)); }
  std::int8_t i8() { return static_cast<std::int8_t>(little(1)); }
  std::uint16_t u16_le() { return static_cast<std::uint16_t>(little(2)); }
  std::int16_t i16_le() { return static_cast<std::int16_t>(little(2)); }
  std::uint32_t u24_le() { return static_cast<std::uint32_t>(little(3)); }
  std::uint32_t u32_le() { return static_cast<std::uint32_t>(little(4)); }
  std::int32_t i32_le() { return static_cast<std::int32_t>(little(4)); }
  std::uint16_t u16_be() { return static_cast<std::uint16_t>(big(2)); }
  std::int16_t i16_be() { return static_cast<std::int16_t>(big(2)); }
  std::uint32_t u32_be() { return static_cast<std::uint32_t>(big(4)); }
  std::int32_t i32_be() { return static_cast<std::int32_t>(big(4)); }
  std::uint64_t u64_be() { return big(8); }

  /// The next `count` bytes; fewer, with `ran_out`, when there are not so many.
  ByteView bytes(std::size_t count);
  std::string_view text(std::size_t count) { return as_text(bytes(count)); }

 private:
  std::uint64_t little(unsigned size);
  std::uint64_t big(unsigned size);

  ByteView bytes_;
  std::size_t position_ = 0;
  bool ran_out_ = false;
};

/// Appends numbers to a growing list of bytes; a number that doesn't fit keeps its low bytes.
class ByteWriter {
 public:
  void reserve(std::size_t size) { bytes_.reserve(size); }
  std::size_t size() const { return bytes_.size(); }
  const Bytes& bytes() const { return bytes_; }
  Bytes take() { return std::move(bytes_); }

  void u8(std::uint64_t value) { bytes_.push_back(static_cast<std::uint8_t>(value)); }
  void u16_le(std::uint64_t value) { little(value, 2); }
  void u24_le(std::uint64_t value) { little(value, 3); }
  void u32_le(std::uint64_t value) { little(value, 4); }
  void u16_be(std::uint64_t value) { big(value, 2); }
  void u32_be(std::uint64_t value) { big(value, 4); }
  void text(std::string_view text) { bytes_.insert(bytes_.end(), text.begin(), text.end()); }
  void bytes(ByteView bytes) { bytes_.insert(bytes_.end(), bytes.begin(), bytes.end()); }
  void fill(std::size_t count, std::uint8_t value) { bytes_.insert(bytes_.end(), count, value); }

  /// Overwrites bytes that are already there: lengths are known only after what they count.
  void put_u16_le(std::size_t at, std::uint64_t value) { put(at, value, 2, false); }
  void put_u24_le(std::size_t at, std::uint64_t value) { put(at, value, 3, false); }
  void put_u32_le(std::size_t at, std::uint64_t value) { put(at, value, 4, false); }
  void put_u32_be(std::size_t at, std::uint64_t value) { put(at, value, 4, true); }

 private:
  void little(std::uint64_t value, unsigned size);
  void big(std::uint64_t value, unsigned size);
  void put(std::size_t at, std::uint64_t value, unsigned size, bool big_endian);

  Bytes bytes_;
};

}  // namespace purnel
