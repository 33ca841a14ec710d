#include "tracer/pixels/quantised_picture.h"

#include <algorithm>

namespace purnel {

void compact_palette(QuantisedPicture& picture) {
  // Tables over all labels, `no_label` too, spare the loops over the pixels a test.
  std::vector<std::uint8_t> used(no_label + 1);
  for (Label label : picture.labels) used[label] = true;

  std::vector<Label> new_label(no_label + 1, no_label);
  std::vector<Rgb> palette;
  for (std::size_t old = 0; old < picture.palette.size(); ++old) {
    if (!used.at(old)) continue;
    auto same = std::ranges::find(palette, picture.palette[old]);
    new_label[old] = static_cast<Label>(same - palette.begin());
    if (same == palette.end()) palette.push_back(picture.palette[old]);
  }
  if (palette.size() == picture.palette.size()) return;
  for (Label& label : picture.labels) label = new_label[label];
  picture.palette = std::move(palette);
}

}  // namespace purnel
