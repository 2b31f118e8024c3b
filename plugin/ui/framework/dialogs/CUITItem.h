// An item of a dialog as the toolkit below the dialog manager sees it. These objects hold handles and own nothing.
#pragma once

#include "plugin/ui/framework/dialogs/ITDMHandles.h"

// With a null object setVisible does nothing, so a preferences page can be hidden or shown before
// it has any items.
class CUITVisualObject {
 public:
  explicit CUITVisualObject(UITVisualObject object = {}) : object_(object) {}

  HVRect getFrame() const {
    HVRect frame;
    if (object_) UITVisualObjectSuite::getBounds(object_, &frame);
    return frame;
  }
  void setVisible(bool on) const {
    if (object_) UITVisualObjectSuite::setVisible(object_, on);
  }

 private:
  UITVisualObject object_;
};

class CUITItem : public CUITVisualObject {
 public:
  CUITItem() = default;
  // The visual object is looked up once, here, and kept beside the item for the methods of the
  // base.
  explicit CUITItem(UITItem item)
      : CUITVisualObject(item ? UITItemSuite::getVisualObject(item) : UITVisualObject{}), item_(item) {}
  // Crosses from the dialog manager's handle to the toolkit's. A null item or a missing conversion
  // suite gives a null item, and the constructor above then makes no call.
  explicit CUITItem(ITDMItem item)
      : CUITItem(item && getTDMUITConversionSuite() ? TDMUITConversionSuite::getUitItem(item) : UITItem{}) {}

  UITItem item() const { return item_; }

 private:
  UITItem item_;
};

class CUITPictureStatic : public CUITItem {
 public:
  CUITPictureStatic() = default;
  // The base is complete by now, so item() already gives the converted handle.
  explicit CUITPictureStatic(ITDMItem dialogItem)
      : CUITItem(dialogItem), picture_(item() ? UITPictureStaticSuite::fromItem(item()) : UITPictureStatic{}) {}

  UITPictureStatic picture() const { return picture_; }

 private:
  UITPictureStatic picture_;
};

class CUITEventInfo {
 public:
  explicit CUITEventInfo(UITEvent event) : event_(event) {}

  // Nothing checks the type: Object must be the very class whose pointer was given when the event
  // was registered.
  template <class Object>
  Object* clientData() const {
    return static_cast<Object*>(UITEventTranslatorSuite::getClientData(event_));
  }
  // Zero from the suite means success. On any other answer the port is dropped, whatever was
  // written to it.
  UITPort port() const {  // null when there is nothing to draw on
    UITPort port = nullptr;
    return UITEventTranslatorSuite::getPort(event_, &port) == 0 ? port : nullptr;
  }
  HVRect rect() const {
    HVRect rectangle;
    UITEventTranslatorSuite::getRect(event_, &rectangle);
    return rectangle;
  }
  int32_t entryId() const { return UITEventTranslatorSuite::getEntryId(event_); }

 private:
  UITEvent event_;
};
