/*
 * Lets a person pick the open document whose comments are to be copied into the active one, and
 * then starts the migration. The menu command builds the dialog, which lists the other open
 * documents and proposes the one whose title is most like that of the active one. Saving the
 * dialog leaves the source and the wish for a review in its public fields, and the command reads
 * them only after run() has answered true. When there are copies to review, the comments panel is
 * opened, and filtered if the document had comments before.
 */
#include "plugin/review/migration/CTDMMigrate.h"

#include <algorithm>
#include <string_view>
#include <utility>
#include <vector>

#include "host/api/viewer/Panels.h"
#include "plugin/core/miHVAlert.h"
#include "plugin/core/miTime.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CPDAnnotFilter.h"
#include "plugin/model/scanner/CAnnotScannerMgr.h"
#include "plugin/platform/unix/StTDMResourceContext.h"
#include "plugin/review/migration/Migration.h"
#include "plugin/ui/comments/CommentSelection.h"
#include "plugin/ui/framework/dialogs/CHavrTDMDialog.h"
#include "plugin/ui/framework/dialogs/TDMUtils.h"
#include "resources/strings/exchange.h"

namespace CTDMMigrate {
namespace {

// Answers how much of both names is the same, in the same order: from 0 to 1.
double likeness(std::u16string_view a, std::u16string_view b) {
  // This is the longest common subsequence, with two rows in place of a whole table: entry i holds
  // the length for the first i characters of the second name. "plan1" and "plan2" have 4
  // characters in common, so the result is 2 * 4 / 10 = 0.8.
  std::vector<std::size_t> common(b.size() + 1), next(b.size() + 1);
  for (char16_t unit : a) {
    for (std::size_t i = 0; i < b.size(); ++i)
      next[i + 1] = unit == b[i] ? common[i] + 1 : std::max(common[i + 1], next[i]);
    std::swap(common, next);
  }
  // Without the test, two empty names would give 0 divided by 0.
  return a.empty() || b.empty() ? 0 : 2.0 * double(common.back()) / double(a.size() + b.size());
}

class Dialog : public CHavrTDMDialog {
 public:
  using CHavrTDMDialog::CHavrTDMDialog;

  bool run() {
    const StTDMResourceContext context;
    return Modal(document_, "CTDMMigrate", 10008) == kTDMOKItem;
  }

  HVDoc source;
  bool review = true;

 private:
  struct Choice {
    CHSText title;
    HVDoc document;
  };

  void InitSelf() override {
    for (int32_t index = 0; index < HavrView::documentCount(); ++index) {
      Choice choice{{}, HavrView::documentAt(index)};
      HavrView::documentTitle(choice.document, choice.title.get());
      if (choice.document != document_) choices_.push_back(std::move(choice));
    }
    // Sorted before the list is filled, so that an entry and its document have the same index. The
    // hint comes after them and has no document, so chosen() answers nothing for it.
    std::ranges::stable_sort(choices_, {}, &Choice::title);
    for (const Choice& choice : choices_) TDMUtils::AddStringToItemList(getItem("doca"), choice.title);
    TDMUtils::AddStringToItemList(getItem("doca"), IDS_MIGRATE_BROWSE_HINT);
    TDMUtils::SetSelectedEntryByIndex(getItem("doca"), earlierVersion());
    getItem("revw").setBoolean(review);
    resetButtons();
  }
  void Notify(ITDMNotifier notifier) override {
    if (notifier.isUserChange() && notifier.getItem() == getItem("doca")) resetButtons();
    CHavrTDMDialog::Notify(notifier);
  }
  bool Validate() override { return bool(chosen()); }
  void Save() override {
    source = chosen();
    review = getItem("revw").getBoolean();
  }
  void DestroySelf() override {}

  int32_t earlierVersion() const {
    CHSText own;
    HavrView::documentTitle(document_, own.get());
    // Of equally similar titles the first in the list wins. Without other documents, index 0 is
    // the hint.
    const auto found = std::ranges::max_element(
        choices_, {}, [&](const Choice& choice) { return likeness(own.units(), choice.title.units()); });
    return found == choices_.end() ? 0 : int32_t(found - choices_.begin());
  }
  HVDoc chosen() const {
    // A negative index becomes a huge one here and so counts as no choice, too.
    const auto index = std::size_t(TDMUtils::GetIndexOfSelectedEntry(getItem("doca")));
    return index < choices_.size() ? choices_[index].document : HVDoc();
  }
  void resetButtons() const { getItem(kTDMOKItem).enable(bool(chosen())); }

  std::vector<Choice> choices_;
};

// Shows the migrated comments in the comments list. Earlier ones are out of the way until somebody asks for them.
void showPendingComments(HVDoc document, bool hasOthers) {
  const HSAtom list = Core::atomFromText("AnnotManager");
  if (!HavrViewUserInterface::panelIsShown(document, list)) HavrViewUserInterface::showPanel(document, list);
  if (!hasOthers) return;
  const PDDoc model = HavrView::modelDocumentOf(document);
  CAgg& settings = gCPDAnnotFilter->getSettings(model);
  for (const HSAtom state : std::initializer_list<HSAtom>{MigrationPending_K, MigrationDoubtful_K})
    settings[Filter_K][state_K][MigrationStatus_K][state] = true;
  settings[Filter_K][Expiration_K] = miTimeGetTime();  // comments made from now on show in any case
  settings[hidden_K] = false;
  gCPDAnnotFilter->setSimpleFilter(model);
}

}  // namespace

bool migrateAnnotsEnabledCB(void*) {
  const HVDoc document = GetAliveDoc({});
  return document && HavrView::documentPermits(document, kPermAnnotations, kPermCreate);
}

void migrateAnnotsExecuteCB(void*) {
  const HVDoc target = GetAliveDoc({});
  Dialog dialog(target);
  // Either document may have been closed while the dialog was up.
  if (!target || !dialog.run() || !HavrView::documentIsLive(target) || !HavrView::documentIsLive(dialog.source)) return;
  const PDDoc source = HavrView::modelDocumentOf(dialog.source), model = HavrView::modelDocumentOf(target);
  CAnnotScannerSyncScanPDDoc(model);
  // Asked before the migration, since its copies would count, too.
  const bool hadComments = std::ranges::any_of(gCPDAnnotFactory->getAnnotVector(model), [](const CPDAnnot* annot) {
    return !gCPDAnnotFactory->isGeneric(annot);
  });
  const auto copies = Migration::migrate(source, model, false);
  // No result can also mean that the person has stopped the work, and then there is nothing to
  // report. Only a source without comments gets the same message as an empty list of copies.
  if (copies ? copies->empty() : !gCPDAnnotFactory->hasAnnots(source)) {
    CHSText title;
    HavrView::documentTitle(dialog.source, title.get());
    miHVAlertCode(target, kAlertNote, kAlertOK, IDS_MIGRATE_NOTHING_NEW, title);
  } else if (copies && dialog.review) {
    showPendingComments(target, hadComments);
  }
}

}  // namespace CTDMMigrate
