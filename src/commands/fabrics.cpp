#include "commands/fabrics.h"

#include "commands/steps/messages.h"
#include "params/cloth/fabric.h"

namespace purnel {

void Fabrics::declare(CommandSyntax& syntax) {
  syntax.about = "List fabric presets";
}

int Fabrics::run() const {
  for (const FabricPreset& fabric : fabric_presets()) {
    list("{:<15} {}\n{:<15} {}", fabric.id, fabric.label, "", fabric.description);
  }
  return 0;
}

}  // namespace purnel
