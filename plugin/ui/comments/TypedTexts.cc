#include "plugin/ui/comments/TypedTexts.h"

#include <algorithm>
#include <memory>
#include <string>
#include <utility>

#include "host/api/HSExtra.h"
#include "host/api/viewer/StoredEdits.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/model/CPDAnnot.h"
#include "plugin/model/SubtypeInfo.h"
#include "plugin/model/types/freetext/CPDFreeTextTools.h"
#include "resources/strings/undo.h"

namespace {

struct ChangeForRedo {
  HSAtom subtype;
  std::function<void()> make;

  static ChangeForRedo& of(HVUndoStep step) { return *static_cast<ChangeForRedo*>(HavrView::undoStepData(step)); }
};

void getRedoTitle(HVUndoStep step, HSText title) {
  CHSText text;
  text.set(IDS_REDO_ANNOT_PROPERTIES);
  withSubtypeInfo(ChangeForRedo::of(step).subtype, [&text](const HVAnnotHandlerInfo& info) {
    if (info.name) text.replace("%s", info.name);
  });
  HSExtra::assignText(title, text.get());
}

const HVUndoHandler kHandler = {
    .type = "TypedText",
    .redo = [](HVUndoStep step) { return guarded(ChangeForRedo::of(step).make); },
    .getRedoTitle = &getRedoTitle,
    .release = [](HVUndoStep step) { delete &ChangeForRedo::of(step); },
};

}  // namespace

bool isBlankText(CAgg runs) {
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
  if (GoesWithText(annot, params[richContents_K])) return annot.destroy(true);
  annot.setParams(params, kUserEdit);
}

void LeaveToRedo(const CPDAnnot& annot, std::function<void()> change) {
  const HVDoc document = HavrView::documentShowing(annot.getDoc());
  if (!document || !HavrView::documentIsLive(document)) return;
  HavrView::leaveToRedo(document, &kHandler, new ChangeForRedo{annot.getSubtype(), std::move(change)});
}
