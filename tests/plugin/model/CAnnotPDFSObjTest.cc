/*
 * Searches the comments of a shown document and checks which one is selected afterwards. Each
 * search goes on from the selection that the one before it left, so the order of the expectations
 * matters. Later steps change, undo and delete comments between searches, to see that the search
 * follows the document.
 */
#include <gtest/gtest.h>

#include "host/view/input/SelectedComments.h"
#include "host/view/window/Find.h"
#include "plugin/model/CAnnotPDFSObj.h"
#include "plugin/ui/comments/CommentSelection.h"
#include "tests/support/ShownComments.h"

namespace {

class CAnnotPDFSObjTest : public WithPlugin {};

// The subject of the comment that is selected after the search.
std::string found(const ShownComments& document, const char16_t* text) {
  if (!viewer::findNext(document.shown(), text, viewer::FindDirection::kForwards)) return "";
  std::vector<CPDAnnot*> selected = hvDocSelectionToCPDAnnotVector(document.shown());
  std::erase_if(selected,
                [](const CPDAnnot* annot) { return annot->isInReplyTo(); });  // a group is selected as a whole
  return selected.size() == 1 ? selected[0]->getParam(subject_K).toEStr().utf8() : "not one";
}

}  // namespace

TEST_F(CAnnotPDFSObjTest, authorSubjectAndContentsAreFound) {
  const ShownComments document{
      {"/Subtype /Text /Rect [9 9 29 29] /T (Ann) /Subj (first) /Contents (Needle)",
       "/Subtype /Text /Rect [9 9 29 29] /T (Ann) /Subj (member) /Contents (needle) /IRT A1 /RT /Group",
       "/Subtype /Sound /Rect [9 9 29 29] /T (needle)"},
      {"/Subtype /Square /Rect [9 9 29 29] /T (needle) /Subj (second)"}};
  // The same text twice gives two hits in turn. The sound between them has needle for its author,
  // but is passed over.
  EXPECT_EQ(found(document, u"needle"), "first");
  EXPECT_EQ(found(document, u"needle"), "second");
  // Case does not matter, and the text may run on from author to subject to contents: this one
  // fits Ann, first and the start of Needle. The hit lies before the selection, so the search also
  // wraps around.
  EXPECT_EQ(found(document, u"ANN FIRST need"), "first");
  EXPECT_EQ(found(document, u"haystack"), "");

  // Values that were read before are forgotten after every change, undone ones too.
  document.comment(0, 0)->setParam(contents_K, "haystack", kUserEdit);
  EXPECT_EQ(found(document, u"haystack"), "first");
  EXPECT_EQ(found(document, u"needle"), "second");
  EXPECT_TRUE(document.history().undo());
  EXPECT_EQ(found(document, u"haystack"), "");
  document.comment(0, 0)->destroy(false);
  EXPECT_EQ(found(document, u"first"), "");
  EXPECT_TRUE(viewer::findNext(document.shown(), u"member", viewer::FindDirection::kForwards));  // it leads nobody now
  HavrView::clearSelection(document.shown(), true);
  EXPECT_TRUE(viewer::selectedComments(document.shown()).empty());
}
