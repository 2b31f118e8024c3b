/*
 * Carries the properties of redaction marks to the controls and back. refresh reads them and
 * refills the controls only if they differ from shown_; PanelNotify turns the changed control into
 * parameters, writes them and stores the new state in shown_, so that its own change causes no
 * refill. Both end in refreshEnabled, because the check boxes and radio buttons decide which
 * controls can be used. The code sets in gCodeSets are shared by all panels, and editCodes
 * replaces or drops them after the editor has closed.
 */
#include "plugin/stamps/redaction/CTDMRedactPropsPanel.h"

#include "plugin/richtext/fonts/BuiltInFonts.h"
#include "plugin/stamps/redaction/CTDMRedactCodesDialog.h"
#include "plugin/stamps/redaction/RedactCodeLists.h"
#include "plugin/ui/properties/edits/CTDMColorEdit.h"

namespace {

// Stands in the size field while the size is automatic, so switching automatic off writes 10
// points unless another size is entered.
constexpr float kSizeAfterAutoSize = 10;

// Empty until the sets are first needed, and again after sCodeSetsTerm; the next sCodeSets call
// then loads them.
std::optional<RedactCodeSets> gCodeSets;

// The set's place in the list of sets and the code's place within it, both from 0. The pair is
// stored in the mark, so it can be out of date or out of range.
struct CodePlace {
  int32_t set, code;
};

const RedactCode* codeAt(CodePlace place) {
  const RedactCodeSet* const set = GetNthCodeSet(place.set, CTDMRedactPropsPanel::sCodeSets());
  // Both ends are checked, since the numbers may come from a document, or be negative where a list
  // has no single selection.
  return set && place.code >= 0 && size_t(place.code) < set->codes.size() ? &set->codes[size_t(place.code)] : nullptr;
}

// A mark from another machine, or from before the codes were edited, may name a place where another code stands.
std::optional<CodePlace> codeOf(CAgg& params) {
  if (!params.has(TOVR_OverlayCode_K)) return {};
  CAgg::Vector& pair = params[TOVR_OverlayCode_K].toVector();
  if (pair.size() != 2) return {};
  const CodePlace place{pair[0].toHSInt32(), pair[1].toHSInt32()};
  const RedactCode* const code = codeAt(place);
  // The name must agree as well. The pair 0, 2 counts only if the third code of the first set
  // reads exactly like the overlay text; otherwise the text is shown as a custom one.
  return code && code->name == params[overlayText_K].toCHSText() ? std::optional(place) : std::nullopt;
}

}  // namespace

RedactCodeSets& CTDMRedactPropsPanel::sCodeSets() {
  return gCodeSets ? *gCodeSets : gCodeSets.emplace(LoadRedactCodeSets());
}

void CTDMRedactPropsPanel::sCodeSetsTerm() { gCodeSets.reset(); }

void CTDMRedactPropsPanel::init() {
  add<CTDMColorEdit>("fclr", fillColor_K);
  textColor_ = &add<CTDMColorEdit>("tclr", textColor_K);
  // The order matters: a button's position is the value stored under alignment_K, 0 to 2.
  alignments_ = {{getPanelItem("ljsb"), "C_JustifyLeft_Md_N.png"},
                 {getPanelItem("cjsb"), "C_JustifyCenter_Md_N.png"},
                 {getPanelItem("rjsb"), "C_JustifyRight_Md_N.png"}};
  fonts_.emplace(getPanelItem("font"),
                 CFontNameWidget::kBuiltInFonts | CFontNameWidget::kSystemFonts | CFontNameWidget::kAbsentFontEntry,
                 MoxDoc());
  const ITDMItem size = getPanelItem("fnts");
  size.setUnits(kTDMPointUnits);
  size.setRange(4, 144);
  TDMItemSuite::setStep(size, 1);
}

std::vector<HSAtom> CTDMRedactPropsPanel::getParamsFilter() const {
  return {fillColor_K, textColor_K, overlayText_K, TOVR_OverlayCode_K, textFont_K, textSize_K, alignment_K, repeat_K};
}

// --- From the properties to the controls ---------------------------------------------------------

CTDMRedactPropsPanel::Shown CTDMRedactPropsPanel::readShown() const {
  // The two colours are left out, as the colour edits added in init look after them.
  return {getSubject()->getAnnots(),
          getParams({overlayText_K, TOVR_OverlayCode_K, textFont_K, textSize_K, alignment_K, repeat_K})};
}

void CTDMRedactPropsPanel::refresh() {
  // Also true on the first call, when shown_ is empty, and when other marks with equal properties
  // are selected.
  if (Shown now = readShown(); now != shown_) {
    fillDialogFromParams(now.params);
    shown_ = std::move(now);
  }
  refreshEnabled();
  CTDMMarqelPropsPanel::refresh();
}

void CTDMRedactPropsPanel::fillDialogFromParams(CAgg params) {
  fillOverlayFromParams(params);
  params.has(textFont_K) ? fonts_->selectWithName(FontGetBaseName(params[textFont_K].toHSAtom()))
                         : fonts_->selectNone();
  // No size in the parameters means that the marks differ. The automatic box is then off, and the
  // field is emptied after the number was set, or that number would stay visible.
  const bool sizesDiffer = !params.has(textSize_K);
  const double size = params[textSize_K].todouble();
  getPanelItem("atcb").setBoolean(!sizesDiffer && size <= 0);
  getPanelItem("fnts").setFloat(size > 0 ? float(size) : kSizeAfterAutoSize);
  if (sizesDiffer) getPanelItem("fnts").setText(CHSText());
  showAlignment(params[alignment_K].toHSInt32());
  getPanelItem("rpto").setBoolean(params[repeat_K].toHSBool());
}

void CTDMRedactPropsPanel::fillOverlayFromParams(CAgg& params) {
  // A missing text means different texts only with several marks; a single mark simply has none.
  const bool textsDiffer = !params.has(overlayText_K) && getSubject()->getAnnots().size() > 1;
  const CHSText text = params[overlayText_K].toCHSText();
  const std::optional<CodePlace> code = codeOf(params);
  getPanelItem("otcb").setBoolean(textsDiffer || !text.isEmpty());
  getPanelItem(code ? "rad3" : "rad2").setBoolean(true);
  getPanelItem("cust").setText(code ? CHSText() : text);
  // Without a code the lists start at the first set and its first code, so switching to "rad3" has
  // a code to write at once.
  fillLists(code ? code->set : 0, code ? code->code : 0);
}

void CTDMRedactPropsPanel::fillLists(int32_t set, int32_t code) {
  FillSetListItem(getPanelItem("glst"), sCodeSets(), set);
  FillCodeListItem(getPanelItem("clst"), GetNthCodeSet(set, sCodeSets()), code);
}

void CTDMRedactPropsPanel::showAlignment(int32_t alignment) const {
  // Any value other than 1 or 2, such as 7, shows as left.
  const size_t down = alignment == 1 || alignment == 2 ? size_t(alignment) : 0;
  for (size_t button = 0; button < alignments_.size(); ++button) alignments_[button].mSetDown(button == down);
}

void CTDMRedactPropsPanel::refreshEnabled() {
  const auto enable = [this](std::initializer_list<const char*> ids, bool on) {
    for (const char* id : ids) getPanelItem(id).enable(on);
  };
  const bool overlay = mayEdit() && isOn("otcb");
  enable({"otcb"}, mayEdit());
  enable({"rad2", "rad3", "font", "atcb", "tclr", "rpto", "ljsb", "cjsb", "rjsb"}, overlay);
  enable({"cust"}, overlay && isOn("rad2"));
  enable({"glst", "clst", "codb"}, overlay && isOn("rad3"));
  enable({"fnts"}, overlay && !isOn("atcb"));
  textColor_->setApplicable(overlay);
}

// --- From the controls to the properties ---------------------------------------------------------

void CTDMRedactPropsPanel::PanelNotify(ITDMItem item, int32_t id) {
  CTDMMarqelPropsPanel::PanelNotify(item, id);
  // Asked here and again after setParams, because either call may leave the panel without a
  // subject.
  if (!getSubject()) return;
  if (id == itemId("codb")) return editCodes();
  // Must come before paramsOfItem: overlayParams reads the code list, whose selection would
  // otherwise still belong to the former set.
  if (id == itemId("glst")) FillCodeListItem(getPanelItem("clst"), GetNthCodeSet(GetSelectedPlace(item), sCodeSets()));
  CAgg::HSAtomMap params = paramsOfItem(id);
  if (params.empty()) return;
  setParams(std::move(params));
  if (!getSubject()) return;
  // Without this the next refresh would see a difference and refill. For a single mark, an overlay
  // box just ticked with no text yet would be unticked again.
  shown_ = readShown();
  refreshEnabled();
}

CAgg::HSAtomMap CTDMRedactPropsPanel::paramsOfItem(int32_t id) {
  switch (id) {
    case itemId("otcb"):
    case itemId("rad2"):
    case itemId("rad3"):
    case itemId("cust"):
    case itemId("glst"):
    case itemId("clst"):
      return overlayParams();
    case itemId("font"): {
      const HSAtom font = fonts_->getFontNameFromSelection(TDMUtils::GetIndexOfSelectedEntry(getPanelItem("font")));
      // An empty map makes PanelNotify return without writing, so the marks keep their font.
      return font == kNoAtom ? CAgg::HSAtomMap() : CAgg::HSAtomMap{{textFont_K, font}};
    }
    case itemId("atcb"):
    case itemId("fnts"):
      // Zero stands for automatic, which fillDialogFromParams reads back as any size not above 0.
      return {{textSize_K, isOn("atcb") ? 0.0 : double(getPanelItem("fnts").getFloat())}};
    case itemId("ljsb"):
    case itemId("cjsb"):
    case itemId("rjsb"): {
      const int32_t alignment = id == itemId("ljsb") ? 0 : id == itemId("cjsb") ? 1 : 2;
      // Done here because the refresh after this write finds nothing changed and would leave the
      // buttons as they were.
      showAlignment(alignment);
      return {{alignment_K, alignment}};
    }
    case itemId("rpto"):
      return {{repeat_K, isOn("rpto")}};
    default:
      return {};
  }
}

CAgg::HSAtomMap CTDMRedactPropsPanel::overlayParams() const {
  const CodePlace place{GetSelectedPlace(getPanelItem("glst")), GetSelectedPlace(getPanelItem("clst"))};
  // Text and place are written together, so a code's place never stays beside a custom text. In
  // all other cases the place becomes an empty vector, which codeOf rejects because it has not two
  // entries.
  if (const RedactCode* const code = isOn("otcb") && isOn("rad3") ? codeAt(place) : nullptr)
    return {{overlayText_K, code->name}, {TOVR_OverlayCode_K, CAgg::Vector{place.set, place.code}}};
  return {{overlayText_K, isOn("otcb") && isOn("rad2") ? getPanelItem("cust").getText() : CHSText()},
          {TOVR_OverlayCode_K, CAgg::Vector()}};
}

// The marks keep their text. Where that is no code any more, it shows as a custom one.
void CTDMRedactPropsPanel::editCodes() {
  const int32_t set = GetSelectedPlace(getPanelItem("glst"));
  CTDMRedactCodesDialog editor(sCodeSets(), set, GetSelectedPlace(getPanelItem("clst")));
  // OK takes over the edited sets. After a failed save the files may be partly changed, so the
  // sets are dropped and read again; a plain cancel changes nothing.
  if (editor.DoModal() == kTDMOKItem)
    gCodeSets = editor.mGetList();
  else if (editor.hasTriedToSave())
    sCodeSetsTerm();
  else
    return;
  if (!getSubject()) return;
  CAgg params = readShown().params;
  // With no text to go by, only the lists are refilled and no code is selected;
  // fillOverlayFromParams would switch the choice from "rad3" to "rad2" while the user is still
  // choosing a code.
  params[overlayText_K].toCHSText().isEmpty() ? fillLists(set, -1) : fillOverlayFromParams(params);
  refreshEnabled();
}
