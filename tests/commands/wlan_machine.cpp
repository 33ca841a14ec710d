#include "commands/wlan_machine.h"

#include <arpa/inet.h>
#include <fmt/core.h>
#include <sys/socket.h>

#include <fstream>

#include "base/files/held_signals.h"
#include "platform/child.h"

namespace purnel {

namespace {

void certify(SSL_CTX* tls, const std::string& address, const std::filesystem::path& trusted) {
  const std::string key = trusted.string() + ".key";
  ChildResult made =
      run_child({{"openssl", "req", "-x509", "-newkey", "ec", "-pkeyopt", "ec_paramgen_curve:P-256", "-nodes",
                  "-keyout", key, "-subj", "/CN=" + address, "-addext", "subjectAltName=IP:" + address}});
  std::ofstream(key, std::ios::app) << made.output;
  std::ofstream(trusted, std::ios::app) << made.output;
  if (!SSL_CTX_use_certificate_file(tls, key.c_str(), SSL_FILETYPE_PEM) ||
      !SSL_CTX_use_PrivateKey_file(tls, key.c_str(), SSL_FILETYPE_PEM)) {
    throw Error("no certificate: " + made.errors);
  }
}

/// Tells the port.
int listen_at(const OpenFile& socket, const std::string& address, int port) {
  sockaddr_in place{};
  place.sin_family = AF_INET;
  place.sin_port = htons(static_cast<std::uint16_t>(port));
  place.sin_addr.s_addr = ::inet_addr(address.c_str());
  auto* as_socket = reinterpret_cast<sockaddr*>(&place);
  socklen_t size = sizeof place;
  if (::bind(socket.descriptor(), as_socket, size) || ::listen(socket.descriptor(), 8) ||
      ::getsockname(socket.descriptor(), as_socket, &size)) {
    throw_system_error();
  }
  return ntohs(place.sin_port);
}

std::string between(const std::string& text, const std::string& before, const std::string& after) {
  std::size_t start = text.find(before);
  if (start == text.npos) return "";
  start += before.size();
  return text.substr(start, text.find(after, start) - start);
}

}  // namespace

WlanMachine::WlanMachine(const std::string& address, int port, const std::filesystem::path& trusted)
    : tls_(SSL_CTX_new(TLS_server_method()), SSL_CTX_free),
      listener_(::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
  survive_failed_writes();
  certify(tls_.get(), address, trusted);
  host_ = fmt::format("{}:{}", address, listen_at(listener_, address, port));
  thread_ = std::thread([this] {
    for (int connection;
         (connection = ::accept4(listener_.descriptor(), nullptr, nullptr, SOCK_CLOEXEC)) >= 0;) {
      serve(OpenFile(connection));
    }
  });
}

WlanMachine::~WlanMachine() {
  ::shutdown(listener_.descriptor(), SHUT_RDWR);
  thread_.join();
}

std::vector<WlanMachine::Request> WlanMachine::requests() {
  std::lock_guard lock(mutex_);
  return requests_;
}

std::vector<std::string> WlanMachine::designs() {
  std::lock_guard lock(mutex_);
  return designs_;
}

void WlanMachine::serve(const OpenFile& connection) {
  std::unique_ptr<SSL, decltype(&SSL_free)> session(SSL_new(tls_.get()), SSL_free);
  SSL_set_fd(session.get(), connection.descriptor());
  if (SSL_accept(session.get()) != 1) return;  // a probe, or someone who doesn't trust us
  auto read_byte = [&](std::string& text) {
    text.push_back(0);
    return SSL_read(session.get(), &text.back(), 1) == 1;
  };
  Request request;
  while (!request.head.ends_with("\r\n\r\n")) {
    if (!read_byte(request.head)) return;
  }
  std::size_t length = std::stoul("0" + between(request.head, "Content-Length: ", "\r\n"));
  while (request.body.size() < length) {
    if (!read_byte(request.body)) return;
  }
  std::string body = answer(request);
  std::string reply = fmt::format("HTTP/1.1 200 OK\r\nContent-Length: {}\r\n\r\n{}", body.size(), body);
  SSL_write(session.get(), reply.data(), static_cast<int>(reply.size()));
  SSL_shutdown(session.get());
}

std::string WlanMachine::answer(const Request& request) {
  std::lock_guard lock(mutex_);
  requests_.push_back(request);
  if (request.head.starts_with("GET /info ")) {
    return R"({"name": "Attic", "version": "1.73", "apis": {"pedxml": {"version": 1}},
               "features": {"embwidth": 1000, "embheight": 1000, "postsize": 3145728}})";
  }
  if (!request.head.starts_with("POST /sewing/sewing.cgi ")) return "";
  if (request.body.find("name=\"myfile\"") != std::string::npos) {
    std::string end = "\r\n--" + between(request.head, "boundary=", "\r\n") + "--\r\n";
    designs_.push_back(between(request.body, "application/octet-stream\r\n\r\n", end));
  }
  std::string pocket =
      "<error_code>0</error_code><upload_size>3000000</upload_size><upload_freesize>900000</upload_freesize>";
  for (std::size_t i = 0; i < designs_.size(); ++i)
    pocket += fmt::format("<file_name>{}\a.PES</file_name>", i + 1);
  return pocket;
}

}  // namespace purnel
