// Ties one or two items of a panel to properties: shows their present value, and writes what a person makes of it.
//
// An edit holds no value of its own. It reads and writes through its panel, and so serves comments and tools alike.
#pragma once

#include <vector>

#include "plugin/ui/framework/dialogs/ITDMHandles.h"

class CTDMMarqelPropsPanel;

class CTDMPropsEdit {
 public:
  virtual ~CTDMPropsEdit() = default;
  CTDMPropsEdit(const CTDMPropsEdit&) = delete;
  CTDMPropsEdit& operator=(const CTDMPropsEdit&) = delete;

  const std::vector<HSAtom>& getParamsUsed() const { return keys_; }
  // Shows what holds now, and greys the items where the panel may not edit.
  virtual void reset() = 0;
  // The person has changed an item of the panel, perhaps one of another edit.
  virtual void PanelNotify(ITDMItem item) {
    if (item == item_) changed();
  }

  // Whether the edit makes sense at present. When it does not, its items are grey from the next reset on.
  void setApplicable(bool on) { isApplicable_ = on; }

 protected:
  CTDMPropsEdit(CTDMMarqelPropsPanel& panel, const char* id, std::vector<HSAtom> keys);

  virtual void changed() {}
  bool isEnabled() const;
  HSAtom key() const { return keys_.front(); }

  CTDMMarqelPropsPanel& panel_;
  const ITDMItem item_;

 private:
  const std::vector<HSAtom> keys_;
  bool isApplicable_ = true;
};
