// The plug-in's side of one panel of the viewer: it answers the host's questions about the rows, and hears what a
// person does with them.
//
// A kind of panel is registered once, with a procedure that makes its handler. The host then asks for a handler for
// each document whose panel is shown, and ends it with the document.
#pragma once

#include <memory>

#include "host/api/viewer/Panels.h"
#include "plugin/core/text/CHSText.h"

class CHVPanelHandler {
 public:
  explicit CHVPanelHandler(HVPanelView panel);
  virtual ~CHVPanelHandler();
  CHVPanelHandler(const CHVPanelHandler&) = delete;
  CHVPanelHandler& operator=(const CHVPanelHandler&) = delete;

  static CHVPanelHandler* fromPanelView(HVPanelView panel);  // null for a null panel, and for one without a handler
  HVPanelView getPanelView() const { return panel_; }
  HVDoc getHVDoc() const { return HavrViewUserInterface::documentOfPanel(panel_); }

  // --- The panel -----------------------------------------------------------------------------------
  virtual void docChanged() {}
  virtual void stateChanged(HVPanelState state, bool value) {}
  virtual HVMenu getMenu(HVPanelMenu which) = 0;  // a new one, which the host releases
  virtual HVToolbar getToolBar(HVView view) { return nullptr; }

  // --- Its items -----------------------------------------------------------------------------------
  virtual const char* getItemText(HVPanelItem item, int16_t selector) = 0;
  virtual HVIconBundle getItemIcon(HVPanelItem item) = 0;
  virtual bool getItemStyle(HVPanelItem item, int32_t* style) { return false; }
  virtual bool getItemColor(HVPanelItem item, PDColorValue* color);
  virtual bool getItemIconColor(HVPanelItem item, PDColorValue* color) { return false; }
  virtual void itemStateChanged(HVPanelItem item, HVPanelItemState state) {}
  virtual void itemAction(HVPanelItem item) {}
  virtual void freeItem(HVPanelItem item) {}
  virtual bool highlightItem(HVPanelItem item) { return false; }
  virtual bool canOpenItem(HVPanelItem item) { return false; }
  virtual bool canChangeItemText(HVPanelItem item) { return false; }
  virtual bool changeItemText(HVPanelItem item, const char* text) { return false; }

  virtual void attachViewToHVPanelItem(HVPanelItem item, HVView view) {}
  virtual void detachViewFromHVPanelItem(HVPanelItem item) {}
  virtual int32_t estimateItemHeight(HVPanelItem item) { return kNoEstimate; }
  virtual int32_t estimateItemWidth(HVPanelItem item) { return kNoEstimate; }

  // --- The selected items --------------------------------------------------------------------------
  virtual bool canDeleteSelection() { return false; }
  virtual bool deleteSelection() { return false; }
  virtual bool canMoveSelection(HVPanelItemType position, HVPanelItem relative) { return false; }
  virtual bool moveSelection(HVPanelItemType position, HVPanelItem relative) { return false; }
  virtual bool canDoSelectionProperties() { return false; }
  virtual void doSelectionProperties() {}
  virtual bool selectionKeyDown(uint16_t key, int16_t flags) { return false; }
  virtual void listSelectionChanged() {}  // by a person; once for a click or key

 private:
  const HVPanelView panel_;
};

struct CHVPanelKind {
  HSAtom name = kNoAtom;
  HSAtom selectionType = kNoAtom;
  int32_t kind = 0;
  int16_t order = 0;
  CHSText title, toolTip;
  HVIconBundle largeIcon = nullptr, smallIcon = nullptr;
  HVToolbar toolbar = nullptr;
  std::unique_ptr<CHVPanelHandler> (*create)(HVPanelView panel) = nullptr;
};

void addCHVPanelHandler(CHVPanelKind kind);  // takes the place of one of the same name
void removeCHVPanelHandler(HSAtom name);     // its handlers end
