// The window with the properties of what is selected: the tabs that the property handler adds, "Locked", "Use as
// Default" and Close. Changes count at once; it stays open and follows the selection.
#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "host/api/viewer/Properties.h"
#include "host/widgets/Window.h"
#include "host/widgets/controls/Buttons.h"
#include "host/widgets/controls/Label.h"
#include "host/widgets/controls/Notebook.h"

struct HVPropertyGroupRec {};

namespace viewer {

class PropertiesWindow : public HVPropertyGroupRec {
 public:
  // `askToClose` is called for Close, Escape and the button of the frame.
  PropertiesWindow(HVDoc document, std::function<void()> askToClose);
  ~PropertiesWindow();
  PropertiesWindow(const PropertiesWindow&) = delete;
  PropertiesWindow& operator=(const PropertiesWindow&) = delete;

  void open();
  void runModal();
  bool isModal() const { return window_->isModal(); }
  void close();  // for good
  Window& window() const { return *window_; }

  HVDoc document() const { return document_; }
  void update(HVDoc document);
  // Shows the properties of another selection: what has been typed and ticked still goes to the old one.
  void follow(HVDoc document);

 private:
  friend void providePropertiesWindow();
  struct Panel {
    HVPropertyPanel* record;
    HSAtom id;
    int32_t position;
    WidgetPtr<> page;
  };

  void addPanel(HVPropertyPanel* record, int32_t position);
  const Panel* panelOf(HSAtom id) const;
  const Panel* currentPanel() const;
  void showLock();
  void lockPressed();
  gboolean keyWasNotUsed(GdkEventKey* event);
  void takePlace();
  void moveAside();

  HVDoc document_;
  std::vector<Panel> panels_;
  WidgetPtr<Window> window_;
  WidgetPtr<Notebook> tabs_;
  WidgetPtr<Label> nothingSelected_;
  WidgetPtr<CheckBox> locked_, makeDefault_;
  bool wantsDefault_ = false;      // outlasts its box
  std::optional<GdkPoint> place_;  // where the person has moved it
};

void providePropertiesWindow();

}  // namespace viewer
