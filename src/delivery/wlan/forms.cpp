/*
 * Builds the bodies that are posted to a machine. Both kinds of request carry the same string of
 * parameters, whose version depends on the form style and the state together. A pocket query in
 * urlencoded style is that bare string; otherwise the string becomes the first part of a multipart
 * body, and a file, if there is one, the second. The boundary comes from the caller and must not
 * occur in the content.
 */
#include "delivery/wlan/forms.h"

#include <fmt/core.h>

#include <random>

#include "base/text/ascii.h"
#include "base/text/unicode.h"

namespace purnel {

namespace {

constexpr std::string_view urlencoded_type = "application/x-www-form-urlencoded";

std::string_view app_version(FormStyle style, AppState state) {
  if (style == FormStyle::TextPlain) return "120";
  return state == AppState::PocketQuery ? "1.2.0" : "100";
}

// A urlencoded pocket query gives "req_sessionid=0&req_appid=23&req_appver=1.2.0&req_appstate=2".
// The cast makes the state print as its number.
std::string request_parameters(FormStyle style, AppState state) {
  return fmt::format("req_sessionid=0&req_appid=23&req_appver={}&req_appstate={}", app_version(style, state),
                     static_cast<int>(state));
}

// Replaces character by character, not byte by byte: "Größe 2.pes" gives "Gr__e_2.pes". Quotes and
// line breaks become underscores too, so a name can't break out of its header line.
std::string clean_file_name(std::string_view name) {
  std::string clean;
  while (!name.empty()) {
    char32_t c = take_character(name);
    clean += is_ascii_letter_or_digit(c) || c == '-' || c == '.' ? static_cast<char>(c) : '_';
  }
  // An empty name, or one of nothing but underscores and points, would say nothing, so a fixed one
  // takes its place.
  return clean.find_first_not_of("_.") == clean.npos ? "design.pes" : clean;
}

}  // namespace

std::string multipart_boundary() {
  // The largest number of 48 bits, which fills exactly the 12 hexadecimal digits printed below.
  constexpr std::uint64_t largest = 0xffff'ffff'ffff;
  std::random_device source;
  return std::string(27, '-') +
         fmt::format("{:012x}", std::uniform_int_distribution<std::uint64_t>(0, largest)(source));
}

FormBody multipart_body(FormStyle style, AppState state, std::string_view boundary,
                        std::optional<FormFile> file) {
  // An estimate that spares reallocations, not a limit.
  constexpr std::size_t room_for_lines = 512;
  FormBody body{fmt::format("multipart/form-data;boundary={}", boundary), {}};
  body.bytes.reserve(room_for_lines + (file ? file->bytes.size() : 0));
  auto add_part = [&](std::string_view name, std::string_view file_name, std::string_view type,
                      std::string_view content) {
    body.bytes += fmt::format(
        "--{}\r\n"
        "Content-Disposition:form-data;name=\"{}\";filename=\"{}\"\r\n"
        "Content-Type:{}\r\n"
        "\r\n",
        boundary, name, file_name, type);
    // The line break after the content belongs to the next boundary line, so the file itself
    // doesn't grow by it.
    body.bytes.append(content).append("\r\n");
  };
  add_part("req_parameter", "req_parameter", style == FormStyle::Urlencoded ? urlencoded_type : "text/plain",
           request_parameters(style, state));
  if (file) add_part("myfile", clean_file_name(file->name), "application/octet-stream", as_text(file->bytes));
  body.bytes += fmt::format("--{}--\r\n", boundary);
  return body;
}

FormBody pocket_request_body(FormStyle style, std::string_view boundary) {
  if (style == FormStyle::TextPlain)
    return multipart_body(style, AppState::PocketQuery, boundary, std::nullopt);
  // The urlencoded query has no parts, and the boundary goes unused.
  return {std::string(urlencoded_type), request_parameters(style, AppState::PocketQuery)};
}

}  // namespace purnel
