/*
 * Reads and writes numbers byte by byte, in either byte order, whatever the order of the machine.
 * All reading goes through `ByteReader::bytes`, which alone cuts a request down to what is left
 * and notes the shortage.
 */
#include "base/bytes.h"

#include <algorithm>

namespace purnel {

void ByteReader::seek(std::size_t position) {
  if (position > bytes_.size()) ran_out_ = true;
  position_ = std::min(position, bytes_.size());
}

void ByteReader::skip(std::size_t count) {
  bytes(count);
}

ByteView ByteReader::bytes(std::size_t count) {
  if (count > remaining()) {
    ran_out_ = true;
    count = remaining();
  }
  ByteView taken = bytes_.subspan(position_, count);
  position_ += count;
  return taken;
}

std::uint64_t ByteReader::little(unsigned size) {
  ByteView taken = bytes(size);
  std::uint64_t value = 0;
  for (std::size_t i = 0; i < taken.size(); ++i) value |= std::uint64_t{taken[i]} << (8 * i);
  // A number cut off by the end reads as 0, not as the part that was there; the position has moved
  // to the end all the same.
  return taken.size() == size ? value : 0;
}

std::uint64_t ByteReader::big(unsigned size) {
  ByteView taken = bytes(size);
  std::uint64_t value = 0;
  for (std::uint8_t byte : taken) value = value << 8 | byte;
  return taken.size() == size ? value : 0;
}

void ByteWriter::little(std::uint64_t value, unsigned size) {
  for (unsigned i = 0; i < size; ++i) u8(value >> (8 * i));
}

void ByteWriter::big(std::uint64_t value, unsigned size) {
  for (unsigned i = size; i-- > 0;) u8(value >> (8 * i));
}

void ByteWriter::put(std::size_t at, std::uint64_t value, unsigned size, bool big_endian) {
  for (unsigned i = 0; i < size; ++i) {
    unsigned place = big_endian ? size - 1 - i : i;
    // `at` throws when the place isn't written yet, so `put` can't lengthen the list.
    bytes_.at(at + i) = static_cast<std::uint8_t>(value >> (8 * place));
  }
}

}  // namespace purnel
