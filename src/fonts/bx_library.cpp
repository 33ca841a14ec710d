#include "fonts/bx_library.h"

#include <algorithm>

#include "base/error.h"
#include "base/files/files.h"
#include "base/files/paths.h"
#include "base/text/unicode.h"
#include "fonts/font_folder.h"

namespace purnel {

namespace {

std::vector<std::filesystem::path> font_scan_bx() {
  std::optional<std::filesystem::path> folder = font_dir();
  return folder ? font_scan(*folder, {"bx"}) : std::vector<std::filesystem::path>{};
}

}  // namespace

FontLibrary::FontLibrary(const std::vector<std::filesystem::path>& files) {
  for (auto file = files.rbegin(); file != files.rend(); ++file) {
    Bytes bytes;
    try {
      bytes = read_file(*file);
    } catch (const Error&) {
      // It goes by its file's name, and unpacking meets the fault again.
    }
    entries_.push_back(std::make_unique<Entry>(*file, bx_font_name(bytes, design_name(*file))));
  }
}

std::shared_ptr<const BxFont> FontLibrary::font_of(Entry& entry) {
  std::call_once(entry.unpacked, [&] {
    try {
      entry.font = std::make_shared<const BxFont>(load_bx_font(entry.file));
    } catch (const Error& error) {
      for (const std::string& cause : error.causes())
        entry.fault += (entry.fault.empty() ? "" : ": ") + cause;
    }
  });
  return entry.font;
}

std::shared_ptr<const BxFont> FontLibrary::find(std::string_view name) const {
  name = trim(name);
  for (const std::unique_ptr<Entry>& entry : entries_) {
    if (is_same_word(entry->name, name) && font_of(*entry)) return font_of(*entry);
  }
  return nullptr;
}

std::optional<std::string> FontLibrary::fault(std::string_view name) const {
  if (find(name)) return std::nullopt;
  for (const std::unique_ptr<Entry>& entry : entries_) {
    bool is_meant =
        is_same_word(entry->name, trim(name)) || is_same_word(design_name(entry->file), trim(name));
    if (is_meant && !font_of(*entry)) return entry->fault;
  }
  return std::nullopt;
}

std::vector<std::string> FontLibrary::names() const {
  std::vector<std::string> names;
  for (auto entry = entries_.rbegin(); entry != entries_.rend(); ++entry) {
    std::shared_ptr<const BxFont> font = find((*entry)->name);
    if (font && font == font_of(**entry)) names.push_back(font->name);
  }
  std::ranges::stable_sort(names, {}, to_lower);
  return names;
}

std::size_t FontLibrary::registrations() const {
  return std::ranges::count_if(entries_, [](const auto& entry) { return font_of(*entry) != nullptr; });
}

const FontLibrary& font_library() {
  static const FontLibrary library(font_scan_bx());
  return library;
}

std::shared_ptr<const BxFont> find_bx_font(std::string_view name) {
  return font_library().find(name);
}

std::vector<std::string> bx_font_names() {
  return font_library().names();
}

std::shared_ptr<const BxFont> bx_font_for_family(std::string_view family_list) {
  return trim(family_list).empty() ? nullptr : find_bx_font(first_family(family_list));
}

std::string first_family(std::string_view family_list) {
  std::string_view list = trim(family_list);
  if (!list.starts_with('"') && !list.starts_with('\''))
    return std::string(trim(list.substr(0, list.find(','))));
  std::string name;
  for (std::size_t i = 1; i < list.size() && list[i] != list[0]; ++i) {
    if (list[i] == '\\') ++i;
    if (i < list.size()) name += list[i];
  }
  return name;
}

}  // namespace purnel
