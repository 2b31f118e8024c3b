/*
 * Searches a document for a phrase in small steps and has the ticked hits marked for redaction.
 * search() sets up search_ and an idle source; each turn of it calls searchOn, which goes through
 * the shown text of the pages, then through their hidden text, and at last calls finishSearch.
 * Hits gather in places_, which must stay in step with the rows of the list, since mark() and the
 * list's handler find a place by its row number. Any edit of the phrase goes through forget(),
 * which ends the search and empties both. After marking, mark() checks every chosen place again
 * and names the pages where something was missed.
 */
#include "host/redaction/search/SearchAndRedact.h"

#include <algorithm>
#include <cmath>
#include <deque>
#include <functional>
#include <numeric>
#include <optional>
#include <span>

#include "host/api/COMMENTS.h"
#include "host/api/dialogs/TDMTypes.h"
#include "host/api/viewer/LongWork.h"
#include "host/api/viewer/RedactionAids.h"
#include "host/api/viewer/WholeChange.h"
#include "host/core/Errors.h"
#include "host/core/FixedNumbers.h"
#include "host/core/HostStart.h"
#include "host/core/Tables.h"
#include "host/pdf/pages/PhraseSearch.h"
#include "host/pdf/pages/TextSelections.h"
#include "host/view/page/ShownDocuments.h"
#include "host/view/window/Find.h"
#include "host/view/window/Windows.h"
#include "host/widgets/Alerts.h"
#include "host/widgets/controls/Buttons.h"
#include "host/widgets/controls/CheckList.h"
#include "host/widgets/layout/LayoutBuilder.h"

namespace viewer {
namespace {

using HavrViewUserInterface::LongWork;

// SearchDialog looks these items up by the same ids, so "all " needs its blank there too. The
// check_list is made by the function that the constructor hands to fillWindow.
constexpr const char* kLayout = R"(
dialog(name: 'Search and Redact', target_id: 'phra', resizable: true) {
  grid(columns: 3, horizontal: align_fill) {
    static_text(name: '&Find:');
    edit_text(item_id: 'phra', char_width: 30, horizontal: align_fill);
    button(item_id: 'find', name: '&Search');
    gap();
    row(spacing: 12) {
      check_box(item_id: 'word', name: '&Whole words');
      check_box(item_id: 'case', name: 'Match &case');
    }
  }
  check_list(item_id: 'hits', name: 'Places found', width: 560, height: 260, horizontal: align_fill, vertical: align_fill);
  row(horizontal: align_fill) {
    static_text(item_id: 'stat', horizontal: align_fill);
    button(item_id: 'all ', name: 'Tick &All');
    button(item_id: 'none', name: 'Tick &None');
  }
  static_text(item_id: 'warn', font_id: 5, visible: false, horizontal: align_fill);
  static_text(dim: true, horizontal: align_fill,
              name: 'Not searched: pictures, comments, form fields and attached files.');
  ok_cancel(ok_name: '&Mark for Redaction');
})";

std::string counted(size_t count, const char* one, const char* many) {
  return std::to_string(count) + " " + (count == 1 ? one : many);
}

// "pages 1, 4-7", of ascending ones.
std::string listOf(const std::vector<int32_t>& pages) {
  std::string list = pages.size() == 1 ? "page " : "pages ";
  // Pages count from 0 here and from 1 in the text. With 0, 3, 4, 5, 6 the first run is the 0
  // alone and gives "1"; the next begins at index 1, last moves on to index 4, and ", 4-7"
  // follows.
  for (size_t first = 0, last = 0; first < pages.size(); first = ++last) {
    while (last + 1 < pages.size() && pages[last + 1] == pages[last] + 1) ++last;
    list += (first ? ", " : "") + std::to_string(pages[first] + 1);
    if (last > first) list += "-" + std::to_string(pages[last] + 1);
  }
  return list;
}

// Every character becomes a numeric reference, so that a "<" on the page arrives as "&#60;" and
// cannot be read as a tag. The range may reach beyond both ends of the text; it is cut to what is
// there.
std::string markupOf(const PageText& text, int32_t begin, int32_t end) {
  std::string markup;
  for (int32_t position = std::max(begin, 0); position < std::min(end, text.length()); ++position) {
    const char32_t code = text.characterAt(position);
    const bool isShown = g_unichar_validate(code) && g_unichar_isprint(code);
    markup += "&#" + std::to_string(uint32_t(isShown ? code : U' ')) + ";";
  }
  return markup;
}

// A hit from begin up to, but not including, end. The positions count in this very text and mean
// nothing in another one of the same page, so the two must stay together.
struct Place {
  int32_t page;
  std::shared_ptr<const PageText> text;
  int32_t begin, end;
  bool isHidden = false;  // in a layer that is off, or beyond the edge of the page

  // Whether both places begin and end at the same characters. What lies between is not compared: the two texts may have
  // another order.
  bool beginsAndEndsAs(const Place& other) const {
    // Compares the lower left corners of two characters. A shift of 0.6 both ways is a distance of
    // about 0.85 and still counts as the same spot; a shift of 1 along one axis does not.
    const auto isSame = [&](int32_t position, int32_t otherPosition) {
      constexpr double kRounding = 1;
      const HSFixedPoint one = text->quad(position).bottomLeft, two = other.text->quad(otherPosition).bottomLeft;
      return std::hypot(toDouble(one.h) - toDouble(two.h), toDouble(one.v) - toDouble(two.v)) < kRounding;
    };
    // The page comes first, as equal corners on different pages say nothing. The last character is
    // at end - 1, so a place must hold at least one.
    return page == other.page && isSame(begin, other.begin) && isSame(end - 1, other.end - 1);
  }

  PDTextSelectRec selection() const { return {{{page, text, {text->rangeOf(begin, end)}}}}; }

  // Letter by letter: a word counts as marked when its middle is.
  bool isMarkedIn(PDDoc document) const {
    // Blanks are passed over, so an unmarked gap between two marked words does no harm. The first
    // other character without a mark settles the answer.
    for (int32_t position = begin; position < end; ++position) {
      PDTextSelectRec letter = Place{page, text, position, position + 1}.selection();
      if (!text->hasBlankAt(position) && !COMMENTS::isTextSelectionRedacted(document, &letter)) return false;
    }
    return true;
  }

  std::string inContext() const {
    // The dots appear only if something is cut off in front: with begin at 28 the excerpt starts
    // at character 0 and has none, with 30 it starts at 2 and has them. The result is markup,
    // which is why the page's text goes through markupOf.
    constexpr int32_t kBefore = 28, kAfter = 60;
    return std::string(isHidden ? "<i>Hidden:</i> " : "") + (begin > kBefore ? "…" : "") +
           markupOf(*text, begin - kBefore, begin) + "<b>" + markupOf(*text, begin, end) + "</b>" +
           markupOf(*text, end, end + kAfter);
  }
};

// A search while it goes on.
struct Search {
  PhraseSearch phrase;
  int32_t count;           // of pages
  // Both page numbers run from 0 to count. Where they stand when the search ends tells
  // finishSearch and warn what was left out.
  int32_t page = 0;        // that comes next
  int32_t hiddenPage = 0;  // whose hidden text comes next, once all pages are searched
  // Kept apart from places_ until the end: searchHiddenText looks up pages there by bisection,
  // which hidden places added at the back would upset.
  std::vector<Place> hidden = {};
  // Pages.
  std::vector<int32_t> withoutText = {}, withUnreadLetters = {}, withUnreadHiddenText = {};
  bool mayMiss = false;  // words of the script

  // Answers the places that are not known yet.
  std::vector<Place> placesIn(int32_t number, const std::shared_ptr<const PageText>& text, bool isHidden,
                              std::span<const Place> known) const {
    std::vector<Place> places;
    for (const std::shared_ptr<const PageText>& one : {text, text->inOtherOrder()}) {
      // Hits in the second order are compared with those of the first order only. If the first
      // gave 3, count is 3 in the second round, and hits of the same round are not held against
      // each other.
      const size_t count = places.size();
      // There may be no other order; the null pointer then simply gives no hits.
      for (const auto& [begin, end] : one ? phrase.hitsIn(one->characters()) : std::vector<PhraseSearch::Hit>()) {
        const Place place{number, one, begin, end, isHidden};
        const auto isSame = [&](const Place& other) { return place.beginsAndEndsAs(other); };
        if (std::ranges::none_of(known, isSame) && std::ranges::none_of(std::span(places).first(count), isSame))
          places.push_back(place);
      }
    }
    return places;
  }
};

// The idle source and the handlers of the widgets hold a pointer to the dialog, so it can be
// neither copied nor moved.
class SearchDialog {
 public:
  explicit SearchDialog(HVDoc document) : document_(document), model_(shownOf(document).document()) {
    fillWindow(window(), parseLayout(kLayout), [](const LayoutElement& element, Widget& parent) -> Widget* {
      if (element.keyword != "check_list") return nullptr;
      return &Widget::make<CheckList>(&parent, std::vector<std::string>{"Page", "Text"});
    });
    window().setOwner(parentOfQuestion(document));
    window().setDefaultButton(uint32_t(itemId("find")));
    item<Label>("warn").setLines(6);
    item("phra").on(WidgetEvent::Editing, [this](Widget&) { forget(); });
    window().on(WidgetEvent::Changed, [this](Widget& source) { changed(int32_t(source.id)); });
    // Hidden places are passed over, as the page does not show them.
    list().whenRowIsChosen = [this](size_t row) {
      if (const Place& place = places_.at(row); !place.isHidden)
        showFoundText(document_, place.page, place.text, place.begin, place.end);
    };
    // Comes last, since it needs the items to be there. It also turns off the buttons that have
    // nothing to act on yet.
    forget();
  }

  // An idle source left behind would call into a dialog that is gone.
  ~SearchDialog() { endSearch(); }
  SearchDialog(const SearchDialog&) = delete;
  SearchDialog& operator=(const SearchDialog&) = delete;

  void run() {
    // The document may have been closed while the dialog was up, so it is looked for again before
    // anything is marked.
    if (window().runModal() == kTDMOKItem && findShown(document_)) mark();
  }

 private:
  Window& window() { return *window_.get(); }
  template <class Class = Widget>
  Class& item(const char* id) {
    // The cast is not checked: the class asked for must be the one that the layout makes for this
    // id.
    return static_cast<Class&>(*window().withId(uint32_t(itemId(id))));
  }
  CheckList& list() { return item<CheckList>("hits"); }

  void changed(int32_t id) {
    // While a search goes on, Cancel only stops it and shows what was found so far; the next
    // Cancel closes the window. This has to stand before the line that ends the dialog.
    if (id == kTDMCancelItem && search_) return finishSearch();
    if (id == kTDMOKItem || id == kTDMCancelItem) return window().endModal(id);
    // The two check boxes start a new search at once, as the old hits may not fit the new choice.
    if (id == itemId("find") || id == itemId("word") || id == itemId("case")) return search();
    if (id == itemId("all ") || id == itemId("none")) list().tickAll(id == itemId("all "));
    refreshButtons();
  }

  // The list is emptied: what it shows always belongs to the phrase that is shown.
  void forget() {
    // The search must end first, or its next turn would put hits of the old phrase into the
    // emptied list.
    endSearch();
    places_.clear();
    list().setRows({});
    item("stat").setText("");
    item("warn").show(false);
    refreshButtons();
  }

  // Rows come only when a search has finished, so while it runs the list is empty and OK stays
  // off.
  void refreshButtons() {
    const std::vector<CheckList::Row>& rows = list().rows();
    window().withId(kTDMOKItem)->enable(std::ranges::any_of(rows, &isToBeMarked));
    for (const char* id : {"all ", "none"}) item(id).enable(std::ranges::any_of(rows, &CheckList::Row::isEnabled));
  }

  static bool isToBeMarked(const CheckList::Row& row) { return row.isEnabled && row.isTicked; }

  // A page at a time, whenever the window has nothing else to do: it lives meanwhile.
  void search() {
    forget();
    PhraseSearch phrase(charactersOf(item("phra").text()),
                        {item<CheckBox>("word").isOn(), item<CheckBox>("case").isOn()});
    // By now the old hits are gone, so an empty phrase leaves an empty list.
    if (phrase.isEmpty()) return;
    search_.emplace(Search{std::move(phrase), PDModel::countPages(model_)});
    turn_ = g_idle_add(
        [](gpointer data) -> gboolean {
          auto& dialog = *static_cast<SearchDialog*>(data);
          // No exception may pass through the C code of the main loop. A step that raises drops
          // the whole search with its hits, rather than showing a part as if it were all.
          if (!shielded([&] { dialog.searchOn(); })) dialog.forget();
          // endSearch sets turn_ to 0, so the source is not called again after the search has
          // ended within this very turn.
          return dialog.turn_ != 0;
        },
        this);
  }

  // Hidden text waits until all shown text is done, because its hits are compared with the shown
  // ones. finishSearch gets a turn of its own and resets search_, so the reference must not be
  // used after it.
  void searchOn() {
    Search& search = *search_;
    if (search.page < search.count)
      searchPage(search);
    else if (search.hiddenPage < search.count)
      searchHiddenText(search);
    else
      finishSearch();
  }

  void searchPage(Search& search) {
    item("stat").setText("Searching page " + std::to_string(search.page + 1) + " of " + std::to_string(search.count) +
                         "...");
    const std::shared_ptr<const PageText> text = PageText::of(documentOf(model_), search.page);
    if (text->words().empty()) search.withoutText.push_back(search.page);
    if (PhraseSearch::mayMissIn(text->characters())) search.withUnreadLetters.push_back(search.page);
    search.mayMiss |= search.phrase.mayMiss(text->characters());
    // Nothing needs to be known from before: each page comes here once.
    std::ranges::copy(search.placesIn(search.page, text, false, {}), std::back_inserter(places_));
    ++search.page;
  }

  void searchHiddenText(Search& search) {
    constexpr int32_t kAtOnce = 25;
    item("stat").setText("Searching the hidden text of page " + std::to_string(search.hiddenPage + 1) + "...");
    // With 60 pages the batches are 0 to 24, 25 to 49 and 50 to 59.
    std::vector<int32_t> pages(size_t(std::min(search.count - search.hiddenPage, kAtOnce)));
    std::iota(pages.begin(), pages.end(), search.hiddenPage);
    std::vector<std::shared_ptr<const PageText>> texts;
    // A failure leaves texts empty. Then only the first page of the batch is noted as unread, and
    // the next turn tries again from the page after it.
    shielded([&] { texts = PageText::withHiddenText(documentOf(model_), pages); });
    if (texts.empty()) search.withUnreadHiddenText.push_back(search.hiddenPage);
    for (size_t i = 0; i < texts.size(); ++i) {
      // Needs places_ in ascending order of pages, which searchPage keeps by going from the first
      // page to the last. What is visible anyway is thus not listed again as hidden.
      const auto shown = std::ranges::equal_range(places_, pages[i], {}, &Place::page);
      std::ranges::copy(search.placesIn(pages[i], texts[i], true, {shown.begin(), shown.end()}),
                        std::back_inserter(search.hidden));
    }
    // Goes on behind the last text received, which may be fewer than asked for. The 1 keeps the
    // search from standing still when there was none.
    search.hiddenPage += std::max(1, int32_t(texts.size()));
  }

  // Shows what was found, also when the person has stopped the search before its end.
  void finishSearch() {
    // Taken out before endSearch destroys it, as its hidden places and notes are still needed
    // below.
    Search search = *std::move(search_);
    endSearch();
    places_.insert(places_.end(), search.hidden.begin(), search.hidden.end());
    // Being stable, it leaves the shown places of a page before its hidden ones.
    std::ranges::stable_sort(places_, {}, &Place::page);
    // Stopped at hidden page 25 of 60, this notes 25 to 59, shown as 26-60. If the shown pages
    // were not finished either, the sentence about the stopped search says enough.
    while (search.page == search.count && search.hiddenPage < search.count)
      search.withUnreadHiddenText.push_back(search.hiddenPage++);
    showPlaces();
    warn(search);
  }

  // May be called at any time, also twice or from within a turn: turn_ is 0 before the source is
  // removed.
  void endSearch() {
    search_.reset();
    if (turn_) g_source_remove(std::exchange(turn_, 0));
  }

  void showPlaces() {
    std::vector<CheckList::Row> rows;
    size_t pages = 0, marked = 0;
    for (const Place& place : places_) {
      const bool isMarked = place.isMarkedIn(model_);
      marked += isMarked;
      // Counts a page whenever it differs from that of the place before, which works because
      // places_ is sorted. The test for the first row keeps the look back inside the vector.
      pages += rows.empty() || (&place - 1)->page != place.page;
      // A place that is marked already gets a row that isToBeMarked turns down, so it is not
      // marked twice.
      rows.push_back({{std::to_string(place.page + 1), place.inContext()}, true, !isMarked});
    }
    std::string status = counted(rows.size(), "place", "places") + " on " + counted(pages, "page", "pages");
    if (marked) status += ", " + std::to_string(marked) + " already marked";
    item("stat").setText(rows.empty() ? "Not found." : status + ".");
    list().setRows(std::move(rows));
    refreshButtons();
  }

  void warn(const Search& search) {
    std::string warning;
    // The sentences are built even where they do not apply, so listOf has to bear an empty list.
    const auto add = [&](bool applies, const std::string& sentence) {
      if (applies) warning += (warning.empty() ? "" : " ") + sentence;
    };
    add(search.page < search.count, "The search was stopped before page " + std::to_string(search.page + 1) + ".");
    add(!search.withUnreadLetters.empty(), "Some text cannot be read on " + listOf(search.withUnreadLetters) +
                                               ", because its fonts do not tell their letters. Please look there for "
                                               "what was missed.");
    add(!search.withUnreadHiddenText.empty(),
        "Hidden text was not searched on " + listOf(search.withUnreadHiddenText) + ".");
    add(!search.withoutText.empty(),
        "No text to search on " + listOf(search.withoutText) + ". Scans and pictures have to be marked by hand.");
    add(search.mayMiss, "Words in this script may be missed. Please look for others.");
    item("warn").setText(warning);
    item("warn").show(!warning.empty());
  }

  void mark() {
    std::vector<Place> chosen;
    for (size_t row = 0; row < places_.size(); ++row)
      if (isToBeMarked(list().rows()[row])) chosen.push_back(places_[row]);
    // The selections point into this container. A deque leaves its elements where they are as it
    // grows; a vector could move them.
    std::deque<PDTextSelectRec> owned;
    std::vector<PDTextSelect> selections;
    for (const Place& place : chosen) selections.push_back(&owned.emplace_back(place.selection()));
    HavrView::clearSelection(document_, true);

    std::vector<int32_t> missed;  // pages
    {
      LongWork work(document_, "Marking the places");
      WholeChange change(model_);
      int32_t done = 0;
      // Marking and the check after it share one count. For 10 places the work is 20 steps.
      std::function<bool()> goesOn = [&] { return work.goesOn(done++, 2 * int32_t(chosen.size())); };
      // The callback is a plain function pointer and cannot capture, so goesOn travels as its data
      // and must live until the call is over. Cancel asks the opposite question, hence the
      // negation.
      const HSProgress progress{.cancel = [](void* next) { return !(*static_cast<std::function<bool()>*>(next))(); },
                                .cancelData = &goesOn};
      // A failure here does not end the work: the check below finds out which places have no mark.
      shielded([&] {
        COMMENTS::redactTextSelections(document_, selections.data(), int32_t(selections.size()), &progress, nullptr, 0,
                                       0);
      });
      for (const Place& place : chosen) {
        // Leaves before change.keep() when the person stops the work.
        if (!goesOn()) return;
        // The chosen places ascend by page, so looking at the last entry is enough to name each
        // page once. Later places on a page already noted are not checked.
        if ((missed.empty() || missed.back() != place.page) && !place.isMarkedIn(model_)) missed.push_back(place.page);
      }
      change.keep();
    }
    if (!missed.empty())
      return showMessage(document_, kAlertWrong, "Not all places could be marked.",
                         "Please look at " + listOf(missed) + ".");
    showInWindow(document_, "Marked " + counted(chosen.size(), "place", "places") +
                                ". Nothing is removed until you choose Apply Redactions.");
  }

  const HVDoc document_;
  const PDDoc model_;
  OwnedWindow window_{&Widget::make<Window>(nullptr)};
  std::vector<Place> places_;     // one a row
  std::optional<Search> search_;  // that goes on
  // The idle source, or 0 when no search goes on.
  guint turn_ = 0;
};

}  // namespace

void provideSearchAndRedact() {
  gHavrViewHFT->provide<HavrView::searchAndRedact, [](HVDoc document) {
    // Must be found before the dialog is made, as both listing and marking call the COMMENTS
    // functions.
    gCommentsHFT = findTable("COMMENTS", 0x00010000);
    if (!gCommentsHFT) raise(kErrorBadState, "No plug-in is there to make redaction marks.");
    SearchDialog(document).run();
  }>();
}

}  // namespace viewer
