#pragma once

#include <vector>

#include "base/bytes.h"
#include "formats/machine_stitch.h"

// What is sent with an upload? All numbers are little-endian, lengths in 0.1 mm.

namespace purnel {

/// Announces the data: the byte 3, its length (32 bits), the sum of its bytes (16 bits).
using DataInfo = Bytes;
DataInfo data_info(ByteView data);

/// Up to 500 bytes of the data, after their offset (32 bits) and before their sum (8 bits).
using DataChunk = Bytes;
std::vector<DataChunk> split_chunks(ByteView data);

/// Where the design lies once it is centred in the hoop; 16 bits each, but for bytes 10 and 11:
///
///    0  the shift in x and y that centres it      11  1 when it reaches out of the small hoop
///    4  100, 100, 0, then a byte 0                12  left, top, right, bottom      20  the centre's x and y
using DesignExtents = Bytes;
DesignExtents design_extents(const MachineExtents& box);

/// A random UUID of version 4, by which the machine tells one upload from another.
Bytes new_pattern_uuid();

}  // namespace purnel
