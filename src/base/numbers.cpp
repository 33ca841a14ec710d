/*
 * Writes doubles as text and reads numbers back, independent of the program's locale. Fixed
 * notation is written into a buffer on the stack, from which `push_number` strips the zeros at the
 * end; `plain_number_text` instead moves the point of the shortest scientific form. For reading
 * decimals, `take_number` does the work on the front of a text, and `parse_number` adds the words
 * and insists that nothing is left over.
 */
#include "base/numbers.h"

#include <array>
#include <charconv>
#include <clocale>
#include <cmath>
#include <cstdlib>

#include "base/text/unicode.h"

namespace purnel {

namespace {

/// The text of a value that has no digits.
const char* word_for_not_finite(double value) {
  // Tested first, because a NaN is not below 0 and would pass for "inf".
  if (std::isnan(value)) return "NaN";
  return value < 0 ? "-inf" : "inf";
}

std::string_view without_trailing_zeros(std::string_view text) {
  if (text.find('.') != text.npos) {
    while (text.ends_with('0')) text.remove_suffix(1);
    if (text.ends_with('.')) text.remove_suffix(1);
  }
  return text == "-0" ? std::string_view("0") : text;
}

// The longest double has 309 digits before the point.
using FixedBuffer = std::array<char, 512>;

// The result points into `buffer`, which has to outlive it. With a sign, 309 digits and the point,
// 201 decimals are the most that fit for every value.
std::string_view write_fixed(FixedBuffer& buffer, double value, int decimals) {
  auto result =
      std::to_chars(buffer.data(), buffer.data() + buffer.size(), value, std::chars_format::fixed, decimals);
  return {buffer.data(), result.ptr};
}

bool is_digit(char c) {
  return c >= '0' && c <= '9';
}

/// A decimal beyond the range of doubles: infinity when it is too large, 0 or nearly so when too small.
double read_out_of_range(std::string_view text) {
  // Made once and kept. In the program's own locale, a comma might be expected where the text has
  // a point.
  static const locale_t plain = newlocale(LC_ALL_MASK, "C", nullptr);
  return strtod_l(std::string(text).c_str(), nullptr, plain);
}

}  // namespace

std::string fixed_text(double value, int decimals) {
  if (!std::isfinite(value)) return word_for_not_finite(value);
  FixedBuffer buffer;
  return std::string(write_fixed(buffer, value, decimals));
}

void push_number(std::string& text, double value, int most_decimals) {
  if (!std::isfinite(value)) {
    text += word_for_not_finite(value);
    return;
  }
  FixedBuffer buffer;
  text += without_trailing_zeros(write_fixed(buffer, value, most_decimals));
}

std::string short_number_text(double value) {
  std::string text;
  push_number(text, value);
  return text;
}

std::string human_size(std::uint64_t bytes) {
  if (bytes < 1000) return std::to_string(bytes) + " bytes";
  // Rounded up, while megabytes go to the nearest tenth.
  if (bytes < 1'000'000) return std::to_string((bytes + 999) / 1000) + " KB";
  return fixed_text(static_cast<double>(bytes) / 1e6, 1) + " MB";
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
  // For 0.00125 the text is "1.25e-03": the digits are "125" and `point` is -2, so two zeros go
  // between "0." and the digits. For 1e21 it is "1e+21": one digit and a `point` of 22, so 21
  // zeros follow.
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

std::optional<double> take_number(std::string_view& text) {
  const char* at = text.data();
  const char* const end = at + text.size();
  bool negative = at != end && *at == '-';
  if (at != end && (*at == '-' || *at == '+')) ++at;
  // Behind the sign, since `std::from_chars` takes no "+"; the minus is applied at the end.
  const char* const start = at;

  // Nearly every number fits 2^53 and a small power of ten: then one division gives the exact result.
  constexpr std::uint64_t roomy = std::uint64_t{1} << 53;
  constexpr std::array<double, 23> powers = {1e0,  1e1,  1e2,  1e3,  1e4,  1e5,  1e6,  1e7,
                                             1e8,  1e9,  1e10, 1e11, 1e12, 1e13, 1e14, 1e15,
                                             1e16, 1e17, 1e18, 1e19, 1e20, 1e21, 1e22};
  std::uint64_t digits = 0;
  bool is_simple = true;
  auto skip_digits = [&] {
    const char* const first = at;
    for (; at != end && is_digit(*at); ++at) {
      digits = digits * 10 + static_cast<std::uint64_t>(*at - '0');
      // Once false it stays false, so `digits` may wrap around in a longer number. The first value
      // above 2^53 still fits 64 bits and is noticed.
      is_simple = is_simple && digits <= roomy;
    }
    return static_cast<std::size_t>(at - first);
  };
  std::size_t whole = skip_digits();
  std::size_t decimals = 0;
  if (at != end && *at == '.') {
    ++at;
    decimals = skip_digits();
  }
  if (whole + decimals == 0) return std::nullopt;

  if (at != end && (*at == 'e' || *at == 'E')) {
    const char* exponent = at + 1;
    if (exponent != end && (*exponent == '+' || *exponent == '-')) ++exponent;
    // An "e" without digits behind it is not part of the number: "2em" gives 2 and leaves "em".
    if (exponent != end && is_digit(*exponent)) {
      is_simple = false;
      at = exponent;
      while (at != end && is_digit(*at)) ++at;
    }
  }

  double value = 0;
  if (is_simple && decimals < powers.size()) {
    // "1.25" arrives as 125 with 2 decimals: 125 / 100. Both sides are exact doubles, so only the
    // division rounds.
    value = static_cast<double>(digits) / powers[decimals];
  } else if (std::from_chars(start, at, value).ec == std::errc::result_out_of_range) {
    // `std::from_chars` leaves `value` alone in this case, and doesn't say whether the number was
    // too large or too small.
    value = read_out_of_range({start, at});
  }
  text.remove_prefix(static_cast<std::size_t>(at - text.data()));
  return negative ? -value : value;
}

std::optional<double> parse_number(std::string_view text) {
  std::string_view word = text;
  if (word.starts_with('+') || word.starts_with('-')) word.remove_prefix(1);
  double sign = text.starts_with('-') ? -1 : 1;
  if (is_same_word(word, "inf") || is_same_word(word, "infinity")) {
    return sign * std::numeric_limits<double>::infinity();
  }
  if (is_same_word(word, "nan")) return std::numeric_limits<double>::quiet_NaN();
  std::optional<double> value = take_number(text);
  // Anything left over refuses the whole text, such as the blank in "1.5 ".
  return text.empty() ? value : std::nullopt;
}

std::optional<double> parse_finite(std::string_view text) {
  std::optional<double> value = parse_number(text);
  // Catches more than the words: "1e999" has been read as infinity.
  return value && std::isfinite(*value) ? value : std::nullopt;
}

int hex_digit(char c) {
  if (c >= '0' && c <= '9') return c - '0';
  if (c >= 'a' && c <= 'f') return c - 'a' + 10;
  return c >= 'A' && c <= 'F' ? c - 'A' + 10 : -1;
}

std::optional<std::uint32_t> parse_hex(std::string_view text) {
  if (text.starts_with('+')) text.remove_prefix(1);
  std::uint32_t value = 0;
  const char* end = text.data() + text.size();
  // For an unsigned type this takes no minus. It knows no "0x" either: it would stop at the "x",
  // short of `end`, and the text is refused. So are an empty text and a value beyond 32 bits, by
  // `fault`.
  auto [rest, fault] = std::from_chars(text.data(), end, value, 16);
  return fault == std::errc() && rest == end ? std::optional(value) : std::nullopt;
}

}  // namespace purnel
