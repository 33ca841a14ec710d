#pragma once

#include <cstddef>
#include <optional>
#include <span>

#include "design/objects/object_stitches.h"
#include "design/planner/order_problem.h"
#include "document/lettering/letter_box.h"

namespace purnel {

// Which letter of a lettering a piece belongs to, and what that says about the way on from it.

/// The first box that holds the point, else the nearest; none only when there are no boxes.
std::optional<std::size_t> nearest_glyph(std::span<const LetterBox> letters, Point point);

/// The letter at the mean of a piece's points.
std::optional<std::size_t> letter_of(std::span<const LetterBox> letters, std::span<const Point> points);

/// How the thread leaves a letter for another one across this gap; none where nothing is said.
std::optional<LetterJoin> join_after(const LetterBox& letter, double gap);

/// What the planner needs to know; empty unless some letter is joined to whichever comes near enough.
LetterChain letter_chain(std::span<const LetterBox> letters, std::span<const StitchPiece> pieces);

}  // namespace purnel
