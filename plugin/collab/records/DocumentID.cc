/*
 * Turns a URL into a hash by way of a plain text made of its scheme, port, server address, path
 * and query. A failure on the way yields an empty text, which passes through to the ID. Stored IDs
 * rest on the exact form of that text, so changing it, odd cases included, gives documents other
 * IDs. Two memories, one of documents and one of the last host name, spare repeated questions to
 * the name server.
 */
#include "plugin/collab/records/DocumentID.h"

#include <map>

#include "host/api/Wirola.h"
#include "plugin/collab/records/ReviewEnvironment.h"
#include "plugin/core/text/miText.h"
#include "plugin/platform/unix/Network.h"

namespace {

std::string_view textOf(EFSUrlParts::Part part) { return {part.text, std::size_t(part.length)}; }

// What is no hexadecimal digit has a value too: stored IDs depend on it.
int digitValue(char digit) {
  if (digit >= '0' && digit <= '9') return digit - '0';
  // A capital A has code 65 and gives 10. A small g ends up in the same branch and gives 48, so
  // %4g becomes code 112, the letter p.
  return digit >= 'a' && digit <= 'f' ? digit - 'a' + 10 : digit - 55;
}

std::string withoutEscapes(std::string_view path) {
  std::string plain;
  for (std::size_t i = 0; i < path.size(); ++i) {
    // An escape needs two characters after the sign: %2 at the end stays as it is. The result is
    // not read again, so %2541 becomes %41.
    const bool isEscape = path[i] == '%' && i + 2 < path.size();
    plain += isEscape ? char(digitValue(path[i + 1]) * 16 + digitValue(path[i + 2])) : path[i];
    if (isEscape) i += 2;
  }
  return plain;
}

}  // namespace

std::string CollabURL2PathFragment(std::string_view url) {
  constexpr std::size_t kLongestHostName = 255;
  const std::string whole(url);
  EFSUrlParts parts;
  if (!gWirolaHFT || whole.empty() || !Wirola::splitUrl(whole.c_str(), &parts)) return "";
  const std::string_view host = textOf(parts.host), path = textOf(parts.path), query = textOf(parts.query);
  const std::string address = host.size() > kLongestHostName ? "" : mdGetHostByName(host.empty() ? "localhost" : host);
  if (address.empty()) return "";

  std::string fragment = miStrlwr(textOf(parts.scheme)) + "/" + (host.empty() ? "_" : std::to_string(parts.port));
  fragment += "/" + address + (path.empty() || path.starts_with('/') ? "" : "/") + withoutEscapes(path);
  if (!fragment.ends_with('/')) fragment += '/';
  // The equals sign keeps a query that is just an underscore apart from no query.
  fragment += query.empty() ? "_" : "=" + std::string(query);
  // Changes the first pair alone: a//b//c becomes a/_b//c.
  if (const std::size_t slashes = fragment.find("//"); slashes != fragment.npos) fragment[slashes + 1] = '_';
  return fragment;
}

std::string CollabGetDocIDFromURL(std::string_view url) {
  const std::string fragment = CollabURL2PathFragment(url);
  return fragment.empty() ? "" : CollabHashString(fragment);
}

std::string CollabDocIDFromPathName(const CHSPathName& path) { return CollabGetDocIDFromURL(path.urlPath()); }

// Menus ask for the ID of the active document all the time, and must not wait for a name server.
std::string CollabGetDocID(PDDoc document) {
  struct Known {
    std::string url, id;
  };
  constexpr std::size_t kMostKnown = 256;
  static std::map<PDDoc, Known> all;
  if (all.size() >= kMostKnown && !all.contains(document)) all.clear();
  Known& known = all[document];
  // An empty ID is kept like any other until the URL changes, so a server that did not answer is
  // not asked again for this document.
  if (std::string url = DocumentURL(document); url != known.url) known = {url, CollabGetDocIDFromURL(url)};
  return known.id;
}

std::string mdGetHostByName(std::string_view name) {
  constexpr int kMostSeconds = 10;
  static std::string lastName, lastAddress;
  if (name == "localhost") return "127.0.0.1";
  // One name is remembered, so two that are asked in turn are resolved each time, with a limit of
  // ten seconds for each.
  if (name != lastName) {
    lastName = name;
    lastAddress = HostIsIPAddress(name) ? lastName : mdNetworkResolveHostname(lastName, kMostSeconds);
  }
  return lastAddress;
}

bool HostIsIPAddress(std::string_view name) { return name.find_first_not_of("0123456789.") == name.npos; }
