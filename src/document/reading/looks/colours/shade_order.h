#pragma once

#include <cstdint>
#include <unordered_map>
#include <utility>
#include <vector>

#include "document/reading/looks/ground.h"

namespace purnel {

/// Objects are sewn as they are drawn, one on top of the other. But thread hides the lines that show through
/// a see-through shape: that comes before them, so that they lie on it.
class ShadeOrder {
 public:
  /// Before all others since a node of the drawing. Of several shapes the last comes first.
  void put_first(const DesignObject& shape, std::uint32_t node) {
    turns_[shape.source.place] = {node, -std::int64_t{shape.source.place}};
  }

  /// Where a shape ends under an outline it comes before that, and stays on the areas that it shades.
  /// `grounds` is what shows through it, place by place, null for bare cloth; `under` may touch it, the
  /// topmost first.
  void put_under_outline(const DesignObject& shape, const std::vector<const DesignObject*>& grounds,
                         const std::vector<Ground::Layer*>& under);

  /// Right before another one, which it lies under from now on.
  void put_under(const DesignObject& shape, const DesignObject& other);

  bool comes_before(const DesignObject& a, const DesignObject& b) const { return turn_of(a) < turn_of(b); }

  /// Objects that change their order change places too, so that nothing of it is written into the text.
  void sort(std::vector<DesignObject>& objects) const;

 private:
  using Turn = std::pair<std::uint32_t, std::int64_t>;
  Turn turn_of(const DesignObject& object) const;

  std::unordered_map<std::uint32_t, Turn> turns_;  // of what was moved, by its place in the drawing
};

}  // namespace purnel
