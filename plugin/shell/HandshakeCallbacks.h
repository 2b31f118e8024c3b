// What the host calls after the handshake, in this order. An answer of false leaves the plug-in
// inactive; HandshakeUnload is called in any case.
#pragma once

bool HandshakeExportTables();
bool HandshakeImportTables();
bool HandshakeInit();
bool HandshakeUnload();
