/*
 * Replaces the pattern on a machine over an open connection, and starts the outline trace or the
 * sewing. An upload runs in a fixed order: delete, announce the new data, send the chunks, pause,
 * send the extents, send the identifier. The announcement and the identifier are answered with a
 * status, and any status but 0 throws and leaves the later steps undone. The upload doesn't check
 * the design's size against the machine, so a caller has to do that beforehand.
 */
#include "delivery/skitch/upload.h"

#include <fmt/core.h>

#include <cmath>

#include "base/numbers.h"
#include "checks/hoop_fit.h"
#include "delivery/skitch/payloads.h"
#include "geom/box.h"

namespace purnel {

namespace {

/// The machine needs this long after the last chunk.
constexpr std::chrono::milliseconds settling_pause(500);

/// A request whose reply begins with a status, 0 for yes.
void ask_to_accept(const SkitchConnection& skitch, SkitchCode code, ByteView payload, std::string_view what) {
  // The status is the byte right behind the reply's code.
  std::uint8_t status = skitch_request(skitch, code, payload).at(skitch_code_size);
  if (status != 0) throw Error(fmt::format("machine rejected {} (status 0x{:02x})", what, status));
}

/// A tie goes to the even number.
int percentage(std::size_t done, std::size_t total) {
  // 1 of 8 is 12.5 and gives 12, while 3 of 8 is 37.5 and gives 38. `total` must not be 0, which
  // holds because the one caller is a loop over the chunks.
  return to_count<int>(std::nearbyint(static_cast<float>(done) / static_cast<float>(total) * 100));
}

}  // namespace

void check_design_fits(const Box& extent, const SkitchInfo& machine) {
  Point size = box_size(extent);
  // Both sizes are in tenths of a millimetre, hence the divisions by 10 in the message.
  Point area{static_cast<double>(machine.area_width), static_cast<double>(machine.area_height)};
  if (!fits_area(size, area)) {
    throw Error(fmt::format("design is {:.1f} × {:.1f} mm but the machine's area is {:.1f} × {:.1f} mm",
                            size.x / 10, size.y / 10, area.x / 10, area.y / 10));
  }
}

void upload_pattern(const SkitchConnection& skitch, const PenStream& stream,
                    const std::function<void(int percent)>& on_progress) {
  skitch_send_only(skitch, SkitchCode::EmbSewingDataDelete);
  ask_to_accept(skitch, SkitchCode::SendDataInfo, data_info(stream.bytes), "the pattern size/checksum");
  std::vector<DataChunk> chunks = split_chunks(stream.bytes);
  for (std::size_t i = 0; i < chunks.size(); ++i) {
    skitch_write_only(skitch, SkitchCode::SendData, chunks[i]);
    on_progress(percentage(i + 1, chunks.size()));
  }
  skitch.central.sleep(settling_pause);
  skitch_send_only(skitch, SkitchCode::LayoutSend, design_extents(stream.extents));
  ask_to_accept(skitch, SkitchCode::EmbUuidSend, new_pattern_uuid(), "the pattern");
}

void trace_outline(const SkitchConnection& skitch) {
  skitch_send_only(skitch, SkitchCode::MachineSettingInfo);
  skitch_send_only(skitch, SkitchCode::MaskTrace, Bytes{0});
}

void start_sewing(const SkitchConnection& skitch) {
  skitch_send_only(skitch, SkitchCode::StartSewing);
}

}  // namespace purnel
