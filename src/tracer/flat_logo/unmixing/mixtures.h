#pragma once

// Of which two or three palette colours is a colour made, and in which shares?

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "tracer/flat_logo/logo_picture.h"

namespace purnel {

/// Colours nearer to each other than this are one colour and some noise.
inline constexpr double colour_noise = 4.0 / 255;

inline bool is_same_colour(LogoColour a, LogoColour b) {
  return squared_distance(a, b) < colour_noise * colour_noise;
}

/// A pair or a triple of palette colours, with its least-squares system solved in advance.
struct Mixture {
  std::array<LogoColour, 3> colours;
  std::array<std::uint8_t, 3> indices{};
  std::size_t count = 0;
  std::array<std::array<double, 3>, 3> inverse{};
  /// Added to its error: more colours always fit better, and have to fit much better to be believed.
  double penalty = 0;
};

/// A palette colour that only a small word showed, and the one that it lay on.
struct WordInk {
  std::uint8_t ink = 0;
  std::uint8_t ground = 0;
};

/// All pairs, then all triples, but for those whose shares a colour wouldn't tell. Where a word's ink meets
/// another colour than its ground, a pair is as hard to believe as a triple: a thin outline between two areas
/// would else be taken for it.
std::vector<Mixture> build_mixture_table(std::span<const LogoColour> palette,
                                         std::span<const WordInk> word_inks = {});

struct Component {
  std::uint8_t index = 0;  // in the palette
  float weight = 0;
};

/// One to three components whose weights add up to 1.
struct Blend {
  std::array<Component, 3> components;
  std::uint8_t count = 0;

  const Component* begin() const { return components.data(); }
  const Component* end() const { return components.data() + count; }
};

struct MixtureFit {
  Blend best;
  /// Other pairs that give the same colour: a grey between black and white is also plain grey.
  std::vector<Blend> alternatives;
  /// The squared distance between the colour and `best`.
  float residual = 0;
};

/// `nearest` is the palette colour next to `colour`, and `nearest_distance` its squared distance. Of equally
/// good mixtures the earlier one wins.
MixtureFit best_mixture(LogoColour colour, double nearest_distance, std::uint8_t nearest,
                        std::span<const Mixture> table);

}  // namespace purnel
