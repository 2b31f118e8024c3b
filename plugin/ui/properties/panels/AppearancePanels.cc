/*
 * Each panel fills itself in init() by adding edits, where an edit is tied to a dialog item by its
 * id and to a property by its key. The panels for stamps, ink, text marks, shapes and lines start
 * from the colour and opacity of the general one, while the text box panel builds its own set. One
 * layout serves two panel names for lines and for text boxes, so init() hides the items that the
 * current name doesn't use. Where the applicable fields depend on the comments, refresh() settles
 * that before it calls the base class.
 */
#include "plugin/ui/properties/panels/AppearancePanels.h"

#include "plugin/ui/properties/edits/CTDMColorEdit.h"
#include "plugin/ui/properties/edits/FieldEdits.h"
#include "plugin/ui/properties/edits/ListEdits.h"
#include "resources/strings/properties.h"

using namespace MarqelPropsUIUtil;

namespace {

constexpr int32_t kWidestStroke = 12, kLongestLeader = 500;  // in points

// The width of a text box's border: empty and grey for one that has none, which is a choice of its style.
class CTDMBorderWidthEdit : public CTDMLengthEdit {
 public:
  // The range starts at 1, so the user can't type a width of 0; that is reached only through the
  // no-border style.
  explicit CTDMBorderWidthEdit(CTDMMarqelPropsPanel& panel)
      : CTDMLengthEdit(panel, "bwid", width_K, 1, kWidestStroke) {}

  void reset() override {
    // A width of 0 makes the field grey, and show() below then passes on an empty value so that no
    // "0" appears.
    setApplicable(getValue().todouble() != 0);
    CTDMLengthEdit::reset();
  }

 private:
  void show(const CAgg& value) override { CTDMLengthEdit::show(value.todouble() != 0 ? value : CAgg()); }
};

}  // namespace

CTDMGenAppearancePropsPanel::CTDMGenAppearancePropsPanel(HSAtom name)
    : CTDMMarqelPropsPanel(name, IDS_GENERICAPPEARANCEPROPSPANEL_TITLE, 10012) {}

void CTDMGenAppearancePropsPanel::init() {
  add<CTDMColorEdit>("sclr", strokeColor_K);
  add<CTDMOpacityEdit>();
}

CTDMStampPropsPanel::CTDMStampPropsPanel(HSAtom name)
    : CTDMGenAppearancePropsPanel(name, IDS_STAMPPROPSPANEL_TITLE, 10019) {}

// --- Pencil marks --------------------------------------------------------------------------------

CTDMInkPropsPanel::CTDMInkPropsPanel(HSAtom name) : CTDMGenAppearancePropsPanel(name, IDS_INKPROPSPANEL_TITLE, 10015) {}

void CTDMInkPropsPanel::init() {
  CTDMGenAppearancePropsPanel::init();
  add<CTDMLengthEdit>("widt", width_K, 0, kWidestStroke);
}

// --- Marks in text -------------------------------------------------------------------------------

CTDMMarkupPropsPanel::CTDMMarkupPropsPanel(HSAtom name)
    : CTDMGenAppearancePropsPanel(name, IDS_MARKUPPROPSPANEL_TITLE, 10017) {}

void CTDMMarkupPropsPanel::init() {
  CTDMGenAppearancePropsPanel::init();
  add<CTDMUnderlineStyleEdit>();
}

void CTDMMarkupPropsPanel::refresh() {
  // The label and the list go together. They are hidden for a tool, and as soon as one comment is
  // neither underline nor squiggly, since setting the style would turn that one into an underline,
  // too.
  showItems({"stll", "styl"}, !getSubject()->isTool() && !analyzeMarkupSubtypes(getSubject()->getAnnots()).hasOther);
  CTDMGenAppearancePropsPanel::refresh();
}

// --- Shapes and lines ----------------------------------------------------------------------------

CTDMRegionPropsPanel::CTDMRegionPropsPanel(HSAtom name)
    : CTDMGenAppearancePropsPanel(name, IDS_REGIONPROPSPANEL_TITLE, 10018) {}

void CTDMRegionPropsPanel::init() {
  CTDMGenAppearancePropsPanel::init();
  // Without kNoBorderStyle a width of 0 is no style of its own here, which is why the width field
  // below may go down to 0.
  add<CTDMStrokeStyle>(kPlainStyles | kCloudyStyles);
  add<CTDMLengthEdit>("bwid", width_K, 0, kWidestStroke);
  add<CTDMColorEdit>("fclr", fillColor_K);
}

CTDMLinePropsPanel::CTDMLinePropsPanel(HSAtom name)
    : CTDMGenAppearancePropsPanel(name, IDS_LINEPROPSPANEL_TITLE, 10016) {}

void CTDMLinePropsPanel::init() {
  CTDMGenAppearancePropsPanel::init();
  add<CTDMLineEndingEdit>("head", arrowBegin_K);
  add<CTDMLineEndingEdit>("tail", arrowEnd_K);
  add<CTDMStrokeStyle>(kPlainStyles);
  add<CTDMLengthEdit>("bwid", width_K, 0, kWidestStroke);
  add<CTDMColorEdit>("fclr", fillColor_K);
  // Any other name leaves without adding the edits for caption and leaders, and hides their items
  // and labels.
  if (GetName() != PPanelAppearLineDimension_K)
    return showItems({"capt", "llen", "llid", "loff", "loid", "lext", "leid"}, false);
  add<CTDMCheckEdit>("capt", doCaption_K);
  // The leader length has a sign, from -500 to 500, while offset and extension start at 0.
  add<CTDMLengthEdit>("llid", leaderLength_K, -kLongestLeader, kLongestLeader);
  add<CTDMLengthEdit>("loid", leaderOffset_K, 0, kLongestLeader);
  add<CTDMLengthEdit>("leid", leaderExtend_K, 0, kLongestLeader);
}

// --- Text boxes ----------------------------------------------------------------------------------

CTDMFreeTextPropsPanel::CTDMFreeTextPropsPanel(HSAtom name)
    : CTDMMarqelPropsPanel(name, IDS_FREETEXTPROPSPANEL_TITLE, 10011) {}

void CTDMFreeTextPropsPanel::init() {
  // With kNoBorderStyle the list reads a width of 0 as "no border" and writes it when that is
  // chosen.
  add<CTDMStrokeStyle>(kNoBorderStyle | kPlainStyles | kCloudyStyles);
  add<CTDMBorderWidthEdit>();
  // refresh() uses this pointer unchecked, so the edit must be added here first.
  borderColor_ = &add<CTDMColorEdit>("sclr", strokeColor_K);
  add<CTDMColorEdit>("fclr", fillColor_K);
  add<CTDMOpacityEdit>();
  if (GetName() == PPanelAppearFreeTextCallout_K) {
    add<CTDMLineEndingEdit>("head", lineEnding_K);
  } else {
    showItems({"txt0", "head"}, false);
  }
}

void CTDMFreeTextPropsPanel::refresh() {
  borderColor_->setApplicable(getParams({width_K})[width_K].todouble() != 0);  // also grey where the widths differ
  CTDMMarqelPropsPanel::refresh();
}
