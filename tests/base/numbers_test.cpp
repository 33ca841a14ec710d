/*
 * Pins down how numbers are written, read and converted, mostly at the edges: ties, signed zeros,
 * infinities, values that aren't numbers and limits of integer types. Writing and reading are
 * tested against each other where a text must give back the same double.
 */
#include "base/numbers.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

namespace purnel {
namespace {

TEST(Numbers, FixedTextTakesTiesToEvenOnTheExactValue) {
  // 0.25 and 0.75 are exact in binary, so they are true ties and go to the even digit, 2 and 8.
  EXPECT_EQ(fixed_text(0.25, 1), "0.2");
  EXPECT_EQ(fixed_text(0.75, 1), "0.8");
  EXPECT_EQ(fixed_text(0.35, 1), "0.3");  // the double lies just below
  // The sign stays even when all the digits round to zero.
  EXPECT_EQ(fixed_text(-0.01, 1), "-0.0");
  EXPECT_EQ(fixed_text(2.5, 0), "2");
  EXPECT_EQ(fixed_text(std::numeric_limits<double>::quiet_NaN(), 1), "NaN");
}

TEST(Numbers, ShortTextHasThreeDecimalsAtMostAndNoMinusZero) {
  const std::pair<double, const char*> cases[] = {{12.5, "12.5"},
                                                  {3, "3"},
                                                  {-0.0004, "0"},
                                                  {0.0005, "0.001"},
                                                  {-2.25, "-2.25"},
                                                  {100, "100"},
                                                  {1e21, "1000000000000000000000"}};
  // The double for 0.0005 lies just above it and rounds up, while -0.0004 rounds to zero and loses
  // its sign.
  for (auto [value, text] : cases) EXPECT_EQ(short_number_text(value), text);
  std::string whole;
  // Without decimals the zeros at the end belong to the number; dropping them would leave `1`.
  push_number(whole, 100, 0);
  EXPECT_EQ(whole, "100");
}

TEST(Numbers, PlainTextReadsBackAsTheSameDouble) {
  const std::pair<double, const char*> cases[] = {{0.1, "0.1"},
                                                  {1e-7, "0.0000001"},
                                                  {123456.75, "123456.75"},
                                                  {1e23, "100000000000000000000000"},
                                                  {-5, "-5"},
                                                  {0, "0"}};
  for (auto [value, text] : cases) {
    // There is never an exponent, and only as many digits as the double needs: the one for 1e23
    // isn't exactly 1e23, but is still written with zeros.
    EXPECT_EQ(plain_number_text(value), text);
    EXPECT_EQ(parse_number(text), value);
  }
}

TEST(Numbers, SizesOfFilesAreRoundedUpToKilobytes) {
  EXPECT_EQ(human_size(999), "999 bytes");
  EXPECT_EQ(human_size(1000), "1 KB");
  // One byte over a full kilobyte already counts as the next.
  EXPECT_EQ(human_size(1001), "2 KB");
  EXPECT_EQ(human_size(999'999), "1000 KB");
  EXPECT_EQ(human_size(1'500'000), "1.5 MB");
}

TEST(Numbers, ReadsWholeTextsOnly) {
  EXPECT_EQ(parse_number("+.5e1"), 5.0);
  EXPECT_EQ(parse_number("5."), 5.0);
  // Too large a number becomes infinite and too small a one 0; neither counts as unreadable.
  EXPECT_EQ(parse_number("1e999"), std::numeric_limits<double>::infinity());
  EXPECT_EQ(parse_number("-1e999"), -std::numeric_limits<double>::infinity());
  EXPECT_EQ(parse_number("1e-999"), 0.0);
  EXPECT_EQ(parse_number("-InfiniTy"), -std::numeric_limits<double>::infinity());
  EXPECT_TRUE(std::isnan(parse_number("nan").value()));
  for (const char* bad : {"", ".", "+", "1 ", " 1", "0x10", "1e", "1,5", "--1", "nan(1)", "infin"}) {
    EXPECT_FALSE(parse_number(bad)) << bad;
  }
  EXPECT_FALSE(parse_finite("inf"));
}

TEST(Numbers, TakesNumbersOffAList) {
  std::string_view list = "1.5.5-2e1+7.-0.1234567890123456789+900719925474099267em";
  // Each call moves `list` past the number it took. A second dot or a sign begins the next number,
  // so `1.5.5-2e1` gives 1.5, 0.5 and -20. The `e` of `em` has no digits after it and is no
  // exponent.
  for (double value : {1.5, 0.5, -20.0, 7.0, -0.1234567890123456789, 900719925474099267.0})
    EXPECT_EQ(take_number(list), value);
  EXPECT_EQ(list, "em");
  // When nothing can be taken, the text stays where it was. Words such as `inf` aren't taken here,
  // though `parse_number` reads them.
  for (std::string_view text : {"", "-", ".", "inf", "+-1", "-nan", " 1"}) {
    std::string_view before = text;
    EXPECT_FALSE(take_number(text)) << text;
    EXPECT_EQ(text, before);
  }
  list = "1e999,";
  EXPECT_EQ(take_number(list), std::numeric_limits<double>::infinity());
  EXPECT_EQ(list, ",");
}

TEST(Numbers, ReadsWholeNumbersThatFit) {
  EXPECT_EQ(parse_whole<std::uint8_t>("+255"), 255);
  EXPECT_FALSE(parse_whole<std::uint8_t>("256"));
  EXPECT_FALSE(parse_whole<std::uint32_t>("-1"));
  EXPECT_EQ(parse_whole<std::int8_t>("-128"), -128);
  EXPECT_FALSE(parse_whole<int>("+"));
}

TEST(Numbers, CountsSaturate) {
  EXPECT_EQ(to_count<int>(1e300), std::numeric_limits<int>::max());
  EXPECT_EQ(to_count<std::int64_t>(-1e300), std::numeric_limits<std::int64_t>::min());
  // This is 2^64, one more than the type holds.
  EXPECT_EQ(to_count<std::uint64_t>(18446744073709551616.0), std::numeric_limits<std::uint64_t>::max());
  EXPECT_EQ(to_count<unsigned>(-3), 0U);
  EXPECT_EQ(to_count<int>(std::numeric_limits<double>::quiet_NaN()), 0);
  // Cut off towards zero, not rounded down to -3.
  EXPECT_EQ(to_count<int>(-2.9), -2);
}

TEST(Numbers, TotalOrderHoldsWithNotANumber) {
  double nan = std::numeric_limits<double>::quiet_NaN();
  double inf = std::numeric_limits<double>::infinity();
  std::vector<double> values{nan, 1, -0.0, -inf, 0.0, inf, -1, -nan};
  // With plain `<`, values that aren't numbers would break the ordering that `std::sort` requires.
  std::sort(values.begin(), values.end(), total_less);
  EXPECT_TRUE(std::isnan(values.front()));
  EXPECT_EQ(values[1], -inf);
  // The order is -nan, -inf, -1, -0.0, 0.0, 1, inf, nan, so the two zeros stand at 3 and 4.
  EXPECT_TRUE(std::signbit(values[3]));
  EXPECT_FALSE(std::signbit(values[4]));
  EXPECT_TRUE(std::isnan(values.back()));
}

}  // namespace
}  // namespace purnel
