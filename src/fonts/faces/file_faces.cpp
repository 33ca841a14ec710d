#include "fonts/faces/file_faces.h"

#include <algorithm>
#include <span>

#include "fonts/faces/harfbuzz.h"
#include "fonts/faces/harfbuzz_handles.h"

namespace purnel {

namespace {

// Of a collection, and of one variable font. The largest families have some dozens.
constexpr unsigned most_faces = 256;

// No family has as many names, or as long a name, unless its file is damaged.
constexpr std::size_t most_names = 64;
constexpr unsigned longest_name = 256;

bool has_table(hb_face_t* face, hb_tag_t tag) {
  std::shared_ptr<hb_blob_t> table(hb_face_reference_table(face, tag), hb_blob_destroy);
  return hb_blob_get_length(table.get()) > 0;
}

bool has_outlines(hb_face_t* face) {
  return has_table(face, HB_TAG('g', 'l', 'y', 'f')) || has_table(face, HB_TAG('C', 'F', 'F', ' ')) ||
         has_table(face, HB_TAG('C', 'F', 'F', '2'));
}

hb_language_t english() {
  return hb_language_from_string("en", -1);
}

std::string name_of(hb_face_t* face, hb_ot_name_id_t id, hb_language_t language) {
  std::string name(longest_name, '\0');
  unsigned size = longest_name;
  hb_ot_name_get_utf8(face, id, language, &size, name.data());
  name.resize(size);
  return name;
}

/// The name of the whole family comes before that of its group of four faces, and English before the rest.
std::vector<std::string> family_names(hb_face_t* face) {
  std::vector<std::string> names;
  auto add = [&](hb_ot_name_id_t id, hb_language_t language) {
    std::string name = name_of(face, id, language);
    bool is_new = std::find(names.begin(), names.end(), name) == names.end();
    if (!name.empty() && is_new && names.size() < most_names) names.push_back(std::move(name));
  };
  unsigned count = 0;
  const hb_ot_name_entry_t* entries = hb_ot_name_list_names(face, &count);
  for (hb_ot_name_id_t id : {HB_OT_NAME_ID_TYPOGRAPHIC_FAMILY, HB_OT_NAME_ID_FONT_FAMILY}) {
    add(id, english());
    for (const hb_ot_name_entry_t& entry : std::span(entries, count)) {
      if (entry.name_id == id) add(id, entry.language);
    }
  }
  return names;
}

FaceStyle style_of(hb_font_t* font) {
  FaceStyle style;
  style.weight = hb_style_get_value(font, HB_STYLE_TAG_WEIGHT);
  style.stretch = hb_style_get_value(font, HB_STYLE_TAG_WIDTH);
  // Script faces often lean without calling themselves italic; they then stand alone in their family.
  if (hb_style_get_value(font, HB_STYLE_TAG_SLANT_ANGLE) != 0) style.slant = FontSlant::Oblique;
  if (hb_style_get_value(font, HB_STYLE_TAG_ITALIC) != 0) style.slant = FontSlant::Italic;
  return style;
}

}  // namespace

std::vector<FontFace> faces_in_file(const std::string& file) {
  std::vector<FontFace> faces;
  unsigned count = std::min(face_count(file), most_faces);
  for (unsigned index = 0; index < count; ++index) {
    std::shared_ptr<hb_font_t> font = open_font(file, index, 0);
    if (!font) continue;
    hb_face_t* face = hb_font_get_face(font.get());
    std::vector<std::string> families = family_names(face);
    if (families.empty() || !has_outlines(face)) continue;
    auto has_character = [font](char32_t c) {
      hb_codepoint_t glyph = 0;
      return hb_font_get_nominal_glyph(font.get(), c, &glyph) != 0;
    };
    // A variable font has one for all its instances.
    std::string postscript_name = name_of(face, HB_OT_NAME_ID_POSTSCRIPT_NAME, english());
    const bool is_coloured = has_table(face, HB_TAG('C', 'O', 'L', 'R'));
    unsigned instances = std::min(hb_ot_var_get_named_instance_count(face), most_faces);
    for (unsigned instance = instances == 0 ? 0 : 1; instance <= instances; ++instance) {
      FaceStyle style = style_of(open_font(file, index, instance).get());
      faces.push_back({families, style, file, index, instance, has_character,
                       instance == 0 ? postscript_name : std::string(), false, is_coloured});
    }
  }
  return faces;
}

}  // namespace purnel
