#include "commands/steps/messages.h"

namespace purnel {

void print_line(std::FILE* stream, std::string line) {
  line += '\n';
  std::fwrite(line.data(), 1, line.size(), stream);
}

}  // namespace purnel
