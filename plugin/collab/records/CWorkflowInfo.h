// The record of one review: its kind, its people, its dates and where its document and its comments live.
//
// It lies in a cabinet of the store that CWorkflowMgr keeps, and lives until the manager's observers hear willRemove.
// While its document is open it is bound to that, and answers live values. A setter tells the manager's observers and
// saves the store, unless its comment says "quiet"; CWorkflowMgr::Batch makes one broadcast of several.
// Addresses of servers are stored without user name and password.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <utility>

#include "plugin/collab/records/DocIdentity.h"
#include "plugin/core/files/CHSPathName.h"
#include "plugin/core/values/CAgg.h"

class CWorkflowInfo {
 public:
  enum WorkflowType : int32_t { kBrowserReview = 0, kEmailReview = 1, kApproval = 2, kSharedReview = 3 };
  enum WorkflowState : int32_t { kRunning = 0, kRejected = 1, kCompleted = 2 };
  enum ReviewDirection : int32_t { kInitiated = 0, kReceived = 1 };

  explicit CWorkflowInfo(HSCabinet record) : record_(record) {}
  CWorkflowInfo(const CWorkflowInfo&) = delete;
  CWorkflowInfo& operator=(const CWorkflowInfo&) = delete;
  static void deleter(void* info);

  HSCabinet getCab() const { return record_; }

  // --- Its document --------------------------------------------------------------------------------
  PDDoc getPDDoc() const { return document_; }  // null while it is closed
  void setPDDoc(PDDoc document);                // binds and notes the place; null keeps the last live values
  void changePDDoc(PDDoc document);             // the review goes on in another file
  void updateInfo();                            // stores the live values; quiet
  void updateOnlineInfo();                      // comment feed and tracker interface of a document in a browser

  std::string getDocID() const;        // empty without one
  void setDocID(std::string_view id);  // quiet
  CEStr getHavrelaURL() const;         // the link that opens it
  CEStr getDocName(PDDoc copy = {}) const;
  CEStr getRemoteDocName() const;
  CHSText getTitle() const;
  static CHSText getTitle(PDDoc document);
  std::string getRemoteURL() const;  // empty without one, and for e-mail reviews and approvals
  CHSPathName getLocalPath() const;  // no path without one, and for browser reviews
  CHSPathName getSourceDocumentPath() const;
  void setSourceDocumentPath(const CHSPathName& path);  // quiet

  void setOriginalDoc();  // the bound document is the master copy
  bool isOriginalDoc() const;
  bool shouldCheckOriginalDoc() const;

  // Copies of the document that lead to this record. They are known by their two file identifiers alone.
  void addProxy(PDDoc document);
  void addProxy(const DocIdentity& identifiers);
  DocIdentity getProxy() const;  // of the first

  // Null when it cannot be found, or opens in a browser. With `ask` the person may look for a missing file.
  HVDoc openForCollab(bool ask);
  // Mails the document, or the given copy that is open; "%docname%" is filled in. False when no mail was handed over.
  bool returnToInitiator(const CHSText& subject, const CHSText& message, PDDoc copy = {});

  // --- The review ----------------------------------------------------------------------------------
  WorkflowType getWorkflowType() const;
  void setWorkflowType(WorkflowType type);
  WorkflowState getWorkflowState() const;
  void setWorkflowState(WorkflowState state);
  ReviewDirection getDirection() const;
  // This person has begun a review by mail.
  bool getsAnswers() const { return getWorkflowType() == kEmailReview && getDirection() == kInitiated; }
  void setDirection(ReviewDirection direction);
  int32_t getPosition() const;
  void setPosition(int32_t position);
  CEStr getInitJS() const;  // no text without one
  void setInitJS(const CEStr& script);
  CHSText getFolder() const;  // no text without one. A record is in one folder at most, of whatever set
  void setFolder(const CHSText& name);
  CAgg getReviewMetadata(const CEStr& name) const;  // void without any
  void setReviewMetadata(const CEStr& name, const CAgg& value);
  CAgg::Vector getApprovalState() const;
  CAgg getCommentState() const;  // a map from author to the number of comments

  // --- People, as bare addresses, divided by ";". A missing list is an empty text --------------------
  CHSText getInvitees() const;
  void setInvitees(const CHSText& addresses);
  CHSText getCCed() const;
  void setCCed(const CHSText& addresses);
  CHSText getBCCed() const;
  void setBCCed(const CHSText& addresses);
  void addPeople(const CHSText& invitees, const CHSText& cc, const CHSText& bcc);  // who is there already stays as is
  CHSText getInitiator() const;  // no text in a review that this user began
  void setInitiator(const CHSText& address);
  bool getInitiatorEmailRequest() const;
  void setInitiatorEmailRequest(bool requested);

  // --- Dates. No value removes one -------------------------------------------------------------------
  using Date = std::optional<HSTimeRec>;
  Date getDate(const char* key) const;
  void setDate(const char* key, const Date& date);
  Date getDeadDate() const { return getDate("deadDate"); }
  void setDeadDate(const Date& date) { setDate("deadDate", date); }
  Date getSentDate() const { return getDate("sentDate"); }
  void setSentDate(const Date& date) { setDate("sentDate", date); }
  Date getRespondedDate() const { return getDate("respondedDate"); }
  void setRespondedDate(const Date& date) { setDate("respondedDate", date); }

  // --- What its document had when the review began ---------------------------------------------------
  CEStr getSentComments() const;  // as TextOfDates writes them
  void setSentComments(const std::string& dates);
  int32_t getSentPageCount() const;  // 0 when it is not known
  void setSentPageCount(int32_t count);

  // --- Toolbars of an e-mail review; the setters are quiet -------------------------------------------
  bool getAutoShowCommentingToolbar() const;
  void setAutoShowCommentingToolbar(bool show);
  bool getAutoShowAdvCommentingToolbar() const;
  void setAutoShowAdvCommentingToolbar(bool show);
  bool getAutoShowMeasuringToolbar() const;
  void setAutoShowMeasuringToolbar(bool show);

  // --- Where the comments live. Each answers no text without a value ---------------------------------
  CHSText getCommentFeed();  // stores the live value
  void setCommentFeed(const CHSText& url);
  CHSText getTrackerUI();  // stores the live value
  void setTrackerUI(const CHSText& name);
  CEStr getCommentSourceURL() const;
  bool isCommentSourceURL(std::string_view url) const;
  void setCommentSourceURL(const CEStr& url);
  CEStr getCommentServer() const;  // the host of the source
  CEStr getCommentDestinationURL() const;
  void setCommentDestinationURL(const CEStr& url);
  CEStr getDriverURI() const;
  void setDriverURI(const CEStr& uri);

  // --- A shared review -------------------------------------------------------------------------------
  int32_t getDraftCommentCount() const;
  void setDraftCommentCount(int32_t count);
  // What is saved in one file of the review and not published yet, as TextOfDates writes it. A person may have several:
  // each has its own.
  struct Unsent {
    std::string drafts = {};        // own comments that no feed has
    std::string deletions = {};     // those that the file has lost and the review still has
    std::string deletedWords = {};  // the same, with their marks
    bool operator==(const Unsent&) const = default;
  };
  Unsent getUnsent(PDDoc file) const;
  void setUnsent(PDDoc file, const Unsent& unsent);
  // Likewise: comments by others that the person leaves unpublished, or was asked about and may have adopted.
  CEStr getNotAdopted() const;
  void setNotAdopted(const CHSText& comments);
  CEStr getOfferedToAdopt() const;
  void setOfferedToAdopt(const CHSText& comments);
  // The file may lack comments that the review has: it was closed without saving.
  bool lacksComments() const;
  int32_t getLastReviewersCount() const;
  void setLastReviewersCount(int32_t count);
  bool isWorkingOffline() const;
  void setIsWorkingOffline(bool isOffline);
  bool hasSharedReviewInfo() const;     // the resource manager knows the review
  bool hasConnectedOnce() const;        // and a resource below it
  int32_t getConnectionStatus() const;  // 200, the status of a resource that failed, or 404 for an unknown review

 private:
  friend class CWorkflowMgr;

  void broadcast() const;
  void changeInteger(const char* key, int32_t value);
  void changeBoolean(const char* key, bool value);
  void changeText(const char* key, const CHSText& text);
  HVDoc askForDocument();

  PDDoc document_;
  HSCabinet record_;
  bool isAnnounced_ = false, isLeaving_ = false;  // the manager's observers know it; they have heard that it goes
};
