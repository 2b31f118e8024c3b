// The tab "Appearance" of comments that show as an icon. Its name tells which: "PPanelAppearText",
// "PPanelAppearFileAttach" or "PPanelAppearSound".
#pragma once

#include "plugin/ui/properties/CTDMMarqelPropsPanel.h"

class CTDMIconPropsPanel : public CTDMMarqelPropsPanel {
 public:
  explicit CTDMIconPropsPanel(HSAtom name);

 private:
  void init() override;
  void refresh() override;
  std::vector<HSAtom> getParamsFilter() const override;

  CTDMPropsEdit *icon_ = nullptr, *opacity_ = nullptr;
};
