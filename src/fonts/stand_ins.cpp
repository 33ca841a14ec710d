/*
 * Turns a list of family names into the faces to try, in order of preference and each one once.
 * Names that lead to no usable face are dropped, so the result may be empty.
 */
#include "fonts/stand_ins.h"

#include <algorithm>

#include "base/text/unicode.h"
#include "fonts/faces/installed_faces.h"
#include "fonts/font_class.h"
#include "fonts/font_database.h"

namespace purnel {

std::vector<const FontFace*> stand_ins(const std::vector<std::string>& families, const FaceStyle& style) {
  const FontDatabase& database = font_database();
  std::vector<const FontFace*> faces;
  for (const std::string& name : with_stand_ins(families)) {
    // An installed family goes before a generic word of the same name.
    const FontFace* face = database.find(name, style);
    if (face == nullptr) face = database.find_generic(ascii_lower(name), style);
    if (face != nullptr && std::ranges::find(faces, face) == faces.end() && !face->is_coloured &&
        !is_symbol_face(*face))
      faces.push_back(face);
  }
  // Those of other scripts only help out with letters.
  std::ranges::stable_partition(faces, [](const FontFace* face) { return face->has_character('H'); });
  // The pointers stay good for the whole run, as the database is never changed.
  return faces;
}

}  // namespace purnel
