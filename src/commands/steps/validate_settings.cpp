#include "commands/steps/validate_settings.h"

#include <fmt/core.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <iterator>

#include "base/error.h"
#include "base/text/unicode.h"
#include "design/order/covering/line_below.h"
#include "document/reading/inheritance.h"
#include "document/reading/looks/clipping/clipping.h"
#include "params/cloth/fabric.h"
#include "params/text/settings_text.h"

namespace purnel {

namespace {

constexpr double usual_min_stitch = 0.3;  // mm

/// Not a number is outside every range.
void require_range(double value, double low, double high, const char* message) {
  if (!(value >= low && value <= high)) throw Error(message);
}

/// What `--set` says, every piece of which has to mean something.
Params read_set_defaults(const std::vector<std::string>& texts) {
  std::string joined;
  for (const std::string& text : texts) joined += (joined.empty() ? "" : " ") + text;
  joined = with_decimal_points(joined);
  for (std::string_view piece : split_at_any(joined, " ,;")) {
    if (!piece.empty() && parse_params(piece) == Params()) {
      throw Error(
          fmt::format("--set: '{}' isn't a stitch setting (e.g. pc=0.3, ul=center, s=0.4, lean=8)", piece));
    }
  }
  return parse_params(joined);
}

/// Loading has taken colour and width from the drawing where no setting gave them.
void settle_look(DesignObject& object) {
  if (object.params.thread) object.thread_rgb = *object.params.thread;
  if (object.outline.is_area() || !object.params.width) return;
  object.outline.width = 10 * *object.params.width;
  if (object.part == ElementPart::Fill) return;
  const WalkContext& around = *object.source.around;
  Params drawn = stroke_settings(around, apply_object_settings(around, object.id), object.has_fill);
  object.satin_by_width = is_satin_by_width(drawn.kind, object.outline.width);
  object.params.kind = line_kind(drawn.kind, object.outline.width);
}

}  // namespace

void apply_machine_profile(const MachineProfile& machine, DocumentSettings& settings, bool keep_hoop) {
  settings.machine = machine.id;
  if (!keep_hoop || !has_hoop(machine.hoops, settings.hoop)) settings.hoop = machine.default_hoop;
  settings.minst = machine.min_stitch_mm.value_or(std::fmin(settings.minst, usual_min_stitch));
  settings.lock = machine.lock.value_or(LockSpec());
}

void validate_settings(const SettingsArgs& args, Document& document) {
  DocumentSettings& settings = document.settings;
  if (args.fabric) {
    if (!fabric_preset(*args.fabric)) throw Error(unknown_fabric_text(*args.fabric));
    settings.fabric = *args.fabric;
  }
  if (args.machine) {
    const MachineProfile* machine = find_machine(*args.machine);
    if (!machine) throw Error(unknown_machine_text(*args.machine));
    apply_machine_profile(*machine, settings, document.hoop_saved);
  }
  if (args.min_stitch) {
    require_range(*args.min_stitch, 0.1, 1, "--min-stitch must be from 0.1 to 1 (mm)");
    settings.minst = *args.min_stitch;
  }
  if (args.lock) {
    std::optional<LockSpec> lock = parse_lock_spec(*args.lock);
    if (!lock) {
      throw Error("--lock must be none, back, triangle, or STYLE:MM:COUNT (e.g. triangle:0.5:3)");
    }
    settings.lock = *lock;
  }
  if (args.narrow_satin) {
    require_range(*args.narrow_satin, 0, 3, "--narrow-satin must be from 0 to 3 (mm)");
  }
  if (args.hat) settings.hat = true;
  if (args.over_sewn) settings.oversewn = true;
  if (args.keep_overlaps) settings.overlaps = false;
  apply_set_defaults(args, document);
}

HoopSize hoop_of_new_design(const std::optional<HoopSize>& asked, const SettingsArgs& args) {
  if (asked) return *asked;
  Document empty = template_document();
  validate_settings(args, empty);
  return empty.settings.hoop;
}

void apply_set_defaults(const SettingsArgs& args, Document& document) {
  if (args.set.empty()) return;
  Params defaults = read_set_defaults(args.set);
  for (DesignObject& object : document.objects) {
    object.params = merge_params(defaults, object.params);
    const double drawn_width = object.outline.width;
    settle_look(object);
    end_whole_at_clips(object, drawn_width);
  }
  // Of a line whose middle a clip path hides nothing is left.
  const auto gone = std::ranges::stable_partition(document.objects, std::not_fn(is_cut_away));
  std::ranges::move(gone, std::back_inserter(document.unseen));
  document.objects.erase(gone.begin(), gone.end());
}

}  // namespace purnel
