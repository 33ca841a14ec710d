#include "fonts/families.h"

#include <algorithm>
#include <array>

#include "base/encodings/xml.h"
#include "base/memo.h"
#include "base/text/unicode.h"
#include "fonts/bx_library.h"
#include "fonts/font.h"
#include "fonts/font_database.h"

namespace purnel {

namespace {

constexpr std::array<std::string_view, 7> preferred_families = {
    "Poppins", "Inter", "Arial", "Helvetica", "Liberation Sans", "DejaVu Sans", "FreeSans"};

constexpr std::array<std::string_view, 9> generic_words = {
    "math", "serif", "emoji", "cursive", "fantasy", "fangsong", "monospace", "system-ui", "sans-serif"};

/// By `FontClass`.
constexpr std::array<std::string_view, 4> class_fallbacks = {"serif", "sans-serif",
                                                             "'Dancing Script', cursive", "monospace"};

std::vector<std::string> gather_families() {
  std::vector<std::string> names;
  for (const FontFace& face : font_database().faces()) {
    // Systems hide the fonts of their own windows behind a dot.
    if (!face.families.empty() && !face.families[0].starts_with('.')) names.push_back(face.families[0]);
  }
  for (std::string& name : bx_font_names()) names.push_back(std::move(name));
  std::stable_sort(names.begin(), names.end(),
                   [](const std::string& a, const std::string& b) { return to_lower(a) < to_lower(b); });
  names.erase(std::unique(names.begin(), names.end(), is_same_word), names.end());
  return names;
}

std::string choose_default(const std::vector<std::string>& available) {
  for (std::string_view preferred : preferred_families) {
    for (const std::string& name : available) {
      if (is_same_word(name, preferred)) return name;
    }
  }
  return available.empty() ? "sans-serif" : available.front();
}

}  // namespace

const std::vector<std::string>& available_font_families() {
  static const std::vector<std::string> families = gather_families();
  return families;
}

const std::string& default_font_family() {
  static const std::string family = choose_default(available_font_families());
  return family;
}

FontClass load_font_face(std::string_view family) {
  static Memo<std::string, FontClass> classes;
  return classes.get(to_lower(family), [&] {
    const FontFace* face = font_database().find(family);
    std::shared_ptr<const Font> font = face != nullptr ? Font::open(*face) : nullptr;
    return font ? classify_font_face(*font) : FontClass::Unclassified;
  });
}

bool is_generic_family(std::string_view word) {
  return std::any_of(generic_words.begin(), generic_words.end(),
                     [&](std::string_view each) { return is_same_word(each, word); });
}

std::string css_family_text(std::string_view name, bool always_quote) {
  if (!always_quote && !is_generic_family(name) && name.find_first_of("\"',\\") == name.npos)
    return std::string(name);
  char quote = name.find('\'') != name.npos && name.find('"') == name.npos ? '"' : '\'';
  std::string text(1, quote);
  for (char c : name) {
    if (c == '\\' || c == quote) text += '\\';
    text += c;
  }
  return text + quote;
}

std::string font_family_list(std::string_view family, FontClass like) {
  FontClass own = load_font_face(family);
  auto kind = static_cast<std::size_t>(own == FontClass::Unclassified ? like : own);
  bool has_fallback = kind < class_fallbacks.size();
  std::string list = css_family_text(family, has_fallback);
  if (has_fallback) list.append(", ").append(class_fallbacks[kind]);
  return list;
}

std::string font_attributes(std::string_view family, FontClass like, bool bold, bool italic) {
  return "font-family=\"" + xml_escape(font_family_list(family, like)) + "\" font-weight=\"" +
         (bold ? "bold" : "normal") + "\" font-style=\"" + (italic ? "italic" : "normal") + "\"";
}

}  // namespace purnel
