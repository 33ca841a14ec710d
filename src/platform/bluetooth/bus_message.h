#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "base/bytes.h"

struct sd_bus;
struct sd_bus_message;

namespace purnel {

/// Of a value of any other type it is only known that it is there.
using BusValue = std::variant<std::monostate, bool, std::string, std::vector<std::string>>;

using BusProperties = std::map<std::string, BusValue>;

/// By path, then by interface.
using BusObjects = std::map<std::string, std::map<std::string, BusProperties>>;

/// None when it is missing, or of another type.
template <class Value>
std::optional<Value> bus_property(const BusProperties& properties, const std::string& name) {
  auto found = properties.find(name);
  if (found == properties.end() || !std::holds_alternative<Value>(found->second)) return std::nullopt;
  return std::get<Value>(found->second);
}

/// What a call takes as an option.
using BusOptions = std::map<std::string, std::variant<std::string, std::vector<std::string>>>;

/// How do values get into a D-Bus call, and out of its reply?
///
/// One after another, in the order of the method's arguments. Reading a value that the message doesn't hold
/// next throws an `Error`.
class BusMessage {
 public:
  /// A call, still without arguments.
  BusMessage(sd_bus* bus, const char* service, const std::string& path, const std::string& interface,
             const std::string& method);

  /// Takes a reply over.
  explicit BusMessage(sd_bus_message* reply);

  sd_bus_message* get() const { return message_.get(); }

  void write(const std::string& text);
  void write(const std::vector<std::string>& texts);
  void write(ByteView bytes);
  void write(const BusOptions& options);

  Bytes read_bytes();
  BusProperties read_properties();
  BusObjects read_objects();

 private:
  struct Release {
    void operator()(sd_bus_message* message) const;
  };

  template <class Write>
  void write_inside(char container, const char* contents, Write write_contents);
  template <class Read>
  void read_inside(char container, const char* contents, Read read_contents);
  template <class Read>
  auto read_dictionary(const std::string& entry, Read read_entry_value);

  bool has_more();
  std::string read_text(char type);
  BusValue read_value();

  std::unique_ptr<sd_bus_message, Release> message_;
};

}  // namespace purnel
