/*
 * Declares the libpng functions for reading and writing through one macro, each with the library's
 * short name, in alphabetical order with capitals first.
 */
#pragma once

#include <png.h>

#include "base/late_library.h"

// All that Purnel asks of libpng.

namespace purnel {

PURNEL_LOAD_LATE(png, png_create_info_struct);
PURNEL_LOAD_LATE(png, png_create_read_struct);
PURNEL_LOAD_LATE(png, png_create_write_struct);
PURNEL_LOAD_LATE(png, png_destroy_read_struct);
PURNEL_LOAD_LATE(png, png_destroy_write_struct);
PURNEL_LOAD_LATE(png, png_get_bit_depth);
PURNEL_LOAD_LATE(png, png_get_channels);
PURNEL_LOAD_LATE(png, png_get_color_type);
PURNEL_LOAD_LATE(png, png_get_image_height);
PURNEL_LOAD_LATE(png, png_get_image_width);
// Gives back the pointer handed to `png_set_read_fn` or `png_set_write_fn`, which is how a
// callback finds its own data.
PURNEL_LOAD_LATE(png, png_get_io_ptr);
PURNEL_LOAD_LATE(png, png_get_valid);
PURNEL_LOAD_LATE(png, png_read_info);
PURNEL_LOAD_LATE(png, png_read_row);
// Belongs after the `png_set_` calls that change the pixels and before the first row, so that the
// reported row layout matches them.
PURNEL_LOAD_LATE(png, png_read_update_info);
PURNEL_LOAD_LATE(png, png_set_IHDR);
PURNEL_LOAD_LATE(png, png_set_add_alpha);
PURNEL_LOAD_LATE(png, png_set_compression_level);
PURNEL_LOAD_LATE(png, png_set_expand);
PURNEL_LOAD_LATE(png, png_set_filter);
PURNEL_LOAD_LATE(png, png_set_gray_to_rgb);
// Returns the number of passes, and an interlaced picture needs its rows gone through once for
// each.
PURNEL_LOAD_LATE(png, png_set_interlace_handling);
PURNEL_LOAD_LATE(png, png_set_keep_unknown_chunks);
PURNEL_LOAD_LATE(png, png_set_read_fn);
PURNEL_LOAD_LATE(png, png_set_scale_16);
PURNEL_LOAD_LATE(png, png_set_user_limits);
PURNEL_LOAD_LATE(png, png_set_write_fn);
PURNEL_LOAD_LATE(png, png_write_end);
PURNEL_LOAD_LATE(png, png_write_info);
PURNEL_LOAD_LATE(png, png_write_row);

}  // namespace purnel
