#include "checks/shapes/small_lettering.h"

#include <algorithm>
#include <vector>

#include "geom/box.h"
#include "geom/ring.h"

namespace purnel {

namespace {

double height(const Box& letter) {
  return letter.max.y - letter.min.y;
}

/// Spots and the insides of larger letters are as wide as a half of their height, and more.
bool is_stroke(const Shape& shape, const Box& box) {
  constexpr double widest = 0.4;
  return band_width(shape) < widest * height(box);
}

/// Such as an "x" and a "d": they share most of a line and stand no further apart than they are high.
bool are_side_by_side(const Box& left, const Box& right) {
  auto [lower, taller] = std::minmax({height(left), height(right)});
  double shared = std::min(left.max.y, right.max.y) - std::max(left.min.y, right.min.y);
  return taller < 1.7 * lower && shared > 0.6 * lower && right.min.x - left.max.x < taller;
}

}  // namespace

bool looks_like_small_lettering(std::span<const Shape> shapes, double lowest) {
  constexpr std::size_t fewest_letters = 3;
  std::vector<Box> strokes;
  for (const Shape& shape : shapes) {
    Box box = box_around(shape);
    if (height(box) < lowest && is_stroke(shape, box)) strokes.push_back(box);
  }
  if (strokes.size() < fewest_letters) return false;
  std::ranges::sort(strokes, {}, [](const Box& box) { return std::pair(box.min.x, box.min.y); });

  std::vector<bool> is_letter(strokes.size());
  for (std::size_t i = 0; i < strokes.size(); ++i) {
    // What begins further right stands apart.
    for (std::size_t j = i + 1; j < strokes.size() && strokes[j].min.x < strokes[i].max.x + lowest; ++j) {
      if (are_side_by_side(strokes[i], strokes[j])) is_letter[i] = is_letter[j] = true;
    }
  }
  std::size_t letters = static_cast<std::size_t>(std::ranges::count(is_letter, true));
  return letters >= fewest_letters && 2 * letters > shapes.size();
}

}  // namespace purnel
