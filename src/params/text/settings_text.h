#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "params/params.h"

namespace purnel {

// The settings grammar: short tokens such as "satin", "a=45" or "ul=center+edge" in the ids of a drawing's
// groups and elements and in the `--set` option. Reading never fails: an unknown token does nothing, a
// known key with a bad value clears its field, and a later token wins over an earlier one.

/// The settings in a text. In stroke mode the tokens that begin "stroke." win over the plain ones;
/// without it they do nothing.
Params parse_params(std::string_view text, bool stroke_mode = false);

/// The tokens that read back as these settings (numbers to three decimals), in one fixed order.
std::vector<std::string> params_text(const Params& params);

/// An id as it was meant. Drawing programs write a character that an id can't hold as "_xHH_" or "_x00HH_":
/// "a_x3D_45" gives "a=45", and "l_x3D_2_x2C_5" gives "l=2.5".
std::string decode_name_escapes(std::string_view text);

/// Half of the world writes "l=2,5". Only between two digits of a value is a comma a decimal point.
std::string with_decimal_points(std::string text);

std::optional<StitchKind> parse_kind_word(std::string_view word);
std::string_view kind_word(StitchKind kind);

/// How far apart letters may stand and still be joined, and by what: "j3.5" or "r2", in mm.
std::optional<std::pair<LetterJoin, double>> parse_join_threshold(std::string_view text);

}  // namespace purnel
