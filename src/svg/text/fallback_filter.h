#pragma once

#include <unordered_set>

#include "base/encodings/xml.h"

namespace purnel {

/// Answers whether a character may be taken from any other font where a text's one font lacks it.
///
/// One strange letter in a chosen font looks worse on cloth than a gap that the user is told of. So that is
/// allowed only for the characters of an element that itself names a family which isn't installed, or which
/// draws none of them; they are then allowed in the whole drawing.
class FallbackFilter {
 public:
  explicit FallbackFilter(const XmlDocument& xml);

  bool allows(char32_t character) const { return allowed_.contains(character); }

 private:
  std::unordered_set<char32_t> allowed_;
};

}  // namespace purnel
