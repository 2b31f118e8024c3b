// The stored cabinets of plug-ins, by section and name.
#include <map>
#include <string>
#include <utility>

#include "host/api/PreferenceTypes.h"
#include "host/api/StoredCabinets.h"
#include "host/core/cabinets/StoredCabinets.h"
#include "host/core/files/SpecialFolders.h"

namespace viewer {
namespace {

using Name = std::pair<std::string, std::string>;  // section and name

Name nameOf(const char* section, const char* name) { return {section ? section : "", name ? name : ""}; }

std::string pathOf(const Name& name) {
  return userFolder(kCabinetFolder) + "/" + escapedName(name.first) + "/" + escapedName(name.second);
}

std::map<Name, StoredCabinet>& cabinets() {
  static auto& instance = *new std::map<Name, StoredCabinet>;
  return instance;
}

StoredCabinet& cabinetOf(const char* section, const char* name) {
  const Name wanted = nameOf(section, name);
  const auto known = cabinets().find(wanted);
  return known != cabinets().end() ? known->second : cabinets().try_emplace(wanted, pathOf(wanted)).first->second;
}

HSCabinet storedCabinet(const char* section, const char* name) {
  StoredCabinet& stored = cabinetOf(section, name);
  stored.refresh();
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
