#pragma once

#include <string>

#include "base/bytes.h"

namespace purnel {

/// The text of an XML file as UTF-8. A file that is neither that nor UTF-16 has the encoding that it names,
/// and without one it is taken for Windows-1252. Blank lines before the text and zeros behind it are left
/// out: XML has no place for them, and some programs write them.
std::string file_text(ByteView file);

}  // namespace purnel
