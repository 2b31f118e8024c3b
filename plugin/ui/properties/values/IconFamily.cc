/*
 * Maps a comment subtype to the property that names its icon and to the flag by which the icon
 * manager's list is filtered.
 */
#include "plugin/ui/properties/values/IconFamily.h"

#include "plugin/core/values/HFPDColorValue.h"

IconFamily::IconFamily(HSAtom subtype) : key(noteIcon_K), kind(kNoteIcon) {
  if (subtype == FileAttachment_K) key = attachIcon_K, kind = kAttachmentIcon;
  if (subtype == Sound_K) key = soundIcon_K, kind = kSoundIcon;
}

std::vector<CEStr> IconFamily::names() const {
  const CPDIconMgr& icons = PDIconMgrInit();
  std::vector<CEStr> names = icons.getList();
  // An icon without flags counts as 0 and so belongs to no family.
  std::erase_if(names, [&](const CEStr& name) { return !(icons.getFlags(name).value_or(0) & kind); });
  return names;
}

PDColorValue IconFamily::sampleColor(const CAgg& params) {
  PDColorValue color = params.has(strokeColor_K) ? params[strokeColor_K].toPDColorValueRec() : PDColorValue();
  HFPDColorValueConvert(color, kColorRGB);  // none turns gray
  return color;
}
