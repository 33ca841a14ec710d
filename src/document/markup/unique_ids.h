#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "base/encodings/xml.h"
#include "document/markup/text_edits.h"

namespace purnel {

// Everything a design says about an object hangs on the id of its element, so every group and shape that
// is drawn where it stands gets one of its own. The first to carry an id keeps it, groups before shapes; a
// second "leaf" becomes "leaf_#2", and what has no id becomes "qm-1", "qm-2" and so on.

/// Makes ids different from one another by numbers behind them ("leaf_#2"). Linear, however many are alike.
class TakenIds {
 public:
  bool contains(const std::string& id) const { return ids_.contains(id); }
  bool add(std::string id) { return ids_.insert(std::move(id)).second; }

  /// Adds and gives `base` with the lowest number, from 2 on, that makes it a new id.
  std::string add_numbered(const std::string& base);

 private:
  std::unordered_set<std::string> ids_;
  std::unordered_map<std::string, std::uint64_t> last_numbers_;
};

/// Those that something still points at count too: a `use` would begin to show the new element.
TakenIds ids_in_use(const XmlDocument& xml);

/// `counter` is the last number used in an id that Purnel made up, before and after. What is to become part
/// of another document, `host`, also keeps clear of the ids there.
std::vector<TextEdit> unique_id_edits(const XmlDocument& xml, std::string_view source, std::uint64_t& counter,
                                      const XmlDocument* host = nullptr);

/// The same on a text. Throws an `Error` when it is no XML.
std::string ensure_unique_ids(std::string_view text, std::uint64_t& counter,
                              const XmlDocument* host = nullptr);

/// The number in an id that Purnel made up ("qm-lettering-12", or "drawing_7_x" in older files); else 0.
std::uint64_t generated_id_number(std::string_view id);

/// The highest such number in a text, of those that could have been counted up to.
std::uint64_t highest_generated_id(const XmlDocument& xml);

}  // namespace purnel
