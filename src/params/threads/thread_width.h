#pragma once

namespace purnel {

/// How wide a thread lies on the cloth, in 0.1 mm.
inline constexpr double thread_width = 4;

}  // namespace purnel
