#include "tracer/labels/regions.h"

#include <algorithm>
#include <functional>
#include <numeric>
#include <utility>

namespace purnel {

LabelRegions::LabelRegions(const LabelMap& labels, PixelGrid grid) : grid_(grid) {
  chain_runs(labels, find_runs(labels));
}

DisjointSets LabelRegions::find_runs(const LabelMap& labels) {
  // Noise has nearly as many runs as pixels: lists that grow by doubling would cost more than the work.
  const std::size_t most_runs = std::inner_product(labels.begin() + 1, labels.end(), labels.begin(),
                                                   grid_.height, std::plus{}, std::not_equal_to{});
  runs_ = room_for_pixels<Run>(most_runs);
  DisjointSets joined(room_for_pixels<DisjointSets::Number>(most_runs));

  const std::size_t width = grid_.width;
  Id above = 0;  // The first run that may still lie over one that is to come.
  for (std::size_t row = 0; row < labels.size(); row += width) {
    for (std::size_t first = row, end = row; first < row + width; first = end) {
      const Label label = labels[first];
      while (end < row + width && labels[end] == label) ++end;
      if (label == no_label) continue;
      const Id run = static_cast<Id>(runs_.size());
      runs_.push_back({static_cast<std::uint32_t>(first), static_cast<std::uint32_t>(end)});
      joined.add();
      while (runs_[above].end + width <= first) ++above;
      for (Id other = above; runs_[other].first + width < end; ++other) {
        if (labels[runs_[other].first] == label) joined.unite(other, run);
      }
    }
  }
  return joined;
}

void LabelRegions::chain_runs(const LabelMap& labels, DisjointSets joined) {
  regions_ = room_for_pixels<Region>(runs_.size());
  region_at_ = room_for_pixels<Id>(labels.size());
  region_at_.assign(labels.size(), none);
  for (Id run = 0; run < runs_.size(); ++run) {
    const Run pixels = runs_[run];
    const std::size_t first_run = joined.first_of(run);
    const bool is_first = first_run == run;
    const Id id = is_first ? count() : region_at_[runs_[first_run].first];
    if (is_first) {
      regions_.push_back({id, run, run, 0, labels[pixels.first]});
    } else {
      runs_[std::exchange(regions_[id].last_run, run)].next = run;
    }
    regions_[id].size += pixels.end - pixels.first;
    std::fill(region_at_.begin() + pixels.first, region_at_.begin() + pixels.end, id);
  }
}

LabelRegions::Id LabelRegions::root_of(Id region) {
  while (regions_[region].parent != region) {
    region = regions_[region].parent = regions_[regions_[region].parent].parent;
  }
  return region;
}

void LabelRegions::find_contacts(Id region, std::vector<Contact>& contacts) {
  contacts.clear();
  auto touch = [&](std::size_t first, std::size_t end) {
    for (std::size_t next = first; first < end; first = next) {
      const Id found = region_at_[first];
      while (next < end && region_at_[next] == found) ++next;
      if (found == none) continue;
      const Id other = root_of(found);
      if (other == region) continue;
      if (regions_[other].contact == none) {
        regions_[other].contact = static_cast<Id>(contacts.size());
        contacts.push_back({other, 0});
      }
      contacts[regions_[other].contact].edges += next - first;
    }
  };

  const auto width = static_cast<std::uint32_t>(grid_.width);
  for (Id run = regions_[region].first_run; run != none; run = runs_[run].next) {
    const std::size_t first = runs_[run].first, end = runs_[run].end, row = first - runs_[run].first % width;
    if (first > row) touch(first - 1, first);
    if (end < row + width) touch(end, end + 1);
    if (row > 0) touch(first - width, end - width);
    if (row + width < region_at_.size()) touch(first + width, end + width);
  }
  for (const Contact& contact : contacts) regions_[contact.region].contact = none;
}

void LabelRegions::merge(Id gone, Id kept) {
  runs_[std::exchange(regions_[kept].last_run, regions_[gone].last_run)].next = regions_[gone].first_run;
  regions_[kept].size += std::exchange(regions_[gone].size, 0);
  regions_[gone].parent = kept;
}

void LabelRegions::write_labels(LabelMap& labels) {
  for (const Run& run : runs_) {
    const Label label = regions_[root_of(region_at_[run.first])].label;
    if (label != labels[run.first]) std::fill(labels.begin() + run.first, labels.begin() + run.end, label);
  }
}

}  // namespace purnel
