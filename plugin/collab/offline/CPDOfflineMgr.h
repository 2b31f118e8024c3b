// The offline copies of documents that are under review at a web address.
//
// A record ties the online document ("remote...") to the local file ("local..."). Every save passes through here: it
// makes a record while the person goes offline, and keeps that of a copy up to date. When the online document is opened
// again, it takes over what the reviewer has written, changed and deleted in the copy. What they have done from another
// computer meanwhile stays: the record knows which comments the two had when they parted, and what was deleted in the
// copy.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>

#include "host/api/PDModel.h"
#include "plugin/collab/records/CDocDataStore.h"
#include "plugin/core/ObserverList.h"
#include "plugin/core/files/CHSPathName.h"

class FollowedDocument;

class CPDOfflineMgrObserver {
 public:
  // Only a question: change nothing here. The manager removes the reviewer's comments itself when all have agreed.
  virtual bool willImportOfflineNotes(PDDoc /*onlineDocument*/, int32_t /*quality*/) { return true; }
  // Called also after a refusal and after a failure.
  virtual void didImportOfflineNotes(PDDoc /*onlineDocument*/, int32_t /*quality*/) {}
  virtual void didAddOfflineDocument(const std::string& /*localID*/) {}
  virtual void didChangeOfflineDocument(const std::string& /*localID*/) {}  // empty: all were read again
  virtual void didRemoveOfflineDocument(const std::string& /*localID*/) {}

 protected:
  ~CPDOfflineMgrObserver() = default;
};

// Bits of the warning state of a copy.
inline constexpr int32_t kOfflineWentBackOnline = 0x01;
inline constexpr int32_t kOfflineSkipImport = 0x08;
inline constexpr int32_t kOfflineUnsentChanges = 0x10;

class CPDOfflineMgr {
 public:
  CPDOfflineMgr();
  ~CPDOfflineMgr();

  // --- Finding records. Null also where reviews are switched off. Quality kMatchDocID: it is this very file ---
  HSCabinet findOfflineInfo(PDDoc document, bool asOnline, int32_t* quality = nullptr) const;
  HSCabinet findOfflineInfo(const std::string& docID, bool asOnline, int32_t* quality = nullptr) const;
  bool isOfflineCopy(PDDoc document) const;  // not on the web, and a record names this very file
  static bool docIsRemote(PDDoc document);   // it lies on "QRMFileSys"
  using CPDOfflineMgrVisitor = std::function<bool(HSCabinet record)>;
  void visitDocs(const CPDOfflineMgrVisitor& visit) const;  // each record once, until the visitor answers false

  // --- Reading one. CDocDataStore::identityOf gives its IDs. ---
  static std::string remoteURLOf(HSCabinet record);
  static CHSPathName localPathOf(HSCabinet record);
  std::string getUrlFromOfflineCopy(PDDoc document) const;  // empty without a record
  int32_t getOfflineWarningState(PDDoc document) const;
  void setOfflineWarningState(PDDoc document, int32_t state);

  // --- Changing them ---
  void registerOfflineCopy(PDDoc onlineDocument, const CHSPathName& copy);
  // A null record stands for that of the document, an empty path for the place of the document's file. An empty URL
  // leaves the stored one.
  bool modifyOfflineInfo(HSCabinet record, PDDoc copy, const CHSPathName& path = {}, const std::string& url = {});
  bool removeOfflineInfo(PDDoc document);
  bool removeOfflineInfo(HSCabinet record);
  static void saveAllOfflineInfo();
  static void restoreAllOfflineInfo();  // what another viewer has saved

  // --- The copies themselves ---
  // True when comments came. Without force only those of a copy that was saved since it was last seen.
  bool getAnnotsFromOfflineCopy(PDDoc onlineDocument, bool force);
  // With what was deleted there: no older file brings it back.
  std::shared_ptr<FollowedDocument> follow(PDDoc copy) const;
  // With allowBrowse the person may look for a file that is gone. Null when nothing was opened.
  HVDoc openLocalCopy(HSCabinet record, bool allowBrowse);

  // --- Why the online document is saved: without one of these reasons the reviewer is warned. They nest. ---
  void beginGoingOffline() { goingOffline_++; }
  void endGoingOffline() { goingOffline_--; }
  void beginEmailing() { emailing_++; }
  void endEmailing() { emailing_--; }

  void addObserver(CPDOfflineMgrObserver* observer) { observers_.add(observer); }
  void removeObserver(CPDOfflineMgrObserver* observer) { observers_.remove(observer); }
  void didRemoveDocument(const std::string& localID);  // tells the observers

 private:
  class ReviewWatcher;

  static void SaveWithParams(PDDoc document, PDSaveParameters* parameters);
  void didSave(PDDoc document, HVDoc shown, const PDSaveParameters& parameters, const std::string& copyID);
  HSCabinet recordOf(PDDoc document) const;  // as the online document when it is on the web, else as a copy
  void didChangeDocument(const std::string& localID);

  CDocDataStore remote_, local_;
  int goingOffline_ = 0, emailing_ = 0;
  ObserverList<CPDOfflineMgrObserver> observers_;
  std::unique_ptr<ReviewWatcher> reviewWatcher_;
};

inline CPDOfflineMgr* gCPDOfflineMgr = nullptr;

void CPDOfflineMgrInit();
void CPDOfflineMgrTerm();
