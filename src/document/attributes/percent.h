#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace purnel {

// Free text inside settings, where blanks and separators have a meaning: "%2C" stands for a comma.

/// Every byte that is no ASCII letter, digit or one of `plain` as "%" and two capital digits.
std::string percent_encoded(std::string_view text, std::string_view plain);

/// The pieces between commas, decoded. One that is empty, damaged or no UTF-8 is passed over.
std::vector<std::string> percent_decoded_pieces(std::string_view text);

/// Leaves nothing at which an id is taken apart.
std::string percent_encode_id_text(std::string_view text);

/// Never fails: a damaged escape stays as it is, and what is no UTF-8 becomes U+FFFD. Characters that XML
/// can't hold are dropped.
std::string percent_decode_id_text(std::string_view text);

}  // namespace purnel
