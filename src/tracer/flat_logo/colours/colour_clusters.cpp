#include "tracer/flat_logo/colours/colour_clusters.h"

#include <algorithm>
#include <functional>
#include <limits>

#include "base/numbers.h"

namespace purnel {

namespace {

constexpr std::size_t most_samples = 20'000;
constexpr std::size_t most_clusters = 12;
constexpr std::size_t seed_count = 4;
constexpr int most_iterations = 30;
constexpr double merge_distance = 20;

/// Knuth's MMIX generator: numbers from 0 up to 1.
class Draws {
 public:
  explicit Draws(std::uint64_t seed) : state_(seed * 7919 + 2654435769) {}

  double next() {
    state_ = state_ * 6364136223846793005U + 1442695040888963407U;
    return static_cast<double>(state_ >> 33) / 0x1p31;
  }

 private:
  std::uint64_t state_;
};

/// Each next centre is drawn with a chance that grows with the square of its distance from those before.
std::vector<RealRgb> seed_centres(std::span<const RealRgb> samples, std::size_t wanted, Draws draws) {
  std::vector<RealRgb> centres = {
      samples[to_count<std::size_t>(static_cast<double>(samples.size()) * draws.next())]};
  std::vector<double> weights(samples.size(), std::numeric_limits<double>::infinity());
  while (centres.size() < wanted) {
    double sum = 0;
    for (std::size_t i = 0; i < samples.size(); ++i) {
      weights[i] = std::min(weights[i], squared_distance(samples[i], centres.back()));
      sum += weights[i];
    }
    if (!(sum > 0)) break;
    double rest = draws.next() * sum;
    std::size_t drawn = 0;
    while (drawn + 1 < samples.size() && (rest -= weights[drawn]) > 0) ++drawn;
    centres.push_back(samples[drawn]);
  }
  return centres;
}

struct KMeansRun {
  std::vector<RealRgb> centres;
  std::vector<std::uint64_t> counts;
  double cost = 0;
};

KMeansRun kmeans_run(std::span<const RealRgb> samples, std::size_t wanted, std::uint64_t seed) {
  KMeansRun run = {seed_centres(samples, wanted, Draws(seed)), {}, 0};
  std::vector<std::size_t> assigned(samples.size());
  for (int iteration = 0; iteration < most_iterations; ++iteration) {
    std::vector<RealRgb> sums(run.centres.size());
    run.counts.assign(run.centres.size(), 0);
    for (std::size_t i = 0; i < samples.size(); ++i) {
      const bool as_before = i > 0 && samples[i] == samples[i - 1];
      assigned[i] = as_before ? assigned[i - 1] : nearest_of(run.centres, samples[i]);
      sums[assigned[i]] += samples[i];
      ++run.counts[assigned[i]];
    }
    const std::vector<RealRgb> before = run.centres;
    for (std::size_t k = 0; k < sums.size(); ++k) {
      if (run.counts[k] > 0) run.centres[k] = sums[k] / static_cast<double>(run.counts[k]);
    }
    if (run.centres == before) break;  // every further iteration would be this one again
  }
  for (std::size_t i = 0; i < samples.size(); ++i) {
    run.cost += squared_distance(samples[i], run.centres[assigned[i]]);
  }
  return run;
}

struct Cluster {
  RealRgb centre;
  std::uint64_t count = 0;
};

std::vector<Cluster> clusters_that_count(const KMeansRun& run, std::size_t sample_count) {
  std::vector<Cluster> clusters;
  for (std::size_t k = 0; k < run.centres.size(); ++k) {
    const RealRgb centre = run.centres[k];
    const bool near_white = std::min({centre.r, centre.g, centre.b}) >= 245;
    if (run.counts[k] * 1000 > sample_count && !near_white) clusters.push_back({centre, run.counts[k]});
  }
  return clusters;
}

bool merge_first_close_pair(std::vector<Cluster>& clusters) {
  for (auto kept = clusters.begin(); kept != clusters.end(); ++kept) {
    for (auto other = kept + 1; other != clusters.end(); ++other) {
      if (!(squared_distance(kept->centre, other->centre) < merge_distance * merge_distance)) continue;
      const auto own = static_cast<double>(kept->count), added = static_cast<double>(other->count);
      *kept = {(kept->centre * own + other->centre * added) / (own + added), kept->count + other->count};
      clusters.erase(other);
      return true;
    }
  }
  return false;
}

}  // namespace

std::vector<ColourCluster> cluster_colours(const LogoPicture& picture, std::span<const CellIndex> cells,
                                           std::size_t wanted) {
  if (cells.empty()) return {};
  const std::size_t step = cells.size() > most_samples ? cells.size() / most_samples + 1 : 1;
  std::vector<RealRgb> samples;
  for (std::size_t i = 0; i < cells.size(); i += step)
    samples.push_back(straight_colour(picture.pixels[cells[i]]));

  wanted = std::min({wanted, samples.size(), most_clusters});
  const std::vector<KMeansRun> runs =
      parallel_map(seed_count, [&](std::size_t seed) { return kmeans_run(samples, wanted, seed); });
  std::vector<Cluster> clusters =
      clusters_that_count(*std::ranges::min_element(runs, {}, &KMeansRun::cost), samples.size());
  while (merge_first_close_pair(clusters)) {
  }
  std::ranges::stable_sort(clusters, std::greater(), &Cluster::count);

  std::vector<ColourCluster> finished;
  for (const Cluster& cluster : clusters) finished.push_back({rounded_rgb(cluster.centre), cluster.count});
  return finished;
}

}  // namespace purnel
