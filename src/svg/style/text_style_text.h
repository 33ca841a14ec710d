#pragma once

#include <string>

#include "svg/style/style_guard.h"
#include "svg/style/text_style.h"

namespace purnel {

/// Adds all of a text style to a `style` attribute, so that nothing around the element has a say in its font.
/// Every blank and every capital of the element is declared to count.
void declare_text_style(std::string& declarations, const TextStyle& style, const StyleGuard& guard);

}  // namespace purnel
