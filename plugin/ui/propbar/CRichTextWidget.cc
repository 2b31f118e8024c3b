/*
 * Formats the selected text of the active text editor with a colour picker and a table of buttons.
 * A press reads the selection's attributes, lets the table entry fill a second cabinet with just
 * the changes, and passes it to setAttribs, which writes it and shows the result. To follow a
 * selection that moves between updates of the toolbar, resetAux starts an idle poll that shows the
 * attributes again when the selection differs; rest ends it. The editor is looked up anew each
 * time.
 */
#include "plugin/ui/propbar/CRichTextWidget.h"

#include <algorithm>
#include <cfloat>

#include "host/api/Core.h"
#include "host/api/viewer/HostIcons.h"
#include "host/api/views/HVTextEditView.h"
#include "plugin/ui/framework/views/ContainerViews.h"
#include "plugin/viewer/IconBundles.h"
#include "resources/strings/note-text.h"
#include "resources/strings/text-box-tools.h"

namespace {

constexpr int32_t kPollingPeriod = 5;
constexpr int32_t kNormalWeight = 400, kBoldWeight = 700;
constexpr double kUsualSize = 12, kSmallestStepDown = 7, kLargestStepUp = 17;
// These are arrays with static storage because has and toggle take them as template arguments,
// which string literals cannot be.
constexpr char kWeight[] = "fontWeight", kStyle[] = "fontStyle", kSize[] = "textSize", kColor[] = "textColor",
               kUnderline[] = "underline", kSuperscript[] = "superscript", kSubscript[] = "subscript",
               kDirection[] = "paradir", kAlignment[] = "alignment";

HSAtom word(const char* text) { return Core::atomFromText(text); }

// These read the attributes on which the whole selection agrees.
bool isBold(HSCabinet now) { return HSExtra::integerEntry(now, kWeight, kNormalWeight) >= kBoldWeight; }
bool isItalic(HSCabinet now) { return HSExtra::atomEntry(now, kStyle, word("normal")) != word("normal"); }
bool isRightToLeft(HSCabinet now) { return HSExtra::atomEntry(now, kDirection, word("ltr")) != word("ltr"); }
template <const char* Key>
bool has(HSCabinet now) {
  return HSExtra::booleanEntry(now, Key, false);
}

// Sizes keep their fraction.
template <int Step>
void stepSize(HSCabinet now, HSCabinet change) {
  // Without an entry for the size 12 is taken, so a step up then gives 13.
  const double size = HSExtra::doubleEntry(now, kSize, kUsualSize);
  // The limits are tested on the size before the step. Down, 8 becomes 7 and 7 stays, but 7.5
  // becomes 6.5. Up, 17 still becomes 18, and 18 stays.
  const bool hasRoom = Step < 0 ? size - kSmallestStepDown > DBL_EPSILON : size - kLargestStepUp < DBL_EPSILON;
  HSExtra::putDouble(change, kSize, hasRoom ? size + Step : size);
}

template <const char* Key, const char* Excluded>
void toggle(HSCabinet now, HSCabinet change) {
  // Superscript and subscript exclude each other; the other one is put to false even when this one
  // is turned off.
  HSExtra::putBoolean(change, Key, !has<Key>(now));
  HSExtra::putBoolean(change, Excluded, false);
}

void setDirection(HSCabinet change, const char* direction, const char* alignment) {
  // The alignment goes with the direction: "rtl" brings "cssRight", whatever the alignment was
  // before.
  HSExtra::putAtom(change, kDirection, word(direction));
  HSExtra::putAtom(change, kAlignment, word(alignment));
}

// press gets the present attributes and writes into change only what it wants altered. A button
// without isMarked is never shown as marked.
struct Button {
  uint32_t id;
  const char* icon;
  bool isIconOfHost;
  StrIDS help;
  void (*press)(HSCabinet now, HSCabinet change);
  bool (*isMarked)(HSCabinet now) = nullptr;
  bool needsRightToLeftInterface = false;
};

// The order is that of the row, and entry i belongs to buttons_[i]. A press is traced back by id,
// so the ids must differ.
constexpr Button kButtons[] = {
    {viewId("rtsd"), "A_DecreaseFontSize_Sm_N.png", false, IDS_DECREASE_SIZE, &stepSize<-1>},
    {viewId("rtsi"), "A_IncreaseFontSize_Sm_N.png", false, IDS_INCREASE_SIZE, &stepSize<1>},
    {viewId("rbld"), "A_TextBold_Sm_N.png", true, IDS_BOLD,
     [](HSCabinet now, HSCabinet change) {
       // A missing weight is read as 400, so the first press gives 700; a weight of 700 or more
       // goes back to 400.
       HSExtra::putInteger(change, kWeight, isBold(now) ? kNormalWeight : kBoldWeight);
     },
     &isBold},
    {viewId("ritl"), "A_TextItalic_Sm_N.png", true, IDS_ITALIC,
     [](HSCabinet now, HSCabinet change) {
       HSExtra::putAtom(change, kStyle, word(isItalic(now) ? "normal" : "italic"));
     },
     &isItalic},
    {viewId("rund"), "A_TextUnderline_Sm_N.png", true, IDS_UNDERLINE,
     [](HSCabinet now, HSCabinet change) { HSExtra::putBoolean(change, kUnderline, !has<kUnderline>(now)); },
     &has<kUnderline>},
    {viewId("rsup"), "A_TextSuperscript_Sm_N.png", true, IDS_SUPERSCRIPT, &toggle<kSuperscript, kSubscript>,
     &has<kSuperscript>},
    {viewId("rsub"), "A_TextSubscript_Sm_N.png", true, IDS_SUBSCRIPT, &toggle<kSubscript, kSuperscript>,
     &has<kSubscript>},
    {viewId("rplr"), "C_LRParagraph_Lg_N.png", false, IDS_PARADIR_LEFTTORIGHT,
     [](HSCabinet, HSCabinet change) { setDirection(change, "ltr", "cssLeft"); },
     [](HSCabinet now) { return !isRightToLeft(now); }, true},
    {viewId("rprl"), "C_RLParagraph_Lg_N.png", false, IDS_PARADIR_RIGHTTOLEFT,
     [](HSCabinet, HSCabinet change) { setDirection(change, "rtl", "cssRight"); }, &isRightToLeft, true},
};

bool isOffered(const Button& button) {
  return !button.needsRightToLeftInterface || HavrView::booleanPreference("Intl", "RTLUI", false);
}

HSCabinetOwner getAttribs(HVView editor) {
  HSCabinetOwner attributes(HSExtra::newCabinet());
  HVTextEditView::getSelectionAttributes(editor, attributes.get());
  return attributes;
}

}  // namespace

void CRichTextWidget::init(HVView parent) {
  static_assert(std::size(kButtons) == kButtonCount);
  const CHVTableContainerView row(HVTableContainerView::create(parent, 0, 0));
  row.SetNumColumns(kOneLine);
  colorView_.SetHVBaseView(HVColorSelectView::create(row.view(), kPickTextColor, viewId("rcsl")));
  colorView_.SetExecuteProc(&onColorSelectedCB, this);
  for (size_t i = 0; i < kButtonCount; ++i) {
    const Button& button = kButtons[i];
    CHVPropertyButtonView& view = buttons_[i];
    CHSText help;
    help.set(button.help);
    view.SetHVBaseView(HVPropertyButtonView::create(row.view(), button.id));
    view.SetIcon(button.isIconOfHost ? HavrViewUserInterface::iconNamed(button.icon)
                                     : miGetIconBundle6FromName(button.icon));
    view.SetExecProc(&onButtonPressedCB, this);
    view.SetHelpText(help.utf8().c_str());
    view.Show(isOffered(button));
  }
}

// Goes from the document to its page view, to the active text field and to that field's view. The
// first null on the way makes the result null.
HVView CRichTextWidget::getTextEdit() const {
  const HVPageView pageView = getDoc() ? HavrView::pageViewOf(getDoc()) : HVPageView{};
  const HVTextField field = pageView ? HavrViewUserInterface::activeTextField(pageView) : HVTextField{};
  return field ? HavrViewUserInterface::viewOfTextField(field) : HVView{};
}

void CRichTextWidget::resetAux(bool enable) {
  const bool hasEditor = bool(getTextEdit());
  colorView_.Enable(enable && hasEditor);
  for (const CHVPropertyButtonView& button : buttons_) button.Enable(enable && hasEditor);
  if (!hasEditor) return rest();
  // resetAux may run again while the poll is on; the exchange registers the callback only if it
  // isn't registered yet, so one unregister in rest is enough.
  if (!std::exchange(isPolling_, true)) HavrView::registerIdle(&onIdleCB, this, kPollingPeriod);
  showAttribs();
}

void CRichTextWidget::rest() {
  // Does nothing unless the poll is on, so rest may be called at any time.
  if (std::exchange(isPolling_, false)) HavrView::unregisterIdle(&onIdleCB, this);
}

void CRichTextWidget::onIdleCB(void* widget) { static_cast<CRichTextWidget*>(widget)->onIdle(); }

void CRichTextWidget::onIdle() {
  const HVView editor = getTextEdit();
  // The editor has gone: polling ends until a resetAux finds one again.
  if (!editor) return rest();
  int32_t start = 0, end = 0;
  const int32_t revision = HVTextEditView::getSelectionRange(editor, &start, &end);
  // The editor is part of the comparison, so the same range in another editor still counts as a
  // new selection.
  const std::tuple selection(editor, revision, start, end);
  if (std::exchange(lastSelection_, selection) != selection) showAttribs();
}

void CRichTextWidget::showAttribs() {
  const HVView editor = getTextEdit();
  if (!editor) return;
  const HSCabinetOwner now = getAttribs(editor);
  const HSCabinet color = HSExtra::cabinetEntry(now.get(), kColor);
  CAgg value = color ? HSCab2CAgg(color) : CAgg();
  // The pointer leads into value, which must live until the call ends. Null is passed when the
  // attributes have no colour.
  colorView_.SetColor(color ? &value.toPDColorValueRec() : nullptr);
  for (size_t i = 0; i < kButtonCount; ++i) {
    buttons_[i].SetShouldMark(kButtons[i].isMarked && kButtons[i].isMarked(now.get()));
    buttons_[i].Show(isOffered(kButtons[i]));
  }
}

// Only what changes is applied, so that the runs of the selection keep all else.
void CRichTextWidget::setAttribs(const HSCabinetOwner& change) {
  if (const HVView editor = getTextEdit(); editor && mayEdit())
    HVTextEditView::setSelectionAttributes(editor, change.get());
  showAttribs();
}

void CRichTextWidget::onButtonPressedCB(HVView pressed, void* widget) {
  auto& self = *static_cast<CRichTextWidget*>(widget);
  const HVView editor = self.getTextEdit();
  if (!editor) return;
  const HSCabinetOwner change(HSExtra::newCabinet());
  // The buttons got their ids from this table, so the search finds an entry. The temporary cabinet
  // from getAttribs lives until press has returned.
  std::ranges::find(kButtons, HavrViewUserInterface::idOfView(pressed), &Button::id)
      ->press(getAttribs(editor).get(), change.get());
  self.setAttribs(change);
}

void CRichTextWidget::onColorSelectedCB(const PDColorValue* color, void* widget) {
  const HSCabinetOwner change(HSExtra::newCabinet());
  // release gives up ownership, so that the nested cabinet isn't freed at the end of this
  // statement while change still refers to it.
  HSExtra::putCabinet(change.get(), kColor, HSCabFromPDColorValue(*color).release());
  static_cast<CRichTextWidget*>(widget)->setAttribs(change);
}
