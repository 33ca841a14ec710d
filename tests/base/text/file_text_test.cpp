#include "base/text/file_text.h"

#include <gtest/gtest.h>

namespace purnel {
namespace {

TEST(FileText, IsUtf8WhateverTheFileIsIn) {
  using namespace std::string_view_literals;
  const std::pair<std::string_view, std::string_view> cases[] = {
      {"\xEF\xBB\xBF\r\n <?xml?>é\0\0"sv, "<?xml?>é"},
      {"<a id='\x80\xE4'/>", "<a id='€ä'/>"},
      {"<?xml encoding='utf-8'?>\xE4", "<?xml encoding='utf-8'?>ä"},
      {"<?xml encoding=\"iso-8859-5\"?>\xD6", "<?xml encoding=\"iso-8859-5\"?>ж"},
      {"<?xml encoding = 'iso-8859-2'?>\xB1", "<?xml encoding = 'iso-8859-2'?>ą"},
      {"<?xml encoding='nowhere'?>\xE4", "<?xml encoding='nowhere'?>ä"},
      {"<?xml encoding=\xE4", "<?xml encoding=ä"},
      {"\xFF\xFE<\0\xE4\0"sv, "<ä"},
      {"\xFE\xFF\0<\0\xE4"sv, "<ä"},
      {"<\0\xE4\0"sv, "<ä"},
      {"\0"sv, ""},
      {"", ""}};
  for (auto [file, text] : cases) EXPECT_EQ(file_text(as_bytes(file)), text);
}

}  // namespace
}  // namespace purnel
