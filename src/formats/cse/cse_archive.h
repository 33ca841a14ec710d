#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "base/bytes.h"

namespace purnel {

/// The zip container of a CSE file, read as far as such files use it.
///
/// Every member is unpacked once, however often it is asked for, and all of them together only up to a
/// limit: a few kilobytes could otherwise fill the memory.
class CseArchive {
 public:
  struct Member {
    std::string name;
    std::uint16_t method = 0;  // how it is packed
    std::uint32_t size = 0;    // as packed
    std::uint32_t offset = 0;  // of its own header
  };

  /// Throws an `Error` when it isn't a zip file. `bytes` must outlive the archive.
  explicit CseArchive(ByteView bytes);

  const std::vector<Member>& members() const { return members_; }

  /// The member with this file name, in whatever folder; null when there is none. Upper and lower case only
  /// matter where both exist.
  const Member* find(std::string_view name) const;

  /// Throws an `Error` when the member is damaged, too large or packed in an unknown way.
  const Bytes& read(const Member& member);

  /// The same as text, from UTF-8 or UTF-16.
  std::string read_text(const Member& member);

 private:
  Bytes unpack(const Member& member) const;

  ByteView bytes_;
  std::vector<Member> members_;
  std::map<std::string, std::size_t, std::less<>> by_name_;        // without folders; the first of a name
  std::map<std::string, std::size_t, std::less<>> by_lower_name_;  // the same in lower case
  std::map<const Member*, Bytes> unpacked_;
  std::size_t room_;
};

}  // namespace purnel
