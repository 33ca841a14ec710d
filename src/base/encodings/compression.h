#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>

#include "base/bytes.h"

namespace purnel {

/// Unpacks a whole gzip stream, all its members. Throws an `Error` when it is damaged or would give
/// more than `most_bytes`.
Bytes gunzip(ByteView packed, std::size_t most_bytes);

/// Unpacks raw deflate data (as in zip files), under the same terms.
Bytes inflate_raw(ByteView packed, std::size_t most_bytes);

/// Unpacks one bzip2 stream; what follows it is ignored. None when it would give more than `most_bytes`.
/// Throws an `Error` when it is damaged.
std::optional<Bytes> bunzip2(ByteView packed, std::size_t most_bytes);

/// Packs into raw deflate data.
Bytes deflate_raw(ByteView bytes);

std::uint32_t crc32(ByteView bytes);

}  // namespace purnel
