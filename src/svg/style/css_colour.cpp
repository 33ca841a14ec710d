#include "svg/style/css_colour.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <vector>

#include "base/numbers.h"
#include "base/text/unicode.h"

namespace purnel {

namespace {

struct NamedColour {
  std::string_view name;
  std::uint32_t rgb;
};

constexpr std::array<NamedColour, 148> names = {{
    {"aliceblue", 0xf0f8ff},
    {"antiquewhite", 0xfaebd7},
    {"aqua", 0x00ffff},
    {"aquamarine", 0x7fffd4},
    {"azure", 0xf0ffff},
    {"beige", 0xf5f5dc},
    {"bisque", 0xffe4c4},
    {"black", 0x000000},
    {"blanchedalmond", 0xffebcd},
    {"blue", 0x0000ff},
    {"blueviolet", 0x8a2be2},
    {"brown", 0xa52a2a},
    {"burlywood", 0xdeb887},
    {"cadetblue", 0x5f9ea0},
    {"chartreuse", 0x7fff00},
    {"chocolate", 0xd2691e},
    {"coral", 0xff7f50},
    {"cornflowerblue", 0x6495ed},
    {"cornsilk", 0xfff8dc},
    {"crimson", 0xdc143c},
    {"cyan", 0x00ffff},
    {"darkblue", 0x00008b},
    {"darkcyan", 0x008b8b},
    {"darkgoldenrod", 0xb8860b},
    {"darkgray", 0xa9a9a9},
    {"darkgreen", 0x006400},
    {"darkgrey", 0xa9a9a9},
    {"darkkhaki", 0xbdb76b},
    {"darkmagenta", 0x8b008b},
    {"darkolivegreen", 0x556b2f},
    {"darkorange", 0xff8c00},
    {"darkorchid", 0x9932cc},
    {"darkred", 0x8b0000},
    {"darksalmon", 0xe9967a},
    {"darkseagreen", 0x8fbc8f},
    {"darkslateblue", 0x483d8b},
    {"darkslategray", 0x2f4f4f},
    {"darkslategrey", 0x2f4f4f},
    {"darkturquoise", 0x00ced1},
    {"darkviolet", 0x9400d3},
    {"deeppink", 0xff1493},
    {"deepskyblue", 0x00bfff},
    {"dimgray", 0x696969},
    {"dimgrey", 0x696969},
    {"dodgerblue", 0x1e90ff},
    {"firebrick", 0xb22222},
    {"floralwhite", 0xfffaf0},
    {"forestgreen", 0x228b22},
    {"fuchsia", 0xff00ff},
    {"gainsboro", 0xdcdcdc},
    {"ghostwhite", 0xf8f8ff},
    {"gold", 0xffd700},
    {"goldenrod", 0xdaa520},
    {"gray", 0x808080},
    {"green", 0x008000},
    {"greenyellow", 0xadff2f},
    {"grey", 0x808080},
    {"honeydew", 0xf0fff0},
    {"hotpink", 0xff69b4},
    {"indianred", 0xcd5c5c},
    {"indigo", 0x4b0082},
    {"ivory", 0xfffff0},
    {"khaki", 0xf0e68c},
    {"lavender", 0xe6e6fa},
    {"lavenderblush", 0xfff0f5},
    {"lawngreen", 0x7cfc00},
    {"lemonchiffon", 0xfffacd},
    {"lightblue", 0xadd8e6},
    {"lightcoral", 0xf08080},
    {"lightcyan", 0xe0ffff},
    {"lightgoldenrodyellow", 0xfafad2},
    {"lightgray", 0xd3d3d3},
    {"lightgreen", 0x90ee90},
    {"lightgrey", 0xd3d3d3},
    {"lightpink", 0xffb6c1},
    {"lightsalmon", 0xffa07a},
    {"lightseagreen", 0x20b2aa},
    {"lightskyblue", 0x87cefa},
    {"lightslategray", 0x778899},
    {"lightslategrey", 0x778899},
    {"lightsteelblue", 0xb0c4de},
    {"lightyellow", 0xffffe0},
    {"lime", 0x00ff00},
    {"limegreen", 0x32cd32},
    {"linen", 0xfaf0e6},
    {"magenta", 0xff00ff},
    {"maroon", 0x800000},
    {"mediumaquamarine", 0x66cdaa},
    {"mediumblue", 0x0000cd},
    {"mediumorchid", 0xba55d3},
    {"mediumpurple", 0x9370db},
    {"mediumseagreen", 0x3cb371},
    {"mediumslateblue", 0x7b68ee},
    {"mediumspringgreen", 0x00fa9a},
    {"mediumturquoise", 0x48d1cc},
    {"mediumvioletred", 0xc71585},
    {"midnightblue", 0x191970},
    {"mintcream", 0xf5fffa},
    {"mistyrose", 0xffe4e1},
    {"moccasin", 0xffe4b5},
    {"navajowhite", 0xffdead},
    {"navy", 0x000080},
    {"oldlace", 0xfdf5e6},
    {"olive", 0x808000},
    {"olivedrab", 0x6b8e23},
    {"orange", 0xffa500},
    {"orangered", 0xff4500},
    {"orchid", 0xda70d6},
    {"palegoldenrod", 0xeee8aa},
    {"palegreen", 0x98fb98},
    {"paleturquoise", 0xafeeee},
    {"palevioletred", 0xdb7093},
    {"papayawhip", 0xffefd5},
    {"peachpuff", 0xffdab9},
    {"peru", 0xcd853f},
    {"pink", 0xffc0cb},
    {"plum", 0xdda0dd},
    {"powderblue", 0xb0e0e6},
    {"purple", 0x800080},
    {"rebeccapurple", 0x663399},
    {"red", 0xff0000},
    {"rosybrown", 0xbc8f8f},
    {"royalblue", 0x4169e1},
    {"saddlebrown", 0x8b4513},
    {"salmon", 0xfa8072},
    {"sandybrown", 0xf4a460},
    {"seagreen", 0x2e8b57},
    {"seashell", 0xfff5ee},
    {"sienna", 0xa0522d},
    {"silver", 0xc0c0c0},
    {"skyblue", 0x87ceeb},
    {"slateblue", 0x6a5acd},
    {"slategray", 0x708090},
    {"slategrey", 0x708090},
    {"snow", 0xfffafa},
    {"springgreen", 0x00ff7f},
    {"steelblue", 0x4682b4},
    {"tan", 0xd2b48c},
    {"teal", 0x008080},
    {"thistle", 0xd8bfd8},
    {"tomato", 0xff6347},
    {"turquoise", 0x40e0d0},
    {"violet", 0xee82ee},
    {"wheat", 0xf5deb3},
    {"white", 0xffffff},
    {"whitesmoke", 0xf5f5f5},
    {"yellow", 0xffff00},
    {"yellowgreen", 0x9acd32},
}};
static_assert(std::is_sorted(names.begin(), names.end(),
                             [](const NamedColour& a, const NamedColour& b) { return a.name < b.name; }));

std::uint8_t channel(double value) {
  return static_cast<std::uint8_t>(to_count<int>(std::round(std::clamp(value, 0.0, 255.0))));
}

std::optional<CssColour> named_colour(std::string_view name) {
  auto found =
      std::lower_bound(names.begin(), names.end(), name,
                       [](const NamedColour& each, std::string_view wanted) { return each.name < wanted; });
  if (found == names.end() || found->name != name) return std::nullopt;
  auto byte = [&](int shift) { return static_cast<std::uint8_t>(found->rgb >> shift); };
  return CssColour{{byte(16), byte(8), byte(0)}, 1};
}

std::optional<CssColour> hex_colour(std::string_view digits) {
  bool one_digit_each = digits.size() == 3 || digits.size() == 4;
  if (!one_digit_each && digits.size() != 6 && digits.size() != 8) return std::nullopt;
  std::array<std::uint8_t, 4> bytes{0, 0, 0, 255};
  std::size_t width = one_digit_each ? 1 : 2;
  for (std::size_t i = 0; i < digits.size() / width; ++i) {
    int high = hex_digit(digits[i * width]);
    int low = hex_digit(digits[i * width + width - 1]);
    if (high < 0 || low < 0) return std::nullopt;
    bytes[i] = static_cast<std::uint8_t>(high * 16 + low);
  }
  return CssColour{{bytes[0], bytes[1], bytes[2]}, bytes[3] / 255.0};
}

/// The hue is in degrees, the others in 0 to 1.
Rgb rgb_of_hsl(double hue, double saturation, double lightness) {
  auto part = [&](double offset) {
    double k = std::fmod(offset + hue / 30, 12);
    if (k < 0) k += 12;
    double spread = saturation * std::min(lightness, 1 - lightness);
    return channel(255 * (lightness - spread * std::clamp(std::min(k - 3, 9 - k), -1.0, 1.0)));
  };
  return {part(0), part(8), part(4)};
}

struct Argument {
  double value;
  bool percent;
};

/// The arguments of rgb() and its like, with commas, blanks or a "/" between them.
std::vector<Argument> arguments_of(std::string_view text) {
  std::vector<Argument> arguments;
  while (arguments.size() <= 4) {
    while (!text.empty() &&
           (is_white_space(static_cast<unsigned char>(text[0])) || text[0] == ',' || text[0] == '/')) {
      text.remove_prefix(1);
    }
    std::optional<double> value = take_number(text);
    if (!value) break;
    bool percent = text.starts_with('%');
    if (percent) text.remove_prefix(1);
    if (text.starts_with("deg")) text.remove_prefix(3);
    arguments.push_back({*value, percent});
  }
  if (!text.empty()) arguments.clear();
  return arguments;
}

std::optional<CssColour> colour_function(std::string_view text) {
  std::size_t open = text.find('(');
  if (open == text.npos || !text.ends_with(')')) return std::nullopt;
  std::string_view name = trim(text.substr(0, open));
  bool is_rgb = name == "rgb" || name == "rgba";
  bool is_hsl = name == "hsl" || name == "hsla";
  if (!is_rgb && !is_hsl) return std::nullopt;
  std::vector<Argument> arguments = arguments_of(text.substr(open + 1, text.size() - open - 2));
  if (arguments.size() != 3 && arguments.size() != 4) return std::nullopt;

  CssColour colour;
  if (is_rgb) {
    auto value = [&](int i) { return arguments[i].percent ? arguments[i].value * 2.55 : arguments[i].value; };
    colour.rgb = {channel(value(0)), channel(value(1)), channel(value(2))};
  } else {
    auto part = [&](int i) { return std::clamp(arguments[i].value / 100, 0.0, 1.0); };
    colour.rgb = rgb_of_hsl(arguments[0].value, part(1), part(2));
  }
  if (arguments.size() == 4) {
    colour.alpha = std::clamp(arguments[3].value / (arguments[3].percent ? 100 : 1), 0.0, 1.0);
  }
  return colour;
}

}  // namespace

std::optional<CssColour> parse_css_colour(std::string_view text) {
  std::string lower = ascii_lower(trim(text));
  if (lower.starts_with('#')) return hex_colour(std::string_view(lower).substr(1));
  if (lower == "transparent") return CssColour{{}, 0};
  if (std::optional<CssColour> named = named_colour(lower)) return named;
  return colour_function(lower);
}

std::optional<double> parse_opacity(std::string_view text) {
  bool percent = text.ends_with('%');
  if (percent) text.remove_suffix(1);
  std::optional<double> value = parse_finite(text);
  if (!value) return std::nullopt;
  return std::clamp(percent ? *value / 100 : *value, 0.0, 1.0);
}

}  // namespace purnel
