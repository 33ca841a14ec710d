/*
 * Reads and writes whole files through POSIX calls and turns their failures into `Error`. Writing
 * normally goes to a draft beside the target that is renamed over it at the end, so a failure
 * halfway leaves the old content in place. Targets for which that can't work are written directly
 * instead, and there a failure can leave a shortened file.
 */
#include "base/files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <system_error>

#include "base/error.h"

namespace purnel {

namespace {

// Reads `errno`, so it has to come right after the failed call, before another one can change it.
[[noreturn]] void throw_system_error() {
  throw Error(system_error_text(errno));
}

/// Closes the file whatever happens; `close` tells whether the last bytes arrived.
class OpenFile {
 public:
  explicit OpenFile(int descriptor) : descriptor_(descriptor) {
    if (descriptor_ < 0) throw_system_error();
  }
  OpenFile(const OpenFile&) = delete;
  OpenFile& operator=(const OpenFile&) = delete;
  ~OpenFile() {
    if (descriptor_ >= 0) ::close(descriptor_);
  }
  int descriptor() const { return descriptor_; }
  void close() {
    int descriptor = descriptor_;
    // Given up before closing: if the close fails and throws, the destructor must not close the
    // same number again.
    descriptor_ = -1;
    if (::close(descriptor) != 0) throw_system_error();
  }

 private:
  int descriptor_;
};

void write_all(int descriptor, ByteView bytes) {
  while (!bytes.empty()) {
    ssize_t written = ::write(descriptor, bytes.data(), bytes.size());
    if (written < 0) {
      if (errno == EINTR) continue;
      throw_system_error();
    }
    // A write may take fewer bytes than it was offered; the loop goes on with the rest.
    bytes = bytes.subspan(static_cast<std::size_t>(written));
  }
}

/// Straight into the file: for pipes and devices, links to a file yet to be, and folders that take no new
/// file.
void write_in_place(const std::filesystem::path& path, ByteView bytes) {
  OpenFile file(::open(path.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0666));
  write_all(file.descriptor(), bytes);
  file.close();
}

}  // namespace

std::string system_error_text(int error_number) {
  return std::generic_category().message(error_number);
}

Bytes read_file(const std::filesystem::path& path) {
  OpenFile file(::open(path.c_str(), O_RDONLY | O_CLOEXEC));
  struct stat status {};
  if (::fstat(file.descriptor(), &status) != 0) throw_system_error();
  // The one byte extra lets a 100-byte file be read and its end be noticed without growing the
  // buffer. Pipes and some special files report size 0 and start with 65536.
  Bytes bytes(status.st_size > 0 ? static_cast<std::size_t>(status.st_size) + 1 : 65536);
  std::size_t size = 0;
  while (true) {
    // With no room left, a read of zero bytes would return 0 and pass for the end of the file.
    if (size == bytes.size()) bytes.resize(bytes.size() * 2);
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
  struct stat old {};
  bool exists = ::stat(path.c_str(), &old) == 0;
  std::error_code ignored;
  // `stat` follows links, so a link whose target is missing looks like no file at all; this tells
  // the two apart.
  bool leads_nowhere = !exists && std::filesystem::is_symlink(path, ignored);
  if (leads_nowhere || (exists && !S_ISREG(old.st_mode))) return write_in_place(path, bytes);
  // A write-protected file could be replaced all the same: only its folder has to allow that.
  if (exists && ::faccessat(AT_FDCWD, path.c_str(), W_OK, AT_EACCESS) != 0) throw_system_error();

  // Beside the file that the name stands for, also behind a link.
  std::filesystem::path target = exists ? std::filesystem::canonical(path, ignored) : path;
  if (target.empty()) target = path;
  // In the same folder, as a rename can't cross file systems. `mkstemp` replaces the X's in place,
  // so `draft` then holds the real name.
  std::string draft = target.string() + ".XXXXXX";
  int descriptor = ::mkstemp(draft.data());
  if (descriptor < 0) return write_in_place(path, bytes);
  try {
    OpenFile file(descriptor);
    // The mask can be read only by setting it, so the next call puts it back. It is needed because
    // `mkstemp` creates private files: with mask 022 a new file gets 0644.
    mode_t mask = ::umask(0);
    ::umask(mask);
    write_all(file.descriptor(), bytes);
    ::fchmod(file.descriptor(), exists ? old.st_mode & 07777 : 0666 & ~mask);
    file.close();
    if (::rename(draft.c_str(), target.c_str()) != 0) throw_system_error();
  } catch (...) {
    ::unlink(draft.c_str());
    throw;
  }
}

void write_file(const std::filesystem::path& path, std::string_view text) {
  write_file(path, as_bytes(text));
}

}  // namespace purnel
