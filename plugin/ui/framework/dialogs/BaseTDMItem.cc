/*
 * Routes a host item's callbacks to a C++ object that is kept in the item's user data. An object
 * either takes over an existing item in its constructor or makes one with Create; both ways end in
 * hook, which installs the procedures. BaseTDMImageItem steps in at BaseDraw and lets Draw paint
 * into an image, which is then copied to the real drawer.
 */
#include "plugin/ui/framework/dialogs/BaseTDMItem.h"

#include "plugin/core/HostExceptions.h"

BaseTDMItem::BaseTDMItem(ITDMItem item, void* userData) : ITDMItem(item), userData_(userData) { hook(); }

BaseTDMItem::~BaseTDMItem() {
  guarded([this] {
    call(TDMItemSuite::setUserData, nullptr);  // so no procedure finds this object any more
    call(TDMItemSuite::destroyItem);
  });
}

void BaseTDMItem::hook() {
  call(TDMItemSuite::setUserData, this);
  call(TDMItemSuite::setDrawProc, &DrawProc);
  call(TDMItemSuite::setTrackProc, &TrackProc);
  call(TDMItemSuite::setNotifyProc, &NotifyProc);
  call(TDMItemSuite::setDestroyProc, &DestroyProc);
}

ITDMItem BaseTDMItem::Create(ITDMDialog dialog, const HVRect& bounds, const char* type, int32_t id) {
  if (getTDMItem()) handle_ = TDMItemSuite::create(dialog, id, type, &bounds, &InitProc, this, 0);
  // The constructor's hook had no item to work on, so the procedures are set now.
  hook();
  return handle_;
}

void BaseTDMItem::Draw(ITDMDrawer drawer) { call(TDMItemSuite::defaultDraw, drawer.get()); }
bool BaseTDMItem::Track(ITDMTracker tracker) { return call(TDMItemSuite::defaultTrack, tracker.get()); }
void BaseTDMItem::Notify(ITDMNotifier notifier) { call(TDMItemSuite::defaultNotify, notifier.get()); }

// Does not compare handles, so InitProc can use it before handle_ is set.
BaseTDMItem* BaseTDMItem::objectOf(TDMItem item) {
  return getTDMItem() ? static_cast<BaseTDMItem*>(TDMItemSuite::getUserData(item)) : nullptr;
}

int32_t BaseTDMItem::InitProc(TDMItem item) {
  int32_t result = kTDMBadParameter;
  guarded([&] {
    BaseTDMItem* object = objectOf(item);
    if (!object) return;
    object->handle_ = item;
    result = object->Init();
  });
  return result;
}

void BaseTDMItem::DrawProc(TDMItem item, TDMDrawer drawer) {
  guarded([&] {
    if (BaseTDMItem* object = objectOf(item)) object->BaseDraw(drawer);
  });
}

bool BaseTDMItem::TrackProc(TDMItem item, TDMTracker tracker) {
  bool isHandled = false;
  guarded([&] {
    if (BaseTDMItem* object = objectOf(item)) isHandled = object->Track(tracker);
  });
  return isHandled;
}

void BaseTDMItem::NotifyProc(TDMItem item, TDMNotifier notifier) {
  guarded([&] {
    if (BaseTDMItem* object = objectOf(item)) object->Notify(notifier);
  });
}

void BaseTDMItem::DestroyProc(TDMItem item) {
  guarded([&] {
    BaseTDMItem* object = objectOf(item);
    if (!object) return;
    // Emptied first, so that the destructor does not destroy the item a second time.
    object->handle_ = {};
    delete object;
  });
}

BaseTDMImageItem::~BaseTDMImageItem() {
  if (image_ && getTDMImage()) guarded([this] { TDMImageSuite::destroyImage(image_); });
}

void BaseTDMImageItem::fitImage(int32_t width, int32_t height) {
  if (image_) {
    int32_t ownWidth = 0, ownHeight = 0;
    TDMImageSuite::getSize(image_, &ownWidth, &ownHeight);
    // An image of 100 by 20 serves until the item measures, say, 120 by 20; then it is destroyed
    // and made anew.
    if (ownWidth == width && ownHeight == height) return;
    TDMImageSuite::destroyImage(std::exchange(image_, {}));
  }
  image_ = TDMImageSuite::create(width, height, options_);
}

void BaseTDMImageItem::BaseDraw(ITDMDrawer drawer) {
  if (!UseImage()) return Draw(drawer);
  const HVRect bounds = drawer.getBounds();
  fitImage(bounds.right - bounds.left, bounds.bottom - bounds.top);
  const TDMDrawer offScreen = image_ ? TDMImageSuite::openDrawer(image_) : TDMDrawer{};
  // Without an image or a drawer for it, the item still appears, drawn directly.
  if (!offScreen) return Draw(drawer);
  // Gives the image the item's own coordinates, so that Draw need not know where it paints.
  TDMDrawerSuite::setBounds(offScreen, &bounds);
  // Guarded by itself, so that the drawer is closed even if Draw fails.
  guarded([&] { Draw(offScreen); });
  TDMImageSuite::closeDrawer(image_, offScreen);
  TDMImageSuite::copyTo(image_, drawer, 0, 0);
}
