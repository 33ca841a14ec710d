#include "platform/child.h"

#include <fcntl.h>
#include <poll.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>

#include <algorithm>
#include <array>
#include <tuple>

#include "base/files/open_file.h"

namespace purnel {

namespace {

struct Pipe {
  OpenFile reading;
  OpenFile writing;
};

/// Closed on exec from the first moment: a child of another thread that inherited an end would keep it open.
Pipe open_pipe() {
  int ends[2];
  if (::pipe2(ends, O_CLOEXEC) != 0) throw_system_error();
  return {OpenFile(ends[0]), OpenFile(ends[1])};
}

std::vector<std::string> environment_with(std::vector<std::string> entries) {
  for (char** own = environ; *own; ++own) {
    std::string_view entry = *own;
    std::string_view name = entry.substr(0, entry.find('=') + 1);
    auto has_name = [&](const std::string& other) { return other.starts_with(name); };
    if (std::ranges::none_of(entries, has_name)) entries.emplace_back(entry);
  }
  return entries;
}

std::vector<char*> null_ended(std::vector<std::string>& texts) {
  std::vector<char*> list;
  for (std::string& text : texts) list.push_back(text.data());
  list.push_back(nullptr);
  return list;
}

/// What a new process does to become the program. It comes back only when that fails. Other threads may have
/// held locks when it was forked, so nothing in here allocates.
void become(char* const words[], char* const environment[], const std::array<int, 3>& streams, pid_t parent) {
  // This is why `posix_spawn` won't do: however we end, no upload goes on without us.
  if (::prctl(PR_SET_PDEATHSIG, SIGKILL) != 0 || ::getppid() != parent) return;
  for (int number : {STDIN_FILENO, STDOUT_FILENO, STDERR_FILENO}) {
    // A pipe that has this number already would still be closed on exec.
    if (::dup2(streams[static_cast<std::size_t>(number)], number) < 0 || ::fcntl(number, F_SETFD, 0) != 0)
      return;
  }
  ::execvpe(words[0], words, environment);
}

/// A started program, which doesn't outlive this.
class Process {
 public:
  Process(const ChildCommand& command, const std::array<int, 3>& streams) {
    std::vector<std::string> words = command.words, environment = environment_with(command.environment);
    std::vector<char*> word_list = null_ended(words), environment_list = null_ended(environment);
    Pipe failure = open_pipe();  // closed without a word when the program starts
    const pid_t parent = ::getpid();
    id_ = ::fork();
    if (id_ < 0) throw ChildNotStarted(system_error_text(errno));
    if (id_ == 0) {
      become(word_list.data(), environment_list.data(), streams, parent);
      const int fault = errno;
      std::ignore = ::write(failure.writing.descriptor(), &fault, sizeof fault);
      ::_exit(127);
    }
    failure.writing.close();
    int fault = 0;
    while (::read(failure.reading.descriptor(), &fault, sizeof fault) < 0 && errno == EINTR) continue;
    if (fault == 0) return;
    reap();
    throw ChildNotStarted(system_error_text(fault));
  }
  Process(const Process&) = delete;
  Process& operator=(const Process&) = delete;
  ~Process() {
    if (is_reaped_) return;
    end();
    reap();
  }

  void end() const { ::kill(id_, SIGKILL); }

  int wait_for_status() {
    std::optional<int> ended = reap();
    if (!ended) throw_system_error();
    return WIFEXITED(*ended) ? WEXITSTATUS(*ended) : 128 + WTERMSIG(*ended);
  }

 private:
  std::optional<int> reap() {
    is_reaped_ = true;
    int ended = 0;
    while (::waitpid(id_, &ended, 0) < 0) {
      if (errno != EINTR) return std::nullopt;
    }
    return ended;
  }

  pid_t id_ = 0;
  bool is_reaped_ = false;
};

/// Writes as much as the pipe takes now, and closes it after the last byte or when nobody reads it any more.
void feed(OpenFile& pipe, ByteView& rest) {
  ssize_t written = ::write(pipe.descriptor(), rest.data(), rest.size());
  if (written < 0 && (errno == EINTR || errno == EAGAIN)) return;
  if (written > 0) rest = rest.subspan(static_cast<std::size_t>(written));
  if (written < 0 || rest.empty()) pipe.close();
}

/// Reads what waits in the pipe, and closes it at its end or at the limit. False when something was dropped.
bool drain(OpenFile& pipe, std::string& text) {
  std::array<char, 65536> buffer;
  ssize_t got = ::read(pipe.descriptor(), buffer.data(), buffer.size());
  if (got < 0 && errno == EINTR) return true;
  if (got < 0) throw_system_error();
  std::size_t size = static_cast<std::size_t>(got), room = ChildResult::most_bytes - text.size();
  text.append(buffer.data(), std::min(size, room));
  if (size == 0 || size > room) pipe.close();
  return size <= room;
}

/// Until all three pipes are closed, or the output is too long.
ChildResult serve_streams(OpenFile& input, ByteView unwritten, OpenFile& output, OpenFile& errors) {
  if (::fcntl(input.descriptor(), F_SETFL, O_NONBLOCK) != 0) throw_system_error();
  if (unwritten.empty()) input.close();
  ChildResult result;
  while ((input.is_open() || output.is_open() || errors.is_open()) && !result.output_is_cut) {
    std::array<pollfd, 3> ready = {{{input.descriptor(), POLLOUT, 0},
                                    {output.descriptor(), POLLIN, 0},
                                    {errors.descriptor(), POLLIN, 0}}};
    if (::poll(ready.data(), ready.size(), -1) < 0 && errno != EINTR) throw_system_error();
    if (ready[0].revents) feed(input, unwritten);
    if (ready[1].revents) result.output_is_cut = !drain(output, result.output);
    if (ready[2].revents) drain(errors, result.errors);
  }
  return result;
}

}  // namespace

ChildResult run_child(const ChildCommand& command) {
  Pipe input = open_pipe(), output = open_pipe(), errors = open_pipe();
  Process process(command,
                  {input.reading.descriptor(), output.writing.descriptor(), errors.writing.descriptor()});
  for (OpenFile* childs_end : {&input.reading, &output.writing, &errors.writing}) childs_end->close();
  ChildResult result =
      serve_streams(input.writing, command.input.value_or(ByteView()), output.reading, errors.reading);
  if (result.output_is_cut) process.end();
  result.status = process.wait_for_status();
  return result;
}

}  // namespace purnel
