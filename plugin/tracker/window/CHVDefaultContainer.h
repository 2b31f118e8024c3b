// The tab of the feeds that the user has subscribed to, with the commands of its toolbar.
#pragma once

#include <vector>

#include "plugin/tracker/window/CHVContainer.h"

class CHVDefaultContainer : public CHVContainer {
 public:
  CHVDefaultContainer(CVORezozuz& tracker, HVView tabStrip, HVView pageArea);

  bool showToolbar(HVToolbar toolbar) override;
  void hideToolbar() override;

 private:
  std::vector<HVToolButton> buttons_;
};
