#pragma once

#include <unicode/ubidi.h>
#include <unicode/ucasemap.h>
#include <unicode/uchar.h>
#include <unicode/unorm2.h>
#include <unicode/uscript.h>

#include "base/late_library.h"

// All that Purnel asks of ICU.

namespace purnel {

PURNEL_LOAD_LATE(icuuc, u_charType);
PURNEL_LOAD_LATE(icuuc, u_isUAlphabetic);
PURNEL_LOAD_LATE(icuuc, u_isULowercase);
PURNEL_LOAD_LATE(icuuc, u_isUUppercase);
PURNEL_LOAD_LATE(icuuc, u_isUWhiteSpace);
PURNEL_LOAD_LATE(icuuc, ubidi_close);
PURNEL_LOAD_LATE(icuuc, ubidi_getLevelAt);
PURNEL_LOAD_LATE(icuuc, ubidi_open);
PURNEL_LOAD_LATE(icuuc, ubidi_reorderVisual);
PURNEL_LOAD_LATE(icuuc, ubidi_setPara);
PURNEL_LOAD_LATE(icuuc, ucasemap_close);
PURNEL_LOAD_LATE(icuuc, ucasemap_open);
PURNEL_LOAD_LATE(icuuc, ucasemap_utf8ToLower);
PURNEL_LOAD_LATE(icuuc, ucasemap_utf8ToUpper);
PURNEL_LOAD_LATE(icuuc, unorm2_normalize);
PURNEL_LOAD_LATE(icuuc, unorm2_getNFCInstance);
PURNEL_LOAD_LATE(icuuc, uscript_getScript);
PURNEL_LOAD_LATE(icuuc, uscript_getShortName);

}  // namespace purnel
