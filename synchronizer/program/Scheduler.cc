#include "synchronizer/program/Scheduler.h"

#include "synchronizer/program/transfer/FileTransfer.h"
#include "synchronizer/program/transfer/HttpTransfer.h"
#include "synchronizer/shared/db/ResourceLock.h"

using namespace std::chrono_literals;
using namespace ResourceFlags;
using SQLiteUtils::SQLiteException;

namespace {

constexpr int kMostForServer = 6;
constexpr int kMostInAll = 200;  // a process has 1,024 descriptors

// Each folder of the file system counts as a server: it may be a mount of its own.
std::string serverOf(const Resource& resource) {
  const ResourceUrl url(resource.url);
  return url.isFile() ? url.resolve(".").key() : url.site();
}

auto now() { return std::chrono::system_clock::now(); }

}  // namespace

Scheduler::Scheduler(EventLoop& loop, ResourceStore& store, Ledger& ledger, Reports& reports)
    : loop_(loop),
      store_(store),
      ledger_(ledger),
      reports_(reports),
      alerts_(loop, store),
      starter_(loop, [this] { startQueued(); }),
      enterer_(loop, [this] { enterOutcomes(); }),
      alarm_(loop, [this] { startDue(); }) {
  for (const std::string& url : store_.takeAddressesWithLogin()) logins_.takeFrom(ResourceUrl(url));
  for (const ResourceID id : store_.allIDs())
    if (const std::optional<Resource> resource = store_.find(id)) plan(*resource);
}

// --- What the viewers ask for ----------------------------------------------------------------------

void Scheduler::request(ResourceID id) {
  const std::optional<Resource> resource = store_.find(id);
  if (!resource) return reports_.update(id, ResourceStatus::kNotFound);
  if (resource->isLocal() && !resource->waitsForUpload()) return reports_.update(id, ResourceStatus::kNotModified);
  const auto job = jobs_.find(id);
  if (job == jobs_.end()) return enqueue(*resource, true);
  if (job->second.started && !job->second.started->waitsForUpload()) job->second.again = true;
}

void Scheduler::retryUploads() {
  for (const ResourceID id : store_.waitingUploads())
    if (failures_.contains(id) || !dueTimes_.contains(id)) request(id);
}

void Scheduler::planDownloads() {
  for (const ResourceID id : store_.allIDs())
    if (const std::optional<Resource> resource = store_.find(id);
        resource && !resource->waitsForUpload() && !jobs_.contains(id))
      plan(*resource);
}

void Scheduler::stateChanged(ResourceID id) {
  failures_.erase(id);
  if (const std::optional<Resource> resource = store_.find(id); resource && !jobs_.contains(id)) plan(*resource);
}

void Scheduler::follow(const Ledger::Changes& changes) {
  for (const ResourceID id : changes.deleted) {
    endJob(id);
    planAt(id, std::nullopt);
    failures_.erase(id);
    reports_.takeQuestion(id);
  }
  for (const ResourceID id : changes.wanted) request(id);
}

void Scheduler::logIn(ResourceID id, const std::string& authinfo) {
  const std::optional<Resource> resource = store_.find(id);
  const std::optional<LoginWanted> wanted = reports_.takeQuestion(id);
  if (!resource) return;
  if (wanted && !logins_.give(resource->url, wanted->realm, authinfo, wanted->since))
    return reports_.update(id, ResourceStatus::kUnauthorized);
  if (!jobs_.contains(id)) request(id);
  retryUploads();  // they may have waited for the same answer
}

// Viewers that wait for a file take "all has come" for "it is there", so the last byte counts only when it is.
Transfer::Progress Scheduler::progress(ResourceID id) const {
  const auto job = jobs_.find(id);
  if (job == jobs_.end() || !job->second.transfer) return {};
  const auto [soFar, size] = job->second.transfer->progress();
  if (size > 0 && soFar <= size) return {std::min(soFar, size - 1), size};
  return {soFar, soFar > 0 ? soFar + 1 : 0};
}

// --- Jobs ------------------------------------------------------------------------------------------

// A feed that arrives before its attachments names files that the others cannot get.
void Scheduler::enqueue(const Resource& resource, bool attachmentsFirst) {
  std::set<ResourceID> attachments;
  if (attachmentsFirst && resource.waitsForUpload()) {
    for (const ResourceID id : store_.dependencies(resource.id)) {
      const std::optional<Resource> attachment = store_.find(id);
      if (id == resource.id || !attachment || !attachment->waitsForUpload() || held_.contains(id)) continue;
      if (!jobs_.contains(id)) enqueue(*attachment, false);
      attachments.insert(id);
    }
  }
  planAt(resource.id, std::nullopt);
  Job& job = jobs_[resource.id];
  job.server = serverOf(resource);
  job.attachments = std::move(attachments);
  if (job.attachments.empty()) {
    queues_[job.server].push_back(resource.id);
  } else {
    held_.insert(resource.id);
  }
  starter_.start(0s);
}

void Scheduler::startQueued() {
  for (auto& [server, queue] : queues_) {
    while (!queue.empty() && running_[server] < kMostForServer && runningInAll_ < kMostInAll) {
      const auto job = jobs_.find(queue.front());
      queue.pop_front();
      if (job == jobs_.end() || job->second.started || held_.contains(job->first)) continue;
      const ResourceID id = job->first;
      try {
        start(id, job->second);
      } catch (const std::exception& failure) {
        logFailure(failure);
        endJob(id);
        planAt(id, now() + 5min);
        reports_.update(id, ResourceStatus::kFailed);
      }
    }
  }
  std::erase_if(queues_, [](const auto& entry) { return entry.second.empty(); });
}

void Scheduler::start(ResourceID id, Job& job) {
  const Resource resource = store_.find(id).value();
  Order order = orderFor(resource);
  job.started = resource;
  job.began = EventLoop::Clock::now();
  running_[job.server]++;
  runningInAll_++;

  const Transfer::Done done = [this, id](Outcome outcome) {
    jobs_.at(id).outcome = std::move(outcome);
    finished_.push_back(id);
    if (!enterer_.isRunning()) enterer_.start(0s);
  };
  if (resource.isLocal()) {
    done({ResourceStatus::kNotModified});
  } else if (order.verb == Order::kPut && !*order.contents) {
    done({ResourceStatus::kNotFound});
  } else if (order.url.isHttp()) {
    job.transfer = std::make_unique<HttpTransfer>(loop_, logins_, resource.url, std::move(order), done);
  } else {
    job.transfer = std::make_unique<FileTransfer>(loop_, std::move(order), done);
  }
}

// The file of an upload is opened after its write count was read: it may be newer than that, but never older.
Order Scheduler::orderFor(const Resource& resource) {
  const ResourceUrl url(resource.url);
  const std::string file = ResourceLock::contentPath(resource.id);
  const auto contents = std::make_shared<FileDescriptor>(file, O_RDONLY);
  const bool mayBeFeed = !resource.has(kEnclosure | kIcon | kScript);
  if (resource.state == kDelete) return {Order::kRemove, url};
  if (resource.waitsForUpload()) {
    // A shared folder that is missing is not mounted: what went into a new one would reach nobody.
    return {.verb = Order::kPut,
            .url = url,
            .mayBeFeed = mayBeFeed,
            .contents = contents,
            .base = std::make_shared<FileDescriptor>(ResourceLock::basePath(resource.id), O_RDONLY),
            .mayMakeFolder = !store_.idOf(url.folder().text())};
  }
  if (resource.has(kDirectory)) return {Order::kList, url.asFolder()};
  return {.verb = Order::kGet,
          .url = url,
          .validators = *contents ? resource.validators : Validators{},
          .largestBody = resource.has(kEnclosure) ? kLargestEnclosure : kLargestFeed,
          .mayBeFeed = mayBeFeed,
          .isOfReview = mayBeFeed && store_.isOfReview(resource.id),
          .contents = contents};
}

// Enters one outcome at a time. Then commands have as long as that took: the windows of a viewer wait for their
// answers.
void Scheduler::enterOutcomes() {
  if (finished_.empty()) return;
  const auto began = EventLoop::Clock::now();
  const ResourceID id = finished_.front();
  if (jobs_.contains(id) && !enter(id, jobs_[id])) return enterer_.start(20ms);
  finished_.pop_front();
  enterer_.start(EventLoop::Clock::now() - began);
}

// Answers false while a viewer holds the database's lock.
bool Scheduler::enter(ResourceID id, Job& job) {
  Ledger::Changes changes;
  // The items at the first sight of a feed or folder are no news. A feed that comes into a known folder is.
  const bool wasKnown = job.started->has(kDirectory) ? !store_.dependencies(id).empty()
                                                     : job.started->contentSize > 0 || newcomers_.contains(id);
  const int64_t unread = store_.countUnread(id);
  try {
    changes = ledger_.enterOutcome(*job.started, job.began, *job.outcome);
  } catch (const std::exception& failure) {
    const auto* const ofDatabase = dynamic_cast<const SQLiteException*>(&failure);
    if (ofDatabase && ofDatabase->isBusy()) return false;
    logFailure(failure);
    job.outcome = {ofDatabase && ofDatabase->isDamaged() ? ResourceStatus::kFailed : ResourceStatus::kDiskFull};
  }
  try {
    if (job.started->has(kDirectory) && wasKnown) newcomers_.insert(changes.wanted.begin(), changes.wanted.end());
    if (wasKnown && !job.started->waitsForUpload() && store_.countUnread(id) > unread && !store_.isOwnFeed(id))
      alerts_.newsCame(id, unread);
    if (job.outcome->contents) newcomers_.erase(id);
    finish(id, Outcome(std::move(*job.outcome)), changes);
  } catch (const std::exception& failure) {  // of a damaged database; the others must still have their turn
    logFailure(failure);
  }
  return true;
}

void Scheduler::finish(ResourceID id, const Outcome& outcome, const Ledger::Changes& changes) {
  const bool again = jobs_.at(id).again;
  endJob(id);
  reports_.takeQuestion(id);
  // The resource was changed again during the transfer: its viewer waits for the end of the next upload, and would take
  // this report for that.
  if (changes.isOvertaken) return request(id);
  if (outcome.loginWanted) {
    noteTry(id, outcome.status);  // nobody may answer
    return reports_.askForLogin(id, *outcome.loginWanted);
  }

  reports_.update(id, outcome.status);  // before its new dependencies
  noteTry(id, outcome.status);
  if (again && store_.find(id)) request(id);
  follow(changes);
}

void Scheduler::noteTry(ResourceID id, int32_t status) {
  std::optional<Resource> resource = store_.find(id);
  if (!resource) return;
  if (resource->waitsForUpload() || Timetable::isServerInTrouble(status)) {
    failures_[id]++;
  } else {
    failures_.erase(id);
  }
  resource->status = status;  // also when the store could not take it
  resource->lastTry = floor<std::chrono::seconds>(now());
  plan(*resource);
}

void Scheduler::endJob(ResourceID id) {
  const auto job = jobs_.extract(id);
  if (!job) return;
  if (job.mapped().started) {
    running_[job.mapped().server]--;
    runningInAll_--;
  }
  held_.erase(id);
  std::erase_if(held_, [&](ResourceID feed) {
    Job& waiting = jobs_.at(feed);
    waiting.attachments.erase(id);
    if (waiting.attachments.empty()) queues_[waiting.server].push_back(feed);
    return waiting.attachments.empty();
  });
  starter_.start(0s);
}

// --- Tries that nobody asks for --------------------------------------------------------------------

void Scheduler::plan(const Resource& resource) {
  const auto counted = failures_.find(resource.id);
  const int failures = counted == failures_.end() ? 0 : counted->second;
  if (resource.waitsForUpload()) {
    // A viewer that has set the state asks for the upload in its next breath: one try is for both.
    // Servers lock out who sends a wrong password too often.
    const bool needsLogin = resource.status == ResourceStatus::kUnauthorized;
    planAt(resource.id, now() + (failures == 0 ? 200ms : Timetable::pauseAfter(needsLogin ? 0 : failures)));
  } else if (resource.state == kRequest && !resource.isLocal()) {
    const Timetable::Time lastTry = std::min(resource.lastTry, floor<std::chrono::seconds>(now()));
    // Each feed says how often it changes. But how often reviews are looked at is the person's choice.
    const int32_t minutes = store_.intervalOf(resource.id);
    const Timetable timetable = minutes > 0 ? Timetable{.minutes = minutes} : resource.timetable;
    planAt(resource.id, std::min<Timetable::Time>(timetable.nextFetch(lastTry, resource.status, failures),
                                                  lastTry + std::chrono::years(1)));
  } else {
    planAt(resource.id, std::nullopt);
  }
}

void Scheduler::planAt(ResourceID id, std::optional<WallTime> time) {
  if (const auto old = dueTimes_.extract(id)) agenda_.erase({old.mapped(), id});
  if (time) agenda_.emplace(dueTimes_[id] = *time, id);
  // The loop's clock stands still while the machine sleeps, so it is never trusted for long.
  if (!agenda_.empty()) alarm_.start(std::clamp<EventLoop::Clock::duration>(agenda_.begin()->first - now(), 0s, 5min));
}

void Scheduler::startDue() {
  while (!agenda_.empty() && agenda_.begin()->first <= now()) {
    const ResourceID id = agenda_.begin()->second;
    planAt(id, std::nullopt);
    request(id);
  }
  planAt(kNoResource, std::nullopt);  // sets the alarm anew
}
