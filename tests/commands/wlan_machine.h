#pragma once

#include <openssl/ssl.h>

#include <filesystem>
#include <memory>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

#include "base/files/open_file.h"

namespace purnel {

/// A stand-in for a machine with Wireless LAN, which the real curl talks to. It sews 100 × 100 mm.
class WlanMachine {
 public:
  struct Request {
    std::string head;
    std::string body;
  };

  /// `address` is one of the loopback device; port 0 is any that is free. Its certificate is added to the
  /// file `trusted`.
  WlanMachine(const std::string& address, int port, const std::filesystem::path& trusted);
  ~WlanMachine();

  const std::string& host() const { return host_; }
  std::vector<Request> requests();

  /// The content of each file that came.
  std::vector<std::string> designs();

 private:
  void serve(const OpenFile& connection);
  std::string answer(const Request& request);

  std::unique_ptr<SSL_CTX, decltype(&SSL_CTX_free)> tls_;
  OpenFile listener_;
  std::string host_;
  std::mutex mutex_;
  std::vector<Request> requests_;
  std::vector<std::string> designs_;
  std::thread thread_;
};

}  // namespace purnel
