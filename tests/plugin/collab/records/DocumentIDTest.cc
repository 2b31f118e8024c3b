#include "plugin/collab/records/DocumentID.h"
#include "plugin/collab/records/ReviewEnvironment.h"
#include "plugin/collab/records/StateAnnots.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/url/URLParts.h"
#include "plugin/model/CHVReviewRules.h"
#include "tests/plugin/collab/records/ReviewFolder.h"

namespace {

using ReviewIdentityTest = WithPlugin;

TEST_F(ReviewIdentityTest, anAddressHasOneFormThatIsHashed) {
  const std::pair<std::string, const char*> cases[] = {
      {"file:///tmp/a.pdf", "file/_/127.0.0.1/tmp/a.pdf/_"},
      {"HTTP://localhost/My%20Doc.PDF", "http/80/127.0.0.1/My Doc.PDF/_"},
      {"https://ann:secret@10.0.0.1:8443/a/?v=%31#top", "https/8443/10.0.0.1/a/=v=%31"},
      {"http://10.0.0.1", "http/80/10.0.0.1/_"},
      {"http://10.0.0.1//a//b", "http/80/10.0.0.1/_a//b/_"},
      {"http://10.0.0.1/%4a%4G%4", "http/80/10.0.0.1/JP%4/_"},
      {"http://" + std::string(256, '1') + "/a", ""},
      {"", ""}};
  for (const auto& [url, fragment] : cases) EXPECT_EQ(CollabURL2PathFragment(url), fragment) << url;
  EXPECT_EQ(CollabGetDocIDFromURL("file:///tmp/a.pdf"), "t0g_RTS8Uw2H1DSe0NM0vC");
  EXPECT_EQ(CollabDocIDFromPathName(CHSPathName::fromPlatformPath("/tmp/a.pdf")), "t0g_RTS8Uw2H1DSe0NM0vC");
}

TEST_F(ReviewIdentityTest, onlyTheLoginLeavesAnAddress) {
  const std::pair<const char*, const char*> cases[] = {{"http://ann:p@ss@host/a@b?c@d", "http://host/a@b?c@d"},
                                                       {"smb://ann@host", "smb://host"},
                                                       {"file:///home/a@b", "file:///home/a@b"},
                                                       {"ann@example.org", "ann@example.org"}};
  for (const auto& [url, bare] : cases) EXPECT_EQ(URLWithoutLogin(url), bare);
}

TEST_F(ReviewIdentityTest, onlyADocumentThatIsSignedAppendOnlyCannotBeSentAsACopy) {
  const ReviewFolder folder;
  for (const int flags : {1, 2, 3}) {
    PdfText text = ShownComments::textOf({{}});
    const int catalog = text.add("<< /Type /Catalog /Pages 2 0 R /AcroForm << /Fields [] /SigFlags " +
                                 std::to_string(flags) + " >> >>");
    EXPECT_EQ(CollabDocIsProxyable(modelOf(folder.open(std::to_string(flags) + ".pdf", text.file(catalog)))),
              flags != 3);
  }
}

TEST_F(ReviewIdentityTest, theLastStateOfEachReviewerOnTheFirstPageCounts) {
  const auto state = [](const std::string& author, const std::string& model = "ApprovalStatus") {
    return "/Subtype /Text /Rect [0 0 9 9] /Subj (Typo) /T (" + author + ") /State (CollabStatusRoot) /StateModel (" +
           model + ")";
  };
  const ShownComments document{{state("Ann"), state("Bo"), state("Ann"), state("Cy", "Review")}, {state("Di")}};
  EXPECT_EQ(CountStateAnnots(document.shown(), ApprovalStatus_K), 3);
  EXPECT_EQ(ApprovalGetStateAnnots(document.shown(), nullptr).size(), 2u);
  EXPECT_EQ(ApprovalGetStateAnnots(document.shown(), "Bo").size(), 1u);
  EXPECT_EQ(ApprovalGetStateAnnot(document.shown(), "Ann"), document.comment(0, 2));
  EXPECT_EQ(ApprovalGetStateAnnot(document.shown(), "Di"), nullptr);

  CPDAnnot* const taken = document.comment(0, 1);
  AssumeAuthorship({taken, taken});
  EXPECT_EQ(taken->getParamAsText(subject_K).utf8(), "[Bo] Typo");
  EXPECT_EQ(taken->getParamAsText(author_K).utf8(), gCHVReviewRules->getUserName(document.shown()).utf8());
}

}  // namespace
