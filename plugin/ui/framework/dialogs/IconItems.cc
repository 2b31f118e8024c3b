/*
 * Lets an object paint a picture item through two events registered on it. The draw event leads to
 * the virtual DoDraw, and the deleted event clears picture_, after which redraw and detach leave
 * the item alone. Both events carry the object as client data, so the destructor has to detach.
 */
#include "plugin/ui/framework/dialogs/IconItems.h"

#include "host/api/viewer/HostIcons.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/viewer/IconBundles.h"

void CUITDrawnPicture::attach(ITDMItem item) {
  // One object serves one item at a time, and there is one pair of handler numbers.
  detach();
  picture_ = CUITPictureStatic(item);
  if (!picture_.picture()) return;
  imageHandler_ = UITPictureStaticSuite::registerEvent(picture_.picture(), kUITDraw, &ImageCallBack, this);
  deleteHandler_ = UITItemSuite::registerEvent(picture_.item(), kUITDeleted, &UITDeleteCallBack, this);
}

void CUITDrawnPicture::detach() {
  // The picture is cleared before the handlers are taken off, so the object counts as detached
  // even if that fails.
  const CUITPictureStatic picture = std::exchange(picture_, {});
  if (!picture.picture() || !getUITItemSuite()) return;
  guarded([&] {
    UITPictureStaticSuite::unregisterEvent(picture.picture(), imageHandler_);
    UITItemSuite::unregisterEvent(picture.item(), deleteHandler_);
  });
}

void CUITDrawnPicture::redraw() const {
  if (picture_.picture() && getUITPictureStaticSuite()) UITPictureStaticSuite::redraw(picture_.picture());
}

void CUITDrawnPicture::ImageCallBack(UITEvent event) {
  if (!getUITEventTranslatorSuite()) return;
  guarded([info = CUITEventInfo(event)] {
    if (const UITPort port = info.port()) info.clientData<CUITDrawnPicture>()->DoDraw(port, info.rect());
  });
}

void CUITDrawnPicture::UITDeleteCallBack(UITEvent event) {
  // The handler numbers stay, but are not used again until attach has replaced them.
  if (getUITEventTranslatorSuite()) CUITEventInfo(event).clientData<CUITDrawnPicture>()->picture_ = {};
}

void CUITIconItem::Init(ITDMItem item, HVIconBundle icon, bool isDrawn) {
  icon_ = icon;
  const CUITPictureStatic picture(item);
  if (!picture.picture()) return;
  const HVRect frame = picture.getFrame();
  // The image gets the size of the frame: from left 10 to right 42 it is 32 wide. A drawn item
  // gets no image, as DoDraw paints it.
  UITPictureStaticSuite::setImage(picture.picture(), frame.right - frame.left, frame.bottom - frame.top,
                                  isDrawn ? nullptr : icon);
  if (isDrawn) attach(item);
}

void CUITIconItem::DoDraw(UITPort port, const HVRect& frame) {
  if (icon_) HavrViewUserInterface::drawIconInRect(port, &frame, icon_, 1);
}

void CTDMIconDrawer::SetPluginIcon(const char* name, bool redraws) {
  SetPluginIcon(miGetIconBundle6FromName(name), redraws);
}

void CTDMIconDrawer::SetPluginIcon(HVIconBundle icon, bool redraws) {
  // A new icon is stored even when redraws is false, and then shows at the next drawing. The same
  // icon again causes no redraw.
  if (icon && std::exchange(icon_, icon) != icon && redraws) redraw();
}
