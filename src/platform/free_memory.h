#pragma once

namespace purnel {

/// From now on memory is fetched from the system in large pieces and kept when it is freed. A run is over in
/// a moment, and spent a fifth of it handing pages back and waiting for them again. Only speed depends on
/// this.
void keep_free_memory();

}  // namespace purnel
