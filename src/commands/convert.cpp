#include "commands/convert.h"

#include "base/error.h"

namespace purnel {

void Convert::declare(CommandSpec& spec) {
  spec.about =
      "Convert an SVG (or a PNG, JPEG, WebP, GIF, BMP or TIFF logo, traced first). Output format comes from "
      "each file extension: .pes .dst .exp .jef .vp3 .pec .pen (Skitch stream), .svg or .png (stitch "
      "preview), .html (worksheet)";
  spec.positional("input", input);
  spec.option("out", out).letter('o').required();
  spec.flag("all", all,
            "Write every machine format at once (PES, DST, EXP with its .INF, JEF, VP3, PEC) into the folder "
            "`-o` names, or into a zip if it ends in .zip, each file named after the design, with a "
            "README.txt saying which machines read which file, the worksheet (HTML) and a preview PNG");
  spec.flag("no-extras", no_extras,
            "With --all: only the machine files and the README, no worksheet or preview")
      .needs("all");
  spec.option("hoop", hoop,
              "The hoop for previews and checks, in mm: WIDTHxHEIGHT (130x180) or one number for a square. "
              "Default: the hoop saved in the file (100 × 100 if none)");
  spec.flag(
      "objects", objects,
      "Beside each machine file, write FILE.objects.json: which object each stitch, jump and trim in it "
      "is for");
  spec.option(
          "place", place,
          "Place another file in the design: a machine file (PES, PEC, DST, EXP, JEF, VP3 or CSE) at the "
          "size it was digitized, or an SVG or image. Centered in the hoop, or FILE@X,Y for a center X mm "
          "right of and Y mm below the hoop's. Repeat for more; each is sewn after the ones before")
      .value_name("FILE[@X,Y]");
  settings.declare(spec);
}

int Convert::run() const {
  throw Error("`purnel convert` can't sew drawings yet");
}

}  // namespace purnel
