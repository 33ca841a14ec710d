/*
 * Turns the bytes of a stitch limits file into a `LimitsFile`. Syntax, format word and units are
 * checked first, and a fault in them throws. What follows is read leniently: a name, machine
 * length or hoop that doesn't fit is left out, and the rest still counts.
 */
#include "params/machines/limits_file.h"

#include "base/encodings/json.h"
#include "base/error.h"

namespace purnel {

namespace {

using nlohmann::json;

constexpr std::string_view format_name = "stitch-limits";

json read_document(ByteView bytes) {
  try {
    return parse_json(as_text(bytes));
  } catch (const Error& fault) {
    throw Error("not JSON: " + fault.message());
  }
}

/// A number above 0 and at most `most`.
std::optional<double> length_from_json(const json& value, double most) {
  if (!value.is_number()) return std::nullopt;
  double length = value.get<double>();
  return length > 0 && length <= most ? std::optional(length) : std::nullopt;
}

// Takes pairs such as [130, 180]. An entry with an unusable side is skipped alone, and items after
// the second are ignored.
std::vector<HoopSize> hoops_from_json(const json& list) {
  constexpr double widest = 2000;
  std::vector<HoopSize> hoops;
  if (!list.is_array()) return hoops;
  for (const json& entry : list) {
    if (!entry.is_array() || entry.size() < 2) continue;
    std::optional<double> width = length_from_json(entry[0], widest);
    std::optional<double> height = length_from_json(entry[1], widest);
    if (width && height) hoops.push_back({*width, *height});
  }
  return hoops;
}

}  // namespace

LimitsFile read_limits_file(ByteView bytes) {
  const json document = read_document(bytes);
  if (member(document, "format") != format_name) {
    throw Error("not a stitch limits file (its \"format\" isn't \"" + std::string(format_name) + "\")");
  }
  // Null units pass as mm. Other units are refused because nothing below converts a length.
  const json& units = member(document, "units");
  if (!units.is_null() && units != "mm") throw Error("its units aren't mm");

  LimitsFile file;
  const json& name = member(document, "name");
  if (name.is_string()) file.name = name.get<std::string>();
  file.limits = limits_from_json(member(document, "limits"));
  const json& machine = member(document, "machine");
  // A length out of range is dropped, not clamped: 150 leaves this unset. It stays apart from
  // `file.limits`, whose own `longest_stitch` isn't touched.
  file.longest_stitch = length_from_json(member(machine, "longest_stitch"), 100);
  file.shortest_stitch = length_from_json(member(machine, "shortest_stitch"), 10);
  file.hoops = hoops_from_json(member(machine, "hoops"));
  return file;
}

}  // namespace purnel
