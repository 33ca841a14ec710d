/*
 * Swaps the handlers of the signals that end a process for one that just notes the signal, and
 * later sends the last one noted again.
 */
#include "base/files/held_signals.h"

#include <atomic>

namespace purnel {

namespace {

std::atomic<int> waiting_signal = 0;

struct sigaction set_handler(int signal, void (*handler)(int)) {
  struct sigaction action {};
  struct sigaction before {};
  action.sa_handler = handler;
  action.sa_flags = SA_RESTART;
  ::sigaction(signal, &action, &before);
  return before;
}

}  // namespace

HeldSignals::HeldSignals() {
  for (std::size_t i = 0; i < signals.size(); ++i) {
    before_[i] = set_handler(signals[i], [](int signal) { waiting_signal = signal; });
  }
}

HeldSignals::~HeldSignals() {
  for (std::size_t i = 0; i < signals.size(); ++i) ::sigaction(signals[i], &before_[i], nullptr);
  // Comes after the old handlers are back: before that, the signal would only be noted again.
  if (int signal = waiting_signal.exchange(0)) ::raise(signal);
}

void survive_failed_writes() {
  // Handlers that do nothing, since a started program would inherit SIG_IGN but not these.
  for (int signal : {SIGPIPE, SIGXFSZ}) set_handler(signal, [](int) {});
}

}  // namespace purnel
