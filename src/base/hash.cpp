/*
 * Gathers the bytes written into 64-bit words, the first byte lowest, and mixes each full word
 * into the state; `finish` adds the rest and the length.
 */
#include "base/hash.h"

namespace purnel {

void Fingerprint::State::round() {
  v0 += v1;
  v1 = std::rotl(v1, 13) ^ v0;
  v0 = std::rotl(v0, 32);
  v2 += v3;
  v3 = std::rotl(v3, 16) ^ v2;
  v0 += v3;
  v3 = std::rotl(v3, 21) ^ v0;
  v2 += v1;
  v1 = std::rotl(v1, 17) ^ v2;
  v2 = std::rotl(v2, 32);
}

void Fingerprint::State::compress(std::uint64_t word) {
  v3 ^= word;
  round();
  v0 ^= word;
}

void Fingerprint::write_number(std::uint64_t value, unsigned size) {
  length_ += size;
  tail_ |= value << (8 * tail_size_);
  unsigned filled = tail_size_ + size;
  if (filled < 8) {
    tail_size_ = filled;
    return;
  }
  state_.compress(tail_);
  unsigned used = 8 - tail_size_;
  // With 3 bytes waiting, an 8-byte value gives its lowest 5 to the full word and leaves 3, `value
  // >> 40`. When nothing waited, the shift would be by 64 bits, which is undefined.
  tail_ = used == 8 ? 0 : value >> (8 * used);
  tail_size_ = filled - 8;
}

void Fingerprint::write_bytes(std::string_view bytes) {
  while (bytes.size() >= 8) {
    std::uint64_t word = 0;
    for (unsigned i = 0; i < 8; ++i) word |= std::uint64_t{static_cast<std::uint8_t>(bytes[i])} << (8 * i);
    write_number(word, 8);
    bytes.remove_prefix(8);
  }
  for (char c : bytes) write_number(static_cast<std::uint8_t>(c), 1);
}

std::uint64_t Fingerprint::finish() const {
  // A copy, so that writing can go on afterwards.
  State state = state_;
  // At most 7 bytes wait, so the top byte is free for the length modulo 256.
  state.compress(tail_ | length_ << 56);
  state.v2 ^= 0xff;
  state.round();
  state.round();
  state.round();
  return state.v0 ^ state.v1 ^ state.v2 ^ state.v3;
}

std::uint64_t fnv1a(std::string_view bytes) {
  std::uint64_t hash = 0xcbf29ce484222325;
  for (char c : bytes) hash = (hash ^ static_cast<std::uint8_t>(c)) * 0x100000001b3;
  return hash;
}

}  // namespace purnel
