#include "commands/arguments/settings_args.h"

namespace purnel {

void SettingsArgs::declare(CommandSyntax& syntax) {
  syntax.option("fabric", fabric, "Fabric preset (see `purnel fabrics`)");
  syntax.option("machine", machine,
                "The machine the design is for (see `purnel machines`): the design goes in the machine's "
                "default hoop unless it's already in one of its hoops");
  syntax
      .option("min-stitch", min_stitch,
              "No stitch shorter than this, mm (0.1 to 1): for machines that drop short stitches. Default: "
              "what the file or the machine says")
      .value_name("MM");
  syntax.option(
      "lock", lock,
      "Lock stitches: none, or STYLE:MM:COUNT with style back or triangle (back:0.4:4 is the usual). "
      "Default: what the file or the machine says");
  syntax
      .option("limits", limits,
              "Check by the limits in this stitch-limits file, and by its machine's longest and shortest "
              "stitch and hoops too, where it gives them")
      .value_name("FILE");
  syntax
      .option("narrow-satin", narrow_satin,
              "Warn about satins narrower than this on average, mm (0 to 3; 0 never warns). Default: the "
              "limits file's, or 1")
      .value_name("MM");
  syntax.flag("hat", hat, "Cap sewing order: center-out, bottom-up");
  syntax.flag(
      "over-sewn", over_sewn,
      "Where the thread can't get from one part of an object to the next out of sight, sew it over the "
      "fill already there instead of cutting it: fewer cuts, and running stitch on top of the fill");
  syntax.flag("keep-overlaps", keep_overlaps, "Keep fill stitches underneath overlapping objects");
  syntax
      .option("set", set,
              "Stitch settings for every object that doesn't set its own, written as in ids: pc=0.3 "
              "(pull compensation, mm per side), ul=center (satin underlay), s=0.4 (spacing), l=2.5 (stitch "
              "length), lean=8, even=0, split=6, u=0 and the rest. Several in one quoted value, or the "
              "option again: --set \"pc=0.3 ul=center\"")
      .value_name("SETTINGS");
  // The commands that write files have it.
  syntax.missed["--hoop"] =
      "name your machine with --machine, or write data-purnel=\"hoop=130x180\" in the drawing's first tag";
}

}  // namespace purnel
