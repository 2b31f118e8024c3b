// All function tables that can be asked for, the host's own and those of plug-ins.
#pragma once

#include <cstdint>
#include <string_view>

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

namespace viewer {

// Makes one of the host's own tables, e.g. makeTable("Mox", 0x00050000). Lives as long as the process.
HostTable& makeTable(const char* name, uint32_t version);

// Answers the table of that name at that version or newer, or null. A plug-in that offers the table is asked each time.
HostTable* findTable(std::string_view name, uint32_t version);

// The host calls this for an empty slot. It names table, number and operation on standard error and raises.
void reportMissingOperation(const HostTable& table, int selector, const char* operation);

// Called at the end of plug-ins, after their unload call-backs and while their code is still there. Nobody gets their
// tables any more, and the operations that they had replaced are themselves again.
void forgetTablesOfPlugins();
void forgetReplacements(HSExtension extension);

}  // namespace viewer
