/*
 * Drives the menus of an open document and the How To panel that goes with the tools. Choosing a
 * menu by its name alone leaves it open, so its entries can be read or one of them chosen next.
 * Tools are checked by the type that is active after a choice, and panel pages by a part of their
 * text. Answers to alerts are stored before the document is opened.
 */
#include <gdk/gdkkeysyms.h>
#include <gtest/gtest.h>

#include <map>

#include "host/api/viewer/HowTo.h"
#include "plugin/core/text/CHSText.h"
#include "tests/support/WithPageText.h"

namespace {

class CHVAnnotMenuTest : public WithPageText {};

TEST_F(CHVAnnotMenuTest, addsANoteAndShowsTheList) {
  open(pagesOfText({{}}));
  press("ctrl+6");
  type("Hello");
  // Reads the note from the saved document, so the typed text must have reached the file and not
  // just the screen.
  EXPECT_EQ(saved(0, "/Text").at(0).getKey("/Contents").getUTF8Value(), "Hello");

  choose({"Comments", "Show Comments List"});
  choose({"Comments"});
  // The list is shown by now, so its entry reads "Hide". The submenu has the same switch, and
  // using it there must turn this entry back to "Show".
  EXPECT_EQ(menuItems(), (Texts{"Add Sticky Note",
                                "Comment & Markup Toolbar",
                                "Hide Comments List",
                                "Comment View",
                                "-",
                                "Comment & Markup Tools",
                                "-",
                                "Start a Shared Review...",
                                "Start a Review by Mail...",
                                "Ask for Approval...",
                                "Upload for Browser Review...",
                                "-",
                                "Summarize Comments...",
                                "Print with Comments Summary...",
                                "Migrate Comments...",
                                "Search for Additional Services...",
                                "-",
                                "Import Comments...",
                                "Export Comments to Data File...",
                                "-",
                                "Review Tracker..."}));
  choose({"Comment View", "Hide Comments List"});
  choose({"Comments"});
  EXPECT_TRUE(shows("Show Comments List"));
}

TEST_F(CHVAnnotMenuTest, andAllOthersGiveEachItemAnAccessKeyOfItsOwn) {
  open(pagesOfText({{}}));
  // An open menu holds the GTK grab, which is how its widget is found here and how the loop at the
  // end knows that submenus and menus are still to be closed.
  const auto check = [this](std::initializer_list<std::string_view> menu) {
    choose(menu);
    std::map<guint, std::string> owners;
    GList* const items = gtk_container_get_children(GTK_CONTAINER(gtk_grab_get_current()));
    for (const GList* item = items; item; item = item->next) {
      GtkWidget* const label = gtk_bin_get_child(GTK_BIN(item->data));
      // Separators have no label, and hidden entries cannot be reached by key, so neither takes
      // part in the comparison.
      if (!gtk_widget_get_visible(GTK_WIDGET(item->data)) || !label || !GTK_IS_LABEL(label)) continue;
      const guint key = gtk_label_get_mnemonic_keyval(GTK_LABEL(label));
      const std::string text = gtk_label_get_text(GTK_LABEL(label));
      // The first entry with a key stays its owner, and a later one with the same key fails with
      // both names. GDK_KEY_VoidSymbol means that a label has no access key, so many entries may
      // share it.
      if (const auto [owner, isFirst] = owners.try_emplace(key, text); !isFirst && key != GDK_KEY_VoidSymbol)
        ADD_FAILURE() << text << " has the access key " << char(key) << " of " << owner->second;
    }
    // Frees the list only; the entries belong to the menu.
    g_list_free(items);
    while (gtk_grab_get_current()) press("Escape");
  };
  for (const char* menu : {"File", "Edit", "View", "Document", "Comments"}) check({menu});
  check({"View", "Toolbars"});
  check({"Comments", "Comment View"});
  check({"Comments", "Comment & Markup Tools"});
}

TEST_F(CHVAnnotMenuTest, offersEveryTool) {
  HavrView::storeAlertAnswer("Marqel:TextEditsNotify", 1);
  open(pagesOfText({{}}));
  choose({"Comments", "Comment & Markup Tools"});
  Texts items = menuItems(), tools;
  std::erase(items, "-");
  // The count that std::erase returns also proves that the entry was there once. Choosing it would
  // activate no tool.
  EXPECT_EQ(std::erase(items, "Stamps"), 1u);  // a submenu
  HavrView::setIdentityText(kName, CHSText("Ann").get());
  for (const std::string& item : items) {
    // For the first entry the menu is still open from reading its items. Each choice closes it, so
    // it has to be opened again for the others.
    if (!tools.empty()) choose({"Comments", "Comment & Markup Tools"});
    choose({item});
    tools.push_back(activeToolType());
  }
  // In the order of the menu, so a moved entry fails here as well as a missing one.
  EXPECT_EQ(tools, (Texts{"Text", "TextEdits", "Stamp", "Highlight", "Underline", "StrikeOut", "FileAttachment",
                          "FreeTextCallout", "FreeText", "PolygonCloud", "LineArrow", "Square", "Circle", "Line",
                          "PolyLine", "Polygon", "Ink", "EraseInk"}));
}

TEST_F(CHVAnnotMenuTest, theHowToPanelLeadsThroughItsPages) {
  HavrView::storeAlertAnswer("Marqel:TextEditsNotify", 1);
  open(pagesOfText({{}}));
  choose({"View", "How To"});
  EXPECT_TRUE(showsPart("Work through a review"));
  click("\u203A  Add Comments");
  EXPECT_TRUE(showsPart("Leave a note"));
  press("e");  // the tool turns an open panel to its page, and opens no closed one
  EXPECT_TRUE(waitFor([&] { return showsPart("letter by letter"); }));
  click("Close");
  // Leaves the text edits tool, so that the next key is a real change of tool, this time with the
  // panel closed.
  useTool("Hand");
  press("e");
  // Waits until the tool is active. Without this the check of the panel could pass just because
  // the key had not been handled yet.
  EXPECT_TRUE(waitFor([] { return HavrView::toolType(HavrView::activeTool()) == viewer::atom("TextEdits"); }));
  EXPECT_FALSE(HavrViewUserInterface::howToPanelIsShown(document));
}

TEST_F(CHVAnnotMenuTest, aPageShowsByItselfUntilItsBoxIsCleared) {
  namespace Interface = HavrViewUserInterface;
  const HSAtom page = viewer::atom("Missing");
  // The page names a file that cannot be read, and the panel is expected to open and say so
  // instead of staying closed.
  Interface::registerHowToPage(page, CHSText("Missing").get(), "Missing.html", nullptr, false, nullptr, 700);
  Interface::setHowToAutoShow(page, CHSText("Show this by itself").get());
  // Keeps the page out of what the panel offers, which the last check relies on. It can still be
  // shown by name.
  Interface::setHowToVisible(
      page, [](void*) { return false; }, nullptr);
  open(pagesOfText({{}}));
  run([&] { Interface::showHowToPage(document, page); });
  EXPECT_TRUE(showsPart("could not be read"));
  // Clears the box. From then on showHowToPage has no effect for this page until resetHowToPage
  // sets it back.
  click("Show this by itself");
  click("Close");
  Interface::showHowToPage(document, page);
  EXPECT_FALSE(Interface::howToPanelIsShown(document));
  Interface::resetHowToPage(page);
  Interface::showHowToPage(document, page);
  EXPECT_TRUE(Interface::howToPanelIsShown(document));
  run([] { Interface::openGettingStarted("Comment"); });
  EXPECT_TRUE(showsPart("Work through a review"));
  EXPECT_FALSE(showsPart("Missing"));
}

}  // namespace
