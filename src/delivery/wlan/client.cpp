/*
 * Sends a design to a machine through a transport and finds out what name it got. Sending is a
 * chain: check the extension, ask what the machine is, ask what its pocket holds, compare sizes,
 * post the file, and ask for the pocket again to spot a new name. The pocket query also learns
 * which form style the host accepts and stores it in the client; the upload posts in that style,
 * so the query has to come first. Problems found before the post throw, while a failed query after
 * it costs no more than the name.
 */
#include "delivery/wlan/client.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <set>

#include "base/numbers.h"
#include "base/text/unicode.h"
#include "delivery/wlan/addresses.h"
#include "delivery/wlan/curl_transport.h"

namespace purnel {

namespace {

// Compared exactly, so a caller lowers the case first. The order is also that of the text in
// messages.
constexpr std::array<std::string_view, 5> formats = {"pes", "phc", "phx", "dst", "pen"};
constexpr std::string_view form_path = "/sewing/sewing.cgi";
constexpr std::chrono::seconds upload_time_out{120};
constexpr std::uint16_t http_ok = 200, http_no_content = 204;

Error unexpected_status(std::string_view host, std::uint16_t status) {
  return Error(fmt::format("the machine at {} answered HTTP {}", host, status));
}

void require_wlan_format(std::string_view file_name) {
  // The last point counts: "logo.v2.PES" gives "pes". A name without a point, or with nothing
  // behind it, has an empty extension and is refused.
  std::size_t point = file_name.rfind('.');
  std::string extension = point == file_name.npos ? "" : ascii_lower(file_name.substr(point + 1));
  if (is_wlan_format(extension)) return;
  throw Error(fmt::format("these machines read {}, not {}", wlan_formats_text(),
                          extension.empty() ? "a file without an extension" : "." + extension));
}

void require_room(std::uint64_t size, const MachineInfo& machine, const PocketStatus& pocket) {
  if (!machine.takes_designs) throw TransferError::no_transfer();
  // A machine that names no limit passes here. A file of exactly the limit passes too.
  if (machine.postsize && *machine.postsize < size) throw TransferError::too_big(size, *machine.postsize);
  // An `upload_size` of 0 turns this check off, whatever the free size says.
  if (pocket.upload_size != 0 && pocket.upload_freesize < size) {
    throw TransferError::no_room(size, pocket.upload_freesize);
  }
}

}  // namespace

bool is_wlan_format(std::string_view extension) {
  return std::ranges::find(formats, extension) != formats.end();
}

std::string wlan_formats_text() {
  // The point in the pattern belongs to the first extension; the separator brings the points of
  // the others.
  return fmt::format(".{}", fmt::join(formats, ", ."));
}

TransferError TransferError::no_transfer() {
  return TransferError("This machine doesn't take designs over Wi-Fi (its transfer is off).");
}

TransferError TransferError::too_big(std::uint64_t size, std::uint64_t limit) {
  return TransferError(
      fmt::format("The file is {} and the machine takes at most {}.", human_size(size), human_size(limit)));
}

TransferError TransferError::no_room(std::uint64_t size, std::uint64_t free) {
  return TransferError(
      fmt::format("The file is {} and the machine has {} free: turn it off and on to empty its Wi-Fi pocket.",
                  human_size(size), human_size(free)));
}

MachineInfo WlanClient::machine_info(std::string_view host, std::chrono::seconds time_out) const {
  HttpReply reply = transport_->get(host, "/info", time_out);
  if (reply.status != http_ok) throw unexpected_status(host, reply.status);
  return parse_info_json(reply.body);
}

// This writes `form_styles_` without a lock, so it must not run at the same time as another call
// that reads or writes the map.
PocketStatus WlanClient::pocket_status(std::string_view host) {
  std::array styles = {FormStyle::Urlencoded, FormStyle::TextPlain};
  // The style that worked last time goes first, which saves a request that would fail. The other
  // one stays as a second try.
  if (remembered_form_style(host) == FormStyle::TextPlain) std::ranges::reverse(styles);
  HttpReply reply;
  for (FormStyle style : styles) {
    reply =
        transport_->post(host, form_path, pocket_request_body(style, multipart_boundary()), usual_time_out);
    // Another status leads to the next style, but an exception from the transport ends the query
    // at once.
    if (reply.status != http_ok) continue;
    PocketStatus pocket = parse_pocket_reply(repaired_utf8(reply.body));
    form_styles_[wlan_host_text(host)] = style;
    return pocket;
  }
  // The status is that of the second try.
  throw unexpected_status(host, reply.status);
}

std::optional<FormStyle> WlanClient::remembered_form_style(std::string_view host) const {
  auto known = form_styles_.find(wlan_host_text(host));
  return known == form_styles_.end() ? std::nullopt : std::optional(known->second);
}

std::optional<std::string> WlanClient::send_design(std::string_view host, std::string_view file_name,
                                                   ByteView bytes) {
  // The extension is checked first because that needs no request.
  require_wlan_format(file_name);
  MachineInfo machine = machine_info(host);
  // Taken before the upload, as the names in it are what the later list is compared with.
  PocketStatus pocket = pocket_status(host);
  require_room(bytes.size(), machine, pocket);
  upload(host, {file_name, bytes});
  return name_added_since(pocket, host);
}

void WlanClient::upload(std::string_view host, FormFile file) {
  FormStyle style = remembered_form_style(host).value_or(FormStyle::Urlencoded);
  HttpReply reply = transport_->post(
      host, form_path, multipart_body(style, AppState::Upload, multipart_boundary(), file), upload_time_out);
  if (reply.status == http_ok) {
    // A 200 can still carry a refusal in its body. A 204 has no body to look into and counts as
    // taken.
    require_no_refusal(reply.body);
  } else if (reply.status != http_no_content) {
    throw Error(fmt::format(
        "the machine didn't take the design (HTTP {}). Check its screen before sending again: it may have it "
        "already.",
        reply.status));
  }
}

std::optional<std::string> WlanClient::name_added_since(const PocketStatus& before, std::string_view host) {
  // The set holds views into `before`, which must outlive it.
  const std::set<std::string_view> old_names(before.file_names.begin(), before.file_names.end());
  try {
    PocketStatus now = pocket_status(host);
    for (const std::string& name : now.file_names) {
      if (!old_names.contains(name)) return name;
    }
  } catch (const Error&) {
    // The design has arrived all the same.
  }
  // Also reached when the list shows no name that is new, so an empty result doesn't mean that the
  // upload failed.
  return std::nullopt;
}

WlanClient new_wlan_client() {
  return WlanClient(std::make_shared<CurlTransport>());
}

}  // namespace purnel
