/*
 * Keeps a table of records by document and finds a record again by comparing identities, even when
 * only some of the identifiers agree. The table lies in a local cabinet, in the preferences or in
 * memory alone, and storage_ decides what loading, saving and discarding do. Lookups and visits
 * first take in what others wrote to a local table, then go through its keys. The records handed
 * out are those in the table itself, so changes to them last only after saveAll.
 */
#include "plugin/collab/records/CDocDataStore.h"

#include <utility>

#include "host/api/HavrView.h"
#include "host/api/StoredCabinets.h"
#include "plugin/core/values/HSCabEntries.h"
#include "plugin/core/values/HSCabLocal.h"
#include "plugin/script/HexText.h"

namespace {

struct IdentityKeys {
  const char *docID, *permanentID, *instanceID;
};

IdentityKeys keysOf(bool remote) {
  if (remote) return {"remoteID", "remotePermanentID", "remoteInstanceID"};
  return {"localID", "localPermanentID", "localCurrentInstanceID"};
}

// Adds up the match bits. Empty identifiers match nothing, with one exception: two empty permanent
// IDs count once the document IDs agree, which is why docID is tested first. Equal document IDs
// with no permanent ones give 4 + 1 = 5, and this beats the 2 + 1 = 3 of a record that shares all
// but the document ID.
int32_t qualityOf(HSCabinet record, const IdentityKeys& keys, const DocIdentity& wanted) {
  const auto matches = [](std::string_view a, std::string_view b) { return !a.empty() && a == b; };
  const std::string_view permanentID = HSCabBytes(record, keys.permanentID);
  int32_t quality = 0;
  if (matches(wanted.docID, HSCabString(record, keys.docID))) quality |= kMatchDocID;
  if (matches(wanted.instanceID, HSCabBytes(record, keys.instanceID))) quality |= kMatchInstanceID;
  if (wanted.permanentID == permanentID && (!permanentID.empty() || quality & kMatchDocID))
    quality |= kMatchPermanentID;
  return quality;
}

// The key is the same in every viewer, so that two that add the same document make one record of it, and other records
// never meet under one key. Those of earlier versions have numbers.
std::string newKeyFor(HSCabinet table, const DocIdentity& identity) {
  std::string key = identity.docID.empty() ? "p" + toHex(identity.permanentID) + "_" + toHex(identity.instanceID)
                                           : "d" + toHex(identity.docID);
  while (HSExtra::hasEntry(table, key.c_str())) key += "x";  // of a record that has changed its identity
  return key;
}

// Answers an empty cabinet when the preferences have none, so that the caller has a table to work
// on in either case.
HSCabinetOwner readPreference(const std::string& section, const std::string& key) {
  const HSCabinet stored = HavrView::cabinetPreference(section.c_str(), key.c_str());
  return HSCabinetOwner(stored ? stored : HSExtra::newCabinet());
}

}  // namespace

// --- Finding, adding, removing ---------------------------------------------------------------------------------

HSCabinet CDocDataStore::findDoc(const DocIdentity& identity, int32_t* quality) const {
  takeWhatOthersWrote();
  HSCabinet best = nullptr;
  int32_t bestQuality = 0;
  for (const std::string& key : HSCabKeys(table_)) {
    const HSCabinet record = HSExtra::cabinetEntry(table_, key.c_str());
    const int32_t found = record ? qualityOf(record, keysOf(remoteKeys_), identity) : 0;
    // The rank is asked only when the quality equals the best so far and is not 0, so best is
    // never null there. With qualities and ranks of 5/0, 5/2 and 5/2 in the table's order, the
    // second record wins: it outranks the first, and the third is no better.
    if (found == 0 || found < bestQuality || (found == bestQuality && rank_(record) <= rank_(best))) continue;
    best = record;
    bestQuality = found;
  }
  if (quality) *quality = bestQuality;
  return best;
}

HSCabinet CDocDataStore::findDoc(PDDoc document, int32_t* quality) const {
  // Comes before the test for emptiness, so that a first record which another viewer has just
  // written is not missed.
  takeWhatOthersWrote();
  // The early answer for an empty table does not reach the other overload, so the quality has to
  // be set here.
  if (quality) *quality = 0;
  // Most people have no records, and working out an ID is what takes long.
  return HSExtra::isEmptyCabinet(table_) ? nullptr : findDoc(DocIdentity::of(document), quality);
}

HSCabinet CDocDataStore::addDoc(const DocIdentity& identity) {
  int32_t quality = 0;
  // Only an equal document ID makes a record the same one. A match by instance or permanent ID
  // alone still leads to a new record, and so does an identity whose docID is empty, since that
  // can never set this bit.
  if (const HSCabinet known = findDoc(identity, &quality); quality & kMatchDocID) return known;
  const HSCabinet record = HSExtra::newCabinet();
  // The key is chosen before the record goes in. The entries are put afterwards into the same
  // cabinet, which the table now holds.
  HSExtra::putCabinet(table_, newKeyFor(table_, identity).c_str(), record);
  const IdentityKeys keys = keysOf(remoteKeys_);
  HSCabPutString(record, keys.docID, identity.docID);
  HSCabPutBytes(record, keys.permanentID, identity.permanentID);
  HSCabPutBytes(record, keys.instanceID, identity.instanceID);
  return record;
}

HSCabinet CDocDataStore::addDoc(PDDoc document) { return addDoc(DocIdentity::of(document)); }

HSCabinet CDocDataStore::addDoc(HSCabinet record) {
  // The table gets its own copy, and the given record stays the caller's. Later changes must go to
  // the copy that is returned.
  const HSCabinet copy = HSExtra::copyCabinet(record);
  HSExtra::putCabinet(table_, newKeyFor(table_, identityOf(record, remoteKeys_)).c_str(), copy);
  return copy;
}

bool CDocDataStore::removeDoc(const DocIdentity& identity, int32_t minQuality) {
  int32_t quality = 0;
  const HSCabinet record = findDoc(identity, &quality);
  // The quality must be above the limit, not equal to it. With minQuality 3 a record goes only if
  // its document ID matches, since the other two bits make 3 at most.
  return quality > minQuality && removeRecord(record);
}

bool CDocDataStore::removeDoc(PDDoc document, int32_t minQuality) {
  return removeDoc(DocIdentity::of(document), minQuality);
}

// Looks for the same cabinet, not for an equal one, so a copy of a record removes nothing.
bool CDocDataStore::removeRecord(HSCabinet record) {
  if (!record) return false;
  for (const std::string& key : HSCabKeys(table_)) {
    if (HSExtra::cabinetEntry(table_, key.c_str()) != record) continue;
    HSExtra::removeEntry(table_, key.c_str());
    return true;
  }
  return false;
}

void CDocDataStore::visitDocs(const CVisitor& visit) const {
  takeWhatOthersWrote();
  // The keys are gathered before the first visit, which is what lets the visitor change the table.
  // A record that it removes is skipped by the null test below, and one that it adds is not
  // visited in this round.
  for (const std::string& key : HSCabKeys(table_)) {
    const HSCabinet record = HSExtra::cabinetEntry(table_, key.c_str());
    if (record && !visit(record, identityOf(record, remoteKeys_))) return;
  }
}

DocIdentity CDocDataStore::identityOf(HSCabinet record, bool remoteKeys) {
  const IdentityKeys keys = keysOf(remoteKeys);
  return {std::string(HSCabString(record, keys.docID)), std::string(HSCabBytes(record, keys.permanentID)),
          std::string(HSCabBytes(record, keys.instanceID))};
}

// --- Where the table lies --------------------------------------------------------------------------------------

CDocDataStore::CDocDataStore(std::string section, std::string key, bool remoteKeys, bool inPreferences)
    : section_(std::move(section)),
      key_(std::move(key)),
      remoteKeys_(remoteKeys),
      storage_(inPreferences ? Storage::preferences : Storage::local) {
  // Has to come before reinitAll acquires the table. The destructor goes the other way round:
  // first the table, then this.
  if (storage_ == Storage::local) HSCabUtilsAcquire();
  reinitAll();
}

CDocDataStore::CDocDataStore(HSCabinetOwner table, bool remoteKeys)
    : remoteKeys_(remoteKeys), storage_(Storage::none), ownTable_(std::move(table)), table_(ownTable_.get()) {}

CDocDataStore::~CDocDataStore() {
  if (storage_ == Storage::local) {
    // Each release is guarded by itself, so that a failure of the first does not keep the second
    // from running.
    guarded([&] { HSCabReleaseLocal(table_); });
    guarded(&HSCabUtilsRelease);
  } else if (storage_ == Storage::preferences) {
    guarded([this] { saveAll(); });
  }
}

void CDocDataStore::takeWhatOthersWrote() const {
  // Called for what it does to the shared table; the result is not needed. After discardAll there
  // is no table, and nothing is read until reinitAll.
  if (storage_ == Storage::local && table_) HSExtra::storedCabinet(section_.c_str(), key_.c_str());
}

void CDocDataStore::saveAll() {
  if (storage_ == Storage::local) {
    HSCabSaveLocal(table_);
  } else if (storage_ == Storage::preferences) {
    // The state last read or written is taken out before stored_ gets the new one, as reset()
    // would otherwise free it. The call below needs both, before and after, to tell what was
    // changed here. It gets a copy of its own, since table_ stays in use.
    const HSCabinet before = stored_.release();
    stored_.reset(HSExtra::copyCabinet(table_));
    HavrViewUserInterface::changeCabinetPreference(section_.c_str(), key_.c_str(), before,
                                                   HSExtra::copyCabinet(table_));
    HavrViewUserInterface::savePreferences(section_.c_str());
  }
}

HSCabinetOwner CDocDataStore::takeRemoved() {
  return HSCabinetOwner(storage_ == Storage::local ? HSExtra::takeRemovedCabinets(section_.c_str(), key_.c_str())
                                                   : HSExtra::newCabinet());
}

void CDocDataStore::discardAll() {
  // Null marks the table as gone, so that reinitAll acquires it again. A local table that was not
  // discarded is left by reinitAll as it is, while one in the preferences is read anew each time.
  if (storage_ == Storage::local) HSCabDiscardLocal(std::exchange(table_, nullptr));
}

void CDocDataStore::reinitAll() {
  if (storage_ == Storage::local) {
    if (!table_) table_ = HSCabAcquireLocal(section_.c_str(), key_.c_str());
  } else if (storage_ == Storage::preferences) {
    ownTable_ = readPreference(section_, key_);
    table_ = ownTable_.get();
    stored_.reset(HSExtra::copyCabinet(table_));
  }
}

CDocDataStoreTemp::CDocDataStoreTemp(const char* section, const char* key, bool remoteKeys)
    : CDocDataStore(HSCabAcquireLocalTemp(section, key), remoteKeys) {}
