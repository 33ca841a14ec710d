// The README and docs/ keep their word: what they show is tried as their reader would, from top to bottom.

#include <gtest/gtest.h>

#include <regex>
#include <set>

#include "base/files/files.h"
#include "base/text/unicode.h"
#include "commands/command_line.h"
#include "commands/environment.h"
#include "commands/stand_in_bluez.h"
#include "commands/wlan_machine.h"
#include "support/hex.h"
#include "support/recordings.h"

namespace purnel {
namespace {

namespace fs = std::filesystem;

const fs::path source = PURNEL_SOURCE_DIR;

std::vector<fs::path> documents() {
  std::vector<fs::path> found{source / "README.md"};
  for (const fs::path& path : fs::directory_iterator(source / "docs")) {
    if (path.extension() == ".md") found.push_back(path);
  }
  return found;
}

std::string text_of(const fs::path& path) {
  return std::string(as_text(read_file(path)));
}

/// What stands between the fences of one language.
std::vector<std::string> blocks(const fs::path& document, const std::string& language) {
  const std::string text = text_of(document), fence = "```" + language + "\n";
  std::vector<std::string> found;
  for (std::size_t at = text.find(fence); at != std::string::npos; at = text.find(fence, at)) {
    at += fence.size();
    found.push_back(text.substr(at, text.find("```", at) - at));
  }
  return found;
}

std::vector<std::string> command_lines(const fs::path& document) {
  std::vector<std::string> lines;
  for (const std::string& block : blocks(document, "sh")) {
    for (std::string_view line : split(trim(block), '\n'))
      lines.emplace_back(trim(line.substr(0, line.find(" #"))));
  }
  return lines;
}

/// A folder with the examples, and stand-ins for a stick and two machines.
class Workroom {
 public:
  Workroom() {
    const fs::path& folder = program_.folder();
    fs::copy(source / "examples", folder / "examples");
    fs::create_directory(folder / "stick");
    program_.write("btsnoop_hci.log",
                   as_text(btsnoop_file({{0, true, att_packet(from_hex("12 0E00 0C02"))}})));
    StandInPrograms programs(program_);
    programs.add(
        "lsblk",
        R"(echo '{"blockdevices": [{"name": "sdx", "path": "/dev/sdx", "rm": true, "mountpoint": ")" +
            (folder / "stick").string() + "\"}]}'");
    programs.add("udisksctl", "true");
  }

  void try_out(std::string line) {
    SCOPED_TRACE(line);
    if (line.find("wlan") != std::string::npos && !line.starts_with("purnel help ")) {
      std::size_t at = line.find(shown_address);
      // It would search the real network. WlanCommand.SearchesItsOwnNetwork runs it where that is safe.
      if (at == std::string::npos) return expect_understood(line);
      line.replace(at, shown_address.size(), machine_.host());
    }
    ProgramRun run = program_.run_line(line);
    EXPECT_EQ(run.status, 0) << run.errors;
    expect_sound(run.errors);
  }

  static void expect_sound(const std::string& said) {
    for (const char* complaint : {"error: ", "warning: ", "no stitches", "isn't installed"})
      EXPECT_EQ(said.find(complaint), std::string::npos) << said;
  }

 private:
  static constexpr std::string_view shown_address = "192.168.1.40";

  static void expect_understood(const std::string& line) {
    std::vector<std::string_view> words = split_white_space(line);
    EXPECT_NO_THROW(read_command({words.begin(), words.end()}));
  }

  Program program_;
  EnvironmentVariable certificates_{"CURL_CA_BUNDLE", program_.folder() / "trusted.pem"};
  WlanMachine machine_{"127.0.0.1", 0, program_.folder() / "trusted.pem"};
  PrivateBus bus_{program_.folder()};
  BluetoothWorld world_;
  StandInBluez bluez_{world_};
};

TEST(Documents, ShowEveryCommandAndOnlyLinesThatRun) {
  const std::string ci = text_of(source / ".ci/run");
  std::set<std::string> commands;
  for (const fs::path& document : documents()) {
    Workroom workroom;
    for (std::string line : command_lines(document)) {
      if (line.starts_with("purnel ")) commands.emplace(split(line, ' ')[1]);
      if (line.find("purnel ") != std::string::npos) {
        workroom.try_out(line);
      } else {
        if (line.starts_with("sudo ")) line.erase(0, 5);
        EXPECT_NE(ci.find('\n' + line), std::string::npos) << "nothing runs " << line;
      }
    }
  }
  for (const char* command :
       {"convert", "photo", "check", "info", "fabrics", "machines", "capture", "wlan", "usb", "skitch"})
    EXPECT_TRUE(commands.contains(command)) << command;
}

TEST(Documents, ShowDrawingsThatSewWell) {
  Program program;
  for (const fs::path& document : documents()) {
    for (const std::string& shapes : blocks(document, "svg")) {
      SCOPED_TRACE(shapes);
      program.write("a.svg", "<svg width='100mm' height='100mm' viewBox='0 0 100 100'>" + shapes + "</svg>");
      ProgramRun run = program.run({"check", "a.svg"});
      EXPECT_EQ(run.status, 0);
      Workroom::expect_sound(run.errors);
    }
  }
}

TEST(Documents, PointOnlyToFilesThatExist) {
  const std::regex link(R"re((?:\]\(|src=")([^)"#]+))re");
  for (const fs::path& document : documents()) {
    const std::string text = text_of(document);
    for (std::sregex_iterator found(text.begin(), text.end(), link), end; found != end; ++found)
      EXPECT_TRUE(fs::exists(document.parent_path() / found->str(1))) << document << ": " << found->str(1);
  }
}

}  // namespace
}  // namespace purnel
