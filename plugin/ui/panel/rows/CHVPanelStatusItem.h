// The row "Status", under which stand the review states of a comment that has several.
#pragma once

#include "plugin/ui/panel/rows/CHVPanelItem.h"

class CHVPanelStatusItem final : public CHVPanelItem {
 public:
  explicit CHVPanelStatusItem(CHVAnnotPanelHandler& handler);
  ~CHVPanelStatusItem() override;

  Type getType() const override { return kStatus; }
  void refresh() override;
  void openStateChanged() override { refresh(); }
  void selectedStateChanged() override;
  void willDetach() override;

 private:
  struct Views;
  void init(HVView view) override;

  std::unique_ptr<Views> views_;
};
