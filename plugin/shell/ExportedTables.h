// The tables that Marqel offers to other plug-ins: "COMMENTS", "SOAP" and "JSTDM".
//
// Their operations are declared in host/api/, as the host's own are. One that exists is placed in
// its table by one line in ExportedTables.cc.
#pragma once

// Makes the servers. A table itself is made at its first request.
void offerExportedTables();
