#pragma once

#include <cstddef>
#include <optional>

#include "document/document.h"
#include "document/lettering/lettering.h"

namespace purnel {

/// Lays a lettering out anew with other letters or options. It keeps its id, its settings and its place; its
/// element keeps its transform unless one is given, which is then without the lettering's own scale.
///
/// Throws an `Error` when the object is no text, when there are no letters, or when the font draws none of
/// them; the design is then as it was.
void edit_lettering(Document& document, std::size_t index, const Lettering& lettering,
                    const std::optional<Transform>& transform = std::nullopt);

}  // namespace purnel
