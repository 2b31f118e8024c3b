// Base of the tests of a document under review at a web address: a server with "Plan B.pdf", and a folder for the
// comments.
#pragma once

#include <filesystem>

#include "host/core/files/Files.h"
#include "host/net/documents/ReviewDocuments.h"
#include "plugin/collab/CHVCollabMgr.h"
#include "plugin/collab/offline/CPDOfflineMgr.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/review/copies/ReviewCopies.h"
#include "tests/support/DAVServer.h"
#include "tests/support/QueuedAnswers.h"
#include "tests/support/ShownComments.h"
#include "tests/support/WindowDriver.h"

class BrowserReviewDriver : public WindowDriver {
 protected:
  // The base goes first, and the comment store is configured before a test can open the document.
  // The served file already holds one square by Olga with the subject "old". The first part of its
  // ID has 600 hex digits, which is 300 bytes.
  void SetUp() override {
    WindowDriver::SetUp();
    server.put("Plan B.pdf",
               ShownComments::textOf({{"/Subtype /Square /Rect [50 50 90 90] /T (Olga) /NM (o) /Subj (old)"}})
                   .file(1, "/ID [<" + std::string(600, 'a') + "> <bb>]"));
    HavrView::storeAlertAnswer("Marqel:ForcedUpload", 1);
    std::filesystem::create_directory(inHome("comments"));
    gCHVCollabMgr->setAnnotStoreSettings(Core::atomFromText("FSFDF"), inHome("comments/"));
    gCHVCollabMgr->setDefaultAnnotStore(Core::atomFromText("FSFDF"));
  }

  // HOME must be set, as a string cannot be made from a null pointer.
  static std::string inHome(const std::string& name) { return std::string(getenv("HOME")) + "/" + name; }

  // The helpers below work on the document named here, so call this again when another one is
  // shown.
  void mean(HVDoc shown) {
    document = shown;
    view = HavrView::pageViewOf(shown);
    model = HavrView::modelDocumentOf(shown);
    settle();
  }
  // Opening returns before the review is ready, hence the wait. A failed ASSERT leaves just this
  // helper, not the test.
  void openOnline() {
    mean(viewer::openForReview(address));
    ASSERT_TRUE(waitFor([&] { return gCHVCollabMgr->isOpenForCollab(document); }));
  }
  void saveOfflineCopy(const std::string& path) {
    // The answer has to be queued before the command runs, because the dialog asks for it
    // meanwhile.
    viewer::answerNextFileDialog({path});
    run([&] { CollabSaveAndWorkOffline(document); });
  }

  CPDAnnot* addOwnComment(const char* subject) {
    return gCPDAnnotFactory->newAnnot(model,
                                      CAgg::HSAtomMap{{type_K, HSAtom(Square_K)},
                                                      {page_K, 0},
                                                      {subject_K, subject},
                                                      {rect_K, CAgg::Vector{100, 600, 200, 700}},
                                                      {author_K, gCHVCollabMgr->getUserName(document)}},
                                      kUserEdit);
  }
  // Covers page 0, where Olga's square and those of addOwnComment lie.
  std::vector<CPDAnnot*> comments() const {
    gCPDAnnotFactory->internPDDoc(model);
    return gCPDAnnotFactory->getAnnotVectorForPage(model, 0);
  }
  // Puts a space after each subject, also the last: "old " for the untouched document.
  std::string subjects() const {
    std::string all;
    for (CPDAnnot* comment : comments()) all += comment->getParam(subject_K).toEStr().utf8() + " ";
    return all;
  }

  DAVServer server;
  // Built from server, which must stay declared before it.
  const std::string address = server.url("Plan%20B.pdf");
};
