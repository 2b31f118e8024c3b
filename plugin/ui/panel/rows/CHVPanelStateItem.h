// The row of one review state under the comment that it is about: who has set which state, and when.
#pragma once

#include "plugin/ui/panel/rows/CHVPanelItem.h"

class CHVPanelStateItem final : public CHVPanelItem {
 public:
  // With several states the rows stand under a CHVPanelStatusItem; a single one begins with the word "Status" itself.
  CHVPanelStateItem(CHVAnnotPanelHandler& handler, CPDAnnot* note, bool severalStates);
  ~CHVPanelStateItem() override;

  Type getType() const override { return kState; }
  CPDAnnot* getData() const override { return note_; }
  void refresh() override;
  void willDetach() override;

 private:
  struct Views;
  void init(HVView view) override;

  CPDAnnot* const note_;
  const bool severalStates_;
  std::unique_ptr<Views> views_;
};
