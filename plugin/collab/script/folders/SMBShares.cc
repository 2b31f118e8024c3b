/*
 * Translates between "smb" URIs and local paths, and connects shares. The translations touch no
 * server and answer with no value for what they cannot express. CollabMountSMBURL alternates
 * between a try through gConnectShare and a question for a log-in.
 */
#include "plugin/collab/script/folders/SMBShares.h"

#include "plugin/net/http/CredentialPrompt.h"
#include "synchronizer/shared/uri/CSMBConnector.h"
#include "synchronizer/shared/uri/UriUtils.h"

namespace {

constexpr uint16_t kUnauthorized = 401;

void connectShare(const std::string& url, const sec::Credential* credential) {
  credential ? CSMBConnector(url, *credential) : CSMBConnector(url);
}

// Answers false when the server wants another log-in.
bool isAccepted(const std::string& url, const sec::Credential* credential) {
  try {
    gConnectShare(url, credential);
    return true;
  } catch (const CUriConnectionException& failure) {
    // Only 401 can be helped by another log-in; other failures go up to the caller and end the
    // loop there.
    if (failure.status != kUnauthorized) throw;
    return false;
  }
}

}  // namespace

ShareConnector* gConnectShare = &connectShare;

CHSPathName CollabSMBURLToPath(std::string_view text, HSFileSystem fileSystem) try {
  if (text.empty()) return {};
  const URIReference uri(text, true);
  const std::string server = uri.authority.isSpecified() ? "/" + uri.hostAndPort() : "";
  const std::string path = UriUtils::unescape(server + std::string(uri.path));
  // A "%00" in the URI becomes a null byte once unescaped, and such a text gives no path.
  return path.find('\0') == path.npos ? CHSPathName::fromDIPath(path, fileSystem) : CHSPathName();
} catch (const std::runtime_error&) {
  return {};
}

// What is escaped here would lead to another file when the URI is read again.
std::optional<std::string> CollabPathToSMBURL(const CHSPathName& path) {
  const std::string name = path.platformPath();
  if (!name.starts_with('/')) return std::nullopt;
  std::string uri = "smb:/";
  for (const char byte : name)
    std::string_view("%?#").find(byte) == name.npos ? uri += byte
                                                    : uri += UriUtils::escapeChar(byte, UriUtils::Digits::upper);
  return uri;
}

bool CollabMountSMBURL(std::string_view text) try {
  const URIReference uri(text, true);
  sec::Credential credential(uri, "smb");
  // The first try passes null, so that the stored log-in is used before the person is asked.
  for (bool isStored = true; !isAccepted(std::string(uri), isStored ? nullptr : &credential);)
    if (askForCredential(credential, isStored) != CredentialAnswer::kGiven) return false;
  return true;
} catch (const std::runtime_error&) {
  return false;
}
