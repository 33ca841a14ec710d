#include "base/parallel.h"

#include <gtest/gtest.h>

#include <atomic>
#include <semaphore>
#include <stdexcept>
#include <thread>

namespace purnel {
namespace {

TEST(Parallel, ResultsComeInItemOrder) {
  std::vector<std::size_t> squares = parallel_map(1000, [](std::size_t i) {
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

TEST(Parallel, SpareThreadsHelpWithACallInsideAJob) {
  if (thread_count() < 3) GTEST_SKIP() << "needs three processors";
  parallel_for(2, [](std::size_t outer) {
    if (outer > 0) return;
    // Neither of the two ends before the other has begun, unless nobody ever comes.
    std::binary_semaphore begun[2]{std::binary_semaphore(0), std::binary_semaphore(0)};
    parallel_for(2, [&](std::size_t i) {
      begun[i].release();
      EXPECT_TRUE(begun[1 - i].try_acquire_for(std::chrono::minutes(1)));
    });
  });
}

TEST(Parallel, CallsInsideJobsEndWhenEveryThreadIsBusy) {
  std::atomic<std::size_t> sum = 0;
  parallel_for(30, [&](std::size_t) {
    parallel_for(20, [&](std::size_t) { parallel_for(10, [&](std::size_t i) { sum += i; }); });
  });
  EXPECT_EQ(sum, 30U * 20 * 45);
}

TEST(Parallel, SeveralThreadsMayCallAtOnce) {
  auto call_often = [] {
    for (std::size_t round = 0; round < 500; ++round) {
      std::atomic<std::size_t> sum = 0;
      parallel_for(round % 20, [&](std::size_t i) { sum += i + 1; });
      std::size_t count = round % 20;
      EXPECT_EQ(sum, count * (count + 1) / 2);
    }
  };
  std::jthread one(call_often), two(call_often), three(call_often);
}

}  // namespace
}  // namespace purnel
