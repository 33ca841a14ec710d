#pragma once

#include <compare>
#include <cstdint>
#include <filesystem>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "document/attributes/thread_attribute.h"
#include "document/design_object.h"
#include "document/document_settings.h"
#include "geom/point.h"
#include "svg/tree.h"

namespace purnel {

/// What an object is recognised by when the design is read again.
struct ObjectKey {
  std::string id;
  ElementPart part = ElementPart::Fill;
  std::uint32_t copy = 0;
  friend auto operator<=>(const ObjectKey&, const ObjectKey&) = default;
};
ObjectKey key_of(const DesignObject& object);

/// One design.
///
/// `source`, its SVG text, is the only truth: every edit replaces a few bytes of it, after which the
/// objects are read again and recognised by their keys. Whoever holds on to an object across an edit
/// goes by its `uid`; its place in the list and even its id may change.
struct Document {
  std::string source;
  std::string name;
  std::vector<DesignObject> objects;  // in the order of the text, unless the settings give another
  std::vector<DesignObject> unseen;   // what isn't sewn, as nobody sees it or it would hide more
  DocumentSettings settings;
  bool hoop_saved = false;  // the file said which hoop it is for; its page then goes with the hoop
  std::optional<std::filesystem::path> source_path;  // none when the text was made from something else

  /// For the user, as whole sentences: what was left out of the drawing and why.
  std::vector<std::string> notes;

  /// The same for where stitches won't look like the file that was loaded or placed last. `source` can't
  /// tell: what is placed, or set anew as lettering, has lost those parts there.
  std::vector<std::string> differences;

  /// What lies beside it, in 0.1 mm from its corner, is unseen. None when all of the drawing is to be sewn.
  std::optional<Box> page;

  /// Where the objects' (0, 0) lies on the page, in 0.1 mm.
  Point center;

  /// The pictures in the text. It only holds their numbers (`data-purnel-source-slot`), so that nobody
  /// has to read megabytes of picture to change a colour.
  std::shared_ptr<const std::vector<PhotoPicture>> image_sources;

  /// Objects that were taken out of the design while the element they come from had to stay.
  std::set<ObjectKey> removed_parts;

  // What elements say about themselves, by their ids:
  std::unordered_set<std::string> lettering_ids;
  std::unordered_map<std::string, std::string> prompts;
  std::unordered_map<std::string, ThreadAttr> threads;
  std::unordered_map<std::string, std::string> group_names;

  std::uint64_t next_uid = 0;
  std::uint64_t id_counter = 0;         // the highest number in an id that Purnel made up
  std::shared_ptr<const SvgTree> tree;  // of `source`

  /// Changes whenever the objects do. No two documents of a run ever share a number.
  std::uint64_t source_generation = 0;

  /// The same, but writing the objects back into the text doesn't count as a change.
  std::uint64_t design_generation = 0;
};

/// The design that an SVG text holds: its pictures set aside, every shape with an id of its own, its
/// objects read and laid around (0, 0). Throws an `Error` when the text is no SVG.
Document document_from_svg(std::string_view text, std::string name,
                           std::optional<std::filesystem::path> source_path = std::nullopt);

/// An empty design on a page of 100 × 100 mm.
Document template_document();

/// A number that nothing in this process has had before.
std::uint64_t next_generation();

/// The drawing that `source` shows.
std::shared_ptr<const SvgTree> parsed_tree(const Document& document);

/// From the root element's user units to the page, in pixels of 1/96 inch.
Transform root_transform(const Document& document);

}  // namespace purnel
