/*
 * Opens the label dialog modally, ends it by keyboard, button or window frame, and compares its
 * code and label: 1 for accepting, 2 for giving up.
 */
#include "plugin/ui/framework/views/LabelEditView.h"
#include "tests/support/WindowDriver.h"

namespace {

class LabelEditViewTest : public WindowDriver {
 protected:
  // Answers what the editor answers: its code and its label.
  std::string edit(bool adding, const std::function<void()>& use) {
    std::string answer;
    // The answer is only filled in once the modal call returns, so it must not be read before use
    // has ended the dialog.
    run([&] {
      const auto editor = LabelEditView::GetLabelEditView(document, adding, "old");
      answer = std::to_string(editor->Modal()) + " ";
      answer += editor->GetLabel().utf8();
    });
    use();
    EXPECT_FALSE(showsWindow("Add Label") || showsWindow("Edit Label"));
    return answer;
  }
};

TEST_F(LabelEditViewTest, endsByEachOfItsWays) {
  open({{}});
  EXPECT_EQ(edit(true, [&] { type("R&D\n"); }), "1 R&D");
  EXPECT_EQ(edit(false, [&] { takePicture("label"), click("OK"); }), "1 old");
  EXPECT_EQ(edit(false, [&] { type("new"), click("Cancel"); }), "2 new");
  // When adding, the label starts empty, although edit passes "old" here too.
  EXPECT_EQ(edit(true, [&] { press("Escape"); }), "2 ");
  EXPECT_EQ(edit(false, [&] { closeFromFrame(window("Edit Label")); }), "2 old");
}

}  // namespace
