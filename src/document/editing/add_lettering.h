#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "document/document.h"
#include "document/lettering/lettering.h"

namespace purnel {

/// Adds a lettering at the end of the design and gives its index. The middle of the box around its letters
/// comes to `place_mm`; of a lettering with a guide, the guide's (0, 0) does.
///
/// Without an id it is named after its first words. Throws an `Error` when there are no letters, or when the
/// font draws none of them.
std::size_t add_lettering(Document& document, const Lettering& lettering, Point place_mm,
                          std::optional<std::string> element_id = std::nullopt);

struct NewLettering {
  Lettering lettering;
  Point place_mm;  // of the layout's (0, 0)
  std::optional<std::string> element_id;
};

/// The first half of `add_lettering`, for any number of letterings at the cost of one: they are put into the
/// text, and not yet moved. Gives each one's uid; none where nothing was drawn.
std::vector<std::optional<std::uint64_t>> insert_letterings(Document& document,
                                                            const std::vector<NewLettering>& letterings);

/// The move that brings a lettering's middle to its place, in 0.1 mm; none when it is too short to matter.
std::optional<Transform> centring_move(Point middle, Point place);

/// From mm around the design's centre to the root element's user units. Throws an `Error` when the root
/// flattens everything.
Transform root_transform_inverse(const Document& document);

/// The first three words, with nothing but their letters and digits.
std::vector<std::string> lettering_id_words(std::string_view text);

}  // namespace purnel
