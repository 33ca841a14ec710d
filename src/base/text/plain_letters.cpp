/*
 * Rewrites text in ASCII letters where it can, by running ICU's transliterator over a UTF-16 copy
 * and converting the result back to UTF-8.
 */
#include "base/text/plain_letters.h"

#include <memory>

#include "base/text/icu.h"
#include "base/text/unicode.h"

namespace purnel {

std::string plain_letters(std::string_view text) {
  if (is_ascii(text)) return std::string(text);
  constexpr std::u16string_view rules = u"Any-Latin; Latin-ASCII";
  // All the ICU calls share this status and do nothing once it holds a failure, so the single
  // check at the end covers them all and falls back to the original text.
  UErrorCode status = U_ZERO_ERROR;
  std::unique_ptr<UTransliterator, decltype(utrans_close)> letters(
      utrans_openU(rules.data(), static_cast<int32_t>(rules.size()), UTRANS_FORWARD, nullptr, 0, nullptr,
                   &status),
      utrans_close);
  std::u16string units(16 * text.size(), u'\0');  // room for characters that are whole words
  auto room = static_cast<int32_t>(units.size());
  int32_t size = 0;
  u_strFromUTF8(units.data(), room, &size, text.data(), static_cast<int32_t>(text.size()), &status);
  // `end` bounds the part to change, while `size` is the whole length, which the call updates as
  // the text grows.
  int32_t end = size;
  utrans_transUChars(letters.get(), units.data(), &size, room, 0, &end, &status);
  std::string plain(3 * units.size(), '\0');
  u_strToUTF8(plain.data(), static_cast<int32_t>(plain.size()), &size, units.data(), size, &status);
  return U_SUCCESS(status) ? plain.substr(0, static_cast<std::size_t>(size)) : std::string(text);
}

}  // namespace purnel
