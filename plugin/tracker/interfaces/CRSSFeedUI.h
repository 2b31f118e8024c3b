// How a feed, its items and the groups of its items look and behave in the Review Tracker: the interface that the tree
// asks, and the built-in answers. One object serves every feed that names its key; CRSSFeedUIManager hands them out.
//
// `url` is the address of a feed, `item` an index into its "Items" (-1: none), `root` the resource that the tree shows.
// A menu that is answered belongs to the caller; its items do nothing once the interface is gone.
#pragma once

#include <memory>
#include <vector>

#include "host/api/HavrView.h"
#include "host/api/QSHFT.h"
#include "host/api/views/HVView.h"
#include "plugin/core/values/CAgg.h"
#include "plugin/tracker/pages/Supplements.h"
#include "synchronizer/shared/ResourceState.h"

class FeedPageView;
class MenuCommands;

class CRSSFeedUI : public std::enable_shared_from_this<CRSSFeedUI> {
 public:
  explicit CRSSFeedUI(CEStr key);
  virtual ~CRSSFeedUI();

  CEStr getDriverURL() const { return key_; }

  // --- Context menus: startContextMenu says what the next one is about. Null: no menu. ---------------
  void startContextMenu(const CEStr& url, int32_t item);
  void startContextMenu(const CEStr& url, const CEStr& group);
  ResourceID getContextResourceID() const;
  CEStr getContextURL() const { return context_.url; }
  int32_t getContextItem() const { return context_.item; }
  virtual HVMenu getFeedMenu();
  virtual HVMenu getGroupMenu() { return {}; }
  virtual HVMenu getItemMenu();

  // --- Starting reviews. Those with `out` answer false, and leave it alone, when they have nothing. ---
  virtual HVMenu getInitiateMenu() { return {}; }
  virtual CEStr getInitiateName() { return ""; }
  virtual CEStr getInitiateDefaultName() { return ""; }
  virtual CEStr getInitiateDescription() { return ""; }
  virtual bool canInitiateWorkflow(const char* name) { return false; }
  virtual bool getWorkflowInitiatorConfig(QSValue out) { return false; }
  virtual bool getWorkflowInitiatorSource(const char* name, const CAgg& data, QSValue out) { return false; }
  virtual bool getWorkspaceCreator(const char* name, const CAgg& data, QSValue out) { return false; }

  // --- Selecting, removing, opening: each for a feed, an item and a group ------------------------------
  virtual bool canSelect(ResourceID root, const CEStr& url) { return true; }
  virtual bool canSelect(ResourceID root, const CEStr& url, int32_t item) { return true; }
  virtual bool canSelect(ResourceID root, const CEStr& url, const CEStr& group) { return false; }
  virtual void willSelect(ResourceID root, const CEStr& url, bool isSelected) {}
  virtual void didSelect(ResourceID root, const CEStr& url, bool isSelected);
  virtual void didSelect(ResourceID root, const CEStr& url, int32_t item, bool isSelected);
  virtual void didSelect(ResourceID root, const CEStr& url, const CEStr& group, bool isSelected);

  virtual bool canDelete(ResourceID root, const CEStr& url);  // built-in: it is subscribed to, not named by a list
  virtual bool canDelete(ResourceID root, const CEStr& url, int32_t item) { return false; }
  virtual bool canDelete(ResourceID root, const CEStr& url, const CEStr& group) { return false; }
  virtual bool didDelete(ResourceID root, const CEStr& url);
  virtual bool didDelete(ResourceID root, const CEStr& url, int32_t item) { return false; }
  virtual bool didDelete(ResourceID root, const CEStr& url, const CEStr& group) { return false; }
  static bool onRemove(const CEStr& title);  // asks whether that subscription is really to go

  virtual bool canDoubleClick(const CEStr& url) { return canDoubleClick(url, -1); }
  virtual bool canDoubleClick(const CEStr& url, int32_t item);
  virtual void didDoubleClick(const CEStr& url);
  virtual void didDoubleClick(const CEStr& url, int32_t item);
  virtual void didDoubleClick(const CEStr& url, const CEStr& group) {}

  // --- Texts ---------------------------------------------------------------------------------------
  virtual CEStr getTitle(const CEStr& url);
  virtual CEStr getTitle(const CEStr& url, int32_t item);
  virtual CEStr getTitle(const CEStr& url, const CEStr& group);
  virtual CEStr getTip(const CEStr& url);
  virtual CEStr getTip(const CEStr& url, int32_t item) { return getTitle(url, item); }
  virtual CEStr getTip(const CEStr& url, const CEStr& group) { return group; }

  // --- Which items show, where, and in which order. A script may run inside these and change what the resource
  // manager holds, so they look the records up by themselves. -----------------------------------------
  virtual bool shouldGroupBy(const CEStr& url);
  virtual std::vector<CEStr> groupBy(const CEStr& url, int32_t item);  // the outermost group first
  virtual std::vector<int32_t> sortBy(const CEStr& url);               // every index once
  virtual bool shouldFilter(const CEStr& url, int32_t item) { return false; }
  virtual bool shouldFilter(const CEStr& url);  // built-in: it has no items
  virtual bool shouldMarkUnread(const CEStr& url);

  // The paths of groups have the innermost first.
  virtual bool canModifyGroups(const CEStr& url) { return false; }
  virtual bool canModifyItemGroup(const CEStr& url, int32_t item, const CAgg::Vector& from, const CAgg::Vector& to) {
    return false;
  }
  virtual void modifyItemGroup(const CEStr& url, int32_t item, const CAgg::Vector& from, const CAgg::Vector& to) {}

  // --- Views. All interfaces share one toolbar and one parent, a table container: who shows its context view hides
  // that of the one before. -----------------------------------------------------------------------------
  virtual bool showToolbarView(HVToolbar toolbar) { return false; }
  virtual bool showContextView(HVView parent);
  virtual void hideContextView();
  void clearContextView();  // an empty page
  virtual void willLoseContextFocus() {}
  virtual void didReleaseViews();  // before the window goes

  // Files that pages may refer to are copied into the folder: that of TrackerFolder, as the system names it.
  void setSupplementFolder(const std::string& folder);
  void setSupplements(const Supplements::Names& names);

  // --- PDF -------------------------------------------------------------------------------------------
  virtual bool canConvertToPDF();
  virtual CEStr getPDFRendition(const CEStr& url, int32_t item);  // HTML; empty when there is nothing to show
  void convertToPDF(const CEStr& url, int32_t item);              // and shows it in a window

  virtual void didLoad() {}
  virtual void willUnload() {}

  // A feed, one of its items, or one of its groups.
  struct Place {
    CEStr url = "";
    int32_t item = -1;
    CEStr group = "";
  };
  const Place& selection() const { return selection_; }  // no url: nothing is selected

 protected:
  virtual void setContextView();  // shows it, and takes the context area over
  void noteSelection(ResourceID root, const Place& place, bool isSelected);
  void showPageOf(const Place& place);
  const Place& context() const { return context_; }
  MenuCommands& menuCommands() { return *menuCommands_; }
  const Supplements& supplements() const { return supplements_; }

 private:
  void select(ResourceID root, const Place& place, bool isSelected);
  void openLink(const CEStr& url, int32_t item);

  const CEStr key_;
  Place context_, selection_;
  ResourceID lastRoot_ = kNoResource;
  Supplements supplements_;
  const std::unique_ptr<FeedPageView> page_;
  const std::unique_ptr<MenuCommands> menuCommands_;
};
