#include "commands/photo.h"

#include "base/error.h"
#include "commands/arguments/placement.h"

namespace purnel {

void Photo::declare(CommandSyntax& syntax) {
  syntax.about =
      "Sew a photo as it is, light and dark, where `convert` would trace it into flat shapes: one thread in "
      "rows across the picture, wide where the photo is dark and thinning to a running stitch where it's "
      "light. Output as for `convert`";
  syntax.positional("input", input);
  syntax.option("out", out).letter('o').required();
  syntax
      .option("width", width,
              "Width of the sewn picture, mm. Default: as big as fits 80% of the hoop both ways")
      .value_name("MM");
  syntax.option("angle", angle, "Which way the rows run, degrees (0 = across, 90 = up and down)")
      .value_name("DEG")
      .takes_negative();
  syntax
      .option("spacing", spacing,
              "How far apart the rows are, mm (0.8 to 4): closer shows more of the photo, in more stitches")
      .value_name("MM");
  syntax.option("contrast", contrast, "Starker (to 100) or flatter (to -100) than the photo")
      .takes_negative();
  syntax.flag("dark-fabric", dark_fabric,
              "For dark cloth and a light thread: the thread is the photo's light");
  syntax.option("thread", thread, "Thread color, RRGGBB").value_name("RRGGBB");
  syntax.option("density", density, "The zig-zag's spacing along a row, mm, like a satin's spacing")
      .value_name("MM");
  syntax.option(
      "gamma", gamma,
      "How coverage follows the photo's darkness: 1 in proportion, more sews the midtones heavier (to "
      "3)");
  syntax.flag("remove-background", remove_background,
              "Leave the photo's background bare and sew its subject alone: what's see-through in it, or the "
              "plain surround its edges are in");
  syntax.option(
      "background-tolerance", background_tolerance,
      "How unlike its edges the photo can be and still be background (0 to 1): more takes more of it "
      "away");
  syntax.option("hoop", hoop, "The hoop for previews and checks, as for `convert`");
  settings.declare(syntax);
}

int Photo::run() const {
  throw Error("`purnel photo` can't sew photos yet");
}

}  // namespace purnel
