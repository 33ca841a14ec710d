#pragma once

#include "document/document.h"
#include "output/worksheet.h"

namespace purnel {

/// What a design's worksheet takes from its document.
WorksheetInput worksheet_input(const Document& document, HoopSize hoop);

}  // namespace purnel
