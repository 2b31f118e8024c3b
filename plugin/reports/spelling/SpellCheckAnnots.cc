/*
 * Offers the text of comments to the host's spelling service and writes the corrections back. The
 * service calls through a SpellCheckParam record: start() says whether there is something to
 * check, nextText() hands out one comment, change() applies a correction to it, and textDone()
 * lets it go. The record's text, text_ and current_ describe the same comment and have to change
 * together. change() looks the comment up and tests it again, since it may be gone, locked or
 * rewritten by then.
 */
#include "plugin/reports/spelling/SpellCheckAnnots.h"

#include <glib.h>

#include <deque>
#include <memory>
#include <set>

#include "host/api/CoreTool.h"
#include "host/api/HavrView.h"
#include "host/api/Spell.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/CModule.h"
#include "plugin/core/GetScratchPDDoc.h"
#include "plugin/model/CHVReviewRules.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/ReadInPart.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/richtext/fonts/FontStore.h"
#include "plugin/richtext/runs/CRichTextRunVector.h"
#include "plugin/richtext/runs/RichTextFormat.h"
#include "plugin/ui/comments/CommentSelection.h"
#include "plugin/ui/comments/TypedTexts.h"
#include "resources/strings/spelling.h"

namespace {

bool isEditable(HVDoc document) {
  return HavrView::documentIsLive(document) && HavrView::documentPermits(document, kPermAnnotations, kPermModify);
}

bool isCheckable(HVDoc document, CPDAnnot* annot) {
  return annot && annot->hasMarqelSubtype() &&
         !(PDModel::annotationFlags(annot->getAnnot()) & (kAnnotHidden | kAnnotReadOnly | kAnnotLockedContents)) &&
         gCHVReviewRules->should(document, CPDFilterCategory::kFilterModify, annot) &&
         !isReadInPart(annot->getParam(richContents_K));
}

// The one comment that is selected, or the master of the one group.
CPDAnnot* selectedComment(HVDoc document) {
  // The selection passes when its size equals that of the first comment's group. With two comments
  // selected out of a group of three the sizes differ, and the answer is null.
  const std::vector<CPDAnnot*> selected = hvDocSelectionToCPDAnnotVector(document);
  const std::vector<CPDAnnot*> group = selected.empty() ? selected : groupMembersOf(*selected.front());
  return !group.empty() && group.size() == selected.size() ? group.front() : nullptr;
}

// The comments as the page lists them, but each followed by its replies and theirs.
std::deque<PDAnnot> commentsInOrder(PDDoc document, int32_t number) {
  gCPDAnnotFactory->internPage(document, number);
  const CSmartPDPage page(document, number);
  std::deque<PDAnnot> order;
  std::set<PDAnnot> known;
  // Walks depth first with a stack instead of recursion. Replies are pushed last to first, so the
  // first is popped next: A with replies B and C, and D under B, comes out as A, B, D, C. known
  // drops replies that the page lists again, and ends loops among replies.
  for (const CPDAnnot* annot : gCPDAnnotFactory->getAnnotVectorForPage(document, number))
    for (std::vector<PDAnnot> open{annot->getAnnot()}; !open.empty();) {
      const PDAnnot next = open.back();
      open.pop_back();
      if (!known.insert(next).second) continue;
      order.push_back(next);
      for (int32_t i = CoreTool::replyCount(page, next); i-- > 0;)
        open.push_back(CoreTool::replyAtIndex(page, next, i));
    }
  return order;
}

CRichTextRunVector runsOf(const CPDAnnot& annot) {
  CRichTextRunVector runs;
  CAgg records = annot.getParam(richContents_K);
  if (records.getType() != CAgg::kVoid)
    runs.setRunsFromCAgg(records.toVector(), FontGetDefaultStore(PDModel::objectStore(GetScratchPDDoc(true))));
  return runs;
}

// One client. It holds annotations and not their handles: a comment may go while the dialog is open.
class SpellCheckData {
 public:
  SpellCheckData(StrIDS title, uint16_t flags) : title_(miGetZString(title)) {
    record_ = {.flags = flags,
               .title = title_.get(),
               .start = &call<&SpellCheckData::start>,
               .nextText = &call<&SpellCheckData::nextText>,
               .textDone = &call<&SpellCheckData::textDone>,
               .change = &call<&SpellCheckData::change>,
               .clientData = this};
    // Leaves room for the terminating zero. A cut within a character of several bytes makes
    // g_utf8_validate() stop at its first byte, and the copy ends there.
    const std::string name = title_.utf8().substr(0, sizeof record_.name - 1);
    const char* end = nullptr;
    g_utf8_validate(name.data(), gssize(name.size()), &end);  // before a character that was cut
    std::copy(name.data(), end, record_.name);
    isRegistered_ = Spell::registerClient(&record_);
  }
  ~SpellCheckData() {
    if (isRegistered_) Spell::unregisterClient(&record_);
  }
  SpellCheckData(const SpellCheckData&) = delete;
  SpellCheckData& operator=(const SpellCheckData&) = delete;

 private:
  template <bool (SpellCheckData::*Step)()>
  static bool call(SpellCheckParam* record) {
    bool answer = false;
    guarded([&] { answer = (static_cast<SpellCheckData*>(record->clientData)->*Step)(); });
    return answer;
  }

  bool takesAllPages() const { return record_.flags & kSpellsAllPages; }

  bool start() {
    if (!isEditable(record_.document)) return false;
    return takesAllPages() || isCheckable(record_.document, selectedComment(record_.document));
  }

  bool nextText() {
    textDone();
    if (!isEditable(record_.document)) return false;
    // One selected comment is one text, so a request state other than 0 gets nothing more.
    if (!takesAllPages()) return record_.requestState == 0 && handOut(selectedComment(record_.document));
    const PDDoc document = HavrView::modelDocumentOf(record_.document);
    if (record_.page < 0 || record_.page >= PDModel::countPages(document)) return false;
    // page_ starts at -1, which the range test above excludes, so the first request always fills
    // the queue. The start-over flag is cleared below, or each request would begin the page again.
    if (record_.flags & kSpellStartOver || record_.page != page_) waiting_ = commentsInOrder(document, record_.page);
    page_ = record_.page;
    record_.flags &= ~kSpellStartOver;
    while (!waiting_.empty()) {
      CPDAnnot* const annot = knownComment(waiting_.front());
      waiting_.pop_front();
      if (!handOut(annot)) continue;
      // Scrolling has a guard of its own: a failure there must not withhold a text that is already
      // handed out.
      guarded([&] { HVScrollToCPDAnnot(HavrView::pageViewOf(record_.document), annot, true); });
      return true;
    }
    return false;
  }

  // Hands the spelling service the text of the comment's runs, to which the places of the corrections refer.
  bool handOut(CPDAnnot* annot) {
    guarded([&] {
      if (isCheckable(record_.document, annot)) text_ = CHSText(std::u16string_view(runsOf(*annot).getUnits()));
    });
    // Relies on text_ being empty on entry, which textDone() sees to: a comment that is null, not
    // checkable or without text leaves it so and is refused.
    if (text_.isEmpty()) return false;
    current_ = annot->getAnnot();
    record_.text = text_.get();
    return true;
  }

  bool textDone() {
    record_.text = nullptr;
    text_.erase();
    current_ = {};
    return true;
  }

  bool change() {
    if (!record_.replacement || !current_) return true;
    CPDAnnot* const annot = knownComment(current_);
    if (!isCheckable(record_.document, annot)) return false;
    CRichTextRunVector runs = runsOf(*annot);
    if (runs.getUnits() != text_.units()) return false;  // somebody else has written meanwhile

    // With both ends 0 the length of the word is used instead: for "teh" the range is 0 to 3.
    // Clamping the start first keeps the bounds of the second clamp in order, so 12 to 15 in a
    // text of 10 becomes the empty range 10 to 10.
    const bool isAtStart = record_.wordStart == 0 && record_.wordEnd == 0;
    const int32_t from = std::clamp(record_.wordStart, 0, runs.getCharLen());
    const int32_t to =
        std::clamp(isAtStart ? int32_t(CHSText(record_.word).charLen()) : record_.wordEnd, from, runs.getCharLen());
    runs.replaceText(CEStr(record_.replacement), from, to);
    CAgg::Vector records;
    if (runs.getCharLen() > 0) runs.getCAggFromRuns(records);
    for (CAgg& record : records) RichTextFormat::removeVoids(record);
    // text_ takes the corrected text so that the next change() passes the comparison above, and
    // the record gets its pointer again.
    text_.set(CHSText(std::u16string_view(runs.getUnits())).get());
    record_.text = text_.get();
    WriteTypedText(*annot, records);
    return true;
  }

  const CHSText title_;
  SpellCheckParam record_;
  bool isRegistered_ = false;
  int32_t page_ = -1;
  std::deque<PDAnnot> waiting_;  // on that page
  PDAnnot current_;
  CHSText text_{nullptr};
};

class CSpellCheckModule : public CModule {
  bool init() override {
    gSpellHFT = Core::requestTable(Core::atomFromText("Spell"), kSpellVersion);
    if (!gSpellHFT) return true;
    clients_.emplace_back(IDS_SPELL_COMMENT, 0);
    clients_.emplace_back(IDS_SPELL_ALL_COMMENTS, kSpellsAllPages);
    return true;
  }
  bool term() override {
    clients_.clear();
    return true;
  }

  // A deque does not move its elements when it grows at the end. The service holds pointers into
  // them, and they cannot be copied.
  std::deque<SpellCheckData> clients_;
};

std::unique_ptr<CSpellCheckModule> gModule;

}  // namespace

void SpellCheckAnnotsInit() { gModule = std::make_unique<CSpellCheckModule>(); }
void SpellCheckAnnotsTerm() { gModule.reset(); }
