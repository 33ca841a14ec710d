#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "base/encodings/xml.h"

namespace purnel {

/// Parses a member of a CSE file. Throws an `Error` when it is not well-formed, and when its elements lie
/// deeper in each other than in any real file: each is asked for what is anywhere below it, so a small file
/// could otherwise keep the program busy for hours.
XmlDocument parse_cse_xml(std::string_view text);

/// An element of a CSE file's XML and what lies anywhere below it, found by name without regard to upper
/// and lower case.
class CseElement {
 public:
  explicit CseElement(const XmlDocument& document, std::size_t index = 0)
      : document_(&document), index_(index) {}

  bool is(std::string_view name) const;
  std::string_view name() const { return node().name; }

  /// None without such an attribute.
  std::optional<std::string_view> id() const;

  /// The text that it begins with; none when it begins with an element or is empty.
  std::optional<std::string_view> text() const;

  /// All elements below it, in document order.
  std::vector<CseElement> below() const;
  std::vector<CseElement> below(std::string_view name) const;

  /// The text of the first element of this name below it.
  std::optional<std::string_view> text_of(std::string_view name) const;

  /// The same as a number, with a point or a comma in it.
  std::optional<double> number_of(std::string_view name) const;

 private:
  const XmlNode& node() const { return document_->nodes()[index_]; }

  /// Hands the elements below this one to `use` until it returns true.
  template <class Use>
  void visit_below(Use use) const;

  const XmlDocument* document_;
  std::size_t index_;
};

/// All elements of a document in their order, the root first.
std::vector<CseElement> cse_elements(const XmlDocument& document);

}  // namespace purnel
