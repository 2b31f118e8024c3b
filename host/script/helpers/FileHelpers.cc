/*
 * Gives trusted library scripts their helpers for documents, files, folders and mail. Each
 * function takes its arguments from a HelperCall and stores its answer in the result of that call;
 * the table at the end ties it to the name that scripts use. Where a helper takes a document,
 * call.document raises for anything else. Some failures of the file system are raised as errors,
 * while others are answered as false, zero or an empty text, so look at each helper before relying
 * on it.
 */
#include <sys/stat.h>

#include <cerrno>
#include <cstring>
#include <filesystem>
#include <memory>

#include "host/api/CurrentDocument.h"
#include "host/api/SendMail.h"
#include "host/api/viewer/FolderDialog.h"
#include "host/core/Errors.h"
#include "host/core/IdleCalls.h"
#include "host/core/cabinets/Cabinets.h"
#include "host/core/files/HarmlessFileName.h"
#include "host/net/documents/RemoteFiles.h"
#include "host/net/documents/ReviewDocuments.h"
#include "host/pdf/documents/DocumentCopy.h"
#include "host/pdf/documents/DocumentInfo.h"
#include "host/pdf/documents/Permissions.h"
#include "host/script/DocumentObjects.h"
#include "host/script/ScriptRunner.h"
#include "host/script/helpers/Helpers.h"
#include "host/view/page/ShownDocuments.h"
#include "host/widgets/Alerts.h"
#include "host/widgets/FileDialogs.h"

namespace viewer {
namespace {

namespace fs = std::filesystem;

ShownDocument& shownAt(const HelperCall& call, int32_t index) {
  return shownOf(HavrView::documentShowing(call.document(index)));
}

// --- Documents -----------------------------------------------------------------------------------

void active(const HelperCall& call) {
  // Without a current document the result is left untouched.
  if (const PDDoc document = QSHFT::currentDocument())
    call.result->content = ObjectReference(documentObject(document, DocumentSide::application));
}

void pathOfDocument(const HelperCall& call) { call.answer(shownAt(call, 0).path()); }
void nameOfDocument(const HelperCall& call) { call.answer(harmlessFileName(shownAt(call, 0).fileName())); }

void sizeOfDocument(const HelperCall& call) {
  std::error_code isElsewhere;
  const uintmax_t size = fs::file_size(shownAt(call, 0).path(), isElsewhere);
  // A document whose path leads to no local file has the size 0 instead of an error.
  call.result->content = isElsewhere ? 0.0 : double(size);
}

void mayComment(const HelperCall& call) {
  call.result->content = documentOf(call.document(0)).part<Permissions>().allows(kPermAnnotations, kPermCreate);
}

void hasFile(const HelperCall& call) { call.result->content = shownAt(call, 0).hasFile(); }

// Every save gives a file the identifiers that it lacks.
void save(const HelperCall& call) {
  const ShownDocument& shown = shownAt(call, 0);
  // Asked for just when the script sets "identified" in its second argument; a missing member
  // counts as false.
  const bool lacksIdentifier = QSHFT::valueToBoolean(call.member(1, "identified")) &&
                               identifiersOf(documentOf(shown.document())).permanent.empty();
  // Writes only if there is a reason: no file yet, changes, or a missing identifier. Otherwise the
  // answer is true without touching the file.
  call.result->content = (shown.hasFile() && !shown.isModified() && !lacksIdentifier) || saveShown(shown.handle());
}

void saveCopyOf(const HelperCall& call) {
  CopyChanges changes;
  changes.hasFreshIdentifiers = QSHFT::valueToBoolean(call.member(2, "freshIdentifiers"));
  // Any other type, a missing member too, leaves the latest change as CopyChanges has it.
  if (const QSValue latest = call.member(2, "latestChange"); QSHFT::valueType(latest) == kQSNumber)
    changes.latestChange = std::time_t(QSHFT::valueToNumber(latest));
  if (QSObject scripts = call.member(2, "scripts")->object())
    QSHFT::enumerateProperties(
        scripts,
        [](QSObject, const char* name, QSValue source, void* changes) {
          // A member with a text gives a script its source. Any other type, such as null, enters
          // the name without a source.
          static_cast<CopyChanges*>(changes)->scripts[name] =
              QSHFT::valueType(source) == kQSString ? std::optional(textOf(*source)) : std::nullopt;
          return true;
        },
        &changes);
  saveCopy(documentOf(call.document(0)), pathOfName(call.text(1)), changes);
}

void open(const HelperCall& call) { openShown(call.text(0)); }

void openForReviewLater(const HelperCall& call) {
  // The call and its arguments are over when the deferred function runs, so the address travels as
  // a string on the heap. The function takes it into a unique_ptr first, which frees it even if
  // opening fails.
  callDeferred(
      [](void* data) {
        const std::unique_ptr<std::string> url(static_cast<std::string*>(data));
        startedByPerson([&] { openForReview(*url); }, {}, "The document could not be opened for review.");
      },
      new std::string(call.text(0)));
}

// --- Files and folders ---------------------------------------------------------------------------

void exists(const HelperCall& call) {
  const OwnedPath path = pathOfName(call.text(0));
  std::error_code isHidden;
  // For local files the link itself is looked at, so a link that leads nowhere still exists. A
  // caller that seeks a free name thus does not take it for free.
  call.result->content = isRemote(path.fileSystem()) ? versionOfRemoteFile(path.get()).has_value()
                                                     : fs::exists(fs::symlink_status(call.text(0), isHidden));
}

void isFolder(const HelperCall& call) {
  const OwnedPath path = pathOfName(call.text(0));
  std::error_code isHidden;
  // Unlike the test for existence, this follows links: a link to a folder is a folder.
  call.result->content =
      isRemote(path.fileSystem()) ? isRemoteFolder(path.get()) : fs::is_directory(call.text(0), isHidden);
}

// Whoever may write into the parent may write into it, whatever the umask says.
void makeFolderLikeParent(const HelperCall& call) {
  const fs::path folder = call.text(0);
  struct stat parent = {};
  // errno belongs to whichever of the two calls failed, since mkdir is not tried after a failed
  // stat. An existing folder is an error as well.
  if (stat(folder.parent_path().c_str(), &parent) != 0 || mkdir(folder.c_str(), parent.st_mode & 0777) != 0)
    raise(kErrorFileAccess, (std::string(std::strerror(errno)) + ".").c_str());
  // With a parent of mode 02775 and a umask of 022, mkdir leaves the permissions 0755; this makes
  // them 02775, so that the group can write and its bit is passed on.
  chmod(folder.c_str(), parent.st_mode & 07777);  // a mounted share may know no modes
}

void removeFile(const HelperCall& call) {
  std::error_code error;
  // False means that nothing was removed, be it for an error or because nothing was there. An
  // empty folder is removed like a file.
  call.result->content = fs::remove(call.text(0), error);
}

void newTemporaryPath(const HelperCall& call) { call.answer(temporaryPlatformPath()); }

void chooseFolder(const HelperCall& call) {
  HSFileSystem fileSystem = nullptr;
  HSPath path = nullptr;
  const bool isChosen = HavrView::chooseFolder(OwnedText(newText(call.text(0))).get(), &fileSystem, &path);
  // An empty answer means that the person chose nothing. The temporary OwnedPath keeps the path
  // until its text has been made.
  call.answer(isChosen ? platformPath(fileSystem, OwnedPath(path, fileSystem).get()) : "");
}

void chooseFileToSave(const HelperCall& call) { call.answer(askFileToSave({}, call.text(0)).value_or("")); }

void mail(const HelperCall& call) {
  const OwnedCabinet message = newCabinet();
  // Pairs the key of the message with the member that the script uses, which differ for the
  // subject and the text. Members that are missing go in as empty texts.
  for (const auto& [key, member] :
       {std::pair{"to", "to"}, {"cc", "cc"}, {"bcc", "bcc"}, {"subject", "subj"}, {"message", "msg"}})
    HSExtra::putText(message.get(), key, newText(call.memberText(0, member)));
  // The second argument is the local path of the file to attach.
  const OwnedPath attachment(newLocalPath(call.text(1)), localFileSystem());
  HSExtra::putPath(message.get(), "attachment", attachment.fileSystem(), attachment.get());
  HSExtra::putBoolean(message.get(), "ofReview", true);
  SendMail::sendMail(message.get());
}

constexpr LibraryHelper kHelpers[] = {
    helper<active>("activeDocument"),
    helper<pathOfDocument>("pathOf"),
    helper<nameOfDocument>("nameOf"),
    helper<sizeOfDocument>("sizeOf"),
    helper<mayComment>("mayComment"),
    helper<hasFile>("hasFile"),
    helper<save>("save"),
    helper<saveCopyOf>("saveCopy"),
    helper<open>("open"),
    helper<openForReviewLater>("openForReviewLater"),
    helper<exists>("exists"),
    helper<isFolder>("isFolder"),
    helper<makeFolderLikeParent>("makeFolder"),
    helper<removeFile>("remove"),
    helper<newTemporaryPath>("temporaryPath"),
    helper<chooseFolder>("chooseFolder"),
    helper<chooseFileToSave>("chooseFileToSave"),
    helper<mail>("mail"),
};

}  // namespace

// Must run before scripts can find these helpers.
void addFileHelpers() { addLibraryHelpers(kHelpers); }

}  // namespace viewer
