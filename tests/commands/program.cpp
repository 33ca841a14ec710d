#include "commands/program.h"

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <system_error>

#include "base/files/files.h"
#include "platform/child.h"

namespace purnel {

ProgramRun Program::run(const std::vector<std::string>& arguments) const {
  // Files, not pipes: a run that writes much to both never waits for a reader. They lie beside the
  // folder, so that a test can count what a run left in it.
  std::filesystem::path output = folder().string() + ".out", errors = folder().string() + ".err";
  std::vector<std::string> words{"purnel"};
  words.insert(words.end(), arguments.begin(), arguments.end());
  std::vector<char*> argv;
  for (std::string& word : words) argv.push_back(word.data());
  argv.push_back(nullptr);

  posix_spawn_file_actions_t actions;
  posix_spawn_file_actions_init(&actions);
  posix_spawn_file_actions_addchdir_np(&actions, folder().c_str());
  posix_spawn_file_actions_addopen(&actions, 0, "/dev/null", O_RDONLY, 0);
  posix_spawn_file_actions_addopen(&actions, 1, output.c_str(), O_WRONLY | O_CREAT | O_TRUNC, 0600);
  posix_spawn_file_actions_addopen(&actions, 2, errors.c_str(), O_WRONLY | O_CREAT | O_TRUNC, 0600);
  pid_t child = 0;
  int fault = ::posix_spawn(&child, PURNEL_PROGRAM, &actions, nullptr, argv.data(), environ);
  posix_spawn_file_actions_destroy(&actions);
  if (fault) throw std::system_error(fault, std::generic_category(), PURNEL_PROGRAM);

  int ended = 0;
  while (::waitpid(child, &ended, 0) < 0 && errno == EINTR) {
  }
  ProgramRun result;
  result.status = WIFEXITED(ended) ? WEXITSTATUS(ended) : 128 + WTERMSIG(ended);
  result.output = as_text(read_file(output));
  result.errors = as_text(read_file(errors));
  std::filesystem::remove(output);
  std::filesystem::remove(errors);
  return result;
}

ProgramRun Program::run_line(const std::string& line) const {
  const std::filesystem::path program = PURNEL_PROGRAM;
  ChildResult ended = run_child(
      {{"sh", "-c", "cd \"$0\" && PATH=\"$0:$1:$PATH\" && " + line, folder(), program.parent_path()}});
  return {ended.status, ended.output, ended.errors};
}

void Program::write(const std::string& name, std::string_view text) const {
  write_file(folder() / name, text);
}

std::string Program::read(const std::string& name) const {
  return std::string(as_text(read_file(folder() / name)));
}

}  // namespace purnel
