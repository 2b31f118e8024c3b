// The owner of every open document's review. It gives a document its comment store and keeps the two in step, knows the
// reviewer's name and rights, and is the CHVReviewRules that tools and panels ask.
//
// There are three kinds of review. One that is browser-based lasts from `begin` to `end`, and gets a store for each
// exchange. A shared review has its CAsyncAnnotStore until the document closes. One by e-mail, or for approval, has no
// store: the copies that come back are merged (CReturnedCopies).
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

#include "plugin/collab/CHVInviter.h"
#include "plugin/core/Temporarily.h"
#include "plugin/core/text/CHSText.h"
#include "plugin/core/values/CAgg.h"
#include "plugin/model/CHVReviewRules.h"

class CAsyncAnnotStore;
class CWorkflowInfo;

class CHVCollabMgr : public CHVReviewRules {
 public:
  CHVCollabMgr();
  ~CHVCollabMgr() override;
  CHVCollabMgr(const CHVCollabMgr&) = delete;
  CHVCollabMgr& operator=(const CHVCollabMgr&) = delete;

  // --- In which review a document is ---------------------------------------------------------------
  bool isOpenForCollab(HVDoc document) const override;       // browser-based or shared
  bool isOpenForEMailCollab(HVDoc document) const override;  // by e-mail or for approval
  bool isOpenForEMailCollab(PDDoc document) const;
  bool isOpenForOfflineCollab(HVDoc document) const;  // it is an offline copy, or has one
  bool isOpenForOfflineCollab(PDDoc document) const;
  bool isSharedReview(HVDoc document) const;
  // A local file that is no offline copy, or a second window on a document under review: `begin` leaves these alone.
  bool isCollabDupe(HVDoc document) const;

  // --- Browser-based reviews. What the store raises is raised again. -------------------------------
  void begin(HVDoc document, bool runInit = true);  // `runInit`: with the store's first load
  void beginOnIdle(HVDoc document, bool runInit = true);
  // Begins the review where that is needed. Also serves a shared review. False when the store could not be reached.
  bool sync(HVDoc document, bool send, bool receive, bool tellUpload);
  void end(HVDoc document, bool sendFirst);
  bool sendBeforeClosing(HVDoc document);  // false when that has failed, and the person stays
  // Before an offline copy takes the place of the document. What cannot be sent now goes on with the copy, and its
  // store gives no advice.
  void sendLastComments(HVDoc document);
  bool isSendingLastComments() const;
  bool isDirty(HVDoc document) const;  // it has changes that were not sent yet
  void setDirty(HVDoc document, bool isDirty) override;

  // --- Shared reviews ------------------------------------------------------------------------------
  void setDocumentIsSharedReview(HVDoc document, CWorkflowInfo* record, bool syncAfterDialog, bool showStatusDialog);
  CAsyncAnnotStore* getSharedReviewAnnotStore(HVDoc document) const;              // null for any other document
  std::shared_ptr<CAnnotStore> holdSharedReviewAnnotStore(HVDoc document) const;  // for work that may see it close
  CWorkflowInfo* getSharedReviewInfo(HVDoc document) const;
  // False when the store did not take what was to be sent, or could not be read.
  bool syncSharedReview(HVDoc document, bool receive, bool send);

  // --- Invitations. Record and texts may be null. Inviters are not owned. --------------------------
  // Title and explanation are those of the dialog; "%docname%" and "%url%" in the explanation are filled in.
  InviteResult invite(HVDoc document, CWorkflowInfo* record, const CHSText& title, const CHSText& explanation);
  void setInviter(HVDoc document, CHVInviter* inviter);  // null: the default one
  void setDefaultInviter(CHVInviter* inviter);

  // --- The reviewer --------------------------------------------------------------------------------
  CEStr getUserName(HVDoc document) const override;  // as the store, the offline copy or the identity has it; "GUEST"
  CEStr getReviewerName(HVDoc document) const override;
  void setUserName(HVDoc document, const CEStr& name);
  // `newParams` are those of a comment that is being made, and has no author yet.
  bool ownAnnot(HVDoc document, const CPDAnnot* annot, const CAgg* newParams = nullptr) const;
  bool ownAnnots(HVDoc document, const std::vector<CPDAnnot*>& annots) const override;
  bool collabAnnots(HVDoc document, const std::vector<CPDAnnot*>& annots) const override;
  void prepNewAnnotParams(HVDoc document, CAgg& params) const;  // in a review, the reviewer becomes the author
  // Scripts may change the reviewer's properties only while the manager runs the document's store.
  bool shouldAllowCollabUserPropAccess(HVDoc document) const;

  // --- What the review prescribes. Outside it, an offline copy remembers the first three. ----------
  bool getPrivateAnnotsAllowed(HVDoc document) const override;
  void setPrivateAnnotsAllowed(HVDoc document, bool allowed);
  bool getHaveAdminPrivs(HVDoc document) const;  // in a shared review only who began it can have them
  void setHaveAdminPrivs(HVDoc document, bool has);
  bool getShowBasicAuditTrail(HVDoc document) const override;
  void setShowBasicAuditTrail(HVDoc document, bool shows);
  bool getShowAnnotToolsWhenNoCollab(HVDoc document) const override;
  void setShowAnnotToolsWhenNoCollab(HVDoc document, bool shows);
  CEStr getCommentFeed(HVDoc document) const;  // no text when it has none
  void setCommentFeed(HVDoc document, const CEStr& url);
  CEStr getTrackerUI(HVDoc document) const;
  void setTrackerUI(HVDoc document, const CEStr& name);

  // --- Types of stores. One that is not registered has no texts and no flags. ----------------------
  using StoreFactory = std::unique_ptr<CAnnotStore> (*)(HSAtom type, PDDoc document, const CEStr& userName);
  // Answers the type's settings as the last session left them, to be read or filled; null when it is known already.
  CEStr* addAnnotStore(HSAtom type, const CEStr& uiName, StoreFactory factory, bool hidden);
  std::unique_ptr<CAnnotStore> createAnnotStore(HSAtom type, PDDoc document, const CEStr& userName) const;
  std::vector<HSAtom> getAnnotStoreVector() const;
  HSAtom getDefaultAnnotStore() const;  // kNoAtom: none
  void setDefaultAnnotStore(HSAtom type);
  CEStr* getAnnotStore(HSAtom type);  // its settings
  void setAnnotStoreSettings(HSAtom type, const CEStr& settings);
  CEStr getAnnotStoreUIName(HSAtom type) const;
  bool isAnnotStoreHidden(HSAtom type) const;
  bool getAnnotStoreFSBased(HSAtom type) const;
  bool getAnnotStoreNoSettings(HSAtom type) const;
  // A type whose flag is set before it is added stays without a factory.
  void setAnnotStoreFSBased(HSAtom type, bool isBased);
  void setAnnotStoreNoSettings(HSAtom type, bool hasNone);

  // --- Models of states; their table is gCHVActionHandlers -----------------------------------------
  // Replaces a model of that name. `states` and `order` are as CHVActionHandler takes them.
  void addAction(const CHSText& name, const CHSText& uiName, const CAgg& states, const CHSText& defaultState,
                 bool hidden, bool history, std::vector<HSAtom> order = {});
  void removeAction(const CHSText& name);
  // What each reviewer has said of the whole document: {stateModel, author, state, modDate, Annot}.
  std::vector<CAgg> getDocumentState(HVDoc document, HSAtom model) const;
  std::vector<CAgg> getApprovalState(HVDoc document) const;

  // --- Copies that come back by e-mail -------------------------------------------------------------
  void importNotesIntoReviewOnIdle(HVDoc copy, bool close);
  void abortImport(HVDoc copy);               // its next merge, or the question about it, is left out
  bool inInternalOpen(HVDoc document) const;  // the tracked document is being opened for a merge

  bool announcesImports(PDDoc document) const override;
  std::optional<bool> takesIn(PDDoc document, int32_t page, PDAnnot incoming) override;
  // While it lives, what is imported into the document comes from its store, at the wish of a script.
  [[nodiscard]] Temporarily<PDDoc> receivingFromStore(PDDoc document);

 private:
  struct State;
  const std::unique_ptr<State> state_;
};

extern std::unique_ptr<CHVCollabMgr> gCHVCollabMgr;

void CHVCollabMgrInit();  // after CPDOfflineMgrInit
void CHVCollabMgrTerm();
