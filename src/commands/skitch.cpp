#include "commands/skitch.h"

#include <fmt/format.h>

#include "base/error.h"
#include "base/numbers.h"
#include "base/text/printable.h"
#include "commands/steps/design_checks.h"
#include "commands/steps/design_summary.h"
#include "commands/steps/load_input.h"
#include "commands/steps/messages.h"
#include "delivery/skitch/connect.h"
#include "delivery/skitch/hex_dump.h"
#include "delivery/skitch/settings_log.h"
#include "delivery/skitch/upload.h"
#include "output/pen_stream.h"
#include "platform/bluetooth/system_central.h"

namespace purnel {

void SkitchInfoCommand::declare(CommandSyntax& syntax) {
  syntax.about = "Show machine model, firmware, hoop size and status";
}

void SkitchStatusCommand::declare(CommandSyntax& syntax) {
  syntax.about = "Show status and sewing progress";
}

void SkitchSettingsCommand::declare(CommandSyntax& syntax) {
  syntax.about =
      "Read the machine's settings bytes; with --log, add them to a file and show which bytes changed since "
      "the last line in it";
  syntax.option("label", label, "What you changed in Artspira since the last read");
  syntax.option("log", log, "The file that the settings bytes are added to");
}

void SkitchSendCommand::declare(CommandSyntax& syntax) {
  syntax.about = "Convert an SVG and upload it";
  syntax.positional("input", input, input_help);
  syntax.flag("trace", trace, "Trace the design outline after upload");
  syntax.flag("sew", sew, "Start sewing after upload (and trace)");
}

void Skitch::declare(CommandSyntax& syntax) {
  syntax.about = "Talk to a Brother Skitch (PP1) over Bluetooth";
  syntax.option("name", machine_name, "Only connect to a machine whose Bluetooth name contains this");
  syntax.option("scan", scan, "Seconds to scan for the machine");
  add_commands(syntax, command);
}

namespace {

/// Lets `talk` have the machine, and disconnects whatever comes of it.
template <class Talk>
void with_machine(const Skitch& options, Talk talk) {
  say("scanning for Skitch…");
  auto central = system_central();
  SkitchConnection skitch = connect_skitch(*central, options.machine_name, options.scan);
  try {
    talk(skitch);
  } catch (...) {
    disconnect_skitch(skitch);
    throw;
  }
  disconnect_skitch(skitch);
}

std::string status_text(const MachineStatus& status) {
  return fmt::format("{} (error 0x{:02x})", machine_state_text(status.state), status.error);
}

void run_skitch(const SkitchConnection& skitch, const SkitchInfoCommand&) {
  SkitchInfo info = request_machine_info(skitch);
  MachineStatus status = request_machine_state(skitch);
  list("model:    {}", printable(info.model));
  list("serial:   {}", printable(info.serial));
  list("firmware: {}", info.firmware);
  list("area:     {} × {} mm", plain_number_text(info.area_width / 10.0),
       plain_number_text(info.area_height / 10.0));
  list("status:   {}", status_text(status));
}

void run_skitch(const SkitchConnection& skitch, const SkitchStatusCommand&) {
  MachineStatus status = request_machine_state(skitch);
  SewingProgress progress = request_sewing_progress(skitch);
  list("status: {}, stitch {}, {}s", status_text(status), progress.stitch, progress.seconds);
}

void run_skitch(const SkitchConnection& skitch, const SkitchSettingsCommand& command) {
  Bytes settings = request_machine_settings(skitch);
  std::optional<Bytes> previous = command.log ? last_logged_settings(*command.log) : std::nullopt;
  std::vector<std::size_t> changed;
  if (previous) changed = byte_diff(*previous, settings);
  list("{}", hex_dump(settings, changed));
  if (!changed.empty()) list("changed: bytes [{}]", fmt::join(changed, ", "));
  if (command.log) log_settings(*command.log, command.label, settings);
}

/// A percentage that overwrites itself. Its line is ended before anything else is said, an error too.
class ProgressLine {
 public:
  ~ProgressLine() {
    if (is_begun_) say("");
  }
  void show(int percent) {
    std::fprintf(stderr, "\r  %3d%%", percent);
    is_begun_ = true;
  }

 private:
  bool is_begun_ = false;
};

void upload(const SkitchConnection& skitch, const PenStream& stream) {
  say("uploading {} bytes…", stream.bytes.size());
  ProgressLine progress;
  upload_pattern(skitch, stream, [&](int percent) { progress.show(percent); });
}

void run_skitch(const SkitchConnection& skitch, const SkitchSendCommand& command,
                const StitchedDesign& design) {
  print_stitch_summary(design);
  check_design_fits(design.extent().value(), request_machine_info(skitch));
  upload(skitch, write_pen(design));
  say("uploaded");
  if (command.trace) {
    trace_outline(skitch);
    say("tracing outline");
  }
  if (command.sew) {
    start_sewing(skitch);
    say("sewing started");
  }
}

void skitch_command(const Skitch& options, const auto& question) {
  with_machine(options, [&](const SkitchConnection& skitch) { run_skitch(skitch, question); });
}

void skitch_command(const Skitch& options, const SkitchSendCommand& send) {
  StitchedDesign design = plan_for_sending(load_input(send.input));
  with_machine(options, [&](const SkitchConnection& skitch) { run_skitch(skitch, send, design); });
}

}  // namespace

int Skitch::run() const {
  std::visit([&](const auto& chosen) { skitch_command(*this, chosen); }, command);
  return 0;
}

}  // namespace purnel
