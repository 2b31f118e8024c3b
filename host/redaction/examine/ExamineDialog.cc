/*
 * Leads a person from the question what a document hides to its removal. The path starts at
 * examine, which asks for permission, has the finds collected and shows them in a modal window
 * built from kLayout and kKinds. Only the chosen kinds come back from that window, no objects, so
 * the removal searches the document again by kind. Signatures are asked about last, once it is
 * known that something is to go. provideExamination enters this in the function tables.
 */
#include "host/redaction/examine/ExamineDialog.h"

#include "host/api/dialogs/TDMTypes.h"
#include "host/api/viewer/Packages.h"
#include "host/api/viewer/Redaction.h"
#include "host/api/viewer/RedactionAids.h"
#include "host/redaction/examine/HiddenInformation.h"
#include "host/view/page/ShownDocuments.h"
#include "host/view/window/Windows.h"
#include "host/widgets/Alerts.h"
#include "host/widgets/controls/Buttons.h"
#include "host/widgets/controls/Lists.h"
#include "host/widgets/layout/LayoutBuilder.h"

namespace viewer {
namespace {

// The ids 'list' and 'note' are looked up again in askWhatToRemove, so both places must change
// together. The column starts empty and gets its rows there.
constexpr const char* kLayout = R"(
dialog(name: 'Examine Document', resizable: true) {
  static_text(name: 'Besides its pages this document holds the following. Tick what is to be removed.');
  column(item_id: 'list', width: 520, spacing: 2, margin_height: 6, horizontal: align_fill, vertical: align_fill) {}
  static_text(item_id: 'note', dim: true, horizontal: align_fill);
  ok_cancel(ok_name: '&Remove');
})";

// The rows appear in this order. A kind without an entry here gets no row, and so could never be
// ticked.
constexpr struct {
  HiddenKind kind;
  const char* title;
  bool isTicked;  // at first: what no reader would miss
} kKinds[] = {
    {HiddenKind::kMetadata, "Document &information and metadata", true},
    {HiddenKind::kBookmarks, "&Bookmarks", false},
    {HiddenKind::kComments, "&Comments", false},
    {HiddenKind::kAttachments, "&Attached files", false},
    {HiddenKind::kFormValues, "&Form values and signatures", false},
    {HiddenKind::kScripts, "&Scripts", false},
};

// Decides both which widget shows the things and how many lists share the height: six things make
// a label, seven a list box.
constexpr size_t kFew = 6;  // more things get a list of their own

std::string inOneLine(std::string text) {
  // Without the cast, the bytes of UTF-8 letters beyond ASCII would be negative where char is
  // signed, and would turn into blanks.
  std::ranges::replace_if(
      text, [](char byte) { return uint8_t(byte) < ' '; }, ' ');
  return text;
}

Widget& addFewThings(Widget& list, const std::vector<std::string>& things) {
  constexpr size_t kLongestThing = 60;
  std::string summary;
  // Each thing is shortened before it is joined, so one long text cannot crowd out the others.
  for (const std::string& thing : things) summary += (summary.empty() ? "" : "  ·  ") + abridged(thing, kLongestThing);
  Label& label = Widget::make<Label>(&list, inOneLine(summary));
  label.setLines(3);
  label.setColor(ThemeColor::DimText);
  return label;
}

// Shows one thing on each line, to scroll through and to search by typing.
Widget& addManyThings(Widget& list, const std::vector<std::string>& things) {
  constexpr size_t kLongestThing = 400;
  ListBox& box = Widget::make<ListBox>(&list);
  for (const std::string& thing : things) box.entries()->insert(inOneLine(abridged(thing, kLongestThing)));
  return box;
}

// Answers the box so that the caller can tick it. Its title carries the count, as in "Bookmarks
// (12)", or "(none)".
CheckBox& addKind(Widget& list, const std::string& title, const std::vector<std::string>& things, int heightOfList) {
  CheckBox& box =
      Widget::make<CheckBox>(&list, title + " (" + (things.empty() ? "none" : std::to_string(things.size())) + ")");
  box.enable(!things.empty());
  box.place().margins.top = scaled(4);
  if (things.empty()) return box;
  const bool isLong = things.size() > kFew;
  // Both functions have the same signature, so one expression can choose between them and reach
  // the placement of either widget.
  Placement& place = (isLong ? addManyThings : addFewThings)(list, things).place();
  if (isLong) {
    place.vertical = Align::Fill;
    place.expandsV = true;  // these lists share the height of the window
    place.minHeight = heightOfList;
  }
  place.horizontal = Align::Fill;
  place.margins.left = scaled(22);
  return box;
}

// Answers no kinds when the person cancels.
std::set<HiddenKind> askWhatToRemove(HVDoc document, std::map<HiddenKind, std::vector<std::string>> found) {
  const OwnedWindow owned(&Widget::make<Window>(nullptr));
  Window& window = *owned.get();
  fillWindow(window, parseLayout(kLayout));
  window.setOwner(parentOfQuestion(document));
  auto& note = static_cast<Label&>(*window.withId(uint32_t(itemId("note"))));
  note.setLines(0);
  // This must be asked before the loop below, where found[kind] adds an empty entry for each kind
  // that is absent.
  note.setText(std::string("Removing cannot be undone.") +
               (found.contains(HiddenKind::kAttachments) ? " What attached files hold is not examined." : ""));

  constexpr int kHeightOfLists = 360, kLowestList = 80;
  const auto lists = std::ranges::count_if(found, [](const auto& one) { return one.second.size() > kFew; });
  // Three lists get 120 each; five would get 72 and are raised to 80. The inner maximum keeps the
  // division from meeting zero when there is no list.
  const int height = scaled(std::max(kLowestList, kHeightOfLists / std::max(1, int(lists))));
  std::map<HiddenKind, CheckBox*> boxes;
  for (const auto& [kind, title, isTicked] : kKinds) {
    boxes[kind] = &addKind(*window.withId(uint32_t(itemId("list"))), title, found[kind], height);
    // A kind with nothing in it stays unticked even if the table ticks it; otherwise ticked()
    // would count it and enable the OK button.
    boxes[kind]->setOn(isTicked && !found[kind].empty());
  }
  const auto ticked = [&] {
    std::set<HiddenKind> kinds;
    for (const auto& [kind, box] : boxes)
      if (box->isOn()) kinds.insert(kind);
    return kinds;
  };
  // Serves the two buttons, which end the window, and the boxes, which enable OK only while
  // something is ticked.
  const auto changed = [&](Widget& source) {
    if (source.id == kTDMOKItem || source.id == kTDMCancelItem) return window.endModal(int(source.id));
    window.withId(kTDMOKItem)->enable(!ticked().empty());
  };
  // Called once by hand, so that OK has the right state before anything is touched.
  changed(window);
  window.on(WidgetEvent::Changed, changed);
  return window.runModal() == kTDMOKItem ? ticked() : std::set<HiddenKind>();
}

// Asks whether signatures may become invalid, unless that was asked before redactions were applied.
bool maySpoilSignatures(HVDoc shown, Document& document) {
  int32_t value = 0;
  // The tests stop at the first that is true, so the person is asked only if the document is not
  // yet redacted and needs consent.
  return document.flags() & kDocRedacted || !PDModel::needsConsent(document.handle(), &value) ||
         HavrView::askConsent(shown, {}, value, true, 1);
}

void examine(HVDoc shown) {
  if (!HavrView::documentPermits(shown, kPermDocument, kPermModify))
    return showMessage(shown, kAlertNote, "This document may not be changed.");
  Document& document = documentOf(shownOf(shown).document());
  auto found = findHiddenInformation(document);
  if (found.empty())
    return showMessage(shown, kAlertNote, "The examination has found nothing.",
                       "The document has no metadata, bookmarks, comments, attached files, form values or scripts.");
  const std::set<HiddenKind> kinds = askWhatToRemove(shown, std::move(found));
  // The document may have been closed while the window was open, so findShown comes before
  // anything that uses the document again.
  if (kinds.empty() || !findShown(shown) || !maySpoilSignatures(shown, document)) return;
  HavrView::clearSelection(shown, true);
  removeHiddenInformation(document, kinds);
  HavrView::updateDocumentView(shown);
  showInWindow(shown, "Removed. The file changes when you save it.");
}

}  // namespace

void provideExamination() {
  gHavrViewHFT->provide<HavrView::examineHiddenInformation, &examine>();
  gPDModelHFT->provide<PDModel::removeUnusedAppearances,
                       [](PDDoc document) { removeUnusedAppearances(documentOf(document)); }>();
}

}  // namespace viewer
