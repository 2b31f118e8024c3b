// The stamp store: all stamps of the application's and the user's stamp folders, by name and by category, with the
// default stamp and the favourites. It reads the folders when it is first used.
//
//   if (const CStamp* stamp = CStamps()->getStamp("SBApproved")) ...
//
// Reading lives in CStamps.cc, all that writes files in CStampsEdits.cc. Changes are told to each CStampsObserver.
#pragma once

#include <map>
#include <memory>
#include <vector>

#include "plugin/model/CHVPrefMgr.h"
#include "plugin/stamps/store/CStamp.h"
#include "plugin/stamps/store/HFCalculateCache.h"
#include "resources/StrIDS.h"

class CStampsImpl : private CHVPrefMgr::CHVPrefMgrObserver {
 public:
  using Stamps = std::vector<CStamp*>;

  CStampsImpl() = default;  // without stamps
  ~CStampsImpl() override;
  CStampsImpl(const CStampsImpl&) = delete;
  CStampsImpl& operator=(const CStampsImpl&) = delete;

  // Reads the folders; what is no stamp file is passed over. If two stamps have one name, the first stays.
  void refresh();

  // --- Stamps. Null or nothing for what is not there ---
  CStamp* getStamp(const CEStr& name) const;
  Stamps getOrderedStampsForCategory(const CHSText& category) const;
  Stamps getStampsToOffer(const CHSText& category) const;  // those of them that have a picture
  CStamp* getFirstStampForCategory(const CHSText& category) const;

  // --- Categories, in the order of the user's language. The user's own have all files in the user's folder ---
  std::vector<CHSText> getUserCategories() const;
  std::vector<CHSText> getNonUserCategories() const;
  bool isExistingCategory(const CHSText& category) const { return categories_.contains(category); }
  bool isUserCategory(const CHSText& category) const;
  bool isNonUserCategory(const CHSText& category) const;
  bool isHiddenCategory(const CHSText& category) const;  // from menus and the palette, by the name of one of its files
  bool isEmptyCategory(const CHSText& category) const { return categoryNamed(category).stamps.empty(); }
  bool isCategoryCompressed(const CHSText& category) const;
  bool nonUserCategoryHasCustomStamps(const CHSText& category) const;

  // --- The stamp that the tool places, and the favourites ---
  CStamp* getStampDefault();  // goes back to the first stamp of all when the last used one is gone
  void setStampAsDefault(const CStamp* stamp) { setStampAsDefaultByName(stamp->getNameAtom()); }
  void setStampAsDefaultByName(HSAtom name);
  void setLastUsedStampToDefault();
  Stamps getFavoriteStamps() const;  // each once, in the order of their marking
  bool isStampFavorite(const CStamp* stamp) const;
  void markStampAsFavorite(const CStamp* stamp, bool isFavorite);

  // --- Edits, of the user's own files only. One that fails shows one alert with the reason and answers false; files
  // and lists are then as before ---
  bool createStamp(MoxObj appearance, const CHSText& displayName, const CHSText& category, bool compress, bool dynamic);
  // The null object keeps the picture. The stamp gets a new name, is no favourite any more, and becomes the default.
  bool changeStampInfo(CStamp* stamp, const CHSText& displayName, const CHSText& category, MoxObj appearance,
                       bool compress);
  bool recategorizeStamp(CStamp* stamp, const CHSText& newCategory);
  bool compressStamp(CStamp* stamp);
  bool deleteStamp(CStamp* stamp);        // a file goes with its last stamp, and a category with its last file
  bool deleteCategory(CHSText category);  // after a failure, what is still on disk is still listed
  bool changeCategorysName(CHSText oldName, CHSText newName);  // to that of another user category: they are joined
  bool compressCategory(const CHSText& category);

  void renewPreview(const CStamp& stamp);  // of a dynamic stamp, which may show an old time

  // --- For CStamp ---
  bool isUserFile(const CHSPathName& file) const { return userFolder_ && file.getParent() == userFolder_; }
  const StampFile& openForReading(const CHSPathName& file);  // one at a time, until the next edit; raises
  HFCalculateCache& calculateCache() { return *calculateCache_; }

 private:
  struct Category {
    std::vector<CHSPathName> files;
    Stamps stamps;
  };

  const Category& categoryNamed(const CHSText& name) const;  // an empty one when there is none
  void iterateFolder(const CHSPathName& folder);
  void addFile(const CHSPathName& path);
  CStamp* EnsureCStampExists(const StampEntry& entry, const CHSText& category);
  void putStampInMaps(std::unique_ptr<CStamp> stamp);
  std::unique_ptr<CStamp> removeStampFromMaps(const CStamp* stamp);
  CStamp* getLastUsedStamp() const;
  void identityChanged();
  void prefWasSet(const CEStr& name) override;

  bool edit(StrIDS failure, const std::function<void()>& work);
  std::unique_ptr<StampFile> openCategoryDoc(const CHSText& category) const;
  std::vector<StampEntry> removeKnownStamps(const CHSPathName& path) const;
  bool rewriteFiles(const CHSText& category, StrIDS failure, const std::function<void(StampFile&)>& change);
  void renameFavorite(const CEStr& oldName, const CStamp& stamp);
  void noteFile(const CHSText& category, const CHSPathName& file, const std::vector<StampEntry>& entries);
  void forgetStamp(CStamp* stamp);
  void forgetFile(const CHSText& category, const CHSPathName& file);
  void forgetCategory(const CHSText& category);

  std::map<CEStr, std::unique_ptr<CStamp>, CEStrLessWithHash> stampsByName_;
  std::map<CHSText, Category> categories_;
  CHSPathName userFolder_;
  std::optional<StampFile> openFile_;
  std::optional<HFCalculateCache> calculateCache_;  // from the first refresh on
};

// The way to the one store.
class CStamps {
 public:
  CStampsImpl* operator->() const { return getImpl(); }
  static CStampsImpl* getImpl();

  static void init();  // from now on, comments of the subtype Stamp get their pictures here
  // Afterwards it finds no stamps.
  static void TerminateIfNecessary();
};
