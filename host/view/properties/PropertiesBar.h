// The properties toolbar of one document window: a title, and room that the property handler fills. It is always as
// high, whatever is in it, so that the page does not jump when a click selects something.
#pragma once

#include <memory>

#include "host/api/viewer/Properties.h"
#include "host/view/properties/TextStyleControls.h"
#include "host/widgets/Box.h"
#include "host/widgets/controls/Label.h"

struct HVPropertyToolbarRec {
  void* clientData = nullptr;
};

namespace viewer {

class PropertiesBar : public HVPropertyToolbarRec {
 public:
  PropertiesBar();
  ~PropertiesBar();
  PropertiesBar(const PropertiesBar&) = delete;
  PropertiesBar& operator=(const PropertiesBar&) = delete;

  GtkWidget* widget();  // it shows and hides itself; needs a screen
  Widget& contents() const { return *row_; }
  void setDocument(HVDoc document);  // null: none

  // Gives the keyboard back to where it was before it came into the bar. Answers false when the bar does not have it.
  bool giveKeyboardBack();

  // These stand for View > Toolbars > Properties, for all windows and the next runs.
  static bool isWanted();
  static void setWanted(bool on);

  // Properties.cc uses these.
  static bool any();
  static void updateAll();
  static void followText();  // where a text is edited: its caret may have moved
  static void emptyAll();

 private:
  friend void providePropertiesBar();
  void update();
  bool hasRoomForTitle() const;
  void resized(GtkAllocation* place);
  void followRoom();
  bool showsLast() const;
  void scrollOn();
  void scrolled();
  void focusAsBefore();
  gboolean focusMoves(GtkDirectionType direction);

  HVDoc document_;
  WidgetPtr<Box> row_, controls_;
  WidgetPtr<Label> title_;
  std::unique_ptr<TextStyleControls> textStyle_;  // in place of the others while a text is edited on the page
  GtkWidget *frame_ = nullptr, *more_ = nullptr;
  GtkAdjustment* across_ = nullptr;
  GWeakRef focusBefore_{};
};

void providePropertiesBar();

}  // namespace viewer
