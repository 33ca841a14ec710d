#pragma once

#include <optional>
#include <span>
#include <string_view>

#include "params/colour.h"

namespace purnel {

/// A thread in a table that machine files refer to by index.
struct PaletteThread {
  Rgb colour;
  std::string_view name;
  std::string_view code;  // the catalogue's; empty when the table has none
};

/// The 65 colours of PEC and PES files. Entry 0, "Unknown", is no thread.
std::span<const PaletteThread> pec_thread_table();

/// The colour of PEC's last entry, which asks for cloth and is no thread either. Files call it #ffc8c8. So
/// does many a drawing: one bit more keeps what was read from a file apart from that.
inline constexpr Rgb applique_cloth{0xff, 0xc8, 0xc9};

/// The 79 colours of JEF files. Entry 0 is a placeholder.
std::span<const PaletteThread> janome_thread_table();

/// Brother's catalogue code of a colour, where each channel may be off by 1.
std::optional<std::string_view> brother_thread_code(Rgb colour);

}  // namespace purnel
