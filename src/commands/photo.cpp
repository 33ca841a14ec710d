#include "commands/photo.h"

#include "base/error.h"
#include "commands/placement.h"

namespace purnel {

void Photo::declare(CommandSpec& spec) {
  spec.about =
      "Sew a photo as it is, light and dark, where `convert` would trace it into flat shapes: one thread in "
      "rows across the picture, wide where the photo is dark and thinning to a running stitch where it's "
      "light. Output as for `convert`";
  spec.positional("input", input);
  spec.option("out", out).letter('o').required();
  spec.option("width", width,
              "Width of the sewn picture, mm. Default: as big as fits 80% of the hoop both ways")
      .value_name("MM");
  spec.option("angle", angle, "Which way the rows run, degrees (0 = across, 90 = up and down)")
      .value_name("DEG")
      .takes_negative();
  spec.option("spacing", spacing,
              "How far apart the rows are, mm (0.8 to 4): closer shows more of the photo, in more stitches")
      .value_name("MM");
  spec.option("contrast", contrast, "Starker (to 100) or flatter (to -100) than the photo").takes_negative();
  spec.flag("dark-fabric", dark_fabric, "For dark cloth and a light thread: the thread is the photo's light");
  spec.option("thread", thread, "Thread color, RRGGBB").value_name("RRGGBB");
  spec.option("density", density, "The zig-zag's spacing along a row, mm, like a satin's spacing")
      .value_name("MM");
  spec.option(
      "gamma", gamma,
      "How coverage follows the photo's darkness: 1 in proportion, more sews the midtones heavier (to "
      "3)");
  spec.flag("remove-background", remove_background,
            "Leave the photo's background bare and sew its subject alone: what's see-through in it, or the "
            "plain surround its edges are in");
  spec.option("background-tolerance", background_tolerance,
              "How unlike its edges the photo can be and still be background (0 to 1): more takes more of it "
              "away");
  spec.option("hoop", hoop, "The hoop for previews and checks, as for `convert`");
  settings.declare(spec);
}

int Photo::run() const {
  throw Error("`purnel photo` can't sew photos yet");
}

}  // namespace purnel
