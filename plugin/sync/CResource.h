// The viewer's image of one resource that the Synchronizer keeps: a feed, a list of feeds, a folder, an icon, a script.
//
// Resources form a graph, which may have cycles. A node holds its contents while it is in use: while it, or a node
// that reaches it, has a reference. The resource manager owns the nodes, and one goes when its last parent lets it go.
// CResource.cc has the graph, CResourceContents.cc the contents and their read marks.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <vector>

#include "plugin/core/values/CAgg.h"
#include "synchronizer/shared/ResourceState.h"

class CResourceManager;
struct ReadMark;
struct ResourceInfo;

class CResource : public std::enable_shared_from_this<CResource> {
 public:
  using State = ResourceState;
  using enum ResourceState;

  enum Type : int32_t {
    kNone = 0,  // nothing was read yet, or it is no XML
    kCode = 1,
    kIcon = 2,
    kXML = 3,  // that no feed reader knows
    kRSS = 4,
    kAtom = 5,
    kOPML = 6,
    kDirectory = 7,
    kSupplied = 11,  // by the plug-in itself: the contents stay when nobody uses them
  };

  CResource(CResourceManager& manager, ResourceID id) : manager_(manager), id_(id) {}

  ResourceID getID() const { return id_; }
  const CEStr& getURL() const { return url_; }
  Type getType() const { return type_; }
  State getState() const { return state_; }      // the last that this viewer set
  int32_t getStatus() const { return status_; }  // see ResourceStatus
  int32_t getFlags() const { return flags_; }
  const CEStr& getErrorText() const { return errorText_; }  // why the file could last not be read

  // --- The graph. Links are met in the order of their ids. -----------------------------------------
  std::vector<ResourceID> getParents() const;
  std::vector<ResourceID> getDirectDependencies() const;
  // Depth first and once for every link: a node that is reached twice is met twice. The visitor changes no link.
  void enumerate(const std::function<void(CResource&)>& didEnumerate) const;
  std::vector<ResourceID> getDependencies() const;
  bool findDependency(const CResource& target) const;  // true for itself, too

  void addDependency(CResource& child);
  void removeDependency(CResource& child);
  void updateDependencies(const std::vector<ResourceID>& ids);

  // The references on this node and on all that reach it.
  int32_t getUseCount() const { return useCount_; }
  bool isLoaded() const { return useCount_ > 0; }
  void incrementUseCount(int32_t count);
  void decrementUseCount(int32_t count);  // takes back no more than this node was given

  // --- The contents: a channel record as the feed readers make it ----------------------------------
  const CAgg& getContents() const { return contents_; }
  const CAgg::Vector& getItems() const;
  std::size_t countLeftOut() const { return leftOut_; }  // items of a very long feed, which were not read
  uint64_t getVersion() const { return version_; }       // another one whenever they may have changed
  void updateContents();            // from the stored file; what cannot be read leaves them as they are
  void setContents(CAgg contents);  // an item that is unchanged stays read
  bool pushContents();              // into the stored file as RSS 2.0; false when nothing was written
  // The version of the stored file that this viewer has last read or written. When the file has changed since,
  // pushContents does not replace it: another viewer's comments may be in it, or those that came with a download.
  const std::string& getStoredVersion() const { return storedVersion_; }
  void setStoredVersion(std::string version) { storedVersion_ = std::move(version); }
  void updateAggregateContents(CAgg& merged) const;  // those of the loaded dependencies, one after the other
  std::vector<ResourceID> getEnclosures(int32_t index) const;

  // These change the marks in this viewer only: the manager's also tell the Synchronizer.
  void setIsRead(int32_t index, bool read);
  void setIsRead(bool read);
  bool isRead(int32_t index) const;
  int32_t countUnread() const;  // while it is not loaded: what the Synchronizer says

 private:
  friend class CResourceManager;
  using Links = std::map<ResourceID, CResource*>;
  using Held = std::vector<std::shared_ptr<CResource>>;

  void takeInfo(const ResourceInfo& info);
  void walk(Links CResource::*links, std::set<ResourceID>& visited, const std::function<void(CResource&)>& visit) const;
  void collectBottomUp(std::set<ResourceID>& visited, Held& nodes);
  void recountUses();
  void setUseCount(int32_t count);
  void unlink(CResource& child);
  void leaveGraph();

  void readStoredFile();
  void readFeed(const CAgg& root);
  void didUpdateDependent();
  void applyReadMarks(const std::vector<ReadMark>& marks);
  static ReadMark markOf(const CAgg& item);

  CResourceManager& manager_;
  const ResourceID id_;
  CEStr url_ = "";
  Links parents_;
  Links dependencies_;
  int32_t references_ = 0;
  int32_t useCount_ = 0;
  bool dropped_ = false;  // it has left the graph, and lives only until its running methods return

  CAgg contents_;
  std::size_t leftOut_ = 0;
  uint64_t version_ = 0;
  std::string storedVersion_;
  State state_ = kSuspend;
  Type type_ = kNone;
  int32_t status_ = 0;
  int32_t flags_ = 0;
  mutable std::optional<int32_t> unread_;  // none: the Synchronizer has to be asked
  CEStr errorText_ = "";
};
