/*
 * Turns the view box, the aspect ratio and the lengths written on an element into sizes and
 * transforms. `page_size` settles the outermost size from the root. `fit_view_box` takes a size
 * that is already known, lets `fit_content` work out scale and place, and adds the shift to the
 * view box's corner. What can't be read falls back to a default, whereas an area or a view box
 * without extent gives no viewport at all.
 */
#include "svg/building/viewport.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

#include "base/numbers.h"
#include "base/text/unicode.h"
#include "svg/style/css_selector.h"

namespace purnel {

namespace {

// What a page counts as whose size is nowhere given.
constexpr Size default_page{300, 150};

/// How a view box or a picture lies in its area: "xMinYMax slice".
struct AspectRatio {
  // Each early return leaves the defaults in force: centred, and with all of the content in view.
  // "xMinYMax slice" gives x = 0, y = 1 and `slice`.
  explicit AspectRatio(const XmlNode& node) {
    const XmlAttribute* attribute = plain_attribute(node, "preserveAspectRatio");
    if (attribute == nullptr) return;
    std::vector<std::string_view> words = split_white_space(attribute->value);
    if (!words.empty() && words.front() == "defer") words.erase(words.begin());
    if (words.empty()) return;
    if (words[0] == "none") {
      stretched = true;
      return;
    }
    constexpr std::array<std::string_view, 3> places = {"Min", "Mid", "Max"};
    std::string_view word = words[0];
    // The length is tested first, which keeps the indexing here and both pieces cut out below
    // within the word.
    if (word.size() != 8 || word[0] != 'x' || word[4] != 'Y') return;
    auto across = std::find(places.begin(), places.end(), word.substr(1, 3));
    auto down = std::find(places.begin(), places.end(), word.substr(5, 3));
    if (across == places.end() || down == places.end()) return;
    x = static_cast<double>(across - places.begin()) / 2;
    y = static_cast<double>(down - places.begin()) / 2;
    slice = words.size() > 1 && words[1] == "slice";
  }

  bool stretched = false;
  bool slice = false;
  double x = 0.5;  // the share of the free space that comes before the view box
  double y = 0.5;
};

struct ViewBox {
  double x = 0;
  double y = 0;
  Size size;
};

/// None when there is no `viewBox`, or one that is no four numbers with a size of at least 0.
std::optional<ViewBox> view_box_of(const XmlNode& node) {
  const XmlAttribute* attribute = plain_attribute(node, "viewBox");
  if (attribute == nullptr) return std::nullopt;
  std::string_view text = attribute->value;
  std::array<double, 4> numbers{};
  for (double& number : numbers) {
    // Commas count as white space. When nothing is left the search gives `npos`, which must be cut
    // to the size before it is removed.
    text.remove_prefix(std::min(text.find_first_not_of(" \t\r\n\f,"), text.size()));
    std::optional<double> next = take_number(text);
    if (!next || !std::isfinite(*next)) return std::nullopt;
    number = *next;
  }
  if (numbers[2] < 0 || numbers[3] < 0) return std::nullopt;
  return ViewBox{numbers[0], numbers[1], {numbers[2], numbers[3]}};
}

}  // namespace

double LengthFrame::other(const SvgLength& length) const {
  // Root mean square of both sides: in a viewport of 300 by 400 the whole is about 353.6, so a
  // radius of 10% is about 35.4 pixels.
  double whole = std::sqrt((viewport.width * viewport.width + viewport.height * viewport.height) / 2);
  return length.pixels(whole, font_size);
}

std::optional<SvgLength> length_attribute(const XmlNode& node, std::string_view name) {
  const XmlAttribute* attribute = plain_attribute(node, name);
  return attribute == nullptr ? std::nullopt : parse_length(attribute->value);
}

Transform fit_content(const XmlNode& node, Size content, Size area) {
  AspectRatio ratio(node);
  double x_scale = area.width / content.width;
  double y_scale = area.height / content.height;
  if (!ratio.stretched) {
    // Content of 100 by 50 in an area of 200 by 200 could grow by 2 or by 4. The smaller scale
    // leaves 100 pixels of height free, 50 of them on top when centred; `slice` takes 4, and
    // `left` becomes -100, so that both sides are cut alike.
    x_scale = y_scale = ratio.slice ? std::max(x_scale, y_scale) : std::min(x_scale, y_scale);
  }
  double left = (area.width - content.width * x_scale) * ratio.x;
  double top = (area.height - content.height * y_scale) * ratio.y;
  return {x_scale, 0, 0, y_scale, left, top};
}

std::optional<Viewport> fit_view_box(const XmlNode& node, Size size) {
  std::optional<ViewBox> box = view_box_of(node);
  // Asked this way round, a size that is not a number is turned down, too.
  if (!(size.width > 0 && size.height > 0)) return std::nullopt;
  if (!box) return Viewport{{}, size};
  if (!(box->size.width > 0 && box->size.height > 0)) return std::nullopt;
  // `fit_content` takes the content to begin at 0, 0, hence the shift by the view box's corner.
  // Lengths inside count in units of the view box, so its size is the one handed on.
  return Viewport{fit_content(node, box->size, size) * Transform{1, 0, 0, 1, -box->x, -box->y}, box->size};
}

Size page_size(const XmlNode& root) {
  std::optional<ViewBox> box = view_box_of(root);
  LengthFrame frame{box ? box->size : default_page};
  std::optional<SvgLength> width = length_attribute(root, "width");
  std::optional<SvgLength> height = length_attribute(root, "height");
  // A negative length counts as not given, so the side can still follow from the other one below.
  if (width && width->value < 0) width.reset();
  if (height && height->value < 0) height.reset();

  Size size = frame.viewport;
  if (width) size.width = frame.x(*width);
  if (height) size.height = frame.y(*height);
  if (box && box->size.width > 0 && box->size.height > 0) {
    // With a view box of 400 by 200 and only a width of "50%", the width is 200 and the height 200
    // * 200 / 400 = 100.
    if (width && !height) size.height = size.width * box->size.height / box->size.width;
    if (height && !width) size.width = size.height * box->size.width / box->size.height;
  }
  return size;
}

}  // namespace purnel
