// Base of whoever draws, describes and drives the annotations of one subtype on a page view.
//
// It holds the record that the host calls (HVAnnotHandler.h) and turns each call into a virtual one. A host error in
// such a call ends there, in an alert unless the call comes at every painting, and the host gets a harmless answer.
// During a call the page view's current page is the page of the annotation. Comments derive from CHVAnnotAnnotHandler.
#pragma once

#include <cstdint>
#include <vector>

#include "host/api/HavrView.h"
#include "host/api/viewer/AuthoringHandler.h"
#include "plugin/core/text/CHSText.h"
#include "resources/StrIDS.h"

class CPDAnnot;

class CHVAnnotHandler {
 public:
  enum IconType { kMediumIcon = 0, kLargeIcon = 1, kIcon83x83 = 2 };

  CHVAnnotHandler() = default;
  virtual ~CHVAnnotHandler();
  CHVAnnotHandler(const CHVAnnotHandler&) = delete;
  CHVAnnotHandler& operator=(const CHVAnnotHandler&) = delete;

  void registerHandler();  // once, when the object is complete

  // Null when nobody has registered the subtype, or another plug-in has.
  static CHVAnnotHandler* fromSubtype(HSAtom subtype);
  static CHVAnnotHandler* fromAnnot(PDAnnot annot);

  // --- What it is --------------------------------------------------------------------------------
  virtual HSAtom handlesSubtype() const = 0;
  virtual StrIDS getUINameID() const = 0;
  virtual const char* getIconName() const { return nullptr; }  // of any size: "A_LineDyn_Lg_N.bundle"
  // The icon of that name, or the handler's own, in that size. Null when there is none.
  HVIconBundle getIcon(IconType type, const char* name = nullptr) const;
  virtual uint32_t getStaticFlags() const { return 0; }
  virtual uint32_t getFlags(PDAnnot annot) { return 0; }        // HVAnnotHandlerFlags
  virtual uint32_t getHVAuthoringEditOps() const { return 0; }  // HVEditOps
  virtual bool getMaintainAspectRatio() const { return false; }
  virtual int32_t getCornerThreshold(const HVRect& rect) const { return 6; }  // pixels

  // --- Where it is -------------------------------------------------------------------------------
  virtual HVRect getRect(HVPageView pageView, PDAnnot annot);
  virtual HVRect getAnnotViewBBox(HVPageView pageView, PDAnnot annot);  // round all that is drawn or can be hit
  virtual bool ptInAnnotViewBBox(HVPageView pageView, PDAnnot annot, int32_t x, int32_t y);
  virtual HSFixed getLayerEx(PDAnnot annot, HVPageView pageView) { return 1; }

  // --- Drawing -----------------------------------------------------------------------------------
  // False: it draws itself with drawEx. The flags are HVAppearanceFlags.
  virtual bool getAppearance(PDAnnot annot, uint32_t& flags, HVPageView pageView, MoxObj& appearance,
                             MoxObj& selectionAppearance) {
    return false;
  }
  virtual void beginAppearanceDrawing(PDAnnot annot, HVPageView pageView, const HVRect& rect, const HVRect& update) {}
  virtual void finishAppearanceDrawing(PDAnnot annot, HVPageView pageView, const HVRect& rect, const HVRect& update) {}
  virtual void drawEx(PDAnnot annot, HVPageView pageView, const HVRect& update);
  virtual void drawFocus(PDAnnot annot, HVPageView pageView);
  virtual std::vector<HVIconBundle> getAuxIcons(PDAnnot annot, HVPageView pageView) { return {}; }
  int32_t getAuxIconCount(PDAnnot annot, HVPageView pageView) { return int32_t(getAuxIcons(annot, pageView).size()); }

  // --- Mouse and keyboard; true means handled ----------------------------------------------------
  virtual bool doClickEx(PDAnnot annot, HVPageView pageView, const HVClickParams& click) { return true; }
  virtual bool doRightClickEx(PDAnnot annot, HVPageView pageView, const HVClickParams& click) { return true; }
  virtual bool adjustCursorEx(PDAnnot annot, HVPageView pageView, const HVAdjustCursorParams& cursor);
  virtual bool doKeyDownEx(PDAnnot annot, HVPageView pageView, uint16_t key, int16_t flags) { return false; }
  virtual void cursorEnter(PDAnnot annot, HVPageView pageView) {}
  virtual void cursorExit(PDAnnot annot, HVPageView pageView) {}

  // --- Operations (HVAnnotOperation) -------------------------------------------------------------
  virtual bool canPerformOp(PDAnnot annot, HVPageView pageView, int16_t operation, void* data);
  virtual bool performOp(PDAnnot annot, HVPageView pageView, int16_t operation, void* data);
  virtual void defaultAction(PDAnnot annot, HVPageView pageView) {}
  virtual void doContextMenuAtPoint(PDAnnot annot, HVPageView pageView, int32_t x, int32_t y) {}
  virtual void doProperties(PDAnnot annot, HVDoc document) {}

  // --- Life --------------------------------------------------------------------------------------
  virtual bool newProc(PDAnnot annot, HVPageView pageView) { return false; }  // the host has made the annotation
  virtual PDAnnot copy(HVDoc source, PDAnnot annot, HVDoc target) { return {}; }
  virtual bool deleteAnnot(HVPageView pageView, PDAnnot annot) = 0;
  virtual void notifyAnnotAddedToSelection(PDAnnot annot, HVPageView pageView) {}
  virtual void notifyAnnotRemovedFromSelection(PDAnnot annot, HVPageView pageView) {}
  virtual void notifyDestroy() {}

  // --- What screen readers say -------------------------------------------------------------------
  virtual CHSText getAccessibilityName(const CPDAnnot& annot) const { return {}; }
  virtual CHSText getAccessibilityValue(const CPDAnnot& annot) const { return {}; }
  virtual CHSText getAccessibilityDefaultAction(const CPDAnnot& annot) const { return {}; }

 private:
  HVAnnotHandler record_;
  bool isRegistered_ = false;
};
