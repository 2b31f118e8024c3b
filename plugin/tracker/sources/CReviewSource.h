// The feeds of reviews: one item for each record of the workflow manager that passes the source's filter.
#pragma once

#include "plugin/collab/records/CWorkflowInfo.h"
#include "plugin/tracker/sources/CTrackerSource.h"

// The reviews that the user has sent, or those that they have joined. One with unread comments is highlighted.
class CReviewSource : public CTrackerSource {
 public:
  CReviewSource(const Names& names, CWorkflowInfo::ReviewDirection direction)
      : CTrackerSource(names), direction_(direction) {}

  static CAgg::Vector supplements();  // what drivers of reviews may use on their pages

 protected:
  CAgg getSourceContent() override;
  virtual bool shouldFilter(const CWorkflowInfo& info) const;
  virtual bool listsOnlyNews() const { return false; }

 private:
  CAgg itemOf(CWorkflowInfo& info) const;

  const CWorkflowInfo::ReviewDirection direction_;
};

// The shared reviews that have unread comments, of either direction. Hidden while there are none.
class CUpdatedReviewSource : public CReviewSource {
 public:
  explicit CUpdatedReviewSource(const Names& names) : CReviewSource(names, CWorkflowInfo::kInitiated) {}

 private:
  bool shouldFilter(const CWorkflowInfo& info) const override;
  bool listsOnlyNews() const override { return true; }
};
