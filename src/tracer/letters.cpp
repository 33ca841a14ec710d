#include "tracer/letters.h"

#include <algorithm>
#include <cmath>

namespace purnel {

std::optional<Box> around_letter(const Box& region, double least_area) {
  const double side = std::sqrt(least_area), longest = 10 * side, beside = 4 * side;
  const Point size = box_size(region);
  return std::max(size.x, size.y) <= longest ? std::optional(grown(region, beside)) : std::nullopt;
}

Letters::Letters(const std::vector<LetterSurroundings>& letters) {
  Box all = empty_box;
  for (const LetterSurroundings& letter : letters) all = box_around(all, letter.box);
  letters_ = Bands<LetterSurroundings>(letters, all.min.y, all.max.y);
}

bool Letters::own(const Box& speck, std::size_t colour) const {
  const Point middle = (speck.min + speck.max) / 2;
  return std::ranges::any_of(letters_.at(middle.y), [&](const LetterSurroundings& letter) {
    return letter.colour == colour && holds(letter.box, middle);
  });
}

}  // namespace purnel
