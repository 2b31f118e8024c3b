// The stored cabinets of plug-ins, by section and name.
#include <chrono>
#include <map>
#include <string>
#include <utility>

#include "host/api/PreferenceTypes.h"
#include "host/api/StoredCabinets.h"
#include "host/core/cabinets/StoredCabinets.h"
#include "host/core/files/SpecialFolders.h"

namespace viewer {
namespace {

using Clock = std::chrono::steady_clock;
using Name = std::pair<std::string, std::string>;  // section and name

Name nameOf(const char* section, const char* name) { return {section ? section : "", name ? name : ""}; }

std::string pathOf(const Name& name) {
  return userFolder(kCabinetFolder) + "/" + escapedName(name.first) + "/" + escapedName(name.second);
}

struct SharedCabinet : StoredCabinet {
  using StoredCabinet::StoredCabinet;
  Clock::time_point refreshed;
};

std::map<Name, SharedCabinet>& cabinets() {
  static auto& instance = *new std::map<Name, SharedCabinet>;
  return instance;
}

SharedCabinet& cabinetOf(const char* section, const char* name) {
  const Name wanted = nameOf(section, name);
  const auto known = cabinets().find(wanted);
  return known != cabinets().end() ? known->second : cabinets().try_emplace(wanted, pathOf(wanted)).first->second;
}

// A script makes thousands of comments in a second, and for the author of each some cabinets are asked several times:
// the disk need not be, again and again in the same moment.
HSCabinet storedCabinet(const char* section, const char* name) {
  constexpr std::chrono::milliseconds kMoment(1);
  SharedCabinet& stored = cabinetOf(section, name);
  if (const Clock::time_point now = Clock::now(); now - stored.refreshed >= kMoment) {
    stored.refresh();
    stored.refreshed = now;
  }
  return &stored.contents();
}

}  // namespace

void provideStoredCabinets() {
  HostTable& table = *gHSExtraHFT;
  table.provide<HSExtra::storedCabinet, &storedCabinet>();
  table.provide<HSExtra::writeStoredCabinet,
                [](const char* section, const char* name) { cabinetOf(section, name).write(true); }>();
  table.provide<HSExtra::forgetStoredCabinet, [](const char* section, const char* name) {
    const auto forgotten = cabinets().extract(nameOf(section, name));  // its pointers' owners may call back
  }>();
  table.provide<HSExtra::readStoredCabinet, [](const char* section, const char* name) {
    return StoredCabinet(pathOf(nameOf(section, name))).contents().copy().release();
  }>();
  table.provide<HSExtra::takeRemovedCabinets, [](const char* section, const char* name) {
    StoredCabinet& stored = cabinetOf(section, name);
    stored.refresh();
    return stored.takeRemoved().release();
  }>();
}

}  // namespace viewer
