#pragma once

#include <string>
#include <string_view>

namespace purnel {

/// A text in letters that every machine can show: "Größe" gives "Grosse", and "Цветок" "Cvetok". What has no
/// such letters stays.
std::string plain_letters(std::string_view text);

}  // namespace purnel
