#include "design/order/together/plain_objects.h"

#include "design/order/together/rail_satins.h"

namespace purnel {

bool is_plain(const DesignObject& object) {
  const Params& params = object.params;
  if (params.kind == StitchKind::Skip || params.kind == StitchKind::Tartan) return false;
  if (params.kind == StitchKind::Applique && !params.step) return false;
  if (params.start || params.end || params.join) return false;
  if (params.trim == true || params.trim_before == true || params.stop == true || params.keep == true)
    return false;
  return (!params.colors || params.colors->size() <= 1) && !satin_object_test(object);
}

}  // namespace purnel
