// The row of one comment or reply.
//
// Closed, it shows the checkmark, the kind, the author, two lines of the text and how many replies and states there
// are. Open, it adds subject and date and shows the whole text. A click on the text turns that into an editor; the
// handler decides when the typed text is written.
#pragma once

#include <optional>

#include "host/api/views/HVTextEditView.h"
#include "plugin/core/values/CAgg.h"
#include "plugin/ui/panel/rows/CHVPanelItem.h"

class CHVTextEditView;

class CHVPanelAnnotItem final : public CHVPanelItem {
 public:
  // Takes its place among the comment rows of the parent, and makes its item there.
  CHVPanelAnnotItem(CHVAnnotPanelHandler& handler, CPDAnnot* annot, CHVPanelItem& parent, const CommentPlace& place);
  ~CHVPanelAnnotItem() override;

  static CHVPanelAnnotItem* of(CPDAnnot* annot);  // null when it is not listed
  // Rows may be made while a comment is being deleted and still lies on its page: nobody answers it any more.
  static bool answersComment(const CPDAnnot& annot);

  Type getType() const override { return kAnnot; }
  CPDAnnot* getData() const override { return annot_; }
  bool isReply() const { return isReply_; }
  CHVPanelAnnotItem& threadRoot() const { return *threadRoot_; }  // the row right under the header
  // False, and nothing changes, when the row would have to stand between other siblings.
  bool takePlace(CommentPlace place);

  bool canOpen() const override { return true; }
  void execute() override;  // opens or closes the pop-up note

  void refresh() override;
  void openStateChanged() override;
  void selectedStateChanged() override;
  void childrenChanged() override;
  void willDetach() override;

  // --- Editing the text ----------------------------------------------------------------------------
  bool mayEdit() const;
  void startEdit();  // now, or when the row gets its views
  // Somebody else has changed the comment: the editor goes on with its text, unless the person has typed another.
  void followText(bool dropsTyped);
  // The runs in the editor, in stored form, when they differ from those of the last call or of the start.
  std::optional<CAgg> takeTypedText();
  bool isEmptied() const;                // so that the comment would go with its text, and with it this row
  std::optional<CAgg> takeUndoneText();  // as they were before the user took typing back, if that was the last thing
  std::optional<CAgg> endEdit();         // the typed ones, and the row shows them in place of the editor
  const CHVTextEditView* editor() const;

 private:
  struct Views;
  void init(HVView view) override;
  void didAttach() override;
  void createEditor();
  void fillEditor();
  void noteTyping();
  void setTyped(bool isTyped);
  void refreshMarks();
  void showContents(CAgg runs);
  void colorizeReplies();

  CPDAnnot* const annot_;
  CHVPanelAnnotItem* const threadRoot_;
  const bool isReply_;
  bool isStripe_ = false;       // every second reply of a thread
  bool stripesAreDue_ = false;  // of a thread's root: replies came or went
  bool pendingEdit_ = false;
  CommentRows::iterator place_;
  std::unique_ptr<Views> views_;
};
