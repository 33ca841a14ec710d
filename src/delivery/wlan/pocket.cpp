#include "delivery/wlan/pocket.h"

#include <fmt/core.h>

#include "base/error.h"
#include "base/numbers.h"
#include "base/text/printable.h"
#include "base/text/unicode.h"

namespace purnel {

namespace {

std::string beginning_of(std::string_view answer) {
  return printable(abridged(trim(answer)));
}

std::uint64_t size_in(std::string_view answer, std::string_view tag) {
  std::vector<std::string_view> values = xml_values(answer, tag);
  return values.empty() ? 0 : parse_whole<std::uint64_t>(values.front()).value_or(0);
}

}  // namespace

std::vector<std::string_view> xml_values(std::string_view answer, std::string_view tag) {
  const std::string open = fmt::format("<{}>", tag), close = fmt::format("</{}>", tag);
  std::vector<std::string_view> values;
  for (std::size_t start; (start = answer.find(open)) != answer.npos;) {
    answer.remove_prefix(start + open.size());
    std::size_t end = answer.find(close);
    if (end == answer.npos) break;
    values.push_back(trim(answer.substr(0, end)));
    answer.remove_prefix(end + close.size());
  }
  return values;
}

void require_no_refusal(std::string_view answer) {
  std::vector<std::string_view> codes = xml_values(answer, "error_code");
  if (!codes.empty() && codes.front() != "0") {
    throw Error(fmt::format("the machine said no (error {})", printable(codes.front())));
  }
}

PocketStatus parse_pocket_reply(std::string_view answer) {
  if (xml_values(answer, "error_code").empty()) {
    throw Error("the machine's answer has no error code: " + beginning_of(answer));
  }
  require_no_refusal(answer);
  std::vector<std::string_view> names = xml_values(answer, "file_name");
  return {{names.begin(), names.end()}, size_in(answer, "upload_size"), size_in(answer, "upload_freesize")};
}

}  // namespace purnel
