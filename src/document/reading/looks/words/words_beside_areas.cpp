#include "document/reading/looks/words/words_beside_areas.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <map>
#include <ranges>
#include <string>
#include <utility>

#include "base/budget.h"
#include "document/reading/looks/unseen.h"
#include "document/reading/looks/words/satin_letters.h"
#include "geom/box.h"
#include "geom/ring.h"
#include "params/threads/thread_width.h"
#include "tracer/drawn_words.h"

namespace purnel {

namespace {

constexpr double part_of_budget = 0.1;

/// Between two colours a tracer leaves slivers of a third, which may lie like letters.
constexpr double widest_sliver = thread_width / 2;

/// The mean one, of results of the polygon operations.
double pen_width(std::span<const Ring> area) {
  return 2 * std::abs(shape_area(area)) / std::max(outline_length(area), 1e-9);
}

/// What would be blurred as a whole is judged as one. Parts of a gradient could take different threads.
bool may_hold_words(const SvgTree& tree, const DesignObject& object) {
  if (!object.outline.is_area() || object.is_text || object.outline.rings.size() < 2 ||
      object.unasked_kind != StitchKind::Fill || has_own_stitches(tree, object))
    return false;
  const std::optional<SvgFill>& fill = tree.node(object.source.node).fill;
  return fill && fill->paint.kind == SvgPaint::Kind::Colour &&
         pen_width(object.outline.rings) > widest_blurred;
}

/// Where letters stand, and how broad their strokes are.
struct Lettering {
  explicit Lettering(const Shape& letters) : box(box_around(letters)), pen(pen_width(letters)) {}

  Box box;
  double pen;
};

/// A "by" or "zu" has too few letters to be known as a word. It goes with the one on its line.
bool goes_with(const Lettering& word, const Lettering& island) {
  constexpr double widest_gap = 2, uneven_pen = 0.25;
  const double height = box_size(word.box).y;
  const double gap = std::max(island.box.min.x - word.box.max.x, word.box.min.x - island.box.max.x);
  return island.box.min.y >= word.box.min.y - height / 4 && island.box.max.y <= word.box.max.y + height / 4 &&
         gap <= widest_gap * height && std::abs(island.pen - word.pen) <= uneven_pen * word.pen;
}

/// The words among the islands of an area, which is left without them. None where a fill would blur the rest
/// as well.
std::vector<Shape> take_words(ObjectOutline& area) {
  std::vector<OverlayPolygon> islands = overlay_shape(area.rings, area.fill_rule);
  // The dot of an "i" would tie its word to anything large.
  const auto narrow = std::ranges::stable_partition(
      islands, [](const OverlayPolygon& island) { return band_width(island) > 1.5 * widest_blurred; });
  std::vector<const Shape*> letters;
  for (const OverlayPolygon& island : narrow) letters.push_back(&island);

  std::vector<Shape> words;
  const Shape nothing;
  for (const auto& find_words : {find_words_all_round, find_joined_words}) {
    for (const std::vector<std::size_t>& places : find_words(letters)) {
      Shape word;
      for (std::size_t place : places) std::ranges::copy(*letters[place], std::back_inserter(word));
      if (const double pen = pen_width(word); pen <= widest_sliver || pen > widest_blurred) continue;
      for (std::size_t place : places) letters[place] = &nothing;
      words.push_back(std::move(word));
    }
  }
  if (words.empty()) return {};
  std::vector<Lettering> found(words.begin(), words.end());
  for (const Shape*& island : letters) {
    if (island->empty()) continue;
    spend(static_cast<double>(found.size()));
    const Lettering own(*island);
    const auto word =
        std::ranges::find_if(found, [&](const Lettering& each) { return goes_with(each, own); });
    if (word == found.end()) continue;
    word->box = box_around(word->box, own.box);
    std::ranges::copy(*island, std::back_inserter(words[word - found.begin()]));
    island = &nothing;
  }

  Shape rest;
  for (const OverlayPolygon& island : std::ranges::subrange(islands.begin(), narrow.begin()))
    std::ranges::copy(island, std::back_inserter(rest));
  for (const Shape* island : letters) std::ranges::copy(*island, std::back_inserter(rest));
  if (pen_width(rest) <= widest_blurred) return {};
  area.fill_rule = FillRule::NonZero;
  area.rings = std::move(rest);
  return words;
}

/// Numbers objects on from those that the drawing gave.
class Copies {
 public:
  explicit Copies(const ReadObjects& read) {
    for (const std::vector<DesignObject>* objects : {&read.objects, &read.unseen}) {
      for (const DesignObject& object : *objects) {
        std::uint32_t& next = next_[{object.id, object.part}];
        next = std::max(next, object.copy + 1);
      }
    }
  }

  std::uint32_t next(const DesignObject& object) { return next_[{object.id, object.part}]++; }

 private:
  std::map<std::pair<std::string, ElementPart>, std::uint32_t> next_;
};

DesignObject word_of(const DesignObject& path, Shape letters, Copies& copies) {
  DesignObject word = path;
  word.outline.rings = std::move(letters);
  word.copy = copies.next(path);
  word.params.trim.reset();  // the path's other areas come after it
  word.params.stop.reset();
  return word;
}

}  // namespace

void set_words_apart(const SvgTree& tree, ReadObjects& read) {
  std::map<const DesignObject*, std::vector<Shape>> words;
  {
    const Budget budget = Budget::trial(part_of_budget);
    for (DesignObject& object : read.objects) {
      if (!may_hold_words(tree, object)) continue;
      try {
        if (std::vector<Shape> found = take_words(object.outline); !found.empty())
          words.emplace(&object, std::move(found));
      } catch (const Error&) {  // what is too intricate stays whole
      }
    }
  }
  if (words.empty()) return;

  Copies copies(read);
  std::vector<DesignObject> objects;
  for (DesignObject& object : read.objects) {
    if (const auto found = words.find(&object); found != words.end()) {
      for (Shape& letters : found->second) objects.push_back(word_of(object, std::move(letters), copies));
    }
    objects.push_back(std::move(object));  // last, for an outline of the path stands beside its fill
  }
  read.objects = std::move(objects);
}

}  // namespace purnel
