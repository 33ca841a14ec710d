#include "svg/style/transform_list.h"

#include <array>
#include <cmath>
#include <numbers>
#include <vector>

#include "base/numbers.h"

namespace purnel {

namespace {

void skip_blanks(std::string_view& text) {
  std::size_t start = text.find_first_not_of(" \t\r\n\f");
  text.remove_prefix(std::min(start, text.size()));
}

void skip_separator(std::string_view& text) {
  skip_blanks(text);
  if (text.starts_with(',')) text.remove_prefix(1);
  skip_blanks(text);
}

/// "(1, 2 3)" as numbers; none when it is not so written.
std::optional<std::vector<double>> take_arguments(std::string_view& text, bool with_units) {
  if (!text.starts_with('(')) return std::nullopt;
  text.remove_prefix(1);
  skip_blanks(text);
  std::vector<double> numbers;
  while (!text.starts_with(')')) {
    std::optional<double> number = take_number(text);
    if (!number || !std::isfinite(*number) || numbers.size() == 6) return std::nullopt;
    numbers.push_back(*number);
    if (with_units && text.starts_with("px")) text.remove_prefix(2);
    if (with_units && text.starts_with("deg")) text.remove_prefix(3);
    skip_separator(text);
  }
  text.remove_prefix(1);
  return numbers;
}

Transform rotation(double degrees) {
  // Quarter turns come out exact: a turned square must not sew a sliver more on one side.
  double turns = degrees / 90;
  if (turns == std::round(turns)) {
    constexpr std::array<double, 4> sines = {0, 1, 0, -1};
    auto quarter = static_cast<std::size_t>(std::fmod(std::fmod(turns, 4) + 4, 4));
    double sine = sines[quarter];
    double cosine = sines[(quarter + 1) % 4];
    return {cosine, sine, -sine, cosine, 0, 0};
  }
  double angle = degrees * std::numbers::pi / 180;
  return {std::cos(angle), std::sin(angle), -std::sin(angle), std::cos(angle), 0, 0};
}

std::optional<Transform> make_css_transform(std::string_view name, const std::vector<double>& n) {
  if (n.size() != 1) return std::nullopt;
  if (name == "translateX") return Transform{1, 0, 0, 1, n[0], 0};
  if (name == "translateY") return Transform{1, 0, 0, 1, 0, n[0]};
  if (name == "scaleX") return Transform{n[0], 0, 0, 1, 0, 0};
  if (name == "scaleY") return Transform{1, 0, 0, n[0], 0, 0};
  return std::nullopt;
}

std::optional<Transform> make_transform(std::string_view name, const std::vector<double>& n) {
  auto tangent = [&] { return std::tan(n[0] * std::numbers::pi / 180); };
  std::size_t count = n.size();
  if (name == "matrix" && count == 6) return Transform{n[0], n[1], n[2], n[3], n[4], n[5]};
  if (name == "translate" && (count == 1 || count == 2))
    return Transform{1, 0, 0, 1, n[0], count == 2 ? n[1] : 0};
  if (name == "scale" && (count == 1 || count == 2)) return Transform{n[0], 0, 0, n[count - 1], 0, 0};
  if (name == "rotate" && count == 1) return rotation(n[0]);
  if (name == "rotate" && count == 3) {
    return Transform{1, 0, 0, 1, n[1], n[2]} * rotation(n[0]) * Transform{1, 0, 0, 1, -n[1], -n[2]};
  }
  if (name == "skewX" && count == 1) return Transform{1, 0, tangent(), 1, 0, 0};
  if (name == "skewY" && count == 1) return Transform{1, tangent(), 0, 1, 0, 0};
  return std::nullopt;
}

std::optional<Transform> parse_list(std::string_view text, bool as_style) {
  Transform whole;
  skip_blanks(text);
  while (!text.empty()) {
    std::size_t name_end = text.find_first_of(" \t\r\n\f(");
    if (name_end == text.npos) return std::nullopt;
    std::string_view name = text.substr(0, name_end);
    text.remove_prefix(name_end);
    skip_blanks(text);
    std::optional<std::vector<double>> arguments = take_arguments(text, as_style);
    if (!arguments) return std::nullopt;
    std::optional<Transform> next = make_transform(name, *arguments);
    if (!next && as_style) next = make_css_transform(name, *arguments);
    if (!next) return std::nullopt;
    whole = whole * *next;
    skip_separator(text);
  }
  return whole;
}

}  // namespace

std::optional<Transform> parse_transform_list(std::string_view text) {
  return parse_list(text, false);
}

std::optional<Transform> parse_css_transform(std::string_view text) {
  return parse_list(text, true);
}

std::string write_matrix(const Transform& transform, void (*push)(std::string& text, double number)) {
  std::string text = "matrix(";
  for (double number : {transform.a, transform.b, transform.c, transform.d, transform.e, transform.f}) {
    if (text.back() != '(') text += ' ';
    push(text, number);
  }
  return text + ")";
}

}  // namespace purnel
