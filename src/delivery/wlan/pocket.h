#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace purnel {

/// The Wi-Fi pocket is a machine's inbox for designs. It is emptied when the machine is switched off.
struct PocketStatus {
  std::vector<std::string> file_names;  // as they came: see `printable`
  std::uint64_t upload_size = 0;        // bytes; 0 when the machine doesn't tell
  std::uint64_t upload_freesize = 0;
};

/// What stands between each `<tag>` and the next `</tag>`, trimmed. No more of XML is looked at, so an answer
/// need not be well-formed.
std::vector<std::string_view> xml_values(std::string_view answer, std::string_view tag);

/// Throws an `Error` when the answer to a form has an error code other than 0.
void require_no_refusal(std::string_view answer);

/// Reads the answer to a pocket query, which must have the error code 0.
PocketStatus parse_pocket_reply(std::string_view answer);

}  // namespace purnel
