#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "params/cloth/fabric_class.h"
#include "params/colour.h"
#include "params/machines/hoop.h"
#include "params/machines/lock.h"

namespace purnel {

/// What a design says about itself as a whole, kept in the root element's `data-purnel` attribute.
struct DocumentSettings {
  std::string fabric = "standard";
  HoopSize hoop;
  std::optional<std::string> machine;
  double minst = 0.3;  // mm
  LockSpec lock;
  bool overlaps = true;
  bool hat = false;
  bool group = true;
  bool oversewn = false;
  double connect = 0;  // mm
  double blend = 0;    // mm
  Rgb cloth{0xEC, 0xE7, 0xDC};
  std::optional<FabricClass> look;
  std::optional<std::string> chats;
  std::vector<std::string> ignore;
  friend bool operator==(const DocumentSettings&, const DocumentSettings&) = default;
};

/// Never fails: what can't be read keeps its default.
DocumentSettings parse_document_settings(std::string_view text);

/// Whether a text of settings says which hoop the design is for.
bool names_hoop(std::string_view text);

/// Tells of a fabric, a machine and a hoop that aren't known. The command line refuses them; a design is sewn
/// without.
void note_unknown_settings(std::string_view text, std::vector<std::string>& notes);

std::string document_settings_text(const DocumentSettings& settings);

}  // namespace purnel
