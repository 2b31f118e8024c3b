/*
 * Keeps the stamps in two maps that must agree: stampsByName_ owns them, and each category holds a
 * sorted list of plain pointers to the same objects. The store is made on first use, and refresh
 * then fills it file by file. Stamps enter through putStampInMaps and leave through
 * removeStampFromMaps, which change both maps together. The default stamp and the favourites are
 * kept in the preferences as names and looked up again when asked for, so a name whose stamp is
 * gone does no harm there.
 */
#include "plugin/stamps/store/CStamps.h"

#include <algorithm>

#include "host/api/HavrSupport.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/types/icons/CPDStamp.h"
#include "plugin/stamps/store/CStampsObserver.h"

namespace {

constexpr char kLastUsed[] = "lastUsedStamp", kFavorites[] = "favoriteStamps";
constexpr char kFirstStamp[] = "SBApproved";

std::unique_ptr<CStampsImpl> gStore;
// True between init and TerminateIfNecessary. Outside that time getImpl still answers a store, but
// one that has read no folder.
bool gIsRunning = false;

// A folder that cannot be listed gives an empty list, so the callers need no check of their own.
std::vector<CHSPathName> filesIn(const CHSPathName& folder) {
  std::vector<CHSPathName> files;
  guarded([&] {
    for (auto& [path, properties] : folder.listFiles()) files.push_back(std::move(path));
  });
  return files;
}

CAgg makeFavoriteRecord(const CStamp& stamp) {
  return CAgg::HSAtomMap{{Core::atomFromText("title"), CEStr(stamp.getDisplayName().utf8())},
                         {AP_K, stamp.getNameAtom()}};
}

CAgg::Vector favoriteRecords() {
  CAgg records = gCHVPrefMgr->getPref(kFavorites);
  // A preference that was never set is void, which stands for no favourites.
  return records.getType() == CAgg::kVoid ? CAgg::Vector() : std::move(records.toVector());
}

// Answers the name in a stored record, whose keys may have come back from the file as texts.
CEStr nameIn(CAgg record) { return record.toHSAtomMap()[AP_K].toEStr().utf8(); }

}  // namespace

// --- The one store -----------------------------------------------------------------------------------------

CStampsImpl* CStamps::getImpl() {
  if (!gStore) {
    // The pointer is set before refresh runs, so that a call to the store during the reading finds
    // this one and does not make a second.
    gStore = std::make_unique<CStampsImpl>();
    if (gIsRunning) gStore->refresh();
  }
  return gStore.get();
}

void CStamps::init() {
  // A store made before this point is empty. It is dropped so that the next use reads the folders.
  gStore.reset();
  gIsRunning = true;
  gGetStampAP = [](PDDoc document, const CEStr& name, int16_t rotation) {
    const CStamp* const stamp = CStamps()->getStamp(name);
    return stamp ? stamp->getAP(PDModel::objectStore(document), rotation, document, true) : MoxObj();
  };
  gIsStampStored = [](const CEStr& name) { return CStamps()->getStamp(name) != nullptr; };
}

void CStamps::TerminateIfNecessary() {
  // The flag goes first: should anything ask for the store after the reset, getImpl makes an empty
  // one and reads nothing.
  gIsRunning = false;
  gStore.reset();
}

CStampsImpl::~CStampsImpl() {
  if (gCHVPrefMgr) gCHVPrefMgr->removeObserver(this);
}

// --- Reading the folders -----------------------------------------------------------------------------------

void CStampsImpl::refresh() {
  // The categories go before the map that owns the stamps, so no list is left pointing to
  // destroyed ones.
  categories_.clear();
  stampsByName_.clear();
  // The cache exists only from here on, so removeStampFromMaps and calculateCache need a refresh
  // before them.
  calculateCache_.emplace([this] { identityChanged(); });
  gCHVPrefMgr->addObserver(this);
  // The order settles who wins when a name occurs twice: the application's folder, then its
  // subfolder for the language, then the user's folder.
  if (CHSPathName folder; folder.initSpecialFolder(CHSPathName::kApplication, CHSPathName::kStamps, false) == 0) {
    iterateFolder(folder);
    folder.appendFolder(std::string(HavrView::languageCode()));
    iterateFolder(folder);
  }
  if (userFolder_.initSpecialFolder(CHSPathName::kUser, CHSPathName::kStamps, true) == 0) iterateFolder(userFolder_);
}

void CStampsImpl::iterateFolder(const CHSPathName& folder) {
  // Each file is guarded by itself, so a broken one does not keep the rest from being read.
  for (const CHSPathName& path : filesIn(folder)) guarded([&] { addFile(path); });
}

void CStampsImpl::addFile(const CHSPathName& path) {
  const StampFile file(path);
  if (!file.hasStampTree()) return;
  // Category and entries are read before the maps are touched. A file that raises here leaves no
  // category behind.
  const CHSText category = file.category();
  const std::vector<StampEntry> entries = file.entries();
  categories_[category].files.push_back(path);
  for (const StampEntry& entry : entries) EnsureCStampExists(entry, category);
}

CStamp* CStampsImpl::EnsureCStampExists(const StampEntry& entry, const CHSText& category) {
  const CEStr name = entry.name();
  // A stamp already known by this name stays as it is, so the answer may belong to another file or
  // category than the one asked for.
  if (!getStamp(name)) putStampInMaps(std::make_unique<CStamp>(*this, entry, category));
  return getStamp(name);
}

// The name must be free: the assignment would otherwise destroy its present owner while a category
// still pointed to it. The list must already be sorted, as upper_bound searches it by halves.
void CStampsImpl::putStampInMaps(std::unique_ptr<CStamp> stamp) {
  Stamps& stamps = categories_[stamp->getCategory()].stamps;
  stamps.insert(std::ranges::upper_bound(stamps, stamp.get(), CStampPageLess()), stamp.get());
  const CEStr name = stamp->getName();
  stampsByName_[name] = std::move(stamp);
}

// The stamp must be in the maps, since extracting an unknown name gives an empty node. The caller
// now owns it; one that ignores the answer destroys the stamp.
std::unique_ptr<CStamp> CStampsImpl::removeStampFromMaps(const CStamp* stamp) {
  std::erase(categories_[stamp->getCategory()].stamps, stamp);
  calculateCache_->forget(stamp->getName());
  return std::move(stampsByName_.extract(stamp->getName()).mapped());
}

const StampFile& CStampsImpl::openForReading(const CHSPathName& file) {
  // The last file stays open, so several stamps drawn from it in a row open it once. A request for
  // another file ends the earlier reference.
  if (!openFile_ || openFile_->path() != file) openFile_.emplace(file);
  return *openFile_;
}

void CStampsImpl::identityChanged() {
  for (const auto& [name, stamp] : stampsByName_) renewPreview(*stamp);
}

void CStampsImpl::renewPreview(const CStamp& stamp) {
  // Observers hear of it only when the cache answers that it had something to forget.
  if (stamp.IsDynamic() && calculateCache_->forget(stamp.getName()))
    CStampObserverNotifier::send(&CStampsObserver::StampAppearanceChanged, stamp);
}

// --- Stamps and categories ---------------------------------------------------------------------------------

CStamp* CStampsImpl::getStamp(const CEStr& name) const {
  const auto found = stampsByName_.find(name.utf8());  // equal texts are equal keys only in one encoding
  return found == stampsByName_.end() ? nullptr : found->second.get();
}

const CStampsImpl::Category& CStampsImpl::categoryNamed(const CHSText& name) const {
  // Static, because the answer is a reference and must outlive the call.
  static const Category kNone;
  const auto found = categories_.find(name);
  return found == categories_.end() ? kNone : found->second;
}

CStampsImpl::Stamps CStampsImpl::getOrderedStampsForCategory(const CHSText& category) const {
  // A copy, which lets forgetFile and forgetCategory remove stamps while they walk through it.
  return categoryNamed(category).stamps;
}

CStampsImpl::Stamps CStampsImpl::getStampsToOffer(const CHSText& category) const {
  Stamps stamps = categoryNamed(category).stamps;
  std::erase_if(stamps, std::not_fn(&CStamp::hasPicture));
  return stamps;
}

CStamp* CStampsImpl::getFirstStampForCategory(const CHSText& category) const {
  const Stamps stamps = getStampsToOffer(category);
  return stamps.empty() ? nullptr : stamps.front();
}

std::vector<CHSText> CStampsImpl::getUserCategories() const {
  std::vector<CHSText> names;
  for (const auto& [name, category] : categories_)
    if (isUserCategory(name)) names.push_back(name);
  return names;
}

std::vector<CHSText> CStampsImpl::getNonUserCategories() const {
  std::vector<CHSText> names;
  for (const auto& [name, category] : categories_)
    if (isNonUserCategory(name)) names.push_back(name);
  return names;
}

bool CStampsImpl::isUserCategory(const CHSText& category) const {
  // A category that does not exist is neither a user category nor the opposite, hence the separate
  // test.
  return isExistingCategory(category) && !isNonUserCategory(category);
}

bool CStampsImpl::isNonUserCategory(const CHSText& category) const {
  // One file outside the user's folder is enough: with one file there and one in the application's
  // folder, the category is not the user's. Without files all_of is true, and the answer is false.
  return !std::ranges::all_of(categoryNamed(category).files, [this](const auto& file) { return isUserFile(file); });
}

bool CStampsImpl::isHiddenCategory(const CHSText& category) const {
  return std::ranges::any_of(categoryNamed(category).files, [](const CHSPathName& file) {
    const std::string name = file.getFilename();
    return name == "Standard.pdf" || name == "Words.pdf" || name == "Faces.pdf" || name == "Pointers.pdf";
  });
}

bool CStampsImpl::isCategoryCompressed(const CHSText& category) const {
  // True also for a category that is empty or unknown, so there is nothing to compress in it.
  return std::ranges::all_of(categoryNamed(category).stamps, &CStamp::IsStampCompressed);
}

bool CStampsImpl::nonUserCategoryHasCustomStamps(const CHSText& category) const {
  return std::ranges::any_of(categoryNamed(category).stamps, &CStamp::IsUserCreatedStamp);
}

// --- The default -------------------------------------------------------------------------------------------

CStamp* CStampsImpl::getLastUsedStamp() const {
  return gCHVPrefMgr ? getStamp(gCHVPrefMgr->getPref(kLastUsed).toEStr()) : nullptr;
}

CStamp* CStampsImpl::getStampDefault() {
  // The preference is rewritten only if the first stamp exists. When neither is there, the answer
  // is null and the preference keeps its name.
  if (!getLastUsedStamp() && getStamp(kFirstStamp)) setLastUsedStampToDefault();
  return getLastUsedStamp();
}

void CStampsImpl::setStampAsDefaultByName(HSAtom name) {
  // The defaults of new comments change before the preference, so that they already name the new
  // stamp when prefWasSet tells the observers.
  gCPDAnnotFactory->setDefaults(Stamp_K, kNoAtom, CAgg::HSAtomMap{{AP_K, name}});
  gCHVPrefMgr->setPref(kLastUsed, name);
}

void CStampsImpl::setLastUsedStampToDefault() { setStampAsDefaultByName(Core::atomFromText(kFirstStamp)); }

void CStampsImpl::prefWasSet(const CEStr& name) {
  if (const CStamp* const stamp = name == kLastUsed ? getLastUsedStamp() : nullptr)
    CStampObserverNotifier::send(&CStampsObserver::StampDefaultChanged, *stamp);
}

// --- Favourites --------------------------------------------------------------------------------------------

CStampsImpl::Stamps CStampsImpl::getFavoriteStamps() const {
  Stamps stamps;
  // Records without a stamp or picture are passed over but stay in the preferences. Doubles are
  // dropped here, which is why marking can append without looking.
  for (const CAgg& record : favoriteRecords())
    if (CStamp* stamp = getStamp(nameIn(record)); stamp && stamp->hasPicture() && !std::ranges::count(stamps, stamp))
      stamps.push_back(stamp);
  return stamps;
}

bool CStampsImpl::isStampFavorite(const CStamp* stamp) const { return std::ranges::count(getFavoriteStamps(), stamp); }

void CStampsImpl::markStampAsFavorite(const CStamp* stamp, bool isFavorite) {
  CAgg::Vector records = favoriteRecords();
  if (isFavorite)
    records.push_back(makeFavoriteRecord(*stamp));
  else
    std::erase_if(records, [stamp](const CAgg& record) { return nameIn(record) == stamp->getName(); });
  gCHVPrefMgr->setPref(kFavorites, std::move(records));
  CStampObserverNotifier::send(
      isFavorite ? &CStampsObserver::StampMarkedFavorite : &CStampsObserver::StampUnMarkedFavorite, *stamp);
}

void CStampsImpl::renameFavorite(const CEStr& oldName, const CStamp& stamp) {
  CAgg::Vector records = favoriteRecords();
  // The record is replaced where it stands: a favourite keeps its place under the new name, and a
  // stamp that was none stays none.
  std::ranges::replace_if(
      records, [&](const CAgg& record) { return nameIn(record) == oldName; }, makeFavoriteRecord(stamp));
  gCHVPrefMgr->setPref(kFavorites, std::move(records));
}
