#include <gtest/gtest.h>

#include <cstdlib>
#include <random>

#include "base/encodings/zip.h"
#include "base/error.h"
#include "formats/brother/pec.h"
#include "formats/brother/pes.h"
#include "formats/dst.h"
#include "formats/exp.h"
#include "formats/jef.h"
#include "formats/machine_design.h"
#include "formats/tiny_design.h"
#include "formats/vp3/vp3.h"

namespace purnel {
namespace {

Bytes cse_file() {
  return zip_bytes(
      {{{"Manifest.xml", to_bytes("<m><StitchData>a.dst</StitchData><thread>t.xml</thread></m>")},
        {"a.dst", write_dst("", tiny_design)},
        {"Palette.xml", to_bytes("<p><gradient id='g'><gradientstop><Position>0.5</Position><Swatch>g"
                                 "</Swatch></gradientstop></gradient><labcolor id='c'/></p>")},
        {"t.xml", to_bytes("<t><section><StartStitch>2</StartStitch><Swatch>g</Swatch></section></t>")}}});
}

/// A newer PES with a list of threads, which `write_pes` doesn't write.
Bytes pes_with_threads() {
  ByteWriter file;
  file.text("#PES0060");
  file.u32_le(0);
  file.fill(4 + 5 + 36 + 1 + 24 + 6, 0);
  file.u16_le(1);
  file.text(
      "\x01"
      "a"
      "rgb....."
      "\x01"
      "b"
      "\x01"
      "c"
      "\x01"
      "d");
  file.put_u32_le(8, file.size());
  file.bytes(ByteView(write_pec("", tiny_design, tiny_colors)).subspan(8));
  return file.take();
}

/// Reading ends in a design or an `Error`; the sanitizers see the rest.
void read(const Bytes& bytes, const char* extension) {
  try {
    MachineDesign design = read_machine_file(bytes, extension);
    for (const MachineColorBlock& block : design.blocks) {
      ASSERT_FALSE(block.runs.empty());
      for (const MachineRun& run : block.runs) ASSERT_GE(run.points.size(), 2U);
    }
  } catch (const Error&) {
  }
}

TEST(DamagedFiles, EndInADesignOrAnError) {
  const std::pair<const char*, Bytes> files[] = {{"dst", write_dst("Tiny", tiny_design)},
                                                 {"exp", write_exp(tiny_design)},
                                                 {"pec", write_pec("Tiny", tiny_design, tiny_colors)},
                                                 {"pes", write_pes("Tiny", tiny_design, tiny_colors)},
                                                 {"pes", pes_with_threads()},
                                                 {"jef", write_jef(tiny_design, tiny_colors)},
                                                 {"vp3", write_vp3(tiny_design, tiny_colors)},
                                                 {"cse", cse_file()}};
  // More rounds with PURNEL_TEST_ROUNDS=100000: worth an evening whenever a reader has changed.
  const char* wanted = std::getenv("PURNEL_TEST_ROUNDS");
  int rounds = wanted ? std::atoi(wanted) : 300;
  std::mt19937 random(static_cast<unsigned>(rounds));
  auto below = [&](std::size_t limit) {
    return std::uniform_int_distribution<std::size_t>(0, limit - 1)(random);
  };
  for (const auto& [extension, file] : files) {
    for (std::size_t size = 0; size < file.size(); ++size)
      read({file.begin(), file.begin() + static_cast<std::ptrdiff_t>(size)}, extension);
    for (int round = 0; round < rounds; ++round) {
      Bytes damaged = file;
      for (std::size_t changes = 1 + below(4); changes > 0; --changes) {
        constexpr std::uint8_t telling[] = {0x00, 0x01, 0x7f, 0x80, 0xff, 0xfe};
        damaged[below(damaged.size())] =
            below(2) == 0 ? telling[below(std::size(telling))] : static_cast<std::uint8_t>(below(256));
      }
      if (below(4) == 0) damaged.resize(below(damaged.size()));
      read(damaged, extension);
    }
  }
}

}  // namespace
}  // namespace purnel
