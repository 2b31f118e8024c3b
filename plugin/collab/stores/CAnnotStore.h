// The place where a review keeps the comments of one open document: the first load from there, and the merge in both
// directions. A kind of store says how its comments are listed, completed and changed.
//
// A record has the properties of a comment by their atoms (CPDAnnot::getParams). Page and name tell which comment it
// is, "modDate" which copy is newer, and "author" who may change it.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "plugin/core/values/CAgg.h"
#include "plugin/feeds/comments/CAnnotRef.h"

class CPDAnnot;

// What is to be done about a comment where a store and its document differ.
enum class MergeStep {
  kNothing,
  kAdd,  // to the document
  kRefresh,
  kRemove,
  kPublish,  // to the store
  kPublishChange,
  kPublishDeletion,
  kOfferToAdopt,  // nobody has published it, and this person might, as its new author
};

class CAnnotEnum {
 public:
  virtual ~CAnnotEnum() = default;
  // Fills in at least "name", "page", "modDate" and "author" of the next comment. False when none is left.
  virtual bool next(CAgg& record) = 0;
  virtual bool hasFailed() const { return false; }  // it ended before its last record
};

class CAnnotStore {
 public:
  using Records = std::vector<CAgg>;
  using Refs = std::vector<CAnnotRef>;

  // The store of the shared review or of the script's "collabStore", else one of the default type. Null when there is
  // none.
  static std::shared_ptr<CAnnotStore> newFromDoc(PDDoc document, const CEStr& userName);

  CAnnotStore(PDDoc document, CEStr userName) : document_(document), userName_(std::move(userName)) {}
  virtual ~CAnnotStore() = default;
  CAnnotStore(const CAnnotStore&) = delete;
  CAnnotStore& operator=(const CAnnotStore&) = delete;

  PDDoc getPDDoc() const { return document_; }
  const CEStr& getUserName() const { return userName_; }

  // Puts the store's comments into the document, and hands its settings to the collaboration manager.
  virtual bool init(bool skipOwn);
  // Sends the changes to own comments, receives those to the others', or both. All are an administrator's own. After
  // false the document is as it was.
  virtual bool sync(bool send, bool receive);
  // Call it when the document may never have got its own comments: those that only the store has are not deleted
  // there.
  void keepOwnComments() { keepsOwnComments_ = true; }
  // True when the store decides whether its document closes; `closes` is the decision.
  virtual bool canDoClose(int32_t closeType, bool* closes) { return false; }

  // --- What makes a kind of store ------------------------------------------------------------------
  // Lists the store's comments, in any order. Null when the store cannot be read.
  virtual std::unique_ptr<CAnnotEnum> enumerate(bool forSync) = 0;
  // `deleted` has the own comments that only the store has; the records are complete. False ends the merge.
  virtual bool update(const Refs& deleted, const Records& added, const Records& changed) = 0;
  // Gives records of the enumerator all their properties. False when it could not: then none of them is used.
  virtual bool complete(Records& records) = 0;
  // A map with any of "comments", "trackerUI", "collabUser" (texts), "privateAnnotsAllowed" and "isAdmin".
  virtual bool getDocInfo(CAgg& info) { return false; }
  // Adds the comments of the first load. A record that makes no comment is left out.
  virtual void addCommentsToDocument(Records& records);

 protected:
  // What is to be done about a comment that the store has, the document, or both. By itself a store knows neither what
  // was deleted in the document nor what it has lost: an own comment that only one of them has was made or deleted in
  // the document, and one by somebody else in the store.
  virtual MergeStep stepOf(const CAgg* record, const CPDAnnot* annot, bool sends);
  bool isAdmin() const;

  const PDDoc document_;
  CEStr userName_;

 private:
  struct Changes;
  bool load(bool skipOwn);
  Changes changesFrom(CAnnotEnum& stored, bool sends);
  bool apply(Changes& changes);
  void applyDocInfo();

  bool keepsOwnComments_ = false;
};
