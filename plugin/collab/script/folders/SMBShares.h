// Shares that are named by "smb" URIs, and the folders of this machine that stand for them:
// smb://server/share/a%20b is /server/share/a b.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "plugin/core/files/CHSPathName.h"

namespace sec {
struct Credential;
}

CHSPathName CollabSMBURLToPath(std::string_view uri, HSFileSystem fileSystem = nullptr);  // perhaps no path
std::optional<std::string> CollabPathToSMBURL(const CHSPathName& path);

// Asks for a log-in as long as the server wants another one.
bool CollabMountSMBURL(std::string_view uri);

// How a share is connected: CSMBConnector, unless a test puts in one that can succeed. Without a credential the stored
// one serves. Throws CUriConnectionException.
using ShareConnector = void(const std::string& url, const sec::Credential* credential);
extern ShareConnector* gConnectShare;
