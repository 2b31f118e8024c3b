/*
 * Gives scripts the class FSAnnotStore, which keeps a review's comments in a folder. The
 * constructor checks its arguments and attaches a CReviewFolder to the script object as private
 * data; init and sync fetch it from there, and the finalizer deletes it. A folder that cannot be
 * used is announced to the person and makes a method's result false, whereas wrong arguments, a
 * closed document or a forbidden path raise a script error.
 */
#include "plugin/collab/stores/CHQSFSAnnotStore.h"

#include <memory>

#include "host/api/HavrSupport.h"
#include "host/api/ScriptMembers.h"
#include "plugin/collab/CHVCollabMgr.h"
#include "plugin/collab/stores/CReviewFolder.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/script/MethodChecks.h"
#include "plugin/script/QSValToCAgg.h"
#include "plugin/script/ScriptHandles.h"
#include "plugin/ui/comments/CAlert.h"
#include "resources/strings/collab-manager.h"

namespace {

using namespace members;

// The tag under which the private data is stored and fetched; the member table uses it too, so all
// of them must agree.
constexpr char kOwner[] = "CHQSFSAnnotStore";
constexpr auto kOptional = QSParameter::kOptional;
using Outcome = CReviewFolder::Outcome;

void alert(PDDoc document, StrIDS message) {
  // No message appears while the last comments are being sent.
  if (gCHVCollabMgr->isSendingLastComments()) return;
  CAlert::Message(HavrView::documentShowing(document), message, nullptr, kAlertCaution, true);
}

bool refuse(QSObject object, const char* name, QSErrorNumber number, const char* why) {
  return QSHFT::raiseError(object, name, nullptr, number, 0, why);
}

// Also false when the folder yields no file of its own, so callers need no separate test for that.
bool mayWrite(QSObject object, const CReviewFolder& folder) {
  const CHSPathName file = folder.ownFile();
  return file && QSHFT::mayWritePath(object, file.getFileSystem(), file.get(), "fdf");
}

// Answers null, with the script's error raised, when the document has closed.
CReviewFolder* folderOf(QSObject object, const char* name) {
  auto* const folder = static_cast<CReviewFolder*>(QSHFT::getPrivateData(object, kOwner));
  if (CPDDoc(folder->getPDDoc()).isValid()) return folder;
  refuse(object, name, kQSDead, "this is no store of an open document");
  return nullptr;
}

bool init(QSObject object, const char* name, QSArguments arguments, QSValue result) {
  bool ignoresOwn = false;
  const QSParameter parameters[] = {{"bIgnoreUserAnnots", &ignoresOwn, kOptional}, {}};
  if (!ParseScriptArguments(object, name, arguments, parameters)) return false;
  CReviewFolder* const folder = folderOf(object, name);
  if (!folder) return false;
  // Held in a variable so that it lasts until the method returns and covers the whole load.
  const auto receiving = gCHVCollabMgr->receivingFromStore(folder->getPDDoc());
  const bool isLoaded = folder->load(ignoresOwn) == Outcome::done;
  // A failed load is no script error: the person gets a message and the script gets false.
  if (!isLoaded) alert(folder->getPDDoc(), IDS_COLLAB_FOLDER_NOT_PRESENT);
  QSHFT::setValueBoolean(result, isLoaded);
  return true;
}

bool sync(QSObject object, const char* name, QSArguments arguments, QSValue result) {
  bool sends = true, receives = true;
  const QSParameter parameters[] = {{"bUpdateStore", &sends, kOptional}, {"bUpdateDoc", &receives, kOptional}, {}};
  if (!ParseScriptArguments(object, name, arguments, parameters)) return false;
  CReviewFolder* const folder = folderOf(object, name);
  if (!folder) return false;

  const auto receiving = gCHVCollabMgr->receivingFromStore(folder->getPDDoc());
  // Receiving goes first, and a failure there keeps anything from being sent.
  Outcome outcome = receives ? folder->receive() : Outcome::done;
  if (sends && outcome == Outcome::done) {
    // Asked only when sending, so a script that merely receives needs no right to write for this
    // call.
    if (!mayWrite(object, *folder)) {
      alert(folder->getPDDoc(), IDS_COLLAB_COULD_NOT_EXPORT);
      return refuse(object, name, kQSNotAllowed, "this script may not write into that folder");
    }
    outcome = folder->send();
  }
  // The text depends on what was asked for, not on which half failed: a merge in both directions
  // that misses the folder while receiving still shows the one for sending.
  if (outcome == Outcome::noFolder)
    alert(folder->getPDDoc(), sends ? IDS_COLLAB_NO_PATH_NAME : IDS_COLLAB_FOLDER_NOT_PRESENT);
  if (outcome == Outcome::notWritten) alert(folder->getPDDoc(), IDS_COLLAB_COULD_NOT_EXPORT);
  QSHFT::setValueBoolean(result, outcome == Outcome::done);
  return true;
}

constexpr MemberOf<ObjectWith<kOwner, kQSDead>> kMembers[] = {
    method<&init, Access::anybody>("init"),
    method<&sync, Access::anybody>("sync"),
};

CHSPathName pathOf(const std::string& text, const char* systemName) {
  const HSFileSystem system = systemName ? HavrSupport::fileSystemOfName(atomForScript(systemName)) : nullptr;
  // An unknown file system name gives an empty path and does not fall back to the default. Without
  // a name, the path is read with a null file system.
  return systemName && !system ? CHSPathName() : CHSPathName::fromDIPath(text, system);
}

bool construct(QSObject object, const char* name, QSArguments arguments, QSValue) {
  QSObject scriptedDocument = nullptr;
  HSText user = nullptr, location = nullptr;
  const char* systemName = nullptr;
  const QSParameter parameters[] = {
      {"doc", &scriptedDocument}, {"cUser", &user}, {"cDIPath", &location}, {"cFS", &systemName, kOptional}, {}};
  if (!ParseScriptArguments(object, name, arguments, parameters)) return false;
  const PDDoc document = scriptedDocument ? QSHFT::privateHandle<PDDoc>(scriptedDocument, "PDDoc") : PDDoc();
  if (!CPDDoc(document).isValid()) return refuse(object, name, kQSBadArguments, "doc must be an open document");
  if (CHSText(user).isEmpty()) return refuse(object, name, kQSBadArguments, "cUser must not be empty");

  CHSPathName path = pathOf(CHSText(location).utf8(), systemName);
  if (!path) {
    alert(document, IDS_COLLAB_FOLDER_NOT_PRESENT);
    return refuse(object, name, kQSMissing, "cDIPath and cFS name no folder");
  }
  auto folder = std::make_unique<CReviewFolder>(document, CEStr(user), std::move(path));
  // The unique_ptr still owns the folder here, so a refusal deletes it and leaves the user name
  // unchanged.
  if (!mayWrite(object, *folder)) return refuse(object, name, kQSNotAllowed, "this script may not use that folder");
  gCHVCollabMgr->setUserName(HavrView::documentShowing(document), CEStr(user));  // so that it gets all that they write
  // From here the script object owns the folder, until finalize() takes it back. It is attached
  // before the methods are added, because they use it without a test for null.
  QSHFT::setPrivateData(object, kOwner, folder.release());
  addMembers(object, kMembers);
  return true;
}

bool finalize(QSObject object) {
  // The unique_ptr deletes the folder on return, after the object has lost its pointer to it. If
  // none was attached, nothing is deleted.
  const std::unique_ptr<CReviewFolder> folder(static_cast<CReviewFolder*>(QSHFT::getPrivateData(object, kOwner)));
  QSHFT::setPrivateData(object, kOwner, nullptr);
  return true;
}

}  // namespace

void HQSFSAnnotStoreInit() {
  // The class is added to the global object of whichever context the procedure is called with, not
  // at once.
  QSHFT::registerContextProcedure(
      [](QSContext context, void*) {
        addClass<&construct, Access::anybody>(QSHFT::globalObject(context), "FSAnnotStore", &finalize);
        return true;
      },
      nullptr);
}
