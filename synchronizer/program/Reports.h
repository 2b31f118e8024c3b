// The program's messages to the viewers: updates for all of them, and questions for a log-in to one.
#pragma once

#include <map>

#include "synchronizer/program/ResourceStore.h"
#include "synchronizer/program/Viewers.h"
#include "synchronizer/program/transfer/Transfer.h"

std::string idList(const std::vector<ResourceID>& ids);  // "3,17,42"

class Reports {
 public:
  Reports(Viewers& viewers, ResourceStore& store) : viewers_(viewers), store_(store) {}

  void update(ResourceID id, int32_t status);
  // Tells the other viewers that one viewer has changed the links of a resource.
  void linksChanged(ResourceID id, pid_t by);

  // One person gets one prompt: the viewer that last asked for something is asked. When it leaves, the next is.
  void setActiveViewer(pid_t viewer) { activeViewer_ = viewer; }
  void askForLogin(ResourceID id, LoginWanted wanted);
  void askAgain();
  std::optional<LoginWanted> takeQuestion(ResourceID id);

 private:
  struct Question {
    LoginWanted wanted;
    std::weak_ptr<void> asked;
  };

  std::string updateText(ResourceID id, int32_t status);
  void ask(ResourceID id, Question& question);

  Viewers& viewers_;
  ResourceStore& store_;
  pid_t activeViewer_ = 0;
  std::map<ResourceID, Question> questions_;
};
