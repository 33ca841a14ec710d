#include "formats/inf.h"

#include <string>

namespace purnel {

namespace {

/// Where a record's text begins.
constexpr std::size_t text_offset = 9;

/// What stands behind the colour of a record; records count from 1 here.
std::string record_text(std::size_t number) {
  return "Color " + std::to_string(number) + '\0' + "Unknown" + '\0';
}

}  // namespace

Bytes write_inf(std::span<const Rgb> colors) {
  ByteWriter body;
  body.u32_be(colors.size());
  for (std::size_t i = 0; i < colors.size(); ++i) {
    std::string text = record_text(i + 1);
    body.u16_be(text_offset + text.size());
    body.u16_be(i);
    body.u8(colors[i].r);
    body.u8(colors[i].g);
    body.u8(colors[i].b);
    body.u16_be(i + 1);
    body.text(text);
  }
  ByteWriter file;
  file.u32_be(1);
  file.u32_be(8);
  file.u32_be(body.size());
  file.bytes(body.bytes());
  return file.take();
}

std::optional<std::vector<Rgb>> read_own_inf(ByteView bytes) {
  ByteReader file(bytes);
  if (file.u32_be() != 1 || file.u32_be() != 8) return std::nullopt;
  file.skip(4);
  std::uint32_t count = file.u32_be();
  std::vector<Rgb> colors;
  for (std::size_t i = 1; i <= count && !file.ran_out(); ++i) {
    std::string text = record_text(i);
    if (file.u16_be() != text_offset + text.size()) return std::nullopt;
    file.skip(2);
    colors.push_back({file.u8(), file.u8(), file.u8()});
    file.skip(2);
    if (file.text(text.size()) != text) return std::nullopt;
  }
  if (!file.at_end() || file.ran_out()) return std::nullopt;
  return colors;
}

}  // namespace purnel
