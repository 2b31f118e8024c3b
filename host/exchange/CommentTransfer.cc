/*
 * Carries comments between documents and files: out into FDF, in from FDF or from another PDF,
 * started by a dialog, a script or the opening of a comment file. Three hooks, set from outside,
 * do the work on the FDF objects; the code here checks permissions, asks the person, guards the
 * document during the change and tells of the outcome. Opening a comment file goes through
 * reviewOf(), documentFor() if no review names a shown document, importFrom() and last the file's
 * scripts. Refusals and cancels travel as raised errors, and kErrorNeedsNoMessage means that
 * nothing more is to be said.
 */
#include <cstdio>
#include <filesystem>
#include <functional>
#include <utility>

#include "host/api/viewer/CommentFiles.h"
#include "host/api/viewer/LongWork.h"
#include "host/api/viewer/TypedComments.h"
#include "host/api/viewer/WholeChange.h"
#include "host/core/Errors.h"
#include "host/core/files/FileInPieces.h"
#include "host/core/files/OwnedPath.h"
#include "host/exchange/ExchangeStart.h"
#include "host/net/Address.h"
#include "host/net/documents/RemoteFiles.h"
#include "host/net/documents/ReviewDocuments.h"
#include "host/pdf/CommentFile.h"
#include "host/pdf/annotations/AnnotationExchange.h"
#include "host/pdf/annotations/Annotations.h"
#include "host/pdf/documents/Permissions.h"
#include "host/pdf/objects/ObjectDocuments.h"
#include "host/script/DocumentScripts.h"
#include "host/script/helpers/Helpers.h"
#include "host/view/PasswordDialog.h"
#include "host/view/page/ShownDocuments.h"
#include "host/view/window/Windows.h"
#include "host/widgets/Alerts.h"
#include "host/widgets/FileDialogs.h"

namespace viewer {
namespace {

namespace fs = std::filesystem;
using HavrViewUserInterface::LongWork;

// One hook of each kind, replaced by the next that is set. Without the export hook nothing is
// written, without the import hook no FDF comments come in, and without the opened hook a file
// counts as belonging to no review.
FDFHook *gOpenedHook = nullptr, *gImportHook = nullptr, *gExportHook = nullptr;

constexpr int kGoOn = 1, kCancel = 2, kLook = 3;

std::string quotedName(const std::string& path) { return "\"" + fs::path(path).filename().string() + "\""; }

// Answers the button that was pressed. If there is nobody to ask, this raises with the reason for the question.
int ask(HVDoc document, const std::string& reason, const std::string& detail, std::vector<AlertButton> buttons) {
  if (!canAsk()) raise(kErrorGeneric, reason.c_str());
  Alert alert{document, "", kAlertQuestion, reason, detail, std::move(buttons)};
  return showAlert(alert);
}

// Element 0 is the permanent half of a PDF's /ID, element 1 the half that changes with saving. The
// answer is raw bytes, cut to the length that was reported, and not text to show.
std::string identifierOf(PDDoc document, int32_t element) {
  std::string bytes(1024, '\0');
  bytes.resize(size_t(PDModel::documentIdentifier(document, element, reinterpret_cast<uint8_t*>(bytes.data()), 1024)));
  return bytes;
}

bool permits(PDDoc document, PDPermissionOperation operation) {
  return documentOf(document).part<Permissions>().allows(kPermAnnotations, operation);
}

// --- Out -----------------------------------------------------------------------------------------

void requireExport(PDDoc document) {
  if (!permits(document, kPermExport)) raise(kErrorBadState, "The document does not allow that.");
}

// Answers false, and writes no file, when the document has no comments that may leave it.
bool exportTo(const std::string& path, PDDoc document) {
  requireExport(document);
  // Ends the typing first, so that the hook finds the comment that is still being written.
  HavrViewUserInterface::endTyping(document);
  const LongWork work(HavrView::documentShowing(document), "Exporting the comments");
  // The destructor closes the hook's FDF on every way out, also when writing raises.
  struct Record : FDFHookRecord {
    ~Record() {
      if (fdf) closeObjectDocument(fdf);
    }
  } record{{.document = document, .flags = kFDFWithComments | kFDFKeepsNames}};
  if (gExportHook) gExportHook(&record);
  if (!record.fdf) return false;
  ObjectStore& store = ObjectStore::of(record.fdf);
  QPDFObjectHandle fdf = store.pdf().getRoot().getKey("/FDF");
  if (!fdf.isDictionary() || !fdf.hasKey("/Annots")) return false;
  // The document's own identifier goes into the file, so that shownWithIdentifier() can find the
  // open document when the file comes back. If the document has none, the file's /ID is left as
  // the hook made it.
  if (const std::string permanent = identifierOf(document, 0); !permanent.empty())
    fdf.replaceKey("/ID", QPDFObjectHandle::newArray({QPDFObjectHandle::newString(permanent),
                                                      QPDFObjectHandle::newString(identifierOf(document, 1))}));
  FileInPieces file(path);
  writeObjects(store, "%FDF-1.2", [&](std::string_view piece) {
    // Asked before each piece, so that a stop takes effect in the middle of a long file; finish()
    // is then not reached.
    if (LongWork::isToStop()) raise(kErrorNeedsNoMessage);
    file.write(piece);
  });
  return file.finish(true);
}

void exportWithDialog(HVDoc document) {
  const PDDoc model = shownOf(document).document();
  // Checked before any dialog, so that nobody chooses a file name in vain.
  requireExport(model);
  HavrViewUserInterface::endTyping(model);  // it may be the first comment
  const auto tellOfNone = [&] { showMessage(document, kAlertNote, "This document has no comments to export."); };
  if (countComments(documentOf(model)) == 0) return tellOfNone();
  const std::string proposed = fs::path(shownOf(document).proposedPath()).replace_extension(".fdf");
  const std::optional<std::string> path = askCommentFileToSave(document, proposed);
  if (!path) return;
  if (!exportTo(*path, model)) return tellOfNone();
  showInWindow(document, "The comments were exported to " + quotedName(*path) + ".");
}

// Serves scripts with rights. Answers false, and writes no file, when there are no comments that may leave the
// document.
void saveComments(const HelperCall& call) {
  const PDDoc document = call.document(0);
  // Tests the permission beforehand, so that a script gets false where exportTo() would raise.
  call.result->content = permits(document, kPermExport) && exportTo(call.text(1), document);
}

// --- In ------------------------------------------------------------------------------------------

// Tells what an import has replaced or left out: words that somebody has read here, or expects to come, are not to go
// without notice.
std::string textOf(const ImportConflicts& conflicts) {
  // Gives nothing for 0, "One comment was ..." for 1 and "3 comments were ..." for 3.
  const auto line = [](int32_t count, const char* one, const char* several) {
    std::string text;
    if (count == 0) return text;
    text = count == 1 ? "One comment" : std::to_string(count) + " comments";
    text.append(" ").append(count == 1 ? one : several);
    return text;
  };
  const std::string replaced =
      line(conflicts.replaced, "was replaced by a later version with other words. Undo brings it back.",
           "were replaced by later versions with other words. Undo brings them back.");
  const std::string leftOut = line(conflicts.leftOut, "was left out: the document has a later version of it.",
                                   "were left out: the document has later versions of them.");
  return replaced + (replaced.empty() || leftOut.empty() ? "" : "\n\n") + leftOut;
}

// A line in the window is enough when all went well or all was known already. A dialog comes when
// words were replaced or left out, or when nothing came in. Comments counted in `met.kept` are new
// ones, so they make the import a success even if the caller says that none came in.
void tellOfImport(HVDoc document, const std::string& path, bool anyCameIn, const ImportConflicts& met) {
  const std::string conflicts = textOf(met);
  std::string done = "The comments of " + quotedName(path) + " were imported.";
  if (met.kept > 0) {
    anyCameIn = true;
    done += met.kept == 1 ? " One new comment keeps words that gave way to others."
                          : " " + std::to_string(met.kept) + " new comments keep words that gave way to others.";
  }
  if (anyCameIn && conflicts.empty()) return showInWindow(document, done);
  if (anyCameIn) return showMessage(document, kAlertNote, done, conflicts);
  if (conflicts.empty() && met.known > 0)
    return showInWindow(document, "The document has the comments of " + quotedName(path) + " already.");
  showMessage(document, kAlertNote, "No comments were imported.",
              conflicts.empty() ? quotedName(path) + " has none that fit." : conflicts);
}

// `beyond`: how many comments have no page here.
bool acceptsPlaces(HVDoc document, int beyond, bool hasOtherPages = false) {
  if (beyond == 0 && !hasOtherPages) return true;
  const std::string reason = hasOtherPages ? "This document has got or lost pages since it was sent for review."
                             : beyond == 1
                                 ? "One comment lies on a page that this document does not have."
                                 : std::to_string(beyond) + " comments lie on pages that this document does not have.";
  // With nobody to ask, the import goes on and leaves a note on stderr, whereas ask() would raise
  // and end it.
  if (!canAsk()) {
    std::fprintf(stderr, "marqel-viewer: %s\n", reason.c_str());
    return true;
  }
  const char* const detail = hasOtherPages ? "The comments may land on the wrong ones, or on none."
                                           : "They may belong to another document, or to another version of it.";
  return ask(document, reason, detail,
             {{kCancel, "&Cancel"}, {kGoOn, hasOtherPages ? "&Import" : "&Import the Others"}}) == kGoOn;
}

// When the person stops the import, the document is as it was.
void importWhole(HVDoc document, const std::function<void(LongWork&)>& import) {
  LongWork work(document, "Importing the comments");
  // An import that raises skips keep(), and the change ends without it. It ends before `work`
  // does, as destructors run in reverse order.
  WholeChange change(shownOf(document).document());
  import(work);
  change.keep();
}

// Brings the comments in through the import hook. `review` is what reviewOf() learned; the import
// by dialog leaves it empty, and its pageCount of 0 then switches off the comparison of page
// counts.
void importFrom(const CommentFile& file, const std::string& path, HVDoc document, const FDFHookRecord& review = {}) {
  const PDDoc model = shownOf(document).document();
  const int32_t pages = PDModel::countPages(model);
  // The LongWork ends with the lambda, before acceptsPlaces() may put its question.
  const int beyond = [&] {
    const LongWork work(document, "Reading the comments");
    return file.countCommentsBeyond(pages);
  }();
  // A review sent out with 12 pages leads to the question when the document now has 11, even if
  // each comment finds its page.
  if (!acceptsPlaces(document, beyond, review.pageCount > 0 && review.pageCount != pages)) raise(kErrorNeedsNoMessage);
  HavrViewUserInterface::endTyping(model);  // what comes may be of the same comment
  ImportConflicts conflicts(model);
  FDFHookRecord record{.document = model, .fdf = file.objects(), .keepsWords = review.keepsWords};
  importWhole(document, [&](LongWork&) {
    if (gImportHook) gImportHook(&record);
  });
  if (!permits(model, kPermImport)) raise(kErrorNeedsNoMessage);  // the hook has said so
  // When the words are kept, these cases are no conflict to report: 2 left out and 1 replaced add
  // 3 to `known`, and both counts go to 0.
  if (review.keepsWords) conflicts.known += std::exchange(conflicts.leftOut, 0) + std::exchange(conflicts.replaced, 0);
  // If the hook handled nothing but the file has scripts or brings a document, "No comments were
  // imported" would mislead, so nothing is said.
  const bool isMeantForMore = !record.handled && (!file.scripts().isNull() || file.bringsDocument());
  if (!isMeantForMore) tellOfImport(document, path, record.handled, conflicts);
}

void importFromDocument(const std::string& path, HVDoc document) {
  if (g_ascii_strcasecmp(fs::path(path).extension().c_str(), ".xfdf") == 0)
    raise(kErrorBadParameter, "Comments come from FDF and PDF files. Whoever made this XFDF file can export FDF, too.");
  const OwnedPath file(newLocalPath(path));
  const PDDoc source = PDModel::openDocument(file.get(), localFileSystem(), &askForPassword, true);
  // This reference keeps the source alive until the function ends, while closeDocument() gives up
  // the one from opening. In the other order the document could be gone before its comments are
  // read.
  const DocumentReference kept(documentOf(source));
  PDModel::closeDocument(source);
  const PDDoc target = shownOf(document).document();
  if (source == target)
    raise(kErrorBadParameter,
          "It is this very document. If another program has saved comments into the file, first save this document "
          "under another name.");
  if (!permits(source, kPermExport)) raise(kErrorBadState, "It does not allow its comments to be taken.");
  if (!acceptsPlaces(document, countComments(documentOf(source), PDModel::countPages(target))))
    raise(kErrorNeedsNoMessage);
  // Either document may be shown with a comment half typed.
  for (const PDDoc typedIn : {source, target}) HavrViewUserInterface::endTyping(typedIn);
  const ImportConflicts conflicts(target);
  int32_t count = 0;
  importWhole(document, [&](LongWork& work) {
    work.hold(HavrView::documentShowing(source));
    count = PDModel::importAnnotationsFromDocument(target, source, nullptr, HavrViewUserInterface::longWorkMonitor(),
                                                   nullptr, nullptr, nullptr);
  });
  tellOfImport(document, path, count > 0, conflicts);
}

void importWithDialog(HVDoc document) {
  for (const std::string& path : askCommentFilesToImport(document, shownOf(document).path())) {
    // A cancelled password question concerns one file, so the count is compared to tell it from
    // other cancels, which end the whole round. Real errors are shown, and the next file still
    // gets its turn.
    const int cancelledBefore = cancelledPasswordQuestions();
    const bool isDone = shielded([&] {
      CommentFile::isOne(path) ? importFrom(CommentFile(path), path, document) : importFromDocument(path, document);
    });
    if (isDone || cancelledPasswordQuestions() != cancelledBefore) continue;
    if (lastErrorCode() == kErrorNeedsNoMessage) return;  // who stops one does not want the next
    showError(document, lastErrorCode(), "The comments of " + quotedName(path) + " could not be imported.");
  }
}

// --- The document that a file of comments belongs to -----------------------------------------------

bool isDocumentFile(const fs::path& path) {
  // With an error code, a path that is missing or unreadable counts as no file and raises nothing.
  // Comment files are excluded, or one could name another as its document.
  std::error_code isNone;
  return fs::is_regular_file(path, isNone) && !CommentFile::isOne(path);
}

// The name comes from a stranger: without a question it leads nowhere but into the folder of the comments.
std::optional<fs::path> fileNear(const fs::path& folder, const fs::path& named) {
  // Normalizing brings detours to the front: "a/../../x.pdf" becomes "../x.pdf" and fails on its
  // first part. An absolute path must fail too, since joining it to the folder would yield that
  // path itself.
  const fs::path relative = named.lexically_normal();
  if (relative.is_relative() && !relative.empty() && *relative.begin() != ".." && isDocumentFile(folder / relative))
    return folder / relative;
  // The next best is the bare file name: "/old/plan.pdf" is looked for as "plan.pdf" beside the
  // comments.
  return isDocumentFile(folder / named.filename()) ? std::optional(folder / named.filename()) : std::nullopt;
}

HVDoc shownWithIdentifier(const std::string& identifier) {
  // A shown document without an identifier gives an empty one too, and the two would match.
  if (identifier.empty()) return {};
  for (HVDoc document : shownDocuments())
    if (identifierOf(shownOf(document).document(), 0) == identifier) return document;
  return {};
}

HVDoc askForDocument(const std::string& path, const std::string& name) {
  // An absolute name replaces the folder here, so this path can lie anywhere. It is therefore
  // shown in the question and opened only when the person presses Open.
  const std::string elsewhere = (fs::path(path).parent_path() / name).lexically_normal();
  std::vector<AlertButton> buttons{{kLook, "&Look for It..."}, {kCancel, "&Cancel"}};
  std::string reason = name.empty() ? "The comments do not say which document they belong to."
                                    : "The comments belong to " + quotedName(name) + ", which is not in their folder.";
  std::string detail;
  if (isDocumentFile(elsewhere)) {
    detail = "They name this file: " + elsewhere;
    buttons.insert(buttons.begin(), {kGoOn, "&Open"});
  }
  const int answer = ask({}, reason, detail, std::move(buttons));
  if (answer == kGoOn) return openShown(elsewhere);
  // Cancel and a file dialog left without a choice both end with nothing chosen.
  const std::vector<std::string> chosen = answer == kLook ? askFilesToOpen({}, path) : std::vector<std::string>();
  if (chosen.empty()) raise(kErrorNeedsNoMessage);
  return openShown(chosen.front());
}

// Nothing is fetched before the person has seen the server and the full address and agreed. With
// nobody to ask, ask() raises.
HVDoc askToFetch(const std::string& name) {
  const std::optional<Address> address = Address::of(name);
  if (!address) raise(kErrorBadParameter, "The address of their document is not valid.");
  if (ask({}, "The comments belong to a document on the server " + address->server + ".", address->url,
          {{kGoOn, "&Open"}, {kCancel, "&Cancel"}}) != kGoOn)
    raise(kErrorNeedsNoMessage);
  return openForReview(address->url);
}

// Names no document when the file belongs to no review.
FDFHookRecord reviewOf(const CommentFile& file) {
  // `handled` starts as true, so without a hook the opening goes on. A hook that sets it to false
  // ends the opening without a message.
  FDFHookRecord record{.fdf = file.objects(), .handled = true};
  if (gOpenedHook) gOpenedHook(&record);
  if (!record.handled) raise(kErrorNeedsNoMessage);
  return record;
}

// Tries a file in the folder of the comments, then a shown document with the same identifier, and
// asks only when both fail. A name that is an address is not looked for in the folder.
HVDoc documentFor(const CommentFile& file, const std::string& path) {
  const std::string name = file.documentName();
  const bool isAddress = looksLikeAddress(name);
  if (const auto near = isAddress ? std::nullopt : fileNear(fs::path(path).parent_path(), name))
    return openShown(*near);
  const HVDoc shown = shownWithIdentifier(file.documentIdentifier());
  if (!shown) return isAddress ? askToFetch(name) : askForDocument(path, name);
  bringToFront(shown);
  return shown;
}

HVDoc openCommentFile(const std::string& path) {
  const CommentFile file(path);
  const FDFHookRecord review = reviewOf(file);
  const HVDoc reviewed = HavrView::documentShowing(review.document);
  const HVDoc document = reviewed ? reviewed : documentFor(file, path);
  const PDDoc model = shownOf(document).document();
  // The comments of a document on a server are kept there: whoever invites to its review could change them anyway.
  const bool hasOthers = !HavrView::isInBrowser(document) && countComments(documentOf(model)) > 0;
  // `hasOthers` had to be counted before this, as the import adds comments of its own. The scripts
  // come afterwards, and not at all if the import raises.
  importFrom(file, path, document, review);
  runScriptsOfCommentFile(model, path, file.scripts(), hasOthers);
  return document;
}

constexpr LibraryHelper kHelpers[] = {helper<saveComments>("saveComments")};

}  // namespace

void provideCommentFiles() {
  openCommentFilesBy(&openCommentFile);
  gHavrFormHFT->provide<Forms::setFDFOpenedHook, [](FDFHook* hook) { gOpenedHook = hook; }>();
  gHavrFormHFT->provide<Forms::setFDFImportHook, [](FDFHook* hook) { gImportHook = hook; }>();
  gHavrFormHFT->provide<Forms::setFDFExportHook, [](FDFHook* hook) { gExportHook = hook; }>();
  // Needs no startedByPerson() around it for failed files: importWithDialog() catches and shows
  // their errors one by one.
  gHavrViewHFT->provide<HavrView::importComments, &importWithDialog>();
  gHavrViewHFT->provide<HavrView::exportComments, [](HVDoc document) {
    startedByPerson([&] { exportWithDialog(document); }, document, "The comments could not be exported.");
  }>();
  addLibraryHelpers(kHelpers);
}

}  // namespace viewer
