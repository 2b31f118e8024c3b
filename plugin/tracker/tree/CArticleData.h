// The row of one item of a feed. Selecting it marks the item read.
#pragma once

#include "plugin/tracker/tree/CTrackerData.h"
#include "plugin/tracker/tree/Enclosure.h"

// What stands behind "#" in the address of each item of a feed. Most have a guid; for the others it is made of link and
// title. Twins are numbered from the last one on: news come at the top, and change no other item's address.
std::vector<std::string> fragmentsOfItems(ResourceID feed);

class CArticleData : public CTrackerData {
 public:
  // The item's own driver goes before that of the feed.
  CArticleData(TrackerTree& tree, ResourceID feed, const CEStr& feedURL, int32_t index, const std::string& fragment,
               const CEStr& feedDriverURL);

  Type getType() const override { return kArticle; }
  const CEStr& getURL() const override { return url_; }  // the feed's, "#", and the fragment
  int32_t index() const { return index_; }
  const CEStr& subfeedURL() const { return subfeedURL_; }
  std::optional<Enclosure> enclosure() const;  // none for one without a name
  std::shared_ptr<CRSSFeedUI> getFeedUI() const override;

  CEStr getTitle() override { return getFeedUI()->getTitle(getFeedURL(), index_); }
  CEStr getToolTip() override { return getFeedUI()->getTip(getFeedURL(), index_); }
  HVIconBundle getIcon() const override;
  bool isEmphasised() override { return isHighlighted_ || !isRead(); }
  bool isRead() const override;

  bool canSelect() override { return getFeedUI()->canSelect(getRootID(), getFeedURL(), index_); }
  void didSelect(bool isSelected) override;
  void execute() override;
  bool canRemove() override { return getFeedUI()->canDelete(getRootID(), getFeedURL(), index_); }
  bool onRemove() override { return getFeedUI()->didDelete(getRootID(), getFeedURL(), index_); }
  HVMenu getContextMenu() override;
  void convertToPDF() override { getFeedUI()->convertToPDF(getFeedURL(), index_); }

 private:
  // Keeps a resource loaded for as long as it lives.
  class Reference {
   public:
    explicit Reference(const CEStr& url);  // none on what is empty, local or unknown
    ~Reference();
    Reference(const Reference&) = delete;

   private:
    ResourceID id_ = kNoResource;
  };

  // Where it stands now: the feed may have been updated since the rows were made. None when it is gone.
  std::optional<int32_t> presentIndex() const;
  bool isReadAt(int32_t index) const;

  void addDependencies() override;
  void removeDependencies() override;
  int32_t countUnreadAnew() override;

  const int32_t index_;
  const CEStr url_, subfeedURL_, iconURL_, feedDriverURL_;
  const bool isHighlighted_;
  const Reference subfeed_, icon_, driver_;
};
