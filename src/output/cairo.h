#pragma once

#include <cairo.h>

#include "base/late_library.h"

// All that Purnel asks of cairo.

namespace purnel {

PURNEL_LOAD_LATE(cairo, cairo_arc);
PURNEL_LOAD_LATE(cairo, cairo_close_path);
PURNEL_LOAD_LATE(cairo, cairo_create);
PURNEL_LOAD_LATE(cairo, cairo_destroy);
PURNEL_LOAD_LATE(cairo, cairo_fill);
PURNEL_LOAD_LATE(cairo, cairo_image_surface_create_for_data);
PURNEL_LOAD_LATE(cairo, cairo_line_to);
PURNEL_LOAD_LATE(cairo, cairo_rectangle);
PURNEL_LOAD_LATE(cairo, cairo_scale);
PURNEL_LOAD_LATE(cairo, cairo_set_antialias);
PURNEL_LOAD_LATE(cairo, cairo_set_dash);
PURNEL_LOAD_LATE(cairo, cairo_set_line_cap);
PURNEL_LOAD_LATE(cairo, cairo_set_line_join);
PURNEL_LOAD_LATE(cairo, cairo_set_line_width);
PURNEL_LOAD_LATE(cairo, cairo_set_source_rgb);
PURNEL_LOAD_LATE(cairo, cairo_status);
PURNEL_LOAD_LATE(cairo, cairo_stroke);
PURNEL_LOAD_LATE(cairo, cairo_surface_destroy);
PURNEL_LOAD_LATE(cairo, cairo_translate);

}  // namespace purnel
