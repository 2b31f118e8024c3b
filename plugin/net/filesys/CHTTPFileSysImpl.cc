/*
 * Carries out the host's path and file operations over HTTP. Each exchange with the server goes
 * through doSimpleRequest, which adds the lock token or the noted precondition of the URL. open
 * fills a local copy, on which reads and writes then work; writeBack uploads it for close,
 * hardFlush and reopen. The preconditions come from noteVersion, so the properties of an item have
 * to be asked for before an upload can be tied to a version.
 */
#include "plugin/net/filesys/CHTTPFileSysImpl.h"

#include <optional>

#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HostMemory.h"
#include "plugin/core/HostStream.h"
#include "plugin/core/miHVAlert.h"
#include "plugin/net/filesys/CHSFileSys.h"
#include "plugin/net/filesys/DAVPaths.h"
#include "plugin/net/http/HTTPUtils.h"
#include "resources/strings/network.h"
#include "synchronizer/shared/files/RoomOnDisk.h"

namespace {

constexpr int32_t kErrorWriteBack = 0x40010002;
constexpr int64_t kLongestFile = 10'000'000'000;  // PDF files name the places of their objects in ten digits

std::optional<CHSFileSys<CHTTPFileSysImpl>> gHTTPFileSys;

char* hostTextOrNull(const std::string& text) { return text.empty() ? nullptr : copyToHostHeap(text); }

// Requests with these methods go out without the lock token, which is needed only for changes.
bool onlyReads(std::string_view method) {
  return method == "GET" || method == "HEAD" || method == "PROPFIND" || method == "REPORT" || method == "OPTIONS";
}

}  // namespace

// The host's handle for an open file. The base with its local file is built first, then onDisk is
// opened by name, and only then is the name removed; onDisk still tells the size of the copy
// afterwards.
struct CHTTPFileSysImpl::OpenFile : TempFileRec {
  // Without a name the copy goes also when the viewer is killed.
  OpenFile() : onDisk(local.path().platformPath(), O_RDONLY) { local.path().rmFile(); }

  const FileDescriptor onDisk;
  std::string url;

  // open hands out a TempFileRec*, so the untyped handle has to become that again before the cast
  // down; the two types need not share an address.
  static OpenFile& of(HSClientFile file) { return static_cast<OpenFile&>(*static_cast<TempFileRec*>(file)); }
};

void CHTTPFileSysInit() { gHTTPFileSys.emplace(); }
void CHTTPFileSysTerm() { gHTTPFileSys.reset(); }

CHTTPFileSysImpl::Reply CHTTPFileSysImpl::doSimpleRequest(const Request& request) {
  CHTTPFile file({getClientID()}, request.url, request.method);
  if (!file) return {kEFSGeneral};
  for (const auto& [name, value] : request.headers) file.setHeader(name, value);
  if (request.method == std::string_view("GET")) file.setHeader("Cache-Control", "no-cache");  // saves stand on it
  file.setLongestReply(request.longestReply);
  if (!request.xml.empty()) file.setHeader("Content-Type", "text/xml; charset=utf-8");
  const std::string key = ComparableURL(request.url);
  // extract also removes the precondition, so it serves a single request, and is used up even if a
  // lock token is sent in its place.
  const auto known = request.onlyKnownVersion ? preconditions_.extract(key) : decltype(preconditions_)::node_type();
  // A lock goes before a precondition. For the token <opaquelocktoken:1>, UNLOCK sends it as it is
  // in Lock-Token, and PUT sends (<opaquelocktoken:1>) in If.
  if (const auto token = lockTokens_.find(key); token != lockTokens_.end()) {
    if (request.method == std::string_view("UNLOCK"))
      file.setHeader("Lock-Token", token->second);
    else if (!onlyReads(request.method))
      file.setHeader("If", "(" + token->second + ")");
  } else if (known) {
    file.setHeader(known.mapped().first, known.mapped().second);
  }
  if (!file.writeRequestBytes(request.xml) || !file.writeBody(request.body)) return {kEFSGeneral};

  int32_t failure = 0;
  if (request.takeReply)
    file.readResponseSync([&](std::string_view bytes, int32_t error) {
      // The page that comes with an error status must not reach the receiver, which would take it
      // for the file or the listing.
      if (!IsHTTPSuccess(file.status())) return false;
      failure = error;
      return !error && request.takeReply(bytes);
    });
  else
    file.awaitStatus();
  // An error while reading replaces the status, so a 200 whose body broke off is no success. A
  // receiver that stops by itself does not change the status; callers that need to know keep their
  // own flag.
  return {failure ? failure : file.status(), request.wantedHeader ? file.header(request.wantedHeader) : "",
          file.header("ETag"), file.header("Last-Modified")};
}

// --- Paths

HSPath CHTTPFileSysImpl::newPath(const std::string& url) { return reinterpret_cast<HSPath>(hostTextOrNull(url)); }

// The kind tells how source is to be read: as bytes or as a host text. extra is bytes in each
// case, and null counts as empty.
HSPath CHTTPFileSysImpl::createPathName(HSAtom kind, const void* source, const void* extra) {
  if (!source) return nullptr;
  const auto bytes = [](const void* text) { return std::string(text ? static_cast<const char*>(text) : ""); };
  const auto hostText = [](const void* text) { return CHSText(static_cast<HSText>(const_cast<void*>(text))).utf8(); };
  const auto is = [kind](const char* name) { return kind == Core::atomFromText(name); };
  if (is("Cstring") || is("DIPath")) return newPath(MakeURLFromDIPath(bytes(source), bytes(extra)));
  if (is("DIPathWithHSText")) return newPath(MakeURLFromDIPath(hostText(source), bytes(extra)));
  if (is("InFolder") || is("FolderPathName")) return newPath(MakeURLInFolder(bytes(source), bytes(extra)));
  return nullptr;
}

HSPath CHTTPFileSysImpl::copyPathName(HSPath path) { return newPath(urlOf(path)); }
void CHTTPFileSysImpl::disposePathName(HSPath path) { HSIfNotNullFree(path); }
char* CHTTPFileSysImpl::urlFromPath(HSPath path) { return hostTextOrNull(URLWithoutPassword(urlOf(path))); }
HSAtom CHTTPFileSysImpl::getFileSysName() { return CHTTP_K; }

char* CHTTPFileSysImpl::diPathFromPath(HSPath path, HSPath base) {
  return base ? hostTextOrNull(MakeDIPathFromPath(urlOf(path), urlOf(base))) : urlFromPath(path);
}

HSPath CHTTPFileSysImpl::pathFromDIPath(const char* text, HSPath base) {
  // The block frees the path on each way out but release. getItemProps asks the server, so this
  // costs a request and also notes the item's version for the next upload.
  HostBlock<HSPathRec> path(createPathName(DIPath_K, text, base));
  HSItemProperties item;
  return path && getItemProps(path.get(), &item) == 0 && item.exists ? path.release() : nullptr;
}

bool CHTTPFileSysImpl::isSameFile(HSClientFile, HSPath a, HSPath b) {
  return ComparableURL(urlOf(a)) == ComparableURL(urlOf(b));
}

int32_t CHTTPFileSysImpl::getName(HSPath path, char* buffer, int32_t size) {
  if (!path || !buffer || size <= 0) return -1;
  const std::string url = urlOf(path);
  buffer[url.copy(buffer, size_t(size) - 1, url.rfind('/') + 1)] = '\0';
  return 0;
}

HSPath CHTTPFileSysImpl::getParent(HSPath path) {
  const std::string url = urlOf(path);
  // A folder's URL with its slash needs ".." to get out, any other one just ".". At the top both
  // lead back to the same URL, and the comparison below answers null.
  const std::string parent = url.empty() ? "" : MakeURLFromDIPath(url.ends_with('/') ? ".." : ".", url);
  return RemoveTrailingSlashes(parent) == RemoveTrailingSlashes(url) ? nullptr : newPath(parent);
}

// --- Files

int32_t CHTTPFileSysImpl::open(HSPath path, int16_t mode, HSClientFile* result) {
  *result = nullptr;
  auto file = std::make_unique<OpenFile>();
  file->url = urlOf(path);
  file->mode = mode;
  if (mode & kFileRead) {
    Request get{.url = file->url, .method = "GET", .longestReply = INT64_MAX};
    // When the file is to be created or cut its old contents are not wanted; the request then only
    // shows whether the server answers.
    if (!(mode & (kFileCreate | kFileCut)))
      get.takeReply = [&](std::string_view bytes) {
        file->local.write(bytes);
        if (file->onDisk.size() > kLongestFile || !LeavesRoom(file->onDisk)) raiseHostError(kErrorFileFull);
        return true;
      };
    const int32_t status = doSimpleRequest(get).status;
    // 404 is let through: the local copy stays empty and the file appears on the server with the
    // first upload.
    if (!IsHTTPSuccess(status) && status != 404) {
      if (status != kEFSAborted) miHVAlertCode({}, kAlertCaution, kAlertOK, IDS_HTTP_UNABLE_TO_CONNECT);
      return kErrorFileNotOpened;
    }
    // Writing the download has left the position at the end.
    file->local.setPos(0);
  }
  *result = static_cast<TempFileRec*>(file.release());
  return 0;
}

// A weak tag may stand for several versions of one second, and servers refuse to compare it.
void CHTTPFileSysImpl::noteVersion(const std::string& url, bool exists, const std::string& etag,
                                   const std::string& lastModified) {
  const std::string key = ComparableURL(url);
  if (!exists) {
    // Lets the upload succeed only while there is still nothing at this URL.
    preconditions_[key] = {"If-None-Match", "*"};
  } else if (!etag.empty() && !etag.starts_with("W/")) {
    preconditions_[key] = {"If-Match", etag};
  } else if (!lastModified.empty()) {
    preconditions_[key] = {"If-Unmodified-Since", lastModified};
  } else {
    // A condition noted earlier would belong to an older version.
    preconditions_.erase(key);
  }
}

bool CHTTPFileSysImpl::writeBack(OpenFile& file) {
  if (!file.isWritable()) return true;
  // The local copy is incomplete, and sending it would replace a whole file on the server.
  if (file.hasLostBytes) return false;
  bool isSent = false;
  // An error raised inside leaves isSent false, so it counts as a failed upload.
  guarded([&] {
    const int64_t position = file.local.getPos();
    file.local.setPos(0);
    const HostStream contents(file.local.streamReadOpen());
    const int32_t status =
        doSimpleRequest({.url = file.url, .method = "PUT", .body = contents.get(), .onlyKnownVersion = true}).status;
    // 201 and 204 are believed; any other success, such as 200, has to be proved by isThere.
    isSent = status == 201 || status == 204 || (IsHTTPSuccess(status) && isThere(file));
    // The file may stay open after hardFlush or reopen, while sending and comparing have moved the
    // position.
    HavrSupport::setFilePosition(file.local.get(), position);
  });
  // After a failure changed keeps its value, so close tries again.
  if (isSent) file.changed = false;
  return isSent;
}

// Some servers answer an upload with 200; so does a gateway that answers everything with a page of its own.
// Then the file that was there before may have the same length, so the contents are compared.
bool CHTTPFileSysImpl::isThere(OpenFile& file) {
  file.local.setPos(0);
  bool isSame = true;
  const Reply reply = doSimpleRequest({.url = file.url,
                                       .method = "GET",
                                       .takeReply =
                                           [&](std::string_view bytes) {
                                             // Both sides advance together, piece by piece; the
                                             // first difference ends the download.
                                             isSame = file.local.readBytes(int32_t(bytes.size())) == bytes;
                                             return isSame;
                                           },
                                       .longestReply = INT64_MAX});
  // The position shows whether the server's file is too short: if 6 equal bytes came for a local
  // file of 10, it is 6 and the answer is false.
  return IsHTTPSuccess(reply.status) && isSame && file.local.getPos() == HavrSupport::fileEnd(file.local.get());
}

int32_t CHTTPFileSysImpl::close(HSClientFile handle) {
  // Takes the file back from the host, so it is freed however the upload ends; the handle is
  // invalid from here on.
  const std::unique_ptr<OpenFile> file(&OpenFile::of(handle));
  return !file->changed || writeBack(*file) ? 0 : kErrorFileOutput;
}

int32_t CHTTPFileSysImpl::hardFlush(HSClientFile file) { return writeBack(OpenFile::of(file)) ? 0 : kErrorWriteBack; }

// When the changes cannot be sent the file stays as it was.
HSClientFile CHTTPFileSysImpl::reopen(HSClientFile handle, int16_t mode, int32_t* error) {
  // Changes are sent only if the new mode has a flag besides kFileWrite.
  OpenFile& file = OpenFile::of(handle);
  *error = file.changed && (mode & ~kFileWrite) && !writeBack(file) ? kErrorWriteBack : 0;
  if (*error) return nullptr;
  file.local.setPos(0);
  file.mode = mode;
  return handle;
}

int32_t CHTTPFileSysImpl::remove(HSPath path) {
  const int32_t status = doSimpleRequest({urlOf(path), "DELETE"}).status;
  if ((!IsHTTPSuccess(status) && status != 404) || status == 207) return -1;  // 207 lists what had to stay
  // The lock ends with the file, and its token would otherwise go out with later requests for this
  // URL.
  lockTokens_.erase(ComparableURL(urlOf(path)));
  return 0;
}

int32_t CHTTPFileSysImpl::createFolder(HSPath path) {
  return IsHTTPSuccess(doSimpleRequest({urlOf(path), "MKCOL"}).status) ? 0 : -1;
}
