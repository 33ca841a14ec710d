#pragma once

#include <filesystem>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "fonts/bx/bx_font.h"

namespace purnel {

/// Answers which embroidery font is meant by a name; the case of A to Z doesn't matter.
///
/// Only the files' names for themselves are read at first. A font is unpacked when it is asked for, and then
/// never again. Of two files with one name the later one counts; a file that can't be read is passed over.
class FontLibrary {
 public:
  explicit FontLibrary(const std::vector<std::filesystem::path>& files);

  /// Null when there is none.
  std::shared_ptr<const BxFont> find(std::string_view name) const;

  /// Why the file that goes by this name can't be read, as part of a sentence. None when there is no such
  /// file, or when `find` has a font.
  std::optional<std::string> fault(std::string_view name) const;

  /// In the order of their names in small letters. This unpacks them all.
  std::vector<std::string> names() const;

  /// How many files can be read, those that gave way to a later one included. This unpacks them all too.
  std::size_t registrations() const;

 private:
  struct Entry {
    std::filesystem::path file;
    std::string name;
    std::once_flag unpacked;
    std::shared_ptr<const BxFont> font;
    std::string fault;  // why it has none
  };
  static std::shared_ptr<const BxFont> font_of(Entry& entry);

  std::vector<std::unique_ptr<Entry>> entries_;  // the latest first
};

/// That of the fonts folder. Gathered when first asked for, and never again.
const FontLibrary& font_library();

std::shared_ptr<const BxFont> find_bx_font(std::string_view name);
std::vector<std::string> bx_font_names();

/// For the first family of a `font-family` value.
std::shared_ptr<const BxFont> bx_font_for_family(std::string_view family_list);

/// Its name, without the quotes and backslashes that it may have in the list. This isn't CSS, but a
/// lettering's `font` as it was typed: blanks stay as they are, and no character goes by its number.
std::string first_family(std::string_view family_list);

}  // namespace purnel
