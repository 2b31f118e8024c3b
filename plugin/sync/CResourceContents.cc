// The contents of a resource and their read marks.
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HostStream.h"
#include "plugin/feeds/CATOMReader.h"
#include "plugin/feeds/COPMLReader.h"
#include "plugin/feeds/CRSSReader.h"
#include "plugin/feeds/CRSSWriter.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/sync/CResourceManager.h"
#include "plugin/sync/CSynchronizerFileSys.h"
#include "plugin/sync/FeedCode.h"
#include "plugin/sync/ResourceIcons.h"
#include "plugin/sync/link/CCommands.h"
#include "plugin/xml/CAgg2XML.h"
#include "plugin/xml/CXML2CAgg.h"
#include "resources/strings/feeds.h"
#include "synchronizer/shared/FeedNames.h"
#include "synchronizer/shared/SizeLimits.h"
#include "synchronizer/shared/db/ResourceLock.h"
#include "synchronizer/shared/files/FileDescriptor.h"
#include "synchronizer/shared/uri/ResourceUrl.h"

namespace {

constexpr size_t kMostItems = 50'000;  // an item takes some kilobytes of memory, however short it is

std::string textOf(const CAgg& item, HSAtom key) { return item.has(key) ? item[key].toEStr().utf8() : ""; }

bool isMarkedRead(const CAgg& item) { return item[IsRead_K].toHSBool(); }

// Finds items by guid or else by hash. If several fit, it is the first one.
class ItemIndex {
 public:
  void add(const ReadMark& mark, int32_t index) {
    if (!mark.guid.empty()) byGuid_.emplace(mark.guid, index);
    if (!mark.hash.empty()) byHash_.emplace(mark.hash, index);
  }
  std::optional<int32_t> find(const ReadMark& mark) const {
    if (const auto found = byGuid_.find(mark.guid); found != byGuid_.end()) return found->second;
    if (const auto found = byHash_.find(mark.hash); found != byHash_.end()) return found->second;
    return std::nullopt;
  }

 private:
  std::unordered_map<std::string, int32_t> byGuid_, byHash_;
};

bool isUnchanged(const CAgg& item, const CAgg& before) {
  return item[ModDate_K] == before[ModDate_K] && textOf(item, Title_K) == textOf(before, Title_K) &&
         textOf(item, Link_K) == textOf(before, Link_K) && textOf(item, Hash_K) == textOf(before, Hash_K);
}

std::string withCommas(size_t number) {
  std::string digits = std::to_string(number);
  for (auto place = std::ssize(digits) - 3; place > 0; place -= 3) digits.insert(size_t(place), ",");
  return digits;
}

void mergeExtension(CAgg& merged, const CAgg& value) {
  if (merged.getType() == CAgg::kHSAtomMap) merged = CAgg::Vector{merged};
  if (merged.getType() == CAgg::kVector) merged.toVector().push_back(value);
  if (merged.getType() == CAgg::kVoid) merged = value;
}

}  // namespace

const CAgg::Vector& CResource::getItems() const {
  static const CAgg::Vector none;
  const CAgg::Vector* items = contents_[Items_K].getIf<CAgg::kVector>();
  return items ? *items : none;
}

// --- Reading and writing the stored file -----------------------------------------------------------

void CResource::updateContents() {
  if (type_ == kDirectory) return;
  const auto held = shared_from_this();
  version_++;
  guarded([&] { readStoredFile(); });
  if (!getItems().empty()) applyReadMarks(manager_.commands().getReadItems(id_));
  for (const auto& [id, parent] : parents_) parent->didUpdateDependent();  // with the marks
}

void CResource::readStoredFile() {
  const std::string version = FileDescriptor(ResourceLock::contentPath(id_), O_RDONLY).version();
  storedVersion_ = version;
  if (version.empty()) return;  // without a question to the database: a subscription has thousands of files
  CHSFile file(ResourcePath(id_), kFileRead);
  const int64_t size = file.getEOF();
  if (size == 0 || size > kLargestFeed) return;
  if (type_ == kCode) return manager_.feedCode().addCode(id_, file.readBytes(int32_t(size)));
  if (type_ == kIcon) return manager_.icons_->addIcon(url_, file.readBytes(int32_t(size)));

  CXML2CAgg parser;
  const CResource* const reviews = manager_.findInDependencyCache(kCollaborationRootURN);
  if (!reviews || !reviews->findDependency(*this))
    parser.setMostItems(kMostItems);  // there, what is missing is deleted
  if (parser.parse(HostStream(file.streamReadOpen()).get())) {
    readFeed(parser.root);
    leftOut_ = 0;
    if (parser.isShortened() && !getItems().empty()) {
      leftOut_ = parser.countItems() - kMostItems;
      errorText_ = CEStr(miGetZString(IDS_FEED_SHORTENED))
                       .replace("{KEPT}", withCommas(kMostItems))
                       .replace("{ALL}", withCommas(parser.countItems()));
      contents_[Description_K] = "<p>" + errorText_.utf8() + "</p>" + textOf(contents_, Description_K);
    }
  } else {
    errorText_ = parser.hasUnknownEncoding() ? parser.getErrorString() : CEStr(miGetZString(IDS_SERVICE_BAD_XML));
    type_ = kNone;
  }
  contents_[URL_K] = url_;
}

void CResource::readFeed(const CAgg& root) {
  errorText_ = "";
  if (CRSSReader::CanHandle(root)) {
    contents_ = CRSSReader().readMessage(root);
    type_ = kRSS;
  } else if (CATOMReader::CanHandle(root)) {
    CATOMReader().read(root, contents_ = {});
    type_ = kAtom;
  } else if (COPMLReader::CanHandle(root)) {
    contents_ = COPMLReader(root).record;
    type_ = kOPML;
  } else {
    type_ = kXML;
    errorText_ = miGetZString(IDS_SERVICE_NOT_RSS);
  }
}

// The whole text is made before the file is opened, because closing it orders the upload. What was not read in full
// would lose the rest.
bool CResource::pushContents() {
  if (!errorText_.isEmpty() || !isLoaded() || type_ != kRSS || contents_.getType() == CAgg::kVoid) return false;
  const auto held = shared_from_this();
  return guarded([&] {
    const std::string text = HostStream(CAgg2XML::openStream(CRSSWriter(contents_).writeMessage())).readToEnd();
    if (std::ssize(text) > kLargestFeed) {
      status_ = ResourceStatus::kTooLarge;
      raiseHostError(kErrorFileFull);
    }
    CHSFile file(ResourcePath(id_), kFileWrite | kFileCreate);
    file.write(text);
    file.close();
  });
}

// --- Contents from elsewhere -----------------------------------------------------------------------

void CResource::setContents(CAgg contents) {
  const CAgg::Vector& oldItems = getItems();
  ItemIndex readBefore;
  for (int32_t index = 0; index < std::ssize(oldItems); index++)
    if (isMarkedRead(oldItems[index])) readBefore.add(markOf(oldItems[index]), index);
  if (contents.has(Items_K)) {
    for (CAgg& item : contents[Items_K].toVector()) {
      const std::optional<int32_t> before = readBefore.find(markOf(item));
      const bool isStillRead = before && isUnchanged(item, oldItems[*before]);
      item[IsRead_K] = isStillRead;
    }
  }
  contents_ = std::move(contents);
  errorText_ = "";
  version_++;
  contents_[URL_K] = url_;
  type_ = kRSS;
  status_ = ResourceStatus::kOK;
}

void CResource::updateAggregateContents(CAgg& merged) const {
  std::optional<CAgg> all;
  for (const auto& [id, dependency] : dependencies_) {
    if (!dependency->isLoaded() || dependency == this) continue;
    const CAgg& contents = dependency->contents_;
    if (!all || all->getType() == CAgg::kVoid) {
      all = contents;
      continue;
    }
    for (const CAgg& item : dependency->getItems()) (*all)[Items_K].toVector().push_back(item);
    if (const CAgg::Map* extensions = contents[VerboseExtension_K].getIf<CAgg::kMap>())
      for (const auto& [name, value] : *extensions) mergeExtension((*all)[VerboseExtension_K][name], value);
  }
  if (all) merged = std::move(*all);
}

void CResource::didUpdateDependent() {
  if (isLoaded() && manager_.getIsResourceAggregated(id_)) updateAggregateContents(contents_);
}

std::vector<ResourceID> CResource::getEnclosures(int32_t index) const {
  if (!isLoaded() || (type_ != kRSS && type_ != kAtom && type_ != kSupplied)) return {};
  const std::string url = textOf(contents_[Items_K][index][Attachment_K], URL_K);
  if (url.empty()) return {};
  const ResourceID id = manager_.isResourceKnown(ResourceUrl(url_.utf8()).resolve(url).text(), true);
  return id == kNoResource ? std::vector<ResourceID>() : std::vector{id};
}

// --- Read marks ------------------------------------------------------------------------------------

ReadMark CResource::markOf(const CAgg& item) { return {textOf(item, Guid_K), textOf(item, Hash_K)}; }

// Feeds repeat guids and texts, so a mark that fits an item in both is for that one, and for its twins.
void CResource::applyReadMarks(const std::vector<ReadMark>& marks) {
  if (marks.empty()) return;
  std::map<ReadMark, std::vector<int32_t>> exactly;
  ItemIndex roughly;
  for (int32_t index = 0; const CAgg& item : getItems()) {
    const ReadMark mark = markOf(item);
    exactly[mark].push_back(index);
    roughly.add(mark, index++);
  }
  for (const ReadMark& mark : marks) {
    if (const auto twins = exactly.find(mark); twins != exactly.end()) {
      for (const int32_t index : std::exchange(twins->second, {})) setIsRead(index, true);
    } else if (mark.guid.empty() || mark.hash.empty()) {
      if (const std::optional<int32_t> index = roughly.find(mark)) setIsRead(*index, true);
    }
  }
}

void CResource::setIsRead(int32_t index, bool read) {
  if (index < 0 || index >= std::ssize(getItems()) || isRead(index) == read) return;
  const auto held = shared_from_this();
  contents_[Items_K][index][IsRead_K] = read;
  manager_.observers().tell([&](auto& observer) { observer.didMarkRead(url_, index, read); });
}

void CResource::setIsRead(bool read) {
  const auto held = shared_from_this();
  for (int32_t index = 0; index < std::ssize(getItems()); index++) setIsRead(index, read);
}

bool CResource::isRead(int32_t index) const {
  return index >= 0 && index < std::ssize(getItems()) && isMarkedRead(getItems()[index]);
}

int32_t CResource::countUnread() const {
  if (isLoaded()) return int32_t(std::ranges::count(getItems(), false, isMarkedRead));
  if (!unread_) {
    const auto held = shared_from_this();
    unread_ = manager_.commands().getResourceInfo(id_).unread;
  }
  return *unread_;
}
