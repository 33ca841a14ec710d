#include "formats/machine_reading.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <utility>

#include "base/budget.h"
#include "base/numbers.h"
#include "base/text/printable.h"
#include "base/text/unicode.h"

namespace purnel {

namespace {

/// Two jumps in a row only cross a gap; more stand for a cut in formats without a code for it.
constexpr std::size_t most_jumps_without_cut = 2;

// What stitches and runs cost after the reading: they become text, which is read again. A small packed file
// can hold millions.
constexpr double steps_per_stitch = 120;
constexpr double steps_per_run = 10'000;  // becomes an object, to be ordered, joined and checked

/// Colours that tell blocks apart when the file names none; block i takes i modulo 8.
constexpr std::array<Rgb, 8> default_thread_colors = {{{0x1e, 0x1e, 0x1e},
                                                       {0xc8, 0x28, 0x28},
                                                       {0x1e, 0x5a, 0xaa},
                                                       {0xf0, 0xb4, 0x1e},
                                                       {0x28, 0x8c, 0x46},
                                                       {0x82, 0x3c, 0x96},
                                                       {0xe6, 0x78, 0x1e},
                                                       {0x5a, 0x5a, 0x5a}}};

/// Machines pad these texts with blanks, zeros and control characters on either side.
std::string clean_thread_text(std::string_view text) {
  while (!text.empty()) {
    std::string_view rest = text;
    char32_t c = take_character(rest);
    if (c != 0 && !is_white_space(c)) break;
    text = rest;
  }
  text = text.substr(0, text.find('\0'));
  std::string cleaned;
  while (!text.empty()) {
    char32_t c = take_character(text);
    if (!is_control(c)) push_character(cleaned, c);
  }
  return std::string(trim(cleaned));
}

/// "#ff8000" or "R255 G128 B0": a colour where the name should be.
bool spells_colour(std::string_view name) {
  auto is_hex = [](char c) { return hex_digit(c) >= 0; };
  if (name.size() == 7 && name[0] == '#' && std::all_of(name.begin() + 1, name.end(), is_hex)) return true;
  std::vector<std::string_view> words = split_white_space(name);
  if (words.size() != 3) return false;
  for (std::size_t i = 0; i < 3; ++i) {
    if (words[i][0] != "RGB"[i] || !parse_whole<std::uint8_t>(words[i].substr(1))) return false;
  }
  return true;
}

/// Files name a maker and a range of threads, often one inside the other.
std::string brand_text(const std::string& brand, const std::string& chart) {
  auto holds = [](const std::string& text, const std::string& part) {
    return to_lower(text).find(to_lower(part)) != std::string::npos;
  };
  if (chart.empty() || holds(brand, chart)) return brand;
  if (brand.empty() || holds(chart, brand)) return chart;
  return brand + " " + chart;
}

}  // namespace

void MachineReadState::stitch(Point move) {
  Block& block = current_block();
  spend(steps_per_stitch);
  if (new_run_ || block.runs.empty()) {
    spend(steps_per_run);
    block.runs.push_back({{position_}, cut_ || jumps_ > most_jumps_without_cut});
    new_run_ = false;
  }
  cut_ = false;
  jumps_ = 0;
  position_ += move;
  block.runs.back().points.push_back(position_);
}

bool MachineReadState::is_first_hole(Point move) {
  ++holes_;
  if (holes_ == 2) --lone_holes_;
  if (holes_ > 1) return false;
  ++lone_holes_;
  position_ += move;
  return true;
}

void MachineReadState::start_run() {
  new_run_ = true;
  holes_ = 0;
}

void MachineReadState::jump(Point move) {
  start_run();
  position_ += move;
  ++jumps_;
}

void MachineReadState::trim() {
  start_run();
  cut_ = true;
}

void MachineReadState::change_thread() {
  start_run();
  ++thread_;
  cut_ = false;
  jumps_ = 0;
}

void MachineReadState::start_at(Point place) {
  start_run();
  position_ = place;
  cut_ = false;
  jumps_ = 0;
}

void MachineReadState::change_color(Rgb color) {
  Block* block = &current_block();
  if (block->color && *block->color != color) {
    block = &blocks_.emplace_back(Block{thread_, {}, {}});
    new_run_ = true;
  }
  block->color = color;
}

MachineReadState::Block& MachineReadState::current_block() {
  if (blocks_.empty() || blocks_.back().thread != thread_) blocks_.push_back({thread_, {}, {}});
  return blocks_.back();
}

std::size_t MachineReadState::threads_used() const {
  bool last_is_used = !blocks_.empty() && blocks_.back().thread == thread_;
  return last_is_used || thread_ == 0 ? thread_ + 1 : thread_;
}

MachineDesign MachineReadState::finish(std::span<const FileThread> threads) {
  if (lone_holes_ > 0) {
    warn(fmt::format(
        "Stitches that stand alone between two jumps are left out, since every jump is cut: it has {}.",
        lone_holes_));
  }
  MachineDesign design;
  design.warnings = std::move(warnings_);
  design.blocks.reserve(blocks_.size());
  for (Block& block : blocks_) {
    MachineColorBlock& made = design.blocks.emplace_back();
    made.runs = std::move(block.runs);
    made.own_color = true;
    if (block.thread < threads.size()) made.thread = threads[block.thread].thread;
    if (block.color) {
      made.color = *block.color;
    } else if (block.thread < threads.size()) {
      made.color = threads[block.thread].color;
    } else {
      made.color = default_thread_colors[block.thread % default_thread_colors.size()];
      made.own_color = false;
    }
  }
  return design;
}

std::optional<MachineThread> make_machine_thread(std::string_view brand, std::string_view chart,
                                                 std::string_view code, std::string_view name) {
  MachineThread thread{brand_text(clean_thread_text(brand), clean_thread_text(chart)),
                       clean_thread_text(code), clean_thread_text(name)};
  if (spells_colour(thread.name)) thread.name.clear();
  if (thread == MachineThread{}) return std::nullopt;
  return thread;
}

}  // namespace purnel
