/*
 * Turns what a person typed into a path, asks the server for the version of a file, opens it, and
 * puts failures into words. The file system reports little more than an error code, so the details
 * come from takeLastOutcome, which has to be called right after the request that it is about.
 * concernsAllMethods then decides whether a refusal ends the matter or is left to the caller, and
 * raiseFor picks the text.
 */
#include "host/net/documents/RemoteFiles.h"

#include <glib.h>
#include <time.h>

#include <algorithm>

#include "host/api/HavrSupport.h"
#include "host/core/Clock.h"
#include "host/core/Errors.h"
#include "host/core/HostStart.h"
#include "host/net/InternetDates.h"
#include "host/net/requests/Clients.h"
#include "host/widgets/Alerts.h"
#include "host/widgets/Screen.h"

namespace viewer {
namespace {

constexpr const char* kIsAFolder = "This is the address of a folder.";
constexpr const char* kIsAPage =
    "The server answers with a web page. It may have moved the file, or want a log-in in a browser first.";

std::string reasonOfError(int32_t error) {
  switch (error) {
    case kEFSTimeOut:
      return "The server does not answer.";
    case kEFSServerNotFound:
      return "There is no server of that name, or the network is down.";
    case kEFSProxyRefused:
      return "The proxy cannot be reached, or it refused the connection.";
    case kEFSBadCertificate:
      return "The server's certificate is not trusted: it may not be the server that it claims to be.";
    case kEFSInvalidResponse:
      return "The server's answer was broken off, or cannot be understood.";
    // Error 0 lands here too: raiseFor passes it on when there is no status either.
    default:
      return "The server cannot be reached.";
  }
}

std::string reasonOfStatus(int32_t status) {
  switch (status) {
    case 401:
      return "The server needs a log-in, and did not get one that it accepts.";
    case 407:
      return "The proxy needs a log-in, and did not get one that it accepts.";
    case 403:
      return "The server does not permit it.";
    // It speaks of a folder, since a missing file is dealt with elsewhere: versionOfRemoteFile
    // answers nothing for it, and openRemoteFile has its own text.
    case 404:
    case 409:
      return "There is no such folder on the server.";
    case 405:
    case 501:
      return "The server takes no files at this address.";
    case 412:
      return "Somebody else has changed the file at this very moment.";
    case 423:
      return "The file is locked, by somebody else or by a viewer that did not end as it should. The lock runs out by "
             "itself, mostly within ten minutes.";
    case 413:
    case 507:
      return "The server has no room for the file.";
    default:
      // A success that was none: what it gives is not what was asked for.
      if (status < 300) return kIsAPage;
      if (status < 400) return "The server says that the file has moved to another address.";
      return "The server answered with the error " + std::to_string(status) + ".";
  }
}

// Some servers tell their own time in place of a date that lies ahead of it.
int64_t secondsOf(const RequestOutcome& outcome) {
  HSTimeRec time;
  // The two dates are compared as text. If they are equal, or both empty, the date counts as not
  // told, and isSameRemoteVersion goes by the size alone.
  const bool isTold = outcome.lastModified != outcome.date && parseInternetDate(outcome.lastModified.c_str(), &time);
  return isTold ? momentOf(time) : kNotTold;
}

struct RemoteItem {
  HSItemProperties properties;
  RequestOutcome outcome;
};

// Not every failure raises: after a 404 or 405 the item comes back, and the caller has to look at
// the outcome. The error is tested as well, since concernsAllMethods is also true for a success
// such as 207.
RemoteItem itemAt(HSPath path) {
  RemoteItem item;
  const int32_t error = HavrSupport::itemProperties(remoteFileSystem(), path, &item.properties);
  item.outcome = takeLastOutcome();
  if (error && concernsAllMethods(item.outcome)) raiseFor(item.outcome, kErrorFileInput);
  return item;
}

}  // namespace

HSFileSystem remoteFileSystem() { return HavrSupport::fileSystemOfName(atom("CHTTP")); }

void raiseFor(const RequestOutcome& outcome, int32_t code) {
  // Without a screen nobody can have declined the log-in by hand, so that case gets the ordinary
  // text.
  if (outcome.error == kEFSAborted || (outcome.wasLogInDeclined && hasScreen())) raise(kErrorNeedsNoMessage);
  raise(code,
        (outcome.error || !outcome.status ? reasonOfError(outcome.error) : reasonOfStatus(outcome.status)).c_str());
}

bool concernsAllMethods(const RequestOutcome& outcome) {
  // A status below 400 includes 0, for no answer. So 503 ends the matter, while 405 or 501 lets a
  // save go on without a lock.
  return outcome.error || outcome.status < 400 || outcome.status == 401 || outcome.status == 407 ||
         (outcome.status >= 502 && outcome.status <= 504);
}

bool isRemote(HSFileSystem fileSystem) {
  const HSAtom name = fileSystem ? HavrSupport::fileSystemName(fileSystem) : kNoAtom;
  return name == atom("CHTTP") || name == atom("QRMFileSys");
}

OwnedPath pathOfName(const std::string& name) {
  if (!looksLikeAddress(name)) return OwnedPath(newLocalPath(name), localFileSystem());
  // A "#" is part of the name, except where links put the place in a document.
  const size_t fragment = name.find(".pdf#");
  // Adding 4 keeps ".pdf" and drops the rest: "a.pdf#page=2" becomes "a.pdf", while "a#b.pdf"
  // stays whole.
  const std::optional<Address> address = Address::of(fragment == name.npos ? name : name.substr(0, fragment + 4));
  const HSFileSystem fileSystem = remoteFileSystem();
  const HSPath path =
      address ? HavrSupport::createPath(fileSystem, atom("Cstring"), address->url.c_str(), nullptr) : nullptr;
  if (!path) raise(kErrorBadParameter, "This is no valid address.");
  // Comes after the check, so that an address that is refused leaves no log-in behind.
  offerLogIn(*address);
  return OwnedPath(path, fileSystem);
}

std::string readableName(const std::string& lastPartOfURL) {
  // The query is cut off before the escapes are resolved, so an escaped question mark stays in the
  // name: "a%3Fb.pdf?x=1" gives "a?b.pdf".
  const std::string escaped = lastPartOfURL.substr(0, lastPartOfURL.find('?'));
  // The result is null if an escape stands for a slash or a line break. Then, as with bytes that
  // are not UTF-8, the escaped form is answered: "a%2Fb.pdf" stays as it is.
  const std::unique_ptr<char, void (*)(void*)> name(g_uri_unescape_string(escaped.c_str(), "/\r\n"), &g_free);
  return name && g_utf8_validate(name.get(), -1, nullptr) ? name.get() : escaped;
}

std::optional<FileVersion> versionOfRemoteFile(HSPath path) {
  const auto [item, outcome] = itemAt(path);
  if (outcome.status == 404) return std::nullopt;
  if (item.kind == kItemFolder) raise(kErrorFileAccess, kIsAFolder);
  if (item.modificationDateKnown) return FileVersion{0, 0, item.length, momentOf(item.modificationDate), 0};
  // A server without WebDAV was asked with HEAD.
  return FileVersion{0, 0, item.length > 0 ? item.length : kNotTold,
                     outcome.status == 200 ? secondsOf(outcome) : kNotTold, 0};
}

bool isRemoteFolder(HSPath path) { return itemAt(path).properties.kind == kItemFolder; }

bool isSameRemoteVersion(const FileVersion& a, const FileVersion& b) {
  // What is not told agrees with everything, so this is no true equality: size 100 without a date
  // matches size 100 at second 5 and at second 9, though those two differ.
  const auto agree = [](int64_t x, int64_t y) { return x == y || x == kNotTold || y == kNotTold; };
  return agree(a.size, b.size) && agree(a.seconds, b.seconds);
}

// To the file system a missing file is an empty one, and it has one message for all other failures.
HSFile openRemoteFile(HSFileSystem fileSystem, HSPath path, std::optional<FileVersion>& version) {
  if (fileName(fileSystem, path).empty()) raise(kErrorFileAccess, kIsAFolder);
  const QuietAlerts quiet;
  HSFile file = nullptr;
  const int32_t error = openFile(fileSystem, path, kFileRead, &file);
  const RequestOutcome outcome = takeLastOutcome();
  // Only this error gets its reason from the server's answer.
  if (error == kErrorFileNotOpened) raiseFor(outcome, error);
  if (error == kErrorFileFull) raise(error, "The server sends more than there is room for on this computer.");
  if (error) raise(error);
  if (outcome.status == 404) {
    // The open has succeeded in spite of the 404, so the file must be closed before raising.
    closeFile(file);
    raise(kErrorFileNotFound, "The server has no such file.");
  }
  // The size is that of the bytes received, and the date comes from the same answer. If this
  // function raises, the caller's version is unchanged.
  version = {0, 0, fileEnd(file), secondsOf(outcome), 0};
  return file;
}

void refuseWebPage(std::string_view bytes) {
  constexpr size_t kWhereFilesBegin = 1024;  // a PDF file may have something before its header
  std::string begin(bytes.substr(0, kWhereFilesBegin));
  // Must come before the change to lower case, which would hide the header. A PDF file that
  // mentions "<html" near its beginning passes, and so does anything that looks like neither.
  if (begin.find("%PDF-") != begin.npos) return;
  std::ranges::transform(begin, begin.begin(), &g_ascii_tolower);
  if (begin.find("<html") != begin.npos || begin.find("<!doctype html") != begin.npos)
    raise(kErrorFileNotOpened, kIsAPage);
}

}  // namespace viewer
