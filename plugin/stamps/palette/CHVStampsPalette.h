// The floating window that shows the stamps of one category, or the favourites, to click on or drag onto a page.
//
// It follows the store, and remembers for the next start whether it was open and what it showed. All documents share
// one; only a document inside another program's window has its own.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "plugin/stamps/palette/CHVDragHandleView.h"
#include "plugin/stamps/palette/CHVStampWidgetView.h"
#include "plugin/stamps/store/CStampsObserver.h"
#include "plugin/ui/framework/views/CHVDialogView.h"
#include "plugin/ui/framework/views/ContainerViews.h"
#include "plugin/ui/framework/views/ControlViews.h"

class CHVStampsPalette : public CHVDialogView, private CStampsObserver {
 public:
  // --- All palettes: StampsPalettes.cc ---
  static void init();
  static void term();
  static CHVStampsPalette* GetStampsPalette(HVDoc document);  // null after the quit
  static void ShowPaletteMenuItemExec(void*);

  // --- One of them ---
  explicit CHVStampsPalette(HVDoc document);  // null: the shared one
  ~CHVStampsPalette() override;

  void Modeless() override;
  void ToggleStampsPalette() { isVisible_ ? EndModeless() : Modeless(); }
  bool isVisible() const { return isVisible_; }
  const CHSText& getCurrentCategory() const { return currentCategory_; }
  void showCategory(const CHSText& category);  // nothing when it has no such entry
  void highlightDefault();                     // while the Stamp tool is active
  void DetermineAndSetNumColumns();

 private:
  // One entry of the pop-up. Its view is made when it is first shown.
  struct Shelf {
    enum Kind { kFavorites, kCategory, kSeparator };
    Kind kind;
    CHSText name;
    CHVTableContainerView view;
    std::vector<std::unique_ptr<CHVStampWidgetView>> widgets;

    Shelf(Kind kind, CHSText name) : kind(kind), name(std::move(name)) {}
    ~Shelf() {
      widgets.clear();
      view.DestroyView();
    }
  };

  void InitializeView() override;
  void ShutdownView() override { isVisible_ = false; }
  void NotifyOfEvent(int32_t kind, HVView view) override;

  void createWindow();
  void createViews();
  void PopulateAllCategoryPopup();
  Shelf& appendShelf(Shelf::Kind kind, const CHSText& name);
  Shelf& appendUserCategory(const CHSText& name);
  void removeShelf(const Shelf& shelf);
  Shelf* shelfOf(const CHSText& category) const;
  Shelf& defaultShelf() const;
  int16_t indexOf(const Shelf& shelf) const;
  void CreatePopulateAndShowCurrentCategoryView(Shelf& shelf);
  void CreateStampView(Shelf* shelf, const CStamp& stamp);
  void removeWidgets(Shelf::Kind kind, const std::function<bool(const CStamp&)>& goes);
  static void layOutOnIdle(void* palette);
  static void ScrollToViewOnIdle(void* palette);

  void StampAdded(const CStamp& stamp) override;
  void StampMarkedFavorite(const CStamp& stamp) override;
  void StampUnMarkedFavorite(const CStamp& stamp) override;
  void StampWillBeDeleted(const CStamp& stamp) override;
  void StampWillBeRenamed(const CStamp& stamp, const CHSText& newDisplayName) override;
  void StampWillBeRecategorized(const CStamp& stamp, const CHSText& newCategory) override;
  void StampWasRecategorized(const CStamp& stamp) override { StampAdded(stamp); }
  void StampAppearanceChanged(const CStamp& stamp) override;
  void StampCompressed(const CStamp& stamp) override { StampAppearanceChanged(stamp); }
  void StampDefaultChanged(const CStamp&) override { highlightDefault(); }
  void CategoryAdded(const CHSText& category) override;
  void CategoryWillBeRenamed(const CHSText& oldName, const CHSText& newName) override;
  void CategoryWillBeDeleted(const CHSText& category) override;

  const HVDoc document_;
  bool isVisible_ = false;
  CHSText currentCategory_;
  CHVPopupButtonView popup_;
  CHVScrollView scroller_;
  CHVFlipContainerView flip_;
  std::vector<std::unique_ptr<Shelf>> shelves_;  // as in the pop-up; none before the window is made
  Shelf* shown_ = nullptr;
  std::optional<CHVDragHandleView> grip_;
};
