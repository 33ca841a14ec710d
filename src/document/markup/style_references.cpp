#include "document/markup/style_references.h"

#include <utility>

#include "base/error.h"
#include "base/text/ascii.h"
#include "svg/style/css_selector.h"

namespace purnel {

namespace {

/// No drawing repeats its rules so often; a hostile one could fill the memory that way.
constexpr std::size_t most_repeated_bytes = std::size_t{16} << 20;

/// A "#leaf" in a selector, or the value in "[id=leaf]".
struct IdReference {
  TextRange range;
  std::string id;
  bool is_value = false;
};

/// One of the selectors that a rule begins with, by its place in the document's text.
struct Selector {
  TextRange range;
  std::vector<IdReference> ids;
};

/// Reads the selectors of a style sheet as it stands in the text, which an edit needs. What looks like an
/// id in a declaration is a colour: only what a "{" follows was a selector.
class SelectorScan {
 public:
  SelectorScan(std::string_view source, TextRange sheet)
      : source_(source), at_(sheet.start), end_(sheet.end) {
    begin_selector();
  }

  std::vector<Selector> run() {
    while (at_ < end_) step();
    return std::move(selectors_);
  }

 private:
  bool skip(std::string_view opening, std::string_view closing) {
    if (!source_.substr(at_, end_ - at_).starts_with(opening)) return false;
    std::size_t found = source_.substr(0, end_).find(closing, at_ + opening.size());
    at_ = found == std::string_view::npos ? end_ : found + closing.size();
    return true;
  }

  /// Marks of XML around the sheet are no part of a selector.
  bool skip_wrapping() {
    for (std::string_view mark : {"<![CDATA[", "]]>", "<!--", "-->"}) {
      if (!source_.substr(at_, end_ - at_).starts_with(mark)) continue;
      at_ += mark.size();
      pending_.clear();
      begin_selector();
      return true;
    }
    return false;
  }

  /// Takes "[id=leaf]" up to its last bracket.
  bool take_id_test() {
    for (std::string_view opening : {"[id=\"", "[id='", "[id="}) {
      std::string_view rest = source_.substr(at_, end_ - at_);
      if (!rest.starts_with(opening)) continue;
      rest.remove_prefix(opening.size());
      IdReference reference{{at_ + 4, 0}, "", true};
      if (char quote = opening.back(); quote != '=') {
        std::size_t size = rest.find(quote);
        if (size == std::string_view::npos) return false;
        reference.id = rest.substr(0, size);
        rest.remove_prefix(size + 1);
      } else {
        reference.id = take_css_name(rest);
      }
      at_ = reference.range.end = end_ - rest.size();
      pending_.back().ids.push_back(std::move(reference));
      return true;
    }
    return false;
  }

  void step() {
    if (skip_wrapping() || take_id_test() || skip("/*", "*/") || skip("\"", "\"") || skip("'", "'")) return;
    if (skip("&gt;", "") || skip("&quot;", "&quot;")) return;  // their ";" ends nothing
    char c = source_[at_];
    if (c == '#') {
      std::string_view rest = source_.substr(at_ + 1, end_ - at_ - 1);
      std::string id = take_css_name(rest);
      std::size_t after = end_ - rest.size();
      pending_.back().ids.push_back({{at_, after}, std::move(id)});
      at_ = after;
      return;
    }
    if (c == '{' || c == ',') pending_.back().range.end = at_;
    if (c == '{') std::move(pending_.begin(), pending_.end(), std::back_inserter(selectors_));
    ++at_;
    if (c == '{' || c == '}' || c == ';') pending_.clear();
    if (pending_.empty() || c == ',') begin_selector();
  }

  void begin_selector() { pending_.push_back({{at_, at_}, {}}); }

  std::string_view source_;
  std::size_t at_;
  std::size_t end_;
  std::vector<Selector> pending_;
  std::vector<Selector> selectors_;
};

std::vector<Selector> selectors_of(const XmlDocument& xml, std::string_view source) {
  std::vector<Selector> all;
  for (const XmlNode& node : xml.nodes()) {
    if (node.name != "style" || node.from_entity) continue;
    std::vector<Selector> selectors = SelectorScan(source, {node.start_tag.end, node.end_tag.start}).run();
    std::move(selectors.begin(), selectors.end(), std::back_inserter(all));
  }
  return all;
}

/// With everything but letters and digits by its number, so that it means nothing to XML either.
std::string new_reference(const IdReference& old, std::string_view id) {
  std::string text = "#";
  for (char c : id) {
    auto byte = static_cast<unsigned char>(c);
    bool letter = (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_' || byte >= 0x80;
    bool later = (c >= '0' && c <= '9') || c == '-';
    if (letter || (later && text.size() > 1)) {
      text += c;
    } else {
      text += '\\' + hex_byte(byte) + ' ';
    }
  }
  return old.is_value ? text.substr(1) : text;
}

}  // namespace

std::vector<TextEdit> renamed_style_selectors(const XmlDocument& xml, std::string_view source,
                                              const RenamedIds& renamed) {
  std::vector<TextEdit> edits;
  if (renamed.empty()) return edits;
  for (const Selector& selector : selectors_of(xml, source)) {
    for (const IdReference& reference : selector.ids) {
      auto found = renamed.find(reference.id);
      if (found == renamed.end()) continue;
      edits.push_back({reference.range.start, reference.range.end, new_reference(reference, found->second)});
    }
  }
  return edits;
}

std::vector<TextEdit> shared_style_selectors(
    const XmlDocument& xml, std::string_view source,
    const std::unordered_map<std::string, std::vector<std::string>>& copies) {
  std::vector<TextEdit> edits;
  if (copies.empty()) return edits;
  std::size_t repeated = 0;
  for (const Selector& selector : selectors_of(xml, source)) {
    for (const IdReference& reference : selector.ids) {
      auto found = copies.find(reference.id);
      if (found == copies.end()) continue;
      TextRange range = selector.range;
      std::string before(source.substr(range.start, reference.range.start - range.start));
      std::string after(source.substr(reference.range.end, range.end - reference.range.end));
      std::string more;
      for (const std::string& id : found->second) {
        more += "," + before + new_reference(reference, id) + after;
        if (repeated + more.size() > most_repeated_bytes)
          throw Error("too many elements share one styled id");
      }
      repeated += more.size();
      edits.push_back({range.end, range.end, std::move(more)});
    }
  }
  return edits;
}

}  // namespace purnel
