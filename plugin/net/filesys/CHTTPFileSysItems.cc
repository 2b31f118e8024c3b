// What the WebDAV file system knows of items: their properties, the contents of folders, locks and versions.
#include <algorithm>

#include "plugin/core/CLazyAtom.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/net/filesys/CHTTPFileSysImpl.h"
#include "plugin/net/filesys/DAVPaths.h"
#include "plugin/net/http/HTTPUtils.h"
#include "plugin/xml/EntityEncode.h"

namespace {

using Include = CMultistatusParser::Include;

constexpr const char* kReportBody =
    R"(<?xml version="1.0" encoding="utf-8" ?><D:version-tree xmlns:D="DAV:"><D:prop><D:version-name/>)"
    R"(<D:creator-displayname/><D:comment/></D:prop></D:version-tree>)";
constexpr const char* kLockBody =
    R"(<?xml version="1.0" encoding="utf-8"?><D:lockinfo xmlns:D="DAV:"><D:lockscope><D:exclusive/></D:lockscope>)"
    R"(<D:locktype><D:write/></D:locktype><D:owner><D:href>https://marqel.invalid/</D:href></D:owner></D:lockinfo>)";

// What a folder iterator points to: the whole listing, fetched at once, and the index of the entry
// to hand out next.
struct Listing {
  std::vector<DAVEntry> entries;
  size_t next = 0;
};

int32_t resultOf(bool isDone) { return isDone ? 0 : -1; }

}  // namespace

// --- Properties and listings

// Sends the request, reads the entries of its reply, and answers the status.
int32_t CHTTPFileSysImpl::query(Request request, Include include, std::vector<DAVEntry>& entries, bool* isWhole) {
  CMultistatusParser parser(request.url, include);
  bool isWellFormed = true;
  // The last call has no bytes and tells the parser that the document ends. Malformed XML answers
  // false, which stops the transfer.
  request.takeReply = [&](std::string_view bytes) { return isWellFormed = parser.parse(bytes, bytes.empty()); };
  // Depth 1 asks for the item and its direct children; include then decides which of them become
  // entries.
  if (request.method == std::string_view("PROPFIND")) request.headers["Depth"] = "1";
  const int32_t status = doSimpleRequest(request).status;
  // On any other status the caller's vector stays as it was.
  if (IsHTTPSuccess(status)) entries = std::move(parser.entries);
  // Needed besides the status, which is still 207 when the parser has stopped halfway.
  if (isWhole) *isWhole = isWellFormed;
  return status;
}

// Asks with PROPFIND, and with HEAD where the server does not know that method. Each answer, "not
// there" included, is passed to noteVersion and so sets the condition for the next upload.
int32_t CHTTPFileSysImpl::getItemProps(HSPath path, HSItemProperties* properties) {
  const std::string url = urlOf(path);
  std::vector<DAVEntry> entries;
  int32_t status = query({url, "PROPFIND"}, Include::kOnlyQueried, entries);
  const bool isPlainServer = status == 405 || status == 501;
  Reply plain{};
  if (isPlainServer) status = (plain = doSimpleRequest({url, "HEAD"})).status;
  // 404 is an answer too: the item does not exist. A PROPFIND has to give 207, so a page sent with
  // 200 counts as a failure.
  const bool isAnswer = status == 404 || (isPlainServer ? IsHTTPSuccess(status) : status == 207);
  if (!isAnswer) return -1;
  // Empty after a 404, after HEAD, or when a 207 does not tell of the item itself. In the last
  // case there is neither tag nor date, and noteVersion drops the old condition. Only exists is
  // set here; the other properties keep what the caller put there.
  if (entries.empty()) {
    properties->exists = isPlainServer && status == 200;
    noteVersion(url, status != 404, plain.etag, plain.lastModified);
  } else {
    *properties = entries.front().properties;
    noteVersion(url, true, entries.front().etag, entries.front().lastModified);
  }
  return 0;
}

// Many servers answer a folder's URL without its last "/" with a redirect.
HSFolderIterator CHTTPFileSysImpl::firstFolderItem(HSPath folder, HSItemProperties* properties, HSPath* item) {
  auto listing = std::make_unique<Listing>();
  // Slashes at the end are removed first, so that there is exactly one.
  const Request request{std::string(RemoveTrailingSlashes(urlOf(folder))) + '/', "PROPFIND"};
  bool isWhole = false;  // a file that is missing from the answer would count as deleted
  if (query(request, Include::kAllButQueried, listing->entries, &isWhole) != 207 || !isWhole) return nullptr;
  // Hands out the first entry and moves on, so the host's first call of nextFolderItem gets the
  // second one.
  nextFolderItem(reinterpret_cast<HSFolderIterator>(listing.get()), properties, item);
  // From here the host owns the listing, until destroyFolderIterator deletes it.
  return reinterpret_cast<HSFolderIterator>(listing.release());
}

bool CHTTPFileSysImpl::nextFolderItem(HSFolderIterator iterator, HSItemProperties* properties, HSPath* item) {
  Listing& listing = *reinterpret_cast<Listing*>(iterator);
  if (listing.next == listing.entries.size()) return false;
  const DAVEntry& entry = listing.entries[listing.next++];
  if (properties) *properties = entry.properties;
  // Each item gets a newly allocated path, which does not depend on the iterator.
  if (item) *item = newPath(entry.url);
  return true;
}

void CHTTPFileSysImpl::destroyFolderIterator(HSFolderIterator iterator) { delete reinterpret_cast<Listing*>(iterator); }

// --- Locks and versions

int32_t CHTTPFileSysImpl::performOpOnItem(HSPath path, const char* name, HSCabinet parameters) {
  const std::string url = urlOf(path);
  // A null name becomes an empty one, matches nothing below and ends as -1.
  const std::string_view operation = name ? name : "";
  if (operation == "lock") return resultOf(lock(url));
  if (operation == "unlock") return resultOf(unlock(url));
  // Differs from the plain remove by sending the noted precondition, and by counting a 404 as a
  // failure.
  if (operation == "remove")
    return resultOf(IsHTTPSuccess(doSimpleRequest({.url = url, .method = "DELETE", .onlyKnownVersion = true}).status));
  if (operation == "isVague") {
    const auto known = preconditions_.find(ComparableURL(url));
    return resultOf(known != preconditions_.end() && known->second.first == std::string_view("If-Unmodified-Since"));
  }
  if (operation == "checkout") {
    // Puts the item under version control first, as only such an item can be checked out. Its
    // status is not looked at; that of CHECKOUT decides.
    doSimpleRequest({url, "VERSION-CONTROL"});
    return resultOf(doSimpleRequest({url, "CHECKOUT"}).status == 200);
  }
  if (operation == "checkin") return resultOf(checkIn(url, parameters));
  if (operation == "uncheckout") return resultOf(doSimpleRequest({url, "UNCHECKOUT"}).status == 200);
  if (operation == "history") return resultOf(getReportProps(url, parameters));
  return operation == "versioning" ? getCapabilities(url) : -1;
}

// The lock runs out by itself, so that a crash locks nothing for good.
bool CHTTPFileSysImpl::lock(const std::string& url) {
  if (lockTokens_.contains(ComparableURL(url))) unlock(url);  // ours, from when the server could not be reached
  const Reply reply = doSimpleRequest({.url = url,
                                       .method = "LOCK",
                                       .xml = kLockBody,
                                       .headers = {{"Timeout", "Second-600"}},
                                       .wantedHeader = "Lock-Token"});
  // 201 comes when the URL had nothing yet and the lock has created an empty file there.
  if (reply.status != 200 && reply.status != 201) return false;
  // Kept in angle brackets, as both headers of doSimpleRequest need it: opaquelocktoken:1 is
  // stored as <opaquelocktoken:1>.
  if (!reply.header.empty())
    lockTokens_[ComparableURL(url)] = reply.header.starts_with('<') ? reply.header : '<' + reply.header + '>';
  return true;
}

bool CHTTPFileSysImpl::unlock(const std::string& url) {
  const int32_t status = doSimpleRequest({url, "UNLOCK"}).status;
  // Without an answer from the server the token stays, so that lock can release the old lock
  // later. After a 409 it is dropped, though the result is false.
  if (status > 0 && status != 423) lockTokens_.erase(ComparableURL(url));  // 423: an upload that was cut off holds it
  return status == 204;
}

bool CHTTPFileSysImpl::checkIn(const std::string& url, HSCabinet properties) {
  if (doSimpleRequest({url, "VERSION-CONTROL"}).status != 200) return false;
  // Has to come before CHECKIN, which makes the new version from the state of that moment. A
  // refused comment does not stop the check-in.
  if (properties) setItemProps(url, HSCab2CAgg(properties));
  return doSimpleRequest({url, "CHECKIN"}).status == 201;
}

bool CHTTPFileSysImpl::setItemProps(const std::string& url, const CAgg& properties) {
  // The comment is encoded below, since a "<" or "&" in it would break the XML.
  std::string body = R"(<?xml version="1.0" ?><D:propertyupdate xmlns:D="DAV:"><D:set><D:prop>)";
  if (properties.has(Comment_K))
    body += "<D:comment>" + EntityEncode(properties[Comment_K].toEStr()).utf8() + "</D:comment>";
  return IsHTTPSuccess(doSimpleRequest({url, "PROPPATCH", body + "</D:prop></D:set></D:propertyupdate>"}).status);
}

bool CHTTPFileSysImpl::getReportProps(const std::string& url, HSCabinet history) {
  std::vector<DAVEntry> entries;
  if (!history || !IsHTTPSuccess(query({url, "REPORT", kReportBody}, Include::kAll, entries))) return false;
  CAgg::Vector versions;
  // Each version is the entry's extra values with its URL added; only extra is moved from, so
  // entry.url is still whole.
  for (DAVEntry& entry : entries) versions.emplace_back(std::move(entry.extra))[URL_K] = entry.url;
  HSExtra::mergeCabinet(history, CAgg2HSCab(std::move(versions)).get(), HSExtra::kMergeReplace);
  return true;
}

int32_t CHTTPFileSysImpl::getCapabilities(const std::string& url) {
  const Reply reply = doSimpleRequest({.url = url, .method = "OPTIONS", .wantedHeader = "Allow"});
  // A failure answers 0, "can do nothing", and not -1, as the result is a sum of bits.
  if (!IsHTTPSuccess(reply.status)) return 0;
  const std::vector<CEStr> methods = split(reply.header, ",");
  // Compares whole names, so UNLOCK alone does not pass for LOCK. A server that allows LOCK,
  // UNLOCK and CHECKOUT gives 1 + 8 = 9; REPORT without VERSION-CONTROL adds nothing.
  const auto allows = [&](const char* method) { return std::ranges::find(methods, CEStr(method)) != methods.end(); };
  return (allows("LOCK") && allows("UNLOCK")) + 2 * (allows("REPORT") && allows("VERSION-CONTROL")) +
         4 * allows("SEARCH") + 8 * allows("CHECKOUT") + 16 * allows("CHECKIN");
}
