#pragma once

// What is posted to a machine: the field "req_parameter", which says who asks and what for, and for an upload
// the file as "myfile". Every byte counts, down to the blanks that are missing behind ":" and ";".

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "base/bytes.h"
#include "delivery/wlan/transport.h"

namespace purnel {

/// How "req_parameter" travels. A machine takes one of the two, and only trying tells which.
enum class FormStyle : std::uint8_t { Urlencoded, TextPlain };

/// What is asked for, by the machine's numbers.
enum class AppState : std::uint8_t { PocketQuery = 2, Upload = 3 };

struct FormFile {
  std::string_view name;
  ByteView bytes;
};

/// Another one at every call.
std::string multipart_boundary();

FormBody multipart_body(FormStyle style, AppState state, std::string_view boundary,
                        std::optional<FormFile> file);
FormBody pocket_request_body(FormStyle style, std::string_view boundary);

}  // namespace purnel
