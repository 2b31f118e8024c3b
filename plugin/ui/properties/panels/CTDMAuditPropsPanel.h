// The tab "Review History" of a single comment: for each model of review states, who gave it which state, and when.
#pragma once

#include "plugin/ui/properties/CTDMMarqelPropsPanel.h"

class CTDMAuditPropsPanel : public CTDMMarqelPropsPanel {
 public:
  explicit CTDMAuditPropsPanel(HSAtom name);

 private:
  void init() override;
  void refresh() override;
  std::vector<HSAtom> getParamsFilter() const override;
};
