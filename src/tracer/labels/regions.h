#pragma once

#include <cstddef>
#include <cstdint>
#include <limits>
#include <vector>

#include "base/disjoint_sets.h"
#include "tracer/pixels/pixels.h"
#include "tracer/pixels/quantised_picture.h"

namespace purnel {

/// The regions of a label map, to be merged with each other: pixels of one label that hang together by their
/// sides. They are numbered in the order of their first pixels. For 1 to 2³² − 2 pixels.
///
/// A region is a chain of runs, so merging two takes no time, and a merged one points to the one it went
/// into.
class LabelRegions {
 public:
  using Id = std::uint32_t;

  struct Contact {
    Id region;
    std::size_t edges;  ///< How many sides of pixels the two have in common.
  };

  LabelRegions(const LabelMap& labels, PixelGrid grid);

  Id count() const { return static_cast<Id>(regions_.size()); }
  /// In pixels; 0 once it has gone into another.
  std::uint32_t size(Id region) const { return regions_[region].size; }
  Label label(Id region) const { return regions_[region].label; }

  /// The neighbours of a region, each once, in place of what `contacts` held.
  void find_contacts(Id region, std::vector<Contact>& contacts);

  template <class Visit>
  void for_each_pixel_of(Id region, Visit&& visit) const {
    for (Id run = regions_[region].first_run; run != none; run = runs_[run].next) {
      for (std::size_t pixel = runs_[run].first; pixel < runs_[run].end; ++pixel) visit(pixel);
    }
  }

  /// `gone` takes the label of `kept`.
  void merge(Id gone, Id kept);

  /// Brings the label map that the regions were made from up to date.
  void write_labels(LabelMap& labels);

 private:
  static constexpr Id none = std::numeric_limits<Id>::max();

  /// Pixels of one label side by side.
  struct Run {
    std::uint32_t first, end;
    Id next = none;
  };

  struct Region {
    Id parent;
    Id first_run, last_run;
    std::uint32_t size;
    Label label;
    /// Its place among the contacts that are being gathered.
    Id contact = none;
  };

  /// Gives the runs that hang together.
  DisjointSets find_runs(const LabelMap& labels);
  void chain_runs(const LabelMap& labels, DisjointSets joined);
  /// Not by `DisjointSets`: of two merged regions the caller chooses which one lives on.
  Id root_of(Id region);

  PixelGrid grid_;
  std::vector<Run> runs_;
  std::vector<Region> regions_;
  /// For each pixel, the region that it was in at the start.
  std::vector<Id> region_at_;
};

}  // namespace purnel
