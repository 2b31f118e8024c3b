// A record of procedures that draws, describes and drives the annotations of one subtype on a page view.
//
// The host keeps the address of the record and passes it first in every call. Any procedure but
// getType may be null. During a call the page view's current page is the page of the annotation.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

struct HVAnnotHandlerInfo {  // goes back through deleteInfo
  uint32_t size = sizeof(HVAnnotHandlerInfo);
  const char* name = nullptr;  // "Note", in the language of the viewer
  HVIconBundle icon = nullptr;
};

struct HVClickParams {
  uint32_t size = sizeof(HVClickParams);
  int32_t x = 0, y = 0;  // device
  int16_t modifiers = 0;
  int16_t clicks = 1;
  HSAtom toolType = kNoAtom;
};

struct HVAdjustCursorParams {
  uint32_t size = sizeof(HVAdjustCursorParams);
  int32_t x = 0, y = 0;
  HSAtom toolType = kNoAtom;
};

struct HVAnnotAppearance {
  uint32_t size = sizeof(HVAnnotAppearance);
  MoxObj appearance;           // the null object: nothing is drawn
  MoxObj selectionAppearance;  // its shape in black, for viewers that tint what is selected; this one outlines it
};
enum HVAppearanceFlags : uint32_t {
  kAppearanceKeepsSize = 2,
  kAppearanceKeepsUpright = 4,
  kAppearanceIsAsked = 8,  // always set
  kAppearanceSelected = 16,
};

enum HVAnnotOperation : int16_t {
  kAnnotScrollTo = 0,
  kAnnotRedraw = 1,
  kAnnotDefaultAction = 2,
  kAnnotContextMenu = 3,  // its data are an HVAnnotPoint
  kAnnotEdit = 4,
  kAnnotEditOther = 5,
  kAnnotEndEdit = 9,
};
struct HVAnnotPoint {
  uint32_t size = sizeof(HVAnnotPoint);
  int32_t x = 0, y = 0;
};

enum HVAnnotHandlerFlags : uint32_t {
  kAnnotNotEditable = 1,
  kAnnotIsComment = 2,
  kAnnotMayHaveReplies = 4,
  kAnnotShowsNoPopup = 8,
};

struct HVAnnotHandler {
  using Self = HVAnnotHandler*;

  uint32_t size = sizeof(HVAnnotHandler);
  uint32_t staticFlags = 0;
  HostProcedure reserved2[4] = {};
  void (*notifyRemovedFromSelection)(Self, PDAnnot annotation, HVPageView pageView) = nullptr;
  void (*notifyAddedToSelection)(Self, PDAnnot annotation, HVPageView pageView) = nullptr;
  HostProcedure reserved8 = nullptr;
  bool (*newAnnotation)(Self, PDAnnot annotation, HVPageView pageView) = nullptr;  // the host made it
  HSAtom (*getType)(Self) = nullptr;
  void (*notifyDestroy)(Self) = nullptr;
  void (*doProperties)(Self, PDAnnot annotation, HVDoc document) = nullptr;
  HostProcedure reserved13[2] = {};
  void (*cursorEnter)(Self, PDAnnot annotation, HVPageView pageView) = nullptr;
  void (*cursorExit)(Self, PDAnnot annotation, HVPageView pageView) = nullptr;
  PDAnnot (*copy)(Self, HVDoc source, PDAnnot annotation, HVDoc target) = nullptr;
  HostProcedure reserved18 = nullptr;
  HVAnnotHandlerInfo* (*getInfo)(Self) = nullptr;
  void (*deleteInfo)(Self, HVAnnotHandlerInfo* info) = nullptr;
  bool (*canPerformOp)(Self, PDAnnot annotation, HVPageView pageView, int16_t operation, void* data) = nullptr;
  bool (*performOp)(Self, PDAnnot annotation, HVPageView pageView, int16_t operation, void* data) = nullptr;
  bool (*doKeyDownEx)(Self, PDAnnot annotation, HVPageView pageView, uint16_t key, int16_t flags) = nullptr;
  HostProcedure reserved24 = nullptr;
  uint32_t (*getFlags)(Self, PDAnnot annotation) = nullptr;
  HostProcedure reserved26[2] = {};
  bool (*ptInAnnotViewBBox)(Self, HVPageView pageView, PDAnnot annotation, int32_t x, int32_t y) = nullptr;
  void (*getAnnotViewBBox)(Self, HVPageView pageView, PDAnnot annotation, HVRect* rectangle) = nullptr;
  HostProcedure reserved30 = nullptr;
  void (*drawEx)(Self, PDAnnot annotation, HVPageView pageView, const HVRect* updateRectangle) = nullptr;
  HostProcedure reserved32 = nullptr;
  void (*beginAppearanceDrawing)(Self, PDAnnot annotation, HVPageView pageView, const HVRect* rectangle,
                                 const HVRect* updateRectangle) = nullptr;
  void (*finishAppearanceDrawing)(Self, PDAnnot annotation, HVPageView pageView, const HVRect* rectangle,
                                  const HVRect* updateRectangle) = nullptr;
  HostProcedure reserved35[2] = {};
  HSFixed (*getLayerEx)(Self, PDAnnot annotation, HVPageView pageView) = nullptr;  // below 0: hidden
  bool (*doClickEx)(Self, PDAnnot annotation, HVPageView pageView, HVClickParams* click) = nullptr;
  bool (*doRightClickEx)(Self, PDAnnot annotation, HVPageView pageView, HVClickParams* click) = nullptr;
  bool (*adjustCursorEx)(Self, PDAnnot annotation, HVPageView pageView, HVAdjustCursorParams* cursor) = nullptr;
  // Selector 0 gives the name, 1 the value, 2 the default action.
  bool (*getAccessibilityString)(Self, PDAnnot annotation, int32_t page, int8_t selector, HSText text) = nullptr;
  HostProcedure reserved42 = nullptr;
  int32_t (*getAuxIconCount)(Self, PDAnnot annotation, HVPageView pageView) = nullptr;
  HVIconBundle* (*getAuxIcons)(Self, PDAnnot annotation,
                               HVPageView pageView) = nullptr;  // null ends it; the host frees it
  // If it answers false, the handler draws with drawEx.
  bool (*getAppearanceEx)(Self, PDAnnot annotation, uint32_t* flags, HVPageView pageView,
                          HVAnnotAppearance* appearance) = nullptr;
};
