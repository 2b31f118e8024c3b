// Makes a dialog layout a tab of the viewer's properties window. It knows nothing of comments.
//
// Once its record is added to a group, the group owns the object and deletes it when the window closes.
#pragma once

#include <cstdint>

#include "host/api/viewer/Properties.h"
#include "plugin/ui/framework/dialogs/ITDMHandles.h"
#include "resources/StrIDS.h"

class CTDMPropertyPanel {
 public:
  virtual ~CTDMPropertyPanel() = default;
  CTDMPropertyPanel(const CTDMPropertyPanel&) = delete;
  CTDMPropertyPanel& operator=(const CTDMPropertyPanel&) = delete;

  HVPropertyPanel* GetPropertyPanel() { return &record_; }
  HSAtom GetName() const { return name_; }
  CHSText GetTitle() const;

 protected:
  CTDMPropertyPanel(HSAtom name, StrIDS title, int32_t layout);

  // The person has changed the item, and is done with it.
  virtual void PanelNotify(ITDMItem item, int32_t id) = 0;

 private:
  TDMDialog CreateDlg() const;

  HVPropertyPanel record_;
  const HSAtom name_;
  const StrIDS title_;
  const int32_t layout_;
};
