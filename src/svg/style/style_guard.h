#pragma once

#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

#include "base/encodings/xml.h"
#include "geom/transform.h"

namespace purnel {

/// Writes how an element looks so that it holds among the style rules of the text that it becomes part of.
///
/// A rule is stronger than an attribute, and one marked `!important` is stronger than a `style`. What the
/// rules never speak of may stay unsaid.
class StyleGuard {
 public:
  StyleGuard() = default;  // among no rules
  explicit StyleGuard(const XmlDocument& around);

  bool has_rules() const { return !rules_.empty(); }

  void declare(std::string& style, std::string_view name, std::string_view value) const;

  /// The attribute `style` with these names and values and this transform, led by a blank; empty where
  /// there are no rules.
  using Declarations = std::initializer_list<std::pair<std::string_view, std::string_view>>;
  std::string style_attribute(Declarations declarations,
                              const std::optional<Transform>& transform = std::nullopt) const;

  /// Repeats what the attributes `transform`, `opacity`, `clip-path` and `filter` of an element say, and that
  /// it is shown.
  void repeat_attributes(std::string& style, const Transform& transform, double opacity,
                         std::string_view clip_path = "none", std::string_view filter = "none") const;

  /// Of these only the transform.
  void repeat_transform(std::string& style, const Transform& transform) const;

  bool may_transform() const { return rules_name("transform"); }

 private:
  bool rules_name(std::string_view word) const { return rules_.find(word) != rules_.npos; }

  std::string rules_;  // in small letters
  bool has_important_rules_ = false;
};

}  // namespace purnel
