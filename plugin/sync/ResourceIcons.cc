/*
 * Keeps an icon for each address, either from a downloaded picture or a bundle of the plug-in that
 * a local URL names. addIcon enters the pictures, getIcon looks up and enters named bundles when
 * asked, and both let isIconOK judge them. Icons made from pictures stay in own_, so pointers
 * handed out outlive a replacement.
 */
#include "plugin/sync/ResourceIcons.h"

#include "host/api/HavrView.h"
#include "host/api/viewer/HostIcons.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/HostStream.h"
#include "plugin/viewer/IconBundles.h"
#include "synchronizer/shared/ResourceState.h"
#include "synchronizer/shared/credentials/SecurityUtils.h"
#include "synchronizer/shared/uri/ResourceUrl.h"

HVIconBundle ResourceIcons::getIcon(const CEStr& url) {
  const std::string text = url.utf8();
  if (const auto found = entries_.find(ResourceUrl::keyOf(text)); found != entries_.end()) return found->second.icon;
  if (!isLocalURL(text)) return nullptr;
  const std::size_t start = text.find("//") + 2;
  const HVIconBundle named = miGetIconBundle6FromName(text.substr(start, text.find_first_of("/?#", start) - start));
  return named ? entries_[text].icon = isIconOK(named) ? named : nullptr : nullptr;
}

void ResourceIcons::addIcon(const CEStr& url, std::string picture) {
  Entry& entry = entries_[ResourceUrl::keyOf(url.utf8())];
  const std::string digest = SecurityUtils::CreateDigest(picture);
  if (entry.digest == digest) return;
  // Emptied first, so a picture that proves unusable leaves no icon, and its digest keeps it from
  // being decoded again.
  entry = {nullptr, digest};
  const HVIconImage image{StreamFromData(std::move(picture))};
  std::unique_ptr<HVIconBundleRec, Release> icon(HavrView::newIconBundle(0, &image, 1));
  if (isIconOK(icon.get())) entry.icon = own_.emplace_back(std::move(icon)).get();
}

bool ResourceIcons::isIconOK(HVIconBundle icon) {
  if (!icon || !std::ranges::equal(icon->tag, HVIconBundleRec().tag) || !icon->procedures->measure) return false;
  // Zeros fail the lower limit, should measure set nothing. At a scale of 1, 16 by 16 passes and
  // 40 by 16 does not.
  int32_t width = 0, height = 0;
  return guarded([&] { icon->procedures->measure(icon, &width, &height); }) &&
         std::min(width, height) >= HavrViewUserInterface::scaledToText(6) &&
         std::max(width, height) <= HavrViewUserInterface::scaledToText(30);
}

void ResourceIcons::Release::operator()(HVIconBundle icon) const { icon->procedures->release(icon); }
