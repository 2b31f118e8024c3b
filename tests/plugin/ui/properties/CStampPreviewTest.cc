/*
 * Checks that CStampPreview fits a stamp's face into a picture item of a dialog, centred and in
 * proportion, and removes it again on request.
 */
#include "host/widgets/layout/LayoutBuilder.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/ui/properties/CStampPreview.h"
#include "tests/support/WindowDriver.h"

namespace {

using CStampPreviewTest = WindowDriver;

TEST_F(CStampPreviewTest, aWideFormFillsTheWidthAndStandsInTheMiddle) {
  open({{"/Subtype /Square /Rect [100 500 500 700] /IC [1 0 0] /C [1 0 0]"}});
  const viewer::OwnedWindow dialog(&viewer::Widget::make<viewer::Window>(nullptr));
  viewer::fillWindow(*dialog.get(),
                     viewer::parseLayout("dialog() { picture(item_id: 'prvw', width: 100, height: 100) }"));
  CStampPreview preview(viewer::handleOf<TDMItem>(dialog.get()->withId(itemId("prvw"))));
  preview.setStamp(gCPDAnnotFactory->fromPDAnnot(0, annotation(0, 0))->getFace(N_K));
  dialog.get()->open();
  settle();
  const Spot middle = at(item("prvw"));
  // The form is 400 by 200, so in the 100 by 100 item it becomes 100 by 50: 45 across and 20 down
  // is still red, 30 above or below the middle is not.
  for (const int side : {-1, 1}) {
    EXPECT_EQ(colorAt(middle.movedBy(45 * side, 20 * side)), kRed);
    EXPECT_NE(colorAt(middle.movedBy(0, 30 * side)), kRed);
  }
  preview.clearStamp();
  settle();
  EXPECT_NE(colorAt(middle), kRed);
}

}  // namespace
