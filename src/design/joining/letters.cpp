/*
 * Assigns points and pieces to the boxes of a lettering and reads from a box how the thread goes
 * on. Letters are indices into the boxes, so the same span must be used throughout.
 */
#include "design/joining/letters.h"

#include <algorithm>

#include "base/budget.h"
#include "geom/segment.h"
#include "geom/winding.h"

namespace purnel {

namespace {

// A join that is set outright takes precedence over one that depends on nearness.
bool joins_when_near(const LetterBox& letter) {
  return letter.near_join && !letter.join;
}

}  // namespace

std::optional<std::size_t> nearest_glyph(std::span<const LetterBox> letters, Point point) {
  if (letters.empty()) return std::nullopt;
  spend(static_cast<double>(letters.size()));
  Ring box;
  auto found = std::ranges::find_if(letters, [&](const LetterBox& letter) {
    box.assign(letter.corners.begin(), letter.corners.end());
    return is_inside(winding_number(box, point), FillRule::EvenOdd);
  });
  // Outside all boxes, the distance to their edges decides; of equally near ones the first is
  // taken.
  if (found == letters.end()) {
    found = std::ranges::min_element(
        letters, {}, [point](const LetterBox& letter) { return distance_to_ring(point, letter.corners); });
  }
  return found - letters.begin();
}

std::optional<std::size_t> letter_of(std::span<const LetterBox> letters, std::span<const Point> points) {
  if (letters.empty()) return std::nullopt;
  Point sum;
  for (Point point : points) sum += point;
  // Without points the sum is used as it is, which avoids dividing by zero.
  return nearest_glyph(letters, points.empty() ? sum : sum / static_cast<double>(points.size()));
}

// With a near distance of 20, a gap of 20 still gets the near join; one of 21 gets none.
std::optional<LetterJoin> join_after(const LetterBox& letter, double gap) {
  return joins_when_near(letter) && gap <= letter.near_distance ? letter.near_join : letter.join;
}

LetterChain letter_chain(std::span<const LetterBox> letters, std::span<const StitchPiece> pieces) {
  LetterChain chain;
  if (std::ranges::none_of(letters, joins_when_near)) return chain;
  // One entry for each piece, while the distances below have one for each letter.
  for (const StitchPiece& piece : pieces) chain.stage_of_piece.push_back(letter_of(letters, piece.points));
  for (const LetterBox& letter : letters)
    chain.join_distance.push_back(joins_when_near(letter) ? std::optional(letter.near_distance)
                                                          : std::nullopt);
  return chain;
}

}  // namespace purnel
