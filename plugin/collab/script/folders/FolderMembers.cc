/*
 * Lets scripts work with files and folders on network shares that they name by SMB URL, and
 * convert such URLs and other texts. The operations on files mount the share, turn the URL into a
 * path, act on it and answer whether that worked. Listing a folder takes several calls: the script
 * receives an object that owns a URIEnumerator and asks it for one item at a time. The test for
 * writing takes a path instead of a URL and reports some failures as script exceptions with a
 * code.
 */
#include "plugin/collab/script/folders/FolderMembers.h"

#include "host/api/HavrSupport.h"
#include "host/api/viewer/FolderDialog.h"
#include "plugin/collab/script/folders/SMBShares.h"
#include "plugin/collab/script/folders/URIEnumerator.h"
#include "plugin/core/HostStream.h"
#include "plugin/core/files/CHSFile.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/script/HQSUtil.h"
#include "plugin/script/HSStmQSObject.h"
#include "plugin/script/ScriptHandles.h"
#include "resources/strings/invitations.h"
#include "synchronizer/shared/uri/URIReference.h"
#include "synchronizer/shared/uri/UriUtils.h"

namespace collabscript {
namespace {

// Copied into a string, so the result does not depend on how long the engine keeps the argument's
// bytes.
std::string stringArgument(const MemberCall& call, const char* name) {
  const char* value = "";
  call.parse({{name, &value}});
  return value;
}

CHSText textArgument(const MemberCall& call, const char* name) {
  HSText value = nullptr;
  call.parse({{name, &value}});
  return CHSText(value);
}

// --- URIs as text ---------------------------------------------------------------------------------

void uriEncode(const MemberCall& call) {
  const std::string uri = stringArgument(call, "cURI");
  try {
    call.answer(std::string(URIReference(uri, true)));
  } catch (const IllegalURIReference&) {
    // A text that is not a legal URI reference is answered unchanged, not refused.
    call.answer(uri);
  }
}

void uriNormalize(const MemberCall& call) { call.answer(stringArgument(call, "cURI")); }
void getFdfUrl(const MemberCall& call) { call.answer(textArgument(call, "cURL")); }
void uriConvertReviewSource(const MemberCall& call) {
  call.answer(UriUtils::escape(textArgument(call, "cURL").utf8()));
}

// Answers a text with a character for each byte.
void stringToUTF8(const MemberCall& call) {
  std::u16string bytes;
  // The byte must be unsigned: "é" is C3 A9 in UTF-8 and becomes the two characters U+00C3 and
  // U+00A9. A signed char would widen C3 to U+FFC3.
  for (const unsigned char byte : textArgument(call, "ucsStr").utf8()) bytes += byte;
  call.answer(CHSText(bytes));
}

void uriToDIPath(const MemberCall& call) {
  // A URL that leads to no path gets no answer.
  if (const CHSPathName path = CollabSMBURLToPath(stringArgument(call, "cURI"))) call.answer(path.diPath());
}

// --- Shares ---------------------------------------------------------------------------------------

void browseForNetworkFolder(const MemberCall& call) {
  HSFileSystem fileSystem = nullptr;
  HSPath path = nullptr;
  // If no folder is chosen, the method ends without an answer and without an error.
  if (!HavrView::chooseFolder(CHSText(miGetZString(IDS_CHOOSE_NETWORK_FOLDER)).get(), &fileSystem, &path)) return;
  const std::optional<std::string> uri = CollabPathToSMBURL(CHSPathName::adopt(path, fileSystem));
  // A folder that has no SMB URL is an error for the script. The dereference below relies on
  // refuse not returning.
  if (!uri) call.refuse(kQSFailed, "Invalid URI path");
  call.answer(*uri);
}

void mountSMBURL(const MemberCall& call) { call.answer(CollabMountSMBURL(stringArgument(call, "cSMBURL"))); }

// This platform has neither drive letters nor a list of mounts to keep.
void convertMappedDrivePathToSMBURL(const MemberCall&) {}
void updateMountInfo(const MemberCall& call) { call.answer(true); }

// --- Files and folders on them --------------------------------------------------------------------

CHSPathName mountedPath(const std::string& uri) {
  // Mounts first, and converts only if that worked. Failure gives an empty path, which callers
  // must test before they use it; they then answer false.
  return CollabMountSMBURL(uri) ? CollabSMBURLToPath(uri) : CHSPathName();
}

void uriCreateFolder(const MemberCall& call) {
  CHSPathName path = mountedPath(stringArgument(call, "cFolderURI"));
  call.answer(path && path.createFolder(false));
}

void uriDeleteFolder(const MemberCall& call) {
  const CHSPathName path = mountedPath(stringArgument(call, "cFolderURI"));
  // The host reports success as 0, hence the comparison.
  call.answer(path && HavrSupport::removeFolder(path.getFileSystem(), path.get()) == 0);
}

void uriDeleteFile(const MemberCall& call) {
  const CHSPathName path = mountedPath(stringArgument(call, "cFileURI"));
  call.answer(path && path.rmFile());
}

// A file that is there stays whole until the new one is.
bool writeStream(QSObject data, const CHSPathName& path) {
  // The data is read to its end before replaceContents is entered, so a stream that fails midway
  // leaves the old file untouched. An exception from either step becomes the answer false.
  return guarded([&] { CHSFile::replaceContents(path, HostStream(QSObjectToRdHSStm(data)).readToEnd()); });
}

void uriPutData(const MemberCall& call) {
  const char* uri = "";
  QSObject source = nullptr;
  call.parse({{"cFileURI", &uri}, {"oData", &source}});
  // If the share cannot be mounted, the source is never read.
  const CHSPathName path = mountedPath(uri);
  call.answer(path && writeStream(source, path));
}

// --- Listing a folder -----------------------------------------------------------------------------

constexpr char kEnumerator[] = "EnumObj";

URIEnumerator* enumeratorOf(QSObject object) {
  return static_cast<URIEnumerator*>(QSHFT::getPrivateData(object, kEnumerator));
}

void uriNextFile(const MemberCall& call) {
  const URIEnumerator::Item item = enumeratorOf(call.object)->nextFile();
  // An item without a path marks the end of the listing, and the script then gets no answer.
  if (!item.path) return;
  const std::optional<std::string> uri = CollabPathToSMBURL(item.path);
  if (!uri) call.refuse(kQSFailed, "Unable to resolve path");
  // The trailing slash is how the script tells a folder from a file: a folder "docs" ends in
  // "docs/", a file "a.pdf" stays as it is.
  call.answer(item.isFolder ? *uri + "/" : *uri);
}

void uriEnumerateFiles(const MemberCall& call) {
  static constexpr MemberOf<ObjectWith<kEnumerator, kQSMissing>> kOfEnumerator[] = {
      method<uriNextFile, Access::privileged>("uriNextFile")};
  CHSPathName folder = CollabSMBURLToPath(stringArgument(call, "cFolderURI"));
  QSObject object = QSHFT::newObject(call.context(), kEngineOwns, "SharedReview", nullptr);
  if (!object) call.refuse(kQSMissing);
  // The object owns its enumerator, which lives until the engine finalizes the object. The
  // finalizer is set before the enumerator is attached, so there is no moment at which an attached
  // one would go undeleted.
  QSHFT::setFinalizer(object, [](QSObject ending) {
    delete enumeratorOf(ending);
    QSHFT::setPrivateData(ending, kEnumerator, nullptr);
    return true;
  });
  QSHFT::setPrivateData(object, kEnumerator, new URIEnumerator(std::move(folder)));
  addMembers(object, kOfEnumerator);
  call.answer(object);
}

// --- Whether a folder can be written --------------------------------------------------------------

constexpr const char* kNotValid = "Writable path is not valid";

// Leaves in two steps: the exception is first set in the engine for the script to catch, then
// Refused unwinds the C++ code of the member. Code after a call to this is not reached.
[[noreturn]] void throwException(const MemberCall& call, const char* message, int32_t errorCode) {
  const ScriptValue exception(call.context());
  HQSUtilCreateJSException(call.object, call.name, message, errorCode, exception);
  QSHFT::throwError(call.context(), ScriptObject(exception));
  throw MemberCall::Refused();
}

// Tries it with a file beside the last part of the path.
void isPathWritable(const MemberCall& call) {
  HSText given = nullptr;
  const char* fileSystemName = nullptr;
  call.parse({{"cPath", &given}, {"cFS", &fileSystemName, kOptional}});
  const std::string text = CHSText(given).utf8();
  const size_t slash = text.rfind('/');
  const HSFileSystem fileSystem = fileSystemName ? HavrSupport::fileSystemOfName(Core::atomFromText(fileSystemName))
                                                 : HavrSupport::defaultFileSystem();
  // A folder must remain before the last slash. "/C/docs/a.pdf" and "/C/docs/" both lead to a test
  // file in "/C/docs", while "/a.pdf" has its only slash at 0 and is refused.
  if (slash == text.npos || slash == 0 || !fileSystem) throwException(call, kNotValid, 1);
  const CHSPathName path =
      CHSPathName::fromDIPath(text.substr(0, slash) + "/com.tovra.havrela.commenting.writability.txt", fileSystem);
  if (!path) throwException(call, kNotValid, 1);

  constexpr int32_t kSystemOfFiles = 10;
  HSFile file = nullptr;
  // Any value but 0 is an error, and bits 16 to 23 name the system it came from. 0x400A0005 has
  // 0x0A there, which is 10, so the script gets code 1; 0x40010005 gives code 2.
  if (const int32_t error = HavrSupport::openFile(fileSystem, path.get(), kFileWrite | kFileCreate, &file))
    throwException(call, "Cannot write to path", (error >> 16 & 0xFF) == kSystemOfFiles ? 1 : 2);
  constexpr std::string_view kData = "test data";
  bool isWritten = false, isClosed = false, isRemoved = false;
  bool hasRaised = !guarded([&] {
    // A short write counts as a failure: all 9 bytes must be reported as written.
    isWritten = HavrSupport::writeFile(kData.data(), kData.size(), file) == kData.size();
    HavrSupport::flushFile(file);
  });
  // Guarded separately, so that the file is closed and removed even if writing raised. In one
  // block, an exception from writeFile would leave the handle open and the test file behind.
  hasRaised |= !guarded([&] {
    isClosed = HavrSupport::closeFile(file) == 0;
    isRemoved = path.rmFile();
  });
  // Failures after opening reach the script in two ways. If a host exception was caught, the
  // answer is false; if a step merely reported failure, a script exception with code 1 is thrown.
  // True means that writing, closing and removing all worked.
  if (!hasRaised && !(isWritten && isClosed && isRemoved)) throwException(call, kNotValid, 1);
  call.answer(!hasRaised);
}

constexpr Member kMembers[] = {
    method<browseForNetworkFolder, Access::privileged>("browseForNetworkFolder"),
    method<convertMappedDrivePathToSMBURL, Access::anybody>("convertMappedDrivePathToSMBURL"),
    method<mountSMBURL, Access::privileged>("mountSMBURL"),
    method<uriEncode, Access::privileged>("uriEncode"),
    method<uriNormalize, Access::privileged>("uriNormalize"),
    method<uriConvertReviewSource, Access::privileged>("uriConvertReviewSource"),
    method<uriToDIPath, Access::privileged>("uriToDIPath"),
    method<uriCreateFolder, Access::privileged>("uriCreateFolder"),
    method<uriDeleteFolder, Access::privileged>("uriDeleteFolder"),
    method<uriPutData, Access::privileged>("uriPutData"),
    method<uriEnumerateFiles, Access::privileged>("uriEnumerateFiles"),
    method<uriDeleteFile, Access::privileged>("uriDeleteFile"),
    method<isPathWritable, Access::privileged>("isPathWritable"),
    method<stringToUTF8, Access::privileged>("stringToUTF8"),
    method<getFdfUrl, Access::privileged>("getFdfUrl"),
    method<updateMountInfo, Access::privileged>("updateMountInfo"),
};

}  // namespace

Members FolderMembers() { return kMembers; }

}  // namespace collabscript
