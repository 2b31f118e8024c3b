// Documents on screen: the records behind HVDoc, from opening to closing.
//
// They exist with or without a window, so that the command line and tests go the same roads. Their opening, saving and
// closing are in OpenShown.cc, SaveShown.cc and MayClose.cc.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "host/api/HavrView.h"
#include "host/view/page/PageView.h"

namespace viewer {

class OwnedPath;

class ShownDocument {
 public:
  ShownDocument(PDDoc document, std::string temporaryTitle);

  HVDoc handle() const { return {serial_, serial_}; }
  PDDoc document() const { return document_; }
  PageView& view() { return *view_; }
  void endView();

  std::string title() const;         // the temporary one, else the name of the file
  std::string path() const;          // empty for a document never saved, or not on this machine
  std::string fileName() const;      // to propose for a copy
  std::string proposedPath() const;  // that name beside the file, or alone when there is none that lasts
  void endTemporaryTitle() { temporaryTitle_.clear(); }
  bool hasFile() const;
  bool isUnderReview() const;  // at a web address
  bool isModified() const;
  bool isLive() const { return state_ == State::kLive; }  // open, and not closing
  bool isDead() const { return state_ == State::kDead; }  // everybody knows that it closes

  HSAtom selectionType = kNoAtom;
  void* selectionData = nullptr;

 private:
  friend void closeShown(HVDoc handle);
  enum class State { kLive, kClosing, kDead };

  const uint32_t serial_;
  const PDDoc document_;
  std::string temporaryTitle_;
  std::unique_ptr<PageView> view_;
  State state_ = State::kLive;
};

// Takes over the reference to the document.
HVDoc showDocument(PDDoc document, std::string temporaryTitle = "", bool visible = true);
// Opens the file through the entry that plug-ins may have replaced. A file of comments is added to its document. Raises
// on failure.
HVDoc openShown(const std::string& pathOrAddress);
// Finds or opens the document that a file of comments belongs to, and adds them. Raises, also when the person gives up.
using CommentFileOpener = HVDoc(const std::string& path);
void openCommentFilesBy(CommentFileOpener* opener);

// Asks plug-ins, and the person when something is unsaved. Answers false when the document is to stay open.
bool mayClose(HVDoc handle);
// Closes at once; what is unsaved is lost.
void closeShown(HVDoc handle);
// Asks, and closes if the document may close. Answers false when it stayed open.
bool askAndClose(HVDoc handle);

// Saves through the entries that plug-ins may have replaced, with an alert when it fails. Answers false when it was not
// saved.
bool saveShown(HVDoc handle);
bool saveShownAs(HVDoc handle);
bool saveShownToAddress(HVDoc handle);
// Does "Save As" with the name already chosen. Raises on failure.
bool saveShownTo(HVDoc handle, const OwnedPath& target);

std::string nameOfFile(HSFile file);  // without its folder

ShownDocument* findShown(HVDoc handle);  // null for a stale one
ShownDocument& shownOf(HVDoc handle);    // raises
std::vector<HVDoc> shownDocuments();     // in order of opening
HVDoc activeDocument();                  // null while an empty window is in front

// While an object of this class lives, the document is the active one, whichever window is in front.
class DocumentContext {
 public:
  explicit DocumentContext(HVDoc document) : document_(document) { HavrView::enterDocumentContext(document_); }
  ~DocumentContext() { HavrView::leaveDocumentContext(document_); }
  DocumentContext(const DocumentContext&) = delete;
  DocumentContext& operator=(const DocumentContext&) = delete;

 private:
  HVDoc document_;
};

}  // namespace viewer
