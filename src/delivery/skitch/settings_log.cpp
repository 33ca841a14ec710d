/*
 * Appends settings to a text log as hexadecimal and reads the newest ones back; the reader drops
 * whatever stands before the last tab, so it relies on the writer putting the tab between label
 * and bytes.
 */
#include "delivery/skitch/settings_log.h"

#include "base/error.h"
#include "base/files/files.h"
#include "base/numbers.h"
#include "base/text/unicode.h"
#include "delivery/skitch/hex_dump.h"

namespace purnel {

namespace {

/// A line may have been pasted from the screen, where changed bytes stand in brackets.
std::string_view without_brackets(std::string_view word) {
  std::size_t first = word.find_first_not_of("[]");
  if (first == std::string_view::npos) return {};
  return word.substr(first, word.find_last_not_of("[]") + 1 - first);
}

}  // namespace

std::optional<Bytes> last_logged_settings(const std::filesystem::path& log) {
  Bytes file;
  try {
    file = read_file(log);
  } catch (const Error&) {
    return std::nullopt;
  }
  std::string_view text = as_text(file);
  if (text.empty() || !is_utf8(text)) return std::nullopt;
  // Without this the closing line break would be the last cut point, and nothing would be left
  // behind it.
  if (text.ends_with('\n')) text.remove_suffix(1);
  // With "a\t01 02" the tab comes last and "01 02" stays. A line without a tab is read whole.
  if (std::size_t cut = text.find_last_of("\n\t"); cut != std::string_view::npos) text.remove_prefix(cut + 1);

  Bytes settings;
  for (std::string_view word : split_white_space(text)) {
    std::optional<std::uint32_t> value = parse_hex(without_brackets(word));
    // Words that aren't hexadecimal or exceed one byte are skipped, so the result can be present
    // and yet empty.
    if (value && *value <= 0xFF) settings.push_back(static_cast<std::uint8_t>(*value));
  }
  return settings;
}

void log_settings(const std::filesystem::path& log, std::string_view label, ByteView settings) {
  append_to_file(log, std::string(label) + '\t' + hex_dump(settings) + '\n');
}

}  // namespace purnel
