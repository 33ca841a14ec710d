#include "import/photo.h"

#include "import/stitch_svg.h"
#include "stitch/photo/photo_rows.h"

namespace purnel {

SewnPhoto sew_photo(PictureStrips picture, const PhotoSettings& settings) {
  PhotoRows rows = photo_rows(*prepare_photo(std::move(picture)), settings);
  MachineDesign design;
  MachineColorBlock& block = design.blocks.emplace_back();
  block.color = settings.thread;
  for (Polyline& run : rows.runs)
    block.runs.push_back({.points = std::move(run), .cut_before = !block.runs.empty()});
  return {stitches_to_svg(design), rows.width_mm, rows.height_mm, rows.row_count};
}

}  // namespace purnel
