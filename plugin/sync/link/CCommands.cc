/*
 * Sends commands over the request channel and turns the replies into ids, numbers and structures.
 * Each operation builds its parameters and hands them to doCommand(), which writes the text, waits
 * for the answer and parses it. When an exchange fails, doCommand() has the link rebuilt through
 * the callback given to the constructor. A command that got no answer yields an empty message,
 * from which the operations read their results as from any other.
 */
#include "plugin/sync/link/CCommands.h"

#include <cstdio>
#include <cstdlib>

#include "synchronizer/shared/channel/LocalSocket.h"

using namespace CChannelUtils;
using std::to_string;

namespace {

// The limit is given to each attempt of doCommand() anew.
constexpr std::chrono::seconds kReplyTime(10);

std::string idList(const std::vector<ResourceID>& ids) {
  std::string list;
  for (const ResourceID id : ids) list += (list.empty() ? "" : ",") + to_string(id);
  return list;
}

// A reply with no id or with several counts as a failure, as does the empty message of a command
// that got no answer.
ResourceID onlyID(const ParsedMessage& reply) {
  const std::vector<ResourceID> ids = reply.getResourceIDList("id");
  return ids.size() == 1 ? ids.front() : kNoResource;
}

// Gives the flags in hexadecimal, as the command takes them. Script and icon keep their bits, a
// directory gets the bit that requests use for it, and the others are dropped. Without one of the
// three the result is "0", which addResource() looks for. A 32-bit value has at most eight digits,
// so the buffer suffices.
std::string flagsOfRequest(int32_t flags) {
  using namespace ResourceFlags;
  char text[16];
  std::snprintf(text, sizeof text, "%x",
                unsigned((flags & (kScript | kIcon)) | (flags & kDirectory ? kDirectoryInRequest : 0)));
  return text;
}

}  // namespace

CCommands::CCommands(CChannelController& controller, std::function<bool()> restart)
    : CRequestResponseChannel(LocalSocket::commandsPath(), controller), restart_(std::move(restart)) {}

// A reply that comes late would be taken for that of the next command, so no failed exchange keeps its connection.
ParsedMessage CCommands::doCommand(std::string_view name, const Parameters& parameters) {
  // The text is written once, so that a second attempt sends exactly the same.
  const CMessage request{CMessage::kCommand, writeMessage(name, parameters)};
  for (int attempt = 0; attempt < 2; attempt++) {
    try {
      return parseMessage(makeRequest(request, kReplyTime).payload);
    } catch (const CInterruptedExeception&) {
      // Only an interrupted exchange is repeated, and only once the link stands again. While a
      // link is still being started the callback answers false, so a command sent during the start
      // gives up here instead of starting another one within it.
      if (!restart_()) break;
    } catch (const CMessageException&) {
      // Any other failure still rebuilds the link, but the command is not sent again and its
      // caller gets the empty message.
      restart_();
      break;
    }
  }
  return {};
}

void CCommands::registerForNotification() { doCommand("RegisterForChangeResourceNotification"); }

ResourceID CCommands::createRootResource(const std::string& urn) {
  return onlyID(doCommand("CreateRootResource", {{"urn", urn}}));
}

ResourceID CCommands::addResource(ResourceID parent, const std::string& url, ResourceState state, int32_t flags) {
  Parameters parameters{{"parent", to_string(parent)}, {"state", std::string(wordOfState(state))}, {"url", url}};
  // The key is left out when there is no flag to tell.
  if (const std::string word = flagsOfRequest(flags); word != "0") parameters["flags"] = word;
  return onlyID(doCommand("AddResource", parameters));
}

bool CCommands::addDependency(ResourceID parent, ResourceID id) {
  // The same command as in addResource(), but with the id of a known resource in place of a URL.
  // The reply must name that very id.
  return onlyID(doCommand("AddResource", {{"id", to_string(id)}, {"parent", to_string(parent)}})) == id;
}

void CCommands::removeResource(ResourceID parent, ResourceID id) {
  doCommand("RemoveResource", {{"id", to_string(id)}, {"parent", to_string(parent)}});
}

ResourceID CCommands::getResourceID(const std::string& url) { return onlyID(doCommand("GetId", {{"url", url}})); }

std::vector<ResourceID> CCommands::getAllResources() { return doCommand("ListIds").getResourceIDList("ids"); }

ResourceInfo CCommands::getResourceInfo(ResourceID id) {
  const ParsedMessage reply = doCommand("GetResourceInfo", {{"id", to_string(id)}});
  // The flags are hexadecimal, "1a" being 26, while the other numbers are decimal. A missing value
  // gives an empty text, which strtoul turns into 0.
  return {.url = reply.text("url"),
          .flags = int32_t(std::strtoul(reply.text("flags").c_str(), nullptr, 16)),
          .status = reply.number("synchStatusCode"),
          .unread = reply.number("unreadItemCount"),
          .state = stateOfWord(reply.raw("state")),
          .dependencies = reply.getResourceIDList("dependencies")};
}

CCommands::Progress CCommands::getProgress(ResourceID id) {
  const ParsedMessage reply = doCommand("GetResourceInfo", {{"id", to_string(id)}});
  Progress progress{reply.number("curSynchSoFar"), reply.number("curSynchSize"), reply.number("synchStatusCode")};
  // With no download under way and a contentSize of 5000 this gives 5000 of 5000. Both remain 0
  // when that is missing too, so whoever divides by the size must check it.
  if (progress.size == 0) progress.done = progress.size = reply.number("contentSize");
  return progress;
}

void CCommands::syncResources(const std::vector<ResourceID>& ids) {
  // Nothing is sent for an empty list, which would otherwise go out as a command with an empty id.
  if (!ids.empty()) doCommand("SyncResource", {{"id", idList(ids)}});
}

void CCommands::setState(ResourceID id, ResourceState state) {
  doCommand("SetState", {{"id", to_string(id)}, {"state", std::string(wordOfState(state))}});
}

void CCommands::authenticateResource(ResourceID id, const std::string& authinfo) {
  Parameters parameters{{"id", to_string(id)}};
  if (!authinfo.empty()) parameters["authinfo"] = authinfo;
  doCommand("AuthenticateResource", parameters);
}

std::vector<ReadMark> CCommands::getReadItems(ResourceID id) {
  const ParsedMessage reply = doCommand("GetResourceReadState", {{"id", to_string(id)}});
  std::vector<ReadMark> items;
  // The items have the keys "0", "1", "2" and so on, and the first gap ends the list.
  while (reply.has(to_string(items.size()))) {
    // Guid and hash are escaped one by one, joined with "&", and escaped again as a whole. From
    // "a%2526b%26h1" text() makes "a%26b&h1", so the first "&" is the divider, and decoding the
    // halves gives "a&b" and "h1". Without a divider the whole is the guid and the hash is empty.
    const std::string both = reply.text(to_string(items.size()));
    const std::size_t separator = both.find('&');
    items.push_back(
        {decodeParam(both.substr(0, separator)), separator == both.npos ? "" : decodeParam(&both[separator + 1])});
  }
  return items;
}

void CCommands::setIsRead(const std::vector<ResourceID>& ids, bool read) {
  if (!ids.empty()) doCommand("SetReadState", {{"id", idList(ids)}, {"read", read ? "1" : "0"}});
}

void CCommands::setIsRead(ResourceID id, const ReadMark& item, bool read) {
  if (item == ReadMark{}) return;  // without either, the command would mean all items
  Parameters parameters{{"id", to_string(id)}, {"read", read ? "1" : "0"}};
  // A mark that is empty is not sent, so the item is named by the other one alone.
  if (!item.guid.empty()) parameters["guid"] = item.guid;
  if (!item.hash.empty()) parameters["hash"] = item.hash;
  doCommand("SetReadState", parameters);
}

void CCommands::setInterval(ResourceID id, int32_t minutes) {
  doCommand("SetInterval", {{"id", to_string(id)}, {"min", to_string(minutes)}});
}
void CCommands::noteOwnFeed(const std::string& url) { doCommand("NoteOwnFeed", {{"url", url}}); }

void CCommands::setAlertWindow(int32_t seconds) { doCommand("SetAlertWindow", {{"sec", to_string(seconds)}}); }
// Answers 0 when no reply came.
int32_t CCommands::getAlertWindow() { return doCommand("GetAlertWindow").number("sec"); }
