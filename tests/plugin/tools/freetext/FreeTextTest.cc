/*
 * Types into text boxes, callouts and typewriter texts as a user would, and checks the text,
 * shape, undo history and screen that result. A typical test opens a page, chooses a tool or
 * double-clicks an existing text, types, and ends the edit with Escape or a click elsewhere. Then
 * text() reads the annotation from the saved file, while comment() and isEditing() look at the
 * open document. Line breaks are typed as \n but stored as \r. Loops close their documents without
 * saving so that the next round starts afresh.
 */
#include "host/api/HavrTextServices.h"
#include "host/pdf/documents/UndoHistory.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "tests/plugin/reports/Reviewed.h"
#include "tests/plugin/tools/ToolDriver.h"

namespace {

class FreeTexts : public ToolDriver {
 protected:
  // A yellow box with blue 14 point text. It ends in a space so that tests can append further
  // entries directly.
  static constexpr char kBox[] =
      "/Subtype /FreeText /Rect [100 580 300 620] /DA (0 0 1 rg /Helv 14 Tf) /C [1 1 0] /Contents (Old) ";
  static constexpr char kLarger[] = "Click to make the text larger in the selected typewritten text";
  static constexpr char kCloser[] = "Click to decrease the line spacing in the selected typewritten text";

  bool isEditing() const { return HavrTextServices::activeEditSession(document); }
  CPDAnnot* comment() const { return gCPDAnnotFactory->fromPDAnnot(0, annotation(0, 0)); }
  // This point has to stay free of the texts in the tests, since the click is meant to end an edit
  // and not to start another.
  void clickElsewhere() { click(at(550, 740)); }
  QPDFObjectHandle text() { return only("/FreeText"); }
  bool isEnabled(std::string_view button) { return gtk_widget_is_sensitive(widget(button)); }
};

TEST_F(FreeTexts, aCalloutIsTypedReshapedAndEmptied) {
  open({{}});
  chooseTool("Callout Tool");
  drag(at(100, 550), at(300, 650));
  // Taken from the open document before the first letter, as the measure for how the box grows and
  // what undo brings back.
  const CFPRect empty = comment()->getParam(rect_K).toCFPRect();
  type("one ");
  press("ctrl+b");
  type("bold");
  press("ctrl+b");
  type("\ntwo");
  takePicture("callout-typing");
  clickElsewhere();
  EXPECT_EQ(textIn(text()), "one bold\rtwo");
  EXPECT_NE(textIn(text(), "/RC").find("font-weight:700"), std::string::npos) << textIn(text(), "/RC");
  const CFPRect box = boxOf(text());
  EXPECT_NEAR(box.width(), empty.width(), 0.01);
  EXPECT_GT(box.height(), empty.height() + 10);

  undo();  // of text and box together
  EXPECT_EQ(textIn(text()), "");
  EXPECT_NEAR(boxOf(text()).height(), empty.height(), 0.01);
  choose({"Edit", "Redo*"});

  const std::vector<CFPPoint> line = pointsIn(text().getKey("/CL"));
  // The line has a tip, a knee and an end at the box. The code below indexes all three, so it
  // cannot go on without them.
  ASSERT_EQ(line.size(), 3u);
  click(at(300, 650));
  takePicture("callout-selected");
  drag(at(line[1].h, line[1].v), at(180, 700));
  const std::vector<CFPPoint> dragged = pointsIn(text().getKey("/CL"));
  EXPECT_TRUE(isAt(dragged.at(0), 100, 550));
  // The knee moves only sideways: it takes 180 from the mouse but keeps its old height instead of
  // 700, so that the last stretch stays level with its end at the box.
  EXPECT_TRUE(isAt(dragged.at(1), 180, line[1].v));
  EXPECT_EQ(dragged.at(2), line[2]);

  doubleClick(at(300, 650));
  press("ctrl+a");
  press("BackSpace");
  clickElsewhere();
  // A callout without text stays on the page, unlike an emptied typewriter text, and can be opened
  // and filled again.
  EXPECT_EQ(textIn(text()) + textIn(text(), "/RC"), "");
  doubleClick(at(300, 650));
  type("new");
  press("Escape");
  EXPECT_EQ(textIn(text()), "new");
}

TEST_F(FreeTexts, aDragTooSmallForATextIsAClick) {
  // A drag of 6 by 80 pixels is high but too narrow, so it gets the 108 points of a plain click.
  // One of 60 by 40 keeps its own width.
  const struct {
    int right, down;  // pixels
    double width;
  } cases[] = {{2, 0, 108}, {3, 0, 108}, {-4, 5, 108}, {6, 80, 108}, {100, 30, 100}, {60, 40, 60}};
  for (const int rotation : {0, 90})
    for (const auto& [right, down, width] : cases) {
      SCOPED_TRACE(std::to_string(rotation) + ": " + std::to_string(right) + " " + std::to_string(down));
      open({{"page /Rotate " + std::to_string(rotation)}});
      setZoom(1);
      chooseTool("Text Box Tool");
      const Spot start = at(300, 400);
      drag(start, start.movedBy(right, down));
      type("words");
      press("Escape");
      EXPECT_EQ(textIn(text()), "words");
      float scale = 1;
      HavrView::scaleFactors(view, &scale, &scale);
      const CFPRect box = boxOf(text());
      // On a page turned by 90 degrees the width on the screen is the height on the page. Drawn
      // widths are in pixels and are divided by the scale, while the default of 108 is already in
      // points.
      EXPECT_NEAR(rotation ? box.height() : box.width(), width == 108 ? width : width / scale, 2);
      HavrView::closeDocument(document, true);
    }
}

TEST_F(FreeTexts, aBoxThatIsDrawnBeyondThePageEndsAtItsEdge) {
  open({{"page /CropBox [100 400 400 700]"}});
  setZoom(1);
  chooseTool("Text Box Tool");
  // The drag ends 50 pixels to the right of x = 399, beyond the crop box that ends at 400. The box
  // has to stop there.
  drag(at(300, 600), at(399, 500).movedBy(50, 0));
  type("words");
  press("Escape");
  EXPECT_EQ(textIn(text()), "words");
  EXPECT_NEAR(boxOf(text()).right, 400, 1);
}

TEST_F(FreeTexts, areStyledInThePropertiesToolbarWhileTheyAreTyped) {
  open({{}});
  chooseTool("Text Box Tool");
  drag(at(100, 700), at(400, 600));
  type("plain");
  click("Larger Text");
  click("Larger Text");
  click("Italic (Ctrl+I)");
  type("loud");
  EXPECT_TRUE(shows("Text Box Text Properties"));
  takePicture("text-properties");
  press("Escape");
  EXPECT_FALSE(shows("Larger Text"));
  const std::string rich = textIn(text(), "/RC");
  // The tag right after the word shows that the larger, italic run starts only after it, so the
  // styles did not reach back to earlier letters.
  EXPECT_NE(rich.find("plain<"), std::string::npos) << rich;
  EXPECT_NE(rich.find("14"), std::string::npos) << rich;
  EXPECT_NE(rich.find("italic"), std::string::npos) << rich;
}

TEST_F(FreeTexts, theLineOfACalloutFollowsItsBox) {
  // /RD takes 200 off the bottom of /Rect, so the box itself spans 100 to 300 and 600 to 620. The
  // line ends at its lower edge, with the knee 20 points below.
  open(
      {{"/Subtype /FreeText /IT /FreeTextCallout /Rect [100 400 300 620] /RD [0 0 0 200] /DA (/Helv 12 Tf) "
        "/CL [150 400 200 580 200 600] /Contents (a)"}});
  doubleClick(at(250, 610));
  type("\nb\nc\nd");
  press("Escape");
  std::vector<CFPPoint> line = pointsIn(text().getKey("/CL"));
  const double bottom = boxOf(text()).bottom;
  EXPECT_LT(bottom, 570);
  // The knee keeps its distance of 600 - 580 = 20 points below the box as the box grows downwards.
  EXPECT_TRUE(isAt(line.at(1), 200, bottom - 20));
  EXPECT_TRUE(isAt(line.at(2), 200, bottom));

  click(at(250, 610));
  // Moves the box by 200 and 40, which puts its upper right corner at (500, 660), where the next
  // drag takes hold.
  drag(at(250, 610), at(450, 650));  // the box alone
  drag(at(500, 660), at(540, 700));  // its corner
  line = pointsIn(text().getKey("/CL"));
  const CFPRect box = boxOf(text());
  EXPECT_TRUE(isAt({box.right, box.top}, 540, 700));
  EXPECT_TRUE(isAt(line.at(0), 150, 400));
  // The box now lies to the right of the tip, so the line has changed from the lower edge to the
  // left one, and its last stretch is level.
  EXPECT_TRUE(isAt(line.at(2), box.left, line.at(1).v));
}

TEST_F(FreeTexts, theTypewriterStepsSizeAndSpacing) {
  open({{"/Subtype /FreeText /IT /FreeTextTypewriter /Rect [100 600 140 612] /DA (/Cour 9 Tf 11 TL) /BS << /W 0 >> "
         "/Contents (Name)"},
        {kBox}});
  choose({"View", "Toolbars", "Typewriter"});
  EXPECT_FALSE(isEnabled(kLarger));
  doubleClick(at(110, 606));
  press("End");
  click(kLarger);
  // The larger size has already raised the spacing from 11 to its minimum. For 10 points that is
  // 12.25, the first quarter step above 1.2 * 10 = 12, so nothing closer is left.
  EXPECT_FALSE(isEnabled(kCloser));
  type(": a long one\nAge");
  takePicture("typewriter");
  press("Escape");
  EXPECT_FALSE(isEnabled(kLarger));

  reopen();
  EXPECT_EQ(comment()->getParam(textSize_K).todouble(), 10);
  EXPECT_EQ(comment()->getParam(linespacing_K).todouble(), 12.25);
  EXPECT_EQ(textIn(text()), "Name: a long one\rAge");
  // A Courier letter is 0.6 of the size wide, so 6 points here, and the first line has 16 letters:
  // 96 points.
  EXPECT_NEAR(boxOf(text()).width(), 16 * 6, 1);  // as wide as its longest line

  doubleClick(at(200, 600, 1));  // a text box
  ASSERT_TRUE(isEditing());
  EXPECT_FALSE(isEnabled(kLarger));
}

TEST_F(FreeTexts, everyWindowHasItsStepButtons) {
  open({{}});
  choose({"View", "Toolbars", "Typewriter"});
  // open replaces the document of the fixture, so the first one is kept here to be closed later.
  // The buttons of the second window have to survive that.
  const HVDoc first = document;
  open({{}});
  HavrView::closeDocument(first, true);
  chooseTool("Typewriter");
  click(at(100, 700));
  // More clicks than there are steps, so the size ends at its limit of 24 and the button goes
  // grey.
  for (int i = 0; i < 12; ++i) click(kLarger);  // before the first letter
  EXPECT_FALSE(isEnabled(kLarger));
  while (isEnabled(kCloser)) click(kCloser);
  type("big");
  press("Escape");
  EXPECT_EQ(comment()->getParam(textSize_K).todouble(), 24);
  EXPECT_EQ(comment()->getParam(linespacing_K).todouble(), 29);  // the first step above 1.2 times the size
  // Three letters at 24 * 0.6 = 14.4 points each make 43.2.
  EXPECT_NEAR(boxOf(text()).width(), 3 * 14.4, 1);
}

TEST_F(FreeTexts, theTypewriterGoesFromPlaceToPlaceAndWritesOnForms) {
  open({{"/Subtype /Widget /FT /Tx /T (field) /Rect [100 490 200 510]"}});
  chooseTool("Typewriter");
  click(at(100, 700));
  type("first");
  click(at(100, 600));
  type("second");
  // This lies inside the form field. The typewriter has to start a text on top of it instead of
  // handing the click to the field.
  click(at(150, 500));
  type("third");
  clickElsewhere();
  const std::vector<QPDFObjectHandle> texts = saved(0, "/FreeText");
  ASSERT_EQ(texts.size(), 3u);
  EXPECT_EQ(textIn(texts[0]) + " " + textIn(texts[1]) + " " + textIn(texts[2]), "first second third");
}

TEST_F(FreeTexts, aBoxGrowsDownwardsAndNeverShrinks) {
  open({{kBox}});
  doubleClick(at(250, 590));
  type("\n2\n3\n4");
  press("Escape");
  const CFPRect grown = boxOf(text());
  EXPECT_TRUE(isAt({grown.left, grown.top}, 100, 620));
  EXPECT_LT(grown.bottom, 560);
  EXPECT_NEAR(grown.right, 300, 0.01);
  EXPECT_EQ(comment()->getParam(textSize_K).todouble(), 14);
  EXPECT_NE(textIn(text(), "/RC").find("#0000FF"), std::string::npos) << textIn(text(), "/RC");

  click(at(250, 590));
  press("Return");  // the default action
  // Six characters were added, three line breaks and three digits, so this leaves the old text
  // while the box keeps its grown height.
  press("BackSpace", 6);
  press("Escape");
  EXPECT_EQ(textIn(text()), "Old");
  EXPECT_NEAR(boxOf(text()).bottom, grown.bottom, 0.01);
}

TEST_F(FreeTexts, getTallerWhenTheyAreMadeNarrowerAndStayLowWhenTheyAreMadeLower) {
  // The callout's /Rect starts at 50, but its /RD takes those 50 off again, so both forms have the
  // same box from 100 to 300 and share the checks below.
  for (const std::string form : {"", "/IT /FreeTextCallout /CL [50 600 88 600 100 600] /RD [50 0 0 0] "})
    for (const double narrow : {200, 103}) {
      SCOPED_TRACE(form + std::to_string(narrow));
      const std::string rect = form.empty() ? "/Rect [100 580 300 620] " : "/Rect [50 580 300 620] ";
      open({{"/Subtype /FreeText /DA (/Helv 14 Tf) /Contents (These are the words of a text, and this is its last) " +
             rect + form}});
      HavrView::setActiveTool(HavrView::defaultTool(), true);
      click(at(200, 610));
      drag(at(300, 600), at(narrow, 600));
      takePicture("narrower");
      const CFPRect box = boxOf(text());
      EXPECT_TRUE(isAt({box.left, box.top}, 100, 620));
      // Dragging to 103 asks for a box 3 points wide. Its real edge depends on the letters, so the
      // check is loose there and strict for 200.
      EXPECT_NEAR(box.right, narrow, narrow < 110 ? 50 : 1);  // never too narrow for letters
      // The last word is found only if the narrower box became high enough to show the whole text.
      EXPECT_NE(textOfFile(path).find("last"), std::string::npos);

      undo();
      EXPECT_NEAR(boxOf(text()).bottom, 580, 0.01);
      // Lowering by hand is different from narrowing: the box must stay at the height the user
      // chose and not spring back to fit its text.
      drag(at(200, 580), at(200, 600));
      EXPECT_NEAR(boxOf(text()).bottom, 600, 1);
      HavrView::closeDocument(document, true);
    }
}

TEST_F(FreeTexts, takeEveryLetterAtTheEdgesOfThePage) {
  const std::string typed = "price 1200 euro\nand the numbers that the committee had asked for were missing";
  std::string pasted = " - ";
  for (int word = 0; word < 60; ++word) pasted += std::to_string(word) + " word ";
  pasted += "last";
  const char* const tools[] = {"Text Box Tool", "Typewriter", "Callout Tool"};
  int next = 0;
  for (const int rotation : {0, 90, 180, 270})
    for (const CFPPoint& corner : {CFPPoint{15, 15}, {597, 15}, {15, 777}, {597, 777}}) {
      // Four corners against three tools shift the pairing by one with each rotation, so over the
      // four rotations every corner meets every tool.
      const std::string tool = tools[next++ % 3];
      SCOPED_TRACE(tool + " " + std::to_string(rotation) + " " + std::to_string(int(corner.h + corner.v)));
      open({{"page /Rotate " + std::to_string(rotation)}});
      chooseTool(tool);
      if (tool == "Callout Tool")
        drag(at(306, 396), at(corner.h, corner.v));
      else
        click(at(corner.h, corner.v));
      type(typed);
      takePicture("edge-" + std::to_string(next));
      gtk_clipboard_set_text(gtk_clipboard_get(GDK_SELECTION_CLIPBOARD), pasted.c_str(), -1);
      press("ctrl+v");
      press("Escape");

      std::string expected = typed + pasted;
      // The file holds \r for each line break, so the expected text is converted before it is
      // compared.
      std::ranges::replace(expected, '\n', '\r');
      EXPECT_EQ(textIn(text()), expected);
      const CFPRect box = boxOf(text());
      EXPECT_TRUE(CFPRect({-0.01, -0.01, 612.01, 792.01}).contains(box))
          << box.left << " " << box.bottom << " " << box.right << " " << box.top;
      EXPECT_NE(textOfFile(path).find("last"), std::string::npos) << "all of it shows";
      HavrView::closeDocument(document, true);
    }
}

TEST_F(FreeTexts, thatThePageIsTooLowForGetWider) {
  std::string words;
  for (int word = 0; word < 300; ++word) words += std::to_string(word) + " word ";
  words += "last";
  for (const std::string tool : {"Text Box Tool", "Typewriter", "Callout Tool"})
    for (const std::string rotation : {"0", "90"}) {
      SCOPED_TRACE(tool + rotation);
      open({{"page /Rotate " + rotation}});
      chooseTool(tool);
      tool == "Callout Tool" ? drag(at(300, 300), at(500, 400)) : click(at(500, 400));
      gtk_clipboard_set_text(gtk_clipboard_get(GDK_SELECTION_CLIPBOARD), words.c_str(), -1);
      press("ctrl+v");
      takePicture("wider-" + tool + rotation);
      // Undo has to take back the widening together with the paste. The edit is still going on, so
      // the box is read from its session and not from the file.
      press("ctrl+z");
      HSFixedRect empty;
      HavrTextServices::sessionControlRect(HavrTextServices::activeEditSession(document), &empty);
      EXPECT_LT(CFPRect::fromFixed(empty).width(), 110);
      // Typing goes on after the redo, which shows that the session still holds the whole pasted
      // text.
      press("ctrl+shift+z");
      type(" one");
      press("Escape");
      EXPECT_EQ(textIn(text()), words + " one");
      EXPECT_NE(textOfFile(path).find("last"), std::string::npos);
      HavrView::closeDocument(document, true);
    }
}

TEST_F(FreeTexts, longerThanThePageEndAtItsEdgesAndKeepTheirText) {
  open({{}});
  chooseTool("Text Box Tool");
  click(at(100, 300));
  std::string lines;
  for (int line = 0; line < 100; ++line) lines += std::to_string(line) + "\n";
  gtk_clipboard_set_text(gtk_clipboard_get(GDK_SELECTION_CLIPBOARD), lines.c_str(), -1);
  press("ctrl+v");
  type("end");
  takePicture("longer-than-the-page");
  press("Escape");
  std::ranges::replace(lines, '\n', '\r');
  EXPECT_EQ(textIn(text()), lines + "end");
  const CFPRect box = boxOf(text());
  // The box started at 300 but may take the full height from 0 to 792. What does not fit even then
  // has to remain in /Contents.
  EXPECT_NEAR(box.bottom, 0, 1);
  EXPECT_NEAR(box.top, 792, 1);
}

TEST_F(FreeTexts, longerThanThePageLeaveNoOldLineOnTheScreen) {
  std::string words;
  for (int word = 0; word < 1100; ++word) words += "word" + std::to_string(word) + " ";
  open({{}});
  setZoom(0.75);
  chooseTool("Text Box Tool");
  click(at(100, 700));
  gtk_clipboard_set_text(gtk_clipboard_get(GDK_SELECTION_CLIPBOARD), words.c_str(), -1);
  press("ctrl+v");
  press("Escape");
  doubleClick(at(300, 500));
  press("ctrl+Home");
  type("START ");
  // The area leaves out the line of the caret, whose blinking would make the two pictures differ.
  const Spot topLeft = at(1, 700), bottomRight = at(611, 20);  // below the caret
  for (int step = 0; step < 3; ++step) {
    press("ctrl+Home");
    press("shift+Down", 30);
    press("Delete");
    // Has to be taken before the full redraw is asked for. If deleting left remains of old lines,
    // the redraw would remove them and the pictures would differ.
    const std::vector<uint32_t> shown = pixels(topLeft, bottomRight);
    takePicture("shorter-" + std::to_string(step));
    gtk_widget_queue_draw(documentWindow());
    EXPECT_TRUE(shown == pixels(topLeft, bottomRight)) << step;
  }
}

TEST_F(FreeTexts, anEditThatChangesNothingWritesNothing) {
  // Opening and leaving must not fill in the missing appearance entry or rewrite the text, whether
  // there is any text or none.
  for (const std::string contents : {"/Contents (Old)", ""}) {
    open({{"/Subtype /FreeText /Rect [100 580 300 620] /C [1 1 0] " + contents}});
    doubleClick(at(250, 590));
    ASSERT_TRUE(isEditing());
    clickElsewhere();
    EXPECT_FALSE(isEditing() || isModified() || viewer::UndoHistory::of(document).canUndo()) << contents;
  }
}

TEST_F(FreeTexts, ofOtherProgramsCanBeEdited) {
  // Covers another spelling of the typewriter, a string in place of a name, missing or malformed
  // callout lines, rich text that contradicts /Contents, a broken style and a border wider than
  // the box is high. In all of these the edit has to start from /Contents, so Old becomes Older.
  for (const char* entries : {"/IT /FreeTextTypeWriter", "/IT (FreeTextCallout)", "/IT /FreeTextCallout",
                              "/IT /FreeTextCallout /CL [1 2 3]", "/IT /FreeTextCallout /CL [10 10 20 20]",
                              "/RC (<body><p>what it said before</p></body>)", "/DS (;;font: x)", "/BS << /W 60 >>"}) {
    open({{kBox + std::string(entries)}});
    doubleClick(at(250, 590));
    press("ctrl+End");
    type("er");
    press("Escape");
    EXPECT_EQ(textIn(text()), "Older") << entries;
    HavrView::closeDocument(document, true);
  }
}

TEST_F(FreeTexts, thatAreLockedDoNotOpen) {
  // Either flag value by itself has to keep the double click from starting an edit.
  for (const char* flags : {"/F 64", "/F 512"}) {
    open({{kBox + std::string(flags)}});
    doubleClick(at(250, 590));
    EXPECT_FALSE(isEditing()) << flags;
  }
}

TEST_F(FreeTexts, loseNoTextWhateverComesInTheMiddleOfTyping) {
  // Each interruption runs between typing and the final check. It has to leave the fixture on a
  // document that holds the text, since the loop reads and closes that document.
  const std::pair<const char*, std::function<void()>> interruptions[] = {
      {"another tool", [&] { chooseTool("Rectangle Tool"); }},
      {"saving",
       [&] {
         press("ctrl+s");
         EXPECT_TRUE(waitFor([&] { return !isModified(); }));
       }},
      {"undo and redo",
       [&] {
         undo(), choose({"Edit", "Redo*"});
       }},
      {"closing",
       [&] {
         closeFromFrame(documentWindow());
         click("Save");
         EXPECT_TRUE(waitFor([] { return !HavrView::activeDocument(); })) << "it is saved before";
         // The document is gone after closing, so the saved file is opened again for the check
         // that follows.
         openCopyOf(path);
       }},
      {"an edit in another window",
       [&] {
         // open replaces these three members, so they are kept and put back. The last check then
         // asks about the first document, whose edit has to end when another one starts.
         const std::tuple first(document, model, path);
         open({{kBox}});
         doubleClick(at(250, 590));
         type("x");
         EXPECT_TRUE(isEditing());
         HavrView::closeDocument(document, true);
         std::tie(document, model, path) = first;
         EXPECT_FALSE(isEditing());
       }},
  };
  for (const auto& [name, interrupt] : interruptions) {
    open({{kBox}});
    // The round with another tool leaves that tool active, and a double click with it would not
    // open the text.
    HavrView::setActiveTool(HavrView::defaultTool(), true);
    doubleClick(at(250, 590));
    type("er");
    interrupt();
    EXPECT_EQ(textIn(text()), "Older") << name;
    HavrView::closeDocument(document, true);
  }
}

TEST_F(FreeTexts, thatAreDeletedWhileTheyAreEditedEndTheEdit) {
  open({{kBox}});
  doubleClick(at(250, 590));
  type("er");
  comment()->destroy(true);
  EXPECT_FALSE(isEditing());
  EXPECT_TRUE(saved(0).empty());
  undo();
  // The typing that was under way goes with the edit: undoing the deletion brings back Old, not
  // Older.
  EXPECT_EQ(textIn(text()), "Old");

  // The second page is there because a document has to keep at least one page.
  open({{kBox}, {}});
  doubleClick(at(250, 590));
  type("er");
  PDModel::deletePages(model, 0, 0, nullptr, nullptr);
  EXPECT_FALSE(isEditing());
}

TEST_F(FreeTexts, areSelectedAgainAfterEscape) {
  open({{kBox}, {}});
  click(at(200, 600));
  press("Return");
  type("er");
  press("Escape");
  // With the text selected the arrow key moves it. If Escape had dropped the selection, the key
  // could turn to the second page instead.
  press("Right");
  EXPECT_EQ(HavrView::pageNumberOfPageView(view), 0);
  EXPECT_GT(boxOf(text()).left, 100);
}

TEST_F(FreeTexts, savingInTheMiddleStoresTheTextAndTheTypingGoesOn) {
  const std::pair<const char*, std::function<void()>> starts[] = {
      {"Text Box Tool", [&] { click(at(100, 700)); }},
      {"Typewriter", [&] { click(at(100, 700)); }},
      {"Callout Tool", [&] { drag(at(100, 550), at(300, 650)); }},
  };
  for (const auto& [tool, start] : starts) {
    open({{}});
    chooseTool(tool);
    start();
    type("note");
    press("ctrl+s");
    EXPECT_TRUE(waitFor([&] { return !isModified(); })) << tool;
    EXPECT_EQ(textIn(text()), "note") << tool;
    type(" s");  // a shortcut of a tool at other times
    EXPECT_EQ(std::string(gtk_window_get_title(GTK_WINDOW(documentWindow()))).front(), '*') << tool;
    press("Escape");
    EXPECT_EQ(textIn(text()), "note s") << tool;
    // Saving splits the typing into two steps, so undo takes back only what came after it.
    press("ctrl+z");
    EXPECT_EQ(textIn(text()), "note") << tool;
    HavrView::closeDocument(document, true);
  }
}

TEST_F(FreeTexts, thatNobodyCouldSeeDoNotStay) {
  open({{"/Subtype /FreeText /IT /FreeTextTypewriter /Rect [100 600 140 612] /DA (/Cour 9 Tf) /Contents (Name)"}});
  chooseTool("Typewriter");
  click(at(100, 500));
  // Leaving an empty typewriter text removes it, and neither the document nor its undo history may
  // show a trace.
  click(at(100, 400));
  press("Escape");
  EXPECT_FALSE(isModified());
  click(at(100, 400));
  type("  ");
  press("Escape");
  // The one that remains is the text the page had from the start; blanks alone do not keep a new
  // one.
  EXPECT_EQ(saved(0, "/FreeText").size(), 1u);
  EXPECT_FALSE(viewer::UndoHistory::of(document).canUndo());

  doubleClick(at(110, 606));
  press("ctrl+a");
  press("BackSpace");
  press("ctrl+s");
  // The emptied text is already left out of a file saved during the edit. Leaving the edit then
  // deletes it, and undo restores it with its words.
  EXPECT_TRUE(saved(0, "/FreeText").empty());
  press("Escape");
  EXPECT_TRUE(saved(0, "/FreeText").empty());
  undo();
  EXPECT_EQ(textIn(text()), "Name");
}

TEST_F(FreeTexts, typingThatWasTakenBackIsLeftToRedo) {
  for (const char* tool : {"Typewriter", "Text Box Tool"}) {
    SCOPED_TRACE(tool);
    open({{}});
    chooseTool(tool);
    drag(at(100, 500), at(300, 560));
    type("words");
    press("ctrl+z");
    clickElsewhere();
    press("Escape");
    // The edit ended with its typing undone, so this redo comes from the document's history and
    // has to bring back the text and, if it was removed, the annotation.
    press("ctrl+shift+z");
    EXPECT_EQ(textIn(text()), "words");
    const CFPRect box = boxOf(text());
    // Eight points inside the upper left corner hits the text whatever size its tool gave it.
    doubleClick(at(box.left + 8, box.top - 8));
    press("ctrl+End");
    type("more");
    press("ctrl+z");
    press("Escape");
    EXPECT_EQ(textIn(text()), "words");
    press("ctrl+shift+z");
    EXPECT_EQ(textIn(text()), "wordsmore");
    HavrView::closeDocument(document, true);
  }
}

TEST_F(FreeTexts, keepTheirDateWhenTypingWasTakenBack) {
  for (const std::string form : {"", "/IT /FreeTextTypewriter "}) {
    SCOPED_TRACE(form);
    open({{kBox + form + "/M (D:20200102030405Z)"}});
    // Replacing the text and emptying it are both undone before Escape, so no net change is left
    // that could set a new date.
    for (const char* key : {"x", "BackSpace"}) {
      doubleClick(at(110, 610));
      press("ctrl+a");
      press(key);
      press("ctrl+z");
      press("Escape");
      EXPECT_EQ(textIn(text()), "Old");
      EXPECT_EQ(textIn(text(), "/M"), "D:20200102030405Z");
      EXPECT_FALSE(viewer::UndoHistory::of(document).canUndo());
    }
    press("ctrl+shift+z");
    // Redo repeats the last undone typing, which emptied the text. An empty text box stays, but an
    // empty typewriter text is removed.
    EXPECT_EQ(saved(0, "/FreeText").size(), form.empty() ? 1u : 0u);
    undo();
    EXPECT_EQ(textIn(text()), "Old");
    HavrView::closeDocument(document, true);
  }
}

TEST_F(FreeTexts, withoutALetterAreInNoFileWhileTheirEditGoesOn) {
  open({{}, {}});
  chooseTool("Typewriter");
  click(at(100, 500));
  type("first");
  click(at(100, 400));
  // Two saves in a row show that leaving the empty text out neither ends its edit nor marks the
  // document as changed again.
  for (int i = 0; i < 2; ++i) {
    press("ctrl+s");
    EXPECT_EQ(saved(0, "/FreeText").size(), 1u);
    EXPECT_FALSE(isModified());
    EXPECT_TRUE(isEditing());
  }
  type("second");
  press("ctrl+s");
  ASSERT_EQ(saved(0, "/FreeText").size(), 2u);
  EXPECT_EQ(textIn(saved(0, "/FreeText")[1]), "second");
  press("Escape");
  // The second text came into being with its first letters, so one undo removes it altogether and
  // leaves only the first.
  undo();
  EXPECT_EQ(saved(0, "/FreeText").size(), 1u);
}

}  // namespace
