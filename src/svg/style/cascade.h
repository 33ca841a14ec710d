#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "base/encodings/xml.h"
#include "svg/style/css_declarations.h"
#include "svg/style/css_selector.h"

namespace purnel {

/// Answers what a file says about the look of one of its elements: by attributes, by the rules of its
/// `style` elements and by its `style` attribute. What the element inherits is not its business.
class Cascade {
 public:
  explicit Cascade(const XmlDocument& xml);

  /// The weakest first, so that whoever applies them all in order ends with the right ones. The values stay
  /// until the next call. Throws an `Error` when a hostile set of rules has taken too long.
  const std::vector<Declaration>& declarations(std::uint32_t element);

 private:
  struct Rule {
    CssSelector selector;
    std::uint32_t block;
  };

  void read_sheet(std::string_view text);
  void collect_rules(const std::string& key, std::uint32_t element);
  void add_rules(std::uint32_t element);
  void add(const std::vector<Declaration>& block, bool important);

  const XmlDocument& xml_;
  std::vector<std::string> sheets_;
  std::vector<std::vector<Declaration>> blocks_;
  std::vector<Rule> rules_;  // in the order of the file
  std::unordered_map<std::string, std::vector<std::uint32_t>> rules_by_key_;
  std::uint64_t effort_ = 0;

  // Of the element that is being answered for:
  std::vector<std::uint32_t> matching_;
  std::string own_comments_removed_;
  std::vector<Declaration> result_;
};

}  // namespace purnel
