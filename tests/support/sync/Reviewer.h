// A person in a shared review, at a computer of their own: a HOME with its Synchronizer, an identity, and their copy of
// the document. People take turns at the one viewer of this process; their Synchronizers all go on meanwhile.
//
//   Reviewer ann("Ann", folder), bo("Bo", folder);
//   ann.sitDown();
//   ann.addNote("first", "Hello");
//   ann.publish();
//   bo.sitDown();   // Ann saves and closes
//   bo.receive();
#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <stdexcept>

#include "host/api/HavrView.h"
#include "host/core/files/Files.h"
#include "host/script/ScriptRunner.h"
#include "host/view/page/ShownDocuments.h"
#include "plugin/collab/CHVCollabMgr.h"
#include "plugin/collab/shared/CAsyncAnnotStore.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CPDAnnotMgr.h"
#include "tests/fixtures/PdfText.h"
#include "tests/support/sync/SynchronizerHome.h"

class Reviewer {
 public:
  using Wait = std::function<bool(const std::function<bool()>& condition)>;

  // Their address is name@example.org. Make all people before the first sits down.
  Reviewer(std::string name, std::string source, const std::string& pdf = emptyPages(2, ""))
      : name_(std::move(name)), source_(std::move(source)), file_(home_.path() / "Plan.pdf") {
    viewer::writeWholeFile(file_, pdf);
  }
  ~Reviewer() {
    if (seated_) seated_->leave(false);
    if (CWorkflowInfo* record = recordOfReview()) CWorkflowMgr::get().removeInfo(record);
  }

  // This is for tests without a window. Tests with one put their own function here.
  Wait wait = [](const std::function<bool()>& condition) {
    return eventually([&] { return CResourceManager::sm_instance->processUpdatesOnIdle(), condition(); });
  };

  // Starts the viewer, opens their file and joins the review; returns when its first check is over.
  void sitDown() {
    open();
    join();
    awaitCheck();
  }
  void open() {
    if (seated_) seated_->leave();
    home_.makeCurrent();
    restartViewer();
    HavrView::setIdentityText(kName, CHSText(name_).get());
    HavrView::setIdentityText(kEmail, CHSText(name_ + "@example.org").get());
    seated_ = this;
    shown_ = viewer::openShown(file_);
  }
  void join() const {
    // All share the records of this process. What one computer remembers, another must not know.
    if (CWorkflowInfo* record = recordOfReview()) {
      record->setDirection(name_ + "@example.org" == kInitiator ? CWorkflowInfo::kInitiated : CWorkflowInfo::kReceived);
      record->setNotAdopted(notAdopted_);
      record->setOfferedToAdopt(offeredToAdopt_);
    }
    const std::string answer = run("Collab.registerReview({doc: this, ui: false, id: '" + std::string(kReviewID) +
                                   "', initiator: '" + kInitiator + "', source: '" + source_ + "'})");
    if (answer != "true") throw std::runtime_error(name_ + " cannot join: " + answer);
  }
  // Closes without a question, and ends the viewer.
  void leave(bool saves = true) {
    if (viewer::findShown(shown_)) {
      if (saves) viewer::saveShown(shown_);
      viewer::closeShown(shown_);
    }
    if (const CWorkflowInfo* record = recordOfReview()) {
      notAdopted_ = record->getNotAdopted().utf8();
      offeredToAdopt_ = record->getOfferedToAdopt().utf8();
    }
    seated_ = nullptr;
    restartViewer();
  }

  // --- What they do, without the bar's buttons. Each returns when the Synchronizer has answered. ---
  bool check() const {
    store().syncState();
    return awaitCheck();
  }
  void receive() const {
    check();
    gCHVCollabMgr->syncSharedReview(shown_, true, false);
  }
  bool publish() const {
    gCHVCollabMgr->syncSharedReview(shown_, false, true);
    return wait([&] { return store().getPublishState() != TransferState::kStateInProgress; }) &&
           store().getPublishState() == TransferState::kStateDone;
  }

  std::string run(const std::string& script) const {
    return viewer::runTrustedScript(viewer::TrustedEvent::kConsole, document(), script, "reviewer.js").text;
  }
  CPDAnnot* add(HSAtom type, const CEStr& name,
                CAgg params = CAgg::HSAtomMap{{point_K, CAgg::Vector{100, 700}}}) const {
    params.combine(CAgg::HSAtomMap{{type_K, type}, {name_K, name}}, false);
    if (!params.has(page_K)) params[page_K] = 0;
    if (!params.has(author_K)) params[author_K] = author();
    return gCPDAnnotFactory->newAnnot(document(), std::move(params), kUserEdit);
  }
  CPDAnnot* addNote(const CEStr& name, const CEStr& text = "text") const {
    return add(Text_K, name, CAgg::HSAtomMap{{point_K, CAgg::Vector{100, 700}}, {contents_K, text}});
  }

  // --- What they have --------------------------------------------------------------------------------
  std::string author() const { return name_ + " (" + name_ + "@example.org)"; }
  const std::string& file() const { return file_; }
  void useFile(std::string path) { file_ = std::move(path); }  // another copy, from the next time on
  void mean(HVDoc shown) { shown_ = shown; }                   // which they have opened in another way
  const SynchronizerHome& home() const { return home_; }
  HVDoc shown() const { return shown_; }
  PDDoc document() const { return HavrView::modelDocumentOf(shown_); }
  CAsyncAnnotStore& store() const { return *gCHVCollabMgr->getSharedReviewAnnotStore(shown_); }
  CPDAnnot* comment(const CEStr& name, int32_t page = 0) const {
    const PDAnnot annot = CPDAnnotMgr::fromName(document(), page, name);
    return annot ? gCPDAnnotFactory->fromPDAnnot(page, annot) : nullptr;
  }
  // "name: text", sorted.
  std::vector<std::string> comments() const {
    gCPDAnnotFactory->internPDDoc(document());
    std::vector<std::string> all;
    for (const CPDAnnot* annot : gCPDAnnotFactory->getAnnotVector(document()))
      all.push_back(annot->getParam(name_K).toEStr().utf8() + ": " + annot->getParam(contents_K).toEStr().utf8());
    std::ranges::sort(all);
    return all;
  }

  // `annotations` are the dictionaries of those on the first page.
  static std::string emptyPages(int count, const std::string& annotations = "") {
    std::string kids;
    for (int page = 0; page < count; page++) kids += std::to_string(3 + page) + " 0 R ";
    PdfText text;
    text.add("<< /Type /Catalog /Pages 2 0 R >>");
    text.add("<< /Type /Pages /MediaBox [0 0 612 792] /Count " + std::to_string(count) + " /Kids [" + kids + "] >>");
    for (int page = 0; page < count; page++)
      text.add("<< /Type /Page /Parent 2 0 R /Annots [" + (page == 0 ? annotations : "") + "] >>");
    return text.file(1, "/ID [(0123456789abcdef) (0123456789abcdef)]");
  }

 private:
  static constexpr const char* kReviewID = "thePlan";
  static inline const std::string kInitiator = "ida@example.org";
  static inline Reviewer* seated_ = nullptr;

  static CWorkflowInfo* recordOfReview() { return CWorkflowMgr::get().findInfoForDocID(kReviewID); }
  static void restartViewer() {
    CResourceManagerTerm();
    CResourceManagerInit();
  }
  bool awaitCheck() const {
    return wait([&] { return store().getSyncState() >= TransferState::kStateFailed; }) &&
           store().getSyncState() == TransferState::kStateDone;
  }

  const std::string name_, source_;
  const SynchronizerHome home_;
  std::string file_;
  std::string notAdopted_, offeredToAdopt_;
  HVDoc shown_;
};
