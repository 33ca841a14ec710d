/*
 * Checks that a photo is decoded and charged to the budget a single time, however often it is
 * asked for under the same name.
 */
#include "design/objects/kinds/photo_pictures.h"

#include <gtest/gtest.h>

#include "base/budget.h"
#include "base/encodings/base64.h"
#include "document/reading/image_slots.h"
#include "support/pictures.h"

namespace purnel {
namespace {

TEST(PhotoPictures, AreDecodedOnceAndPaidForOnce) {
  const std::string href = "data:image/png;base64," + base64_text(png_of(even_picture(100, 100, 0)));
  std::vector<PhotoPicture> pictures;
  for (int i = 0; i < 20; ++i) pictures.push_back(unique_name(href));

  Budget budget(3e6, "too much");
  // What is kept with a photo would be gone if it were decoded again.
  const auto map = photo_darkness_map(prepared_photo(pictures[0]), 10, 10, 1, false, 0);
  for (int round = 0; round < 10; ++round) {
    for (const PhotoPicture& picture : pictures) prepared_photo(picture);
  }
  EXPECT_EQ(photo_darkness_map(prepared_photo(pictures[0]), 10, 10, 1, false, 0), map);
  // Fresh names mean fresh decodings. Together with the twenty above they cost more than the
  // budget holds, while the 200 repeated calls didn't.
  EXPECT_THROW(for (int i = 0; i < 20; ++i) prepared_photo(unique_name(href)), OverBudget);
}

}  // namespace
}  // namespace purnel
