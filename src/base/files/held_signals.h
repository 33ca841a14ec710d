#pragma once

#include <signal.h>

#include <array>

namespace purnel {

/// While it lives, Ctrl-C and other requests to end the process wait, whichever thread they reach; then they
/// take effect. For the moments in which ending would leave a mess. One at a time.
class HeldSignals {
 public:
  HeldSignals();
  ~HeldSignals();
  HeldSignals(const HeldSignals&) = delete;
  HeldSignals& operator=(const HeldSignals&) = delete;

 private:
  static constexpr std::array signals = {SIGHUP, SIGINT, SIGQUIT, SIGTERM};
  std::array<struct sigaction, signals.size()> before_;
};

/// From now on a pipe that nobody reads, or a limit on the size of files, makes a write fail instead of
/// ending the process. Programs that it starts are not affected.
void survive_failed_writes();

}  // namespace purnel
