#include "document/document_settings.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "base/numbers.h"
#include "base/text/ascii.h"
#include "base/text/printable.h"
#include "base/text/unicode.h"
#include "document/attributes/percent.h"
#include "params/cloth/fabric.h"
#include "params/machines/machines.h"
#include "params/text/settings_text.h"

namespace purnel {

namespace {

/// Each key with its value.
std::vector<std::pair<std::string, std::string>> split_settings(std::string_view text) {
  std::vector<std::pair<std::string, std::string>> settings;
  for (std::string_view word : split_white_space(text)) {
    // The commas of a list stay: "ignore=1,2" names two things.
    std::string token =
        word.starts_with("ignore=") ? std::string(word) : with_decimal_points(std::string(word));
    if (auto halves = split_once(token, '=')) settings.emplace_back(*halves);
  }
  return settings;
}

bool is_chats_value(std::string_view text) {
  return !text.empty() && text.size() <= 32 &&
         std::all_of(text.begin(), text.end(), is_ascii_letter_or_digit<char>);
}

/// Older files have the number of a hoop in a list.
std::optional<HoopSize> read_hoop(std::string_view value) {
  constexpr std::array<HoopSize, 3> numbered{{{100, 100}, {70, 70}, {130, 180}}};
  if (std::optional<HoopSize> size = parse_hoop_size(value)) return size;
  std::optional<std::uint64_t> number = parse_whole<std::uint64_t>(value);
  return number && *number < numbered.size() ? std::optional(numbered[*number]) : std::nullopt;
}

double read_length(std::string_view value) {
  std::optional<double> number = parse_number(value);
  return number && !std::isnan(*number) ? *number : 0;
}

std::optional<Rgb> read_cloth(std::string_view value) {
  std::optional<std::uint32_t> number = value.size() == 6 ? parse_hex(value) : std::nullopt;
  if (!number) return std::nullopt;
  return rgb_from_number(*number);
}

void read_setting(DocumentSettings& settings, std::string_view key, std::string_view value) {
  if (key == "hat") {
    settings.hat = value == "1";
  } else if (key == "overlaps") {
    settings.overlaps = value == "1";
  } else if (key == "oversewn") {
    settings.oversewn = value == "1";
  } else if (key == "group") {
    settings.group = value != "0";
  } else if (key == "hoop") {
    settings.hoop = read_hoop(value).value_or(HoopSize{});
  } else if (key == "fabric") {
    if (fabric_preset(value)) settings.fabric = value;
  } else if (key == "machine") {
    if (is_machine_id(value)) settings.machine = value;
  } else if (key == "minst") {
    if (std::optional<double> number = parse_finite(value)) settings.minst = std::clamp(*number, 0.1, 1.0);
  } else if (key == "lock") {
    settings.lock = parse_lock_spec(value).value_or(LockSpec{});
  } else if (key == "look") {
    settings.look = fabric_class(value);
  } else if (key == "connect") {
    settings.connect = read_length(value);
  } else if (key == "blend") {
    settings.blend = std::clamp(read_length(value), 0.0, 15.0);
  } else if (key == "cloth") {
    if (std::optional<Rgb> colour = read_cloth(value)) settings.cloth = *colour;
  } else if (key == "chats") {
    if (is_chats_value(value)) settings.chats = value;
  } else if (key == "ignore") {
    settings.ignore = percent_decoded_pieces(value);
  }
}

}  // namespace

DocumentSettings parse_document_settings(std::string_view text) {
  DocumentSettings settings;
  for (const auto& [key, value] : split_settings(text)) read_setting(settings, key, value);
  return settings;
}

bool names_hoop(std::string_view text) {
  return std::ranges::any_of(split_settings(text), [](const auto& setting) {
    return setting.first == "hoop" && read_hoop(setting.second);
  });
}

void note_unknown_settings(std::string_view text, std::vector<std::string>& notes) {
  std::string fabric, machine, hoop;
  for (const auto& [key, value] : split_settings(text)) {
    const std::string shown = printable(abridged(value, 40));
    if (key == "fabric") fabric = fabric_preset(value) ? "" : unknown_fabric_text(shown);
    if (key == "machine")
      machine = is_machine_id(value) && find_machine(value) ? "" : unknown_machine_text(shown);
    if (key == "hoop")
      hoop = read_hoop(value) ? "" : "unknown hoop '" + shown + "' (" + hoop_size_advice + ")";
  }
  for (const std::string& unknown : {fabric, machine, hoop}) {
    if (!unknown.empty()) notes.push_back("Its data-purnel names an " + unknown + ".");
  }
}

std::string document_settings_text(const DocumentSettings& settings) {
  const DocumentSettings defaults;
  std::string text = "fabric=" + settings.fabric + " overlaps=" + (settings.overlaps ? "1" : "0") +
                     " hat=" + (settings.hat ? "1" : "0") + " hoop=" + hoop_size_text(settings.hoop);
  if (!settings.group) text += " group=0";
  if (settings.connect > 0) text += " connect=" + short_number_text(settings.connect);
  if (settings.blend > 0) text += " blend=" + short_number_text(settings.blend);
  if (settings.oversewn) text += " oversewn=1";
  if (settings.cloth != defaults.cloth) text += " cloth=" + hex_text(settings.cloth).substr(1);
  if (settings.look) text += " look=" + std::string(fabric_class_name(*settings.look));
  if (settings.machine && is_machine_id(*settings.machine)) text += " machine=" + *settings.machine;
  if (settings.minst != defaults.minst) text += " minst=" + short_number_text(settings.minst);
  if (settings.lock != defaults.lock) text += " lock=" + lock_spec_text(settings.lock);
  if (settings.chats && is_chats_value(*settings.chats)) text += " chats=" + *settings.chats;
  if (!settings.ignore.empty()) {
    text += " ignore=";
    for (const std::string& entry : settings.ignore) {
      if (&entry != &settings.ignore.front()) text += ',';
      text += percent_encoded(entry, "#-.:_~");
    }
  }
  return text;
}

}  // namespace purnel
