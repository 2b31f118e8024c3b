#include "host/core/Tables.h"

#include <algorithm>
#include <cstdio>
#include <memory>
#include <string>
#include <vector>

#include "host/api/CoreTool.h"
#include "host/api/HavrSupport.h"
#include "host/core/Errors.h"
#include "host/core/HostStart.h"

// Answers for one table that a plug-in offers.
struct HSTableServerRec {
  std::string name;
  HavrSupport::TableProvider* provide;
  HavrSupport::ServerProcedure* release;
  HavrSupport::ServerProcedure* destroy;
  uint32_t requested = 0x00010000;  // the version that its new tables have
  std::vector<std::unique_ptr<HostTable>> tables{};
};

namespace viewer {
namespace {

std::vector<std::unique_ptr<HostTable>>& tables() {
  static auto& instance = *new std::vector<std::unique_ptr<HostTable>>;
  return instance;
}

std::vector<std::unique_ptr<HSTableServerRec>>& servers() {
  static auto& instance = *new std::vector<std::unique_ptr<HSTableServerRec>>;
  return instance;
}

bool holds(const std::vector<std::unique_ptr<HostTable>>& among, const HostTable* table) {
  return std::ranges::any_of(among, [table](const auto& known) { return known.get() == table; });
}

bool isTableValid(HFT table) {
  return table && (holds(tables(), table) || std::ranges::any_of(servers(), [table](const auto& server) {
                     return holds(server->tables, table);
                   }));
}

HSTableServer newTableServer(const char* name, HavrSupport::TableProvider* provide,
                             HavrSupport::ServerProcedure* release, HavrSupport::ServerProcedure* destroy) {
  if (!name || !provide) raise(kErrorBadParameter, "a table server needs a name and a procedure that provides it");
  return servers().emplace_back(new HSTableServerRec{name, provide, release, destroy}).get();
}

HFT newTable(HSTableServer server, int32_t) {
  if (!server) raise(kErrorBadParameter, "a table needs a server");
  return server->tables
      .emplace_back(std::make_unique<HostTable>(server->name.c_str(), server->requested, &reportMissingOperation))
      .get();
}

void setTableEntry(HFT table, int32_t selector, HostProcedure callback, int32_t) {
  if (!table || selector < 0) raise(kErrorBadParameter, "no such table or slot");
  table->setEntry(selector, callback);
}

}  // namespace

HostTable& makeTable(const char* name, uint32_t version) {
  return *tables().emplace_back(std::make_unique<HostTable>(name, version, &reportMissingOperation));
}

HostTable* findTable(std::string_view name, uint32_t version) {
  for (auto& table : tables())
    if (name == table->name() && table->version() >= version) return table.get();
  const auto server = std::ranges::find_if(servers(), [name](const auto& known) { return known->name == name; });
  if (server == servers().end()) return nullptr;
  (*server)->requested = version;
  return (*server)->provide(server->get(), version);
}

void reportMissingOperation(const HostTable& table, int selector, const char* operation) {
  char message[200];
  std::snprintf(message, sizeof message, "the host does not offer %s %d, %s", table.name(), selector, operation);
  std::fprintf(stderr, "marqel-viewer: %s\n", message);
  raise(kErrorBadState, message);
}

void forgetTablesOfPlugins() {
  while (!servers().empty()) {
    const std::unique_ptr<HSTableServerRec> server = std::move(servers().back());
    servers().pop_back();
    for (HavrSupport::ServerProcedure* procedure : {server->release, server->destroy})
      if (procedure) shielded([&] { procedure(server.get()); });
  }
}

void provideTablesOfPlugins() {
  HostTable& table = *gHavrSupportHFT;
  table.provide<HavrSupport::newTableServer, &newTableServer>();
  table.provide<HavrSupport::newTable, &newTable>();
  table.provide<HavrSupport::setTableEntry, &setTableEntry>();
  table.provide<HavrSupport::isTableValid, &isTableValid>();
  gCoreToolHFT->provide<CoreTool::requestTable,
                        [](HSAtom name, uint32_t version) -> HFT { return findTable(atomText(name), version); }>();
}

}  // namespace viewer
