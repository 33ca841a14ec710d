// A photo of 12 megapixels should become a machine file in at most twice the time that decoding it takes.

#include <benchmark/benchmark.h>

#include <cstdio>  // jpeglib.h counts on it

#include <jpeglib.h>

#include <cmath>
#include <cstdlib>
#include <random>

#include "commands/steps/load_input.h"
#include "image/load_image.h"
#include "import/photo.h"
#include "output/machine_files.h"

namespace purnel {
namespace {

/// Soft shapes and a sensor's noise: about as many bytes as a phone's photo has.
Bytes camera_jpeg() {
  jpeg_compress_struct jpeg{};
  jpeg_error_mgr errors{};
  // The error handler must be in place before the compressor is created, since creating it can
  // already report errors.
  jpeg.err = jpeg_std_error(&errors);
  jpeg_create_compress(&jpeg);
  // A null pointer and zero length make jpeg_mem_dest allocate the buffer itself. The final
  // address and length are set only when compression finishes, and freeing the buffer is left to
  // the caller.
  unsigned char* bytes = nullptr;
  unsigned long length = 0;
  jpeg_mem_dest(&jpeg, &bytes, &length);
  jpeg.image_width = 4000;
  jpeg.image_height = 3000;
  jpeg.input_components = 3;
  jpeg.in_color_space = JCS_RGB;
  // Needs the colour space set above, and must come before the quality, which it would otherwise
  // reset.
  jpeg_set_defaults(&jpeg);
  jpeg_set_quality(&jpeg, 92, TRUE);
  jpeg_start_compress(&jpeg, TRUE);
  // Seeded by default, so every run compresses the same picture.
  std::minstd_rand noise;
  Bytes row(jpeg.image_width * 3);
  while (jpeg.next_scanline < jpeg.image_height) {
    const double swell = 100 * std::sin(jpeg.next_scanline / 300.0);
    for (unsigned i = 0; i < row.size(); ++i) {
      // i counts bytes, so i % 3 is the channel and shifts its wave against the others. Values
      // stay between 20 and 243 and fit a byte.
      row[i] = static_cast<std::uint8_t>(120 + swell * std::cos(i / 1000.0 + i % 3) +
                                         static_cast<double>(noise() % 24));
    }
    JSAMPROW start = row.data();
    // Also advances next_scanline, which ends the loop.
    jpeg_write_scanlines(&jpeg, &start, 1);
  }
  jpeg_finish_compress(&jpeg);
  Bytes file(bytes, bytes + length);
  jpeg_destroy_compress(&jpeg);
  // Destroying the compressor does not release this buffer, and the copy above must be made first.
  std::free(bytes);
  return file;
}

const Bytes& photo_file() {
  static const Bytes file = camera_jpeg();
  return file;
}

void decode(benchmark::State& state) {
  // Asking for the size also makes the photo before the timing starts.
  state.counters["bytes"] = static_cast<double>(photo_file().size());
  for (auto _ : state) benchmark::DoNotOptimize(load_image(photo_file()));
}
BENCHMARK(decode)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();

void to_machine_file(benchmark::State& state) {
  const Bytes& file = photo_file();
  for (auto _ : state) {
    // Starts from the bytes of the file in each round, as `decode` does, so that the two times can
    // be set against each other.
    const SewnPhoto sewn = sew_photo(PictureStrips(file), {.width = 80});
    benchmark::DoNotOptimize(
        write_machine_file(plan_design(document_from_svg(sewn.svg, "photo")), "pes", {}));
  }
}
BENCHMARK(to_machine_file)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();

}  // namespace
}  // namespace purnel
