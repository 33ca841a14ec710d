// Shows a picture file as the program reads it: `picture in.tiff out.png`.

#include <fmt/core.h>

#include <algorithm>

#include "base/files/files.h"
#include "image/load_image.h"
#include "image/png_writer.h"

// Loads a picture, prints its size and, given a second path, writes it out as PNG; an Error at any
// step is printed and ends the program with code 1.
int main(int count, char** arguments) try {
  using namespace purnel;
  if (count != 2 && count != 3) throw Error("usage: picture INPUT [OUT.png]");
  const RgbaImage image = load_image(read_file(arguments[1]));
  fmt::print("{} × {} pixels\n", image.width, image.height);
  auto fill_row = [&](std::size_t y, std::uint8_t* row) {
    // Four bytes for each pixel, copied a row at a time.
    std::copy_n(image.at(0, y), image.width * 4, row);
  };
  if (count == 3) write_file(arguments[2], png_bytes(image.width, image.height, fill_row));
} catch (const purnel::Error& error) {
  fmt::print(stderr, "{}\n", purnel::error_report(error));
  return 1;
}
