// What is said of a comment: in its tool tip, and by screen readers.
#include <initializer_list>

#include "host/api/CoreTool.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/miTime.h"
#include "plugin/core/text/CutAfter.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/interaction/handlers/CHVAnnotAnnotHandler.h"
#include "plugin/model/CHVActionHandler.h"
#include "plugin/model/CHVPrefMgr.h"
#include "plugin/platform/unix/ZStrings.h"
#include "resources/strings/comments-on-page.h"

namespace {

// Empty parts are left out.
CHSText joined(std::initializer_list<CHSText> parts, const CHSText& delimiter) {
  // The delimiter goes in only between two parts that have text: "Ann", "" and "2 Replies" with "
  // - " give "Ann - 2 Replies".
  CHSText text;
  for (const CHSText& part : parts) {
    if (part.isEmpty()) continue;
    if (!text.isEmpty()) text += delimiter;
    text += part;
  }
  return text;
}

// The index counts from 0 and the count includes the comment itself. Both stay 0 if the host fills
// in nothing, which callers treat as no thread.
struct PlaceInThread {
  int32_t index = 0, count = 0;
};
PlaceInThread placeInThread(const CPDAnnot& annot) {
  PlaceInThread place;
  CoreTool::placeInThread(annot.getPDPage(), annot.getAnnot(), &place.index, &place.count);
  return place;
}

CHSText shortAuthor(const CPDAnnot& annot) {
  // The limit holds for the tool tip only; getAccessibilityValue gives the author in full.
  constexpr int32_t kLongest = 50;
  return cutAfter<CHSText>(annot.getParamAsText(author_K), kLongest,
                           miGetZString(IDS_ANNOT_NOTE_CONTENTS_TOO_LONG_TOOLTIP));
}

// "Review Status : Accepted"
CHSText reviewStatusText(const CPDAnnot& annot) {
  const auto review = gCHVActionHandlers.find(Review_K);
  if (review == gCHVActionHandlers.end()) return {};
  const CHVActionHandler& model = review->second;
  // Only the state set by the current user of the document is asked for, not those of other
  // reviewers.
  const HSAtom state = model.getCurrentState(&annot, CHVActionHandler::getUserName(annot.getDoc()));
  if (state == kNoAtom || state == model.getDefaultState()) return {};
  const CHSText space = miGetZString(IDS_TOOLTIP_SPACE);
  return model.getTitle() + space + miGetZString(IDS_TOOLTIP_STATE_HEADER) + space +
         miGetZString(IDS_TOOLTIP_SEPARATOR) + space + model.getStateName(state);
}

CHSText getReplyCountText(const CPDAnnot& annot) {
  // The comment itself is taken off: a count of 3 gives two replies and the plural text, and a
  // count of 1 gives an empty part that joined drops.
  const int32_t replies = placeInThread(annot).count - 1;
  if (replies <= 0) return {};
  CHSText text = miGetZString(replies == 1 ? IDS_TOOLTIP_REPLY_COUNT : IDS_TOOLTIP_REPLY_PLURAL_COUNT);
  text.replace("{nReplies}", CHSText(replies));
  return text;
}

CAgg::Vector PDAnnotDetermineToolTipHeader(const CPDAnnot& annot) {
  const CHSText text = joined({shortAuthor(annot), reviewStatusText(annot), getReplyCountText(annot)}, " - ");
  // An empty vector, not a line without text, is what tells showTooltip that there is no header.
  if (text.isEmpty()) return {};
  return {CAgg::Map{{"text", text}, {"textSize", 8.0}}};
}

}  // namespace

void CHVAnnotAnnotHandler::showTooltip(CPDAnnot& annot, HVPageView pageView) {
  CAgg body = annot.getParam(richContents_K);
  if (body.toVector().empty() && gCHVPrefMgr->getPref("emptyContentToolTip").toHSBool())
    body[0]["text"] = CHSText(miGetZString(IDS_ANNOT_NO_NOTE_CONTENTS_TOOLTIP));
  // Worked out after the placeholder may have been put in, and before the body is moved away
  // below.
  const bool hasBody = !body.toVector().empty();
  CAgg::Vector header = PDAnnotDetermineToolTipHeader(annot);
  if (header.empty() && !hasBody) return;
  // The converted values are temporaries, so the pointers taken from them hold only until this
  // call returns.
  HavrViewUserInterface::showTooltip(pageView, CAgg2HSCab(std::move(header)).get(), CAgg2HSCab(std::move(body)).get());
}

CHSText CHVAnnotAnnotHandler::getAccessibilityName(const CPDAnnot& annot) const {
  return joined({getAccessibilityLabel(annot), annot.getParamAsText(contents_K)}, miGetZString(IDS_ACCESS_DELIMITER));
}

CHSText CHVAnnotAnnotHandler::getAccessibilityValue(const CPDAnnot& annot) const {
  CHSText thread;
  // A comment alone in its thread gets no such part. Index 0 of 3 is read out as 1 of 3.
  if (const auto [index, count] = placeInThread(annot); count > 1) {
    thread.set(IDS_ACCESS_REPLY_INFO);
    thread.replace("{reply_index}", CHSText(index + 1));
    thread.replace("{reply_count}", CHSText(count));
  }
  const HSTimeRec date = annot.getParam(modDate_K).toHSTimeRec();
  CHSText contents = annot.getParamAsText(contents_K);
  // Empty contents are replaced by words that say so, whereas getAccessibilityName just leaves
  // them out.
  if (contents.isEmpty()) contents.set(IDS_ACCESS_CONTENTS_EMPTY);
  return joined({thread, annot.getParamAsText(author_K),
                 date.year > 0 ? HSTextFromTimeRec(date, HSTimeForm::localDisplay) : CHSText(), contents},
                miGetZString(IDS_ACCESS_DELIMITER));
}

CHSText CHVAnnotAnnotHandler::getAccessibilityDefaultAction(const CPDAnnot& annot) const {
  // The text names what the action would do next, so an open popup gives the words for closing it.
  const bool isOpen = HavrViewUserInterface::popupOfCommentIsOpen(annot.getAnnot());
  return miGetZString(isOpen ? IDS_ACCESS_ACTION_CLOSE_POPUP : IDS_ACCESS_ACTION_OPEN_POPUP);
}
