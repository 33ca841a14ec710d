#include "commands/fabrics.h"

#include <fmt/core.h>

#include "params/fabric.h"

namespace purnel {

void Fabrics::declare(CommandSpec& spec) {
  spec.about = "List fabric presets";
}

int Fabrics::run() const {
  for (const FabricPreset& fabric : fabric_presets()) {
    fmt::print("{:<15} {}\n{:<15} {}\n", fabric.id, fabric.label, "", fabric.description);
  }
  return 0;
}

}  // namespace purnel
