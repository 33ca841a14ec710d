/*
 * Gathers the declarations that hold for an element, the weakest first, so that applying them in
 * turn ends with the right values. The constructor reads the `style` elements once, into blocks of
 * declarations and into rules that point to them, filed by a key of their selector. For each
 * element `declarations` then joins its attributes, the matching rules and its `style` attribute.
 * The effort of matching is added up over all elements, and too much of it throws.
 */
#include "svg/style/cascade.h"

#include <algorithm>
#include <tuple>

#include "base/budget.h"
#include "base/error.h"
#include "base/text/unicode.h"

namespace purnel {

namespace {

// About a second of matching. Real drawings stay a thousand times below.
constexpr std::uint64_t most_effort = 20'000'000;

/// A rule that says one thing a thousand times is applied as quickly as any other: of each property only the
/// last declarations count. Two are kept, since an invalid value leaves the one before it in force.
std::vector<Declaration> without_repeats(std::vector<Declaration> declarations) {
  std::vector<Declaration> kept;
  // Walked from the end, so that the last ones are those kept, then turned round again. "fill:
  // red; fill: blue; fill: oops" keeps blue and oops, and blue stays in force. Important
  // declarations are counted apart, as they are applied in a later round.
  for (auto each = declarations.rbegin(); each != declarations.rend(); ++each) {
    auto same = [&](const Declaration& other) {
      return other.property == each->property && other.important == each->important;
    };
    if (std::count_if(kept.begin(), kept.end(), same) < 2) kept.push_back(*each);
  }
  std::reverse(kept.begin(), kept.end());
  return kept;
}

/// The attribute `transform` is written in another way than the property, `marker` is none at all, and what
/// `x` means depends on the element.
bool has_attribute(Property property) {
  return property != Property::Transform && property != Property::Marker && !is_geometry(property);
}

}  // namespace

Cascade::Cascade(const XmlDocument& xml) : xml_(xml) {
  for (const XmlNode& node : xml.nodes()) {
    if (node.name != "style") continue;
    const XmlAttribute* type = plain_attribute(node, "type");
    // A missing or empty type counts as CSS.
    if (type != nullptr && !type->value.empty() && ascii_lower(trim(type->value)) != "text/css") continue;
    std::string sheet;
    for (std::uint32_t i = node.first_child; i != XmlNode::none; i = xml.node(i).next_sibling) {
      sheet += xml.node(i).text;
    }
    sheets_.push_back(without_css_comments(sheet));
  }
  // Reading starts only when all sheets are in the list, because a growing list may move the texts
  // while something still refers to them.
  for (const std::string& sheet : sheets_) read_sheet(sheet);
  for (std::uint32_t i = 0; i < rules_.size(); ++i) rules_by_key_[rules_[i].selector.key()].push_back(i);
}

void Cascade::read_sheet(std::string_view text) {
  while (true) {
    text = trim(text);
    // Marks of an HTML comment around the whole sheet mean nothing.
    if (text.starts_with("<!--")) text = trim(text.substr(4));
    if (text.starts_with("-->")) text = trim(text.substr(3));
    // A rule with "@" may end at a semicolon, as `@import` does, or open a block; for others only
    // the brace counts.
    std::size_t open = find_css_mark(text, text.starts_with('@') ? "{;" : "{");
    if (open == text.size()) return;
    std::string_view head = text.substr(0, open);
    text.remove_prefix(open + 1);
    if (head.starts_with('@')) {
      // The mark just passed still lies before `text` in the sheet and tells which of the two it
      // was. A block is skipped with all rules in it.
      if (text.data()[-1] == '{') text.remove_prefix(std::min(end_of_css_block(text) + 1, text.size()));
      continue;
    }
    std::size_t close = end_of_css_block(text);
    auto block = static_cast<std::uint32_t>(blocks_.size());
    // Selectors with a comma between them share one block: "a, b { ... }" makes two rules with the
    // same block number. A selector that can't be parsed drops out alone.
    blocks_.push_back(without_repeats(parse_declarations(text.substr(0, close))));
    text.remove_prefix(std::min(close + 1, text.size()));
    while (!head.empty()) {
      std::size_t comma = find_css_mark(head, ",");
      if (auto selector = CssSelector::parse(head.substr(0, comma)))
        rules_.push_back({std::move(*selector), block});
      head.remove_prefix(std::min(comma + 1, head.size()));
    }
  }
}

void Cascade::collect_rules(const std::string& key, std::uint32_t element) {
  auto found = rules_by_key_.find(key);
  if (found == rules_by_key_.end()) return;
  for (std::uint32_t rule : found->second) {
    if (rules_[rule].selector.matches(xml_, element, effort_)) {
      matching_.push_back(rule);
      // What matches also has to be copied into the result, so its declarations count as effort,
      // too.
      effort_ += blocks_[rules_[rule].block].size();
    }
  }
  if (effort_ > most_effort) throw Error("the style rules take too long to apply");
}

void Cascade::add_rules(std::uint32_t element) {
  // Cleared even when there are no rules, since `declarations` goes through this list in any case.
  matching_.clear();
  if (rules_.empty()) return;
  const XmlNode& node = xml_.node(element);
  collect_rules("", element);
  collect_rules(std::string(node.name), element);
  if (const XmlAttribute* id = plain_attribute(node, "id"))
    collect_rules("#" + std::string(id->value), element);
  if (const XmlAttribute* classes = plain_attribute(node, "class")) {
    std::vector<std::string_view> words = split_white_space(classes->value);
    // A class written twice, as in "a a", would otherwise collect its rules twice.
    std::sort(words.begin(), words.end());
    words.erase(std::unique(words.begin(), words.end()), words.end());
    for (std::string_view word : words) collect_rules("." + std::string(word), element);
  }
  // Of two rules with equal weight the one read later comes later, and so wins. A rule's number is
  // its place in the order of reading.
  std::sort(matching_.begin(), matching_.end(), [&](std::uint32_t a, std::uint32_t b) {
    return std::tuple(rules_[a].selector.weight(), a) < std::tuple(rules_[b].selector.weight(), b);
  });
}

void Cascade::add(const std::vector<Declaration>& block, bool important) {
  for (const Declaration& each : block) {
    if (each.important == important) result_.push_back(each);
  }
}

// The result stays valid until the next call, which empties and refills the same list.
const std::vector<Declaration>& Cascade::declarations(std::uint32_t element) {
  result_.clear();
  std::uint64_t effort_before = effort_;
  const XmlAttribute* style = nullptr;
  for (const XmlAttribute& attribute : xml_.node(element).attributes) {
    if (attribute.prefix == "xml" && attribute.name == "space") {
      result_.push_back({Property::WhiteSpace, attribute.value == "preserve" ? "pre" : "normal"});
    }
    if (!attribute.prefix.empty()) continue;
    if (attribute.name == "style") {
      // Only noted for now: it has to follow the rules, wherever it stands among the attributes.
      style = &attribute;
    } else if (std::optional<Property> property = property_named(attribute.name);
               property && has_attribute(*property)) {
      result_.push_back({*property, trim(attribute.value)});
    }
  }
  std::vector<Declaration> own;
  if (style != nullptr) {
    std::string_view text = style->value;
    // The text without comments is kept in a member, because `text` only points into it and a
    // local string would be gone after this line.
    if (text.find("/*") != text.npos) text = own_comments_removed_ = without_css_comments(text);
    own = parse_declarations(text);
  }
  add_rules(element);
  // All important declarations come after all others. An important one in a rule therefore beats a
  // plain one in the `style` attribute, while within one round the attribute wins.
  for (bool important : {false, true}) {
    for (std::uint32_t rule : matching_) add(blocks_[rules_[rule].block], important);
    add(own, important);
  }
  // Whoever asks reads every value anew.
  std::size_t bytes = 0;
  for (const Declaration& each : result_) bytes += each.value.size();
  spend(static_cast<double>(2 * bytes + 4 * (effort_ - effort_before)));
  return result_;
}

}  // namespace purnel
