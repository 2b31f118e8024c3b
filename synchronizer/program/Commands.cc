/*
 * Carries out the text commands that viewers send. answer parses the text, finds the method by the
 * command's name and packs the values it returns into a "Reply" command. The methods read and
 * change the store, and leave downloads and uploads to the scheduler and news for viewers to the
 * reports. Where a method opens a transaction itself, these two hear of the change only after the
 * commit, so that they find it in the store.
 */
#include "synchronizer/program/Commands.h"

#include <cstdio>
#include <cstdlib>
#include <sstream>

#include "synchronizer/shared/uri/UriUtils.h"

using namespace ResourceFlags;
using std::to_string;

namespace {

// Through unsigned a negative number becomes its bit pattern, so -1 gives ffffffff; the buffer has
// room for those eight digits and the end.
std::string hexadecimal(int32_t number) {
  char text[16];
  std::snprintf(text, sizeof text, "%x", unsigned(number));
  return text;
}

// Lets a viewer set just these three flags and drops any other bit. The directory bit of a request
// is translated to the one that the store uses. Text that is no hexadecimal number gives 0, that
// is, no flags.
int32_t flagsOfRequest(const std::string& text) {
  const auto flags = int32_t(std::strtoul(text.c_str(), nullptr, 16));
  return (flags & (kScript | kIcon)) | (flags & kDirectoryInRequest ? kDirectory : 0);
}

}  // namespace

// Gives no value when the database is busy, which the caller can tell from the empty text that an
// unknown command or another failure gets. A known command that finds nothing still gets a
// "Reply", but without values.
std::optional<std::string> Commands::answer(const std::string& text, pid_t viewer) {
  static const std::map<std::string_view, Reply (Commands::*)(const Command&)> kCommands = {
      {"AddResource", &Commands::addResource},
      {"AuthenticateResource", &Commands::authenticate},
      {"CreateRootResource", &Commands::createRoot},
      {"GetAlertWindow", &Commands::getAlertWindow},
      {"GetId", &Commands::getID},
      {"GetResourceInfo", &Commands::getInfo},
      {"GetResourceReadState", &Commands::getReadState},
      {"ListIds", &Commands::listIDs},
      {"NoteOwnFeed", &Commands::noteOwnFeed},
      {"RegisterForChangeResourceNotification", &Commands::registerViewer},
      {"RemoveResource", &Commands::removeResource},
      {"SetAlertWindow", &Commands::setAlertWindow},
      {"SetInterval", &Commands::setInterval},
      {"SetReadState", &Commands::setReadState},
      {"SetState", &Commands::setState},
      {"SyncResource", &Commands::synchronize},
  };
  try {
    const Command command(text, viewer);
    const auto known = kCommands.find(command.getCmdName());
    if (known != kCommands.end()) return CSynchronizerCmdUri("Reply", (this->*known->second)(command)).getUri();
  } catch (const SQLiteUtils::SQLiteException& failure) {
    if (failure.isBusy()) return std::nullopt;
    logFailure(failure);
  } catch (const PRException&) {  // a bad escape, in a text that may hold a log-in and so is not logged
  }
  return "";
}

// Reads numbers with one character of any kind between them: "12,15" gives 12 and 15. Reading
// stops at the first thing that is no number, so "12,x,20" gives 12 alone, and an empty value
// gives an empty list.
std::vector<ResourceID> Commands::Command::ids(std::string_view key) const {
  std::vector<ResourceID> list;
  std::istringstream text(getParameterValue(key));
  for (ResourceID id; text >> id; text.ignore()) list.push_back(id);
  return list;
}

// A command for one resource must not pick one out of several, so a list of two counts as none,
// just like a missing id.
ResourceID Commands::Command::id(std::string_view key) const {
  const std::vector<ResourceID> list = ids(key);
  return list.size() == 1 ? list.front() : kNoResource;
}

Commands::Reply Commands::registerViewer(const Command& command) {
  viewers_.acceptListeners();
  scheduler_.retryUploads();
  return {};
}

Commands::Reply Commands::createRoot(const Command& command) {
  const std::string& urn = command.getParameterValue("urn");
  if (urn.empty()) return {};
  std::optional<ResourceID> id = store_.idOf(urn);
  // Asking again for a root that is there writes nothing and gives the same id.
  if (!id || !store_.find(*id).value().has(kRoot)) {
    Transaction transaction = store_.begin();
    if (!id) id = store_.add(urn, kSuspend, kRoot);
    store_.setFlags(*id, kRoot);
    transaction.commit();
  }
  return {{"id", to_string(*id)}};
}

// The command has a URL, or the id of a resource that is there.
Commands::Reply Commands::addResource(const Command& command) {
  const ResourceID parent = command.id("parent");
  std::string url = command.getParameterValue("url");
  // The log-in goes to the scheduler and is cut from the address before the store looks it up or
  // adds it. Otherwise the same resource would be entered once with and once without it.
  if (const ResourceUrl address(url); !address.login().empty()) {
    scheduler_.takeLogin(address);
    url = address.withoutLogin().text();
  }
  const ResourceState state = stateOfWord(command.getParameterValue("state"));
  Transaction transaction = store_.begin();
  const std::optional<Resource> above = store_.find(parent);
  if (!above) return {};
  // With no URL the id is set in any case, even to kNoResource, so nothing is added under an empty
  // address; the lookup below then decides whether the resource is there.
  std::optional<ResourceID> id = url.empty() ? command.id() : store_.idOf(url);
  if (!id) id = store_.add(url, state, flagsOfRequest(command.getParameterValue("flags")));
  const std::optional<Resource> resource = store_.find(*id);
  if (!resource) return {};
  const bool isNewLink = store_.link(parent, *id);
  // The user wants it for its own sake; right below a root, as a feed that is kept up to date.
  if (isNewLink) store_.setFlags(*id, resource->flags & ~kEnclosure);
  // An enclosure that was suspended begins to work as a feed when it is newly linked to a root.
  // resource was read before setFlags, so it still shows kEnclosure here.
  const bool wakes = isNewLink && above->has(kRoot) && resource->has(kEnclosure) && resource->state == kSuspend;
  if (wakes) {
    store_.setState(*id, kRequest);
    store_.recordContents(*id, resource->contentSize, {});  // what is there was not read as a feed
  }
  transaction.commit();

  reports_.setActiveViewer(command.viewer);
  ledger_.protectLink(*id);
  if (isNewLink) reports_.linksChanged(parent, command.viewer);
  // For a resource that was there already, the state in the command isn't stored; it only decides
  // what the scheduler is asked to do.
  if (state == kRequest) scheduler_.request(*id);
  if (wakes || isUploadState(state)) scheduler_.stateChanged(*id);
  return {{"id", to_string(*id)}};
}

Commands::Reply Commands::removeResource(const Command& command) {
  scheduler_.follow(ledger_.enterRemovedLink(command.id("parent"), command.id()));
  reports_.linksChanged(command.id("parent"), command.viewer);
  return {};
}

// An unknown address gives a reply without an id.
Commands::Reply Commands::getID(const Command& command) {
  const std::optional<ResourceID> id = store_.idOf(command.getParameterValue("url"));
  return id ? Reply{{"id", to_string(*id)}} : Reply{};
}

Commands::Reply Commands::listIDs(const Command&) { return {{"ids", idList(store_.allIDs())}}; }

Commands::Reply Commands::getInfo(const Command& command) {
  const std::optional<Resource> resource = store_.find(command.id());
  if (!resource) return {};
  const Transfer::Progress progress = scheduler_.progress(resource->id);
  return {{"url", resource->url},
          {"flags", hexadecimal(resource->flags & ~kPrivate)},
          {"state", std::string(wordOfState(resource->state))},
          {"synchStatusCode", to_string(resource->status)},
          {"unreadItemCount", to_string(store_.countUnread(resource->id))},
          {"dependencies", idList(store_.dependencies(resource->id))},
          {"curSynchSoFar", to_string(progress.soFar)},
          {"curSynchSize", to_string(progress.size)},
          {"contentSize", to_string(resource->contentSize)}};
}

// The first id is the one that was asked for; the others come along as its dependencies.
Commands::Reply Commands::synchronize(const Command& command) {
  reports_.setActiveViewer(command.viewer);
  std::set<ResourceID> seen;
  for (const ResourceID id : command.ids("id")) {
    if (!seen.insert(id).second) continue;
    const std::optional<Resource> resource = store_.find(id);
    // The id is already in seen, so a size above 1 means that this isn't the first. A suspended
    // dependency that isn't local is reported with the status it has and not requested. For
    // "7,9,7" with 9 suspended, 7 is requested, 9 reported and the second 7 skipped.
    if (resource && resource->state == kSuspend && !resource->isLocal() && seen.size() > 1) {
      reports_.update(id, resource->status);
    } else {
      scheduler_.request(id);
    }
  }
  return {};
}

Commands::Reply Commands::setState(const Command& command) {
  const ResourceID id = command.id();
  const ResourceState state = stateOfWord(command.getParameterValue("state"));
  Transaction transaction = store_.begin();
  const std::optional<Resource> before = store_.find(id);
  if (!before || (before->waitsForUpload() && !isUploadState(state))) return {};  // or a download would replace it
  store_.setState(id, state);
  transaction.commit();

  reports_.setActiveViewer(command.viewer);
  scheduler_.stateChanged(id);
  // The viewer may mark the items that it wrote with its next command.
  if (state == kCreate || state == kUpdate) scheduler_.follow(ledger_.enterWrittenContents(store_.find(id).value()));
  return {};
}

Commands::Reply Commands::authenticate(const Command& command) {
  reports_.setActiveViewer(command.viewer);
  scheduler_.logIn(command.id(), command.getParameterValue("authinfo"));
  return {};
}

Commands::Reply Commands::getReadState(const Command& command) {
  Reply reply;
  // The keys count up from "0", as the size is taken before the entry goes in. Guid and hash are
  // escaped one by one, so that the "&" between them stays the separator.
  for (const FeedItem& item : store_.readItems(command.id()))
    reply.emplace(to_string(reply.size()), UriUtils::escape(item.guid) + "&" + UriUtils::escape(item.hash));
  return reply;
}

Commands::Reply Commands::setReadState(const Command& command) {
  const FeedItem item{command.getParameterValue("guid"), command.getParameterValue("hash")};
  const bool read = command.getParameterValue("read") != "0";
  // Without guid and hash the command means all items of the feeds. If one was sent but both are
  // empty, nothing is marked: an item without a name must not mark the whole feed.
  const bool namesItem = command.isParameterSet("guid") || command.isParameterSet("hash");
  Transaction transaction = store_.begin();
  for (const ResourceID id : command.ids("id")) {
    if (!namesItem) store_.markAll(id, read);
    if (item != FeedItem{}) store_.markItem(id, item, read);
  }
  transaction.commit();
  return {};
}

Commands::Reply Commands::noteOwnFeed(const Command& command) {
  Transaction transaction = store_.begin();
  store_.noteOwnFeed(command.getParameterValue("url"));
  transaction.commit();
  return {};
}

Commands::Reply Commands::setInterval(const Command& command) {
  // Text without a number gives 0 and is raised to 1, as are negative numbers, so the interval is
  // at least one minute.
  const int32_t minutes = std::max(1, std::atoi(command.getParameterValue("min").c_str()));
  const ResourceID id = command.id();
  // An unchanged interval needs neither a write nor a new plan.
  if (store_.intervalOf(id) == minutes) return {};
  Transaction transaction = store_.begin();
  store_.setInterval(id, minutes);
  transaction.commit();
  scheduler_.planDownloads();
  return {};
}

Commands::Reply Commands::getAlertWindow(const Command&) { return {{"sec", to_string(store_.alertWindow())}}; }

Commands::Reply Commands::setAlertWindow(const Command& command) {
  Transaction transaction = store_.begin();
  // Text without a number gives 0, and at a window of 0 Alerts::tell sends no messages.
  store_.setAlertWindow(std::atoll(command.getParameterValue("sec").c_str()));
  transaction.commit();
  return {};
}
