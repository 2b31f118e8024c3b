// One control of the properties toolbar: it shows a property of the selected comments, or of what the active tool will
// make, and writes back what a person chooses.
//
// A widget keeps neither the document nor the comments: it asks its toolbar, so that it never sees a dead one.
#pragma once

#include <functional>
#include <initializer_list>
#include <list>
#include <memory>
#include <string>

#include "host/api/HavrView.h"
#include "host/api/views/HVView.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/values/CAgg.h"

class CMarqelPropsToolbar;
class CPropsSubject;

class CPropWidget {
 public:
  virtual ~CPropWidget() = default;
  CPropWidget(const CPropWidget&) = delete;
  CPropWidget& operator=(const CPropWidget&) = delete;

  // Called once, before all else.
  void attach(CMarqelPropsToolbar& toolbar, HVView row);
  // Shows the present values. `enable`: they may be changed.
  virtual void resetAux(bool enable) = 0;
  // Called when its row is hidden or the document closes: whatever it polls or listens to ends until the next
  // resetAux.
  virtual void rest() {}

  // The picture of a line or an arrow, in the middle of a menu item of that size.
  static constexpr int32_t kSampleWidth = 80, kSampleHeight = 16;
  static void drawSample(HVCanvas canvas, HVIconBundle picture, int32_t width, int32_t height);

 protected:
  // `type` is the subtype whose defaults it edits while nothing is selected.
  explicit CPropWidget(HSAtom type = kNoAtom) : type_(type) {}

  // Makes its views in the row. They end with the row.
  virtual void init(HVView parent) = 0;

  std::shared_ptr<const CPropsSubject> getSubject() const;
  HVDoc getDoc() const;  // null once it has closed
  bool mayEdit() const;  // as the last resetAux was told

  // The named properties on which the selected comments agree, or those of the tool's defaults.
  CAgg getParams(std::initializer_list<HSAtom> keys) const;
  // Writes just these, if that is allowed and they are not so already. The row shows the result at the next idle time.
  void setParams(CAgg params) const;
  HSAtom getDefaultType() const;
  bool hasZeroWidth() const;  // all have no border

  struct MenuItem {
    CHSText title;
    std::string name;
    HVIconBundle icon = nullptr;
    std::function<void()> execute;
    std::function<bool()> isMarked;
    // Both or none: the item is drawn by the widget.
    std::function<void(HVCanvas canvas, int32_t& width, int32_t& height)> measure = nullptr;
    std::function<void(HVCanvas canvas, int32_t width, int32_t height)> draw = nullptr;
  };
  void AddMenu(HVMenu menu, MenuItem item);

 private:
  const HSAtom type_;
  CMarqelPropsToolbar* toolbar_ = nullptr;
  std::list<MenuItem> menuItems_;  // the host has their addresses
};
