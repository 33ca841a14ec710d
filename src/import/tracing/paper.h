#pragma once

// What of a picture is the paper, and stays bare?

#include <optional>

#include "image/rgba_image.h"

namespace purnel {

/// Whether half of the picture's border is opaque, and half of that white. On a transparent sheet white that
/// touches the border belongs to a sticker.
bool lies_on_white(const RgbaImage& picture);

/// The picture with white corners, if it has small ones of another colour, in which nothing else is painted:
/// they are the paper around a badge, whatever its colour.
std::optional<RgbaImage> with_white_corners(const RgbaImage& picture);

/// A badge with round corners may hide most of the border. If all four corners are white, this is the picture
/// without the white that hangs together with them.
std::optional<RgbaImage> without_white_corners(const RgbaImage& picture);

}  // namespace purnel
