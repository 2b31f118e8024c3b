/*
 * Keeps what was made for a stamp under its name, first the form and then a few drawn pictures of
 * it, and makes either only when it is missing. A change of identity arrives by two ways, from the
 * preferences and from the review rules, and both end in the same procedure. The cache drops
 * nothing by itself then: entries go only through forget.
 */
#include "plugin/stamps/store/HFCalculateCache.h"

#include <algorithm>

#include "host/api/Notifications.h"
#include "plugin/core/PluginIdentity.h"

HFCalculateCache::HFCalculateCache(std::function<void()> identityChanged)
    : identityChanged_(std::move(identityChanged)) {
  // The listener holds a bare pointer to this object, so the destructor has to take it back with
  // the same three arguments.
  Notifications::preferenceDidChange.listen(gExtensionID, &HandleIdentityPrefChange, this);
  gCHVReviewRules->addObserver(this);
}

HFCalculateCache::~HFCalculateCache() {
  gCHVReviewRules->removeObserver(this);
  Notifications::preferenceDidChange.stopListening(gExtensionID, &HandleIdentityPrefChange, this);
}

void HFCalculateCache::HandleIdentityPrefChange(const char* section, const char*, void* cache) {
  if (std::string_view(section) == "Identity") static_cast<HFCalculateCache*>(cache)->identityChanged_();
}

MoxObj HFCalculateCache::form(const CEStr& name, const std::function<MoxObj()>& make) {
  // A null form counts as known too, so a stamp whose form could not be made is not tried again
  // until it is forgotten.
  if (const std::optional<MoxObj> known = previews_[name].form) return *known;
  const MoxObj made = make();
  // Looked up anew, because a reference held across make() would dangle if that call led to
  // forget() for this name.
  previews_[name].form = made;
  return made;
}

void HFCalculateCache::draw(const CEStr& name, MoxObj form, HVCanvas canvas, const HVRect& rect) {
  constexpr std::size_t kMostPictures = 4;  // the menu and the palette, with and without a document's own form
  // Moved to the origin, so that position does not matter: a rect from (10, 20) to (110, 70) gives
  // 100 by 50 and shares its picture with any other place of that size.
  const HVRect size{0, 0, rect.right - rect.left, rect.bottom - rect.top};
  std::list<Picture>& pictures = previews_[name].pictures;
  auto picture = std::ranges::find_if(
      pictures, [&](const Picture& known) { return known.form == form && known.pixels.bounds() == size; });
  if (picture == pictures.end()) {
    // The picture made first goes, even if it was used a moment ago.
    if (pictures.size() == kMostPictures) pictures.pop_front();
    picture = pictures.insert(pictures.end(), {form, Offscreen(size.right, size.bottom)});
    HavrViewUserInterface::drawForm(picture->pixels.canvas(), form, &size, 0, 0);
  }
  HavrViewUserInterface::blendOffscreen(picture->pixels.canvas(), &size, kFixedOne, canvas, &rect);
}
