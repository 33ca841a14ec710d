#include "fonts/font.h"

#include <algorithm>

#include "fonts/faces/harfbuzz.h"
#include "fonts/faces/harfbuzz_handles.h"

namespace purnel {

namespace {

hb_tag_t tag_of(std::string_view letters) {
  return hb_tag_from_string(letters.data(), static_cast<int>(letters.size()));
}

/// Axes that no variation names stay where the font's instance has them.
void vary(hb_font_t* font, const std::vector<FontVariation>& variations) {
  hb_face_t* face = hb_font_get_face(font);
  unsigned count = hb_ot_var_get_axis_count(face);
  if (count == 0) return;
  std::vector<hb_ot_var_axis_info_t> axes(count);
  hb_ot_var_get_axis_infos(face, 0, &count, axes.data());
  unsigned known = 0;
  const float* instance = hb_font_get_var_coords_design(font, &known);
  std::vector<float> places;
  for (const hb_ot_var_axis_info_t& axis : axes) {
    double place = places.size() < known ? instance[places.size()] : axis.default_value;
    for (const FontVariation& variation : variations) {
      if (tag_of(variation.axis) == axis.tag) place = variation.value;
    }
    places.push_back(static_cast<float>(std::clamp<double>(place, axis.min_value, axis.max_value)));
  }
  hb_font_set_var_coords_design(font, places.data(), count);
}

void record(void* outline, const PathCommand& command) {
  static_cast<std::vector<PathCommand>*>(outline)->push_back(command);
}

/// Draws into a list of `PathCommand`s.
hb_draw_funcs_t* new_recording_pen() {
  using Kind = PathCommand::Kind;
  auto move = [](hb_draw_funcs_t*, void* outline, hb_draw_state_t*, float x, float y, void*) {
    record(outline, {Kind::Move, {x, y}, {}, {}});
  };
  auto line = [](hb_draw_funcs_t*, void* outline, hb_draw_state_t*, float x, float y, void*) {
    record(outline, {Kind::Line, {x, y}, {}, {}});
  };
  auto quadratic = [](hb_draw_funcs_t*, void* outline, hb_draw_state_t*, float x1, float y1, float x, float y,
                      void*) {
    record(outline, {Kind::Quadratic, {x, y}, {x1, y1}, {}});
  };
  auto cubic = [](hb_draw_funcs_t*, void* outline, hb_draw_state_t*, float x1, float y1, float x2, float y2,
                  float x, float y, void*) {
    record(outline, {Kind::Cubic, {x, y}, {x1, y1}, {x2, y2}});
  };
  auto close = [](hb_draw_funcs_t*, void* outline, hb_draw_state_t*, void*) {
    record(outline, {Kind::Close, {}, {}, {}});
  };
  hb_draw_funcs_t* pen = hb_draw_funcs_create();
  hb_draw_funcs_set_move_to_func(pen, move, nullptr, nullptr);
  hb_draw_funcs_set_line_to_func(pen, line, nullptr, nullptr);
  hb_draw_funcs_set_quadratic_to_func(pen, quadratic, nullptr, nullptr);
  hb_draw_funcs_set_cubic_to_func(pen, cubic, nullptr, nullptr);
  hb_draw_funcs_set_close_path_func(pen, close, nullptr, nullptr);
  hb_draw_funcs_make_immutable(pen);
  return pen;
}

std::vector<hb_feature_t> features_switched_off(const Shaping& how) {
  std::vector<hb_feature_t> features;
  auto switch_off = [&](std::string_view tag) {
    features.push_back({tag_of(tag), 0, HB_FEATURE_GLOBAL_START, HB_FEATURE_GLOBAL_END});
  };
  if (!how.kerning) switch_off("kern");
  if (!how.ligatures) {
    for (std::string_view tag : {"liga", "clig", "calt"}) switch_off(tag);
  }
  return features;
}

hb_font_extents_t line_extents(hb_font_t* font) {
  hb_font_extents_t extents{};
  hb_font_get_extents_for_direction(font, HB_DIRECTION_LTR, &extents);
  return extents;
}

/// What the font's tables say, else the height of `letter`; none where there is neither.
std::optional<double> letter_height(hb_font_t* font, hb_ot_metrics_tag_t tag, char32_t letter) {
  hb_position_t height = 0;
  if (hb_ot_metrics_get_position(font, tag, &height) && height > 0) return height;
  hb_codepoint_t glyph = 0;
  hb_glyph_extents_t extents{};
  if (hb_font_get_nominal_glyph(font, letter, &glyph) && hb_font_get_glyph_extents(font, glyph, &extents))
    return extents.y_bearing;
  return std::nullopt;
}

}  // namespace

std::shared_ptr<const Font> Font::open(const FontFace& face, const std::vector<FontVariation>& variations) {
  std::shared_ptr<hb_font_t> font = open_font(face.file, face.index, face.instance);
  if (!font) return nullptr;
  vary(font.get(), variations);
  hb_font_make_immutable(font.get());
  return std::shared_ptr<const Font>(new Font(face, std::move(font)));
}

double Font::units_per_em() const {
  return hb_face_get_upem(hb_font_get_face(font_.get()));
}

double Font::ascender() const {
  return line_extents(font_.get()).ascender;
}

double Font::descender() const {
  return line_extents(font_.get()).descender;
}

double Font::x_height() const {
  return letter_height(font_.get(), HB_OT_METRICS_TAG_X_HEIGHT, 'x').value_or(units_per_em() / 2);
}

double Font::cap_height() const {
  return letter_height(font_.get(), HB_OT_METRICS_TAG_CAP_HEIGHT, 'H').value_or(units_per_em() * 0.7);
}

std::optional<std::uint32_t> Font::glyph_of(char32_t character) const {
  hb_codepoint_t glyph = 0;
  if (!hb_font_get_nominal_glyph(font_.get(), character, &glyph)) return std::nullopt;
  return glyph;
}

double Font::advance(std::uint32_t glyph) const {
  return hb_font_get_glyph_h_advance(font_.get(), glyph);
}

std::vector<PathCommand> Font::outline(std::uint32_t glyph) const {
  static const std::shared_ptr<hb_draw_funcs_t> pen(new_recording_pen(), hb_draw_funcs_destroy);
  std::vector<PathCommand> commands;
  hb_font_draw_glyph(font_.get(), glyph, pen.get(), &commands);
  return commands;
}

Bytes Font::table(std::string_view tag) const {
  std::shared_ptr<hb_blob_t> blob(hb_face_reference_table(hb_font_get_face(font_.get()), tag_of(tag)),
                                  hb_blob_destroy);
  unsigned size = 0;
  const char* data = hb_blob_get_data(blob.get(), &size);
  return to_bytes({data, size});
}

std::vector<ShapedGlyph> Font::shape(std::u32string_view line, std::size_t start, std::size_t end,
                                     const Shaping& how) const {
  std::shared_ptr<hb_buffer_t> buffer(hb_buffer_create(), hb_buffer_destroy);
  hb_buffer_add_utf32(buffer.get(), reinterpret_cast<const std::uint32_t*>(line.data()),
                      static_cast<int>(line.size()), static_cast<unsigned>(start),
                      static_cast<int>(end - start));
  // No language is set: HarfBuzz would guess that of the user, and a design must sew alike everywhere.
  hb_buffer_set_direction(buffer.get(), how.right_to_left ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
  hb_buffer_set_script(buffer.get(), hb_script_from_iso15924_tag(tag_of(how.script)));
  std::vector<hb_feature_t> features = features_switched_off(how);
  hb_shape(font_.get(), buffer.get(), features.data(), static_cast<unsigned>(features.size()));

  unsigned count = 0;
  const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer.get(), &count);
  const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer.get(), nullptr);
  std::vector<ShapedGlyph> glyphs(count);
  for (unsigned i = 0; i < count; ++i) {
    glyphs[i].id = infos[i].codepoint;
    glyphs[i].character = infos[i].cluster;
    glyphs[i].advance = places[i].x_advance;
    glyphs[i].offset = {static_cast<double>(places[i].x_offset), static_cast<double>(places[i].y_offset)};
  }
  return glyphs;
}

}  // namespace purnel
