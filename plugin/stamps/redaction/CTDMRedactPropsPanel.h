// The tab "Appearance" of redaction marks and their tool: the colour that fills the area afterwards, and the text or
// code on it. A change writes only the property that it is about, and at once.
#pragma once

#include <optional>

#include "plugin/stamps/redaction/PicturePushButtonDrawData.h"
#include "plugin/stamps/redaction/RedactCodeSet.h"
#include "plugin/ui/framework/dialogs/CTDMFontNameWidget.h"
#include "plugin/ui/properties/CTDMMarqelPropsPanel.h"
#include "resources/strings/redaction.h"

class CTDMRedactPropsPanel : public CTDMMarqelPropsPanel {
 public:
  CTDMRedactPropsPanel() : CTDMMarqelPropsPanel(PPanelAppearRedact_K, IDS_REDACTPROPSPANEL_TITLE, 10031, true) {}

  static RedactCodeSets& sCodeSets();  // the user's; read when they are first needed
  static void sCodeSetsTerm();         // forgets them

 private:
  // What the controls stand for. They can say more than the properties do, such as "overlay text" while none is typed
  // yet, so they are filled anew only when this changes.
  struct Shown {
    std::vector<CPDAnnot*> annots;
    CAgg params;
    bool operator==(const Shown&) const = default;
  };

  void init() override;
  void refresh() override;
  std::vector<HSAtom> getParamsFilter() const override;
  void PanelNotify(ITDMItem item, int32_t id) override;

  Shown readShown() const;
  void refreshEnabled();
  void fillDialogFromParams(CAgg params);
  void fillOverlayFromParams(CAgg& params);
  void fillLists(int32_t set, int32_t code);
  void showAlignment(int32_t alignment) const;
  CAgg::HSAtomMap paramsOfItem(int32_t id);
  CAgg::HSAtomMap overlayParams() const;
  void editCodes();
  bool isOn(const char* id) const { return getPanelItem(id).getBoolean(); }

  CTDMPropsEdit* textColor_ = nullptr;
  std::optional<CTDMFontNameWidget> fonts_;
  std::vector<PicturePushButtonDrawData> alignments_;  // left, centre, right
  std::optional<Shown> shown_;
};
