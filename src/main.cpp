#include <cerrno>
#include <cstdio>
#include <exception>
#include <new>
#include <string>
#include <string_view>
#include <vector>

#include "base/budget.h"
#include "base/error.h"
#include "base/files/files.h"
#include "base/files/held_signals.h"
#include "base/huge_pages.h"
#include "base/late_library.h"
#include "base/memory.h"
#include "commands/arguments/parser.h"
#include "commands/command_line.h"

using namespace purnel;

namespace {

constexpr std::string_view too_much_work =
    "this design takes too many stitches or too much work: make it smaller or simpler, or sew it in parts";

/// What was printed may still wait in a buffer; a disk that is full shows only here.
void finish_output() {
  if (std::fflush(stdout) != 0 || std::ferror(stdout)) {
    if (errno == EPIPE) return;  // whoever read the list has seen enough
    throw Error("writing to standard output", Error(system_error_text(errno)));
  }
}

int answer_or_run(const std::vector<std::string>& arguments) {
  try {
    Command command = read_command(arguments);
    Budget budget(Budget::least_steps, too_much_work);
    return std::visit([](const auto& chosen) { return chosen.run(); }, command);
  } catch (const CommandLineAnswer& answer) {
    std::fputs(answer.text.c_str(), answer.is_fault ? stderr : stdout);
    return answer.is_fault ? 2 : 0;
  }
}

int fail(const Error& error) {
  std::fflush(stdout);
  std::fputs((error_report(error) + "\n").c_str(), stderr);
  return 1;
}

}  // namespace

int main(int argc, char** argv) {
  survive_failed_writes();
  keep_free_memory();
  prefer_huge_pages();
  try {
    int status = answer_or_run({argv, argv + argc});
    finish_output();
    return status;
  } catch (const Error& error) {
    return fail(error);
  } catch (const std::bad_alloc&) {
    return fail(Error("there isn't enough memory for this"));
  } catch (const MissingLibrary& missing) {
    return fail(Error("this needs a library that isn't installed or can't be loaded", Error(missing.what())));
  } catch (const std::exception& fault) {
    return fail(Error(std::string("a fault in Purnel itself: ") + fault.what()));
  }
}
