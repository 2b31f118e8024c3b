// Picture items that the plug-in draws. Such an object and its item may each go first.
#pragma once

#include "plugin/ui/framework/dialogs/CUITItem.h"

// Calls DoDraw whenever the picture is drawn.
class CUITDrawnPicture {
 public:
  CUITDrawnPicture() = default;
  virtual ~CUITDrawnPicture() { detach(); }
  CUITDrawnPicture(const CUITDrawnPicture&) = delete;
  CUITDrawnPicture& operator=(const CUITDrawnPicture&) = delete;

  void redraw() const;

 protected:
  void attach(ITDMItem item);
  virtual void DoDraw(UITPort port, const HVRect& frame) = 0;

 private:
  void detach();
  static void ImageCallBack(UITEvent event);
  static void UITDeleteCallBack(UITEvent event);

  CUITPictureStatic picture_;
  int32_t imageHandler_ = 0, deleteHandler_ = 0;
};

// Shows one icon that never changes.
class CUITIconItem : public CUITDrawnPicture {
 public:
  // Unless it is drawn, the host takes the icon's picture once, and this object is not needed any more.
  void Init(ITDMItem item, HVIconBundle icon, bool isDrawn);

 protected:
  void DoDraw(UITPort port, const HVRect& frame) override;
  HVIconBundle icon_ = nullptr;
};

// An icon that changes. A null or unknown one leaves it as it is.
class CTDMIconDrawer : private CUITIconItem {
 public:
  explicit CTDMIconDrawer(ITDMItem item) { attach(item); }

  void SetPluginIcon(const char* name, bool redraws);
  void SetPluginIcon(HVIconBundle icon, bool redraws);
};
