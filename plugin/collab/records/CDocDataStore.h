// A table with one record (a cabinet) a document, which lasts over runs and finds a document's record again by the
// document's identity. The records of reviews and of offline copies lie in such tables.
//
// The store knows only the entries of a record that tell the identity.
//
// Other viewers and jobs of the person have the same table. To change a record, take it from findDoc or addDoc, change
// it where it is, and call saveAll() at once:
//
//   const HSCabinet record = store.addDoc(document);
//   HSExtra::putInteger(record, "workflow_type", 1);
//   store.saveAll();
//
// That writes what was changed here, entry by entry, into what the others have written meanwhile; where both have
// changed the same entry, the later one holds. What others have written is there from the next findDoc, addDoc,
// visitDocs or saveAll on. Records keep their place in memory meanwhile, so one that you have stays good, also when
// another viewer removes it: then it is only in no table any more, until its owner calls takeRemoved. Do not keep a
// record past its removal here, discardAll or reinitAll.
#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "plugin/collab/records/DocIdentity.h"
#include "plugin/core/values/HSCab.h"

// The quality of a match is made of these bits; the higher one is the better.
inline constexpr int32_t kMatchPermanentID = 1;  // also when the IDs match and neither side has a permanent one
inline constexpr int32_t kMatchInstanceID = 2;
inline constexpr int32_t kMatchDocID = 4;

class CDocDataStore {
 public:
  // With remoteKeys the identity of a record is that under "remote...", else that under "local...". Two stores over
  // one local cabinet share their table.
  CDocDataStore(std::string section, std::string key, bool remoteKeys = false, bool inPreferences = false);
  ~CDocDataStore();
  CDocDataStore(const CDocDataStore&) = delete;
  CDocDataStore& operator=(const CDocDataStore&) = delete;

  // The record that matches best; null when none matches at all. Of equally good ones, that of the highest rank, then
  // the first.
  HSCabinet findDoc(const DocIdentity& identity, int32_t* quality = nullptr) const;
  HSCabinet findDoc(PDDoc document, int32_t* quality = nullptr) const;

  using CRank = int32_t(HSCabinet record);
  void setRank(CRank* rank) { rank_ = rank; }

  // The record whose ID matches, else a new one.
  HSCabinet addDoc(const DocIdentity& identity);
  HSCabinet addDoc(PDDoc document);
  HSCabinet addDoc(HSCabinet record);  // a copy of it, whatever the table holds

  // The best match goes when its quality is above minQuality. True when a record went.
  bool removeDoc(const DocIdentity& identity, int32_t minQuality);
  bool removeDoc(PDDoc document, int32_t minQuality);
  bool removeRecord(HSCabinet record);  // this very one

  // Visits the records in the table's order, until the visitor answers false. It may add and remove records.
  using CVisitor = std::function<bool(HSCabinet record, const DocIdentity& identity)>;
  void visitDocs(const CVisitor& visit) const;

  static DocIdentity identityOf(HSCabinet record, bool remoteKeys = false);

  void saveAll();  // writes nothing when nothing was changed here
  // What others have removed since this was last asked, as elements of a cabinet. Whoever keeps objects in the records
  // lets go of them here.
  HSCabinetOwner takeRemoved();
  // Together they forget what was not saved. The stores that share a table all discard it before one reads it again.
  void discardAll();
  void reinitAll();

 protected:
  CDocDataStore(HSCabinetOwner table, bool remoteKeys);

 private:
  enum class Storage { local, preferences, none };

  void takeWhatOthersWrote() const;

  std::string section_, key_;
  bool remoteKeys_;
  CRank* rank_ = [](HSCabinet) { return 0; };
  Storage storage_;
  HSCabinetOwner ownTable_;  // unless it is local
  HSCabinetOwner stored_;    // that in the preferences, when it was last read or written
  HSCabinet table_ = nullptr;
};

// A private copy of what the file of a local table holds now, perhaps written by another viewer. Never written back.
class CDocDataStoreTemp : public CDocDataStore {
 public:
  CDocDataStoreTemp(const char* section, const char* key, bool remoteKeys = false);
};
