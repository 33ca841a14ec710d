/*
 * Converts between the text of attributes and values: transforms, lengths, lists of numbers, style
 * properties and inline pictures. The functions share no state. Those that read mostly answer
 * unusable text with none, the identity or a shorter list, while decoding a picture throws. Views
 * that are returned point into the text or element passed in, which has to outlive them.
 */
#include "document/markup/svg_values.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "base/encodings/base64.h"
#include "base/numbers.h"
#include "base/text/ascii.h"
#include "base/text/unicode.h"
#include "svg/style/length.h"
#include "svg/style/transform_list.h"

namespace purnel {

Transform parse_transform_attr(std::string_view text) {
  return parse_transform_list(text).value_or(Transform{});
}

std::string matrix_text(const Transform& transform) {
  return write_matrix(transform, [](std::string& text, double number) { push_number(text, number, 6); });
}

std::string exact_matrix_text(const Transform& transform) {
  return write_matrix(transform, [](std::string& text, double number) {
    // -0 equals 0 as well, so both are written as plain 0.
    text += plain_number_text(number == 0 ? 0 : number);  // never "-0"
  });
}

std::optional<double> similarity_scale(const Transform& transform) {
  // These are the squared lengths of what the x and y axes become. The transform is a similarity
  // if they are equal and at right angles, within a tolerance that grows with the scale. For
  // matrix(0 2 -2 0 5 5) both are 4 and the product is 0, which gives 2. Mirroring passes too; a
  // matrix that flattens everything to a point gives none.
  double p = transform.a * transform.a + transform.b * transform.b;
  double q = transform.c * transform.c + transform.d * transform.d;
  double larger = std::max(p, q);
  bool similar = larger > 0 && std::abs(p - q) <= larger * 1e-5 &&
                 std::abs(transform.a * transform.c + transform.b * transform.d) <= larger * 1e-5;
  if (!similar) return std::nullopt;
  return std::sqrt(p);
}

std::optional<double> svg_length_px(std::string_view text, double reference) {
  std::optional<SvgLength> length = parse_length(text);
  // No font size is known here, so a length that depends on one has no answer.
  if (!length || length->unit == SvgLength::Unit::FontSize) return std::nullopt;
  return length->pixels(reference, 0);
}

std::vector<double> list_numbers(std::string_view text) {
  std::vector<double> numbers;
  // "10,20 x 30" gives 10, 20 and 30: since other pieces drop out, a number's index needn't be its
  // place in the text.
  for (std::string_view run : split_white_space(text)) {
    for (std::string_view piece : split(run, ',')) {
      if (std::optional<double> number = parse_number(piece)) numbers.push_back(*number);
    }
  }
  return numbers;
}

std::optional<std::string_view> style_property(const XmlNode& element, std::string_view name) {
  std::optional<std::string_view> value;
  if (const XmlAttribute* style = XmlDocument::attribute(element, "style")) {
    // The loop goes on after a match, so the last declaration wins, as in CSS: "fill: red; fill:
    // blue" gives "blue".
    for (std::string_view declaration : split(style->value, ';')) {
      std::size_t colon = declaration.find(':');
      if (colon == std::string_view::npos || trim(declaration.substr(0, colon)) != name) continue;
      value = trim(declaration.substr(colon + 1));
    }
  }
  // A declaration with an empty value counts as found and still hides the attribute.
  if (value) return value;
  const XmlAttribute* attribute = XmlDocument::attribute(element, name);
  if (!attribute) return std::nullopt;
  return attribute->value;
}

std::optional<std::string_view> image_data_url_payload(std::string_view text) {
  constexpr std::array<std::string_view, 5> headers{"data:image/png;base64", "data:image/jpg;base64",
                                                    "data:image/gif;base64", "data:image/jpeg;base64",
                                                    "data:image/webp;base64"};
  std::size_t comma = text.find(',');
  // The longest header has 22 characters, so 40 leaves room for blanks around it, and no long text
  // gets copied to lower case.
  if (comma == std::string_view::npos || comma > 40) return std::nullopt;
  std::string header = ascii_lower(trim(text.substr(0, comma)));
  if (std::find(headers.begin(), headers.end(), header) == headers.end()) return std::nullopt;
  return text.substr(comma + 1);
}

Bytes picture_file(std::string_view payload) {
  // Base64 may be broken into lines, so its blanks go before it is decoded.
  std::string digits(payload);
  std::erase_if(digits, is_ascii_blank);
  return base64_bytes(digits);
}

}  // namespace purnel
