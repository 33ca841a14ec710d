#include "base/memory.h"

#include <gtest/gtest.h>

#include <new>

namespace purnel {
namespace {

TEST(Memory, ALackThatALibrarySwallowsIsThrownAgain) {
  auto swallowing = [] {
    try {
      std::get_new_handler()();  // as `new` does when there is no memory
    } catch (const std::bad_alloc&) {
    }
  };
  EXPECT_THROW(call_minding_memory(swallowing), std::bad_alloc);
  EXPECT_NO_THROW(call_minding_memory([] {}));
}

}  // namespace
}  // namespace purnel
