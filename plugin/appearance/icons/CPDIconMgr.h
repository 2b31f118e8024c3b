// The small pictures by which notes, sounds and attached files are known on the page: "Note", "Speaker", "PushPin".
// Comments take their appearance from here, panels and toolbars the list that they offer.
//
//   const MoxObj form = PDIconMgrInit().getIcon(document, "Note", yellow);
//
// The drawings themselves are in PDIconDrawings.cc.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "host/api/HavrViewUserInterface.h"
#include "host/api/HostTypes.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/text/CEStr.h"
#include "resources/StrIDS.h"

// The comments that an icon is for, as bits.
enum PDIconKind : uint32_t { kNoteIcon = 1, kSoundIcon = 2, kAttachmentIcon = 4 };

struct PDIconSize {
  int32_t width = 0, height = 0;  // in points
  friend bool operator==(const PDIconSize&, const PDIconSize&) = default;
};

struct PDIconInfoRec {
  const char* name;
  StrIDS displayName;
  PDIconSize size;
  uint32_t kinds;                   // PDIconKind
  std::string_view drawing;         // see PDIconDrawings.cc
  const CLazyAtom* font = nullptr;  // of the text in the drawing
};

std::span<const PDIconInfoRec> PDIconDrawings();

class CPDIconMgr {
 public:
  CPDIconMgr();  // with all of PDIconDrawings

  void addIcon(const PDIconInfoRec& icon);  // takes the place of one with the same name

  std::vector<CEStr> getList() const;
  PDIconSize getMaxDimensions(uint32_t kinds) const;  // of the icons for any of these

  // Nothing for a name that no icon has.
  std::optional<CEStr> getDisplayName(const CEStr& name) const;  // in the user's language
  std::optional<uint32_t> getFlags(const CEStr& name) const;     // its kinds
  std::optional<PDIconSize> measureIcon(const CEStr& name) const;

  // The icon in that colour as a form of the document, which keeps it: asking again gives the same object.
  // The null object for a name that no icon has.
  MoxObj getIcon(MoxDoc document, const CEStr& name, const PDColorValue& color) const;

  // Draws an icon in an item of a dialog; no document of the user is touched.
  void drawSample(const CEStr& name, const PDColorValue& color, UITPort port, const HVRect& itemRect,
                  const HVRect& rect) const;

 private:
  const PDIconInfoRec* find(const CEStr& name) const;

  std::map<CEStr, PDIconInfoRec, CEStrLess> icons_;
};

CPDIconMgr& PDIconMgrInit();  // the one that all share, made at the first call
void PDIconMgrTerm();
