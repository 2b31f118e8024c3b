// One stamp: a page of a stamp file, with a name for programs, a display name for people, and a category.
//
// It makes its picture for a document, with the fields of a dynamic stamp freshly calculated, and draws it for menus
// and the palette. The store makes, changes and destroys it. A file that is gone or broken raises nothing here.
#pragma once

#include "host/api/HavrViewUserInterface.h"
#include "plugin/stamps/store/StampFile.h"
#include "plugin/viewer/HFHVDraw.h"

class CStampsImpl;

class CStamp {
 public:
  static constexpr char16_t NAME_DISPLAYNAME_SEPARATOR = u'=';
  static CHSText getDisplayNameSeparator() { return std::u16string_view(&NAME_DISPLAYNAME_SEPARATOR, 1); }
  static constexpr int32_t kSampleWidth = 192, kSampleHeight = 96, kMargin = 2;  // pixels

  CStamp(CStampsImpl& store, StampEntry entry, CHSText category);
  void setInfo(StampEntry entry, CHSText category);

  const CEStr& getName() const { return name_; }
  HSAtom getNameAtom() const;
  CHSText getDisplayName() const { return entry_.displayName(); }
  const CHSText& getCategory() const { return category_; }
  const StampEntry& getEntry() const { return entry_; }

  bool IsDynamic() const { return name_.startsWith("#"); }  // made anew for each use
  bool IsUserCreatedStamp() const;
  bool IsStampCompressed() const { return entry_.isCompressed; }
  bool hasPicture() const;  // without one it is offered nowhere, and can only be deleted

  // A form among these objects, turned anticlockwise, or the null object. The scripts of a dynamic stamp hear of the
  // target, which may be null, and whether it is for real or only to be looked at.
  MoxObj getAP(MoxDoc objects, int16_t rotation, PDDoc target, bool forReal) const;
  // What the stamp would look like in that document, which may be null; it is kept for the next time.
  MoxObj getPreview(PDDoc target) const;
  MoxObj getOwnPreview(PDDoc target) const;  // never the picture that the document has under this name

  const HSFixedRect& getBBox() const { return entry_.box; }
  HVDimensions getScaledAndConstrainedDimensions(int32_t maxWidth, int32_t maxHeight) const;
  // The preview, as large as fits; as a sample it lies on white paper with a margin, whatever the theme.
  void draw(PDDoc target, HVCanvas canvas, const HVRect& rect) const;
  void drawSample(PDDoc target, HVCanvas canvas, const HVRect& rect) const;

 private:
  MoxObj formFromPage(MoxDoc objects, PDDoc target, bool forReal) const;
  void calculate(PDDoc file, PDDoc target, bool forReal) const;

  CStampsImpl& store_;
  StampEntry entry_;
  CEStr name_;
  CHSText category_;
};

// The order within a category: by file, then by page.
struct CStampPageLess {
  bool operator()(const CStamp* a, const CStamp* b) const;
};

// The name of a stamp or a category, cut to a length that menus and lists can show.
CHSText shortenedName(const CHSText& name);
