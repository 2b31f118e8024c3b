// The two sockets in the user's folder. Log-ins travel over them, so each end talks to its own user only.
//
// Their paths may be of any length. None of these sockets blocks. What fails throws CMessageException.
#pragma once

#include <sys/types.h>

#include <optional>
#include <string>

#include "synchronizer/shared/files/FileDescriptor.h"

namespace LocalSocket {

std::string commandsPath();
std::string notificationPath();

FileDescriptor connectTo(const std::string& path);  // CMessageNoChannelException when nobody listens
FileDescriptor listenAt(const std::string& path);   // in the place of a stale one

// Answers the process at the other end; none when it is another user's.
std::optional<pid_t> ownPeer(const FileDescriptor& socket);

}  // namespace LocalSocket
