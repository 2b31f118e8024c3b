/*
 * Writes typed text into a comment, or removes the comment when it is typewritten and its text is
 * blank. WriteTypedText sends free texts through WriteTextParams, where that choice is made; other
 * comments just get their new contents.
 */
#include "plugin/ui/comments/TypedTexts.h"

#include <algorithm>
#include <string>
#include <utility>

#include "host/api/viewer/StoredEdits.h"
#include "plugin/model/CPDAnnot.h"
#include "plugin/model/SubtypeInfo.h"
#include "plugin/model/types/freetext/CPDFreeTextTools.h"
#include "resources/strings/undo.h"

bool isBlankText(CAgg runs) {
  // No runs at all count as blank, too.
  return std::ranges::all_of(runs.toVector(), [](const CAgg& run) {
    return run["text"].toEStr().utf8().find_first_not_of(" \t\r\n") == std::string::npos;
  });
}

bool GoesWithText(const CPDAnnot& annot, const CAgg& runs) {
  return annot.getIntent() == FreeTextTypewriter_K && isBlankText(runs);
}

void WriteTypedText(CPDAnnot& annot, const CAgg::Vector& runs) {
  if (annot.getSubtype() == FreeText_K) return WriteTextParams(annot, PDFreeTextParamsForText(annot, runs));
  annot.setParam(richContents_K, runs, kUserEdit);
}

void WriteTextParams(CPDAnnot& annot, const CAgg& params) {
  // The comment may be gone after this, so callers must not use it once the text is written.
  if (GoesWithText(annot, params[richContents_K])) return annot.destroy(true);
  annot.setParams(params, kUserEdit);
}

void LeaveToRedo(const CPDAnnot& annot, std::function<void()> change) {
  const HVDoc document = HavrView::documentShowing(annot.getDoc());
  // Without a live document that shows the comment, the change is dropped.
  if (!document || !HavrView::documentIsLive(document)) return;
  CHSText title;
  title.set(IDS_REDO_ANNOT_PROPERTIES);
  withSubtypeInfo(annot.getSubtype(), [&title](const HVAnnotHandlerInfo& info) {
    if (info.name) title.replace("%s", info.name);
  });
  using Change = std::function<void()>;
  // The copy on the heap belongs to the redo step. The first procedure runs it, the second deletes
  // it.
  HavrView::leaveToRedo(
      document, title.get(), [](void* data) { (*static_cast<Change*>(data))(); }, new Change(std::move(change)),
      [](void* data) { delete static_cast<Change*>(data); });
}
