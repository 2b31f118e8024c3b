// A list from which people choose a font: those of the document, the built-in and the installed ones, each group in
// its order. A selection with several fonts shows as "Varies"; a font that the list lacks can get an entry of its own.
//
// The list knows nothing of windows. A property panel derives from it and fills a control of its own.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "host/api/HostTypes.h"
#include "host/api/PDSysFont.h"
#include "plugin/core/text/CHSText.h"

class CFontNameWidget {
 public:
  enum Flags : uint32_t {
    kBuiltInFonts = 0x01000000,
    kSystemFonts = 0x02000000,
    kDocumentFonts = 0x04000000,
    kFamilies = 0x08000000,  // one entry for all faces of a family
    kVariesEntry = 0x10000000,
    kAbsentFontEntry = 0x20000000,
  };

  struct FontNameData {
    HSAtom name = kNoAtom;  // of a font, or of a family
    CHSText uiName = {};
    HSAtom resourceName = kNoAtom;  // what the font store calls it; none for families
  };

  CFontNameWidget(uint32_t flags, MoxDoc document) : flags_(flags), document_(document) {}  // without document: null
  virtual ~CFontNameWidget() = default;
  CFontNameWidget(const CFontNameWidget&) = delete;
  CFontNameWidget& operator=(const CFontNameWidget&) = delete;

  void loadAllFonts();  // those that the flags ask for
  void setFontNames();  // shows them
  // Call it when a panel turns to another document. The selection has to be made anew.
  void reloadDocFonts(MoxDoc document);

  // Indexes count separators too. An index without a font gives kNoAtom.
  void selectWithName(HSAtom name);
  void selectNone();
  void addAndSelectVariesEntry();
  HSAtom getFontNameFromSelection(int32_t index);
  // Makes it a font of the document and answers its name there. Tells when files for its script are missing.
  HSAtom getFontFromSelection(int32_t index, MoxDoc document);
  bool selectionIsVariesEntry(int32_t index) { return isShown(varies_, index); }
  bool selectionIsAbsentFontEntry(int32_t index) { return isShown(absent_, index); }

 protected:
  // The control. Entries last until clearFontList or deleteItem.
  virtual void clearFontList() = 0;
  virtual void appendItem(const CHSText& text, const FontNameData* data) = 0;
  virtual void appendSeparator() = 0;
  virtual void deleteItem(int32_t index) = 0;
  virtual const FontNameData* getItemData(int32_t index) = 0;  // null for a separator, or without such an item
  virtual int32_t getNumItems() = 0;
  virtual int32_t getSelection() = 0;  // -1 without one
  virtual void setSelection(int32_t index) = 0;
  virtual void clearSelection() = 0;

 private:
  bool has(Flags flag) const { return flags_ & flag; }
  void loadFontsFromDoc();
  void loadBasefonts();
  void loadSystemFonts();
  std::optional<FontNameData> documentFont(HSAtom key, MoxObj font) const;
  CHSText nameOfAbsentFont(HSAtom name) const;

  void append(const std::vector<FontNameData>& fonts);
  void showAndSelect(const std::optional<FontNameData>& entry);
  void remove(const std::optional<FontNameData>& entry);
  bool isShown(const std::optional<FontNameData>& entry, int32_t index);
  int32_t findItem(const FontNameData* data);

  uint32_t flags_;
  MoxDoc document_;
  std::vector<FontNameData> documentFonts_, baseFonts_, hostFonts_, otherFonts_;
  std::optional<FontNameData> varies_, absent_;
};
