/*
 * Packs and unpacks whole buffers in memory with zlib and bzip2. Each loop works through a 64 KiB
 * piece on the stack and appends what was made to the result. The unpackers check the size limit
 * before they append, so a small input can't grow into a huge result; too much is an `Error` for
 * the zlib formats but an empty optional for bzip2.
 */
#include "base/encodings/compression.h"

#include <bzlib.h>
#define ZLIB_CONST
#include <zlib.h>

#include <algorithm>
#include <array>
#include <memory>

#include "base/error.h"
#include "base/late_library.h"

namespace purnel {

namespace {

PURNEL_LOAD_LATE(bz2, BZ2_bzDecompress);
PURNEL_LOAD_LATE(bz2, BZ2_bzDecompressEnd);
PURNEL_LOAD_LATE(bz2, BZ2_bzDecompressInit);

// What zlib calls "window bits" also chooses the wrapping around the data.
constexpr int gzip_wrapping = 15 + 16;
// Negative window bits tell zlib that the data has neither header nor checksum around it.
constexpr int no_wrapping = -15;

// zlib counts in 32 bits; longer data goes in by pieces.
constexpr std::size_t largest_piece = 1U << 30;

// Owns the zlib state from construction to destruction, so an `Error` thrown while unpacking still
// frees it. A copy would free the same state twice.
class Inflater {
 public:
  explicit Inflater(int wrapping) {
    if (inflateInit2(&stream_, wrapping) != Z_OK) throw Error("out of memory");
  }
  Inflater(const Inflater&) = delete;
  Inflater& operator=(const Inflater&) = delete;
  ~Inflater() { inflateEnd(&stream_); }

  /// Unpacks one stream onto `out` and takes what it used off `packed`.
  void unpack(ByteView& packed, Bytes& out, std::size_t most_bytes) {
    std::array<std::uint8_t, 65536> piece;
    int status = Z_OK;
    while (status != Z_STREAM_END) {
      stream_.next_in = packed.data();
      stream_.avail_in = static_cast<uInt>(std::min(packed.size(), largest_piece));
      uInt offered = stream_.avail_in;
      stream_.next_out = piece.data();
      stream_.avail_out = piece.size();
      status = inflate(&stream_, Z_NO_FLUSH);
      // The output piece is empty at each call, so zlib can only be stuck for want of input.
      if (status == Z_BUF_ERROR) throw Error("the compressed data ends too early");
      if (status != Z_OK && status != Z_STREAM_END) throw Error("the compressed data is damaged");
      // Moves on by what zlib really used; the rest is offered again in the next round, and after
      // the last one `packed` starts behind the stream.
      packed = packed.subspan(offered - stream_.avail_in);
      std::size_t made = piece.size() - stream_.avail_out;
      // `out` never exceeds `most_bytes`, so the subtraction can't wrap around.
      if (made > most_bytes - out.size()) throw Error("the compressed data unpacks to too much");
      out.insert(out.end(), piece.begin(), piece.begin() + static_cast<std::ptrdiff_t>(made));
    }
  }

  // A finished stream yields nothing more until it is reset; this keeps the memory and the chosen
  // wrapping.
  void restart() { inflateReset(&stream_); }

 private:
  z_stream stream_{};
};

}  // namespace

Bytes gunzip(ByteView packed, std::size_t most_bytes) {
  Bytes out;
  Inflater inflater(gzip_wrapping);
  inflater.unpack(packed, out, most_bytes);
  // A gzip file may be several streams in a row, which unpack to one text. Whatever follows
  // without the two bytes that open such a stream is ignored. The limit holds for all of them
  // together, as they share `out`.
  while (packed.size() >= 2 && packed[0] == 0x1f && packed[1] == 0x8b) {
    inflater.restart();
    inflater.unpack(packed, out, most_bytes);
  }
  return out;
}

Bytes inflate_raw(ByteView packed, std::size_t most_bytes) {
  Bytes out;
  Inflater(no_wrapping).unpack(packed, out, most_bytes);
  return out;
}

std::optional<Bytes> bunzip2(ByteView packed, std::size_t most_bytes) {
  bz_stream stream{};
  if (BZ2_bzDecompressInit(&stream, 0, 0) != BZ_OK) throw Error("out of memory");
  // Ends the stream on every way out, the throws and the early return included.
  std::unique_ptr<bz_stream, decltype(BZ2_bzDecompressEnd)> ending(&stream);
  stream.next_in = const_cast<char*>(as_text(packed).data());  // it only reads them
  stream.avail_in = static_cast<unsigned>(std::min(packed.size(), largest_piece));
  Bytes out;
  std::array<char, 65536> piece;
  for (int status = BZ_OK; status != BZ_STREAM_END;) {
    stream.next_out = piece.data();
    stream.avail_out = piece.size();
    status = BZ2_bzDecompress(&stream);
    if (status != BZ_OK && status != BZ_STREAM_END) throw Error("the compressed data is damaged");
    // Room left in the output means that bzip2 waits for more input, and it has been given all
    // there is.
    if (status == BZ_OK && stream.avail_out > 0) throw Error("the compressed data ends too early");
    ByteView made = as_bytes({piece.data(), piece.size() - stream.avail_out});
    if (made.size() > most_bytes - out.size()) return std::nullopt;
    out.insert(out.end(), made.begin(), made.end());
  }
  return out;
}

Bytes deflate_raw(ByteView bytes) {
  z_stream stream{};
  if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, no_wrapping, 8, Z_DEFAULT_STRATEGY) != Z_OK) {
    throw Error("out of memory");
  }
  Bytes out;
  std::array<std::uint8_t, 65536> piece;
  int status = Z_OK;
  while (status == Z_OK) {
    stream.next_in = bytes.data();
    stream.avail_in = static_cast<uInt>(std::min(bytes.size(), largest_piece));
    uInt offered = stream.avail_in;
    stream.next_out = piece.data();
    stream.avail_out = piece.size();
    // `Z_FINISH` may be said only once the rest fits into one piece. It returns `Z_OK` as long as
    // output is still to come, so the loop runs on until `Z_STREAM_END`. An empty input finishes
    // at once and still gives a valid stream.
    status = deflate(&stream, bytes.size() <= largest_piece ? Z_FINISH : Z_NO_FLUSH);
    bytes = bytes.subspan(offered - stream.avail_in);
    out.insert(out.end(), piece.begin(), piece.end() - stream.avail_out);
  }
  deflateEnd(&stream);
  return out;
}

std::uint32_t crc32(ByteView bytes) {
  // `crc32_z` takes a `size_t`, so long data needs no pieces here.
  return static_cast<std::uint32_t>(::crc32_z(0, bytes.data(), bytes.size()));
}

}  // namespace purnel
