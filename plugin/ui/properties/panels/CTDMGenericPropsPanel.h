// The tab "General": author, subject and the date of the last change; for attachments and sounds a description, and
// the name of an attached file.
#pragma once

#include "plugin/ui/properties/CTDMMarqelPropsPanel.h"

class CTDMGenericPropsPanel : public CTDMMarqelPropsPanel {
 public:
  explicit CTDMGenericPropsPanel(HSAtom name);

 private:
  void init() override;
  void refresh() override;
  std::vector<HSAtom> getParamsFilter() const override;

  CTDMPropsEdit *author_ = nullptr, *description_ = nullptr;
};
