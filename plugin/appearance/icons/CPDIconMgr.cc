/*
 * Keeps the icon descriptions by name and turns them into forms on demand. getIcon looks up the
 * name, then asks the appearance cache with a key of name and colour; only on a miss does it put
 * the colours into the drawing, build a form and store it. drawSample takes the same path with the
 * scratch document. All callers share one manager, and references to it end with PDIconMgrTerm.
 */
#include "plugin/appearance/icons/CPDIconMgr.h"

#include <algorithm>
#include <string>

#include "host/api/Mox.h"
#include "host/api/PDModel.h"
#include "plugin/appearance/geometry/HFFixedRect.h"
#include "plugin/appearance/objects/CachedAP.h"
#include "plugin/appearance/objects/PIMox.h"
#include "plugin/appearance/objects/PKStream.h"
#include "plugin/core/GetScratchPDDoc.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/values/HFPDColorValue.h"
#include "plugin/richtext/fonts/FontStore.h"
#include "plugin/viewer/HFHVDraw.h"

namespace {

// Empty before the first PDIconMgrInit and after PDIconMgrTerm. A manager made anew has only the
// built-in drawings, not those that addIcon had brought.
std::optional<CPDIconMgr> gIconMgr;

// The outline is black, or gray on a body that is nearly black itself.
PDColorValue outlineOf(PDColorValue body) {
  constexpr HSFixed kDark = 0x4040;
  HFPDColorValueConvert(body, kColorRGB);
  // The brightest component decides: a pure red has one full component and so keeps the black
  // outline. The body is a copy, so converting it leaves the caller's colour alone.
  const bool isDark = std::max({body.value[0], body.value[1], body.value[2]}) <= kDark;
  return HFPDColorValueSet(kColorGray, isDark ? kFixedOne / 2 : 0);
}

std::string contentOf(std::string_view drawing, PDColorValue body) {
  // Chosen before a missing body colour is replaced by white, so it depends on the colour that the
  // caller gave.
  const PDColorValue outline = outlineOf(body);
  // Without a colour the body is like paper: a fill without an operator would be black.
  if (body.space == kColorNone) body = HFPDColorValueSet(kColorGray, kFixedOne);
  // The longer ones first: the shorter ones are their beginnings.
  const std::pair<std::string_view, std::string> words[] = {
      {"$fillStroke", HFPDColorValueGetScript(outline, HFPaint::fill)},
      {"$strokeFill", HFPDColorValueGetScript(body, HFPaint::stroke)},
      {"$fill", HFPDColorValueGetScript(body, HFPaint::fill)},
      {"$stroke", HFPDColorValueGetScript(outline, HFPaint::stroke)},
      {"$pen", "0 i 0.59 w 4 M 1 j 1 J []0 d"},
  };
  CEStr content(drawing);
  for (const auto& [word, operators] : words) content.replace(word, operators);
  return content.utf8();
}

MoxObj makeForm(MoxDoc document, const PDIconInfoRec& icon, const PDColorValue& color) {
  // Sizes are whole points and become fixed-point here. The box begins at the origin, as the
  // coordinates of the drawings do.
  const HSFixedRect box = HFFixedRectSet(0, 0, icon.size.width * kFixedOne, icon.size.height * kFixedOne);
  const MoxObj stream = PKCreateStreamFromString(document, contentOf(icon.drawing, color), box);
  // Text in a drawing selects its font by name, as in "/Helv 19 Tf", so the form's own resources
  // must have that font.
  if (icon.font) {
    const MoxObj resources = Mox::entryValue(Mox::streamDictionary(stream), Resources_K);
    Mox::insertElement(Mox::entryValue(resources, ProcSet_K), 0, Mox::newName(document, false, Text_K));
    FontGetOrNew(resources, *icon.font);
  }
  return PKStreamToXObject(stream);
}

// Colours with the same RGB bytes share one form, whatever their space. No colour gets the mark
// "T" in place of numbers, which keeps it apart from a real colour with the same bytes.
CEStr cacheKey(const CEStr& name, const PDColorValue& color) {
  const HFColorBytes rgb = HFPDColorValueGetRGB(color);
  const std::string text = std::to_string(rgb.red) + ":" + std::to_string(rgb.green) + ":" + std::to_string(rgb.blue);
  return "~icon+" + name + "+" + (color.space == kColorNone ? "T" : text);
}

}  // namespace

CPDIconMgr& PDIconMgrInit() { return gIconMgr ? *gIconMgr : gIconMgr.emplace(); }

void PDIconMgrTerm() { gIconMgr.reset(); }

CPDIconMgr::CPDIconMgr() {
  for (const PDIconInfoRec& icon : PDIconDrawings()) addIcon(icon);
}

// The record is copied, but its name, drawing and font only point elsewhere: what they point to
// must outlive the manager.
void CPDIconMgr::addIcon(const PDIconInfoRec& icon) { icons_.insert_or_assign(icon.name, icon); }

// The pointer leads into the map. It stays good while the manager lives, though addIcon with the
// same name overwrites what it shows.
const PDIconInfoRec* CPDIconMgr::find(const CEStr& name) const {
  const auto found = icons_.find(name);
  return found == icons_.end() ? nullptr : &found->second;
}

std::vector<CEStr> CPDIconMgr::getList() const {
  std::vector<CEStr> names;
  for (const auto& [name, icon] : icons_) names.push_back(name);
  return names;
}

PDIconSize CPDIconMgr::getMaxDimensions(uint32_t kinds) const {
  // Width and height are taken separately, so the result may be the size of no single icon: 18 by
  // 20 and 20 by 17 give 20 by 20. When no icon matches it stays 0 by 0.
  PDIconSize largest;
  for (const auto& [name, icon] : icons_)
    if (icon.kinds & kinds)
      largest = {std::max(largest.width, icon.size.width), std::max(largest.height, icon.size.height)};
  return largest;
}

std::optional<CEStr> CPDIconMgr::getDisplayName(const CEStr& name) const {
  const PDIconInfoRec* const icon = find(name);
  return icon ? std::optional(CEStr::adopt(EStrNewFromIDImpl(icon->displayName))) : std::nullopt;
}

std::optional<uint32_t> CPDIconMgr::getFlags(const CEStr& name) const {
  const PDIconInfoRec* const icon = find(name);
  return icon ? std::optional(icon->kinds) : std::nullopt;
}

std::optional<PDIconSize> CPDIconMgr::measureIcon(const CEStr& name) const {
  const PDIconInfoRec* const icon = find(name);
  return icon ? std::optional(icon->size) : std::nullopt;
}

MoxObj CPDIconMgr::getIcon(MoxDoc document, const CEStr& name, const PDColorValue& color) const {
  const PDIconInfoRec* const icon = find(name);
  if (!icon) return {};
  PDDoc owner;  // none for objects that belong to no PDF document
  // A failure here is no error: owner stays null, and the cache is asked and filled with that.
  guarded([&] { owner = PDModel::documentFromObjectStore(document); });
  const CEStr key = cacheKey(name, color);
  if (const MoxObj cached = getCachedAP(owner, key)) return cached;
  const MoxObj form = makeForm(document, *icon, color);
  putCachedAP(owner, key, form);
  return form;
}

void CPDIconMgr::drawSample(const CEStr& name, const PDColorValue& color, UITPort port, const HVRect& itemRect,
                            const HVRect& rect) const {
  // The form belongs to the scratch document, so drawing the same sample again can take it from
  // the cache.
  const MoxObj form = getIcon(PDModel::objectStore(GetScratchPDDoc(true)), name, color);
  HVDrawMoxObjInUITPort(form, itemRect, rect, port, false);
}
