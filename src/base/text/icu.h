#pragma once

#include <unicode/ubidi.h>
#include <unicode/ucasemap.h>
#include <unicode/uchar.h>
#include <unicode/unorm2.h>
#include <unicode/uscript.h>

#include "base/late_library.h"

// All that Purnel asks of ICU.

namespace purnel {

inline constexpr const char* icu_library = "libicuuc.so." U_ICU_VERSION_SHORT;

PURNEL_LOAD_LATE(icu_library, u_charType);
PURNEL_LOAD_LATE(icu_library, u_isUAlphabetic);
PURNEL_LOAD_LATE(icu_library, u_isULowercase);
PURNEL_LOAD_LATE(icu_library, u_isUUppercase);
PURNEL_LOAD_LATE(icu_library, u_isUWhiteSpace);
PURNEL_LOAD_LATE(icu_library, ubidi_close);
PURNEL_LOAD_LATE(icu_library, ubidi_getLevelAt);
PURNEL_LOAD_LATE(icu_library, ubidi_open);
PURNEL_LOAD_LATE(icu_library, ubidi_reorderVisual);
PURNEL_LOAD_LATE(icu_library, ubidi_setPara);
PURNEL_LOAD_LATE(icu_library, ucasemap_close);
PURNEL_LOAD_LATE(icu_library, ucasemap_open);
PURNEL_LOAD_LATE(icu_library, ucasemap_utf8ToLower);
PURNEL_LOAD_LATE(icu_library, ucasemap_utf8ToUpper);
PURNEL_LOAD_LATE(icu_library, unorm2_normalize);
PURNEL_LOAD_LATE(icu_library, unorm2_getNFCInstance);
PURNEL_LOAD_LATE(icu_library, uscript_getScript);
PURNEL_LOAD_LATE(icu_library, uscript_getShortName);

}  // namespace purnel
