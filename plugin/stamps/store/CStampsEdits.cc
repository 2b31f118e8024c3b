// The operations of the stamp store that write files. Each does all its work on disk first; only when that has
// succeeded do the lists change and the observers hear of it.
#include <algorithm>
#include <list>

#include "host/api/HavrSupport.h"
#include "plugin/core/files/FolderLock.h"
#include "plugin/stamps/store/CStamps.h"
#include "plugin/stamps/store/CStampsObserver.h"
#include "plugin/ui/comments/CAlert.h"
#include "resources/strings/stamps.h"
#include "synchronizer/shared/CollabHashString.h"

namespace {

using Observer = CStampsObserver;
using Notifier = CStampObserverNotifier;
using AppendPage = std::function<int32_t(PDDoc)>;  // answers its number

// Serves for the names of stamps and of new files alike, so neither has to be compared with those
// already in use.
std::string newHash() {
  HSUniqueId id;
  HavrSupport::newUniqueId(&id);
  char text[40];
  HavrSupport::uniqueIdText(&id, text);
  return CollabHashString(text);
}

// The mark in front is what IsDynamic looks for. A new name for an existing stamp must carry it
// on, or the stamp would no longer be calculated anew.
CEStr newStampName(bool dynamic) { return (dynamic ? "#" : "") + newHash(); }

// The page is made in a document of its own, so that no other stamp of the file is touched. -1 when the host could not.
int32_t appendCompressedStampPage(PDDoc destination, const AppendPage& appendPage) {
  StampFile alone({}, {});
  const int32_t page = appendPage(alone.document());
  // The callers treat -1 differently: createStamp goes on with the uncompressed picture,
  // changeStampInfo gives up.
  return alone.downsample() ? appendCopyOfPage(destination, alone.document(), page) : -1;
}

StampEntry entryWithKey(const std::vector<StampEntry>& entries, const std::string& key) {
  // The key must be among the entries, as the result of the search is used unchecked. Both callers
  // have just put it there.
  return *std::ranges::find(entries, key, &StampEntry::key);
}

// When the work fails, the files are put back as they were.
void restoringOnFailure(const std::vector<StampFile*>& saved, const std::function<void()>& work) {
  if (guarded(work)) return;
  // Read before the files are restored, because the host calls made for that could replace the
  // code. Raising it again lets edit show the first reason.
  const int32_t error = Core::errorCode();
  for (StampFile* file : saved) file->restore();
  raiseHostError(error);
}

}  // namespace

// The file that is open for reading is the same document as that of an edit, and holds calculated names and dates that
// must not be saved.
bool CStampsImpl::edit(StrIDS failure, const std::function<void()>& work) {
  openFile_.reset();
  // The lock lasts for the work alone and is released before the alert appears. Work reports
  // failure by raising; whatever it has to hand on goes into variables of the caller.
  if (const FolderLock lock(userFolder_); guarded(work)) return true;
  char reason[1024];
  HavrSupport::errorText(Core::errorCode(), reason, sizeof reason);
  CAlert::Message({}, miGetZString(failure) + "\n\n" + reason, nullptr, kAlertWrong, true);
  return false;
}

std::unique_ptr<StampFile> CStampsImpl::openCategoryDoc(const CHSText& category) const {
  // The first file of the user's that still exists is taken, and those of the application are
  // skipped. A new stamp in an application category therefore gets a file of its own in the user's
  // folder, with the same category name.
  for (const CHSPathName& file : categoryNamed(category).files)
    if (isUserFile(file) && file.isExistingFile()) return std::make_unique<StampFile>(file);
  // Without a user folder there is no place to write. This raises, so the method belongs inside
  // edit.
  if (!userFolder_) raiseHostError(kErrorFileAccess);
  CHSPathName file = userFolder_;
  file.appendFile(std::string_view(newHash()), "pdf");
  return std::make_unique<StampFile>(file, category);
}

// --- Lists follow the files --------------------------------------------------------------------------------

// The file was saved: it may be new, and its pages may have other numbers.
void CStampsImpl::noteFile(const CHSText& name, const CHSPathName& file, const std::vector<StampEntry>& entries) {
  // Asked before the next line, which creates the category if it is missing.
  const bool isNew = !isExistingCategory(name);
  Category& category = categories_[name];
  if (!std::ranges::count(category.files, file)) category.files.push_back(file);
  // Name, file and key must all match. A stamp of the same name that came from another file keeps
  // its own entry, and entries without a stamp are left to the caller to add.
  for (const StampEntry& entry : entries)
    if (CStamp* stamp = getStamp(entry.name());
        stamp && stamp->getEntry().file == file && stamp->getEntry().key == entry.key)
      stamp->setInfo(entry, stamp->getCategory());
  // New page numbers can upset the order that putStampInMaps relies on.
  std::ranges::sort(category.stamps, CStampPageLess());
  // Sent last, so that observers find the category with its file in place.
  if (isNew) Notifier::send(&Observer::CategoryAdded, name);
}

// The preferences and the observers come first, while the stamp can still be found by name. The
// last step destroys it, and the caller's pointer is then dead.
void CStampsImpl::forgetStamp(CStamp* stamp) {
  markStampAsFavorite(stamp, false);
  if (stamp == getLastUsedStamp()) setLastUsedStampToDefault();
  Notifier::send(&Observer::StampWillBeDeleted, *stamp);
  removeStampFromMaps(stamp);
}

void CStampsImpl::forgetFile(const CHSText& category, const CHSPathName& file) {
  for (CStamp* stamp : getOrderedStampsForCategory(category))
    if (stamp->getEntry().file == file) forgetStamp(stamp);
  std::vector<CHSPathName>& files = categories_[category].files;
  std::erase(files, file);
  // Only the last file takes the category with it; after that the category can no longer be looked
  // up.
  if (files.empty()) forgetCategory(category);
}

// Observers get one message for the category and none for its stamps. The name must not be a
// reference into one of these stamps, because they are destroyed before it is used for the last
// time; callers therefore keep a copy.
void CStampsImpl::forgetCategory(const CHSText& category) {
  if (const CStamp* last = getLastUsedStamp(); last && last->getCategory() == category) setLastUsedStampToDefault();
  Notifier::send(&Observer::CategoryWillBeDeleted, category);
  for (const CStamp* stamp : getOrderedStampsForCategory(category)) removeStampFromMaps(stamp);
  categories_.erase(category);
}

// --- One stamp ---------------------------------------------------------------------------------------------

bool CStampsImpl::createStamp(MoxObj appearance, const CHSText& displayName, const CHSText& category, bool compress,
                              bool dynamic) {
  // The key is made before the work, since it is the only means to find the new entry again
  // afterwards.
  const std::string key = StampEntry::keyOf(newStampName(dynamic), displayName);
  const AppendPage appendPicture = [&](PDDoc document) { return appendPageOfForm(document, appearance); };
  std::vector<StampEntry> entries;
  if (!edit(IDS_STAMP_CANNOT_SAVE, [&] {
        const std::unique_ptr<StampFile> file = openCategoryDoc(category);
        const int32_t smaller = compress ? appendCompressedStampPage(file->document(), appendPicture) : -1;
        // A negative number means that the smaller picture could not be made, and the picture is
        // then appended as it is. A failed compression does not cost the user the stamp.
        file->putKey(key, smaller >= 0 ? smaller : appendPicture(file->document()));
        // Read before saving, so that an error here leaves the disk untouched. The file is closed
        // when the work ends, and the lists are built from these entries alone.
        entries = file->entries();
        file->save();
      }))
    return false;

  const StampEntry entry = entryWithKey(entries, key);
  // Comes before the stamp is made, so that a new category is announced ahead of its first stamp.
  noteFile(category, entry.file, entries);
  const CStamp* const stamp = EnsureCStampExists(entry, category);
  Notifier::send(&Observer::StampAdded, *stamp);
  setStampAsDefault(stamp);
  return true;
}

bool CStampsImpl::changeStampInfo(CStamp* stamp, const CHSText& displayName, const CHSText& category, MoxObj appearance,
                                  bool compress) {
  // Copies, because the stamp is rewritten below while its old name, file and category are still
  // needed.
  const StampEntry old = stamp->getEntry();
  const CHSText oldCategory = stamp->getCategory(), newCategory = category;
  const bool moves = newCategory != oldCategory;
  const std::string key = StampEntry::keyOf(newStampName(stamp->IsDynamic()), displayName);
  std::vector<StampEntry> entries, entriesLeft;
  if (!edit(compress ? IDS_STAMP_CANNOT_COMPRESS : IDS_STAMP_CANNOT_SAVE, [&] {
        if (!stamp->IsUserCreatedStamp()) raiseHostError(kErrorFileAccess);
        StampFile source(old.file);
        const std::unique_ptr<StampFile> other = moves ? openCategoryDoc(newCategory) : nullptr;
        // Without a move both names mean the same document, so one save writes the new key and the
        // removal of the old one together.
        StampFile& target = moves ? *other : source;
        int32_t page = source.pageOf(old.key);
        // Another viewer may have removed the page. With a new appearance the work can go on, as
        // the old page is not needed.
        if (page < 0 && !appearance) raiseHostError(kErrorFileInput);
        // The page is captured by value: the variable is given the new page's number below, while
        // the copy must come from the old one.
        const AppendPage appendPicture = [&, page](PDDoc document) {
          return appearance ? appendPageOfForm(document, appearance)
                            : appendCopyOfPage(document, source.document(), page);
        };
        if (compress)
          page = appendCompressedStampPage(target.document(), appendPicture);
        else if (appearance || moves)
          page = appendPicture(target.document());
        if (page < 0) raiseHostError(kErrorGeneric);
        // The new key is put before the old one is removed, so a page that is only renamed is
        // never without a key.
        target.putKey(key, page);
        source.removeKey(old.key);
        entries = target.entries();
        entriesLeft = source.entries();
        target.save();  // first, so that whatever happens the stamp is in one of the files
        // If the old file cannot be saved, the new one is put back. The stamp is then in the old
        // file alone, not in both.
        if (moves) restoringOnFailure({&target}, [&] { source.save(); });
      }))
    return false;

  const StampEntry entry = entryWithKey(entries, key);
  // The stamp still has its old name in the maps, so this call leaves it alone and updates its
  // neighbours.
  noteFile(newCategory, entry.file, entries);
  // Both messages go out while the stamp still shows its old name and category, so observers can
  // compare.
  if (displayName != old.displayName()) Notifier::send(&Observer::StampWillBeRenamed, *stamp, displayName);
  if (moves) Notifier::send(&Observer::StampWillBeRecategorized, *stamp, newCategory);
  // The same object leaves the maps and returns under its new name, so pointers held by the caller
  // and by observers stay valid.
  std::unique_ptr<CStamp> rewritten = removeStampFromMaps(stamp);
  rewritten->setInfo(entry, newCategory);
  putStampInMaps(std::move(rewritten));
  renameFavorite(old.name(), *stamp);
  // Must follow the return to the maps: forgetFile destroys the stamps whose entry names the old
  // file, and this one names the new file by now.
  if (moves) entriesLeft.empty() ? forgetFile(oldCategory, old.file) : noteFile(oldCategory, old.file, entriesLeft);

  if (appearance) Notifier::send(&Observer::StampAppearanceChanged, *stamp);
  if (compress) Notifier::send(&Observer::StampCompressed, *stamp);
  if (moves) Notifier::send(&Observer::StampWasRecategorized, *stamp);
  setStampAsDefault(stamp);
  return true;
}

bool CStampsImpl::recategorizeStamp(CStamp* stamp, const CHSText& newCategory) {
  return changeStampInfo(stamp, stamp->getDisplayName(), newCategory, {}, false);
}

bool CStampsImpl::compressStamp(CStamp* stamp) {
  return changeStampInfo(stamp, stamp->getDisplayName(), stamp->getCategory(), {}, true);
}

bool CStampsImpl::deleteStamp(CStamp* stamp) {
  // Copies again, since the stamp is destroyed before the lists of its file are brought up to
  // date.
  const StampEntry entry = stamp->getEntry();
  const CHSText category = stamp->getCategory();
  std::vector<StampEntry> entriesLeft;
  if (!edit(IDS_MANAGESTAMPS_CANNOT_DELETE_STAMP, [&] {
        if (!stamp->IsUserCreatedStamp()) raiseHostError(kErrorFileAccess);
        // A file that has vanished counts as success. No entries are left then, and forgetFile
        // drops its other stamps too.
        if (!entry.file.isExistingFile()) return;
        StampFile file(entry.file);
        file.removeKey(entry.key);
        entriesLeft = file.entries();
        file.save();
      }))
    return false;

  forgetStamp(stamp);
  entriesLeft.empty() ? forgetFile(category, entry.file) : noteFile(category, entry.file, entriesLeft);
  return true;
}

// --- A category --------------------------------------------------------------------------------------------

// Answers what is left: the stamps that another viewer has put there since the file was read.
std::vector<StampEntry> CStampsImpl::removeKnownStamps(const CHSPathName& path) const {
  const auto isKnown = [this](const StampEntry& entry) { return getStamp(entry.name()) != nullptr; };
  std::optional<StampFile> file;
  std::vector<StampEntry> all;
  guarded([&] {  // one that cannot be read any more has nothing to keep
    file.emplace(path);
    all = file->entries();
  });
  // For a file that could not be read the list is empty, the test holds, and the file is removed.
  // With three entries of which one is unknown, the two known are taken out, the file is saved and
  // the third is answered.
  if (!std::ranges::all_of(all, isKnown)) {
    for (const StampEntry& entry : all)
      if (isKnown(entry)) file->removeKey(entry.key);
    all = file->entries();
    file->save();
    return all;
  }
  // The document is closed before its file is removed, as an open file may refuse that.
  file.reset();
  const int32_t error = HavrSupport::removeFile(path.getFileSystem(), path.get());
  // A file that is already gone is as good as removed.
  if (error != 0 && error != kErrorFileNotFound) raiseHostError(error);
  return {};
}

bool CStampsImpl::deleteCategory(CHSText category) {
  if (!isUserCategory(category)) return false;
  std::vector<std::pair<CHSPathName, std::vector<StampEntry>>> done;
  const bool isDone = edit(IDS_MANAGESTAMPS_CANNOT_DELETE_STAMP, [&] {
    // A file enters the list only after its removal has succeeded. If the second of three fails,
    // the list holds the first alone, and the other two stay listed.
    for (const CHSPathName& file : categoryNamed(category).files) done.emplace_back(file, removeKnownStamps(file));
  });
  if (isDone && std::ranges::all_of(done, [](const auto& file) { return file.second.empty(); })) {
    forgetCategory(category);
    return true;
  }
  // Reached after a failure or when foreign stamps were left. A file is forgotten as a whole and
  // then noted anew with what remains, which can end the category and announce it again.
  for (const auto& [file, left] : done) {
    forgetFile(category, file);
    if (left.empty()) continue;
    noteFile(category, file, left);
    for (const StampEntry& entry : left) Notifier::send(&Observer::StampAdded, *EnsureCStampExists(entry, category));
  }
  return isDone;
}

// Writes all of the category's files anew, or none.
bool CStampsImpl::rewriteFiles(const CHSText& category, StrIDS failure, const std::function<void(StampFile&)>& change) {
  std::vector<std::pair<CHSPathName, std::vector<StampEntry>>> contents;
  if (!edit(failure, [&] {
        // A list, because the pointers in saved must stay valid while further files are added; a
        // vector would move its elements.
        std::list<StampFile> files;
        std::vector<StampFile*> saved;
        for (const CHSPathName& path : categoryNamed(category).files)
          restoringOnFailure(saved, [&] {
            StampFile& file = files.emplace_back(path);
            change(file);
            contents.emplace_back(path, file.entries());
            file.save();
            // Noted only once it is written. If the third file fails, the first two are restored
            // and the error is raised on to edit.
            saved.push_back(&file);
          });
      }))
    return false;
  for (const auto& [path, entries] : contents) noteFile(category, path, entries);
  return true;
}

bool CStampsImpl::changeCategorysName(CHSText oldName, CHSText newName) {
  // The new name may be unknown or that of another user category, but not one with application
  // files, which cannot be joined.
  if (!isUserCategory(oldName) || isNonUserCategory(newName) || oldName == newName) return false;
  if (!rewriteFiles(oldName, IDS_STAMP_CANNOT_RENAME_CATEGORY, [&](StampFile& file) { file.setCategory(newName); }))
    return false;

  Notifier::send(&Observer::CategoryWillBeRenamed, oldName, newName);
  // Only the lists are taken out; the stamps themselves belong to stampsByName_ and live on.
  // Observers were told before, while the old name could still be found.
  const Category old = std::move(categories_.extract(oldName).mapped());
  Category& renamed = categories_[newName];
  renamed.files.insert(renamed.files.end(), old.files.begin(), old.files.end());
  for (CStamp* stamp : old.stamps) {
    // The entry is passed by value, so handing a stamp its own entry is harmless.
    stamp->setInfo(stamp->getEntry(), newName);
    renamed.stamps.push_back(stamp);
  }
  // The stamps were appended to those already there, so two joined lists must be put in order.
  std::ranges::sort(renamed.stamps, CStampPageLess());
  return true;
}

bool CStampsImpl::compressCategory(const CHSText& category) {
  // Nothing to compress is no failure.
  if (!isExistingCategory(category)) return true;
  if (!rewriteFiles(category, IDS_COMPRESS_ERROR, [this](StampFile& file) {
        // Raising here undoes the files written before this one, so a category with application
        // files is left as it was.
        if (!isUserFile(file.path())) raiseHostError(kErrorFileAccess);
        if (!file.downsample()) raiseHostError(kErrorGeneric);
      }))
    return false;
  for (const CStamp* stamp : getOrderedStampsForCategory(category)) {
    // The preview was made from the larger picture; without this it would go on being shown.
    calculateCache_->forget(stamp->getName());
    Notifier::send(&Observer::StampCompressed, *stamp);
  }
  return true;
}
