#pragma once

#include <hb-ot.h>
#include <hb.h>

#include "base/late_library.h"

// All that Purnel asks of HarfBuzz.

namespace purnel {

PURNEL_LOAD_LATE(harfbuzz, hb_blob_create_from_file);
PURNEL_LOAD_LATE(harfbuzz, hb_blob_destroy);
PURNEL_LOAD_LATE(harfbuzz, hb_blob_get_data);
PURNEL_LOAD_LATE(harfbuzz, hb_blob_get_length);
PURNEL_LOAD_LATE(harfbuzz, hb_buffer_add_utf32);
PURNEL_LOAD_LATE(harfbuzz, hb_buffer_create);
PURNEL_LOAD_LATE(harfbuzz, hb_buffer_destroy);
PURNEL_LOAD_LATE(harfbuzz, hb_buffer_get_glyph_infos);
PURNEL_LOAD_LATE(harfbuzz, hb_buffer_get_glyph_positions);
PURNEL_LOAD_LATE(harfbuzz, hb_buffer_set_direction);
PURNEL_LOAD_LATE(harfbuzz, hb_buffer_set_script);
PURNEL_LOAD_LATE(harfbuzz, hb_draw_funcs_create);
PURNEL_LOAD_LATE(harfbuzz, hb_draw_funcs_destroy);
PURNEL_LOAD_LATE(harfbuzz, hb_draw_funcs_make_immutable);
PURNEL_LOAD_LATE(harfbuzz, hb_draw_funcs_set_close_path_func);
PURNEL_LOAD_LATE(harfbuzz, hb_draw_funcs_set_cubic_to_func);
PURNEL_LOAD_LATE(harfbuzz, hb_draw_funcs_set_line_to_func);
PURNEL_LOAD_LATE(harfbuzz, hb_draw_funcs_set_move_to_func);
PURNEL_LOAD_LATE(harfbuzz, hb_draw_funcs_set_quadratic_to_func);
PURNEL_LOAD_LATE(harfbuzz, hb_face_count);
PURNEL_LOAD_LATE(harfbuzz, hb_face_create);
PURNEL_LOAD_LATE(harfbuzz, hb_face_destroy);
PURNEL_LOAD_LATE(harfbuzz, hb_face_get_glyph_count);
PURNEL_LOAD_LATE(harfbuzz, hb_face_get_upem);
PURNEL_LOAD_LATE(harfbuzz, hb_face_reference_table);
PURNEL_LOAD_LATE(harfbuzz, hb_font_create);
PURNEL_LOAD_LATE(harfbuzz, hb_font_destroy);
PURNEL_LOAD_LATE(harfbuzz, hb_font_get_extents_for_direction);
PURNEL_LOAD_LATE(harfbuzz, hb_font_get_face);
PURNEL_LOAD_LATE(harfbuzz, hb_font_get_glyph_extents);
PURNEL_LOAD_LATE(harfbuzz, hb_font_get_glyph_h_advance);
PURNEL_LOAD_LATE(harfbuzz, hb_font_get_nominal_glyph);
PURNEL_LOAD_LATE(harfbuzz, hb_font_get_var_coords_design);
PURNEL_LOAD_LATE(harfbuzz, hb_font_make_immutable);
PURNEL_LOAD_LATE(harfbuzz, hb_font_set_var_coords_design);
PURNEL_LOAD_LATE(harfbuzz, hb_font_set_var_named_instance);
PURNEL_LOAD_LATE(harfbuzz, hb_language_from_string);
PURNEL_LOAD_LATE(harfbuzz, hb_ot_metrics_get_position);
PURNEL_LOAD_LATE(harfbuzz, hb_ot_name_get_utf8);
PURNEL_LOAD_LATE(harfbuzz, hb_ot_name_list_names);
PURNEL_LOAD_LATE(harfbuzz, hb_ot_var_get_axis_count);
PURNEL_LOAD_LATE(harfbuzz, hb_ot_var_get_axis_infos);
PURNEL_LOAD_LATE(harfbuzz, hb_ot_var_get_named_instance_count);
PURNEL_LOAD_LATE(harfbuzz, hb_script_from_iso15924_tag);
PURNEL_LOAD_LATE(harfbuzz, hb_shape);
PURNEL_LOAD_LATE(harfbuzz, hb_style_get_value);
PURNEL_LOAD_LATE(harfbuzz, hb_tag_from_string);

#if HB_VERSION_ATLEAST(7, 0, 0)
PURNEL_LOAD_LATE(harfbuzz, hb_font_draw_glyph);
#else
PURNEL_LOAD_LATE(harfbuzz, hb_font_get_glyph_shape);
inline constexpr auto hb_font_draw_glyph = hb_font_get_glyph_shape;  // its older name
#endif

}  // namespace purnel
