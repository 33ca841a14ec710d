#include "base/encodings/xml.h"

#define XML_DTD  // expat declares its guard against entity bombs only then
#include <expat.h>

#include <algorithm>
#include <array>
#include <cstring>
#include <exception>
#include <memory>

#include "base/budget.h"
#include "base/error.h"
#include "base/text/ascii.h"

namespace purnel {

namespace {

#if XML_MAJOR_VERSION == 2 && XML_MINOR_VERSION < 9
// Older versions have these only without the "64". They count far enough for any text that is let in.
constexpr auto XML_GetCurrentByteCount64 = XML_GetCurrentByteCount;
constexpr auto XML_GetCurrentByteIndex64 = XML_GetCurrentByteIndex;
constexpr auto XML_GetCurrentLineNumber64 = XML_GetCurrentLineNumber;
#endif

// A drawing with more elements than this fills the memory of an ordinary computer.
constexpr std::size_t most_nodes = 5'000'000;

// Expanded entities may give this many times the text itself, once they give more than a little. Drawing
// programs keep a few addresses in them.
constexpr float most_amplification = 10;
constexpr unsigned long long harmless_expansion = 1'000'000;

// Entities in entities are read by recursion in some versions of expat.
constexpr int most_nested_entities = 200;

/// How long the names and defaults of all attributes that a document type declares may be together: they are
/// gone through for every element. Drawing programs declare a namespace or two.
constexpr std::size_t most_declared_bytes = 2000;

struct FreeParser {
  void operator()(XML_Parser parser) const { XML_ParserFree(parser); }
};

struct QualifiedName {
  explicit QualifiedName(std::string_view whole) {
    std::size_t colon = whole.find(':');
    bool prefixed = colon != whole.npos && colon > 0 && colon + 1 < whole.size();
    prefix = prefixed ? whole.substr(0, colon) : std::string_view();
    local = prefixed ? whole.substr(colon + 1) : whole;
  }
  std::string_view prefix;
  std::string_view local;
};

/// Not "&amp;" and its like, nor a character's number.
bool refers_to_declared_entity(std::string_view text) {
  constexpr std::array<std::string_view, 5> built_in = {"&amp;", "&lt;", "&gt;", "&quot;", "&apos;"};
  return text.starts_with('&') && !text.starts_with("&#") &&
         std::find(built_in.begin(), built_in.end(), text) == built_in.end();
}

/// Goes through the attributes of a start tag that expat has just accepted: only there is it certain
/// that every name is followed by "=" and a quoted value.
class TagScanner {
 public:
  TagScanner(std::string_view text, std::size_t after_name) : text_(text), position_(after_name) {}

  /// Sets the ranges and the quote of the next attribute and returns its name.
  std::string_view next(XmlAttribute& attribute) {
    while (is_xml_blank(text_.at(position_))) ++position_;
    std::size_t name_start = position_;
    while (text_.at(position_) != '=' && !is_xml_blank(text_[position_])) ++position_;
    std::string_view name = text_.substr(name_start, position_ - name_start);
    while (text_.at(position_) != '"' && text_[position_] != '\'') ++position_;
    attribute.quote = text_[position_++];
    std::size_t value_end = std::min(text_.find(attribute.quote, position_), text_.size() - 1);
    attribute.value_range = {position_, value_end};
    position_ = value_end + 1;
    attribute.whole = {name_start, position_};
    return name;
  }

 private:
  std::string_view text_;
  std::size_t position_;
};

}  // namespace

/// Takes expat's events and hangs them into the tree.
class XmlDocument::Reader {
 public:
  explicit Reader(XmlDocument& document)
      : document_(document), text_(document.texts_.front()), parser_(XML_ParserCreate("UTF-8")) {
    if (!parser_) throw Error("out of memory");
  }

  void read() {
    XML_Parser parser = parser_.get();
    XML_SetUserData(parser, this);
    XML_SetElementHandler(parser, on_start, on_end);
    XML_SetCharacterDataHandler(parser, on_text);
    XML_SetCdataSectionHandler(parser, on_cdata_edge, on_cdata_edge);
    XML_SetCommentHandler(parser, [](void* self, const XML_Char*) { on_interruption(self); });
    XML_SetProcessingInstructionHandler(
        parser, [](void* self, const XML_Char*, const XML_Char*) { on_interruption(self); });
    XML_SetEntityDeclHandler(parser, on_entity);
    XML_SetAttlistDeclHandler(parser, on_attribute_declaration);
    XML_SetBillionLaughsAttackProtectionMaximumAmplification(parser, most_amplification);
    XML_SetBillionLaughsAttackProtectionActivationThreshold(parser, harmless_expansion);

    XML_Status status = XML_Parse(parser, text_.data(), static_cast<int>(text_.size()), XML_TRUE);
    if (fault_) std::rethrow_exception(fault_);
    if (status != XML_STATUS_OK) refuse(fault_text(XML_GetErrorCode(parser)));
    share_out_attributes();
  }

 private:
  struct Binding {
    std::string_view prefix;
    std::string_view uri;
    std::size_t depth;
  };

  /// Expat stops right after a "&" or "<" that was meant as a character, or after the word behind it.
  std::string fault_text(XML_Error fault) const {
    std::string_view before = text_.substr(0, event_range().start);
    std::size_t start = before.find_last_of("&<>/='\" \t\r\n");
    char sign = fault == XML_ERROR_INVALID_TOKEN && start != before.npos ? before[start] : ' ';
    if (sign == '&') return R"(for "&" in a text, write "&amp;")";
    if (sign == '<') return R"(for "<" in a text, write "&lt;")";
    return XML_ErrorString(fault);
  }

  [[noreturn]] void refuse(const std::string& why) {
    throw Error("line " + std::to_string(XML_GetCurrentLineNumber64(parser_.get())) + ": " + why);
  }

  /// Nothing may be thrown through expat: a fault waits until it has returned.
  template <class Work>
  static void guarded(void* user_data, const Work& work) {
    auto& self = *static_cast<Reader*>(user_data);
    if (self.fault_) return;
    try {
      work(self);
    } catch (...) {
      self.fault_ = std::current_exception();
      XML_StopParser(self.parser_.get(), XML_FALSE);
    }
  }

  static void on_start(void* self, const XML_Char* name, const XML_Char** attributes) {
    guarded(self, [&](Reader& reader) { reader.start(name, attributes); });
  }
  static void on_end(void* self, const XML_Char*) {
    guarded(self, [](Reader& reader) { reader.end(); });
  }
  static void on_text(void* self, const XML_Char* data, int size) {
    guarded(self, [&](Reader& reader) { reader.text({data, static_cast<std::size_t>(size)}); });
  }
  static void on_cdata_edge(void* self) {
    guarded(self, [](Reader& reader) { reader.text({}); });
  }
  static void on_interruption(void* self) {
    guarded(self, [](Reader& reader) { reader.end_text(); });
  }
  static void on_entity(void* self, const XML_Char*, int, const XML_Char* value, int size, const XML_Char*,
                        const XML_Char*, const XML_Char*, const XML_Char*) {
    guarded(self, [&](Reader& reader) {
      if (value == nullptr) return;
      bool nested =
          std::string_view(value, static_cast<std::size_t>(size)).find('&') != std::string_view::npos;
      if (nested && ++reader.nested_entities_ > most_nested_entities) {
        reader.refuse("too many entities refer to others");
      }
    });
  }
  static void on_attribute_declaration(void* self, const XML_Char*, const XML_Char* name, const XML_Char*,
                                       const XML_Char* fallback, int) {
    guarded(self, [&](Reader& reader) {
      reader.declared_bytes_ += std::strlen(name) + (fallback != nullptr ? std::strlen(fallback) : 0);
      if (reader.declared_bytes_ > most_declared_bytes)
        reader.refuse("the document type declares too many attributes");
    });
  }

  /// Where the current event stands in the text.
  TextRange event_range() const {
    auto start = static_cast<std::size_t>(XML_GetCurrentByteIndex64(parser_.get()));
    return {start, start + static_cast<std::size_t>(XML_GetCurrentByteCount64(parser_.get()))};
  }

  std::string_view slice(TextRange range) const { return text_.substr(range.start, range.end - range.start); }

  /// The value as a part of the text, if it is written there just so; else a copy that lives as long.
  std::string_view keep(std::string_view value, TextRange range) {
    std::string_view as_written = slice(range);
    return as_written == value ? as_written : std::string_view(document_.texts_.emplace_back(value));
  }

  XmlNode& add_node(TextRange range) {
    if (document_.nodes_.size() == most_nodes) refuse("there are more than 5,000,000 elements");
    spend(sizeof(XmlNode));  // the list doubles as it grows
    auto index = static_cast<std::uint32_t>(document_.nodes_.size());
    XmlNode node;
    node.range = range;
    if (!open_.empty()) {
      node.parent = open_.back();
      XmlNode& parent = document_.nodes_[node.parent];
      if (parent.last_child == XmlNode::none) {
        parent.first_child = index;
      } else {
        document_.nodes_[parent.last_child].next_sibling = index;
      }
      parent.last_child = index;
    }
    first_attributes_.push_back(document_.attributes_.size());
    return document_.nodes_.emplace_back(node);
  }

  void start(const char* name, const char** attributes) {
    end_text();
    if (open_.size() == deepest) refuse("elements are nested more than 1,000 deep");
    TextRange range = event_range();
    XmlNode& node = add_node(range);
    node.start_tag = range;
    node.from_entity = text_.at(range.start) != '<';
    std::string_view whole_name(name);
    TextRange name_range{range.start + 1, range.start + 1 + whole_name.size()};
    QualifiedName qualified(keep(whole_name, node.from_entity ? TextRange{} : name_range));
    node.name = qualified.local;
    node.prefix = qualified.prefix;
    open_.push_back(static_cast<std::uint32_t>(document_.nodes_.size() - 1));

    // Attributes that only the document type declaration supplies come last and stand nowhere in the tag.
    int given = XML_GetSpecifiedAttributeCount(parser_.get());
    spend(static_cast<double>(declared_bytes_ + static_cast<std::size_t>(given) * sizeof(XmlAttribute) / 2));
    TagScanner scanner(text_, name_range.end);
    for (int i = 0; i < given; i += 2) {
      XmlAttribute attribute;
      std::string_view attribute_name;
      if (node.from_entity) {
        attribute.whole = attribute.value_range = range;
        attribute_name = keep(attributes[i], {});
        attribute.value = keep(attributes[i + 1], {});
      } else {
        attribute_name = scanner.next(attribute);
        attribute.value = keep(attributes[i + 1], attribute.value_range);
      }
      add_attribute(attribute_name, attribute);
    }
    for (int i = given; attributes[i] != nullptr; i += 2) {
      if (!std::string_view(attributes[i]).starts_with("xmlns")) continue;
      declare_namespace(QualifiedName(keep(attributes[i], {})), keep(attributes[i + 1], {}));
    }
    resolve_namespaces(node);
  }

  void add_attribute(std::string_view whole_name, XmlAttribute& attribute) {
    QualifiedName qualified(whole_name);
    attribute.name = qualified.local;
    attribute.prefix = qualified.prefix;
    declare_namespace(qualified, attribute.value);
    document_.attributes_.push_back(attribute);
  }

  void declare_namespace(const QualifiedName& name, std::string_view uri) {
    if (name.prefix == "xmlns") bindings_.push_back({name.local, uri, open_.size()});
    if (name.prefix.empty() && name.local == "xmlns") bindings_.push_back({{}, uri, open_.size()});
  }

  void resolve_namespaces(XmlNode& node) {
    node.namespace_uri = namespace_of(node.prefix);
    for (std::size_t i = first_attributes_.back(); i < document_.attributes_.size(); ++i) {
      XmlAttribute& attribute = document_.attributes_[i];
      if (!attribute.prefix.empty()) attribute.namespace_uri = namespace_of(attribute.prefix);
    }
  }

  std::string_view namespace_of(std::string_view prefix) const {
    auto binding = std::find_if(bindings_.rbegin(), bindings_.rend(),
                                [&](const Binding& each) { return each.prefix == prefix; });
    return binding == bindings_.rend() ? std::string_view() : binding->uri;
  }

  void end() {
    end_text();
    TextRange range = event_range();
    XmlNode& node = document_.nodes_[open_.back()];
    if (!node.from_entity) {
      bool closed_itself = text_.at(node.start_tag.end - 2) == '/';
      node.range.end = closed_itself ? node.start_tag.end : range.end;
      node.end_tag = {closed_itself ? node.range.end : range.start, node.range.end};
    }
    while (!bindings_.empty() && bindings_.back().depth == open_.size()) bindings_.pop_back();
    open_.pop_back();
  }

  /// Character data comes by pieces: lines, references and CDATA sections each by themselves. As long as
  /// they read as they are written, the node's text is simply that stretch of the text.
  void text(std::string_view data) {
    TextRange range = event_range();
    if (!in_text_) {
      add_node(range);
      in_text_ = true;
      as_written_ = true;
    }
    XmlNode& node = document_.nodes_.back();
    if (refers_to_declared_entity(slice(range))) node.from_entity = true;
    bool same = slice(range) == data;
    if (as_written_ && !same) {
      changed_text_ = slice({node.range.start, range.start});
      as_written_ = false;
    }
    if (!as_written_) changed_text_ += data;
    node.range.end = range.end;
  }

  void end_text() {
    if (!in_text_) return;
    in_text_ = false;
    XmlNode& node = document_.nodes_.back();
    node.text = as_written_ ? slice(node.range) : keep(changed_text_, {});
  }

  /// Comes last: the list of all attributes moves in memory as long as it grows.
  void share_out_attributes() {
    std::span<const XmlAttribute> all(document_.attributes_);
    first_attributes_.push_back(all.size());
    for (std::size_t i = 0; i < document_.nodes_.size(); ++i) {
      std::size_t first = first_attributes_[i];
      document_.nodes_[i].attributes = all.subspan(first, first_attributes_[i + 1] - first);
    }
  }

  XmlDocument& document_;
  std::string_view text_;
  std::unique_ptr<XML_ParserStruct, FreeParser> parser_;
  std::exception_ptr fault_;
  std::vector<std::uint32_t> open_;
  std::vector<Binding> bindings_;
  std::vector<std::size_t> first_attributes_;  // of each node, in the list of all attributes
  std::string changed_text_;
  std::size_t declared_bytes_ = 0;
  int nested_entities_ = 0;
  bool in_text_ = false;
  bool as_written_ = true;
};

XmlDocument XmlDocument::parse(std::string_view text) {
  if (text.size() > 1'000'000'000) throw Error("the XML text is larger than 1 GB");
  XmlDocument document;
  document.texts_.emplace_back(text);
  Reader(document).read();
  return document;
}

const XmlAttribute* XmlDocument::attribute(const XmlNode& node, std::string_view name) {
  auto found = std::find_if(node.attributes.begin(), node.attributes.end(),
                            [&](const XmlAttribute& each) { return each.name == name; });
  return found == node.attributes.end() ? nullptr : &*found;
}

std::string xml_escape(std::string_view text, char quote) {
  std::string result;
  result.reserve(text.size());
  for (char c : text) {
    if (c == '"') {
      result += "&quot;";
    } else if (c == '&') {
      result += "&amp;";
    } else if (c == '<') {
      result += "&lt;";
    } else if (c == '>') {
      result += "&gt;";
    } else if (c == '\'' && quote == '\'') {
      result += "&apos;";
    } else if (c == '\t') {
      result += "&#9;";
    } else if (c == '\n') {
      result += "&#10;";
    } else if (c == '\r') {
      result += "&#13;";
    } else if (static_cast<unsigned char>(c) >= ' ') {
      result += c;
    }
  }
  return result;
}

}  // namespace purnel
