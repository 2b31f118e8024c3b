// The plug-in's one client of the Synchronizer, the program that fetches and uploads feeds in the background.
//
//   CResourceManager& resources = *CResourceManager::sm_instance;
//   resources.startup();
//   const ResourceID feed = resources.addResource(resources.getRootResourceID(urn), url, CResource::kRequest, 0);
//   resources.addReference(feed);   // from now on observers hear of it, and getContents(feed) has its items
//
// No operation fails: without the program, ids are kNoResource and all else is empty. All of it runs on the
// user-interface thread, and an id that is met for the first time costs one question to the program.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "plugin/core/ObserverList.h"
#include "plugin/sync/CResource.h"

class CCommands;
class FeedCode;
class ResourceIcons;
class ResourceLogins;
class SynchronizerLink;
struct CResourceEvent;

void CResourceManagerInit();
void CResourceManagerTerm();

class CResourceManager {
 public:
  static constexpr int32_t IS_DIRECTORY = ResourceFlags::kDirectory, IS_ROOT = ResourceFlags::kRoot,
                           IS_JAVASCRIPT = ResourceFlags::kScript, IS_ICON = ResourceFlags::kIcon;

  // May call the manager, and may leave while it is told.
  class Observer {
   public:
    virtual void didAddResource(ResourceID id) {}
    virtual void didMarkRead(const CEStr& url, int32_t item, bool read) {}
    virtual void willRemoveDependency(ResourceID parent, ResourceID child) {}
    virtual void didAddNewItem(const CEStr& url, int32_t item) {}
    // A resource in use has a new status or new contents.
    virtual void didUpdateResource(ResourceID id, int32_t status, CResource::State state) {}
    // Any resource, also one that is not in use, has another status, other contents, or the user's new marks.
    virtual void didChangeNews(ResourceID id) {}
    virtual ~Observer() = default;
  };

  static CResourceManager* sm_instance;  // null before the plug-in's start and after its end

  CResourceManager();
  ~CResourceManager();

  // --- The program ---------------------------------------------------------------------------------
  void startup();  // connects, and launches it when nobody listens; that takes ten seconds at most
  bool hasStartedUp() const;
  bool isSynchronizerNeeded() const;
  // Why it cannot write into its folder, without which it does not run: "No space left on device". Empty when it can.
  static std::string errorOfFolder();
  CCommands& commands();
  void processUpdatesOnIdle();
  void forgetLogins();  // those that were typed or cancelled: the person is asked again
  void forgetCancelledLogins();

  ObserverList<Observer>& observers() { return observers_; }

  // --- Finding resources ---------------------------------------------------------------------------
  ResourceID getRootResourceID(const std::string& urn);  // made when it is missing
  bool isResourceKnown(ResourceID id) const { return byID_.contains(id); }
  // With `linkedOnly`, a node that this viewer knows under no parent does not count.
  ResourceID isResourceKnown(const CEStr& url, bool linkedOnly);
  CEStr getResourceURL(ResourceID id);
  CAgg getResourceInfo(ResourceID id);  // "url", "flags", "status" and "unread", as the program has them now

  // The pointer is good until links change or observers are told.
  CResource* findInDependencyCache(ResourceID id, bool create);
  CResource* findInDependencyCache(const CEStr& url) const;

  // --- Reading one ---------------------------------------------------------------------------------
  CResource::State getState(ResourceID id);
  CResource::Type getResourceType(ResourceID id);
  const CAgg& getContents(ResourceID id);                // void unless it is in use
  const CAgg& getContents(ResourceID id, int32_t item);  // the whole when there is no such item
  const CAgg& getContents(const CEStr& url) { return getContents(isResourceKnown(url, true)); }
  const CAgg& getContents(const CEStr& url, int32_t item) { return getContents(isResourceKnown(url, true), item); }
  int32_t countArticles(ResourceID id);
  int32_t countUnread(ResourceID id);
  bool hasUnread(ResourceID id, bool deep);    // deep: or one of its dependencies has
  int32_t getStatusCode(ResourceID id) const;  // 404 for one that this viewer has not met
  bool isRead(ResourceID id, int32_t item);
  std::vector<ResourceID> getResourceEnclosures(ResourceID id, int32_t item);

  // --- Links ---------------------------------------------------------------------------------------
  std::vector<ResourceID> getResourceReferences(ResourceID id);  // its parents
  std::vector<ResourceID> getDependencies(ResourceID id);        // at any depth, once for every link
  std::vector<ResourceID> getDirectDependencies(ResourceID id);
  bool hasDependency(ResourceID parent, ResourceID child, bool directOnly);

  // A URL that is known already is only linked.
  ResourceID addResource(ResourceID parent, const CEStr& url, CResource::State state, int32_t flags);
  void addDependency(ResourceID parent, ResourceID child);
  void removeDependency(ResourceID parent, ResourceID child);  // the program deletes what no root reaches

  // --- Using and changing one ----------------------------------------------------------------------
  void addReference(ResourceID id);  // loads it, and all below it
  void removeReference(ResourceID id);
  // Observers get an update for each resource once it was tried. `isWished`: the person waits for it, and not a clock.
  void requestResource(ResourceID id, bool withDependencies, bool isWished = true);
  void setState(ResourceID id, CResource::State state);
  void suspendResource(ResourceID id) { setState(id, CResource::kSuspend); }

  void setContents(ResourceID id, CAgg contents, CResource::Type type);  // in this viewer only
  // Also stores them for their upload. False when they were not written, as for a resource that is not in use.
  bool setResource(ResourceID id, CAgg contents);

  // An aggregated resource shows the items of its dependencies, from its next load on.
  bool getIsResourceAggregated(ResourceID id) const { return aggregated_.contains(id); }
  void setIsResourceAggregated(ResourceID id, bool aggregated);
  CAgg getAggregateResource(ResourceID id);

  void setIsRead(ResourceID id, int32_t item, bool read);
  void setIsRead(ResourceID id, bool read);  // every item; nothing for a resource that is not in use
  void setIsRead(const std::vector<ResourceID>& ids, bool read);

  void setReviewInterval(int32_t minutes);  // between two looks at the reviews when none of them is open
  void setAlertWindow(int32_t seconds);
  int32_t getAlertWindow();

  // --- What a feed brings along --------------------------------------------------------------------
  HVIconBundle getIcon(ResourceID id);
  HVIconBundle getIcon(const CEStr& url);  // "local://name" is an icon of the plug-in's own
  FeedCode& feedCode() { return *feedCode_; }

  // The URL that an element of the Inbox namespace names in an item of a loaded feed, or in its channel for item -1.
  // Empty when there is none, or when a feed from the network names another site.
  CEStr getExtensionValue(const char* element, ResourceID id, int32_t item);
  CEStr getIconResource(ResourceID id, int32_t item) { return getExtensionValue("icon", id, item); }
  CEStr getArticleResource(ResourceID id, int32_t item) { return getExtensionValue("subfeed", id, item); }
  CEStr getDriverResource(ResourceID id, int32_t item) { return getExtensionValue("feedUI", id, item); }
  std::set<CEStr, CEStrLessNumbersFirst> getResourceSupplements(ResourceID id);  // as they are written

 private:
  friend class CResource;
  using Node = std::shared_ptr<CResource>;

  static void LateInit(void* manager);
  static void DelayInit(void* manager);
  static void ProcessUpdatesOnIdle(void* manager);
  void didConnect();
  void copyGraph(const std::map<ResourceID, ResourceInfo>& all);
  void addRequiredResources();
  void noteReviews();
  void writeLoadOnStart();

  Node node(ResourceID id);  // made when it is missing; null for kNoResource
  Node enter(ResourceID id, const ResourceInfo& info);
  void removeFromDependencyCache(const CResource& resource);
  template <class Query, class... Arguments>
  auto ask(ResourceID id, Query query, Arguments... arguments);
  bool linkNodes(ResourceID parent, ResourceID child);

  void forgetWish(ResourceID id);
  void handleUpdate(const CResourceEvent& event);
  void handleNewResource(const CResourceEvent& event);
  void handleAuthentication(const CResourceEvent& event);
  void followLinks(CResource& resource, const CResourceEvent& event);
  void noteUpload(ResourceID id, bool waits);
  void tellUpdate(const CResource& resource);
  void tellNews(CResource& resource);

  std::unique_ptr<SynchronizerLink> link_;
  std::unique_ptr<ResourceLogins> logins_;
  std::unique_ptr<ResourceIcons> icons_;
  std::unique_ptr<FeedCode> feedCode_;
  ObserverList<Observer> observers_;

  std::map<ResourceID, Node> byID_;
  std::map<std::string, CResource*> byURL_;
  std::set<ResourceID> aggregated_;

  std::map<ResourceID, bool> awaited_;     // asked for, and not yet reported: by name, or as a dependency
  std::set<ResourceID> wished_;            // of these, what the person waits for
  std::vector<CResourceEvent> postponed_;  // questions for a log-in, while somebody types
  std::set<ResourceID> unconfirmed_;       // uploads that have not reached the server, as far as we know
  std::set<ResourceID> unsure_;            // may have changed while the program was away
  bool hasCodeOrIcons_ = false;
  bool expectsAlerts_ = false;
  bool knowsAllResources_ = false;
  bool processing_ = false;
};
