/*
 * Writes arguments into a D-Bus message and reads values back out, on top of sd-bus. A message has
 * one position that moves on with each read, so the order of calls must follow the message's
 * signature. Containers are entered and left in pairs by `write_inside` and `read_inside`, and the
 * public methods nest these to build or take apart lists, dictionaries and variants. Every failure
 * becomes an `Error`, after which the message may be left inside a container and shouldn't be used
 * further.
 */
#include "platform/bluetooth/bus_message.h"

#include <cerrno>

#include "base/error.h"
#include "base/files/files.h"
#include "platform/bluetooth/sd_bus.h"

namespace purnel {

namespace {

/// The library fails with the negative of an error's number.
int checked(int result) {
  if (result < 0)
    throw Error("a message to or from BlueZ isn't as it should be: " + system_error_text(-result));
  return result;
}

/// Reading gives 0 where nothing is left.
void check_read(int result) {
  // Turns the 0 into an error, since the caller counts on a value being there. `has_more` uses
  // plain `checked`, because there 0 is an ordinary answer.
  checked(result == 0 ? -ENODATA : result);
}

}  // namespace

BusMessage::BusMessage(sd_bus* bus, const char* service, const std::string& path,
                       const std::string& interface, const std::string& method) {
  sd_bus_message* call = nullptr;
  checked(
      sd_bus_message_new_method_call(bus, &call, service, path.c_str(), interface.c_str(), method.c_str()));
  // From here on the message is released with this object.
  message_.reset(call);
}

BusMessage::BusMessage(sd_bus_message* reply) : message_(reply) {}

void BusMessage::Release::operator()(sd_bus_message* message) const {
  sd_bus_message_unref(message);
}

template <class Write>
void BusMessage::write_inside(char container, const char* contents, Write write_contents) {
  // `contents` is the signature of what goes inside: "s" for an array of texts, "{sv}" for one of
  // dictionary entries.
  checked(sd_bus_message_open_container(get(), container, contents));
  write_contents();
  checked(sd_bus_message_close_container(get()));
}

void BusMessage::write(const std::string& text) {
  checked(sd_bus_message_append_basic(get(), SD_BUS_TYPE_STRING, text.c_str()));
}

void BusMessage::write(const std::vector<std::string>& texts) {
  write_inside(SD_BUS_TYPE_ARRAY, "s", [&] {
    for (const std::string& text : texts) write(text);
  });
}

void BusMessage::write(ByteView bytes) {
  // Copies the whole block in one go, with no container to open by hand.
  checked(sd_bus_message_append_array(get(), SD_BUS_TYPE_BYTE, bytes.data(), bytes.size()));
}

void BusMessage::write(const BusOptions& options) {
  write_inside(SD_BUS_TYPE_ARRAY, "{sv}", [&] {
    for (const auto& option : options) {
      // Each entry is a key and a variant, and the variant must state the type of its contents
      // before they are written. An option holding a list is announced as "as", and `visit` then
      // picks the `write` for lists.
      write_inside(SD_BUS_TYPE_DICT_ENTRY, "sv", [&] {
        write(option.first);
        write_inside(SD_BUS_TYPE_VARIANT, std::holds_alternative<std::string>(option.second) ? "s" : "as",
                     [&] { std::visit([this](const auto& value) { write(value); }, option.second); });
      });
    }
  });
}

template <class Read>
void BusMessage::read_inside(char container, const char* contents, Read read_contents) {
  check_read(sd_bus_message_enter_container(get(), container, contents));
  read_contents();
  // The library refuses to leave a container with unread contents, so `read_contents` must read or
  // skip all of it.
  checked(sd_bus_message_exit_container(get()));
}

/// `entry` is the type of a key, which is a text or a path, and then that of a value.
template <class Read>
auto BusMessage::read_dictionary(const std::string& entry, Read read_entry_value) {
  std::map<std::string, decltype(read_entry_value())> dictionary;
  read_inside(SD_BUS_TYPE_ARRAY, ("{" + entry + "}").c_str(), [&] {
    while (has_more()) {
      read_inside(SD_BUS_TYPE_DICT_ENTRY, entry.c_str(), [&] {
        // The first letter is the key's type: "o", a path, for "oa{sa{sv}}", and "s" for "sv". The
        // key is read in a statement of its own because it stands before the value in the message.
        const std::string key = read_text(entry.front());
        dictionary[key] = read_entry_value();
      });
    }
  });
  return dictionary;
}

bool BusMessage::has_more() {
  // With 0 it asks about the container being read, not the whole message; that is what ends the
  // loops over arrays.
  return checked(sd_bus_message_at_end(get(), /*complete=*/0)) == 0;
}

std::string BusMessage::read_text(char type) {
  const char* text = nullptr;
  check_read(sd_bus_message_read_basic(get(), type, &text));
  // Copied into a string, as the pointer leads into the message's own memory.
  return text;
}

BusValue BusMessage::read_value() {
  const char* contents = nullptr;
  // Looks at the variant's type without moving on, because entering it requires naming that type.
  check_read(sd_bus_message_peek_type(get(), nullptr, &contents));
  BusValue value;
  read_inside(SD_BUS_TYPE_VARIANT, contents, [&, type = std::string(contents)] {
    if (type == "b") {
      // sd-bus stores a boolean as an int, so reading into a `bool` would write past it.
      int flag = 0;
      check_read(sd_bus_message_read_basic(get(), SD_BUS_TYPE_BOOLEAN, &flag));
      value = flag != 0;
    } else if (type == "s") {
      value = read_text(SD_BUS_TYPE_STRING);
    } else if (type == "as") {
      auto& texts = value.emplace<std::vector<std::string>>();
      read_inside(SD_BUS_TYPE_ARRAY, "s", [&] {
        while (has_more()) texts.push_back(read_text(SD_BUS_TYPE_STRING));
      });
    } else {
      // Passes over the contents so that the variant can be left. `value` stays `monostate`:
      // present, but of a type not read here.
      checked(sd_bus_message_skip(get(), type.c_str()));
    }
  });
  return value;
}

Bytes BusMessage::read_bytes() {
  const void* start = nullptr;
  std::size_t size = 0;
  check_read(sd_bus_message_read_array(get(), SD_BUS_TYPE_BYTE, &start, &size));
  const ByteView bytes(static_cast<const std::uint8_t*>(start), size);
  // A copy, so the bytes outlive the message.
  return {bytes.begin(), bytes.end()};
}

BusProperties BusMessage::read_properties() {
  return read_dictionary("sv", [&] { return read_value(); });
}

BusObjects BusMessage::read_objects() {
  // Three dictionaries deep: paths to interfaces, interfaces to properties, and names to values.
  // Each inner reader takes exactly one value of the level above.
  return read_dictionary("oa{sa{sv}}",
                         [&] { return read_dictionary("sa{sv}", [&] { return read_properties(); }); });
}

}  // namespace purnel
