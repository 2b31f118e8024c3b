#include "host/view/menus/CommentCommands.h"

#include <algorithm>
#include <vector>

#include "host/core/Errors.h"
#include "host/dialogs/Alerts.h"
#include "host/pdf/annotations/AnnotationClipboard.h"
#include "host/pdf/annotations/AnnotationExchange.h"
#include "host/pdf/annotations/Annotations.h"
#include "host/pdf/documents/UndoHistory.h"
#include "host/view/input/SelectTool.h"
#include "host/view/input/SelectedComments.h"
#include "host/view/page/ShownDocuments.h"

namespace viewer {
namespace {

// The only selected comment, or null.
PDAnnot selectedComment(HVDoc document) {
  const std::vector<PDAnnot> selected = selectedComments(document);
  return selected.size() == 1 ? selected.front() : PDAnnot();
}

PageReference pageOf(HVDoc document, PDAnnot comment) {
  return {documentOf(shownOf(document).document()), PDModel::annotationPageNumber(comment)};
}

bool isLocked(PDAnnot comment) { return PDModel::annotationFlags(comment) & (kAnnotLocked | kAnnotReadOnly); }

HSFixedPoint centreOf(const HSFixedRect& rect) {
  return {rect.left + (rect.right - rect.left) / 2, rect.bottom + (rect.top - rect.bottom) / 2};
}

// Beside the selected comment, else in the middle: always where the person sees it.
HSFixedPoint placeToPaste(HVDoc document) {
  PageView& view = shownOf(document).view();
  const HVRect page = view.pageRect(view.currentPage());
  const HVRect seen{std::max(0, page.left), std::max(0, page.top), std::min(view.width(), page.right),
                    std::min(view.height(), page.bottom)};
  const PDAnnot selected = selectedComment(document);
  if (selected && PDModel::annotationPageNumber(selected) == view.currentPage()) {
    constexpr HSFixed kBeside = 20 * kFixedOne;
    const HSFixedPoint centre = centreOf(annotationRectOf(selected));
    const HSFixedPoint beside{centre.h + kBeside, centre.v - kBeside};
    int32_t x = 0, y = 0;
    HavrView::pointToDevice(view.handle(), &beside, &x, &y);
    if (x >= seen.left && x < seen.right && y >= seen.top && y < seen.bottom) return beside;
  }
  HSFixedPoint middle;
  HavrView::pointToPage(view.handle(), (seen.left + seen.right) / 2, (seen.top + seen.bottom) / 2, &middle);
  return middle;
}

// What a plug-in refuses is told to the person.
template <class Work>
bool doneOrAlerted(HVDoc document, const char* message, Work&& work) {
  const bool done = shielded(work);
  if (!done) showError(document, lastErrorCode(), message);
  return done;
}

bool copyComment(HVDoc document) {
  const PDAnnot comment = selectedComment(document);
  return doneOrAlerted(document, "The comment could not be copied.",
                       [&] { copyAnnotation(pageOf(document, comment), comment); });
}

}  // namespace

bool canCopySelected(HVDoc document) {
  if (hasSelectedText(document)) return true;
  const PDAnnot comment = selectedComment(document);
  return comment && canCopyAnnotation(pageOf(document, comment), comment);
}

void copySelected(HVDoc document) {
  if (hasSelectedText(document)) {
    copySelectedText(document);
    clearAnnotationClipboard();
  } else {
    copyComment(document);
  }
}

bool canDeleteSelected(HVDoc document) {
  return PDModel::requestPermission(shownOf(document).document(), kPermAnnotations, kPermDelete, nullptr) ==
             kPermGranted &&
         std::ranges::any_of(selectedComments(document), [](PDAnnot comment) { return !isLocked(comment); });
}

void deleteSelected(HVDoc document) {
  UndoHistory& history = UndoHistory::of(document);
  std::vector<PDAnnot> comments = selectedComments(document);
  std::erase_if(comments, &isLocked);
  history.beginGroup();
  doneOrAlerted(document, "The comments could not be deleted.", [&] {
    for (PDAnnot comment : comments) removeWithPopup(pageOf(document, comment), comment);
  });
  const bool areSeveral = comments.size() > 1;
  history.endGroup(areSeveral ? "&Undo Delete Comments" : "", areSeveral ? "&Redo Delete Comments" : "");
}

bool canCutSelected(HVDoc document) {
  return !hasSelectedText(document) && canCopySelected(document) && canDeleteSelected(document);
}

void cutSelected(HVDoc document) {
  if (copyComment(document)) deleteSelected(document);
}

bool canPasteComment(HVDoc document) {
  PageView& view = shownOf(document).view();
  return view.layout().count() && canPasteAnnotation(view.currentPageReference(), placeToPaste(document));
}

void pasteComment(HVDoc document) {
  const PDPage page = shownOf(document).view().currentPageReference();
  doneOrAlerted(document, "The comment could not be pasted.",
                [&] { selectComment(document, pasteAnnotation(page, placeToPaste(document))); });
}

}  // namespace viewer
