#pragma once

// How a design gets into a Brother or Baby Lock machine with Wireless LAN. It answers three requests over
// HTTPS:
//
//     GET  /info                              what it is        (machine_info.h)
//     POST /sewing/sewing.cgi                 what it holds     (forms.h, pocket.h)
//     POST /sewing/sewing.cgi, with a file    takes the design

#include <chrono>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "base/bytes.h"
#include "base/error.h"
#include "delivery/wlan/forms.h"
#include "delivery/wlan/machine_info.h"
#include "delivery/wlan/pocket.h"
#include "delivery/wlan/transport.h"

namespace purnel {

/// Whether these machines read files with this extension, given in small letters.
bool is_wlan_format(std::string_view extension);

/// ".pes, .phc, …"
std::string wlan_formats_text();

/// Why a design wasn't even sent.
class TransferError : public Error {
 public:
  static TransferError no_transfer();
  static TransferError too_big(std::uint64_t size, std::uint64_t limit);
  static TransferError no_room(std::uint64_t size, std::uint64_t free);

 private:
  using Error::Error;
};

/// One command's talk with machines. Its `const` members may be called from many threads at once.
class WlanClient {
 public:
  static constexpr std::chrono::seconds usual_time_out{30};

  explicit WlanClient(std::shared_ptr<WlanTransport> transport) : transport_(std::move(transport)) {}

  WlanTransport& transport() const { return *transport_; }

  MachineInfo machine_info(std::string_view host, std::chrono::seconds time_out = usual_time_out) const;

  /// Tries both styles of form, and remembers the one that the machine takes.
  PocketStatus pocket_status(std::string_view host);
  std::optional<FormStyle> remembered_form_style(std::string_view host) const;

  /// Puts a design into the pocket, and tells the name that the machine gave it where that shows. An upload
  /// is never tried twice: the machine may have the design in spite of a failure.
  std::optional<std::string> send_design(std::string_view host, std::string_view file_name, ByteView bytes);

 private:
  void upload(std::string_view host, FormFile file);
  std::optional<std::string> name_added_since(const PocketStatus& before, std::string_view host);

  std::shared_ptr<WlanTransport> transport_;
  std::map<std::string, FormStyle> form_styles_;  // by `wlan_host_text`
};

/// A client on the real network.
WlanClient new_wlan_client();

}  // namespace purnel
