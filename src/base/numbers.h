#pragma once

#include <bit>
#include <concepts>
#include <cstdint>
#include <limits>
#include <optional>
#include <string>
#include <string_view>

namespace purnel {

// Writing numbers. No locale has a say in any of these.

/// Exactly `decimals` digits after the point, rounded from the exact value of the double with ties to
/// the even digit; "-0.0" keeps its sign. Not finite: "inf", "-inf", "NaN".
std::string fixed_text(double value, int decimals);

/// At most three decimals without trailing zeros; never "-0". What settings, attributes and messages use.
std::string short_number_text(double value);

/// Appends `short_number_text(value)`, or the same with more decimals; path data is written with it.
void push_number(std::string& text, double value, int most_decimals = 3);

/// The fewest digits that read back as the same double, never with an exponent ("0.1", "1e21" as "1000…").
std::string plain_number_text(double value);

/// The size of a file as people say it: "999 bytes", "2 KB" for 1,001 bytes, "1.5 MB".
std::string human_size(std::uint64_t bytes);

// Reading numbers.

/// The whole text as a decimal number: an optional sign, digits with an optional point, an optional
/// exponent, or one of the words inf, infinity and nan in any case. Too large gives infinity.
std::optional<double> parse_number(std::string_view text);

/// As `parse_number`, but infinity and nan are refused.
std::optional<double> parse_finite(std::string_view text);

/// Takes the longest decimal number off the front of `text`, as lists without separators need it
/// ("1.5.5-2e1" holds three); none, and nothing taken, when there is none. No words, no blanks.
std::optional<double> take_number(std::string_view& text);

/// The whole text as a whole number: digits, led by an optional "+" (or "-" for signed types), that fits.
template <std::integral Int>
std::optional<Int> parse_whole(std::string_view text) {
  bool negative = false;
  if (!text.empty() && (text[0] == '+' || (std::is_signed_v<Int> && text[0] == '-'))) {
    negative = text[0] == '-';
    text.remove_prefix(1);
  }
  if (text.empty()) return std::nullopt;
  Int value = 0;
  for (char c : text) {
    if (c < '0' || c > '9') return std::nullopt;
    Int digit = static_cast<Int>(c - '0');
    if (__builtin_mul_overflow(value, Int{10}, &value)) return std::nullopt;
    bool overflow = negative ? __builtin_sub_overflow(value, digit, &value)
                             : __builtin_add_overflow(value, digit, &value);
    if (overflow) return std::nullopt;
  }
  return value;
}

/// What a hexadecimal digit of either case counts; -1 for any other character.
int hex_digit(char c);

/// The whole text as a hexadecimal number of at most 32 bits: digits of either case, led by an optional "+".
std::optional<std::uint32_t> parse_hex(std::string_view text);

// Between numbers.

/// A double as a whole number: the fraction is dropped, what is too large or too small becomes the
/// nearest value that the type holds, and NaN becomes 0. The plain cast is undefined in these cases.
template <std::integral Int>
constexpr Int to_count(double value) {
  constexpr Int low = std::numeric_limits<Int>::min();
  constexpr Int high = std::numeric_limits<Int>::max();
  if (!(value == value)) return 0;
  if (value <= static_cast<double>(low)) return low;
  // The largest 64-bit values have no double of their own: the next power of two stands for them.
  if (value >= static_cast<double>(high)) return high;
  return static_cast<Int>(value);
}

/// Orders all doubles: −NaN, −∞ … −0, 0 … ∞, NaN. Plain `<` gives no order once a NaN is among them.
inline bool total_less(double a, double b) {
  auto key = [](double value) {
    auto bits = std::bit_cast<std::int64_t>(value);
    return bits ^ static_cast<std::int64_t>(static_cast<std::uint64_t>(bits >> 63) >> 1);
  };
  return key(a) < key(b);
}

}  // namespace purnel
