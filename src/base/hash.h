#pragma once

#include <bit>
#include <cstdint>
#include <string_view>

namespace purnel {

/// SipHash-1-3 with both keys 0 over the bytes written to it, however they were cut into calls.
///
/// For fingerprints that have to be equal in every run. Numbers go in as little-endian bytes.
class Fingerprint {
 public:
  void write_bytes(std::string_view bytes);
  void write_u8(std::uint8_t value) { write_number(value, 1); }
  void write_u32(std::uint32_t value) { write_number(value, 4); }
  void write_u64(std::uint64_t value) { write_number(value, 8); }

  /// The raw bits: −0.0 and 0.0 differ.
  void write_f64(double value) { write_u64(std::bit_cast<std::uint64_t>(value)); }

  /// The fingerprint of all bytes so far; more may follow.
  std::uint64_t finish() const;

 private:
  struct State {
    std::uint64_t v0 = 0x736f6d6570736575, v1 = 0x646f72616e646f6d, v2 = 0x6c7967656e657261,
                  v3 = 0x7465646279746573;
    void round();
    void compress(std::uint64_t word);
  };

  void write_number(std::uint64_t value, unsigned size);

  State state_;
  std::uint64_t tail_ = 0;  // bytes that don't fill a word yet, the first one lowest
  unsigned tail_size_ = 0;
  std::uint64_t length_ = 0;
};

/// The 64-bit FNV-1a hash.
std::uint64_t fnv1a(std::string_view bytes);

}  // namespace purnel
