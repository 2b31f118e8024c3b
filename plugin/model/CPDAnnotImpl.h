// One annotation of an open document, as its subtype understands it: the base of all model classes.
//
// It holds nothing but the annotation; every property is read from the dictionary and written there. The base knows
// what all subtypes have in common. A model class (CPDSquare ...) adds the properties of its own, draws the
// appearance and says where a click hits. It does so by overriding the virtual functions below and by using the
// entry functions. Only the handle (CPDAnnot) works with models; everybody else works with the handle.
//
// The functions live in one file a subject: CPDAnnotImpl.cc (making one, pages, appearance), CPDAnnotImplEntries.cc,
// CPDAnnotImplParams.cc, CPDAnnotImplPopup.cc, CPDAnnotImplText.cc, CPDAnnotImplGeometry.cc.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "host/api/HostTypes.h"
#include "plugin/appearance/layout/CLayout.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/geometry/CFPRect.h"
#include "plugin/core/text/CEStr.h"
#include "plugin/core/values/CAgg.h"
#include "plugin/model/CPDParamsRequest.h"

struct TextAppearance_t;

// The dash of a dashed border that names none.
inline constexpr _DashRec kUsualDash{.lengths = {3 * kFixedOne}, .count = 1};

struct _BorderRec {
  HSAtom style = Solid_K;  // S, D (dashed), B, I, U
  HSFixed width = kFixedOne;
  _DashRec dash;
  friend bool operator==(const _BorderRec&, const _BorderRec&) = default;
};

struct _s_BorderEffectRec {
  HSAtom style = S_K;  // S: none, C: cloudy
  HSFixed intensity = 0;
  friend bool operator==(const _s_BorderEffectRec&, const _s_BorderEffectRec&) = default;
};

// The rectangle as it lies before it is turned about its centre.
struct CPDRectRotatePair {
  HSFixedRect rect;
  int16_t rotation = 0;  // degrees, counterclockwise
};

// Tells the host, and through it everybody, that an entry of an annotation changes: before and after.
//
//   CPDEntryChange change(getAnnot(), Vertices_K);
//   Mox::putEntry(getDictionary(), Vertices_K, points);
class CPDEntryChange {
 public:
  CPDEntryChange(PDAnnot annot, HSAtom key);
  ~CPDEntryChange();
  CPDEntryChange(const CPDEntryChange&) = delete;
  CPDEntryChange& operator=(const CPDEntryChange&) = delete;

 private:
  PDAnnot annot_;
  HSAtom key_;
  int exceptions_;
};

class CPDAnnotImpl {
 public:
  // A new annotation, on no page yet: the property "page" places it. It prints, and was created now.
  CPDAnnotImpl(PDDoc document, const HSFixedRect& rect, HSAtom subtype);
  CPDAnnotImpl(PDDoc document, std::span<const HSFixedPoint> points, HSAtom subtype);  // in the box round them
  explicit CPDAnnotImpl(PDAnnot annot);  // one that exists; it is left where it is
  virtual ~CPDAnnotImpl() = default;
  CPDAnnotImpl(const CPDAnnotImpl&) = delete;
  CPDAnnotImpl& operator=(const CPDAnnotImpl&) = delete;

  PDDoc getDoc() const { return document_; }
  PDAnnot getAnnot() const { return annot_; }
  MoxObj getDictionary() const;
  HSAtom getSubtype() const;
  HSAtom getDriverType() const { return driverType_; }  // who owns /ExData; kNoAtom: nobody

  // --- Properties --------------------------------------------------------------------------------
  // A model class calls the base's and adds its own; see CPDParamsRequest.
  virtual void getParams(CPDParamsRequest& request);
  // Writes what the record has, void entries left out:
  //   if (CAgg* color = given(params, fillColor_K)) setFillColor(color->toPDColorValueRec());
  virtual void setParams(CAgg& params);
  static CAgg* given(CAgg& params, HSAtom key);  // null when there is nothing to write
  // Whether writing that property changes no other: then writing its old value takes the change back. A model class
  // overrides it when one of the common properties means more to it.
  virtual bool standsAlone(HSAtom key) const;

  // --- Appearance --------------------------------------------------------------------------------
  // Draws the annotation anew if something that shows has changed, or in any case with `force`. Answers /AP, or the
  // null object when nothing was stored: not on a page, up to date, nothing to draw with.
  virtual MoxObj generateAppearance(bool force) = 0;
  void setAppearanceDirty() { appearanceDirty_ = true; }
  bool isAppearanceDirty() const { return appearanceDirty_; }

  // What shows behind a text while it is edited: a form, not stored. Both rectangles may be null: the form's box, and
  // where the bounds of what was drawn go.
  virtual MoxObj generateBackground(const HSFixedRect* box, HSFixedRect* bounds) { return {}; }
  virtual MoxObj getSelectedShapeAppearance() { return {}; }
  // Fixes the appearance of annotations that older versions made; after every change.
  virtual void maybeUpgradeOldNote() {}

  // --- Place and shape ---------------------------------------------------------------------------
  virtual HSFixed hitTest(HSFixedPoint point);  // how far away it is; 0 on or inside the annotation
  virtual CPDRectRotatePair getRectRotatePair();
  virtual CAgg evalRectRotatePair(const CPDRectRotatePair& pair);  // the properties that give it

  // What a tool draws while the annotation is dragged, and while it is turned by that many degrees.
  virtual void doInMovementLayout(CLayout& layout, double dx, double dy, double scale) {}
  void doInRotateLayout(CLayout& layout, double angle, const HSFixedQuad* quad);

  // --- Pop-up ------------------------------------------------------------------------------------
  // The null annotation when there is none, and for subtypes without. Making one does not mark the document modified.
  PDAnnot getPopup(bool create);
  bool popupIsOpen();
  void setPopupOpen(bool open);
  void setPopupRect(const HSFixedRect& rect);
  void heelPopup();  // hangs it where it belongs, in its size
  virtual bool suppressPopup() { return false; }
  // The corner that the pop-up hangs from. With side notes it is moved into the margin of the page, but for `noTweak`.
  HSFixedPoint getPopupHeelPoint(bool noTweak = false);

  virtual bool canCopy() { return true; }

  // --- Pages -------------------------------------------------------------------------------------
  // Takes it off its present page; a negative number means no page. One behind the last page changes nothing. True when
  // it came onto another page.
  bool addToPage(int32_t page);
  void removeFromPage();
  int32_t getPage() const;  // -1 on no page
  int16_t getPageRotation() const;
  bool ignoreRemove() const { return removalDepth_ > 0; }  // it is being moved, not deleted
  void notifyReplyee();  // tells the observers of the comment it answers that its replies changed

  // --- Common entries ----------------------------------------------------------------------------
  // Each setter writes, and tells, only what differs; those with a result say whether it did.
  uint32_t getFlags() const { return uint32_t(getInt(F_K)); }
  bool setFlags(uint32_t flags);  // the pop-up's follow
  HSFixed getOpacity() const { return getFixed(CA_K, kFixedOne); }
  bool setOpacity(HSFixed opacity);
  virtual int16_t getRotate() const { return int16_t(getInt(Rotate_K)); }
  virtual void setRotate(int16_t degrees);
  // The present appearance turns, too, instead of being drawn anew. In quarters; the rectangle stays.
  virtual void turnWithLook(int32_t degrees);
  HSAtom getIntent() const { return getName(IT_K, getSubtype()); }
  bool setIntent(HSAtom intent);
  virtual PDColorValue getStrokeColor() { return getColor(C_K); }
  virtual void setStrokeColor(const PDColorValue& color);
  virtual _BorderRec getBorder();
  void setBorder(const _BorderRec& border);
  _s_BorderEffectRec getBorderEffect() const;
  void setBorderEffect(const _s_BorderEffectRec& effect);

  CFPRect getRect() const;  // the inner rectangle: /Rect without the margins of /RD
  HSFixedRect getFixedRect() const { return getRect().toFixedRect(); }
  // Without an outer rectangle there are no margins. True when /Rect or /RD changed.
  virtual bool setRect(CFPRect inner, const CFPRect* outer = nullptr);

  CEStr getContents();  // the text of the rich contents
  void setContents(const CEStr& text);
  virtual CAgg getRichContents();  // a vector of runs; void without any
  virtual void setRichContents(const CAgg& runs);
  static CEStr textOfRuns(CAgg runs);

  PDAnnot getReplyee() const;               // the comment that it answers, or null
  std::vector<PDAnnot> getReplies() const;  // all that name it: answers, states, members of its group
  CEStr getInReplyTo() const;               // by name; empty when it answers nobody
  void setInReplyTo(const CEStr& name);
  HSAtom getReferenceType() const { return getName(RT_K, R_K); }
  bool setReferenceType(HSAtom type) { return setName(RT_K, type, R_K); }

  CAgg getExData() const;
  bool setExData(CAgg data);

  // The default appearance of text (/DA, /Q), for subtypes that show text.
  HSAtom getTextFont() const;  // by its base name: Helvetica
  void setTextFont(HSAtom baseName);
  HSFixed getTextSize() const;  // 0: as large as fits
  void setTextSize(HSFixed size);
  int32_t getAlignment() const { return getInt(Q_K); }
  void setAlignment(int32_t alignment);
  struct TextColors {
    PDColorValue fill, stroke;
  };
  TextColors getTextColors() const;
  void setTextColors(const PDColorValue* fill, const PDColorValue* stroke);  // null keeps the present one

  // --- Any entry of the dictionary ---------------------------------------------------------------
  // A getter answers `absent` when the entry is missing or of another kind. A setter leaves no entry for a value that
  // equals `absent`. True when something changed; then everybody was told.
  bool getBool(HSAtom key, bool absent = false) const;
  bool setBool(HSAtom key, bool value, bool absent = false);
  int32_t getInt(HSAtom key, int32_t absent = 0) const;
  bool setInt(HSAtom key, int32_t value, int32_t absent = 0);
  HSFixed getFixed(HSAtom key, HSFixed absent = 0) const;
  bool setFixed(HSAtom key, HSFixed value, HSFixed absent = 0);
  HSAtom getName(HSAtom key, HSAtom absent = kNoAtom) const;
  bool setName(HSAtom key, HSAtom value, HSAtom absent = kNoAtom);
  CEStr getString(HSAtom key, const CEStr& absent = "") const;
  bool setString(HSAtom key, const CEStr& value, const CEStr& absent = "");
  PDColorValue getColor(HSAtom key, const PDColorValue& absent = {}) const;
  bool setColor(HSAtom key, const PDColorValue& value, const PDColorValue& absent = {});
  HSTimeRec getDate(HSAtom key) const;               // all -1 when absent, all 0 when unreadable
  bool setDate(HSAtom key, const HSTimeRec* time);   // null removes it
  std::optional<CFPRect> getRect(HSAtom key) const;  // for /RD: the margins
  bool setRect(HSAtom key, const CFPRect* rect);     // null removes it

  static HSFixedRect calcBBox(std::span<const HSFixedPoint> points);
  static HSAtom getAnnotDriverType(PDAnnot annot);
  static bool backOffLineForArrowHead(HSAtom ending);  // whether a line ends short of its ending

 protected:
  virtual bool hasPopup() const { return true; }  // false for subtypes that never have one
  // Answers the point of the comment at which its pop-up hangs, unless pop-ups lie beside the page. The base's is the
  // top right corner.
  virtual HSFixedPoint getOwnHeelPoint();
  // Makes the form the normal and only appearance and answers /AP. The null object keeps all as it is, for another try.
  MoxObj storeAppearance(MoxObj form);
  // The ghost of a note or attachment: its icon, else that of the fallback, else nothing.
  void doInMovementLayoutBasedOnIcon(CLayout& layout, double dx, double dy, double scale, HSAtom icon,
                                     HSAtom fallbackIcon);

 private:
  void initAnnot(PDDoc document, const HSFixedRect& rect, HSAtom subtype);
  void verifyName(int32_t page);
  void writeTextAppearance(const TextAppearance_t& appearance);
  void fillPopupParams(CPDParamsRequest& request);
  HSFixedRect newPopupRect();
  void tweakPopupHeelPoint(HSFixedPoint& point) const;

  PDDoc document_;
  PDAnnot annot_;
  HSAtom driverType_ = kNoAtom;
  uint8_t removalDepth_ = 0;
  bool appearanceDirty_ = false;
};
