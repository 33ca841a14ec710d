#pragma once

#include <vector>

#include "base/bytes.h"
#include "fonts/bx/bx_glyph.h"

namespace purnel {

// The unpacked letters of a BX file: their number in a u32, then for each a stitch record and its properties.
// Much in between isn't known, so every part is found by its tag.
//
// A stitch record:
//   u32 2, u32 2     its tag
//   u32 n            the number of points
//   n × u32          not read
//   n × u32          flags: 0, 0x10000 or 0x20000, and 2 more where a stitch line begins
//   n × i16          steps in x, from 0
//   n × i16          steps in y
//
// Properties, up to the next record:
//   "IDMDTL"         the last before "Expanded\0": a u32 number of entries, those, 66 bytes, and the baseline
//                    in an i32, as 65,536ths
//   "treeitem\0"     after it "index\0", 4 bytes, and the order in a u32; also after it three tabs, later
//                    another one, a byte or two, and an entry whose value is the character
//
// An entry is a key, a u32 length and a value of so many bytes. A key is a u32 length and a name of printable
// ASCII with its NUL, or else any six bytes.

/// In the order of their records, without those that are damaged or have no stitches. Throws an `Error` when
/// their number can't be right, or when they have more stitches than a font can.
std::vector<BxGlyph> read_bx_letters(ByteView stream);

}  // namespace purnel
