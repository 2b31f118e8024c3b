/*
 * Builds and fills the row that tells who gave a comment which state, and when. init makes the
 * views, refresh reads the note's parameters into them, and willDetach drops them, after which
 * refresh does nothing until the next init. The flag severalStates_ decides whether the row begins
 * with a heading of its own or lines up its columns with its siblings.
 */
#include "plugin/ui/panel/rows/CHVPanelStateItem.h"

#include <algorithm>

#include "plugin/core/CLazyAtom.h"
#include "plugin/model/CPDAnnot.h"
#include "plugin/model/StateModels.h"
#include "plugin/ui/panel/PanelTexts.h"
#include "plugin/ui/panel/rows/RowViews.h"
#include "resources/strings/comments-list.h"

namespace {

constexpr int32_t kPadding = 4;
constexpr int32_t kRoomOfTriangle = 22;  // so that "Status" stands where a row of several states has it
constexpr int32_t kLongestAuthor = 60;

// The model is named only where people have several to choose from.
CEStr stateText(PDDoc document, const CHVActionHandler& model, HSAtom state) {
  const CEStr name = stateName(&model, state);
  // Hidden models don't count: with one visible and one hidden model the count is 1, and the bare
  // name is returned.
  if (std::ranges::count_if(stateModelsOf(document), [](const auto& entry) { return !entry.second.isHidden(); }) < 2)
    return name;
  return localized(IDS_PANEL_STATE_ENTRY)
      .replace("{model}", withoutMnemonic(CEStr(model.getTitle().get())))
      .replace("{state}", name);
}

}  // namespace

struct CHVPanelStateItem::Views {
  RowFrame frame;
  CHVStaticTextView headerText, authorText, stateText, dateText;
  CHVStaticIconView stateIcon;
};

CHVPanelStateItem::CHVPanelStateItem(CHVAnnotPanelHandler& handler, CPDAnnot* note, bool severalStates)
    : CHVPanelItem(handler), note_(note), severalStates_(severalStates) {}

// Takes the note's entry under PanelItem_K away with the row, so the note must still be alive
// here.
CHVPanelStateItem::~CHVPanelStateItem() { note_->getClientMap().erase(PanelItem_K); }

void CHVPanelStateItem::init(HVView view) {
  views_ = std::make_unique<Views>();
  views_->frame.create(view, *this, kPadding);
  views_->frame.setEdges(false, !severalStates_ || !nextSibling());  // one line below all states of a comment
  const CHVTableContainerView& line = views_->frame.line();
  if (!severalStates_) {
    // The offset is meant for the heading alone; it goes back to 0 before the author is added, or
    // the later views would be indented, too.
    line.SetLeftOffset(kRoomOfTriangle);
    CreateFwded(line, views_->headerText, kFontHeading);
    line.SetLeftOffset(0);
    setText(views_->headerText, localized(IDS_PANEL_STATE_HEADER));
  }
  CreateFwded(line, views_->authorText);
  CreateFwded(line, views_->stateIcon);
  CreateFwded(line, views_->stateText);
  CreateFwded(line, views_->dateText, kFontSecondary);
  if (!severalStates_) return;
  alignWithSiblings(author_K, views_->authorText);
  alignWithSiblings(Icon_K, views_->stateIcon);
  alignWithSiblings(state_K, views_->stateText);
}

void CHVPanelStateItem::willDetach() { views_.reset(); }

void CHVPanelStateItem::refresh() {
  if (!views_) return;
  const CAgg params = note_->getParams({author_K, stateModel_K, state_K, modDate_K});
  const CHVActionHandler* const model = findStateModel(note_->getDoc(), params[stateModel_K].toHSAtom());
  const HSAtom state = params[state_K].toHSAtom();
  setText(views_->authorText, shortened(params[author_K].toEStr(), kLongestAuthor));
  // A note whose state model isn't found still shows its author and date, but gets an empty state
  // and no icon.
  setText(views_->stateText, model ? stateText(note_->getDoc(), *model, state) : CEStr());
  setText(views_->dateText, dateText(params[modDate_K].toHSTimeRec()));
  views_->stateIcon.SetIcon(model ? model->getIcon(state) : nullptr);
}
