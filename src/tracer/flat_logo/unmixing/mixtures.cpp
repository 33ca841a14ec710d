#include "tracer/flat_logo/unmixing/mixtures.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace purnel {

namespace {

/// Shares should add up to 1. That is asked for softly, by a fifth channel that is 30 in every colour.
double augmented_dot(LogoColour a, LogoColour b) {
  return dot(a, b) + 30 * 30;
}

constexpr double least_determinant = 1e-9;
constexpr double pair_penalty = 4e-4;
constexpr double triple_penalty = 0.0012;
constexpr double least_share = -0.02;  // noise may carry a colour a little beyond the end of its line

using Matrix = std::array<std::array<double, 3>, 3>;

Matrix cofactors_of(const Matrix& gram, std::size_t size) {
  if (size == 2) return {{{gram[1][1], -gram[0][1], 0}, {-gram[0][1], gram[0][0], 0}, {}}};
  Matrix cofactors;
  for (std::size_t row = 0; row < 3; ++row) {
    for (std::size_t column = 0; column < 3; ++column) {
      auto at = [&](std::size_t down, std::size_t right) {
        return gram[(row + down) % 3][(column + right) % 3];
      };
      cofactors[row][column] = at(1, 1) * at(2, 2) - at(1, 2) * at(2, 1);
    }
  }
  return cofactors;
}

void add_mixture(std::span<const LogoColour> palette, std::span<const WordInk> word_inks,
                 std::initializer_list<std::uint8_t> indices, std::vector<Mixture>& table) {
  Mixture mixture;
  for (std::uint8_t index : indices) {
    mixture.indices[mixture.count] = index;
    mixture.colours[mixture.count++] = palette[index];
  }
  const bool is_doubtful = std::ranges::any_of(word_inks, [&](WordInk word) {
    return std::ranges::count(indices, word.ink) > std::ranges::count(indices, word.ground);
  });
  mixture.penalty = mixture.count == 2 && !is_doubtful ? pair_penalty : triple_penalty;

  Matrix gram{};
  for (std::size_t i = 0; i < mixture.count; ++i) {
    for (std::size_t j = 0; j < mixture.count; ++j)
      gram[i][j] = augmented_dot(mixture.colours[i], mixture.colours[j]);
  }
  mixture.inverse = cofactors_of(gram, mixture.count);
  double determinant = 0;
  for (std::size_t j = 0; j < mixture.count; ++j) determinant += gram[0][j] * mixture.inverse[0][j];
  if (std::abs(determinant) <= least_determinant) return;
  for (auto& row : mixture.inverse) {
    for (double& value : row) value /= determinant;
  }
  table.push_back(mixture);
}

using Shares = std::array<double, 3>;

/// None when the colour lies outside of what the mixture can give. A pair's third share is 0.
std::optional<Shares> shares_of(LogoColour colour, const Mixture& mixture) {
  const auto& [first, second, third] = mixture.colours;
  const Shares dots = {augmented_dot(first, colour), augmented_dot(second, colour),
                       augmented_dot(third, colour)};
  Shares shares{};
  double sum = 0;
  for (std::size_t i = 0; i < mixture.count; ++i) {
    const auto& row = mixture.inverse[i];
    const double share = row[0] * dots[0] + row[1] * dots[1] + row[2] * dots[2];
    if (share < least_share) return std::nullopt;
    shares[i] = std::clamp(share, 0.0, 1.0);
    sum += shares[i];
  }
  if (sum < 1e-9) return std::nullopt;
  for (double& share : shares) share /= sum;
  return shares;
}

Blend blend_of(const Mixture& mixture, const Shares& shares) {
  Blend blend;
  for (std::size_t i = 0; i < mixture.count; ++i) {
    blend.components[blend.count++] = {mixture.indices[i], static_cast<float>(shares[i])};
  }
  return blend;
}

}  // namespace

std::vector<Mixture> build_mixture_table(std::span<const LogoColour> palette,
                                         std::span<const WordInk> word_inks) {
  std::vector<Mixture> table;
  const auto size = static_cast<std::uint8_t>(palette.size());
  for (std::uint8_t i = 0; i < size; ++i) {
    for (std::uint8_t j = i + 1; j < size; ++j) add_mixture(palette, word_inks, {i, j}, table);
  }
  for (std::uint8_t i = 0; i < size; ++i) {
    for (std::uint8_t j = i + 1; j < size; ++j) {
      for (std::uint8_t k = j + 1; k < size; ++k) add_mixture(palette, word_inks, {i, j, k}, table);
    }
  }
  return table;
}

MixtureFit best_mixture(LogoColour colour, double nearest_distance, std::uint8_t nearest,
                        std::span<const Mixture> table) {
  constexpr double exact = colour_noise * colour_noise;
  MixtureFit fit;
  fit.best = {{{{nearest, 1}}}, 1};
  double best_error = nearest_distance, best_penalty = 0;
  std::optional<std::ptrdiff_t> best_among_alternatives;

  for (const Mixture& mixture : table) {
    if (mixture.count == 3 && best_error <= mixture.penalty) break;  // no triple can win any more
    const std::optional<Shares> shares = shares_of(colour, mixture);
    if (!shares) continue;
    LogoColour mixed;
    for (std::size_t i = 0; i < mixture.count; ++i) mixed = mixed + mixture.colours[i] * (*shares)[i];
    const double error = squared_distance(colour, mixed) + mixture.penalty;

    // A pure colour with a trace of any other says nothing new.
    const bool is_nearest_again =
        nearest_distance <= exact && (mixture.indices[0] == nearest || mixture.indices[1] == nearest);
    const bool is_alternative = mixture.count == 2 && error - mixture.penalty <= exact && !is_nearest_again;
    if (error < best_error) {
      fit.best = blend_of(mixture, *shares);
      best_error = error;
      best_penalty = mixture.penalty;
      best_among_alternatives = is_alternative ? std::optional(std::ssize(fit.alternatives)) : std::nullopt;
    }
    if (is_alternative) fit.alternatives.push_back(blend_of(mixture, *shares));
  }
  if (best_among_alternatives) fit.alternatives.erase(fit.alternatives.begin() + *best_among_alternatives);
  fit.residual = static_cast<float>(std::max(best_error - best_penalty, 0.0));
  return fit;
}

}  // namespace purnel
