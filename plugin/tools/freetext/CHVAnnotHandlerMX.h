// The host takes one handler for a subtype, but a free text is a text box, a callout or typewritten text. This is the
// one that it gets: it passes each call on to the handler of the annotation's intent.
//
// An annotation without an intent, or with one that nobody here knows, goes to the handler that is listed under the
// subtype itself.
#pragma once

#include <map>
#include <string>

#include "plugin/interaction/handlers/CHVAnnotAnnotHandler.h"
#include "resources/StrIDS.h"

// Stands in for several handlers under one annotation subtype and picks the real one by the
// annotation's intent at the moment of the call. What belongs to the subtype as a whole, such as
// its atom and names, is answered from the fields or a constant; the inline methods about one
// annotation go through lookUpHandler and leave arguments and result unchanged. No choice is
// remembered between these calls, so a changed intent takes effect at the next one. A virtual
// method added to the base class needs a forwarding override here too, or the base version would
// answer in place of the form's own handler.
class CHVAnnotHandlerMX : public CHVAnnotAnnotHandler {
 public:
  using ByIntent = std::map<HSAtom, CHVAnnotAnnotHandler*>;  // by intent; they outlive this object

  // Registers itself with the host. Raises when a handler is null, or none is listed under the subtype.
  CHVAnnotHandlerMX(HSAtom subtype, StrIDS uiName, std::string iconName, ByIntent handlers);

  // Const, yet it hands out a handler that can be changed: the map holds plain pointers, and its
  // constness does not reach what they point to. So the const methods below can use it as well.
  // What it raises also leaves the forwarding method, as none of them catches it.
  CHVAnnotAnnotHandler& lookUpHandler(PDAnnot annot) const;  // raises for an annotation that is gone

  HSAtom handlesSubtype() const override { return subtype_; }
  StrIDS getUINameID() const override { return uiName_; }
  // The pointer leads into iconName_, so it is good only while this object lives.
  const char* getIconName() const override { return iconName_.c_str(); }
  // Asked without an annotation, so one answer has to serve the text box, the callout and the
  // typewriter alike.
  uint32_t getHVAuthoringEditOps() const override { return kEditOpsOfResizable; }
  HVIconBundle getIconFromAnnot(PDAnnot annot, IconType type) override;

  // --- All that follows is only passed on ---
  uint32_t getFlags(PDAnnot annot) override { return lookUpHandler(annot).getFlags(annot); }
  HVRect getAnnotViewBBox(HVPageView pageView, PDAnnot annot) override {
    return lookUpHandler(annot).getAnnotViewBBox(pageView, annot);
  }
  bool ptInAnnotViewBBox(HVPageView pageView, PDAnnot annot, int32_t x, int32_t y) override {
    return lookUpHandler(annot).ptInAnnotViewBBox(pageView, annot, x, y);
  }
  HSFixed getLayerEx(PDAnnot annot, HVPageView pageView) override {
    return lookUpHandler(annot).getLayerEx(annot, pageView);
  }
  bool getAppearance(PDAnnot annot, uint32_t& flags, HVPageView pageView, MoxObj& appearance,
                     MoxObj& selected) override {
    return lookUpHandler(annot).getAppearance(annot, flags, pageView, appearance, selected);
  }
  // Beginning, drawing and finishing are three separate look-ups. They reach the same handler only
  // as long as the annotation's intent stays the same in between.
  void beginAppearanceDrawing(PDAnnot annot, HVPageView pageView, const HVRect& rect, const HVRect& update) override {
    lookUpHandler(annot).beginAppearanceDrawing(annot, pageView, rect, update);
  }
  void finishAppearanceDrawing(PDAnnot annot, HVPageView pageView, const HVRect& rect, const HVRect& update) override {
    lookUpHandler(annot).finishAppearanceDrawing(annot, pageView, rect, update);
  }
  void drawEx(PDAnnot annot, HVPageView pageView, const HVRect& update) override {
    lookUpHandler(annot).drawEx(annot, pageView, update);
  }
  bool doClickEx(PDAnnot annot, HVPageView pageView, const HVClickParams& click) override {
    return lookUpHandler(annot).doClickEx(annot, pageView, click);
  }
  bool doRightClickEx(PDAnnot annot, HVPageView pageView, const HVClickParams& click) override {
    return lookUpHandler(annot).doRightClickEx(annot, pageView, click);
  }
  bool adjustCursorEx(PDAnnot annot, HVPageView pageView, const HVAdjustCursorParams& cursor) override {
    return lookUpHandler(annot).adjustCursorEx(annot, pageView, cursor);
  }
  bool doKeyDownEx(PDAnnot annot, HVPageView pageView, uint16_t key, int16_t flags) override {
    return lookUpHandler(annot).doKeyDownEx(annot, pageView, key, flags);
  }
  void cursorEnter(PDAnnot annot, HVPageView pageView) override { lookUpHandler(annot).cursorEnter(annot, pageView); }
  void cursorExit(PDAnnot annot, HVPageView pageView) override { lookUpHandler(annot).cursorExit(annot, pageView); }
  bool canPerformOp(PDAnnot annot, HVPageView pageView, int16_t operation, void* data) override {
    return lookUpHandler(annot).canPerformOp(annot, pageView, operation, data);
  }
  bool performOp(PDAnnot annot, HVPageView pageView, int16_t operation, void* data) override {
    return lookUpHandler(annot).performOp(annot, pageView, operation, data);
  }
  void doProperties(PDAnnot annot, HVDoc document) override { lookUpHandler(annot).doProperties(annot, document); }
  bool newProc(PDAnnot annot, HVPageView pageView) override { return lookUpHandler(annot).newProc(annot, pageView); }
  void notifyAnnotAddedToSelection(PDAnnot annot, HVPageView pageView) override {
    lookUpHandler(annot).notifyAnnotAddedToSelection(annot, pageView);
  }
  void notifyAnnotRemovedFromSelection(PDAnnot annot, HVPageView pageView) override {
    lookUpHandler(annot).notifyAnnotRemovedFromSelection(annot, pageView);
  }
  // From here on the annotation comes in a CPDAnnot. Its getAnnot() serves just for the look-up;
  // the handler receives the caller's own object, not a copy.
  CHSText getAccessibilityLabel(const CPDAnnot& annot) const override {
    return lookUpHandler(annot.getAnnot()).getAccessibilityLabel(annot);
  }
  CHSText getAccessibilityName(const CPDAnnot& annot) const override {
    return lookUpHandler(annot.getAnnot()).getAccessibilityName(annot);
  }
  CHSText getAccessibilityValue(const CPDAnnot& annot) const override {
    return lookUpHandler(annot.getAnnot()).getAccessibilityValue(annot);
  }
  CHSText getAccessibilityDefaultAction(const CPDAnnot& annot) const override {
    return lookUpHandler(annot.getAnnot()).getAccessibilityDefaultAction(annot);
  }
  void doVertexMove(CPDAnnot& annot, HVPageView pageView, const CFPPoint& from, const CFPPoint& to) const override {
    lookUpHandler(annot.getAnnot()).doVertexMove(annot, pageView, from, to);
  }
  void doVertexMovementLayout(CPDAnnot& annot, const CFPPoint& from, CLayout& layout,
                              const CFPPoint& to) const override {
    lookUpHandler(annot.getAnnot()).doVertexMovementLayout(annot, from, layout, to);
  }
  // For a callout with a line this reaches the override that leads the line to the new box, while
  // a text box gets the version that its handler inherits.
  void stretchRect(CPDAnnot& annot, const CFPRect& rect) override {
    lookUpHandler(annot.getAnnot()).stretchRect(annot, rect);
  }
  void setUpSelectionVisual(CPDAnnot& annot, Handles& handles, CHVPageViewSelectionVisual& visual) override {
    lookUpHandler(annot.getAnnot()).setUpSelectionVisual(annot, handles, visual);
  }
  // An empty result is passed on as it is; the callout's handler gives one for a callout without a
  // line.
  std::optional<SelectionQuad> getSelectionQuad(const CPDAnnot& annot) const override {
    return lookUpHandler(annot.getAnnot()).getSelectionQuad(annot);
  }

 private:
  HSAtom subtype_;
  StrIDS uiName_;
  std::string iconName_;
  // Plain pointers, which the map does not delete. For free text the keys are the three intents,
  // and the entry for FreeText_K doubles as the one for the subtype.
  ByIntent handlers_;
};
