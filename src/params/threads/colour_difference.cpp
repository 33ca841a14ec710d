/*
 * Measures how unlike two colours are, in two ways. Levels become linear light, then the light
 * becomes L*a*b*, where `ciede2000` corrects the differences in lightness, chroma and hue and
 * joins them in one number. `rgb_distance` works on the raw levels instead. Nothing here keeps
 * state.
 */
#include "params/threads/colour_difference.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace purnel {

namespace {

// A cube root, with a straight line near black, where the root would be too steep. They meet at
// the threshold: both give about 0.207 for 0.008856.
double lab_curve(double t) {
  return t > 0.008856 ? std::cbrt(t) : 7.787 * t + 16.0 / 116.0;
}

/// Multiplies first, which `radians` doesn't: the last bit may decide between two threads.
double hue_radians(double degrees) {
  return degrees * std::numbers::pi / 180.0;
}

/// How far a chroma is on its way from grey to full colour, from 0 to 1; several corrections fade with it.
double chroma_weight(double chroma) {
  constexpr double turning_point = 6103515625.0;  // 25⁷
  double power = std::pow(chroma, 7);
  return std::sqrt(power / (power + turning_point));
}

/// In degrees from 0 to 360; 0 for a grey.
double hue_angle(double a, double b) {
  if (a == 0 && b == 0) return 0;
  double degrees = std::fmod(std::atan2(b, a) * 180.0 / std::numbers::pi, 360.0);
  return degrees < 0 ? degrees + 360.0 : degrees;
}

/// The hue half-way on the shorter way round.
double mean_hue(double h1, double h2) {
  // 350 and 20 lie 330 apart, so the way round through 0 is shorter: (370 - 360) / 2 = 5. For 10
  // and 340 it is (350 + 360) / 2 = 355. The result stays within 0 to 360.
  double sum = h1 + h2;
  if (std::abs(h1 - h2) <= 180) return sum / 2;
  return sum < 360 ? (sum + 360) / 2 : (sum - 360) / 2;
}

}  // namespace

double linear_light(double level) {
  double share = std::clamp(level / 255, 0.0, 1.0);
  return share <= 0.04045 ? share / 12.92 : std::pow((share + 0.055) / 1.055, 2.4);
}

Lab srgb_to_lab(Rgb colour) {
  double r = linear_light(colour.r);
  double g = linear_light(colour.g);
  double b = linear_light(colour.b);
  double x = lab_curve((0.4124 * r + 0.3576 * g + 0.1805 * b) / 0.95047);
  // The weights add up to 1, so white needs no divisor here as it does for x and z.
  double y = lab_curve(0.2126 * r + 0.7152 * g + 0.0722 * b);
  double z = lab_curve((0.0193 * r + 0.1192 * g + 0.9505 * b) / 1.08883);
  return {116 * y - 16, 500 * (x - y), 200 * (y - z)};
}

double ciede2000(const Lab& reference, const Lab& candidate) {
  // Taken from the unstretched a, since the stretch depends on it.
  double plain_chroma = (std::sqrt(reference.a * reference.a + reference.b * reference.b) +
                         std::sqrt(candidate.a * candidate.a + candidate.b * candidate.b)) /
                        2;
  // From 1.5 for near-greys down to almost 1 for strong colours.
  double stretch = 1 + 0.5 * (1 - chroma_weight(plain_chroma));
  double a1 = stretch * reference.a;
  double a2 = stretch * candidate.a;
  double c1 = std::sqrt(a1 * a1 + reference.b * reference.b);
  double c2 = std::sqrt(a2 * a2 + candidate.b * candidate.b);
  double h1 = hue_angle(a1, reference.b);
  double h2 = hue_angle(a2, candidate.b);

  double delta_l = candidate.l - reference.l;
  double delta_c = c2 - c1;
  double delta_h = 0;
  double hue = h1 + h2;  // one of them is a grey, whose hue is 0
  if (c1 * c2 != 0) {
    double turn = h2 - h1;
    // From 350 to 20 the turn is -330, which becomes 30. Its sign passes to `delta_h`, and the
    // rotation term below needs it.
    if (turn > 180) turn -= 360;
    if (turn < -180) turn += 360;
    delta_h = 2 * std::sqrt(c1 * c2) * std::sin(hue_radians(turn / 2));
    hue = mean_hue(h1, h2);
  }

  double lightness = (reference.l + candidate.l) / 2 - 50;
  double chroma = (c1 + c2) / 2;
  double t = 1 - 0.17 * std::cos(hue_radians(hue - 30)) + 0.24 * std::cos(hue_radians(2 * hue)) +
             0.32 * std::cos(hue_radians(3 * hue + 6)) - 0.20 * std::cos(hue_radians(4 * hue - 63));
  double scale_l = 1 + 0.015 * lightness * lightness / std::sqrt(20 + lightness * lightness);
  double scale_c = 1 + 0.045 * chroma;
  double scale_h = 1 + 0.015 * chroma * t;
  // The rotation is strongest at hue 275, where the sine is that of 60 degrees, and dies away on
  // both sides.
  double from_blue = (hue - 275) / 25;
  double rotation =
      -std::sin(hue_radians(2 * 30 * std::exp(-from_blue * from_blue))) * 2 * chroma_weight(chroma);

  double l = delta_l / scale_l;
  double c = delta_c / scale_c;
  double h = delta_h / scale_h;
  // The rotation term can be negative, and rounding could take a sum near 0 below it, whose root
  // would be NaN.
  return std::sqrt(std::max(0.0, l * l + c * c + h * h + rotation * c * h));
}

double rgb_distance(Rgb a, Rgb b) {
  const int dr = a.r - b.r, dg = a.g - b.g, db = a.b - b.b;
  return std::sqrt(dr * dr + dg * dg + db * db);
}

}  // namespace purnel
