/*
 * Holds a fixed table of cloth presets and looks one up by its id. `fabric_presets` shows the
 * whole table, `fabric_preset` finds a single entry, and `unknown_fabric_text` words the message
 * for a caller whose lookup gave null. Nothing here changes at run time, so there is no order of
 * calls to keep.
 */
#include "params/cloth/fabric.h"

#include <algorithm>

namespace purnel {

namespace {

constexpr FabricPreset presets[] = {
    {.id = "standard",
     .label = "Standard (twill, denim, patches)",
     .description = "Stable woven fabric. Classic densities.",
     .fill_spacing = 0.25,
     .fill_length = 3.0,
     .fill_pull = 0.2,
     .underlay_spacing = 1.5,
     .satin_spacing = 0.4,
     .satin_pull = 0.15,
     .satin_underlay_from = 1.5,
     .run_length = 2.5,
     .edge_walk = false},
    {.id = "light-woven",
     .label = "Light woven (shirts, quilting cotton)",
     .description = "Thin, stable cloth that puckers under dense stitching. Lighter fill and satin, a little "
                    "more pull compensation, and an edge walk to hold shapes flat.",
     .fill_spacing = 0.32,
     .fill_length = 3.0,
     .fill_pull = 0.25,
     .underlay_spacing = 2.0,
     .satin_spacing = 0.42,
     .satin_pull = 0.2,
     .satin_underlay_from = 1.5,
     .run_length = 2.3,
     .edge_walk = true},
    {.id = "thin-cap",
     .label = "Thin cotton cap (unstructured)",
     .description = "Light, flexible crown. Lighter fill, more pull compensation, edge walk to keep shapes "
                    "flat.",
     .fill_spacing = 0.35,
     .fill_length = 3.0,
     .fill_pull = 0.2,
     .underlay_spacing = 2.0,
     .satin_spacing = 0.42,
     .satin_pull = 0.2,
     .satin_underlay_from = 1.5,
     .run_length = 2.2,
     .edge_walk = true},
    {.id = "structured-cap",
     .label = "Structured cap (buckram front)",
     .description = "Stiff front panel. Medium density.",
     .fill_spacing = 0.3,
     .fill_length = 3.5,
     .fill_pull = 0.15,
     .underlay_spacing = 1.8,
     .satin_spacing = 0.4,
     .satin_pull = 0.2,
     .satin_underlay_from = 1.5,
     .run_length = 2.5,
     .edge_walk = true},
    {.id = "knit",
     .label = "Knit (beanie, jersey, fleece)",
     .description = "Stretchy or lofty. Strong underlay (a center walk under satins from 1 mm) and pull "
                    "compensation so stitches don't sink.",
     .fill_spacing = 0.3,
     .fill_length = 2.8,
     .fill_pull = 0.3,
     .underlay_spacing = 1.2,
     .satin_spacing = 0.38,
     .satin_pull = 0.3,
     .satin_underlay_from = 1.0,
     .run_length = 2.0,
     .edge_walk = true},
    {.id = "performance-knit",
     .label = "Performance knit (polo, athletic)",
     .description = "Thin and very stretchy. Light fill so it doesn't pucker, the most pull compensation, "
                    "and underlay under satins from 1 mm.",
     .fill_spacing = 0.38,
     .fill_length = 3.0,
     .fill_pull = 0.35,
     .underlay_spacing = 1.5,
     .satin_spacing = 0.42,
     .satin_pull = 0.35,
     .satin_underlay_from = 1.0,
     .run_length = 2.2,
     .edge_walk = true},
    {.id = "pile",
     .label = "Towel and high pile (terry, sherpa)",
     .description = "Loops or nap that stitches sink into. The closest underlay to hold the pile down, "
                    "longer stitches that lie on top of it, and generous pull compensation. Sew it with a "
                    "topping.",
     .fill_spacing = 0.3,
     .fill_length = 3.5,
     .fill_pull = 0.35,
     .underlay_spacing = 1.0,
     .satin_spacing = 0.36,
     .satin_pull = 0.35,
     .satin_underlay_from = 1.0,
     .run_length = 2.5,
     .edge_walk = true},
    {.id = "leather",
     .label = "Leather and vinyl",
     .description = "Every needle hole stays, and too many in a line cut it. Open fill and satin, long "
                    "stitches, light underlay, little pull compensation.",
     .fill_spacing = 0.45,
     .fill_length = 4.0,
     .fill_pull = 0.1,
     .underlay_spacing = 2.5,
     .satin_spacing = 0.5,
     .satin_pull = 0.1,
     .satin_underlay_from = 2.0,
     .run_length = 3.0,
     .edge_walk = false},
};

}  // namespace

// The span points at the table itself, which lasts as long as the program, so callers may keep it
// or pointers into it.
std::span<const FabricPreset> fabric_presets() {
  return presets;
}

// Compares the ids byte by byte, so "Knit" doesn't find "knit". The result points into the table
// and is not the caller's to free.
const FabricPreset* fabric_preset(std::string_view id) {
  const FabricPreset* found = std::ranges::find(presets, id, &FabricPreset::id);
  // A failed search ends one past the last preset, which must not be read; null gives callers
  // something they can test.
  return found == std::end(presets) ? nullptr : found;
}

std::string unknown_fabric_text(std::string_view id) {
  return "unknown fabric '" + std::string(id) + "' (see `purnel fabrics`)";
}

}  // namespace purnel
