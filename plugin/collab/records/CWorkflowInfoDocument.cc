// A record and its document: binding, naming, finding and mailing it.
#include "host/api/Pathlet.h"
#include "plugin/collab/records/CWorkflowInfo.h"
#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/collab/records/PDFFileDialogs.h"
#include "plugin/collab/records/ReviewEnvironment.h"
#include "plugin/collab/records/ReviewMail.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/core/DocumentInfo.h"
#include "plugin/core/miHVAlert.h"
#include "plugin/core/url/URLEncoding.h"
#include "plugin/core/url/URLParts.h"
#include "plugin/core/values/HSCabEntries.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/ui/comments/CAlert.h"
#include "resources/strings/offline-copies.h"

namespace {

// Ties a review record to its document, and finds, opens, names and mails that document. Opening
// tries the bound document first, then the stored remote address, then the local path, and last a
// file that the person picks. A picked file goes through the manager's moveRecord, which comes
// back to setPDDoc, where the stored place and the live values are brought up to date. The steps
// share the cabinet record_, which outlasts a closing, and document_, which is set only while the
// document is open.
bool liesOnServer(PDDoc document) {
  const HSFile file = CPDDoc(document).getFile();
  if (!file) return false;
  const std::string_view name = Core::atomText(HavrSupport::fileSystemName(CHSPathName(file).getFileSystem()));
  return name == "QRMFileSys" || name == "CHTTP" || name == "CSSO";
}

// Null for a view that is no longer live, so that callers can go on to their next way of finding
// the document.
HVDoc inFront(HVDoc view) {
  if (!HavrView::documentIsLive(view)) return {};
  HavrView::bringDocumentToFront(view);
  return view;
}

// One reference on a document.
struct OpenedDocument {
  explicit OpenedDocument(const CHSPathName& path)
      : document(PDModel::openDocumentAskingPassword(path.getFileSystem(), path.get())) {}
  ~OpenedDocument() {
    // The close may throw, and an exception that leaves a destructor would end the program.
    guarded([this] { document.close(); });
  }
  CPDDoc document;
};

// A document that is open in a window keeps it; a second one is not made.
HVDoc viewOf(PDDoc document) {
  const HVDoc shown = CPDDoc(document).getHVDoc();
  return shown ? shown : HavrView::openDocument(document);
}

}  // namespace

// --- Binding -----------------------------------------------------------------------------------------

void CWorkflowInfo::setPDDoc(PDDoc document) {
  if (!document) guarded([this] { updateInfo(); });  // whatever fails, no closed document stays bound
  if (getWorkflowType() == kSharedReview) {
    bool mayLackComments = true;  // while it is open: a crash leaves it so
    // Read through document_, so this has to come before the new value is assigned. A file closed
    // without unsaved changes stores false; with changes, or when the flags cannot be read, it
    // stays true.
    if (!document) guarded([&] { mayLackComments = PDModel::documentFlags(document_) & kDocNeedsSave; });
    HSExtra::putBoolean(record_, "lacksComments", mayLackComments);
  }
  document_ = document;
  if (!document) return;
  const WorkflowType type = getWorkflowType();
  // The last argument picks address or path. A shared review whose file lies on a local disk gets
  // its path, the same review on one of the server file systems its address.
  CWorkflowMgr::setPathInfoForDoc(document, record_,
                                  type == kBrowserReview || (type == kSharedReview && liesOnServer(document)));
  updateOnlineInfo();
}

void CWorkflowInfo::changePDDoc(PDDoc document) {
  // A shared review keeps its document ID when it moves; other kinds take the ID of the new file,
  // and their proxies are changed with them.
  CWorkflowMgr::get().moveRecord(*this, document, getWorkflowType() == kSharedReview);
}

void CWorkflowInfo::setOriginalDoc() {
  if (!document_) return;
  HSCabPutBytes(record_, "originalInstanceID", fileIdentifierOf(document_, FileIdentifier::instance));
  broadcast();
}

bool CWorkflowInfo::isOriginalDoc() const {
  // False also when the document is closed or no master copy was noted; shouldCheckOriginalDoc
  // tells the latter apart.
  return document_ && shouldCheckOriginalDoc() &&
         HSCabBytes(record_, "originalInstanceID") == fileIdentifierOf(document_, FileIdentifier::instance);
}

bool CWorkflowInfo::lacksComments() const { return HSExtra::booleanEntry(record_, "lacksComments", false); }

bool CWorkflowInfo::shouldCheckOriginalDoc() const { return HSExtra::hasEntry(record_, "originalInstanceID"); }

// --- Proxies -----------------------------------------------------------------------------------------

void CWorkflowInfo::addProxy(PDDoc document) { addProxy(DocIdentity::of(document)); }

void CWorkflowInfo::addProxy(const DocIdentity& identifiers) {
  // One identifier is enough to know a copy by; without both, nothing could be matched later.
  if (identifiers.permanentID.empty() && identifiers.instanceID.empty()) return;
  CDocDataStore& store = CWorkflowMgr::get().store_;
  HSCabinet proxy = nullptr;
  store.visitDocs([&](HSCabinet record, const DocIdentity& known) {
    // Both identifiers must be equal. A proxy that is found is pointed at this record instead of
    // adding a second, so a copy leads to one review, the latest.
    if (CWorkflowMgr::isProxy(record) && known.permanentID == identifiers.permanentID &&
        known.instanceID == identifiers.instanceID)
      proxy = record;
    return !proxy;
  });
  if (!proxy) proxy = store.addDoc(DocIdentity{"", identifiers.permanentID, identifiers.instanceID});
  // The manager looks this value up as a document ID, so it must change whenever the ID of the
  // record does; moveRecord sees to that.
  HSCabPutString(proxy, "reviewProxy", HSCabString(record_, "localID"));
  broadcast();
}

DocIdentity CWorkflowInfo::getProxy() const {
  const HSCabinet proxy = CWorkflowMgr::get().findFirstProxy(HSCabString(record_, "localID"));
  return proxy ? CDocDataStore::identityOf(proxy) : DocIdentity();
}

// --- Names -------------------------------------------------------------------------------------------

CHSText CWorkflowInfo::getTitle(PDDoc document) {
  CHSText title;
  // When reading the title fails, the address is not tried either and the answer is an empty text.
  guarded([&] {
    title = documentInfoTitle(document);
    if (title.isEmpty()) title = URLWithoutLogin(DocumentURL(document));
  });
  return title;
}

CEStr CWorkflowInfo::getDocName(PDDoc copy) const {
  // The name of the given copy wins, even for an approval. A copy without a file falls through to
  // the names in the record.
  if (const HSFile file = copy ? CPDDoc(copy).getFile() : HSFile()) return CHSPathName(file).getFilename();
  if (getWorkflowType() == kApproval) return "";
  const CHSPathName path = getLocalPath();
  return path ? CEStr(path.getFilename()) : getRemoteDocName();
}

CEStr CWorkflowInfo::getRemoteDocName() const {
  const std::string url = getRemoteURL();
  miUrlParts parts;
  if (miCrackUrl(url, parts) != kURLDone) return "";
  // The path "/plans/My%20Plan.pdf" gives "My Plan.pdf". Without a slash, rfind gives npos, and
  // adding 1 wraps to 0, so the whole path is taken. A path that ends in a slash leaves no name,
  // and the whole address is answered.
  const std::string_view name = parts.path.substr(parts.path.rfind('/') + 1);
  return name.empty() ? url : PercentDecodeURL(name);
}

// --- Opening and mailing -----------------------------------------------------------------------------

HVDoc CWorkflowInfo::openForCollab(bool ask) {
  if (const HVDoc view = document_ ? inFront(viewOf(document_)) : HVDoc()) return view;
  if (const std::string url = getRemoteURL(); !url.empty()) {
    const PTTargetWindow newWindow;
    Pathlet::openUrlInBrowser(url.c_str(), &newWindow);
    return {};
  }
  if (const CHSPathName path = getLocalPath(); path.isExistingFile())
    return inFront(HavrView::openFile(path.getFileSystem(), path.get(), nullptr));
  if (!ask) return {};
  return askForDocument();
}

// Asks the person where the document is. This record may be removed while a dialog is open, so it is found again by its
// ID.
HVDoc CWorkflowInfo::askForDocument() {
  const std::string id = getDocID();
  if (miHVAlertCode({}, kAlertQuestion, kAlertYesNo, IDS_NO_REVIEW_DOC_BROWSE) != HVAnswer::yes) return {};
  CWorkflowMgr& records = CWorkflowMgr::get();
  while (const CHSPathName path = ShowPDFOpenDialog()) {
    HVDoc view = HavrView::documentOfFile(path.getFileSystem(), path.get());
    // Lives for one round of the loop: long enough for viewOf to open a window on the document,
    // while a file that is turned down is released before the next dialog.
    std::optional<OpenedDocument> opened;
    if (!view && !guarded([&] { opened.emplace(path); })) {
      HavrView::showErrorAlert({}, Core::errorCode());
      continue;
    }
    const PDDoc document = view ? HavrView::modelDocumentOf(view) : PDDoc(opened->document);
    CWorkflowInfo* const self = records.findInfoForDocID(id);
    if (!self) return {};
    const CWorkflowInfo* const other = records.findInfoForDoc(document);
    // A shared review may be found by the permanent identifier alone, so such a match does not
    // prove that the file is taken. A match of another kind does, and the person has to choose
    // again.
    if (other && other != self && other->getWorkflowType() != kSharedReview) {
      CAlert::Message({}, IDS_FILE_IS_ALREADY_A_REVIEW, nullptr, kAlertCaution, true);
      continue;
    }
    self->changePDDoc(document);
    if ((view = inFront(viewOf(document)))) return view;
  }
  return {};
}

bool CWorkflowInfo::returnToInitiator(const CHSText& subject, const CHSText& message, PDDoc copy) {
  ReviewMail mail{.to = CHSText(HSExtra::textEntry(record_, "from")),
                  .subject = subject,
                  .message = message,
                  .attached = this,
                  .copy = copy};
  // Without an initiator there is nobody to write to, and with neither an open document nor a
  // local path the record has no file to send.
  if (mail.to.isEmpty() || (!document_ && !getLocalPath())) return false;
  // The name is that of the copy when one is given, so "Comments on %docname%" becomes "Comments
  // on Plan.pdf" for the file that is really sent.
  for (CHSText* text : {&mail.subject, &mail.message}) text->replace("%docname%", getDocName(copy).utf8());
  return SendReviewMail(mail);
}
