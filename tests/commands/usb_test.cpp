#include <gtest/gtest.h>
#include <sys/resource.h>

#include "commands/environment.h"

namespace purnel {
namespace {

/// One stick is plugged in. The real programs are out of reach, so no real drive is ever touched.
class UsbCommand : public ::testing::Test {
 protected:
  UsbCommand() {
    std::filesystem::create_directory(stick);
    plug_in(R"({"name": "sdb", "tran": "usb", "children": [
                 {"name": "sdb1", "path": "/dev/sdb1", "label": "EMB", "mountpoint": ")" +
            stick + "\"}]}");
    draw("");
    program.write("logo.PES", std::string("#PES\0\r\n\xff", 8) + std::string(5000, 'x'));
  }

  void plug_in(const std::string& disks) {
    program.write("disks.json", "{\"blockdevices\": [" + disks + "]}");
    programs.add("lsblk",
                 "[ \"$*\" = '--json --bytes --output NAME,PATH,LABEL,MOUNTPOINT,FSAVAIL,RM,RO,TRAN' ] && "
                 "cat disks.json; exit 1");
  }

  void draw(const std::string& settings) {
    program.write("My logo.svg", "<svg width='20mm' height='20mm' viewBox='0 0 20 20' data-purnel='" +
                                     settings + "'><rect width='10' height='10'/></svg>");
  }

  /// All that it prints.
  std::string usb(std::vector<std::string> arguments) {
    arguments.insert(arguments.begin(), "usb");
    ProgramRun run = program.run(arguments);
    EXPECT_EQ(run.status, run.errors.empty() ? 0 : 1);
    return run.output + run.errors;
  }

  std::string wrote(const std::string& name) const { return "wrote " + stick + "/" + name + "\n"; }

  Program program;
  StandInPrograms programs{program};
  const std::string stick = program.folder() / "stick";
};

TEST_F(UsbCommand, ListsWhatIsRemovableMountedAndWritable) {
  plug_in(R"(
    {"name": "sda", "tran": "usb", "children": [
      {"name": "sda1", "mountpoint": "/m/boot"},
      {"name": "sda2", "children": [{"name": "crypt", "mountpoint": "/"}]}]},
    {"name": "sdb", "rm": false, "tran": "usb", "children": [
      {"name": "sdb1", "label": "ZIG\u001bZAG", "mountpoint": "/m/z z", "fsavail": 3456789, "tran": null},
      {"name": "sdb2", "label": "SWAP", "mountpoint": "[SWAP]"},
      {"name": "sdb3", "label": "LOOSE", "mountpoint": null}]},
    {"name": "sdc", "label": null, "mountpoint": "/m/whole", "fsavail": null, "rm": true, "ro": null},
    {"name": "sdd", "label": "OLD", "mountpoint": "/m/old", "fsavail": "1001", "rm": "1", "ro": "0"},
    {"name": "sde", "mountpoint": "/m/locked", "rm": true, "ro": true},
    {"name": "sdf", "mountpoint": "/m/inside", "rm": false, "tran": "sata"})");
  EXPECT_EQ(usb({"list"}),
            "OLD (sdd)  (/m/old, 2 KB free)\n"
            "USB drive (sdc)  (/m/whole)\n"
            "ZIG?ZAG (sdb1)  (/m/z z, 3.5 MB free)\n");
  EXPECT_EQ(usb({"send", "logo.PES"}),
            "Error: more than one drive: pick one with --to (`purnel usb list`)\n");
  for (const char* to : {"OLD (sdd)", "/m/old", "/m/old/"}) {
    EXPECT_EQ(usb({"send", "logo.PES", "--to", to}), "Error: the drive /m/old isn't there any more\n");
  }
  EXPECT_EQ(usb({"send", "logo.PES", "--to", "/"}),
            "Error: no drive called /: `purnel usb list` lists them\n");
  EXPECT_EQ(usb({"send", "logo.PES", "--to", "OLD"}), "Error: the drive /m/old isn't there any more\n");
  plug_in(R"({"name": "sda", "label": "TWIN", "mountpoint": "/m/a", "rm": true},
             {"name": "sdb", "label": "TWIN", "mountpoint": "/m/b", "rm": true})");
  EXPECT_EQ(usb({"send", "logo.PES", "--to", "TWIN"}),
            "Error: more than one drive is called TWIN: add what `purnel usb list` shows behind it\n");
}

TEST_F(UsbCommand, HasNoDrivesWhenTheListingFails) {
  plug_in("{");
  EXPECT_EQ(usb({"list"}), "Error: no USB drive plugged in\n");
  std::filesystem::remove(program.folder() / "lsblk");
  EXPECT_EQ(usb({"send", "logo.PES"}), "Error: no USB drive plugged in\n");
}

TEST_F(UsbCommand, WritesWhatConvertWritesAndNeverOverAnything) {
  program.write("stick/My-logo.inf", "theirs");
  std::filesystem::create_symlink("../outside", stick + "/My-logo-2.exp");
  EXPECT_EQ(usb({"send", "My logo.svg", "--format", "EXP"}), wrote("My-logo-3.exp") + wrote("My-logo-3.inf"));
  program.run({"convert", "My logo.svg", "-o", "a.exp"});
  EXPECT_EQ(program.read("stick/My-logo-3.exp"), program.read("a.exp"));
  EXPECT_EQ(program.read("stick/My-logo-3.inf"), program.read("a.inf"));
  EXPECT_FALSE(program.has("outside"));

  EXPECT_EQ(usb({"send", "a.exp"}), wrote("a.exp") + wrote("a.inf"));
  EXPECT_EQ(program.read("stick/a.inf"), program.read("a.inf"));

  EXPECT_EQ(usb({"send", "logo.PES", "--format", "DST"}),
            "Error: a machine file is sent as it is: `purnel convert` makes a .dst of it\n");
  EXPECT_EQ(usb({"send", "logo.PES", "--format", ".pes"}), wrote("logo.pes"));
  EXPECT_EQ(program.read("stick/logo.pes"), program.read("logo.PES"));
  program.write("renamed.dst", program.read("logo.PES"));
  EXPECT_EQ(usb({"send", "renamed.dst"}), wrote("renamed.pes"));
  for (int number = 2; number < 998; ++number) {
    std::filesystem::create_symlink("logo.pes", stick + "/logo-" + std::to_string(number) + ".pes");
  }
  EXPECT_EQ(usb({"send", "logo.PES"}), wrote("logo-998.pes"));
  EXPECT_EQ(usb({"send", "logo.PES"}), "Error: the drive already has a thousand designs called logo\n");
}

TEST_F(UsbCommand, TakesTheFormatOfTheDesignsMachine) {
  EXPECT_EQ(usb({"send", "My logo.svg"}), wrote("My-logo.pes"));
  draw("machine=brother-skitch");
  EXPECT_EQ(usb({"send", "My logo.svg"}), "Error: can't write .pen (pes, dst, exp, jef, vp3, pec)\n");
  EXPECT_EQ(usb({"send", "My logo.svg", "--format", "Xy"}),
            "Error: can't write .Xy (pes, dst, exp, jef, vp3, pec)\n");
  EXPECT_EQ(usb({"send", "a.png"}),
            "Error: send an .svg or a machine file (.pes .dst .exp .jef .vp3 .pec)\n");
}

TEST_F(UsbCommand, RefusesADrawingWithoutStitches) {
  program.write("a.svg", "<svg/>");
  EXPECT_TRUE(usb({"send", "a.svg"}).ends_with("Error: the design has no stitches\n"));
  EXPECT_FALSE(program.has("stick/a.pes"));
}

TEST_F(UsbCommand, NamesAnObjectThatIsLeftOut) {
  // The plaque has a note too, but is sewn.
  program.write("a.svg", R"(<svg width="90mm" height="90mm" viewBox="0 0 90 90">
    <defs><image id="i" href="me.png" width="40" height="16"/></defs>
    <rect id="plaque_satin" y="30" width="30" height="30"/>
    <rect id="me_photo" data-purnel-photo="i" width="40" height="16"/></svg>)");
  ProgramRun run = program.run({"usb", "send", "a.svg"});
  EXPECT_EQ(run.status, 0);
  EXPECT_EQ(run.output, wrote("a.pes"));
  EXPECT_EQ(run.errors, "warning: me: This photo isn't sewn: its picture isn't embedded in the drawing.\n");
}

TEST_F(UsbCommand, LeavesNothingOnADriveThatIsFull) {
  programs.add("df", "echo Filesystem; echo /dev/sdb1 100 96 4 96% \"$2\"");
  EXPECT_EQ(usb({"send", "logo.PES"}), "Error: the drive is full (5 KB free)\n");

  programs.add("df", "echo unreadable");
  rlimit usual{};
  ::getrlimit(RLIMIT_FSIZE, &usual);
  const rlimit small{4096, usual.rlim_max};
  ::setrlimit(RLIMIT_FSIZE, &small);
  std::string said = usb({"send", "logo.PES"});
  ::setrlimit(RLIMIT_FSIZE, &usual);
  EXPECT_EQ(said, "Error: File too large\n");
  EXPECT_TRUE(std::filesystem::is_empty(stick));
}

TEST_F(UsbCommand, PowersOffOnlyWhatIsUnmounted) {
  auto eject = [&] {
    program.write("calls", "");
    std::string said = usb({"send", "logo.PES", "--eject"});
    return program.read("calls") + said.substr(said.find('\n') + 1);
  };
  const std::string ejected = "ejected EMB (sdb1): you can unplug it\n";
  EXPECT_EQ(eject(), "Error: ejecting " + stick + "\n\nCaused by:\n    No such file or directory\n");
  programs.add("umount", "echo umount $* >>calls");
  EXPECT_EQ(eject(), "umount /dev/sdb1\n" + ejected);
  programs.add("udisksctl", "echo $* >>calls; [ $1 = unmount ]");
  EXPECT_EQ(eject(), "unmount -b /dev/sdb1\npower-off -b /dev/sdb1\n" + ejected);
  programs.add("udisksctl", "echo $* >>calls; echo ' busy' >&2; exit 1");
  EXPECT_EQ(eject(), "unmount -b /dev/sdb1\nError: couldn't eject it (busy)\n");
}

}  // namespace
}  // namespace purnel
