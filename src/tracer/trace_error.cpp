/*
 * Makes the errors that a trace can end with, pairing a kind that code can test with a sentence
 * for the user. `option_colour` reads a colour option and throws one of them when the text can't
 * be parsed.
 */
#include "tracer/trace_error.h"

#include <optional>

#include "base/numbers.h"
#include "base/text/unicode.h"

namespace purnel {

// `matched_share` is a fraction: 0.5 is shown as 50%.
TraceError TraceError::not_flat_logo(double matched_share) {
  return {Kind::NotFlatLogo, "this isn't a flat-colour logo (" +
                                 std::to_string(to_count<int>(matched_share * 100)) +
                                 "% of its solid areas match a few flat colours), so Flat Logo mode would "
                                 "turn its gradients into patches: use Color mode instead"};
}

// Has the same kind as `not_flat_logo`, so only the message tells them apart.
TraceError TraceError::glitter() {
  return {Kind::NotFlatLogo,
          "this isn't a flat-colour logo (its colours are mixed like glitter): use Color mode instead"};
}

TraceError TraceError::bad_colour(std::string_view text) {
  return {Kind::BadColour, "\"" + std::string(text) + "\" is not a colour: write it as #rrggbb"};
}

// Names the limit, not the count reached.
TraceError TraceError::too_many_anchors(std::size_t limit) {
  return {Kind::TooManyAnchors, "this trace would make more than " + std::to_string(limit) +
                                    " anchor points: ask for larger specks, fewer colours or less detail"};
}

TraceError TraceError::cancelled() {
  return {Kind::Cancelled, "the trace was cancelled"};
}

Rgb option_colour(std::string_view text) {
  std::optional<Rgb> colour = parse_hex_color(trim(text));
  // Blanks around the colour are ignored, but the message quotes the text as it was given.
  if (!colour) throw TraceError::bad_colour(text);
  return *colour;
}

}  // namespace purnel
