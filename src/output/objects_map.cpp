/*
 * Finds which object each command of a machine file belongs to and prints that as JSON.
 * `object_command_ranges` lowers the design with the format's longest step and cuts the command
 * list where the owner changes; `objects_json` takes those ranges and builds from them both a sum
 * per object and an entry per range. An extension without a longest step ends both with none. The
 * numbers fit a file only if it's lowered with the same options, which `objects_json` takes from
 * the document's settings.
 */
#include "output/objects_map.h"

#include <nlohmann/json.hpp>

#include "base/text/unicode.h"
#include "document/object_labels.h"
#include "params/text/settings_text.h"

namespace purnel {

namespace {

using nlohmann::json;

constexpr const char* coordinates_note =
    "at_mm is where a range begins: millimetres, +x right, +y down, as the design is planned";
constexpr const char* numbering_note =
    "Commands are numbered from 0 in the order the file has them: every stitch, jump, trim, change of "
    "thread and the end. first_stitch and last_stitch number the stitches (needle points) alone. The locks "
    "and the jump that begin an object's stitches, and the lock and trim that end them, count as that "
    "object's; travel to an object counts as its.";

// A default `json` is null, so a missing number keeps its key in the output.
json number_or_null(const std::optional<std::size_t>& number) {
  return number ? json(*number) : json();
}

// Positions come in 0.1 mm and leave in mm: 125 becomes 12.5. The inner pair turns into an array,
// not an object, because it doesn't begin with a string.
json range_entry(const CommandRange& range) {
  return {{"at_mm", {range.at.x / 10, range.at.y / 10}},        {"first", range.first},
          {"first_stitch", number_or_null(range.first_stitch)}, {"last", range.last},
          {"last_stitch", number_or_null(range.last_stitch)},   {"object", number_or_null(range.object)}};
}

json object_json_entries(const Document& document, const std::vector<CommandRange>& ranges) {
  struct Counts {
    std::size_t commands = 0;
    std::size_t stitches = 0;
  };
  std::vector<Counts> counts(document.objects.size());
  for (const CommandRange& range : ranges) {
    // A range without an owner, or with a number past the document's objects, adds to no sum. The
    // check also keeps the index below in bounds.
    if (!range.object || *range.object >= counts.size()) continue;
    Counts& count = counts[*range.object];
    // Both ends belong to the range: from 4 to 9 are 6 commands. The two stitch numbers are set
    // together, so testing the first is enough.
    count.commands += range.last - range.first + 1;
    if (range.first_stitch) count.stitches += *range.last_stitch - *range.first_stitch + 1;
  }
  std::vector<std::string> labels = object_labels(document.objects);
  json entries = json::array();
  for (std::size_t i = 0; i < counts.size(); ++i) {
    // An object that got no commands is left out, but `index` stays its place in the document, so
    // the indexes listed can have gaps.
    if (counts[i].commands == 0) continue;
    const DesignObject& object = document.objects[i];
    entries.push_back({{"commands", counts[i].commands},
                       {"id", object.id},
                       {"index", i},
                       {"kind", kind_word(kind_of(object.params))},
                       {"name", labels[i]},
                       {"stitches", counts[i].stitches}});
  }
  return entries;
}

}  // namespace

std::optional<std::vector<CommandRange>> object_command_ranges(const StitchedDesign& design,
                                                               std::string_view extension,
                                                               const WriterOptions& options) {
  std::optional<int> max_step = format_max_step(extension);
  if (!max_step) return std::nullopt;
  MachineStitchList list = lower_to_machine_stitches(design, options, *max_step);
  std::vector<CommandRange> ranges;
  std::size_t stitches = 0;
  for (std::size_t i = 0; i < list.owners.size(); ++i) {
    CommandRange& range = ranges.emplace_back();
    range.object = list.owners[i].object;
    range.first = list.owners[i].first;
    // A range ends just before the next owner begins, the last one with the last command. Owners
    // beginning at 0 and 7 among 10 commands give 0 to 6 and 7 to 9. This needs owners in rising
    // order, each with at least one command.
    range.last = (i + 1 < list.owners.size() ? list.owners[i + 1].first : list.stitches.size()) - 1;
    const MachineStitch& start = list.stitches[range.first];
    range.at = {static_cast<double>(start.x), static_cast<double>(start.y)};
    for (std::size_t command = range.first; command <= range.last; ++command) {
      if (list.stitches[command].kind != MachineStitchKind::Stitch) continue;
      // The count runs on from range to range. After 5 stitches, a range of jump, stitch, stitch
      // and trim gets 5 and 6; one without stitches leaves both empty.
      if (!range.first_stitch) range.first_stitch = stitches;
      range.last_stitch = stitches++;
    }
  }
  return ranges;
}

std::optional<std::string> objects_json(const Document& document, const StitchedDesign& design,
                                        std::string_view extension, std::string_view file_name) {
  std::optional<std::vector<CommandRange>> ranges =
      object_command_ranges(design, extension, writer_options(document.settings));
  if (!ranges) return std::nullopt;
  json map = {{"coordinates", coordinates_note},
              {"file", file_name},
              {"format", ascii_lower(extension)},
              {"numbering", numbering_note},
              {"objects", object_json_entries(document, *ranges)},
              {"ranges", json::array()}};
  for (const CommandRange& range : *ranges) map["ranges"].push_back(range_entry(range));
  // Text that isn't valid UTF-8 would make `dump` throw; with `replace` the bad bytes become
  // replacement characters.
  return map.dump(2, ' ', false, json::error_handler_t::replace);
}

}  // namespace purnel
