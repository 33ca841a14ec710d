#include "checks/shapes/filled_letters.h"

#include <algorithm>
#include <cstddef>
#include <map>

#include "base/budget.h"
#include "geom/box.h"
#include "tracer/drawn_words.h"

namespace purnel {

std::vector<char> find_filled_letters(const std::vector<DesignObject>& objects, double narrowest) {
  struct Fills {
    std::vector<std::size_t> places;
    std::vector<const Shape*> areas;
    bool are_narrow = false;
  };
  std::map<Rgb, Fills> by_colour;
  for (std::size_t i = 0; i < objects.size(); ++i) {
    const ObjectOutline& outline = objects[i].outline;
    if (!outline.is_area() || kind_of(objects[i].params) != StitchKind::Fill) continue;
    const Point size = box_size(box_around(outline.rings));
    Fills& fills = by_colour[objects[i].thread_rgb];
    fills.places.push_back(i);
    fills.areas.push_back(&outline.rings);
    fills.are_narrow |= std::min(size.x, size.y) < narrowest;
  }

  constexpr double part_of_budget = 0.1;  // without it some letters get advice that does not suit them
  std::vector<char> are_letters(objects.size());
  try {
    const Budget budget = Budget::trial(part_of_budget);
    for (const auto& [colour, fills] : by_colour) {
      if (!fills.are_narrow) continue;
      for (const std::vector<std::size_t>& word : find_words_all_round(fills.areas))
        for (std::size_t place : word) are_letters[fills.places[place]] = true;
    }
  } catch (const OverBudget&) {
  }
  return are_letters;
}

}  // namespace purnel
