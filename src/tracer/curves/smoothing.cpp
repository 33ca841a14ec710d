#include "tracer/curves/smoothing.h"

#include <algorithm>
#include <cmath>

#include "base/numbers.h"

namespace purnel {
namespace {

std::size_t kernel_radius(double sigma) {
  return std::max<std::size_t>(to_count<std::size_t>(std::ceil(3 * sigma)), 1);
}

std::vector<double> kernel_of_radius(double sigma, std::size_t radius) {
  std::vector<double> weights(2 * radius + 1);
  for (std::size_t k = 0; k <= radius; ++k) {
    double sigmas = static_cast<double>(k) / sigma;
    weights[radius - k] = weights[radius + k] = std::exp(-0.5 * sigmas * sigmas);
  }
  double sum = 0;
  for (double weight : weights) sum += weight;
  for (double& weight : weights) weight /= sum;
  return weights;
}

/// `padded` has a kernel's radius of extra points at each end.
std::vector<Point> convolve(std::span<const Point> padded, std::span<const double> weights) {
  std::vector<Point> smooth(padded.size() + 1 - weights.size());
  for (std::size_t i = 0; i < smooth.size(); ++i) {
    Point sum;
    for (std::size_t k = 0; k < weights.size(); ++k) sum += padded[i + k] * weights[k];
    smooth[i] = sum;
  }
  return smooth;
}

}  // namespace

std::vector<double> gaussian_kernel(double sigma) {
  sigma = std::fmax(sigma, 0.3);
  return kernel_of_radius(sigma, kernel_radius(sigma));
}

Ring smooth_ring(std::span<const Point> ring, double sigma) {
  std::size_t count = ring.size();
  if (count < 3) return {ring.begin(), ring.end()};
  std::vector<double> weights = gaussian_kernel(sigma);
  std::size_t radius = weights.size() / 2;
  // The kernel may reach round a small ring several times.
  std::vector<Point> padded(count + 2 * radius);
  std::size_t source = (count - radius % count) % count;
  for (Point& point : padded) {
    point = ring[source];
    if (++source == count) source = 0;
  }
  return convolve(padded, weights);
}

Polyline smooth_polyline(std::span<const Point> line, double sigma) {
  std::size_t count = line.size();
  if (count <= 4) return {line.begin(), line.end()};
  sigma = std::fmax(sigma, least_line_sigma);
  std::size_t radius = std::min(kernel_radius(sigma), count - 2);
  std::vector<Point> padded;
  padded.reserve(count + 2 * radius);
  for (std::size_t i = radius; i > 0; --i) padded.push_back(2 * line.front() - line[i]);
  padded.insert(padded.end(), line.begin(), line.end());
  for (std::size_t i = 1; i <= radius; ++i) padded.push_back(2 * line.back() - line[count - 1 - i]);

  Polyline smooth = convolve(padded, kernel_of_radius(sigma, radius));
  smooth.front() = line.front();
  smooth.back() = line.back();
  return smooth;
}

}  // namespace purnel
