// Gives one item of a dialog a behaviour of its own. Made with new: the object is deleted when the host destroys its
// item, and destroys the item when it is deleted first. No host error passes from its methods back into the host.
#pragma once

#include "plugin/ui/framework/dialogs/ITDMHandles.h"

class BaseTDMItem : public ITDMItem {
 public:
  explicit BaseTDMItem(ITDMItem item = {}, void* userData = nullptr);
  virtual ~BaseTDMItem();
  BaseTDMItem(const BaseTDMItem&) = delete;
  BaseTDMItem& operator=(const BaseTDMItem&) = delete;

  virtual int32_t Init() { return 0; }  // only of an item made by Create
  virtual void Draw(ITDMDrawer drawer);
  virtual bool Track(ITDMTracker tracker);
  // Passes it on to the dialog, which a standard button ends.
  virtual void Notify(ITDMNotifier notifier);
  virtual void BaseDraw(ITDMDrawer drawer) { Draw(drawer); }
  // A new item for an object that has none. Null on failure.
  virtual ITDMItem Create(ITDMDialog dialog, const HVRect& bounds, const char* type, int32_t id);

  static int32_t InitProc(TDMItem item);

 protected:
  void* userData_;

 private:
  void hook();
  static BaseTDMItem* objectOf(TDMItem item);
  static void DrawProc(TDMItem item, TDMDrawer drawer);
  static bool TrackProc(TDMItem item, TDMTracker tracker);
  static void NotifyProc(TDMItem item, TDMNotifier notifier);
  static void DestroyProc(TDMItem item);
};

// An item that draws into an image first, which it keeps while its size stays.
class BaseTDMImageItem : public BaseTDMItem {
 public:
  BaseTDMImageItem(ITDMItem item, void* userData, int32_t options) : BaseTDMItem(item, userData), options_(options) {}
  ~BaseTDMImageItem() override;

  void BaseDraw(ITDMDrawer drawer) override;
  virtual bool UseImage() { return true; }

 private:
  void fitImage(int32_t width, int32_t height);

  TDMImage image_;
  int32_t options_;
};
