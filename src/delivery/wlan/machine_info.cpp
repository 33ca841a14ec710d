/*
 * Reads a machine's JSON answer into a struct and words that struct for people. An answer that
 * isn't JSON is an error, but a field of an unexpected type merely comes out as an empty text or
 * no value, and an unusable transfer version as a machine that takes no designs. The texts are
 * stored as the machine sent them; name and version go through `printable` when they are shown.
 */
#include "delivery/wlan/machine_info.h"

#include <fmt/core.h>

#include <utility>

#include "base/encodings/json.h"
#include "base/error.h"
#include "base/numbers.h"
#include "base/text/printable.h"
#include "base/text/unicode.h"

namespace purnel {

namespace {

using nlohmann::json;

json read_answer(std::string_view answer) {
  try {
    return parse_json(answer);
  } catch (const Error& fault) {
    throw Error("the machine's /info isn't JSON", Error(printable(fault.message())));  // it quotes the answer
  }
}

// A number is accepted as well, so a version sent as 1.5 without quotes gives "1.5". Other types
// give an empty text.
std::string text_of(const json& value) {
  if (value.is_string()) return value.get<std::string>();
  return value.is_number() ? value.dump() : "";
}

std::optional<std::int64_t> integer_of(const json& value) {
  if (!value.is_number_integer()) return std::nullopt;
  // The library keeps large positive numbers unsigned. One above the signed maximum would turn
  // negative in the conversion, so it counts as no value.
  if (value.is_number_unsigned() && !std::in_range<std::int64_t>(value.get<std::uint64_t>()))
    return std::nullopt;
  return value.get<std::int64_t>();
}

std::optional<SizeMm> sewing_area_in(const json& features) {
  // The machine gives tenths of a millimetre: 1800 and 1300 become 180 × 130 mm. A side that isn't
  // a number counts as 0, and one such side is enough to have no area.
  auto tenths = [](const json& value) { return value.is_number() ? value.get<double>() : 0; };
  double width = tenths(member(features, "embwidth")), height = tenths(member(features, "embheight"));
  if (width <= 0 || height <= 0) return std::nullopt;
  return SizeMm{width / 10, height / 10};
}

std::optional<std::uint64_t> postsize_in(const json& features) {
  const json& size = member(features, "postsize");
  // The parser stores whole numbers from 0 upwards as unsigned, so this drops negative numbers and
  // fractions. A 0 becomes no value, which the check before an upload takes as no limit.
  if (!size.is_number_unsigned() || size == 0) return std::nullopt;
  return size.get<std::uint64_t>();
}

}  // namespace

std::string SizeMm::text() const {
  return fmt::format("{} × {} mm", short_number_text(width), short_number_text(height));
}

MachineInfo parse_info_json(std::string_view answer) {
  // `features` and `transfer` are references into `root`, which has to live as long as they are
  // used.
  const json root = read_answer(answer);
  const json& features = member(root, "features");
  const json& transfer = member(member(root, "apis"), "pedxml");
  // The transfer version must be an integer of at least 1; the text "1" doesn't count.
  return {.name = text_of(member(root, "name")),
          .model = integer_of(member(root, "model")),
          .version = text_of(member(root, "version")),
          .serial = text_of(member(root, "serial")),
          .sewing_area = sewing_area_in(features),
          .postsize = postsize_in(features),
          .takes_designs = integer_of(member(transfer, "version")).value_or(0) >= 1};
}

std::string machine_display_name(const MachineInfo& info) {
  // A name of nothing but blanks counts as none, and the model number steps in.
  if (std::string_view name = trim(info.name); !name.empty()) return printable(name);
  return info.model ? fmt::format("Brother (model {})", *info.model) : "Brother machine";
}

std::string describe_wlan_machine(std::string_view host, const MachineInfo& info) {
  std::string area = info.sewing_area ? ", sews " + info.sewing_area->text() : "";
  // The host fills at least 16 columns, one more than the longest IPv4 address, so that lines
  // align. A longer host isn't cut but pushes the rest to the right.
  return fmt::format("{:<16} {}{}, firmware {}", host, machine_display_name(info), area,
                     printable(info.version));
}

}  // namespace purnel
