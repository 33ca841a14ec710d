#pragma once

namespace purnel {

/// The steps that one pass may still put into a better sewing order or into cutting back: about two seconds
/// of them. A design that uses them up stays as it is from there on, which is always right, if wasteful.
/// That sets it apart from a `Budget`, which ends the work with an error.
class OrderEffort {
 public:
  bool can_afford(double steps) const { return steps <= left_; }

  /// False once nothing is left.
  bool spend(double steps) { return (left_ -= steps) >= 0; }

 private:
  double left_ = 2e8;
};

}  // namespace purnel
