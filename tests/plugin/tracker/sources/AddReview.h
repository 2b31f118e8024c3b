// Makes the record of a review whose document lies, closed, in the home folder. Nothing is fetched for it.
#pragma once

#include <cstdlib>

#include "host/core/files/Files.h"
#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/collab/records/ReviewURLs.h"
#include "plugin/core/miTime.h"
#include "plugin/sync/CResourceManager.h"
#include "tests/support/PagesOfText.h"

inline PDDoc openNewDocument(const std::string& name) {
  const std::string file = std::string(std::getenv("HOME")) + "/" + name;
  viewer::writeWholeFile(file, pagesOfText({{{"Plan"}}}).file(1));
  const CHSPathName path = CHSPathName::fromPlatformPath(file);
  return PDModel::openDocument(path.get(), path.getFileSystem(), nullptr, true);
}

// A shared one needs the address of its comments.
inline CWorkflowInfo& addReview(const std::string& name, CWorkflowInfo::WorkflowType type,
                                CWorkflowInfo::ReviewDirection direction, const std::string& comments = "") {
  const CWorkflowMgr::Batch batch;
  const PDDoc document = openNewDocument(name);
  CWorkflowInfo& info = *CWorkflowMgr::get().addInfoForDoc(document, false);
  info.setWorkflowType(type);
  info.setDirection(direction);
  info.setSentDate(miTimeGetTime());
  info.setInvitees("bo@example.invalid");
  if (direction == CWorkflowInfo::kReceived) info.setInitiator("ann@example.invalid");
  PDModel::closeDocument(document);
  if (comments.empty()) return info;
  info.setCommentSourceURL(comments);
  CResourceManager& resources = *CResourceManager::sm_instance;
  resources.startup();
  const ResourceID review = resources.addResource(resources.getRootResourceID(CollaborationURN()),
                                                  CollaborationURN(info.getDocID()), CResource::kSuspend, 0);
  resources.addResource(review, comments, CResource::kSuspend, 0);
  return info;
}
