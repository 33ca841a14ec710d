#include "document/style_references.h"

#include <utility>

#include "base/error.h"
#include "svg/css_selector.h"

namespace purnel {

namespace {

/// No drawing repeats its rules so often; a hostile one could fill the memory that way.
constexpr std::size_t most_repeated_bytes = std::size_t{16} << 20;

/// A "#leaf" in a selector.
struct IdReference {
  TextRange range;
  std::string id;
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

  void step() {
    if (skip_wrapping() || skip("/*", "*/") || skip("\"", "\"") || skip("'", "'")) return;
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
std::string css_id(std::string_view id) {
  constexpr std::string_view digits = "0123456789abcdef";
  std::string text = "#";
  for (char c : id) {
    auto byte = static_cast<unsigned char>(c);
    bool letter = (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_' || byte >= 0x80;
    bool later = (c >= '0' && c <= '9') || c == '-';
    if (letter || (later && text.size() > 1)) {
      text += c;
    } else {
      text += '\\';
      text += digits[byte >> 4];
      text += digits[byte & 15];
      text += ' ';
    }
  }
  return text;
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
      edits.push_back({reference.range.start, reference.range.end, css_id(found->second)});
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
        more += "," + before + css_id(id) + after;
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
