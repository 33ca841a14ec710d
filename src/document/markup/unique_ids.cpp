/*
 * Gathers the edits that give groups, shapes and images ids of their own, and reads the numbers of
 * generated ids back. All ids present are recorded first; then the elements claim theirs one after
 * the other. One without an id gets a generated one, and one that comes too late gets a numbered
 * variant, for which the style rules of the old id are repeated. The counter belongs to the caller
 * and moves on with each generated id.
 */
#include "document/markup/unique_ids.h"

#include <algorithm>

#include "base/error.h"
#include "base/numbers.h"
#include "document/attributes/id_words.h"
#include "document/markup/elements.h"
#include "document/markup/style_references.h"
#include "svg/style/element_ids.h"

namespace purnel {

namespace {

using IdCopies = std::unordered_map<std::string, std::vector<std::string>>;

/// Gives ids to elements; those that any element has are left to it.
class IdGiver {
 public:
  // `taken_` holds the ids that no new one may equal, `claimed_` those that already have their
  // owner. The host's are in both, so an element that shares an id with the host is the one
  // renamed. `claimed_` holds views, so both documents must outlive this object.
  IdGiver(const XmlDocument& xml, const XmlDocument* host, std::uint64_t& counter) : counter_(counter) {
    if (host) {
      for (const XmlNode& node : host->nodes()) {
        if (const XmlAttribute* id = id_attribute(node)) {
          taken_.add(std::string(id->value));
          claim(id->value);
        }
      }
    }
    for (const XmlNode& node : xml.nodes()) {
      if (const XmlAttribute* id = id_attribute(node)) taken_.add(std::string(id->value));
    }
  }

  /// False when an earlier element has it.
  bool claim(std::string_view id) { return claimed_.emplace(id).second; }

  std::string next_free_generated_id() {
    for (;;) {
      // With the counter at 4 and "qm-5" taken, this gives "qm-6" and leaves the counter at 6.
      std::string id = "qm-" + std::to_string(++counter_);
      if (taken_.add(id)) return id;
    }
  }

  std::string deduplicated_id(std::string_view id) {
    // A copy of "leaf_#2" is numbered from "leaf", so suffixes don't pile up. Without "_#" the
    // whole id is the base.
    return taken_.add_numbered(std::string(id.substr(0, id.rfind("_#"))));
  }

 private:
  TakenIds taken_;
  std::unordered_set<std::string_view> claimed_;
  std::uint64_t& counter_;
};

void give_id(const XmlNode& element, IdGiver& ids, std::vector<TextEdit>& edits, IdCopies& copies) {
  const XmlAttribute* id = id_attribute(element);
  bool unnamed = !id || id->value.empty();
  // The claim comes first on purpose of order: an element from an entity is never edited, but it
  // still takes its id, and a later element with the same one is renamed.
  if ((!unnamed && ids.claim(id->value)) || element.from_entity) return;
  std::string new_id = unnamed ? ids.next_free_generated_id() : ids.deduplicated_id(id->value);
  // An empty `id` has its value replaced, as a second attribute of that name would break the XML.
  edits.push_back(id ? value_replacement(*id, new_id) : attribute_insertion(element, "id", new_id));
  if (!unnamed) copies[std::string(id->value)].push_back(std::move(new_id));
}

}  // namespace

std::string TakenIds::add_numbered(const std::string& base) {
  // Ids are only ever added: numbers found taken before are still taken.
  std::uint64_t& number = last_numbers_.try_emplace(base, 1).first->second;
  std::string start = base;
  add_id_piece(start, "#");
  for (;;) {
    std::string id = start + std::to_string(++number);
    if (add(id)) return id;
  }
}

TakenIds ids_in_use(const XmlDocument& xml) {
  TakenIds ids;
  for (const XmlNode& node : xml.nodes()) {
    ids.add(std::string(id_of(node)));
    // The target of a reference counts as used even if no element has that id; otherwise a new
    // element could become its target by chance.
    if (std::string_view href = value_of(node, "href"); href.starts_with('#'))
      ids.add(std::string(href.substr(1)));
  }
  return ids;
}

std::vector<TextEdit> unique_id_edits(const XmlDocument& xml, std::string_view source, std::uint64_t& counter,
                                      const XmlDocument* host) {
  IdGiver ids(xml, host, counter);
  std::vector<bool> aside = set_aside_nodes(xml);
  std::vector<TextEdit> edits;
  IdCopies copies;
  // Groups go first: a group keeps an id that it shares with a shape, even if the shape stands
  // earlier in the text.
  for (std::size_t i = 0; i < aside.size(); ++i) {
    if (!aside[i] && xml.nodes()[i].name == "g") give_id(xml.nodes()[i], ids, edits, copies);
  }
  for (std::size_t i = 0; i < aside.size(); ++i) {
    const XmlNode& node = xml.nodes()[i];
    if (!aside[i] && (is_shape_element(node) || node.name == "image")) give_id(node, ids, edits, copies);
  }
  // Needs the finished copies of both passes, since each rule is repeated for all the new ids of
  // an element's old one.
  std::vector<TextEdit> styles = shared_style_selectors(xml, source, copies);
  std::move(styles.begin(), styles.end(), std::back_inserter(edits));
  return edits;
}

std::string ensure_unique_ids(std::string_view text, std::uint64_t& counter, const XmlDocument* host) {
  XmlDocument xml = with_context("parsing SVG", [&] { return XmlDocument::parse(text); });
  return apply_text_edits(text, unique_id_edits(xml, text, counter, host));
}

std::uint64_t generated_id_number(std::string_view id) {
  std::string_view number;
  // "qm-added-3" gives 3 and "drawing_12_5" gives 12; an id of neither form gives 0.
  if (id.starts_with("qm-")) {
    number = id.substr(id.rfind('-') + 1);
  } else if (id.starts_with("drawing_")) {
    number = id.substr(8);
    number = number.substr(0, number.find('_'));
  }
  return parse_whole<std::uint64_t>(number).value_or(0);
}

std::uint64_t highest_generated_id(const XmlDocument& xml) {
  constexpr std::uint64_t unlikely = 1'000'000'000;
  std::uint64_t highest = 0;
  for (const XmlNode& node : xml.nodes()) {
    std::uint64_t number = generated_id_number(id_of(node));
    // A huge number in a single id is passed over, so that it can't drive the counter up.
    if (number < unlikely) highest = std::max(highest, number);
  }
  return highest;
}

}  // namespace purnel
