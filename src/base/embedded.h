#pragma once

#include <string_view>

namespace purnel {

/// A text file of the source tree that was built into the program, by its path from `src/` on
/// ("params/machines/machines.json"). Empty when there is none.
///
/// The build takes in every .json, .txt, .html, .css, .js and .svg file under `src/` by itself.
std::string_view embedded_text(std::string_view path);

}  // namespace purnel
