#include "commands/arguments/values.h"

#include "base/error.h"
#include "base/numbers.h"
#include "base/text/unicode.h"

namespace purnel {

void require_text(std::string_view text) {
  if (!is_utf8(text)) throw Error("it isn't valid UTF-8");
}

void read_value(std::string_view text, std::string& value) {
  require_text(text);
  value = text;
}

void read_value(std::string_view text, std::filesystem::path& value) {
  if (text.empty()) throw Error("a file name can't be empty");
  value = text;
}

void read_value(std::string_view text, double& value) {
  std::optional<double> number = parse_number(text);
  if (!number) throw Error("it isn't a number");
  value = *number;
}

void read_value(std::string_view text, std::uint64_t& value) {
  std::optional<std::uint64_t> number;
  if (!text.starts_with('+')) number = parse_whole<std::uint64_t>(text);
  if (!number) throw Error("it isn't a whole number");
  value = *number;
}

}  // namespace purnel
