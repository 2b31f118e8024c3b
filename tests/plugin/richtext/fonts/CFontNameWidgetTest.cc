/*
 * Checks the font list of CFontNameWidget with its rows kept in a vector instead of a screen
 * control. ListedFonts overrides the list operations that the base class calls and records rows
 * and selection. Each test fills lists from flags and a document, then lets the base class select,
 * reload or turn a row into a font. The results are read back as row texts, the selected index and
 * the fonts in the document's store.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "host/api/Mox.h"
#include "plugin/richtext/fonts/CFontNameWidget.h"
#include "plugin/richtext/fonts/FontStore.h"
#include "tests/plugin/richtext/WrittenObject.h"
#include "tests/support/DrawnPage.h"
#include "tests/support/WithPlugin.h"

namespace {

// A list on the screen, without the screen.
class ListedFonts : public CFontNameWidget {
 public:
  // The list is filled here rather than in the base, because during the base constructor virtual
  // calls do not yet reach these overrides, and items_ does not exist yet.
  ListedFonts(uint32_t flags, MoxDoc document) : CFontNameWidget(flags, document) {
    loadAllFonts();
    setFontNames();
  }

  std::string text(std::size_t index) const { return items_.at(index).text; }
  std::size_t size() const { return items_.size(); }
  // Empty when nothing is selected. A selection beyond the last row throws from at() instead of
  // reading a stray row.
  std::string selected() const { return selection_ < 0 ? "" : text(std::size_t(selection_)); }
  int32_t indexOf(const char* text) const {
    const auto found = std::ranges::find(items_, text, &Item::text);
    return found == items_.end() ? -1 : int32_t(found - items_.begin());
  }
  int32_t getSelection() override { return selection_; }

 private:
  struct Item {
    std::string text;  // "-" for a separator
    const FontNameData* data = nullptr;
  };
  void clearFontList() override { items_.clear(); }
  void appendItem(const CHSText& text, const FontNameData* data) override { items_.push_back({text.utf8(), data}); }
  void appendSeparator() override { items_.push_back({"-"}); }
  // Leaves selection_ as it is, so after a row at or above the selection goes, the index means
  // another row until the caller sets it anew.
  void deleteItem(int32_t index) override { items_.erase(items_.begin() + index); }
  // Null for separators, which carry no data, and for indexes outside the list, so -1 may be
  // passed as "nothing selected".
  const FontNameData* getItemData(int32_t index) override {
    return 0 <= index && index < getNumItems() ? items_[std::size_t(index)].data : nullptr;
  }
  int32_t getNumItems() override { return int32_t(items_.size()); }
  void setSelection(int32_t index) override { selection_ = index; }
  void clearSelection() override { selection_ = -1; }

  std::vector<Item> items_;
  int32_t selection_ = -1;
};

using Widget = CFontNameWidget;

class CFontNameWidgetTest : public WithPlugin {
 protected:
  DrawnPage page_;
  // Declared after page_, since members are initialised in this order and the store needs the
  // page's document.
  MoxObj store_ = FontGetDefaultStore(page_.objects());
};

}  // namespace

TEST_F(CFontNameWidgetTest, ListsFontsInGroups) {
  const ListedFonts fonts(Widget::kBuiltInFonts | Widget::kSystemFonts, page_.objects());
  EXPECT_EQ(fonts.text(0), "Courier");
  // Rows 0 to 13 are the built-in fonts and row 14 parts them from the system fonts, hence the
  // comparison with 14 below.
  EXPECT_EQ(fonts.text(13), "Tovra Pi");
  EXPECT_EQ(fonts.text(14), "-");
  const int32_t plain = fonts.indexOf("Liberation Sans"), bold = fonts.indexOf("Liberation Sans Bold");
  EXPECT_GT(plain, 14);
  EXPECT_EQ(bold, plain + 1);

  FontNew(store_, atom("LiberationSerif"));
  const ListedFonts own(Widget::kDocumentFonts | Widget::kFamilies | Widget::kBuiltInFonts, page_.objects());
  ASSERT_EQ(own.size(), 8u);
  EXPECT_EQ(own.text(0), "Liberation Serif");
  EXPECT_EQ(own.text(1), "-");
  // With kFamilies, Times Roman is already the third row after the separator, as bold and oblique
  // faces get no rows of their own.
  EXPECT_EQ(own.text(4), "Times Roman");
}

TEST_F(CFontNameWidgetTest, TurnsToAnotherDocument) {
  FontNew(store_, atom("LiberationSerif"));
  const DrawnPage other;
  FontNew(FontGetDefaultStore(other.objects()), atom("LiberationSans"));
  ListedFonts own(Widget::kDocumentFonts, page_.objects());
  ListedFonts absent(Widget::kBuiltInFonts | Widget::kAbsentFontEntry, page_.objects());
  const std::size_t size = absent.size();
  ASSERT_EQ(own.text(0), "Liberation Serif");
  own.reloadDocFonts(other.objects());
  absent.reloadDocFonts(other.objects());
  ASSERT_EQ(own.size(), 2u);
  EXPECT_EQ(own.text(0), "Liberation Sans");
  EXPECT_EQ(absent.size(), size);
  // LiberationSerif is only in the first document. After the reload the widget looks in the second
  // one, so it selects nothing.
  absent.selectWithName(atom("LiberationSerif"));
  EXPECT_EQ(absent.selected(), "") << "this document does not have it";
  // This font is in the second document but not among the built-in rows, so it is shown by the
  // extra entry for absent fonts.
  absent.selectWithName(atom("LiberationSans"));
  EXPECT_TRUE(absent.selectionIsAbsentFontEntry(absent.getSelection()));
}

TEST_F(CFontNameWidgetTest, SelectsWhatTheTextHas) {
  FontNew(store_, atom("LiberationSerif"));
  ListedFonts fonts(Widget::kBuiltInFonts | Widget::kVariesEntry | Widget::kAbsentFontEntry, page_.objects());
  const std::size_t size = fonts.size();
  fonts.selectWithName(atom("Helvetica-Bold"));
  EXPECT_EQ(fonts.selected(), "Helvetica Bold");
  fonts.addAndSelectVariesEntry();
  // Called twice on purpose: the second call must find the row of the first and not add another.
  fonts.addAndSelectVariesEntry();
  EXPECT_EQ(fonts.size(), size + 1);
  EXPECT_TRUE(fonts.selectionIsVariesEntry(fonts.getSelection()));
  EXPECT_EQ(fonts.getFontFromSelection(fonts.getSelection(), page_.objects()), kNoAtom);

  fonts.selectWithName(atom("LiberationSerif"));
  EXPECT_TRUE(fonts.selectionIsAbsentFontEntry(fonts.getSelection()));
  EXPECT_NE(fonts.selected().find("LiberationSerif"), std::string::npos) << fonts.selected();
  // Still one more than at the start, since the entry for the absent font took the place of the
  // "varies" entry.
  EXPECT_EQ(fonts.size(), size + 1);
  fonts.selectWithName(atom("Courier"));
  EXPECT_EQ(fonts.selected(), "Courier");
  // Choosing an ordinary row removes the extra entry too, which brings the count back to where it
  // began.
  EXPECT_EQ(fonts.size(), size);
  fonts.selectWithName(atom("No Such Font"));
  EXPECT_EQ(fonts.selected(), "");

  // With a null document there is no store to check against, so a name that no list knows is still
  // accepted as an absent font.
  ListedFonts forAnyDocument(Widget::kBuiltInFonts | Widget::kAbsentFontEntry, MoxDoc());
  forAnyDocument.selectWithName(atom("Garamond"));
  EXPECT_EQ(forAnyDocument.selected(), "Garamond");
}

TEST_F(CFontNameWidgetTest, MakesTheChosenFont) {
  FontNew(store_, atom("LiberationSerif"));
  ListedFonts fonts(Widget::kBuiltInFonts | Widget::kSystemFonts | Widget::kDocumentFonts, page_.objects());
  for (const auto& [text, name] :
       {std::pair("Helvetica Bold", "HeBo"), {"Liberation Sans Bold", "LiberationSans-Bold"}}) {
    // The row's text is not the name returned: a built-in font comes back under its short name, a
    // system font under its font name. Asking also puts the font into the store, which the next
    // check relies on.
    EXPECT_EQ(fonts.getFontFromSelection(fonts.indexOf(text), page_.objects()), atom(name));
    EXPECT_TRUE(FontGet(store_, atom(name)));
  }
  // The document's fonts come first, so its single font is row 0 and the separator behind it row
  // 1.
  EXPECT_EQ(fonts.getFontFromSelection(0, page_.objects()), atom("LiberationSerif")) << "the document's own";
  EXPECT_EQ(fonts.getFontFromSelection(1, page_.objects()), kNoAtom) << "a separator";
  EXPECT_EQ(fonts.getFontFromSelection(-1, page_.objects()), kNoAtom);
}
