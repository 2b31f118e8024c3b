/*
 * Turns the store's present state into command texts and hands them to the viewers. An open
 * question stays in `questions_` until `takeQuestion` removes it; the weak pointer in it tells
 * whether the viewer that was asked is still there, so `askAgain` repeats only those questions
 * whose viewer has left.
 */
#include "synchronizer/program/Reports.h"

#include "synchronizer/shared/channel/CSynchronizerCmdUri.h"

std::string idList(const std::vector<ResourceID>& ids) {
  std::string list;
  for (const ResourceID id : ids) list += (list.empty() ? "" : ",") + std::to_string(id);
  return list;
}

std::string Reports::updateText(ResourceID id, int32_t status) {
  const std::optional<Resource> resource = store_.find(id);
  // A resource that is gone is reported as suspended.
  return CSynchronizerCmdUri("ResourceUpdate",
                             {{"id", std::to_string(id)},
                              {"status", std::to_string(status)},
                              {"state", std::string(wordOfState(resource ? resource->state : kSuspend))},
                              {"dependencies", idList(store_.dependencies(id))}})
      .getUri();
}

void Reports::update(ResourceID id, int32_t status) { viewers_.notifyAll(updateText(id, status)); }

void Reports::linksChanged(ResourceID id, pid_t by) {
  const std::optional<Resource> resource = store_.find(id);
  if (!resource) return;
  const bool isGood = resource->isLocal() || ResourceStatus::isGood(resource->status);
  // A good resource is reported as not modified, since only its links have changed; a failure
  // keeps its own status.
  viewers_.notifyAll(updateText(id, isGood ? ResourceStatus::kNotModified : resource->status), by);
}

void Reports::askForLogin(ResourceID id, LoginWanted wanted) { ask(id, questions_[id] = {std::move(wanted), {}}); }

void Reports::askAgain() {
  for (auto& [id, question] : questions_)
    if (question.asked.expired()) ask(id, question);
}

void Reports::ask(ResourceID id, Question& question) {
  CSynchronizerCmdUri text("AuthenticationRequired", {{"id", std::to_string(id)}, {"realm", question.wanted.realm}});
  if (!question.wanted.authinfo.empty()) text.setParameterValue("authinfo", question.wanted.authinfo);
  question.asked = viewers_.notifyOne(text.getUri(), activeViewer_);
}

std::optional<LoginWanted> Reports::takeQuestion(ResourceID id) {
  // Taking removes the question, so a second answer finds none.
  const auto question = questions_.extract(id);
  return question ? std::optional(question.mapped().wanted) : std::nullopt;
}
