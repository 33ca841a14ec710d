#pragma once

#include <span>
#include <string>

#include "base/hash.h"
#include "geom/point.h"
#include "params/params.h"

namespace purnel {

/// Writes every field. −0.0 counts as 0.0 and all NaNs as one.
void hash_params(const Params& params, Fingerprint& fingerprint);

/// Writes a shape with the raw bits of its coordinates: −0.0 and 0.0 differ.
void hash_shape_key(std::span<const Ring> rings, FillRule rule, Fingerprint& fingerprint);

/// Every field with its name and value: equal settings give equal texts, others give others.
std::string params_debug_text(const Params& params);

}  // namespace purnel
