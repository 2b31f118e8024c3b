#include "host/core/Tables.h"

#include <cstdio>
#include <memory>
#include <vector>

#include "host/core/Errors.h"

namespace viewer {
namespace {

std::vector<std::unique_ptr<HostTable>>& tables() {
  static auto& instance = *new std::vector<std::unique_ptr<HostTable>>;
  return instance;
}

}  // namespace

HostTable& makeTable(const char* name, uint32_t version) {
  return *tables().emplace_back(std::make_unique<HostTable>(name, version, &reportMissingOperation));
}

HostTable* findTable(std::string_view name, uint32_t version) {
  for (auto& table : tables())
    if (name == table->name() && table->version() >= version) return table.get();
  return nullptr;
}

void reportMissingOperation(const HostTable& table, int selector, const char* operation) {
  char message[200];
  std::snprintf(message, sizeof message, "the host does not offer %s %d, %s", table.name(), selector, operation);
  std::fprintf(stderr, "marqel-viewer: %s\n", message);
  raise(kErrorBadState, message);
}

}  // namespace viewer
