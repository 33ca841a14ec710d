#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <numbers>

#include "base/numbers.h"
#include "geom/angles.h"
#include "geom/curves/bezier_path.h"

namespace purnel {

namespace {

using Kind = PathCommand::Kind;

/// Keeps the list of commands in order: every subpath starts with exactly one move.
class CommandList {
 public:
  void move(Point to) {
    if (!commands_.empty() && commands_.back().kind == Kind::Move) commands_.pop_back();
    commands_.push_back({Kind::Move, to, {}, {}});
    start_ = to;
  }
  void draw(Kind kind, Point to, Point c1 = {}, Point c2 = {}) {
    if (commands_.back().kind == Kind::Close) move(start_);
    commands_.push_back({kind, to, c1, c2});
  }
  void close() {
    if (commands_.back().kind != Kind::Close) commands_.push_back({Kind::Close, start_, {}, {}});
  }

  Point start() const { return start_; }
  std::vector<PathCommand> take() { return std::move(commands_); }

 private:
  std::vector<PathCommand> commands_;
  Point start_;
};

struct Arc {
  double rx, ry, degrees;
  bool is_large, is_clockwise;
};

/// Appends the elliptical arc as cubics, a quarter each or less.
void draw_arc(CommandList& commands, Point from, Arc arc, Point to) {
  if (from == to) return;
  double rx = std::abs(arc.rx);
  double ry = std::abs(arc.ry);
  double angle = radians(arc.degrees);
  double cosine = std::cos(angle);
  double sine = std::sin(angle);

  // Where the ellipse is the unit circle, the ends lie at `half` and `-half` from the middle of the chord.
  Point chord = (from - to) / 2;
  Point half{(cosine * chord.x + sine * chord.y) / rx, (cosine * chord.y - sine * chord.x) / ry};
  double size = length(half);
  // No radius at all, or one so large that the arc is straight.
  if (rx == 0 || ry == 0 || !(size > 1e-9)) return commands.draw(Kind::Line, to);
  if (size > 1) {  // too small to reach both ends: grown until it does
    rx *= size;
    ry *= size;
    half = half / size;
    size = 1;
  }
  double height = std::sqrt(1 - size * size) / size;
  Point center = (arc.is_large != arc.is_clockwise ? height : -height) * Point{half.y, -half.x};
  Point first = half - center;
  Point last = -half - center;
  double start = std::atan2(first.y, first.x);
  double sweep = std::atan2(last.y, last.x) - start;
  if (arc.is_clockwise && sweep < 0) sweep += 2 * std::numbers::pi;
  if (!arc.is_clockwise && sweep > 0) sweep -= 2 * std::numbers::pi;

  // A cubic strays from a quarter by 0.00027 radii, and by 64 times less whenever the piece is halved.
  double piece = std::numbers::pi / 2;
  for (double error = 2.7e-4 * std::max(rx, ry); error > 0.1 && piece > 0.01; error /= 64) piece /= 2;
  auto count = std::max(1, to_count<int>(std::ceil(std::abs(sweep) / piece - 1e-9)));
  double step = sweep / count;
  double reach = 4.0 / 3 * std::tan(step / 4);

  Transform frame{cosine * rx, sine * rx, -sine * ry, cosine * ry, 0, 0};
  Point middle = (from + to) / 2 + frame.linear(center);
  auto on_circle = [](double at) { return Point{std::cos(at), std::sin(at)}; };
  for (int i = 0; i < count; ++i) {
    Point a = on_circle(start + i * step);
    Point b = on_circle(start + (i + 1) * step);
    Point c1 = a + reach * Point{-a.y, a.x};
    Point c2 = b - reach * Point{-b.y, b.x};
    Point end = i + 1 == count ? to : middle + frame.linear(b);
    commands.draw(Kind::Cubic, end, middle + frame.linear(c1), middle + frame.linear(c2));
  }
}

/// Reads path data front to back, as far as the first error.
class PathDataReader {
 public:
  explicit PathDataReader(std::string_view text) : text_(text) {}

  std::vector<PathCommand> read() {
    while (read_command()) {
    }
    return commands_.take();
  }

 private:
  /// One drawing command with its numbers; further numbers repeat the last letter. False at the end
  /// and at the first error.
  bool read_command() {
    skip_blanks();
    if (text_.empty()) return false;
    char c = text_.front();
    if ((c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z')) {
      if (letter_ == 0 && c != 'M' && c != 'm') return false;
      letter_ = c;
      text_.remove_prefix(1);
    } else if (letter_ == 0 || letter_ == 'Z') {
      return false;
    }
    bool is_relative = letter_ >= 'a';
    origin_ = is_relative ? at_ : Point{};
    char command = is_relative ? static_cast<char>(letter_ - 'a' + 'A') : letter_;
    if (!draw(command)) return false;
    if (command == 'M') letter_ = is_relative ? 'l' : 'L';
    if (command == 'Z') letter_ = 'Z';
    last_ = command;
    return true;
  }

  bool draw(char command) {
    std::array<Point, 3> p;
    switch (command) {
      case 'M':
        if (!read_points(p, 1)) return false;
        commands_.move(p[0]);
        at_ = p[0];
        return true;
      case 'Z':
        commands_.close();
        at_ = commands_.start();
        return true;
      case 'L':
        if (!read_points(p, 1)) return false;
        return draw_line(p[0]);
      case 'H':
      case 'V': {
        std::optional<double> value = read_number();
        if (!value) return false;
        return draw_line(command == 'H' ? Point{origin_.x + *value, at_.y}
                                        : Point{at_.x, origin_.y + *value});
      }
      case 'C':
        if (!read_points(p, 3)) return false;
        return draw_cubic(p[0], p[1], p[2]);
      case 'S':
        if (!read_points(p, 2)) return false;
        return draw_cubic(last_ == 'C' || last_ == 'S' ? 2 * at_ - control_ : at_, p[0], p[1]);
      case 'Q':
        if (!read_points(p, 2)) return false;
        return draw_quadratic(p[0], p[1]);
      case 'T':
        if (!read_points(p, 1)) return false;
        return draw_quadratic(last_ == 'Q' || last_ == 'T' ? 2 * at_ - control_ : at_, p[0]);
      case 'A':
        return read_arc();
      default:
        return false;
    }
  }

  bool draw_line(Point to) {
    commands_.draw(Kind::Line, to);
    at_ = to;
    return true;
  }
  bool draw_cubic(Point c1, Point c2, Point to) {
    commands_.draw(Kind::Cubic, to, c1, c2);
    control_ = c2;
    at_ = to;
    return true;
  }
  bool draw_quadratic(Point control, Point to) {
    commands_.draw(Kind::Quadratic, to, control);
    control_ = control;
    at_ = to;
    return true;
  }
  bool read_arc() {
    std::optional<double> rx = read_number();
    std::optional<double> ry = read_number();
    std::optional<double> degrees = read_number();
    std::optional<bool> is_large = read_flag();
    std::optional<bool> is_clockwise = read_flag();
    std::array<Point, 3> p;
    if (!rx || !ry || !degrees || !is_large || !is_clockwise || !read_points(p, 1)) return false;
    draw_arc(commands_, at_, {*rx, *ry, *degrees, *is_large, *is_clockwise}, p[0]);
    at_ = p[0];
    return true;
  }

  bool read_points(std::array<Point, 3>& points, int count) {
    for (int i = 0; i < count; ++i) {
      std::optional<double> x = read_number();
      std::optional<double> y = x ? read_number() : std::nullopt;
      if (!y) return false;
      points.at(static_cast<std::size_t>(i)) = origin_ + Point{*x, *y};
    }
    return true;
  }

  std::optional<double> read_number() {
    skip_blanks();
    std::optional<double> value = take_number(text_);
    if (value) skip_separator();
    return value;
  }

  /// A flag is a single digit; the next number may follow it at once.
  std::optional<bool> read_flag() {
    skip_blanks();
    if (text_.empty() || (text_.front() != '0' && text_.front() != '1')) return std::nullopt;
    bool flag = text_.front() == '1';
    text_.remove_prefix(1);
    skip_separator();
    return flag;
  }

  void skip_blanks() {
    while (!text_.empty() && (text_.front() == ' ' || (text_.front() >= '\t' && text_.front() <= '\r'))) {
      text_.remove_prefix(1);
    }
  }
  void skip_separator() {
    skip_blanks();
    if (text_.starts_with(',')) text_.remove_prefix(1);
  }

  std::string_view text_;
  char letter_ = 0;  // in force, as it was written
  char last_ = 0;    // the last command drawn, as a capital
  Point origin_;     // what the numbers count from
  Point at_;
  Point control_;  // the last one, for smooth curves
  CommandList commands_;
};

/// Whether the numbers and the size of the drawing keep within single precision: what is larger is no
/// drawing, and would overflow sooner or later.
bool has_sane_size(const std::vector<PathCommand>& commands) {
  constexpr double most = std::numeric_limits<float>::max();
  Box box{commands[0].to, commands[0].to};
  bool is_sane = true;
  auto add = [&](Point p) {
    is_sane = is_sane && std::abs(p.x) <= most && std::abs(p.y) <= most;
    box.min = {std::min(box.min.x, p.x), std::min(box.min.y, p.y)};
    box.max = {std::max(box.max.x, p.x), std::max(box.max.y, p.y)};
  };
  for (const PathCommand& command : commands) {
    add(command.to);
    if (command.kind == Kind::Quadratic || command.kind == Kind::Cubic) add(command.c1);
    if (command.kind == Kind::Cubic) add(command.c2);
  }
  return is_sane && box.max.x - box.min.x <= most && box.max.y - box.min.y <= most;
}

}  // namespace

std::vector<PathCommand> parse_path_commands(std::string_view data) {
  std::vector<PathCommand> commands = PathDataReader(data).read();
  if (commands.size() < 2 || !has_sane_size(commands)) return {};
  return commands;
}

}  // namespace purnel
