/*
 * Turns stitches placed by hand from text or from rings into an `EditedPath`. Both ways go through
 * whole-number needle points, where a point on the same place as the one before is dropped, and
 * end in `path_of`, which writes the text anew and hashes it. Equal stitches therefore have equal
 * text and hash, however they were given. Shifting into the object's frame and transforming build
 * the path again, so they round and check it again too.
 */
#include "document/attributes/edited_path.h"

#include <array>
#include <charconv>
#include <cmath>
#include <optional>
#include <utility>

#include "base/hash.h"
#include "base/numbers.h"
#include "base/text/ascii.h"
#include "base/text/unicode.h"

namespace purnel {

namespace {

constexpr std::int32_t farthest = 1'000'000;  // 10 m
constexpr std::size_t most_points = 2'000'000;
// A letter's index is the kind's number: s is 0, u is 1, t is 2. Reading and writing both rely on
// this order.
constexpr std::string_view kind_letters = "sut";

/// A needle point in whole 0.01 mm.
struct Needle {
  std::int32_t x = 0;
  std::int32_t y = 0;
  std::uint8_t kind = 0;
  bool same_place(const Needle& other) const { return x == other.x && y == other.y; }
};

struct Subpath {
  std::vector<Needle> points;
  bool stop = false;
};

void append_whole(std::string& text, std::int32_t value) {
  // Enough for the longest value, which has a sign and ten digits.
  std::array<char, 12> buffer;
  auto end = std::to_chars(buffer.data(), buffer.data() + buffer.size(), value).ptr;
  text.append(buffer.data(), end);
}

std::string canonical_text(const std::vector<Subpath>& subpaths) {
  std::string text;
  for (const Subpath& subpath : subpaths) {
    if (&subpath != &subpaths.front()) text += ';';
    if (subpath.stop) text += "stop ";
    // Each subpath starts again at kind 0, as in `parse_edited_path`, and a letter is written only
    // where the kind changes: kinds 0, 0, 2 give "0,0 100,0 t 100,50".
    std::uint8_t kind = 0;
    for (const Needle& point : subpath.points) {
      if (&point != &subpath.points.front()) text += ' ';
      if (point.kind != kind) {
        // Kinds have to be 0, 1 or 2: `at` throws for a larger one.
        text += kind_letters.at(point.kind);
        text += ' ';
        kind = point.kind;
      }
      append_whole(text, point.x);
      text += ',';
      append_whole(text, point.y);
    }
  }
  return text;
}

std::shared_ptr<const EditedPath> path_of(const std::vector<Subpath>& subpaths) {
  auto path = std::make_shared<EditedPath>();
  for (const Subpath& subpath : subpaths) {
    Polyline& ring = path->rings.emplace_back();
    std::vector<std::uint8_t>& kinds = path->kinds.emplace_back();
    for (const Needle& point : subpath.points) {
      // From 0.01 mm to the rings' units of 0.1 mm: 25 becomes 2.5.
      ring.push_back({point.x / 10.0, point.y / 10.0});
      kinds.push_back(point.kind);
    }
    path->stops.push_back(subpath.stop ? 1 : 0);
  }
  path->text = canonical_text(subpaths);
  path->hash = fnv1a(path->text);
  return path;
}

/// Takes the next word off the text; empty at its end.
std::string_view take_token(std::string_view& text) {
  // Blanks at the end of the text give an empty token as well, which is how the callers see that
  // nothing is left.
  std::size_t start = 0;
  while (start < text.size() && is_ascii_blank(text[start])) ++start;
  std::size_t end = start;
  while (end < text.size() && !is_ascii_blank(text[end])) ++end;
  std::string_view token = text.substr(start, end - start);
  text.remove_prefix(end);
  return token;
}

std::optional<std::int32_t> parse_coordinate(std::string_view text) {
  auto value = parse_whole<std::int32_t>(text);
  // The limit itself is still allowed, on both sides of 0.
  return value && *value >= -farthest && *value <= farthest ? value : std::nullopt;
}

std::optional<Needle> parse_needle(std::string_view token, std::uint8_t kind) {
  std::size_t comma = token.find(',');
  if (comma == std::string_view::npos) return std::nullopt;
  auto x = parse_coordinate(token.substr(0, comma));
  auto y = parse_coordinate(token.substr(comma + 1));
  if (!x || !y) return std::nullopt;
  return Needle{*x, *y, kind};
}

std::optional<std::int32_t> hundredths(double value) {
  // From 0.1 mm to whole 0.01 mm: 2.34 becomes 23 and 2.36 becomes 24.
  double rounded = std::round(value * 10);
  // Has to come before the cast, which is undefined for a value that doesn't fit. The `!` makes it
  // refuse NaN too.
  if (!(std::abs(rounded) <= farthest)) return std::nullopt;
  return static_cast<std::int32_t>(rounded);
}

}  // namespace

std::shared_ptr<const EditedPath> parse_edited_path(std::string_view text) {
  std::vector<Subpath> subpaths;
  std::size_t count = 0;
  for (std::string_view piece : split(text, ';')) {
    Subpath& subpath = subpaths.emplace_back();
    std::uint8_t kind = 0;
    std::string_view token = take_token(piece);
    // Only the first word can be a stop. Further on, "stop" is read as a needle point, has no
    // comma and refuses the text.
    if (token == "stop") {
      subpath.stop = true;
      token = take_token(piece);
    }
    for (; !token.empty(); token = take_token(piece)) {
      if (token.size() == 1 && kind_letters.find(token[0]) != std::string_view::npos) {
        kind = static_cast<std::uint8_t>(kind_letters.find(token[0]));
        continue;
      }
      std::optional<Needle> point = parse_needle(token, kind);
      // Counts the repeated points too, which are dropped only afterwards; `build_edited_path`
      // counts what is left.
      if (!point || ++count > most_points) return nullptr;
      // Only the place is compared, so the first point's kind stays: "0,0 t 0,0 5,0" gives 0,0 as
      // s and 5,0 as t.
      if (subpath.points.empty() || !point->same_place(subpath.points.back())) {
        subpath.points.push_back(*point);
      }
    }
    // This also refuses a text with an empty piece between two semicolons.
    if (subpath.points.size() < 2) return nullptr;
  }
  return path_of(subpaths);
}

std::shared_ptr<const EditedPath> build_edited_path(std::span<const Polyline> rings,
                                                    const std::vector<std::vector<std::uint8_t>>& kinds,
                                                    const std::vector<std::uint8_t>& stops) {
  std::vector<Subpath> subpaths;
  std::size_t count = 0;
  bool stop = false;  // that of a dropped subpath falls to the next one
  for (std::size_t i = 0; i < rings.size(); ++i) {
    // If ring 0 has a stop but only one point, ring 1 gets the stop. After the last subpath that
    // is kept, there is nothing left to carry it and it is lost.
    stop = stop || (i < stops.size() && stops[i] != 0);
    Subpath subpath;
    for (std::size_t k = 0; k < rings[i].size(); ++k) {
      auto x = hundredths(rings[i][k].x);
      auto y = hundredths(rings[i][k].y);
      // One point out of range refuses everything, even in a subpath that would have been dropped.
      if (!x || !y) return nullptr;
      std::uint8_t kind = i < kinds.size() && k < kinds[i].size() ? kinds[i][k] : std::uint8_t{0};
      Needle point{*x, *y, kind};
      if (subpath.points.empty() || !point.same_place(subpath.points.back())) subpath.points.push_back(point);
    }
    // Stitches shorter than 0.01 mm can round to one place and leave a single point. Here that
    // drops the subpath, while in a text it is a fault.
    if (subpath.points.size() < 2) continue;
    count += subpath.points.size();
    subpath.stop = std::exchange(stop, false);
    subpaths.push_back(std::move(subpath));
  }
  if (subpaths.empty() || count > most_points) return nullptr;
  return path_of(subpaths);
}

std::shared_ptr<const EditedPath> edited_path_from_rings(std::span<const Polyline> rings,
                                                         const std::vector<std::vector<std::uint8_t>>& kinds,
                                                         const std::vector<std::uint8_t>& stops,
                                                         Point origin) {
  std::vector<Polyline> moved(rings.begin(), rings.end());
  for (Polyline& ring : moved) {
    // `edited_rings_shifted` adds the origin again, so the two undo each other, but for the
    // rounding.
    for (Point& point : ring) point -= origin;
  }
  return build_edited_path(moved, kinds, stops);
}

std::vector<Polyline> edited_rings_shifted(const EditedPath& path, Point origin) {
  std::vector<Polyline> rings = path.rings;
  for (Polyline& ring : rings) {
    for (Point& point : ring) point += origin;
  }
  return rings;
}

std::shared_ptr<const EditedPath> edited_path_transformed(const EditedPath& path,
                                                          const Transform& transform) {
  std::vector<Polyline> rings = path.rings;
  for (Polyline& ring : rings) {
    for (Point& point : ring) point = transform.linear(point);
  }
  // Points keep their number and order up to here, so kinds and stops still fit. Shrinking can
  // merge points and enlarging can push them beyond the limit, so the result may be null. Each
  // call rounds anew, and the error of several in a row adds up.
  return build_edited_path(rings, path.kinds, path.stops);
}

}  // namespace purnel
