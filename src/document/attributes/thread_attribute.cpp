#include "document/attributes/thread_attribute.h"

#include <algorithm>
#include <array>

#include "base/text/unicode.h"

namespace purnel {

std::optional<ThreadAttr> parse_thread_attr(std::string_view text) {
  text = trim(text);
  if (text == "none") return ThreadAttr{};

  // The colour and the texts; the last one may hold any ";" itself.
  std::array<std::string_view, 4> parts;
  for (std::size_t i = 0; i < parts.size(); ++i) {
    std::size_t end = i + 1 < parts.size() ? text.find(';') : std::string_view::npos;
    parts[i] = text.substr(0, end);
    text = end == std::string_view::npos ? std::string_view() : text.substr(end + 1);
  }

  ThreadAttr attribute;
  attribute.colour = parse_hex_color(parts[0]);
  if (!attribute.colour) return std::nullopt;
  MachineThread thread{std::string(parts[1]), std::string(parts[2]), std::string(parts[3])};
  if (thread != MachineThread{}) attribute.thread = std::move(thread);
  return attribute;
}

std::string thread_attr_text(const ThreadAttr& attribute) {
  if (!attribute.colour) return "none";
  std::string text = hex_text(*attribute.colour);
  if (attribute.thread) {
    std::string first_two[] = {attribute.thread->brand, attribute.thread->code};
    for (std::string& part : first_two) {
      std::replace(part.begin(), part.end(), ';', ',');
      text += ";" + part;
    }
    text += ";" + attribute.thread->name;
  }
  return text;
}

}  // namespace purnel
