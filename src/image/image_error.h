#pragma once

#include <cstdint>
#include <string_view>

#include "base/error.h"

namespace purnel {

/// Why some bytes gave no picture. The message is the one that the user reads.
class ImageError : public Error {
 public:
  enum class Kind { Decode, Empty, TooLarge };

  /// The file is no picture, or a damaged one: `reason` is what its reader said.
  static ImageError decode(std::string_view reason);
  static ImageError empty();
  static ImageError too_large(std::uint32_t width, std::uint32_t height, std::uint64_t limit_megapixels);

  Kind kind() const { return kind_; }

 private:
  ImageError(Kind kind, std::string message) : Error(std::move(message)), kind_(kind) {}

  Kind kind_;
};

}  // namespace purnel
