/*
 * Turns parameters and shapes into input for a `Fingerprint`, and parameters into readable text.
 * `hash_params` and `params_debug_text` both walk the fields with `for_each_field` and leave the
 * values to a helper whose overloads take pairs and lists apart. The widths and the order of what
 * is written are part of the result, so changing either gives other fingerprints for the same
 * parameters.
 */
#include "params/fingerprint.h"

#include <cmath>
#include <type_traits>

#include "base/numbers.h"
#include "params/fields.h"

namespace purnel {

namespace {

/// Feeds the value of a field that is set.
class ValueHasher {
 public:
  explicit ValueHasher(Fingerprint& fingerprint) : out_(fingerprint) {}

  void add(double value) {
    // NaN has many bit patterns; all are written as this one, so that they hash alike.
    constexpr std::uint64_t any_nan = 0x7ff8000000000000;
    if (std::isnan(value)) {
      out_.write_u64(any_nan);
    } else {
      // Minus zero equals zero but has other bits, so it is written as plain zero.
      out_.write_f64(value == 0 ? 0.0 : value);
    }
  }
  void add(bool value) { out_.write_u8(value); }
  void add(std::uint8_t flags) { out_.write_u8(flags); }
  void add(std::uint32_t value) { out_.write_u32(value); }
  void add(std::uint64_t value) { out_.write_u64(value); }
  void add(Rgb colour) {
    // The number of bytes comes first, as it does for a list.
    out_.write_u64(3);
    for (std::uint8_t channel : {colour.r, colour.g, colour.b}) out_.write_u8(channel);
  }
  void add(Point point) {
    add(point.x);
    add(point.y);
  }
  void add(const LinePoint& point) {
    add(point.x);
    add(point.y);
    add(point.h_in);
    add(point.h_out);
  }
  template <class Code>
  requires std::is_enum_v<Code>
  void add(Code code) { out_.write_u64(static_cast<std::uint64_t>(code)); }
  template <class First, class Second>
  void add(const std::pair<First, Second>& pair) {
    add(pair.first);
    add(pair.second);
  }
  template <class Item>
  void add(const std::vector<Item>& items) {
    // The length keeps neighbouring lists apart: without it, [1] [2 3] and [1 2] [3] would feed
    // the same values.
    out_.write_u64(items.size());
    for (const Item& item : items) add(item);
  }

 private:
  Fingerprint& out_;
};

/// Lists of drawn things mark their presence with one byte, every other field with eight.
template <class Value>
constexpr bool has_short_mark =
    std::is_same_v<Value, std::vector<std::pair<Rgb, double>>> ||
    std::is_same_v<Value, std::vector<Polyline>> || std::is_same_v<Value, std::vector<LinePoint>>;

/// Appends values as text, lists in brackets.
class ValueText {
 public:
  explicit ValueText(std::string& text) : out_(text) {}

  void add(double value) { out_ += plain_number_text(value == 0 ? 0.0 : value); }
  void add(Rgb colour) { out_ += hex_text(colour); }
  void add(Point point) { add(std::pair(point.x, point.y)); }
  void add(const LinePoint& point) {
    add(std::pair(std::pair(point.x, point.y), std::pair(point.h_in, point.h_out)));
  }
  template <class Whole>
  requires std::is_enum_v<Whole> || std::is_integral_v<Whole>
  void add(Whole value) { out_ += std::to_string(static_cast<std::uint64_t>(value)); }
  template <class First, class Second>
  void add(const std::pair<First, Second>& pair) {
    out_ += '(';
    add(pair.first);
    out_ += ' ';
    add(pair.second);
    out_ += ')';
  }
  template <class Item>
  void add(const std::vector<Item>& items) {
    // Each item is followed by a space, the last one too, as in "[1 2 ]".
    out_ += '[';
    for (const Item& item : items) {
      add(item);
      out_ += ' ';
    }
    out_ += ']';
  }

 private:
  std::string& out_;
};

}  // namespace

void hash_params(const Params& params, Fingerprint& fingerprint) {
  ValueHasher hasher(fingerprint);
  for_each_field([&](std::string_view, auto field) {
    const auto& value = params.*field;
    // The mark is written for unset fields as well. Otherwise a value could pass for that of
    // another field of the same type.
    if constexpr (has_short_mark<std::decay_t<decltype(*value)>>) {
      fingerprint.write_u8(value.has_value());
    } else {
      fingerprint.write_u64(value.has_value());
    }
    if (value) hasher.add(*value);
  });
}

void hash_shape_key(std::span<const Ring> rings, FillRule rule, Fingerprint& fingerprint) {
  fingerprint.write_u64(1);
  fingerprint.write_u8(rule == FillRule::EvenOdd);
  // The counts mark where rings end, so two triangles differ from one ring of six points.
  fingerprint.write_u64(rings.size());
  for (const Ring& ring : rings) {
    fingerprint.write_u64(ring.size());
    for (Point point : ring) {
      // The coordinates go in directly, without what `ValueHasher` does for zero and NaN.
      fingerprint.write_f64(point.x);
      fingerprint.write_f64(point.y);
    }
  }
}

std::string params_debug_text(const Params& params) {
  std::string text = "Params {";
  // Appends to `text` itself, so names and values land there in turn. With nothing set the result
  // begins "Params { kind:unset angle:unset".
  ValueText values(text);
  for_each_field([&](std::string_view name, auto field) {
    text += ' ';
    text += name;
    text += ':';
    if (const auto& value = params.*field) {
      values.add(*value);
    } else {
      text += "unset";
    }
  });
  return text + " }";
}

}  // namespace purnel
