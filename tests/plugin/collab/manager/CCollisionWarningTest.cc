// Who changes another person's comment in a review by e-mail is warned.
#include "host/pdf/Notifications.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "tests/plugin/collab/records/ReviewFolder.h"

namespace {

using CCollisionWarningTest = WithPlugin;

TEST_F(CCollisionWarningTest, anImportSilencesItForItsOwnDocumentOnly) {
  const ReviewFolder folder;
  const auto openReview = [&](const std::string& name) {
    const ShownComments::Page comments = {"/Subtype /Text /F 4 /Rect [0 0 20 20] /T (Bob) /NM (b) /Contents (0)"};
    const HVDoc view = folder.open(name + ".pdf", folder.pdf("(" + name + ") (1)", comments));
    folder.begin(view);
    gCPDAnnotFactory->internPDDoc(modelOf(view));
    return modelOf(view);
  };
  const PDDoc importing = openReview("importing"), other = openReview("other");
  int changes = 0;
  const auto warnsOfChangeIn = [&](PDDoc document) {
    viewer::takeAlertLog();
    gCPDAnnotFactory->getAnnotVector(document).at(0)->setParam(contents_K, std::to_string(++changes), kUserEdit);
    viewer::runIdleWork();
    return !viewer::takeAlertLog().empty();
  };
  EXPECT_TRUE(warnsOfChangeIn(importing));
  viewer::notify(Notifications::commentsWillBeImported, importing);
  EXPECT_FALSE(warnsOfChangeIn(importing));
  EXPECT_TRUE(warnsOfChangeIn(other));
  viewer::notify(Notifications::commentsWillBeImported, other);
  viewer::notify(Notifications::commentsWereImported, other);
  EXPECT_FALSE(warnsOfChangeIn(importing));
  viewer::notify(Notifications::commentsWereImported, importing);
  EXPECT_TRUE(warnsOfChangeIn(importing));
}

}  // namespace
