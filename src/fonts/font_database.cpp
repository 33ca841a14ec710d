#include "fonts/font_database.h"

#include <array>
#include <cmath>
#include <tuple>
#include <utility>

#include "base/text/unicode.h"
#include "fonts/bx_library.h"
#include "fonts/faces/file_faces.h"
#include "fonts/faces/installed_faces.h"
#include "fonts/font_class.h"
#include "fonts/font_folder.h"

namespace purnel {

namespace {

/// The first that is installed is taken.
constexpr std::array<std::pair<std::string_view, std::string_view>, 10> generic_families = {{
    {"serif", "Times New Roman"},
    {"serif", "Liberation Serif"},
    {"sans-serif", "Arial"},
    {"sans-serif", "Liberation Sans"},
    {"system-ui", "Arial"},
    {"system-ui", "Liberation Sans"},
    {"monospace", "Courier New"},
    {"monospace", "Liberation Mono"},
    {"cursive", "Comic Sans MS"},
    {"fantasy", "Impact"},
}};

/// Plain families of many scripts. They are asked first, so that a word's letters come from one font.
constexpr std::array<std::string_view, 6> wide_families = {
    "Times New Roman", "Liberation Serif", "Arial", "Liberation Sans", "DejaVu Sans", "Noto Sans"};

/// Under which a name is filed: neither blanks nor the case of A to Z tell families apart.
std::string key_of(std::string_view name) {
  std::string key = ascii_lower(name);
  std::erase(key, ' ');
  return key;
}

/// Whatever lies on the side that is looked at first is nearer than anything on the other.
std::pair<bool, double> gap(double offered, double wanted, bool downwards_first) {
  return {downwards_first ? offered > wanted : offered < wanted, std::abs(offered - wanted)};
}

std::pair<int, double> weight_gap(double offered, double wanted) {
  constexpr double regular = 400, medium = 500;
  // A medium face is a better regular one than a light face is.
  if (wanted >= regular && offered >= wanted && offered <= medium) return {-1, offered - wanted};
  return gap(offered, wanted, wanted <= medium);
}

int slant_gap(FontSlant offered, FontSlant wanted) {
  if (offered == wanted) return 0;
  bool opposite =
      offered == FontSlant::Upright || (offered == FontSlant::Italic && wanted == FontSlant::Upright);
  return opposite ? 2 : 1;
}

/// Keeps the first of the faces that come nearest to a style.
class NearestFace {
 public:
  explicit NearestFace(const FaceStyle& wanted) : wanted_(wanted) {}

  bool is_nearer(const FontFace& face) const {
    return face_ == nullptr || gaps(face.style) < gaps(face_->style);
  }
  void offer(const FontFace& face) {
    if (is_nearer(face)) face_ = &face;
  }
  const FontFace* face() const { return face_; }

 private:
  std::tuple<std::pair<bool, double>, int, std::pair<int, double>> gaps(const FaceStyle& offered) const {
    return {gap(offered.stretch, wanted_.stretch, wanted_.stretch <= 100),
            slant_gap(offered.slant, wanted_.slant), weight_gap(offered.weight, wanted_.weight)};
  }

  FaceStyle wanted_;
  const FontFace* face_ = nullptr;
};

std::vector<FontFace> all_faces() {
  std::vector<FontFace> faces = installed_faces();
  if (std::optional<std::filesystem::path> folder = font_dir()) {
    for (const std::filesystem::path& file : font_scan_ttf(*folder)) {
      for (FontFace& face : faces_in_file(file.string())) {
        face.is_own = true;
        faces.push_back(std::move(face));
      }
    }
  }
  return faces;
}

}  // namespace

FontDatabase::FontDatabase(std::vector<FontFace> faces) : faces_(std::move(faces)) {
  for (std::size_t i = 0; i < faces_.size(); ++i) {
    for (const std::string& family : faces_[i].families) by_family_[key_of(family)].push_back(i);
    if (!faces_[i].postscript_name.empty())
      by_postscript_name_.try_emplace(ascii_lower(faces_[i].postscript_name), i);
  }
}

const FontFace* FontDatabase::find(std::string_view family, const FaceStyle& style) const {
  auto found = by_family_.find(key_of(family));
  if (found == by_family_.end()) {
    auto face = by_postscript_name_.find(ascii_lower(family));
    return face == by_postscript_name_.end() ? nullptr : &faces_[face->second];
  }
  NearestFace nearest(style);
  for (std::size_t i : found->second) nearest.offer(faces_[i]);
  return nearest.face();
}

const FontFace* FontDatabase::find_generic(std::string_view word, const FaceStyle& style) const {
  for (const auto& [generic, family] : generic_families) {
    if (const FontFace* face = generic == word ? find(family, style) : nullptr) return face;
  }
  return nullptr;
}

const FontFace* FontDatabase::find_fallback(char32_t character, const FaceStyle& style) const {
  bool is_private = (character >= 0xE000 && character <= 0xF8FF) || character >= 0xF0000;
  if (is_private) return nullptr;
  NearestFace nearest(style);
  auto offer = [&](const FontFace& face) {
    constexpr char32_t last_western = 0xFF;  // in these places fonts of signs have their own
    if (face.has_character(character) && !face.is_coloured && nearest.is_nearer(face) &&
        (character > last_western || !is_symbol_face(face)))
      nearest.offer(face);
  };
  for (std::string_view family : wide_families) {
    if (const FontFace* face = find(family, style)) offer(*face);
  }
  for (const FontFace& face : faces_) offer(face);
  return nearest.face();
}

const FontDatabase& font_database() {
  static const FontDatabase database(all_faces());
  return database;
}

std::uint64_t fonts_generation() {
  return font_database().faces().size() + font_library().registrations();
}

}  // namespace purnel
