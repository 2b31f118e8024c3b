/*
 * Runs the typewriter's toolbar: its button, and pairs of buttons that raise and lower the size
 * and line spacing of the text being typed. The host calls back to build a pair for a window, and
 * the pair joins its Stepper, which holds the value that its pairs share. Selection changes lead
 * to updateToolbar, which reads the edited comment into the steppers and shows them. A press goes
 * the other way: it changes the stepper, then the open edit, then the comment's stored parameters.
 * The allowed values are found by binary search, so they must stay sorted.
 */
#include "plugin/tools/freetext/CHVFreeTextCTTAnnotToolButton.h"

#include <algorithm>

#include "host/api/Notifications.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/core/geometry/HFFixedNumber.h"
#include "plugin/model/CHVReviewRules.h"
#include "plugin/model/CHVUndoMgr.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/tools/freetext/CHVFreeTextCTT.h"
#include "plugin/ui/framework/views/ContainerViews.h"
#include "plugin/viewer/IconBundles.h"
#include "resources/strings/text-box-tools.h"

namespace {

using Self = CHVFreeTextCTTAnnotToolButton;

constexpr double kUsualValue = 9;
// A quarter is exact in binary, so adding it up brings no rounding error and take can compare for
// equality.
constexpr double kSpacingStep = 0.25;
constexpr int32_t kEndOfText = -1;

// Both ends are included: 6 to 24 by 1 gives 19 values, and 6 to 64 by 0.25 gives 233.
std::vector<double> steps(double first, double last, double step) {
  std::vector<double> values;
  for (double value = first; value <= last; value += step) values.push_back(value);
  return values;
}

ATSLineSpacingRec lineSpacing(double points) { return {.spacing = toFixed(points)}; }

}  // namespace

struct Self::StepFace {
  const char *increaseIcon, *decreaseIcon;
  StrIDS increaseHelp, decreaseHelp;
  void (Self::*execute)(double value);
};

// --- The toolbar -----------------------------------------------------------------------------------------

Self::CHVFreeTextCTTAnnotToolButton(CHVFreeTextCTT& typewriter, ToolButtonType toolbar)
    : CHVDrawingToolButton({.help = IDS_FREETEXT_TYPEWRITER_TOOL,
                            .label = IDS_TYPEWRITER_SHOW_LABEL_TEXT,
                            .iconName = CHVFreeTextCTT::kIcon,
                            .smallIconName = "A_TypeWriter_Sm_N.png",
                            .isAdvanced = false}),
      typewriter_(typewriter),
      toolbar_(toolbar),
      size_{steps(6, 24, 1), kUsualValue, {}},
      spacing_{steps(6, 64, kSpacingStep), kUsualValue, {}} {
  init(&typewriter, true);
  addToToolbar(HavrView::newButton(Core::atomFromText("Typewriter:Separator"), nullptr, 0, true));
  addToToolbar(HavrViewUserInterface::newViewButton(
      Core::atomFromText("Typewriter:FontSizeButtons"),
      [](HVView parent, void* data) {
        Self& self = *static_cast<Self*>(data);
        return self.createStepButtons(parent, self.size_,
                                      {"A_IncreaseFontSize_Sm_N.png", "A_DecreaseFontSize_Sm_N.png", IDS_INCREASE_SIZE,
                                       IDS_DECREASE_SIZE, &Self::onFontSizeBtn});
      },
      this));
  addToToolbar(HavrViewUserInterface::newViewButton(
      Core::atomFromText("Typewriter:FontLeadingButtons"),
      [](HVView parent, void* data) {
        Self& self = *static_cast<Self*>(data);
        return self.createStepButtons(parent, self.spacing_,
                                      {"C_IncreaseLinespacing_Lg_N.png", "C_DecreaseLinespacing_Lg_N.png",
                                       IDS_INCREASE_LINESPACING, IDS_DECREASE_LINESPACING, &Self::onFontLeadingBtn});
      },
      this));
  // Comes last because a notification leads to updateToolbar, which reads both steppers and their
  // controls.
  listen(true);
}

Self::~CHVFreeTextCTTAnnotToolButton() {
  // The listeners hold a plain pointer to this object, so they go before anything is torn down.
  listen(false);
  for (const HVToolButton button : additions_) HavrView::destroyButton(button);
}

bool Self::computeEnabled() {
  const HVDoc document = HavrView::activeDocument();
  // The rules for changing comments know of the full screen, in which no tool is offered.
  return document && !HavrView::documentIsDead(document) && CHVFreeTextCTT::isPermittedIn(document) &&
         gCHVReviewRules->should(document, CPDFilterCategory::kFilterModify);
}

void Self::addToToolbar(HVToolButton button) {
  additions_.push_back(button);
  HavrView::setButtonFlags(button, 3);
  HavrView::addButton(getToolBar(), button, false, nullptr);
}

HVView Self::createStepButtons(HVView parent, Stepper& stepper, const StepFace& face) {
  const CHVTableContainerView row(HVTableContainerView::create(parent, 0, 0));
  row.SetNumColumns(2);
  auto buttons = CIncrSizeBtns::Create(row, miGetIconBundle6FromName(face.increaseIcon),
                                       miGetIconBundle6FromName(face.decreaseIcon), stepper.allowed, stepper.value);
  CHSText increase, decrease;
  increase.set(face.increaseHelp);
  decrease.set(face.decreaseHelp);
  buttons->SetHelpTexts(increase, decrease);
  buttons->SetExecuteProc(std::bind_front(face.execute, this));
  // Pairs whose window is gone no longer have views and are dropped here. The new pair has to be
  // in the list before updateToolbar runs, which sets only the pairs that it finds there.
  std::erase_if(stepper.controls, [](const auto& control) { return !control->HasViews(); });
  stepper.controls.push_back(std::move(buttons));
  updateToolbar();
  return row.view();
}

// An edit begins and ends with a selection of its own; so does a change of the tool end it.
void Self::listen(bool start) {
  constexpr int32_t kAfterTheEditHasEnded = INT32_MAX;
  // Starting and stopping share one path so that both pass the same function pointer. A second
  // lambda with the same body would be a different function, and stopListening could not match it.
  const auto follow = [&](const auto& notification, auto* listener) {
    start ? notification.listen(gExtensionID, listener, this, kAfterTheEditHasEnded)
          : notification.stopListening(gExtensionID, listener, this);
  };
  follow(
      Notifications::selectionWasSet,
      +[](HVDoc, HSAtom, void*, void* self) { static_cast<Self*>(self)->updateToolbar(); });
  follow(
      Notifications::selectionWasCleared, +[](HVDoc, void* self) { static_cast<Self*>(self)->updateToolbar(); });
}

// --- What the step buttons show --------------------------------------------------------------------------

void Self::Stepper::take(double wanted) {
  if (std::ranges::binary_search(allowed, wanted)) value = wanted;
}

CPDAnnot* Self::editedComment() const {
  // A result other than null also means that typewriter_.getEdit() is not null, which the two
  // button methods below rely on.
  const CAnnotTextEditMgr* const edit = typewriter_.getEdit();
  CPDAnnot* const annot = edit ? edit->getAnnot() : nullptr;
  return annot && annot->getIntent() == FreeTextTypewriter_K ? annot : nullptr;
}

void Self::updateToolbar() {
  if (size_.controls.empty() && spacing_.controls.empty()) return;
  // The defaults come first and the comment second, so the comment's own values win where they are
  // allowed: with a default of 9, a comment of size 12 shows 12 and one of 9.5 shows 9.
  if (const CPDAnnot* const annot = editedComment()) {
    // A size or spacing that the buttons do not have leaves them at that of new comments.
    for (const CAgg& params : {gCPDAnnotFactory->getDefaults(FreeText_K, FreeTextTypewriter_K),
                               annot->getParams({textSize_K, linespacing_K})}) {
      size_.take(params[textSize_K].todouble());
      spacing_.take(params[linespacing_K].todouble());
    }
  }
  // Narrowing is offered only if one more step stays at or above the least spacing. At size 10
  // that is 12: from 12.25 a step is possible, from 12 it is not.
  showValues(leastSpacing() <= spacing_.value - kSpacingStep);
}

// Buttons are only switched off here: both directions when nothing is being typed, and just the
// decrease of the spacing when it may not narrow.
void Self::showValues(bool mayNarrowSpacing) {
  const bool isTyping = editedComment();
  for (Stepper* stepper : {&size_, &spacing_})
    for (const auto& control : stepper->controls) {
      control->SetSize(stepper->value);
      if (!isTyping) control->Enable(false);
      if (stepper == &spacing_ && !mayNarrowSpacing) control->EnableDecrease(false);
    }
}

// --- Steps -----------------------------------------------------------------------------------------------

double Self::leastSpacing() const { return 1.2 * size_.value; }

// The first allowed spacing that is not less; the largest when there is none.
double Self::spacingFrom(double least) const {
  // Scaling can leave 12.5 a hair too large; without this allowance the search would go on to
  // 12.75.
  constexpr double kRounding = 1e-9;
  const auto found = std::ranges::lower_bound(spacing_.allowed, least - kRounding);
  return found == spacing_.allowed.end() ? spacing_.allowed.back() : *found;
}

void Self::onFontSizeBtn(double size) {
  // The old size is kept for the proportion below. The stepper takes the new size even when no
  // text is being edited.
  const double oldSize = std::exchange(size_.value, size);
  CPDAnnot* const annot = editedComment();
  if (!annot) return;
  const ATSEditSession edit = typewriter_.getEdit()->getContext();
  // Going from size 9 to 10, a spacing of 11.25 gives 12.5, which is allowed; a spacing of 11
  // gives about 12.22, which becomes 12.25.
  const double spacing = spacingFrom(spacing_.value / oldSize * size);
  CAgg params;
  params[textSize_K] = size;

  HavrTextServices::beginTextChange(edit);
  HavrTextServices::setTextAttribute(edit, 0, kEndOfText, kTextSizeAttribute, &size);
  // The spacing goes to the edit and the comment only if it has changed, so not when larger text
  // finds it already at the top value of 64.
  if (std::exchange(spacing_.value, spacing) != spacing) {
    const ATSLineSpacingRec record = lineSpacing(spacing);
    HavrTextServices::setTextAttributeInChange(edit, 0, kEndOfText, kLineSpacingAttribute, &record);
    params[linespacing_K] = spacing;
  }
  HavrTextServices::endTextChange(edit);
  showValues(leastSpacing() < spacing - kSpacingStep);
  const HVRepeatableChange change({textSize_K});
  annot->setParams(std::move(params), typewriter_.getEdit()->getTrace());
}

void Self::onFontLeadingBtn(double spacing) {
  const bool narrows = spacing < spacing_.value;
  // Only a narrowing step is held at the least spacing. At size 9 that is 10.8: from 11 a step
  // down asks for 10.75 and ends at 11 again, the first allowed value above the limit.
  spacing_.value = narrows && spacing < leastSpacing() ? spacingFrom(leastSpacing()) : spacing;
  CPDAnnot* const annot = editedComment();
  if (!annot) return;
  const ATSLineSpacingRec record = lineSpacing(spacing_.value);
  HavrTextServices::setTextAttribute(typewriter_.getEdit()->getContext(), 0, kEndOfText, kLineSpacingAttribute,
                                     &record);
  showValues(!narrows || leastSpacing() <= spacing_.value - kSpacingStep);
  const HVRepeatableChange change({linespacing_K});
  annot->setParam(linespacing_K, spacing_.value, typewriter_.getEdit()->getTrace());
}
