#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "document/design_object.h"
#include "svg/tree.h"

// Where will the stitches not look like the drawing? Each kind of difference adds one sentence to `notes`,
// and only when it is true of something that is sewn.

namespace purnel {

/// The outlines, further colours, underlines, small capitals and direction of text, patterns and pictures,
/// dashes, and a white ground. `objects` are the tree's, and still lie where they do on its page; `set_aside`
/// are the pictures that its text only names.
void note_ignored_looks(const SvgTree& tree, std::span<const DesignObject> objects,
                        std::span<const PhotoPicture> set_aside, std::vector<std::string>& notes);

/// A page that is smaller than it was drawn: Illustrator counts 72 pixels to the inch. Most often a comment
/// of the tree's `text` says that it wrote it.
void note_illustrators_page(const SvgTree& tree, std::string_view text, std::vector<std::string>& notes);

/// Letters past the ends of their path.
void note_overrun_paths(const SvgTree& tree, std::vector<std::string>& notes);

inline constexpr const char* lost_lines_note =
    "Text on an arc or a path has one line; further lines are left out. Give each a text of its own.";

}  // namespace purnel
