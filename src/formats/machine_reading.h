#pragma once

#include <cstddef>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "formats/machine_design.h"

namespace purnel {

/// What a file says about the thread of one colour.
struct FileThread {
  Rgb color;
  std::optional<MachineThread> thread;
};

/// The needle's way through a machine file while it is read. Every reader tells it what the file's codes
/// mean, and it makes runs and blocks of that.
///
/// A block comes into being with its first stitch, so changes of thread without stitches cost nothing.
class MachineReadState {
 public:
  Point position() const { return position_; }

  void stitch(Point move);
  void jump(Point move);
  void trim();
  void change_thread();

  /// The needle goes down after this move. In most formats a jump or a cut ends in no hole: the first stitch
  /// after it is still part of the way, lays no thread, and the next run begins where it ends.
  void hole(Point move) {
    if (!is_first_hole(move)) stitch(move);
  }
  bool is_first_hole(Point move);  // if so, this has moved the needle

  /// The needle starts anew at this place, without a cut.
  void start_at(Point place);

  /// The stitches from here on have this colour, though the machine changes no thread (see the CSE reader).
  void change_color(Rgb color);

  void warn(std::string sentence) { warnings_.push_back(std::move(sentence)); }

  /// How many threads the stitches use: a change of thread that no stitch follows doesn't count at the end.
  std::size_t threads_used() const;

  /// The design, with `threads[i]` for what was sewn after i changes of thread. Where the list ends, the
  /// default colours begin.
  MachineDesign finish(std::span<const FileThread> threads);

 private:
  struct Block {
    std::size_t thread = 0;  // how many changes of thread came before it
    std::optional<Rgb> color;
    std::vector<MachineRun> runs;
  };
  Block& current_block();
  void start_run();

  std::vector<Block> blocks_;
  std::vector<std::string> warnings_;
  Point position_;
  std::size_t thread_ = 0;
  std::size_t jumps_ = 0;
  std::size_t holes_ = 0;  // since the last jump, cut or change of thread
  std::size_t lone_holes_ = 0;
  bool new_run_ = true;
  bool cut_ = false;
};

/// For files that close with an end mark and don't have it.
inline constexpr std::string_view no_end_mark =
    "It ends without the mark that closes a design: the file may have been cut short, so the end of the "
    "design may be missing.";

/// A thread from the texts that a file has for it, cleaned of padding and of what says nothing (a name
/// that only spells the colour, a brand said twice). None when nothing remains.
std::optional<MachineThread> make_machine_thread(std::string_view brand, std::string_view chart,
                                                 std::string_view code, std::string_view name);

}  // namespace purnel
