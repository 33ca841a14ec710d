/*
 * Tests the order of results, the choice of the fault that is reported, nested calls and calls
 * from several threads at once.
 */
#include "base/parallel.h"

#include <gtest/gtest.h>

#include <atomic>
#include <stdexcept>
#include <thread>

namespace purnel {
namespace {

TEST(Parallel, ResultsComeInItemOrder) {
  std::vector<std::size_t> squares = parallel_map(1000, [](std::size_t i) {
    // Makes some items finish after later ones.
    if (i % 100 == 0) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    return i * i;
  });
  ASSERT_EQ(squares.size(), 1000U);
  for (std::size_t i = 0; i < squares.size(); ++i) EXPECT_EQ(squares[i], i * i);
  EXPECT_TRUE(parallel_map(0, [](std::size_t i) { return i; }).empty());
}

TEST(Parallel, AFaultStopsTheRestAndIsThrownAgain) {
  std::atomic<std::size_t> run = 0;
  auto job = [&](std::size_t i) {
    // Item 4 fails at once and item 3 only after 20 ms, yet the fault of the lower index must be
    // the one thrown.
    if (i == 4) throw std::runtime_error("later in the order, but sooner");
    std::this_thread::sleep_for(std::chrono::microseconds(i == 3 ? 20'000 : 100));
    if (i == 3) throw std::runtime_error("third");
    ++run;
  };
  try {
    parallel_for(100000, job);
    FAIL();
  } catch (const std::runtime_error& fault) {
    EXPECT_STREQ(fault.what(), "third");
  }
  EXPECT_LT(run, 100000U);
}

TEST(Parallel, ACallInsideAJobRunsInPlace) {
  parallel_for(8, [](std::size_t) {
    std::thread::id here = std::this_thread::get_id();
    // Every inner item must run on the thread of the outer job.
    parallel_for(8, [here](std::size_t) { EXPECT_EQ(std::this_thread::get_id(), here); });
  });
}

TEST(Parallel, SeveralThreadsMayCallAtOnce) {
  auto call_often = [] {
    // The counts run from 0 to 19, so empty calls are mixed in.
    for (std::size_t round = 0; round < 500; ++round) {
      std::atomic<std::size_t> sum = 0;
      parallel_for(round % 20, [&](std::size_t i) { sum += i + 1; });
      std::size_t count = round % 20;
      EXPECT_EQ(sum, count * (count + 1) / 2);
    }
  };
  // The destructors of `std::jthread` join, so the test ends only after all three.
  std::jthread one(call_often), two(call_often), three(call_often);
}

}  // namespace
}  // namespace purnel
