#include "fonts/faces/harfbuzz_handles.h"

#include <utility>

#include "base/memo.h"

namespace purnel {

namespace {

std::shared_ptr<hb_blob_t> mapped_file(const std::string& file) {
  static Memo<std::string, std::shared_ptr<hb_blob_t>> files;
  return files.get(file, [&] {
    return std::shared_ptr<hb_blob_t>(hb_blob_create_from_file(file.c_str()), hb_blob_destroy);
  });
}

/// A face keeps the tables that it has read and its plans for shaping, so all its fonts share one.
std::shared_ptr<hb_face_t> shared_face(const std::string& file, unsigned index) {
  static Memo<std::pair<std::string, unsigned>, std::shared_ptr<hb_face_t>> faces;
  return faces.get({file, index}, [&] {
    return std::shared_ptr<hb_face_t>(hb_face_create(mapped_file(file).get(), index), hb_face_destroy);
  });
}

}  // namespace

unsigned face_count(const std::string& file) {
  return hb_face_count(mapped_file(file).get());
}

std::shared_ptr<hb_font_t> open_font(const std::string& file, unsigned index, unsigned instance) {
  std::shared_ptr<hb_face_t> face = shared_face(file, index);
  if (hb_face_get_glyph_count(face.get()) == 0) return nullptr;
  std::shared_ptr<hb_font_t> font(hb_font_create(face.get()), hb_font_destroy);
  if (instance > 0) hb_font_set_var_named_instance(font.get(), instance - 1);
  return font;
}

}  // namespace purnel
