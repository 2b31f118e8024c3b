// How every comment behaves on the page: it is pointed at, selected, dragged, drawn with its status marks, and has a
// context menu. A kind of comment derives from it, says what it is, and overrides where it differs.
//
//   class CHVSquare : public CHVAnnotAnnotHandler, public CHVAnnotTool {
//     CHVSquare() { registerHandler(); init(); }
//
// The functions live in one file a subject: CHVAnnotAnnotHandler.cc (pop-ups, flags, changes), ...Clicks.cc,
// ...Visuals.cc (handles and hit tests), ...Drawing.cc, ...Texts.cc (tool tips, screen readers), and
// commands/CHVAnnotAnnotHandlerMenu.cc and ...Commands.cc.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "host/api/viewer/CommentsOnPage.h"
#include "plugin/interaction/handlers/CHVAnnotHandler.h"
#include "plugin/interaction/handlers/CHVDragHandle.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CPDAnnotID.h"
#include "plugin/ui/comments/AnnotConstrain.h"
#include "plugin/ui/comments/StateMenus.h"
#include "plugin/viewer/CHVPoint.h"

class CLayout;

class CHVAnnotAnnotHandler : public CHVAnnotHandler, public CPDAnnotObserver {
 public:
  // Small icons beside a comment, drawn in this order.
  enum StatusMark : uint32_t {
    kStatusNew = 1,
    kStatusHasReplies = 2,
    kStatusHasContents = 4,
    kStatusHasState = 8,
    kStatusPrivate = 16,
    kAllStatusMarks = ~0u,
  };
  // A part of a comment, other than a handle, that is dragged by itself: the box of a callout, the caption of a line.
  struct SelectionQuad {
    CFPPoint center;
    HSFixedQuad quad;
  };
  // What lies under the pointer.
  struct Hit {
    HVCursor cursor = nullptr;
    HVDragHandleType type = kHVDragNone;
    bool inQuad = false;
    CFPPoint point;  // the handle, the middle of the quadrilateral, or the pointer
    uint16_t subCode = 0;
    std::vector<CFPPoint> otherPoints = {};  // of a handle: all the other handles
  };
  using Handles = std::vector<CHVDragHandle>;

  CHVAnnotAnnotHandler();
  ~CHVAnnotAnnotHandler() override;

  static CHVAnnotAnnotHandler* fromSubtype(HSAtom subtype);  // null when there is none of ours
  static CHVAnnotAnnotHandler* fromAnnot(PDAnnot annot);
  static bool mayChange(CPDAnnot& annot);   // by its lock, its document and its review
  static bool mayReshape(CPDAnnot& annot);  // or move it: not when it has too many points

  // --- What a kind of comment can do -------------------------------------------------------------
  uint32_t getFlags(PDAnnot annot) override;
  virtual bool wantsTooltip() const;
  virtual bool supportsReplies() const { return true; }
  virtual bool supportsGrouping() const { return getHVAuthoringEditOps() & kEditOpMove; }
  virtual ShiftKeyConstraintPolicy getHandlerShiftKeyConstraintPolicy(const CPDAnnot& annot) const {
    return ShiftConstrainNone;
  }
  virtual HVIconBundle getIconFromAnnot(PDAnnot annot, IconType type);

  // --- Changes, each an undoable step ------------------------------------------------------------
  virtual void doVertexMove(CPDAnnot& annot, HVPageView pageView, const CFPPoint& from, const CFPPoint& to) const {}
  // Draws what doVertexMove would make of the comment.
  virtual void doVertexMovementLayout(CPDAnnot& annot, const CFPPoint& from, CLayout& layout,
                                      const CFPPoint& to) const {}
  virtual void stretchRect(CPDAnnot& annot, const CFPRect& rect);
  virtual bool setRect(PDAnnot annot, const HSFixedRect& rect);
  bool newProc(PDAnnot annot, HVPageView pageView) override;
  bool deleteAnnot(HVPageView pageView, PDAnnot annot) override;

  // --- Pop-up notes ------------------------------------------------------------------------------
  // Whether it is open now. For whoever wants to type, one that is open already only gets the keyboard.
  static bool togglePopupOpen(HVPageView pageView, PDAnnot annot, bool isToType = false);
  static bool hasPopup(CPDAnnot& annot);
  // Whether the note of the comment can be seen. While the comments list hides the notes, that is only the one with the
  // keyboard.
  static bool isNoteShown(HVDoc document, PDAnnot annot);
  void defaultAction(PDAnnot annot, HVPageView pageView) override { togglePopupOpen(pageView, annot); }

  // --- Clicks and the cursor ---------------------------------------------------------------------
  bool doClickEx(PDAnnot annot, HVPageView pageView, const HVClickParams& click) override;
  // A third click does not take back what the second did.
  static bool isDoubleClick(const HVClickParams& click) { return click.clicks > 1 && click.clicks % 2 == 0; }
  // Ends a second click, when the comment is selected.
  virtual void doDoubleClick(CPDAnnot& annot, HVPageView pageView, const HVClickParams& click) {
    togglePopupOpen(pageView, annot.getAnnot(), typesNext(click));
  }
  static bool typesNext(const HVClickParams& click);  // that is what one does with "Text Edits"
  bool adjustCursorEx(PDAnnot annot, HVPageView pageView, const HVAdjustCursorParams& cursor) override;
  void cursorEnter(PDAnnot annot, HVPageView pageView) override;
  void cursorExit(PDAnnot annot, HVPageView pageView) override;

  static bool shouldRespondToToolType(HSAtom toolType);
  virtual bool ShouldToolIgnoreHovering(HSAtom toolType) const;
  virtual bool ShouldRespondToClickOrAdjust(HSAtom toolType, HVPageView pageView, int32_t x, int32_t y);

  // The pieces of a click, for kinds that put them together in a way of their own. The two filters answer when the
  // event is settled (a foreign tool, a selection of several), and nothing when the caller is to go on:
  //   if (const auto handled = doClickExPrefilter(annot, pageView, click)) return *handled;
  std::optional<bool> doClickExPrefilter(PDAnnot annot, HVPageView pageView, const HVClickParams& click);
  std::optional<bool> adjustCursorExPrefilter(PDAnnot annot, HVPageView pageView, const HVAdjustCursorParams& cursor);
  // Follows the mouse until its button is released, with the manipulator of what was pressed. Does nothing where the
  // comment may not be changed.
  void manipulateAnnot(CPDAnnot& annot, const HVClickParams& click, HVPageView pageView);
  static void updateSelect(int16_t modifiers, HVDoc document, CPDAnnot* annot, int16_t clicks);
  static bool isMultiSelect(HVDoc document);
  // The selected comments. Answers the master when they are exactly one group, else null.
  static CPDAnnot* selectionToCPDAnnotVector(HVDoc document, std::vector<CPDAnnot*>& annots);

  // --- Outlines, handles and hit tests -----------------------------------------------------------
  // A visual follows the changes of its comment by itself. A comment that may not be changed shows no handles.
  // Unless a kind says more, it is a frame without handles.
  virtual void setUpSelectionVisual(CPDAnnot& annot, Handles& handles, CHVPageViewSelectionVisual& visual);
  virtual std::optional<SelectionQuad> getSelectionQuad(const CPDAnnot& annot) const { return {}; }
  static void setUpSelectionVisualBasedOnRect(CPDAnnot& annot, bool cornerHandles, bool edgeHandles,
                                              CHVPageViewSelectionVisual& visual, Handles& handles,
                                              bool rotationHandle = false);
  static void addHandlesAndPointsToSelectionVisual(CHVPageViewSelectionVisual& visual, Handles& handles,
                                                   std::span<const CFPPoint> points);
  static HVDragHandleType getAdjustedDragHandleType(HVDragHandleType type, int32_t degrees);
  static HVCursor getCursorFromDragHandleType(HVDragHandleType type);

  void makeSelectionVisual(CPDAnnot& annot);  // anew
  static void clearSelectionVisual(const CPDAnnot& annot);
  // These two make only what is missing, and only on the pages that are shown.
  static void makeMissingSelectionVisuals(HVDoc document, std::span<const PDAnnot> annots);
  static void updateSelectionVisuals(HVDoc document);  // of all that is selected
  static void clearAllSelectionVisuals(HVDoc document);

  std::optional<Hit> hitTestNew(CPDAnnot& annot, HVPageView pageView, CHVPoint point) const;
  static bool hitTest(const CPDAnnot& annot, HVPageView pageView, int32_t x, int32_t y);  // near its shape
  bool ptInAnnotViewBBox(HVPageView pageView, PDAnnot annot, int32_t x, int32_t y) override;

  // --- Drawing -----------------------------------------------------------------------------------
  bool getAppearance(PDAnnot annot, uint32_t& flags, HVPageView pageView, MoxObj& appearance,
                     MoxObj& selectionAppearance) override;
  bool getAppearanceImpl(PDAnnot annot, uint32_t& flags, HVPageView pageView, MoxObj& appearance);
  void finishAppearanceDrawing(PDAnnot annot, HVPageView pageView, const HVRect&, const HVRect&) override {
    drawStatus(annot, pageView);
  }
  HSFixed getLayerEx(PDAnnot annot, HVPageView pageView) override;
  HVRect getRect(HVPageView pageView, PDAnnot annot) override;
  HVRect getAnnotViewBBox(HVPageView pageView, PDAnnot annot) override;
  std::vector<HVIconBundle> getAuxIcons(PDAnnot annot, HVPageView pageView) override;
  virtual bool shouldInvalOnCursorEnterExit(HVPageView pageView, PDAnnot annot);
  void invalidate(HVPageView pageView, PDAnnot annot);
  // Below the zoom of the preference "alwaysZoomZoom" also a "no zoom" comment shrinks with the page.
  static uint32_t touchFlags(HVPageView pageView, PDAnnot annot, uint32_t flags);
  static bool hasAlternateAppearance(PDAnnot annot, HSAtom face);
  static bool shouldToggleNoView(HVPageView pageView, PDAnnot annot);

  // Which of the marks in the mask the comment has; 0 stands for the marks that this kind shows.
  virtual uint32_t getStatusFlags(PDAnnot annot, HVPageView pageView, uint32_t mask);
  virtual std::vector<HVIconBundle> getStatusIcons(PDAnnot annot, HVPageView pageView);
  virtual CHVPoint getStatusIconPoint(PDAnnot annot, HVPageView pageView) { return getAnnotHeelPoint(annot, pageView); }
  static CHVPoint getAnnotHeelPoint(PDAnnot annot, HVPageView pageView);  // where its pop-up hangs
  void drawStatus(PDAnnot annot, HVPageView pageView);
  void adjustAnnotViewBBoxForStatusIcons(HVPageView pageView, PDAnnot annot, HVRect& rect);

  // --- What screen readers say: a kind gives its label, the rest follows -------------------------
  virtual CHSText getAccessibilityLabel(const CPDAnnot& annot) const = 0;
  CHSText getAccessibilityName(const CPDAnnot& annot) const override;           // label and contents
  CHSText getAccessibilityValue(const CPDAnnot& annot) const override;          // thread, author, date, contents
  CHSText getAccessibilityDefaultAction(const CPDAnnot& annot) const override;  // opens or closes the pop-up

  // --- The context menu --------------------------------------------------------------------------
  bool doRightClickEx(PDAnnot annot, HVPageView pageView, const HVClickParams& click) override;
  void doContextMenuAtPoint(PDAnnot annot, HVPageView pageView, int32_t x, int32_t y) override;
  // Each item goes to the top of the menu: what is added last stands first.
  virtual void addContextMenuItems(CPDAnnot& annot, bool fromPopup, HVPageView pageView, HVMenu menu);
  virtual void addContextMenuItemsForPopup(CPDAnnot& annot, HVPageView pageView, HVMenu menu);
  virtual bool canEditDoc() const;  // that of the context menu

  // The commands of the context menu, for what is selected in its document. Each tests its rights again when it runs.
  void openNoteExecute();
  bool openNoteEnabled() const;
  void resetLocationExecute();
  bool resetLocationEnabled() const;
  void replyExecute();
  void replyToOrigExecute();
  bool replyEnabled() const;
  void deleteExecute();
  bool deleteEnabled() const;
  void deleteRootExecute();
  bool deleteRootEnabled() const;
  void actionExecute(HSAtom model, HSAtom state);
  bool actionSelected(HSAtom model, HSAtom state) const;
  void groupExecute();
  bool groupEnabled() const;
  void ungroupExecute();
  bool ungroupEnabled() const;
  void showCommentPanelExecute();
  void makeDefaultsExecute();
  bool makeDefaultsEnabled() const;
  bool makeDefaultsVisible() const;
  void propertiesExecute();
  bool propertiesEnabled() const;

  void willDie(CPDAnnot* annot) override { clearSelectionVisual(*annot); }
  void paramsDidChange(CPDAnnot* annot, const CAgg& change) override;

 protected:
  // What the menu that is being built or shown was opened for; null when that has gone meanwhile.
  HVPageView contextPageView() const { return contextDocument() ? contextPageView_ : HVPageView(); }
  HVDoc contextDocument() const { return HavrView::documentIsLive(contextDocument_) ? contextDocument_ : HVDoc(); }
  CPDAnnot* contextComment() const { return contextComment_.getCPDAnnot(); }
  std::vector<CPDAnnot*> contextSelection() const;

  uint32_t statusOptions_ = kStatusHasContents | kStatusPrivate;  // the marks that this kind shows

 private:
  static void multiSelectDoClick(PDAnnot annot, HVPageView pageView, const HVClickParams& click);
  static void multiSelectAdjustCursor(PDAnnot annot, HVPageView pageView);
  static void showTooltip(CPDAnnot& annot, HVPageView pageView);
  void clearOwnSelectionVisuals();

  void setContext(HVPageView pageView, const CPDAnnot* annot);
  CPDAnnot* contextTarget() const;  // the master of the selected group, or the only selected comment
  CPDAnnot* contextThreadRoot() const;
  void addSetStatusItem(HVMenu menu);
  void replyTo(const CPDAnnot* parent);
  void deleteComments(const std::vector<CPDAnnot*>& annots);

  HVPageView contextPageView_;
  HVDoc contextDocument_;
  CPDAnnotID contextComment_;
  bool opensNote_ = false;  // what the menu's item for the pop-up does
  CHVStateMenus stateMenus_;
};
