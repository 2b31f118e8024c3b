// A button in a toolbar of the viewer, as an object.
//
// A subclass tells its type, texts and icons and what a click does, and calls init() at the end of its constructor.
// The button leaves the toolbar with the object.
#pragma once

#include <cstdint>
#include <optional>

#include "host/api/viewer/Toolbars.h"
#include "plugin/viewer/HFHVMenu.h"
#include "resources/StrIDS.h"

class CHVPropertyButtonView;

class CHVToolButton {
 public:
  CHVToolButton() = default;
  virtual ~CHVToolButton();
  CHVToolButton(const CHVToolButton&) = delete;
  CHVToolButton& operator=(const CHVToolButton&) = delete;

  // Makes the button and puts it beside its neighbour, without one at the end. A null toolbar is the main one. A button
  // that is not `usual` is one that fewer people need.
  void init(const char* neighbour, bool before, HVToolbar toolbar, bool usual);
  virtual void initButton();  // makes it without putting it anywhere

  HVToolButton getHVToolButton() const { return button_; }  // null before init
  static HSAtom getToolButtonName(HSAtom type);             // "Marqel:Tool:Square"

  // --- What it is ---
  virtual HSAtom getType() const = 0;
  virtual StrIDS getHelpID() = 0;
  virtual StrIDS getShowLabelID() { return kNoTitle; }  // a button without a label is hidden
  virtual int16_t getLabelTextPriority() { return 300; }
  virtual const char* getIconName() { return nullptr; }
  virtual const char* getSmallIconName() const { return nullptr; }
  virtual bool isOkToBeAFavoriteToolBtn() const { return false; }
  virtual bool isSeparator() const { return false; }
  virtual bool isViewButton() const { return false; }  // holds what createButtonView makes
  virtual HVView createButtonView(HVView parent) { return {}; }

  // --- What it does ---
  virtual void execute() {}
  virtual bool computeEnabled() { return true; }
  virtual bool computeMarked() { return false; }
  virtual bool computeVisible() { return getShowLabelID() >= 0; }
  // The same four for menu items that act as the button; their client data is the CHVToolButton.
  static void doExecute(void* button) { static_cast<CHVToolButton*>(button)->execute(); }
  static bool doComputeEnabled(void* button) { return static_cast<CHVToolButton*>(button)->computeEnabled(); }
  static bool doComputeMarked(void* button) { return static_cast<CHVToolButton*>(button)->computeMarked(); }
  static bool doComputeVisible(void* button) { return static_cast<CHVToolButton*>(button)->computeVisible(); }

  // --- How it looks ---
  virtual bool needsCustomDraw() { return false; }  // with the next three
  virtual std::optional<PDColorValue> getToolButtonColor() { return {}; }
  virtual void draw(HVCanvas canvas, int32_t left, int32_t top, int32_t state);  // the icon, with that colour
  virtual void measure(HVCanvas canvas, int32_t& width, int32_t& height);
  void updateColor();  // asks for the colour again
  void refresh();
  void setHelpText(const char* text) { HavrView::setButtonHelpText(button_, text); }

  // Makes a button among views look and act like this one.
  virtual void setPropertyButtonParams(CHVPropertyButtonView* view);

 private:
  HVToolButton button_ = nullptr;
  std::optional<PDColorValue> color_;
  bool colorWasAsked_ = false;
};
