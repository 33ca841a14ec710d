#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/encodings/xml.h"
#include "params/colour.h"

namespace purnel {

/// The colours, gradients and stripes that the threads of a CSE file refer to.
class CsePalette {
 public:
  CsePalette() = default;
  explicit CsePalette(const XmlDocument& document);

  /// A gradient shows its colour at half its length, stripes the first of theirs. None when the palette
  /// doesn't know the id or it leads nowhere.
  std::optional<Rgb> color(std::string_view id);

  /// Whether any colour asked for so far changes along the thread.
  bool saw_gradient() const { return saw_gradient_; }

 private:
  /// CIE L*a*b* under D50, the white of print.
  struct Lab50 {
    double l = 0, a = 0, b = 0;
  };
  struct Stop {
    double position = 0;
    std::string swatch;
  };
  struct Entry {
    enum class Kind { Color, Gradient, Stripes };
    Kind kind = Kind::Color;
    Lab50 lab;
    std::vector<Stop> stops;  // of a gradient by position; stripes have none
  };

  static Rgb lab_to_rgb(const Lab50& lab);
  std::optional<Lab50> resolve_swatch(std::string_view id, int depth);
  std::optional<Lab50> resolve_mixture(const Entry& entry, int depth);

  std::map<std::string, Entry, std::less<>> entries_;
  std::map<std::pair<const Entry*, int>, std::optional<Lab50>> resolved_;
  bool saw_gradient_ = false;
};

/// The stitch from which on a thread has a colour.
struct ThreadSection {
  std::uint64_t start = 0;
  std::optional<Rgb> color;
};

/// The sections of one thread, by their starts.
std::vector<ThreadSection> read_cse_sections(const XmlDocument& thread, CsePalette& palette);

}  // namespace purnel
