/*
 * Builds the palette's window and keeps it in step with the store. InitializeView makes the
 * window, the controls and one shelf for each entry of the pop-up, in the same order, so an index
 * in one is an index in the other. Showing a shelf for the first time fills it with widgets; after
 * that the store's notices add, remove, rename or redraw them. A new widget only asks for a
 * layout, which is done once at idle time. Until the window is made there are no shelves, and the
 * notices find nothing to change.
 */
#include "plugin/stamps/palette/CHVStampsPalette.h"

#include <algorithm>

#include "host/api/viewer/HostIcons.h"
#include "host/api/views/CanvasBrushes.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/stamps/dialogs/CTDMStampCreate.h"
#include "plugin/stamps/store/CStamps.h"
#include "plugin/ui/comments/HVProdHasHanko.h"
#include "plugin/viewer/IconBundles.h"
#include "resources/strings/stamps.h"

namespace {

constexpr char kWindowName[] = "HVStampsPalette";
constexpr uint32_t kWindowFlags = 0xCA000000;
constexpr uint32_t kCategoryPopup = viewId("cate"), kImportButton = viewId("impb");
constexpr int32_t kGutter = 10;

// The palette first opens an eighth of the desktop in from its left, and up from its bottom.
HVRect defaultFrame(HVWindow window) {
  const int32_t width = HavrViewUserInterface::scaledToText(300), height = HavrViewUserInterface::scaledToText(330);
  HVRect desktop;
  HavrView::windowFrame(window, &desktop);
  // The rectangle goes in as the window's frame and comes out as the desktop's. Its left and top
  // need not be 0, so the next line weighs both edges: from 0 to 1920 across and 0 to 1080 down,
  // left is 240 and bottom is 945.
  HavrView::desktopBounds(&desktop);
  const int32_t left = (desktop.right + 7 * desktop.left) / 8, bottom = (desktop.top + 7 * desktop.bottom) / 8;
  return {left, bottom - height, left + width, bottom};
}

// Takes the room that its parent has to spare, and gives it to its child.
HVView newFillingRoom(HVView parent, bool alsoInHeight) {
  const CHVContainerView room(HVContainerView::create(parent, 0));
  room.SetExpandAndPadHorizontally(true);
  room.SetExpandAndPadVertically(alsoInHeight);
  room.SetHAlign(kAlignFill);
  room.SetVAlign(kAlignFill);
  return room.view();
}

// The resize procedure is told only the window, so the palette is looked up here. The constructor
// and the destructor keep the list.
std::vector<CHVStampsPalette*> gPalettes;

void CheckIfNumColumnsShouldBeChanged(HVWindow window, const HVRect*) {
  for (CHVStampsPalette* palette : gPalettes)
    if (palette->GetHVWindow() == window) palette->DetermineAndSetNumColumns();
}

}  // namespace

// No window is made yet. The stored category waits in currentCategory_ until InitializeView looks
// for it, and a palette that is not opened can still hand it back at the quit.
CHVStampsPalette::CHVStampsPalette(HVDoc document)
    : CHVDialogView(nullptr),
      document_(document),
      currentCategory_(gCHVPrefMgr->getPref("lastViewedStampCategory").toCHSText()) {
  gPalettes.push_back(this);
}

CHVStampsPalette::~CHVStampsPalette() {
  std::erase(gPalettes, this);
  // Both calls hold a bare pointer to this object and must not run after it is gone.
  HavrViewUserInterface::cancelDeferredCall(&layOutOnIdle, this);
  HavrViewUserInterface::cancelDeferredCall(&ScrollToViewOnIdle, this);
}

// --- The window --------------------------------------------------------------------------------------------

void CHVStampsPalette::Modeless() {
  // While the palette is open a further call only brings it to the front; ShutdownView clears the
  // flag, so that the next call opens it again.
  if (std::exchange(isVisible_, true)) return HavrView::bringWindowToFront(GetHVWindow());
  CHVDialogView::Modeless();
}

void CHVStampsPalette::InitializeView() {
  // With the window already made, its shelves and the one shown last are kept, and nothing is
  // built twice.
  if (GetHVWindow()) return;
  createWindow();
  createViews();
  PopulateAllCategoryPopup();
  // The favourites are compared by name on their own, because shelfOf looks only at categories. A
  // stored name that matches nothing, such as that of a deleted category, falls through to the
  // next line.
  Shelf* first = currentCategory_ == shelves_[0]->name ? shelves_[0].get() : shelfOf(currentCategory_);
  if (!first) first = CStamps()->getFavoriteStamps().empty() ? &defaultShelf() : shelves_[0].get();
  CreatePopulateAndShowCurrentCategoryView(*first);
  // Comes after the layout that the new widgets have asked for, as their places are not settled
  // before it.
  HavrViewUserInterface::callDeferred(&ScrollToViewOnIdle, this);
}

void CHVStampsPalette::createWindow() {
  const HVWindowHandler handler{.didResize = &CheckIfNumColumnsShouldBeChanged};
  const HVWindow window =
      document_ ? HavrViewUserInterface::newDocumentWindow(kWindowName, document_, kFloatingLayer, kWindowFlags,
                                                           &handler, gExtensionID)
                : HavrView::newNamedWindow(kWindowName, kFloatingLayer, kWindowFlags, &handler, gExtensionID);
  SetHVWindow(window);
  HavrView::setWindowTitle(window, CHSText(miGetZString(IDS_STAMPS_PALETTE)).get());
  HavrView::setWindowIcon(
      window, miGetIconBundle6FromName(HVProdHasHanko() ? "A_StampPalette_Inkan_Sm_N.png" : "A_StampPalette_Sm_N.png"));
  // The default frame is only for a window with nothing stored under its name; otherwise the
  // window is just brought back onto the screen.
  if (HavrView::preferenceIsStored("Window", kWindowName)) return HavrView::moveWindowOntoScreen(window);
  const HVRect frame = defaultFrame(window);
  HavrView::setWindowFrame(window, &frame);
}

void CHVStampsPalette::createViews() {
  const CHVTableContainerView root(HVTableContainerView::getWindowRoot(GetHVWindow(), 0));
  root.SetNumColumns(1);
  root.SetGutters(0, 0);
  root.SetInnerMargins(kGutter, kGutter, kGutter, 0);
  root.SetHAlign(kAlignFill);

  const CHVTableContainerView header(HVTableContainerView::create(root.view(), 0, 0));
  header.SetNumColumns(2);
  header.SetGutters(6, 0);
  header.SetExpandAndPadHorizontally(true);
  popup_.SetHVBaseView(HVPopupButtonView::create(newFillingRoom(header.view(), false), kCategoryPopup));
  HVPlatformPushButtonView::setText(HVPlatformPushButtonView::create(header.view(), kImportButton),
                                    CHSText(miGetZString(IDS_IMPORT_STAMP)).get());

  scroller_.SetHVBaseView(HVScrollView::create(newFillingRoom(root.view(), true), viewId("scrl")));
  // The views of all the shelves lie in this one container, of which one is shown at a time, and
  // they share the scroller around it.
  flip_.SetHVBaseView(HVFlipContainerView::create(scroller_.view(), 0));
  flip_.SetBackgroundBrush(kBrushPaper);
  flip_.SetHAlign(kAlignCentre);
  flip_.SetVAlign(kAlignStart);
  scroller_.SetDrawable(flip_.view());
  scroller_.SetShowHorz(false);

  // The placing set on the root is for the children made after it, so the filling alignment is
  // dropped here, before the grip is put at the lower right.
  root.ResetOffsets();
  root.SetHAlign(kAlignEnd);
  root.SetVAlign(kAlignEnd);
  grip_.emplace(GetHVWindow(), root.view());
}

void CHVStampsPalette::NotifyOfEvent(int32_t, HVView view) {
  const uint32_t id = HavrViewUserInterface::idOfView(view);
  // With nothing selected a negative index turns into a huge one as size_t and fails the
  // comparison, so no shelf is read out of range.
  if (const auto index = std::size_t(popup_.GetSelection()); id == kCategoryPopup && index < shelves_.size()) {
    CreatePopulateAndShowCurrentCategoryView(*shelves_[index]);
  } else if (id == kImportButton) {
    const DocumentContext context(document_);
    // The dialog gets a category only while one is shown; the name of the favourites is no
    // category, so null goes in its place.
    CTDMStampCreate::FrontCreateStampsDialog(shown_->kind == Shelf::kCategory ? &currentCategory_ : nullptr);
  }
}

// --- The pop-up: the favourites, the application's categories, a separator, the user's ---------------------

void CHVStampsPalette::PopulateAllCategoryPopup() {
  // The favourites must come first, as other methods take shelves_[0] for them without looking at
  // its kind.
  appendShelf(Shelf::kFavorites, miGetZString(IDS_STAMPS_FAVORITES));
  for (const CHSText& category : CStamps()->getNonUserCategories())
    if (!CStamps()->isHiddenCategory(category)) appendShelf(Shelf::kCategory, category);
  for (const CHSText& category : CStamps()->getUserCategories())
    if (!CStamps()->isHiddenCategory(category)) appendUserCategory(category);
}

CHVStampsPalette::Shelf& CHVStampsPalette::appendShelf(Shelf::Kind kind, const CHSText& name) {
  kind == Shelf::kSeparator ? popup_.AppendSeparator() : popup_.Append(shortenedName(name).get());
  // Appending here to both the pop-up and the list keeps their indexes equal. Each shelf is
  // allocated on its own, so references to it hold when the vector grows.
  return *shelves_.emplace_back(std::make_unique<Shelf>(kind, name));
}

CHVStampsPalette::Shelf& CHVStampsPalette::appendUserCategory(const CHSText& name) {
  // The separator comes with the first of the user's categories, so without any of them the pop-up
  // does not end in a line.
  if (!std::ranges::count(shelves_, Shelf::kSeparator, &Shelf::kind)) appendShelf(Shelf::kSeparator, {});
  return appendShelf(Shelf::kCategory, name);
}

// The shelf must not be the one shown, because shown_ is used at the end; callers switch to
// another first. The argument itself is gone after the erase.
void CHVStampsPalette::removeShelf(const Shelf& shelf) {
  const int16_t index = indexOf(shelf);
  popup_.DeleteItem(index);
  shelves_.erase(shelves_.begin() + index);
  // When the last of the user's categories goes, the separator is left at the end and goes too.
  // With favourites, A, separator and U, removing U at 3 also removes the separator at 2.
  if (shelves_.back()->kind == Shelf::kSeparator) removeShelf(*shelves_.back());
  popup_.SetSelection(indexOf(*shown_));
}

CHVStampsPalette::Shelf* CHVStampsPalette::shelfOf(const CHSText& category) const {
  for (const auto& shelf : shelves_)
    if (shelf->kind == Shelf::kCategory && shelf->name == category) return shelf.get();
  return nullptr;
}

// The last category of the application's own.
CHVStampsPalette::Shelf& CHVStampsPalette::defaultShelf() const {
  // Without a separator the search ends behind the last entry, so the step back still gives the
  // right one. If no category of the application is listed, it gives the favourites.
  return **std::prev(std::ranges::find(shelves_, Shelf::kSeparator, &Shelf::kind));
}

int16_t CHVStampsPalette::indexOf(const Shelf& shelf) const {
  return int16_t(std::ranges::find(shelves_, &shelf, &std::unique_ptr<Shelf>::get) - shelves_.begin());
}

// --- The stamps --------------------------------------------------------------------------------------------

void CHVStampsPalette::showCategory(const CHSText& category) {
  Shelf* const shelf = shelfOf(category);
  if (!shelf) return;
  CreatePopulateAndShowCurrentCategoryView(*shelf);
  HavrViewUserInterface::callDeferred(&ScrollToViewOnIdle, this);
}

void CHVStampsPalette::CreatePopulateAndShowCurrentCategoryView(Shelf& shelf) {
  if (shelf.kind == Shelf::kSeparator) return;
  // Filled only once; later changes come through the notices. The view has to exist before the
  // loop, because CreateStampView skips a shelf without one.
  if (!shelf.view.view()) {
    shelf.view.SetHVBaseView(HVTableContainerView::create(flip_.view(), viewId("list"), 0));
    shelf.view.SetNumColumns(1);
    shelf.view.SetGutters(kGutter, kGutter);
    shelf.view.SetGlobalOffsets({2, kGutter, 2, kGutter});
    shelf.view.SetHAlign(kAlignCentre);
    shelf.view.SetVAlign(kAlignCentre);
    for (const CStamp* stamp :
         shelf.kind == Shelf::kFavorites ? CStamps()->getFavoriteStamps() : CStamps()->getStampsToOffer(shelf.name))
      CreateStampView(&shelf, *stamp);
  }
  // The scroll position belongs to the shared container, so another shelf starts at its top, while
  // choosing the same one again leaves the place as it was.
  if (std::exchange(shown_, &shelf) != &shelf) flip_.ScrollTo(0, 0);
  currentCategory_ = shelf.name;
  popup_.SetSelection(indexOf(shelf));
  flip_.ShowChild(shelf.view.view());
  // Widgets start without a highlight, so those just made need this to show the default stamp.
  highlightDefault();
}

// Does nothing without a shelf, or before its view is made.
void CHVStampsPalette::CreateStampView(Shelf* shelf, const CStamp& stamp) {
  if (!shelf || !shelf->view.view() || !stamp.hasPicture()) return;
  // Makes the call repeatable: a stamp that is already on the shelf, known by its address, gets no
  // second widget. StampAppearanceChanged relies on this.
  if (std::ranges::any_of(shelf->widgets, [&](const auto& widget) { return &widget->GetStamp() == &stamp; })) return;
  shelf->widgets.push_back(std::make_unique<CHVStampWidgetView>(document_, shelf->view.view(), stamp));
  // Cancelling first leaves one pending call, so ten stamps added in a row cost one layout.
  HavrViewUserInterface::cancelDeferredCall(&layOutOnIdle, this);
  HavrViewUserInterface::callDeferred(&layOutOnIdle, this);
}

void CHVStampsPalette::removeWidgets(Shelf::Kind kind, const std::function<bool(const CStamp&)>& goes) {
  for (const auto& shelf : shelves_)
    if (shelf->kind == kind)
      std::erase_if(shelf->widgets, [&](const auto& widget) { return goes(widget->GetStamp()); });
}

void CHVStampsPalette::highlightDefault() {
  if (shelves_.empty()) return;
  // With another tool active this is null and matches no widget, which puts out every highlight. A
  // favourite can be lit on two shelves, its category's and the favourites'.
  const CStamp* const stamp =
      HavrView::toolType(HavrView::activeTool()) == Stamp_K ? CStamps()->getStampDefault() : nullptr;
  for (const auto& shelf : shelves_)
    for (const auto& widget : shelf->widgets) widget->Highlight(&widget->GetStamp() == stamp);
}

// The palette has as many columns as fit whole.
void CHVStampsPalette::DetermineAndSetNumColumns() {
  constexpr int32_t kScrollBarAndFrame = 20;
  if (!GetHVWindow()) return;
  HVRect frame;
  HavrView::windowFrame(GetHVWindow(), &frame);
  const int32_t room = frame.right - frame.left - 2 * kGutter - kScrollBarAndFrame;
  for (const auto& shelf : shelves_) {
    int32_t widest = 1;
    for (const auto& widget : shelf->widgets) widest = std::max(widest, widget->GetWidth());
    // One gutter is added to the room because n columns have only n - 1 gutters between them. A
    // window 320 wide has room for 280; with the widest stamp at 130 that is 290 / 140, so 2
    // columns. A stamp wider than the room still gets one.
    shelf->view.SetNumColumns(uint32_t(std::max(1, (room + kGutter) / (widest + kGutter))));
  }
}

void CHVStampsPalette::layOutOnIdle(void* palette) {
  static_cast<CHVStampsPalette*>(palette)->DetermineAndSetNumColumns();
}

void CHVStampsPalette::ScrollToViewOnIdle(void* data) {
  const auto& palette = *static_cast<CHVStampsPalette*>(data);
  for (const auto& widget : palette.shown_->widgets)
    if (&widget->GetStamp() == CStamps()->getStampDefault())
      palette.flip_.ScrollTo(0, widget->GetParentRect().top - kGutter);
}

// --- Following the store -----------------------------------------------------------------------------------

void CHVStampsPalette::StampAdded(const CStamp& stamp) { CreateStampView(shelfOf(stamp.getCategory()), stamp); }

void CHVStampsPalette::StampMarkedFavorite(const CStamp& stamp) {
  if (!shelves_.empty()) CreateStampView(shelves_[0].get(), stamp);
  // The new widget may be that of the default stamp.
  highlightDefault();
}

void CHVStampsPalette::StampUnMarkedFavorite(const CStamp& stamp) {
  removeWidgets(Shelf::kFavorites, [&](const CStamp& shown) { return &shown == &stamp; });
}

// Widgets hold a reference to their stamp, so they must go while it still exists. The favourites
// are left to StampUnMarkedFavorite.
void CHVStampsPalette::StampWillBeDeleted(const CStamp& stamp) {
  removeWidgets(Shelf::kCategory, [&](const CStamp& shown) { return &shown == &stamp; });
}

void CHVStampsPalette::StampWillBeRenamed(const CStamp& stamp, const CHSText& newDisplayName) {
  // The stamp still has its old name at this point, so the text comes from the argument.
  for (const auto& shelf : shelves_)
    for (const auto& widget : shelf->widgets)
      if (&widget->GetStamp() == &stamp) widget->SetText(shortenedName(newDisplayName).get());
}

// The first half of a move: the stamp leaves its old shelf here, and StampWasRecategorized puts it
// on the shelf of its category afterwards. Its place among the favourites stays.
void CHVStampsPalette::StampWillBeRecategorized(const CStamp& stamp, const CHSText&) { StampWillBeDeleted(stamp); }

void CHVStampsPalette::StampAppearanceChanged(const CStamp& stamp) {
  CreateStampView(shelfOf(stamp.getCategory()), stamp);  // it may have had no picture
  for (const auto& shelf : shelves_)
    for (const auto& widget : shelf->widgets)
      if (&widget->GetStamp() == &stamp) widget->InvalidateRect(nullptr);
}

void CHVStampsPalette::CategoryAdded(const CHSText& category) {
  // A new category is shown at once. Before the window is made nothing is needed, as the pop-up is
  // later filled from the store.
  if (!shelves_.empty()) CreatePopulateAndShowCurrentCategoryView(appendUserCategory(category));
}

void CHVStampsPalette::CategoryWillBeRenamed(const CHSText& oldName, const CHSText& newName) {
  // Without a window only the remembered name has to follow, so that the palette later opens on
  // the same category.
  if (shelves_.empty() && currentCategory_ == oldName) currentCategory_ = newName;
  const Shelf* const old = shelfOf(oldName);
  if (!old) return;
  // Renaming to a category that is already listed joins the two; otherwise the new entry goes to
  // the end of the pop-up.
  Shelf& renamed = shelfOf(newName) ? *shelfOf(newName) : appendUserCategory(newName);
  // Must come before removeShelf, or shown_ would point at a shelf that is gone.
  if (shown_ == old) CreatePopulateAndShowCurrentCategoryView(renamed);
  // The stamps are still under the old name in the store, so they are fetched by it. If the
  // renamed shelf has no view yet, this does nothing and it is filled when first shown.
  for (const CStamp* stamp : CStamps()->getStampsToOffer(oldName)) CreateStampView(&renamed, *stamp);
  removeShelf(*old);
  highlightDefault();
}

void CHVStampsPalette::CategoryWillBeDeleted(const CHSText& category) {
  if (const Shelf* const shelf = shelfOf(category)) {
    if (shown_ == shelf) CreatePopulateAndShowCurrentCategoryView(defaultShelf());
    removeShelf(*shelf);
  }
  // Stands outside the condition because a category that is not in the pop-up can still have
  // stamps among the favourites.
  removeWidgets(Shelf::kFavorites, [&](const CStamp& shown) { return shown.getCategory() == category; });
}
