#include "platform/bluetooth/system_central.h"

#include <algorithm>
#include <thread>

#include "platform/bluetooth/bluez_bus.h"

namespace purnel {

namespace {

constexpr const char* adapter_interface = "org.bluez.Adapter1";
constexpr const char* device_interface = "org.bluez.Device1";
constexpr const char* characteristic_interface = "org.bluez.GattCharacteristic1";

/// Between two looks at a device whose services are being discovered, which takes a second or two.
constexpr std::chrono::milliseconds discovery_poll(50);

bool is_set(const BusProperties& properties, const std::string& name) {
  return bus_property<bool>(properties, name).value_or(false);
}

/// BlueZ also lists the devices that it remembers, though they are switched off.
bool is_in_reach(const BusProperties& device) {
  return device.contains("RSSI") || is_set(device, "Connected");
}

/// Ids are the paths of BlueZ's objects: a device lies below its adapter, a characteristic below its device.
class BluezCentral : public BluetoothCentral {
 public:
  Instant now() override { return Instant::clock::now(); }
  void sleep(Duration duration) override { std::this_thread::sleep_for(duration); }

  void open(Instant deadline) override { bus_.emplace(deadline); }

  std::vector<BluetoothAdapter> adapters(Instant deadline) override {
    auto found = objects_below("", adapter_interface, deadline);
    // One that is switched off comes last, and says so when it is asked to scan.
    std::ranges::stable_partition(
        found, [](const Object& adapter) { return is_set(adapter.properties, "Powered"); });
    std::vector<BluetoothAdapter> adapters;
    for (const Object& adapter : found) adapters.push_back({adapter.path});
    return adapters;
  }

  void start_scan(const BluetoothAdapter& adapter, const std::string& service, Instant deadline) override {
    scanning_ = adapter.id;
    BusOptions filter{{"UUIDs", std::vector{service}}, {"Transport", std::string("le")}};
    bus().call(deadline, scanning_, adapter_interface, "SetDiscoveryFilter", filter);
    bus().call(deadline, scanning_, adapter_interface, "StartDiscovery");
  }

  std::vector<Peripheral> peripherals(Instant deadline) override {
    std::vector<Peripheral> found;
    for (const auto& [path, device] : objects_below(scanning_, device_interface, deadline)) {
      if (!is_in_reach(device)) continue;
      // "Alias" would give a nameless device its address for a name.
      advertised_[path] = {
          bus_property<std::string>(device, "Name"),
          bus_property<std::vector<std::string>>(device, "UUIDs").value_or(std::vector<std::string>())};
      found.push_back({path});
    }
    return found;
  }

  std::optional<Advertisement> properties(const Peripheral& peripheral, Instant) override {
    auto known = advertised_.find(peripheral.id);
    return known == advertised_.end() ? std::nullopt : std::optional(known->second);
  }

  void stop_scan(Instant deadline) override {
    bus().call(deadline, scanning_, adapter_interface, "StopDiscovery");
  }

  void connect(const Peripheral& peripheral, Instant deadline) override {
    try {
      bus().call(deadline, peripheral.id, device_interface, "Connect");
    } catch (const BusRefusal& refusal) {
      if (refusal.name() != "org.bluez.Error.AlreadyConnected") throw;
    }
  }

  /// BlueZ discovers them by itself as it connects, and may be done already.
  void discover_services(const Peripheral& peripheral, Instant deadline) override {
    while (true) {
      BusProperties device = bus().properties(deadline, peripheral.id, device_interface);
      if (is_set(device, "ServicesResolved")) return;
      if (!is_set(device, "Connected")) throw Error("the connection was lost");
      if (now() >= deadline) throw NoAnswer();
      sleep(discovery_poll);
    }
  }

  std::vector<Characteristic> characteristics(const Peripheral& peripheral, Instant deadline) override {
    std::vector<Characteristic> found;
    for (const auto& [path, characteristic] :
         objects_below(peripheral.id, characteristic_interface, deadline)) {
      found.push_back({path, bus_property<std::string>(characteristic, "UUID").value_or("")});
    }
    return found;
  }

  void write(const Characteristic& characteristic, ByteView value, Instant deadline) override {
    bus().call(deadline, characteristic.id, characteristic_interface, "WriteValue", value,
               BusOptions{{"type", std::string("request")}});
  }

  Bytes read(const Characteristic& characteristic, Instant deadline) override {
    return bus()
        .call(deadline, characteristic.id, characteristic_interface, "ReadValue", BusOptions())
        .read_bytes();
  }

  void disconnect(const Peripheral& peripheral, Instant deadline) override {
    bus().call(deadline, peripheral.id, device_interface, "Disconnect");
  }

 private:
  struct Object {
    std::string path;
    BusProperties properties;
  };

  BluezBus& bus() { return bus_.value(); }

  /// Those that have the interface, in the order of their paths.
  std::vector<Object> objects_below(const std::string& parent, const std::string& interface,
                                    Instant deadline) {
    std::vector<Object> found;
    for (auto& [path, interfaces] : bus().objects(deadline)) {
      auto properties = interfaces.find(interface);
      if (properties == interfaces.end() || !path.starts_with(parent + "/")) continue;
      found.push_back({path, std::move(properties->second)});
    }
    return found;
  }

  std::optional<BluezBus> bus_;
  std::string scanning_;  // the adapter's path
  std::map<std::string, Advertisement> advertised_;
};

}  // namespace

std::unique_ptr<BluetoothCentral> system_central() {
  return std::make_unique<BluezCentral>();
}

}  // namespace purnel
