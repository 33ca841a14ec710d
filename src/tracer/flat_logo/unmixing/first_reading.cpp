#include "tracer/flat_logo/unmixing/first_reading.h"

#include <limits>
#include <utility>

namespace purnel {

namespace {

struct NearestTwo {
  std::uint8_t index = 0;
  double first = std::numeric_limits<double>::infinity();  // squared distances
  double second = std::numeric_limits<double>::infinity();
};

NearestTwo nearest_two(LogoColour colour, std::span<const LogoColour> palette) {
  NearestTwo nearest;
  for (std::uint8_t index = 0; index < palette.size(); ++index) {
    const double distance = squared_distance(colour, palette[index]);
    if (distance < nearest.first) {
      nearest = {index, distance, nearest.first};
    } else if (distance < nearest.second) {
      nearest.second = distance;
    }
  }
  return nearest;
}

}  // namespace

FirstReading::FirstReading(const LogoPicture& logo, std::vector<LogoColour> inks)
    : picture(logo), palette(std::move(inks)), cells(logo.pixels.size()) {
  const std::size_t width = picture.grid.width;
  parallel_for(picture.grid.height, [&](std::size_t y) {
    for (std::size_t cell = y * width; cell < (y + 1) * width; ++cell) {
      if (cell > y * width && picture.pixels[cell] == picture.pixels[cell - 1]) {
        cells[cell] = cells[cell - 1];
        continue;
      }
      const NearestTwo nearest = nearest_two(colour_of(cell), palette);
      cells[cell] = {.nearest = nearest.index,
                     .pure = nearest.first < colour_noise * colour_noise,
                     .clear = nearest.second >= 4 * nearest.first};
    }
  });

  for (std::size_t cell = 0; cell < cells.size(); ++cell) {
    if (!cells[cell].pure || !picture.flat[cell]) cells[cell].fit = solved.add(picture.pixels[cell]);
  }

  std::vector<WordInk> word_inks;
  for (const SmallWord& word : picture.words) {
    const std::uint8_t ink = nearest_index(word.ink, palette);
    if (word.has_new_ink && is_same_colour(word.ink, palette[ink]))  // there may have been no room for it
      word_inks.push_back({ink, nearest_index(word.ground, palette)});
  }
  const std::vector<Mixture> table = build_mixture_table(palette, word_inks);
  fits.resize(solved.colours().size());
  for_each_index(fits.size(), [&](std::size_t number) {
    const LogoColour colour = solved.colours()[number].colour();
    const NearestTwo nearest = nearest_two(colour, palette);
    fits[number] = best_mixture(colour, nearest.first, nearest.index, table);
  });
}

CellPlane FirstReading::residual() const {
  CellPlane residual(cells.size());
  for_each_pixel(picture.grid, [&](std::size_t cell) {
    if (!cells[cell].pure) residual[cell] = fits[cells[cell].fit].residual;
  });
  return residual;
}

}  // namespace purnel
