/*
 * Names the C functions of ICU that the text code calls, each with the library that holds it. The
 * open and close functions come in pairs because callers hand the closing one to a `unique_ptr` as
 * its deleter.
 */
#pragma once

#include <unicode/ubidi.h>
#include <unicode/ucasemap.h>
#include <unicode/uchar.h>
#include <unicode/ucnv.h>
#include <unicode/unorm2.h>
#include <unicode/uscript.h>
#include <unicode/ustring.h>
#include <unicode/utrans.h>

#include "base/late_library.h"

// All that Purnel asks of ICU.

namespace purnel {

// Needed although no caller spells it out: the macro `U_GET_GC_MASK` calls it.
PURNEL_LOAD_LATE(icuuc, u_charType);
PURNEL_LOAD_LATE(icuuc, u_isUAlphabetic);
PURNEL_LOAD_LATE(icuuc, u_isULowercase);
PURNEL_LOAD_LATE(icuuc, u_isUUppercase);
PURNEL_LOAD_LATE(icuuc, u_isUWhiteSpace);
PURNEL_LOAD_LATE(icuuc, u_strFromUTF8);
PURNEL_LOAD_LATE(icuuc, u_strToUTF8);
PURNEL_LOAD_LATE(icuuc, ubidi_close);
PURNEL_LOAD_LATE(icuuc, ubidi_getLevelAt);
PURNEL_LOAD_LATE(icuuc, ubidi_open);
PURNEL_LOAD_LATE(icuuc, ubidi_reorderVisual);
PURNEL_LOAD_LATE(icuuc, ubidi_setPara);
PURNEL_LOAD_LATE(icuuc, ucasemap_close);
PURNEL_LOAD_LATE(icuuc, ucasemap_open);
PURNEL_LOAD_LATE(icuuc, ucasemap_utf8ToLower);
PURNEL_LOAD_LATE(icuuc, ucasemap_utf8ToUpper);
PURNEL_LOAD_LATE(icuuc, ucnv_convert);
PURNEL_LOAD_LATE(icuuc, unorm2_normalize);
PURNEL_LOAD_LATE(icuuc, unorm2_getNFCInstance);
PURNEL_LOAD_LATE(icuuc, uscript_getScript);
PURNEL_LOAD_LATE(icuuc, uscript_getShortName);
// Transliteration, which `plain_letters` uses, is in ICU's i18n library and not in the common one.
PURNEL_LOAD_LATE(icui18n, utrans_close);
PURNEL_LOAD_LATE(icui18n, utrans_openU);
PURNEL_LOAD_LATE(icui18n, utrans_transUChars);

}  // namespace purnel
