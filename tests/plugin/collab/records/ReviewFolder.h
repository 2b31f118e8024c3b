// A folder of documents outside that of temporary files. With it go all windows and all records of reviews.
#pragma once

#include <filesystem>

#include "host/core/IdleCalls.h"
#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/core/CPDDoc.h"
#include "tests/support/QueuedAnswers.h"
#include "tests/support/ShownComments.h"

inline CWorkflowMgr& records() { return CWorkflowMgr::get(); }
inline PDDoc modelOf(HVDoc view) { return HavrView::modelDocumentOf(view); }

class ReviewFolder {
 public:
  ReviewFolder() { std::filesystem::create_directories(folder_); }
  ~ReviewFolder() {
    for (HVDoc view : viewer::shownDocuments()) viewer::closeShown(view);
    records().visitDocs([](CWorkflowInfo* review) { return records().removeInfo(review), true; });
    viewer::takeAlertLog();
    std::filesystem::remove_all(folder_);
  }

  std::string path(const std::string& name) const { return folder_ + "/" + name; }
  CHSPathName pathName(const std::string& name) const { return CHSPathName::fromPlatformPath(path(name)); }
  std::string write(const std::string& name, const std::string& bytes) const {
    viewer::writeWholeFile(path(name), bytes);
    return path(name);
  }

  // One page. The identifiers are PDF strings.
  static std::string pdf(const std::string& identifiers = "(P) (1)", const ShownComments::Page& comments = {}) {
    return ShownComments::textOf({comments}).file(1, "/ID [" + identifiers + "]");
  }
  HVDoc open(const std::string& name, const std::string& bytes = pdf()) const {
    return viewer::openShown(write(name, bytes));
  }

  static CWorkflowInfo* begin(HVDoc view, CWorkflowInfo::WorkflowType type = CWorkflowInfo::kEmailReview,
                              CWorkflowInfo::ReviewDirection direction = CWorkflowInfo::kInitiated) {
    CWorkflowInfo* const review = records().addInfoForDoc(modelOf(view), false);
    review->setWorkflowType(type);
    review->setDirection(direction);
    return review;
  }

 private:
  const std::string folder_ = std::string(getenv("HOME")) + "/reviews";
};
