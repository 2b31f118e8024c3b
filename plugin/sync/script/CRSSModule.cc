/*
 * Gives scripts the objects "RSS" and "Net.Subscriptions", which share one table of members for
 * subscribing to feeds and reading them. A call has its arguments checked, gets the manager
 * through resources(), which first takes in pending news, and then works on ids looked up from
 * URLs. The subscriptions are what hangs below the root named by kTrackerRootURN. JSRSSInit()
 * creates the module, whose init() registers the procedure that sets up the objects in a script
 * context. addUI() passes drivers to the function set with SetFeedDriverTaker().
 */
#include "plugin/sync/script/CRSSModule.h"

#include <charconv>
#include <optional>

#include "host/api/ScriptMembers.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/CModule.h"
#include "plugin/core/HostStream.h"
#include "plugin/core/url/URLParts.h"
#include "plugin/script/CAggToQSVal.h"
#include "plugin/script/HSStmQSObject.h"
#include "plugin/script/MethodChecks.h"
#include "plugin/script/ScriptFace.h"
#include "plugin/script/ScriptHandles.h"
#include "plugin/script/ScriptObjectsInit.h"
#include "plugin/sync/CResourceManager.h"
#include "plugin/sync/CSynchronizerFileSys.h"
#include "synchronizer/shared/FeedNames.h"

namespace {

using namespace members;

// A script that runs from start to end leaves no idle time, in which the news of the Synchronizer are otherwise taken.
CResourceManager& resources() {
  // The manager must exist before a script uses these members, since the pointer is followed
  // unchecked.
  CResourceManager& manager = *CResourceManager::sm_instance;
  manager.startup();
  manager.processUpdatesOnIdle();
  return manager;
}

// The host is checked too, because an address may be split without error and still name none.
bool isWebAddress(const char* url) {
  miUrlParts parts;
  return miCrackUrl(url, parts) == kURLDone && !parts.host.empty() &&
         (parts.schemeType == URLScheme::kHTTP || parts.schemeType == URLScheme::kHTTPS);
}

// Answers the flags for a type that a script gives. They only have code fetched: whether it may run is decided when it
// has come.
int32_t flagsOf(std::string_view type) {
  // The comparison is exact: "Icon" gives the icon flag, while "icon", an unknown word or no type
  // at all gives 0, the value for an ordinary feed.
  return type == "Icon"                 ? CResourceManager::IS_ICON
         : type == "UI" || type == "JS" ? CResourceManager::IS_JAVASCRIPT
                                        : 0;
}

bool addFeed(QSObject object, const char* name, QSArguments arguments, QSValue) {
  const char *url = "", *type = "";
  const QSParameter parameters[] = {{"cURL", &url}, {"cType", &type, QSParameter::kOptional}, {}};
  if (!ParseScriptArguments(object, name, arguments, parameters)) return false;
  if (!isWebAddress(url))
    return QSHFT::raiseError(object, name, arguments, kQSBadArguments, 0, "cURL is no http or https URL");
  CResourceManager& manager = resources();
  const ResourceID root = manager.getRootResourceID(kTrackerRootURN);
  // The steps run until one succeeds. An existing subscription is enough, and the type given now
  // does not change it. Otherwise the resource is added, and only if that yields no id is the
  // error raised, whose result is then the answer.
  return manager.hasDependency(root, manager.isResourceKnown(url, true), false) ||
         manager.addResource(root, url, CResource::kRequest, flagsOf(type)) != kNoResource ||
         QSHFT::raiseError(object, name, arguments, kQSFailed, 0, "the Synchronizer has not taken the subscription");
}

// --- Methods that do nothing for a URL that is not known -----------------------------------------------------

void removeFeed(CResourceManager& manager, ResourceID feed, QSValue) {
  // Only the tie to the root is cut.
  manager.removeDependency(manager.getRootResourceID(kTrackerRootURN), feed);
}

void update(CResourceManager& manager, ResourceID feed, QSValue) { manager.requestResource(feed, true); }

// A script gets a copy of everything: of a feed with hundreds of thousands of items that would take a gigabyte.
CAgg channelForScript(const CAgg& channel) {
  constexpr size_t kMostItems = 10'000;
  const CAgg::Vector* const items = channel[Items_K].getIf<CAgg::kVector>();
  const CAgg::HSAtomMap* const entries = channel.getIf<CAgg::kHSAtomMap>();
  // Contents without a list of items, or with 10,000 at most, pass through whole; 10,001 are the
  // first to be cut.
  if (!items || !entries || items->size() <= kMostItems) return channel;
  CAgg::HSAtomMap shortened;
  // The other entries are copied one by one, so that the long list is never copied whole. Of
  // 25,000 items the first 10,000 are then added in their order, and the console tells of the cut.
  for (const auto& [key, value] : *entries)
    if (key != Items_K) shortened[key] = value;
  shortened[Items_K] = CAgg::Vector(items->begin(), items->begin() + kMostItems);
  QSHFT::printConsoleLine(
      ("RSS.getContents: the first " + std::to_string(kMostItems) + " of " + std::to_string(items->size()) + " items")
          .c_str());
  return shortened;
}

void getContents(CResourceManager& manager, ResourceID feed, QSValue result) {
  // The reference is held while the contents are fetched and given back before they are converted
  // for the script.
  manager.addReference(feed);
  CAgg channel = channelForScript(manager.getContents(feed));
  manager.removeReference(feed);
  // Without contents the result is left as it was, and the call still succeeds.
  if (channel.getType() != CAgg::kVoid) CAggToQSVal(result, channel);
}

// The shared frame of the methods that take one URL. Work runs only with a valid id, and
// isResourceKnown() gives that id, not merely a yes or no.
template <void (*Work)(CResourceManager&, ResourceID, QSValue)>
bool withFeed(QSObject object, const char* name, QSArguments arguments, QSValue result) {
  const char* url = "";
  const QSParameter parameters[] = {{"cURL", &url}, {}};
  if (!ParseScriptArguments(object, name, arguments, parameters)) return false;
  CResourceManager& manager = resources();
  if (const ResourceID feed = manager.isResourceKnown(url, true); feed != kNoResource) Work(manager, feed, result);
  return true;
}

// --- The others ----------------------------------------------------------------------------------------------

std::optional<std::string> storedContents(std::string_view number) {
  ResourceID id = kNoResource;
  const auto [end, error] = std::from_chars(number.data(), number.data() + number.size(), id);
  std::optional<std::string> bytes;
  // The whole text must be a number: "12" passes, "12a" and the empty text do not. This is tested
  // before resources() is called, so a malformed number does not touch the manager. The number
  // must also belong to a resource with a URL.
  if (error != std::errc() || end != number.data() + number.size() || resources().getResourceURL(id).isEmpty())
    return bytes;
  guarded([&] {
    const CHSFile file(ResourcePath(id), kFileRead);
    // Set only after the whole file has been read, so a failure before that leaves no value. An
    // empty file, in contrast, gives an empty text.
    bytes = HostStream(file.streamReadOpen()).readToEnd();
  });
  return bytes;
}

// The parameter "cURL" is the number of a resource. The script gets a copy of the contents, which it may keep as long
// as it likes.
bool getResourceContents(QSObject object, const char* name, QSArguments arguments, QSValue result) {
  const char* number = "";
  const QSParameter parameters[] = {{"cURL", &number}, {}};
  if (!ParseScriptArguments(object, name, arguments, parameters)) return false;
  // Without stored contents the result is not set and no error is raised.
  if (std::optional<std::string> bytes = storedContents(number))
    QSHFT::setValueObject(
        result, HSStmToQSObject(QSHFT::contextOfValue(result), kEngineOwns, StreamFromData(*std::move(bytes)), true));
  return true;
}

// Null until SetFeedDriverTaker() is called; until then addUI() checks its arguments and succeeds
// without passing the driver on.
FeedDriverTaker* gTakeDriver = nullptr;

bool addUI(QSObject object, const char* name, QSArguments arguments, QSValue) {
  const char* key = "";
  QSObject driver = nullptr;
  const QSParameter parameters[] = {{"cURL", &key}, {"oDriver", &driver}, {}};
  if (!ParseScriptArguments(object, name, arguments, parameters)) return false;
  if (!*key || !driver) return QSHFT::raiseError(object, name, arguments, kQSBadArguments, 0, nullptr);
  if (gTakeDriver) gTakeDriver(key, driver);
  return true;
}

// What a feed names for its own looks. The person's own choice of such a resource is a subscription like others.
bool isPartOfFeed(CResourceManager& manager, ResourceID root, ResourceID id) {
  // A resource that the cache does not have cannot be told to be code or an icon, and so is listed
  // as a feed.
  const CResource* const resource = manager.findInDependencyCache(id, true);
  const bool isCodeOrIcon =
      resource && resource->getFlags() & (CResourceManager::IS_JAVASCRIPT | CResourceManager::IS_ICON);
  return isCodeOrIcon && !manager.hasDependency(root, id, true);
}

bool getFeeds(QSObject object, const char* name, QSValue value) {
  // A property is read without arguments, so ParseScriptArguments() is not called here and the
  // mark is tested directly.
  if (QSHFT::getPrivateData(object, "Dead")) return QSHFT::raiseError(object, name, nullptr, kQSDead, 0, nullptr);
  CResourceManager& manager = resources();
  const ResourceID root = manager.getRootResourceID(kTrackerRootURN);
  // Without a root the value is left unset, which is not the same as an empty list.
  if (root == kNoResource) return true;
  CAgg::Vector urls;
  // The dependencies may name a resource more than once: 4, 7, 4 gives the URLs of 4 and 7, in the
  // order of their first appearance.
  std::set<ResourceID> listed;
  for (const ResourceID feed : manager.getDependencies(root))
    if (listed.insert(feed).second && !isPartOfFeed(manager, root, feed))
      urls.emplace_back(manager.getResourceURL(feed));
  CAggToQSVal(value, CAgg(std::move(urls)));
  return true;
}

// Both objects get this table, so a change here affects both. Only "update" is open to anybody;
// the other members ask for more rights.
constexpr MemberOf<AnyObject> kMembers[] = {
    method<&addFeed, Access::privileged>("addFeed"),
    method<&withFeed<removeFeed>, Access::privileged>("removeFeed"),
    method<&withFeed<update>, Access::anybody>("update"),
    method<&withFeed<getContents>, Access::privileged>("getContents"),
    method<&getResourceContents, Access::privileged>("getResourceContents"),
    method<&addUI, Access::trusted>("addUI"),
    readOnly<&getFeeds, Access::privileged>("feeds"),
};

bool initRSSObjects(QSContext context, void*) {
  const ScriptBracket bracket(context);
  QSObject global = QSHFT::globalObject(context);
  for (QSObject object :
       {FindOrNewScriptObject(global, "RSS"),
        QSAddObjectProperty(FindOrNewScriptObject(global, "Net"), "Net.Subscriptions", "Subscriptions")})
    if (object) addMembers(object, kMembers);
  return true;
}

class CRSSModule : public CModule {
  bool init() override {
    QSHFT::registerContextProcedure(&initRSSObjects, nullptr);
    return true;
  }
};

// The module lives from JSRSSInit() to JSRSSTerm(), not from the loading of the program.
std::optional<CRSSModule> gModule;

}  // namespace

void JSRSSInit() { gModule.emplace(); }
void JSRSSTerm() { gModule.reset(); }

void SetFeedDriverTaker(FeedDriverTaker* take) { gTakeDriver = take; }
