#include "base/files/files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <system_error>

#include "base/error.h"
#include "base/files/held_signals.h"
#include "base/files/open_file.h"
#include "base/files/paths.h"
#include "base/numbers.h"

namespace purnel {

namespace {

/// Of pipes and devices, which don't tell their size and may have none. Far more than any design has.
constexpr std::size_t longest_stream = 250'000'000;

void write_all(int descriptor, ByteView bytes) {
  while (!bytes.empty()) {
    ssize_t written = ::write(descriptor, bytes.data(), bytes.size());
    if (written < 0) {
      if (errno == EINTR) continue;
      throw_system_error();
    }
    bytes = bytes.subspan(static_cast<std::size_t>(written));
  }
}

/// Returns when the bytes are on the device itself, where its file system can tell.
void flush_to_device(const OpenFile& file) {
  if (::fsync(file.descriptor()) != 0 && errno != EINVAL) throw_system_error();
}

/// Straight into the file: for pipes and devices, which hold nothing that could be lost.
void write_in_place(const std::filesystem::path& path, ByteView bytes) {
  OpenFile file(::open(path.c_str(), O_WRONLY | O_CLOEXEC));
  write_all(file.descriptor(), bytes);
  file.close();
}

/// The file that a name stands for, whether it is there yet or not.
std::filesystem::path behind_links(std::filesystem::path path) {
  constexpr int most_links = 40;  // as many as the system follows
  for (int links = 0; links <= most_links; ++links) {
    std::error_code no_link;
    std::filesystem::path next = std::filesystem::read_symlink(path, no_link);
    if (no_link) return path;
    path = path.parent_path() / next;
  }
  throw Error(system_error_text(ELOOP));
}

mode_t mode_of_new_file() {
  mode_t mask = ::umask(0);
  ::umask(mask);
  return 0666 & ~mask;
}

/// Writes a draft beside the target, and gives it the target's name once all of it is on the device. The
/// draft's own name is short, since the target's may be as long as a name can be.
void replace_with_draft(const std::filesystem::path& target, ByteView bytes, mode_t mode) {
  std::string draft = (target.parent_path() / ".purnel.XXXXXX").string();
  HeldSignals no_draft_stays;
  OpenFile file(::mkostemp(draft.data(), O_CLOEXEC));
  try {
    write_all(file.descriptor(), bytes);
    ::fchmod(file.descriptor(), mode);  // USB drives know no permissions
    flush_to_device(file);
    file.close();
    if (::rename(draft.c_str(), target.c_str()) != 0) throw_system_error();
  } catch (...) {
    ::unlink(draft.c_str());
    throw;
  }
}

}  // namespace

std::string system_error_text(int error_number) {
  return std::generic_category().message(error_number);
}

Bytes read_file(const std::filesystem::path& path) {
  OpenFile file(::open(path.c_str(), O_RDONLY | O_CLOEXEC));
  struct stat status {};
  if (::fstat(file.descriptor(), &status) != 0) throw_system_error();
  Bytes bytes(status.st_size > 0 ? static_cast<std::size_t>(status.st_size) + 1 : 65536);
  const std::size_t most = std::max(bytes.size(), longest_stream + 1);
  std::size_t size = 0;
  while (true) {
    if (size == most) throw Error("it doesn't end after " + human_size(longest_stream));
    if (size == bytes.size()) bytes.resize(std::min(2 * size, most));
    ssize_t got = ::read(file.descriptor(), bytes.data() + size, bytes.size() - size);
    if (got < 0) {
      if (errno == EINTR) continue;
      throw_system_error();
    }
    if (got == 0) break;
    size += static_cast<std::size_t>(got);
  }
  bytes.resize(size);
  return bytes;
}

void write_file(const std::filesystem::path& path, ByteView bytes) {
  with_context("writing " + path_text(path), [&] {
    struct stat old {};
    bool exists = ::stat(path.c_str(), &old) == 0;
    if (exists && !S_ISREG(old.st_mode)) return write_in_place(path, bytes);
    // A write-protected file could be replaced all the same: only its folder has to allow that.
    if (exists && ::faccessat(AT_FDCWD, path.c_str(), W_OK, AT_EACCESS) != 0) throw_system_error();
    replace_with_draft(behind_links(path), bytes, exists ? old.st_mode & 07777 : mode_of_new_file());
  });
}

void write_file(const std::filesystem::path& path, std::string_view text) {
  write_file(path, as_bytes(text));
}

void write_new_file(const std::filesystem::path& path, ByteView bytes) {
  HeldSignals no_half_file_stays;
  OpenFile file = with_context("couldn't write to " + path_text(path.parent_path()), [&] {
    return OpenFile(::open(path.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0666));
  });
  try {
    write_all(file.descriptor(), bytes);
    flush_to_device(file);
    file.close();
  } catch (...) {
    ::unlink(path.c_str());
    throw;
  }
}

void append_to_file(const std::filesystem::path& path, std::string_view text) {
  OpenFile file(::open(path.c_str(), O_WRONLY | O_APPEND | O_CREAT | O_CLOEXEC, 0666));
  write_all(file.descriptor(), as_bytes(text));
  file.close();
}

}  // namespace purnel
