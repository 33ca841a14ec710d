#include "base/numbers.h"

#include <array>
#include <charconv>
#include <clocale>
#include <cstdlib>
#include <system_error>

namespace purnel {

namespace {

/// The text of a value that has no digits.
const char* word_for_not_finite(double value) {
  if (std::isnan(value)) return "NaN";
  return value < 0 ? "-inf" : "inf";
}

std::string_view without_trailing_zeros(std::string_view text) {
  while (text.ends_with('0')) text.remove_suffix(1);
  if (text.ends_with('.')) text.remove_suffix(1);
  return text == "-0" ? std::string_view("0") : text;
}

// The longest double has 309 digits before the point.
using FixedBuffer = std::array<char, 512>;

std::string_view write_fixed(FixedBuffer& buffer, double value, int decimals) {
  auto result =
      std::to_chars(buffer.data(), buffer.data() + buffer.size(), value, std::chars_format::fixed, decimals);
  return {buffer.data(), result.ptr};
}

bool is_digit(char c) {
  return c >= '0' && c <= '9';
}

std::size_t count_digits(std::string_view text) {
  std::size_t count = 0;
  while (count < text.size() && is_digit(text[count])) ++count;
  return count;
}

bool equals_ignoring_case(std::string_view text, std::string_view lower) {
  if (text.size() != lower.size()) return false;
  for (std::size_t i = 0; i < text.size(); ++i) {
    char c = text[i] >= 'A' && text[i] <= 'Z' ? static_cast<char>(text[i] + 32) : text[i];
    if (c != lower[i]) return false;
  }
  return true;
}

/// Digits with an optional point, then an optional exponent, and nothing else.
bool is_decimal(std::string_view text) {
  std::size_t digits = count_digits(text);
  text.remove_prefix(digits);
  if (text.starts_with('.')) {
    text.remove_prefix(1);
    std::size_t fraction = count_digits(text);
    digits += fraction;
    text.remove_prefix(fraction);
  }
  if (digits == 0) return false;
  if (text.empty()) return true;
  if (text[0] != 'e' && text[0] != 'E') return false;
  text.remove_prefix(1);
  if (text.starts_with('+') || text.starts_with('-')) text.remove_prefix(1);
  return !text.empty() && count_digits(text) == text.size();
}

/// A decimal beyond the range of doubles: infinity when it is too large, 0 or nearly so when too small.
double read_out_of_range(std::string_view text) {
  static const locale_t plain = newlocale(LC_ALL_MASK, "C", nullptr);
  return strtod_l(std::string(text).c_str(), nullptr, plain);
}

}  // namespace

std::string fixed_text(double value, int decimals) {
  if (!std::isfinite(value)) return word_for_not_finite(value);
  FixedBuffer buffer;
  return std::string(write_fixed(buffer, value, decimals));
}

void push_number(std::string& text, double value) {
  if (!std::isfinite(value)) {
    text += word_for_not_finite(value);
    return;
  }
  FixedBuffer buffer;
  text += without_trailing_zeros(write_fixed(buffer, value, 3));
}

std::string short_number_text(double value) {
  std::string text;
  push_number(text, value);
  return text;
}

std::string plain_number_text(double value) {
  if (!std::isfinite(value)) return word_for_not_finite(value);
  std::array<char, 64> buffer;
  auto result =
      std::to_chars(buffer.data(), buffer.data() + buffer.size(), value, std::chars_format::scientific);
  std::string_view text(buffer.data(), static_cast<std::size_t>(result.ptr - buffer.data()));
  std::string out;
  if (text[0] == '-') {
    out = "-";
    text.remove_prefix(1);
  }
  std::size_t mark = text.find('e');
  int exponent = *parse_whole<int>(text.substr(mark + 1));
  std::string digits(1, text[0]);
  if (mark > 2) digits += text.substr(2, mark - 2);
  int point = exponent + 1;
  if (point <= 0) return out + "0." + std::string(static_cast<std::size_t>(-point), '0') + digits;
  auto whole = static_cast<std::size_t>(point);
  if (digits.size() <= whole) return out + digits + std::string(whole - digits.size(), '0');
  return out + digits.substr(0, whole) + "." + digits.substr(whole);
}

std::optional<double> parse_number(std::string_view text) {
  double sign = 1;
  if (!text.empty() && (text[0] == '+' || text[0] == '-')) {
    if (text[0] == '-') sign = -1;
    text.remove_prefix(1);
  }
  if (equals_ignoring_case(text, "inf") || equals_ignoring_case(text, "infinity")) {
    return sign * std::numeric_limits<double>::infinity();
  }
  if (equals_ignoring_case(text, "nan")) return std::numeric_limits<double>::quiet_NaN();
  if (!is_decimal(text)) return std::nullopt;
  double value = 0;
  auto result = std::from_chars(text.data(), text.data() + text.size(), value);
  if (result.ec == std::errc::result_out_of_range) value = read_out_of_range(text);
  return sign * value;
}

std::optional<double> take_number(std::string_view& text) {
  const char* start = text.data();
  const char* end = start + text.size();
  bool negative = start != end && *start == '-';
  if (start != end && (*start == '+' || *start == '-')) ++start;
  // What else from_chars would read: a second sign and the words.
  bool digit_follows = start != end && (*start == '.' || (*start >= '0' && *start <= '9'));
  if (!digit_follows) return std::nullopt;
  double value = 0;
  auto result = std::from_chars(start, end, value);
  if (result.ec == std::errc::invalid_argument) return std::nullopt;
  if (result.ec == std::errc::result_out_of_range) value = read_out_of_range({start, result.ptr});
  text.remove_prefix(static_cast<std::size_t>(result.ptr - text.data()));
  return negative ? -value : value;
}

std::optional<double> parse_finite(std::string_view text) {
  std::optional<double> value = parse_number(text);
  return value && std::isfinite(*value) ? value : std::nullopt;
}

std::optional<std::uint32_t> parse_hex(std::string_view text) {
  if (text.starts_with('+')) text.remove_prefix(1);
  std::uint32_t value = 0;
  const char* end = text.data() + text.size();
  auto [rest, fault] = std::from_chars(text.data(), end, value, 16);
  return fault == std::errc() && rest == end ? std::optional(value) : std::nullopt;
}

}  // namespace purnel
