/*
 * Keeps a chain of faults as one flat list of messages, nearest cause first, and lays it out as
 * indented text.
 */
#include "base/error.h"

#include <algorithm>

namespace purnel {

namespace {

/// Writes `text` after `lead`, further lines indented as far as the lead is wide.
void append_indented(std::string& out, const std::string& lead, const std::string& text) {
  out += lead;
  for (char c : text) {
    out += c;
    if (c == '\n') out.append(lead.size(), ' ');
  }
}

}  // namespace

Error::Error(std::string message, const Error& cause) : message_(std::move(message)) {
  // A cause "b" that has the causes "c" and "d" gives the list "b", "c", "d".
  causes_.reserve(cause.causes_.size() + 1);
  causes_.push_back(cause.message_);
  causes_.insert(causes_.end(), cause.causes_.begin(), cause.causes_.end());
}

std::string error_report(const Error& error) {
  std::string out = "Error: " + error.message();
  const std::vector<std::string>& causes = error.causes();
  if (causes.empty()) return out;
  out += "\n\nCaused by:";
  for (std::size_t i = 0; i < causes.size(); ++i) {
    std::string lead = "    ";
    if (causes.size() > 1) {
      std::string number = std::to_string(i);
      // The number is padded to five places, so with ": " the lead is 7 wide for 0 as for 12, and
      // the causes line up.
      lead = std::string(5 - std::min<std::size_t>(number.size(), 5), ' ') + number + ": ";
    }
    out += '\n';
    append_indented(out, lead, causes[i]);
  }
  return out;
}

}  // namespace purnel
