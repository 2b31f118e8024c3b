// The file system "CHTTP": files and folders on WebDAV servers. Its paths are URLs.
//
// An open file is a local copy: opening fetches it with GET, and closing sends it back with PUT when it was changed.
// Without a lock the server takes it only in place of the version that getItemProps has last told of.
// CHTTPFileSysImpl.cc has paths and files, CHTTPFileSysItems.cc properties, listings, locks and versions.
#pragma once

#include <map>

#include "plugin/net/filesys/CMultistatusParser.h"
#include "plugin/net/filesys/CTempFileBasedFileSysImpl.h"
#include "plugin/net/http/CHTTPFile.h"

class CHTTPFileSysImpl : public CTempFileBasedFileSysImpl {
 public:
  // --- Paths
  HSPath createPathName(HSAtom kind, const void* source, const void* extra) override;
  HSPath copyPathName(HSPath path) override;
  void disposePathName(HSPath path) override;
  char* diPathFromPath(HSPath path, HSPath base) override;
  HSPath pathFromDIPath(const char* text, HSPath base) override;  // only of an item that exists
  char* urlFromPath(HSPath path) override;
  bool isSameFile(HSClientFile file, HSPath a, HSPath b) override;
  int32_t getName(HSPath path, char* buffer, int32_t size) override;  // with its escapes
  HSPath getParent(HSPath path) override;
  HSAtom getFileSysName() override;
  int64_t getStorageFreeSpace(HSPath) override { return 0x7FFFFFFF; }

  // --- Files. One that the server does not have opens empty, and removing it is a success.
  int32_t open(HSPath path, int16_t mode, HSClientFile* file) override;
  int32_t close(HSClientFile file) override;
  int32_t hardFlush(HSClientFile file) override;  // sends it, changed or not
  HSClientFile reopen(HSClientFile file, int16_t mode, int32_t* error) override;
  int32_t remove(HSPath path) override;
  int32_t createFolder(HSPath path) override;
  int32_t removeFolder(HSPath path) override { return remove(path); }

  // --- Items
  int32_t getItemProps(HSPath path, HSItemProperties* properties) override;
  HSFolderIterator firstFolderItem(HSPath folder, HSItemProperties* properties, HSPath* item) override;
  bool nextFolderItem(HSFolderIterator iterator, HSItemProperties* properties, HSPath* item) override;
  void destroyFolderIterator(HSFolderIterator iterator) override;
  // "lock", "unlock", "checkout", "checkin", "uncheckout" and "history" answer 0 or -1. "versioning" answers the sum of
  // what the server can do: 1 lock, 2 keep versions, 4 search, 8 check out, 16 check in. "remove" removes the version
  // that getItemProps has last told of, and no other one. "isVague" answers 0 when that is known by its second only:
  // then an upload may also replace another one of the same second.
  int32_t performOpOnItem(HSPath path, const char* operation, HSCabinet parameters) override;

  virtual int32_t getClientID() { return gMarqelEFSClientID; }

 private:
  struct OpenFile;
  struct Request {
    std::string url;
    const char* method;
    std::string xml = {};
    HSStream body = nullptr;
    std::map<std::string, std::string> headers = {};
    bool onlyKnownVersion = false;  // without a lock the server refuses it for any other one
    // Gets the reply's body, only of a success; the last call has no bytes. Answers whether to go on.
    std::function<bool(std::string_view bytes)> takeReply = {};
    int64_t longestReply = 32 << 20;  // enough for a listing of 50,000 files
    const char* wantedHeader = nullptr;
  };
  struct Reply {
    int32_t status;  // an EFSError when it did not come, or not in whole
    std::string header = {}, etag = {}, lastModified = {};
  };
  using Header = std::pair<std::string, std::string>;

  static std::string urlOf(HSPath path) { return path ? reinterpret_cast<const char*>(path) : ""; }
  static HSPath newPath(const std::string& url);  // null for an empty one

  Reply doSimpleRequest(const Request& request);
  bool writeBack(OpenFile& file);
  bool isThere(OpenFile& file);  // on the server, with these contents
  void noteVersion(const std::string& url, bool exists, const std::string& etag, const std::string& lastModified);

  int32_t query(Request request, CMultistatusParser::Include include, std::vector<DAVEntry>& entries,
                bool* isWhole = nullptr);
  bool lock(const std::string& url);
  bool unlock(const std::string& url);
  bool checkIn(const std::string& url, HSCabinet properties);
  bool setItemProps(const std::string& url, const CAgg& properties);
  bool getReportProps(const std::string& url, HSCabinet history);
  int32_t getCapabilities(const std::string& url);

  std::map<std::string, std::string> lockTokens_;  // by ComparableURL
  std::map<std::string, Header> preconditions_;    // of the next upload, by ComparableURL
};

void CHTTPFileSysInit();
void CHTTPFileSysTerm();
