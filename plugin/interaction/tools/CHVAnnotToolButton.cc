/*
 * Puts the comment tools on toolbars and into flyouts, and creates those toolbars when they are
 * first asked for. A table gives each known toolbar its title, its place in the menu and its
 * behaviour in the browser. init() ties a button to its tool and places it; execute() then makes
 * that tool active, and computeEnabled and computeMarked report the state to show. The host gets
 * the button itself as data for the context menu, so the destructor has to take that registration
 * back.
 */
#include "plugin/interaction/tools/CHVAnnotToolButton.h"

#include <algorithm>
#include <string>
#include <string_view>

#include "host/api/viewer/Properties.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/interaction/tools/CHVAnnotTool.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/HFHVGenericBoolProc.h"
#include "plugin/platform/unix/LocalizedStrings.h"
#include "resources/strings/toolbars.h"

namespace {

constinit const CLazyAtom Typewriter_K{"Typewriter"};

constexpr int32_t kFullScreenMode = 6;
constexpr int32_t kInViewerAndBrowser = 3;

struct ToolbarKind {
  std::string_view name;
  StrIDS title = IDS_TOOLBAR_COMMENTING;
  int32_t menuOrder = 100;  // 0: not in the menu of toolbars
  bool showsInBrowser = false;
  bool needsReviewInBrowser = true;
};

// The toolbars stand in the order of CHVAnnotToolButton::ToolButtonType.
constexpr ToolbarKind kToolbars[] = {
    {.name = "BasicCommenting", .menuOrder = 0},
    {.name = "AdvCommenting", .title = IDS_TOOLBAR_DRAWING_MARKUP, .menuOrder = 0},
    {.name = "ApprovalTB", .title = kNoTitle, .menuOrder = 0, .showsInBrowser = true},
    {.name = "Typewriter", .title = IDS_TOOLBAR_TYPEWRITER, .menuOrder = 950, .needsReviewInBrowser = false},
    {.name = "TypewriterMDCE", .title = kNoTitle, .needsReviewInBrowser = false},
    {.name = "Redaction", .title = IDS_TOOLBAR_REDACTION, .menuOrder = 1000},
    {.name = "EBRMDCE", .title = kNoTitle, .needsReviewInBrowser = false},
    {.name = "Commenting"},
};

ToolbarKind kindNamed(std::string_view name) {
  const auto* found = std::ranges::find(kToolbars, name, &ToolbarKind::name);
  // An unknown name gets the defaults of ToolbarKind, such as menu order 100. The result only
  // refers to the characters of name, so these must outlive it.
  return found != std::end(kToolbars) ? *found : ToolbarKind{.name = name};
}

StrIDS getFlyoutTitle(HSAtom group) {
  if (group == Stamp_K) return IDS_FLYOUT_STAMP;
  if (group == TextEdits_K) return IDS_FLYOUT_TEXT_EDITS;
  if (group == Typewriter_K) return IDS_FLYOUT_TYPEWRITER;
  return group == Redact_K ? IDS_FLYOUT_REDACTION : kNoTitle;
}

void setToolbarVisProc(HVToolbar toolbar) {
  HavrViewUserInterface::setToolbarEnabled(toolbar, &HFHVGenericBoolProc,
                                           HFHVConditions(kOrNoDocument | kInBrowserOnlyForReview));
}

void setLayout(const char* name, bool alsoInBrowser) {
  const HVToolbarLayout layout;
  HavrView::setToolbarLayout(name, kToolbarInViewer, &layout);
  if (alsoInBrowser) HavrView::setToolbarLayout(name, kToolbarInBrowser, &layout);
}

}  // namespace

CHVAnnotToolButton::CHVAnnotToolButton() { gCPDAnnotFactory->addObserver(this); }

CHVAnnotToolButton::~CHVAnnotToolButton() {
  // Mirrors init(), which registers the menu only when there are both a tool and a button.
  if (tool_ && getHVToolButton())
    guarded(
        [this] { HavrViewUserInterface::unregisterButtonContextMenu(getHVToolButton(), &addContextMenuItems, this); });
  // The factory may already be gone when a button is destroyed late.
  if (gCPDAnnotFactory) gCPDAnnotFactory->removeObserver(this);
}

void CHVAnnotToolButton::init(CHVAnnotTool* tool, bool usual) {
  tool_ = tool;
  const HVToolbar toolbar = getToolBar();
  const HSAtom group = getFlyout();
  // Only looks, without creating, to learn whether an earlier button of the group has already made
  // the flyout.
  const HVToolbar flyout = group == None_K ? nullptr : getFlyoutToolbar(group, false);
  CHVToolButton::init(nullptr, false, flyout ? flyout : toolbar, usual);
  const HVToolButton button = getHVToolButton();
  if (!button) return;
  // The first button of a group goes on the toolbar itself and carries the new flyout; later ones
  // find the flyout and go into it. The order of the init() calls therefore decides which button
  // stays visible.
  if (group != None_K && !flyout) HavrView::setButtonFlyout(button, getFlyoutToolbar(group, true));
  HavrView::setButtonFlags(button, kInViewerAndBrowser);
  if (tool_) HavrViewUserInterface::registerButtonContextMenu(button, &addContextMenuItems, this);
}

void CHVAnnotToolButton::execute() {
  const HVDoc document = HavrView::activeDocument();
  if (isViewButton() || !tool_ || !document) return;
  // Uses the asking form of the check, as the user has just clicked; computeEnabled uses the quiet
  // one.
  if (!HavrViewUserInterface::permitsAsking(document, kPermAnnotations, kPermCreate)) return;
  // Nothing stays selected: a press on a selected comment would move that comment, and not draw with the tool.
  if (HavrView::selectionType(document) == Authoring_K) HavrView::clearSelection(document, true);
  tool_->setActive(true, !(HavrView::modifierKeys() & (kControlModifier | kAltModifier)));
}

bool CHVAnnotToolButton::computeEnabled() {
  const HVDoc document = HavrView::activeDocument();
  if (!document) return false;
  if (const HVPageView pageView = HavrView::pageViewOf(document))
    if (HavrView::pageViewMode(pageView) == kFullScreenMode) return false;
  // Full screen has been ruled out above. A document without a page view skips that test and comes
  // straight here.
  return HavrViewUserInterface::permitsQuietly(document, kPermAnnotations, kPermCreate) &&
         HFHVGenericBoolProc(HFHVConditions(kInBrowserOnlyForReview));
}

bool CHVAnnotToolButton::computeMarked() { return !isViewButton() && tool_ && tool_->isActive(); }

std::optional<PDColorValue> CHVAnnotToolButton::getToolButtonColor() {
  if (isViewButton() || !tool_) return {};
  // Looks up the same subtype and intent that addComment gives to a new comment, so the button
  // shows the colour that comment would start with. Without a default stroke colour the result is
  // empty.
  const CAgg defaults = gCPDAnnotFactory->getDefaults(tool_->getAnnotSubtypeForTool(), tool_->getAnnotIntentForTool());
  if (!defaults.has(strokeColor_K)) return {};
  return defaults[strokeColor_K].toPDColorValueRec();
}

// A tool without a subtype has no defaults that the properties window could show.
bool CHVAnnotToolButton::hasToolProps() { return tool_ && tool_->getAnnotSubtypeForTool() != kNoAtom; }

void CHVAnnotToolButton::addContextMenuItems(int32_t, HVMenu menu, void* button) {
  // The menu may open long after init(), so the document and the tool are checked each time.
  if (!HavrView::activeDocument() || !static_cast<CHVAnnotToolButton*>(button)->hasToolProps()) return;
  HFHVMenuAddSeparator(menu, HavrView::kMenuEnd);
  HFHVMenuAddMenuItemEx(
      menu, HavrView::kMenuEnd,
      {.name = "ToolProps", .title = IDS_TOOL_DEFAULT_PROPERTIES, .execute = &toolPropsExecute, .data = button});
}

// The properties window shows what is selected: for as long as it is open, that is the tool.
void CHVAnnotToolButton::toolPropsExecute(void* button) {
  const HVDoc document = HavrView::activeDocument();
  if (!document) return;
  HavrView::setSelection(document, CHVAnnotToolSel_K, static_cast<CHVAnnotToolButton*>(button)->tool_, false);
  HavrView::showSelectionProperties(document);
  // The document may have been closed while the window was open; its selection is touched only if
  // it is still live.
  if (HavrView::documentIsLive(document)) HavrView::clearSelection(document, false);
}

// --- Toolbars ----------------------------------------------------------------------------------------------

const char* CHVAnnotToolButton::getToolBarName() {
  const auto type = std::size_t(getToolButtonType());
  // A type beyond the table falls back to the first entry, "BasicCommenting". data() serves as a C
  // string only because each name in the table is a whole literal with its closing zero.
  return kToolbars[type < std::size(kToolbars) ? type : 0].name.data();
}

HVToolbar CHVAnnotToolButton::getToolBarWithName(const char* name) {
  // A toolbar that exists is returned as it is; title, menu order and layout are set only on a new
  // one. Repeated calls are therefore harmless.
  if (const HVToolbar known = HavrView::toolbarNamed(name)) return known;
  const ToolbarKind kind = kindNamed(name);
  const HVToolbar toolbar = HavrView::newToolbar(name, mdGetString(kind.title).c_str());
  if (kind.menuOrder) HavrViewUserInterface::setToolbarMenuOrder(toolbar, kind.menuOrder);
  setLayout(name, kind.showsInBrowser);
  // Toolbars that do not need review in the browser, such as "Typewriter", get no condition for
  // being enabled.
  if (kind.needsReviewInBrowser) setToolbarVisProc(toolbar);
  return toolbar;
}

HVToolbar CHVAnnotToolButton::getFlyoutToolbar(HSAtom group, bool create) {
  // The group Typewriter_K, for example, gives "Commenting:Typewriter".
  const std::string name = std::string("Commenting:") + Core::atomText(group);
  HVToolbar flyout = HavrView::toolbarNamed(name.c_str());
  // With create false a missing flyout gives null, which init() takes as the sign that its button
  // is the first of the group.
  if (flyout || !create) return flyout;
  flyout = HavrView::newToolbar(name.c_str(), mdGetString(getFlyoutTitle(group)).c_str());
  setToolbarVisProc(flyout);
  return flyout;
}

void CHVAnnotToolButton::initCommentingToolBar() {
  // Both parts must exist before they can be joined, and getToolBarWithName creates them if need
  // be.
  const HVToolbar basic = getToolBarWithName("BasicCommenting");
  const HVToolbar advanced = getToolBarWithName("AdvCommenting");
  const CHSText title(mdGetString(IDS_TOOLBAR_COMMENT_AND_MARKUP));
  HavrViewUserInterface::joinToolbars("Commenting", title.get(), basic, advanced);
  setLayout("Commenting", true);
  // The two parts have menu order 0 and stay out of the menu; the default toolbar gets the 100 of
  // "Commenting".
  HavrViewUserInterface::setToolbarMenuOrder(getDefaultToolBar(), kindNamed("Commenting").menuOrder);
}
