/*
 * Runs the `wlan` command as a child program and checks its printed text, its exit status and what
 * reached the other side. That side is either a WlanMachine, a TLS server on a loopback address,
 * or a shell script that takes curl's place and notes its arguments. The fixture owns the
 * program's folder and points curl at a certificate file there; a machine adds its certificate to
 * that file when built, so it must exist before the command runs. The last test searches a whole
 * network, so it starts its own executable again inside a fresh network namespace.
 */
#include <gtest/gtest.h>
#include <net/if.h>

#include <algorithm>
#include <random>

#include "commands/environment.h"
#include "commands/wlan_machine.h"
#include "platform/child.h"
#include "platform/executable.h"

namespace purnel {
namespace {

class WlanCommand : public ::testing::Test {
 protected:
  WlanCommand() { program.write("a.pes", "stitches"); }

  /// All that it prints, progress and errors first.
  std::string wlan(std::vector<std::string> arguments) {
    arguments.insert(arguments.begin(), "wlan");
    ProgramRun run = program.run(arguments);
    // Each call also checks the exit status: 1 if the errors hold "Error: ", otherwise 0.
    EXPECT_EQ(run.status, run.errors.find("Error: ") == std::string::npos ? 0 : 1);
    return run.errors + run.output;
  }

  // The viewBox maps one unit to one millimetre, so "101" gives a design of 101 × 0 mm.
  void draw_line(const std::string& length_mm) {
    program.write("line.svg",
                  "<svg width='200mm' height='20mm' viewBox='0 0 200 20'>"
                  "<path fill='none' stroke='red' stroke-width='0.2' d='M5 5h" +
                      length_mm + "'/></svg>");
  }

  Program program;
  // Members are built in the order they are declared: this path needs `program`, and
  // `certificates` needs this path.
  const std::filesystem::path trusted = program.folder() / "trusted.pem";
  EnvironmentVariable certificates{"CURL_CA_BUNDLE", trusted};
};

TEST_F(WlanCommand, DeliversAFileByteForByte) {
  WlanMachine machine("127.0.0.1", 0, trusted);
  // curl obeys these variables and the machine's host isn't exempt, so the delivery succeeds only
  // if the command keeps the proxy out of it.
  EnvironmentVariable proxy("https_proxy", "http://127.0.0.1:1"), exceptions("no_proxy", "elsewhere");
  std::string design(300'000, 0);
  // The default seed gives the same bytes on each run, zeros and line ends among them.
  std::ranges::generate(design, std::mt19937());
  program.write("Rosé.DST", design);
  EXPECT_EQ(wlan({"send", "Rosé.DST", "--to", "https://" + machine.host() + "/"}),
            "sending Rosé.DST (300 KB) to Attic…\nsent: it's in the machine's Wi-Fi pocket as 1?.PES\n");
  // With EXPECT_EQ a failure would print 300 KB of binary.
  EXPECT_TRUE(machine.designs() == std::vector{design});
  // /info twice, the pocket, the upload and the pocket again, as in RunsCurlWithFixedArguments.
  // This is counted before `wlan info` below sends more.
  EXPECT_EQ(machine.requests().size(), 5U);
  EXPECT_TRUE(wlan({"info", machine.host()})
                  .ends_with(" Attic, sews 100 × 100 mm, firmware 1.73\n"
                             "largest file: 3.1 MB\n"
                             "Wi-Fi pocket: 900 KB free of 3.0 MB; 1 design in it\n"));
}

TEST_F(WlanCommand, SewsADrawingThatFitsTheMachine) {
  WlanMachine machine("127.0.0.1", 0, trusted);
  draw_line("101");
  EXPECT_EQ(wlan({"send", "line.svg", "--to", machine.host()}),
            "Error: the design is 101 × 0 mm and Attic sews at most 100 × 100 mm\n");
  program.write("line.svg", "<svg/>");
  EXPECT_TRUE(
      wlan({"send", "line.svg", "--to", machine.host()}).ends_with("Error: the design has no stitches\n"));
  // 0.04 mm above the limit still passes; it is less than half of the 0.1 mm in which machines
  // state their size.
  draw_line("100.04");
  EXPECT_TRUE(wlan({"send", "line.svg", "--to", machine.host()}).starts_with("sending line.pes ("));
  program.run({"convert", "line.svg", "-o", "line.pes"});
  // One design in the list also shows that the two refused drawings sent nothing.
  EXPECT_EQ(machine.designs(), std::vector{program.read("line.pes")});
}

TEST_F(WlanCommand, TalksToNoMachineThatCurlDoesNotTrust) {
  // `known` puts a certificate into the trusted file, so curl has a valid bundle and fails on the
  // stranger's certificate (its exit code 60) rather than on a missing file.
  WlanMachine known("127.0.0.1", 0, trusted), stranger("127.0.0.1", 0, program.folder() / "other.pem");
  std::string said = wlan({"info", stranger.host()});
  EXPECT_TRUE(said.starts_with("Error: couldn't reach the machine at " + stranger.host() + " ((60) "))
      << said;
  EXPECT_TRUE(stranger.requests().empty());
}

TEST_F(WlanCommand, RunsCurlWithFixedArguments) {
  StandInPrograms programs(program);
  // One answer serves all requests: /info needs the JSON, while the pocket's parser looks for the
  // error_code tag wherever it stands, here inside a JSON string.
  programs.add("curl", R"(printf '%s|' "$@" >>calls; echo >>calls
                          printf 'HTTP/1.1 200 OK\r\n\r\n{"apis": {"pedxml": {"version": 1}}, '
                          echo '"serial": "<error_code>0</error_code>"}')");
  EXPECT_EQ(wlan({"send", "a.pes", "--to", "[::1]"}),
            "sending a.pes (8 bytes) to Brother machine…\nsent: it's in the machine's Wi-Fi pocket\n");
  auto common = [](const std::string& seconds) {
    return "--silent|--show-error|--proto|=https|--tlsv1.2|--tls-max|1.2|--connect-timeout|8|--max-time|" +
           seconds +
           "|--user-agent|Design Database Transfer|-H|Accept-Language: 1046|-H|Cache-Control: "
           "no-cache|-H|Expect:"
           "|--dump-header|-|--output|-|";
  };
  const std::string info = common("30") + "--|https://[::1]/info|\n";
  const std::string post = "|--data-binary|@-|--|https://[::1]/sewing/sewing.cgi|\n";
  const std::string pocket = common("30") + "-H|Content-Type: application/x-www-form-urlencoded" + post;
  std::string calls = program.read("calls");
  // Cuts out the multipart boundary, 27 hyphens and 12 more characters, so that the rest can be
  // compared as fixed text.
  calls.erase(calls.find(std::string(27, '-')), 39);
  // The upload alone may take 120 seconds. Bodies go through standard input (`@-`), so they don't
  // show up among the arguments.
  EXPECT_EQ(calls, info + info + pocket + common("120") +
                       "-H|Content-Type: multipart/form-data;boundary=" + post + pocket);
}

TEST_F(WlanCommand, SaysWhyARequestFailed) {
  StandInPrograms programs(program);
  // Neither this file nor b.pes exists and there is no curl yet, so these messages show the order
  // of checks: the file type, then reading, and the network last.
  EXPECT_EQ(wlan({"send", "a.jef", "--to", "m"}),
            "Error: send an .svg, or a .pes, .phc, .phx, .dst, .pen file\n");
  EXPECT_EQ(wlan({"send", "b.pes", "--to", "m"}),
            "Error: reading b.pes\n\nCaused by:\n    No such file or directory\n");
  // curl would expand such a range into nine addresses.
  EXPECT_EQ(wlan({"info", " 127.0.0.[1-9]/ "}), "Error: “127.0.0.[1-9]/” isn't a machine's address\n");
  EXPECT_EQ(wlan({"info", "m"}),
            "Error: couldn't run curl, which talks to the machine (No such file or directory)\n");
  // The three scripts fail without a word, with a message that loses its "curl: " prefixes and has
  // its escape character replaced, and with exit status 0 but 2 MiB of spaces after the `{}`.
  for (auto [script, reason] : {
           std::pair{"exit 7", ""},
           {R"(printf 'curl: curl: (7) \033no\nway\n' >&2; exit 7)", " ((7) ?no\nway)"},
           {R"(printf 'HTTP/1.1 200 OK\n\n{}%2097152s' '')", " (its answer is too long)"},
       }) {
    programs.add("curl", script);
    EXPECT_EQ(wlan({"info", "http://m"}),
              "Error: couldn't reach the machine at m" + std::string(reason) + "\n");
  }
}

// The array ends in an entry with index 0, so `lo` followed by that entry means a single device.
// Failure to list devices counts as no. The names belong to the array, so it is freed after the
// comparison.
bool has_only_loopback() {
  struct if_nameindex* devices = ::if_nameindex();
  bool only = devices && devices[0].if_name == std::string_view("lo") && devices[1].if_index == 0;
  if (devices) ::if_freenameindex(devices);
  return only;
}

// A search probes 254 neighbours, so this test starts itself anew in a network of its own, which has nothing
// but the loopback device. Nowhere else may a test run `wlan find`, or `wlan send` without `--to`.
TEST_F(WlanCommand, SearchesItsOwnNetwork) {
  if (!std::getenv("PURNEL_TEST_HAS_OWN_NETWORK")) {
    if (run_child({{"sh", "-c", "unshare -rn true"}}).status != 0)
      GTEST_SKIP() << "no network namespaces here";
    // The variable tells the inner run to do the real work; without it the test would start itself
    // endlessly. The filter keeps the other tests out of the namespace.
    ChildResult inside = run_child({.words = {"unshare", "-rn", executable_path().value(),
                                              "--gtest_filter=WlanCommand.SearchesItsOwnNetwork"},
                                    .environment = {"PURNEL_TEST_HAS_OWN_NETWORK=1"}});
    // A skipped test exits with 0, so without this look at the output the outer run would pass
    // although nothing was tested.
    if (inside.output.find("SKIPPED") != std::string::npos) GTEST_SKIP() << inside.output;
    EXPECT_EQ(inside.status, 0) << inside.output << inside.errors;
    return;
  }
  if (!has_only_loopback()) GTEST_SKIP() << "a new network has other devices here";
  ASSERT_EQ(run_child({{"sh", "-c",
                        "ip link set lo up && ip address add 192.168.7.5/24 dev lo && "
                        "ip route add default dev lo src 192.168.7.5"}})
                .status,
            0);

  const std::string searching = "searching this network for machines…\n";
  EXPECT_TRUE(wlan({"find"}).starts_with(searching + "Error: no machine found. Is it on"));
  // With time to wait, the search starts a second time before it gives up.
  EXPECT_TRUE(wlan({"find", "--wait", "2"}).starts_with(searching + searching + "Error: "));
  EXPECT_EQ(wlan({"send", "a.pes"}),
            searching + "Error: no machine found on this network: give its address with --to\n");

  WlanMachine first("192.168.7.100", 443, trusted);
  EXPECT_TRUE(wlan({"send", "a.pes"}).starts_with(searching + "sending a.pes"));

  WlanMachine second("192.168.7.20", 443, trusted);
  const std::string both =
      "192.168.7.20     Attic, sews 100 × 100 mm, firmware 1.73\n"
      "192.168.7.100    Attic, sews 100 × 100 mm, firmware 1.73\n";
  // The largest 64-bit number must not overflow the deadline, and finding machines ends the wait
  // after one search. The list is in numeric order: 20 comes before 100, though it started later
  // and would sort after it as text.
  EXPECT_EQ(wlan({"find", "--wait", "18446744073709551615"}), searching + both);
  EXPECT_EQ(wlan({"send", "a.pes"}),
            searching + "Error: more than one machine found; pick one with --to:\n" + both);
  EXPECT_EQ(first.designs(), std::vector<std::string>{"stitches"});
  EXPECT_TRUE(second.designs().empty());
}

}  // namespace
}  // namespace purnel
