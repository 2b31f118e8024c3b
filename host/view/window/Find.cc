/*
 * Searches a document for a phrase, shows the next or previous hit and remembers it, so that the
 * following call goes on from there. Each document has one search state, built by its first search
 * and dropped when the document closes. A search walks page by page, gathers the hits in the
 * page's text and in the objects of registered providers into one ordered list, and picks the
 * neighbour of the last hit. Showing a hit replaces the former selection and records the scroll
 * position, by which the next search tells whether the person has moved since.
 */
#include "host/view/window/Find.h"

#include <algorithm>
#include <limits>
#include <map>
#include <memory>
#include <optional>
#include <tuple>
#include <unordered_map>
#include <utility>
#include <vector>

#include "host/api/HavrViewUserInterface.h"
#include "host/api/viewer/LongWork.h"
#include "host/core/Encodings.h"
#include "host/core/HostStart.h"
#include "host/pdf/Notifications.h"
#include "host/pdf/pages/Pages.h"
#include "host/pdf/pages/PhraseSearch.h"
#include "host/pdf/pages/TextSelections.h"
#include "host/view/ViewStart.h"
#include "host/view/input/SelectionObjects.h"
#include "host/view/input/Selections.h"
#include "host/view/page/ShownDocuments.h"

namespace viewer {
namespace {

std::vector<const HVFindProvider*>& providers() {
  // Allocated once and not destroyed, so the list stays usable however late in the program's end
  // somebody asks for it.
  static auto& all = *new std::vector<const HVFindProvider*>;
  return all;
}

struct PageTexts {
  std::u32string usual, inOtherOrder;  // the second is empty when there is none
};

// The texts of the pages, so that the next search need not read them all again.
class SearchedPages : public PageObserver {
 public:
  // The observer is registered under this object's address, so the object must not move and has to
  // leave the list again in its destructor.
  explicit SearchedPages(Document& document) : document_(document) { addPageObserver(*this); }
  ~SearchedPages() override { removePageObserver(*this); }

  // The reference holds until the next call, which may empty the whole cache, or until the
  // contents of the page change.
  const PageTexts& of(int32_t page) {
    constexpr size_t kMostCharacters = 32'000'000;
    // The key is the object number and not the page index, so a text stays with its page when
    // other pages are inserted or removed before it.
    if (const auto known = texts_.find(numberOf(page)); known != texts_.end()) return known->second;
    const std::shared_ptr<const PageText> text = PageText::of(document_, page);
    const std::shared_ptr<const PageText>& other = text->inOtherOrder();
    PageTexts texts{text->characters(), other ? other->characters() : std::u32string()};
    const size_t count = texts.usual.size() + texts.inOtherOrder.size();
    // Everything goes at once when the limit would be passed: with 31,000,000 characters held, a
    // page of 2,000,000 empties the cache and is then its sole entry. A page above the limit is
    // still kept, since the caller needs a reference to it.
    if (count_ + count > kMostCharacters) {
      texts_.clear();
      count_ = 0;
    }
    count_ += count;
    return texts_[numberOf(page)] = std::move(texts);
  }

 private:
  int numberOf(int32_t page) const { return document_.part<PageList>().at(page).getObjectID(); }
  void pageContentsChanged(Document& document, int32_t page) override {
    if (&document == &document_) texts_.erase(numberOf(page));
  }

  Document& document_;
  std::unordered_map<int, PageTexts> texts_;  // by the number of the page's object
  size_t count_ = 0;                          // of characters
};

// The objects that one provider offers in one document.
class FindClient {
 public:
  // When no client comes back, `client_` stays null and the pages simply offer no texts, so `show`
  // is not reached for this provider.
  FindClient(const HVFindProvider& provider, PDDoc document) : provider_(provider) {
    shielded([&] { client_ = provider_.create(nullptr, document, 0); });
  }
  ~FindClient() {
    // The selection object must go first, because destroying it still needs the client. The null
    // document keeps the view out of it.
    hide({});
    if (client_) shielded([&] { provider_.destroy(client_); });
  }
  FindClient(const FindClient&) = delete;
  FindClient& operator=(const FindClient&) = delete;

  // Answers the texts of a page, which are kept until the provider says that something changed.
  const std::vector<std::u32string>& texts(int32_t page) {
    const auto [known, isNew] = texts_.try_emplace(page);
    // The entry exists before the reading starts, so a page without texts is also remembered and
    // not asked for again until the provider reports a change.
    if (isNew && client_) shielded([&] { known->second = read(page); });
    return known->second;
  }
  void forgetChanged() {
    if (client_)
      shielded([&] {
        if (provider_.clearDirtyFlag(client_)) texts_.clear();
      });
  }

  void show(HVDoc document, const HVFindHit& hit) {
    // `type_` is filled in here and has to be kept, because `destroySelObj` wants it back together
    // with the selection.
    shielded([&] { selection_ = provider_.createSelObj(client_, &hit, 1, &type_); });
    if (const HVSelectionObjectKind* kind = selection_ ? kindOf(selection_) : nullptr)
      shielded([&] { kind->show(selection_, document); });
  }
  // When the document is null, the selection is only forgotten.
  void hide(HVDoc document) {
    // The field is emptied before the provider is called, so a selection is given back once, even
    // if `hide` is called again.
    HVSelectionObject selection = std::exchange(selection_, nullptr);
    if (!selection) return;
    if (const HVSelectionObjectKind* kind = document ? kindOf(selection) : nullptr)
      shielded([&] { kind->hide(selection, document); });
    shielded([&] { provider_.destroySelObj(client_, selection, type_); });
  }

 private:
  std::vector<std::u32string> read(int32_t page) {
    std::vector<std::u32string> texts(size_t(std::max(0, provider_.getNumObjects(client_, page))));
    for (size_t i = 0; i < texts.size(); ++i) {
      const char16_t* text = nullptr;
      HVFindWordInfo words;
      const int32_t bytes = provider_.getStr(client_, 0, page, int32_t(i), &text, &words);
      // The provider answers a length in bytes: 10 bytes are 5 UTF-16 units. An object without
      // text keeps an empty string, so that positions in the list remain the provider's object
      // numbers.
      if (text) texts[i] = charactersOf(toUTF8({text, size_t(bytes) / sizeof *text}));
    }
    return texts;
  }

  const HVFindProvider& provider_;
  void* client_ = nullptr;
  std::map<int32_t, std::vector<std::u32string>> texts_;
  HVSelectionObject selection_ = nullptr;
  HSAtom type_ = kNoAtom;
};

// Places are searched page by page: first the text, then what stands whole only in its other order, then the objects of
// each provider.
constexpr int32_t kText = 0, kOtherOrder = 1, kFirstProvider = 2;
// The order of the fields is the order of the search, as the defaulted comparison goes through
// them from top to bottom. For objects `end` stays 0.
struct Place {
  int32_t page = 0;
  int32_t source = kText;
  int32_t index = 0;  // a position, or an object
  int32_t end = 0;    // of a text
  friend auto operator<=>(const Place&, const Place&) = default;
};

class Find {
 public:
  explicit Find(HVDoc document)
      : document_(document), model_(shownOf(document).document()), pages_(documentOf(model_)) {
    // The position of a client in this list gives the `source` of its places, less
    // `kFirstProvider`. A provider registered later is not asked by a `Find` that already exists.
    for (const HVFindProvider* provider : providers())
      clients_.push_back(std::make_unique<FindClient>(*provider, model_));
  }

  // `isStopped` may be null, and is set only when the person stops the work, so the caller has to
  // begin with false.
  bool next(const std::u16string& text, FindDirection direction, FindIn where, bool* isStopped) {
    where_ = where;
    const PhraseSearch wanted(charactersOf(toUTF8(text)), {});
    if (wanted.isEmpty()) return false;
    for (auto& client : clients_) client->forgetChanged();

    const int32_t count = PDModel::countPages(model_);
    if (!isWhereWeLeftIt()) last_.reset();
    // Example: "cat" was found at 40 to 43 and now "ca" is wanted, at 40 to 42. That sorts before
    // the last place and would be skipped going forwards; with the index lowered to 39 it comes
    // after it. An index of -1 does no harm, since it is merely compared.
    if (last_ && text != lastWanted_) --last_->index;  // the new word may stand at the same place
    lastWanted_ = text;
    // Pages may have been removed since the last hit, hence the limit. Without a last place the
    // search begins at the page in view.
    int32_t page = last_ ? std::min(last_->page, count - 1) : shownOf(document_).view().currentPage();
    // Going backwards adds `count - 1` instead of subtracting 1, which keeps the remainder from
    // becoming negative: of 10 pages, page 0 leads to (0 + 9) % 10 = 9.
    const int32_t step = direction == FindDirection::kForwards ? 1 : count - 1;
    HavrViewUserInterface::LongWork work(document_, "Searching");
    // The first page comes again in the end, for what lies on the other side of the last place.
    for (int32_t i = 0; i <= count && count > 0; ++i) {
      if (!work.goesOn(i, count)) {
        if (isStopped) *isStopped = true;
        return false;
      }
      // The last place counts on the first round alone. When the first page returns at `i ==
      // count` it is searched whole, so a sole hit is found again by going round.
      if (const auto place = findOn(page, wanted, direction, i == 0 ? last_ : std::nullopt)) {
        show(*place);
        return true;
      }
      page = (page + step) % count;
    }
    return false;
  }

 private:
  // False when the person has gone somewhere else since.
  bool isWhereWeLeftIt() const {
    const PageView& view = shownOf(document_).view();
    return view.scrollX() == lastX_ && view.scrollY() == lastY_;
  }

  std::optional<Place> findOn(int32_t page, const PhraseSearch& wanted, FindDirection direction,
                              const std::optional<Place>& last) {
    // Both binary searches below need these places in ascending order. With hits at 5, 20 and 40
    // and the last one at 20, forwards gives 40 and backwards 5; the last place itself is passed
    // over.
    const std::vector<Place> places = placesOn(page, wanted);
    if (direction == FindDirection::kForwards) {
      const auto found = last ? std::ranges::upper_bound(places, *last) : places.begin();
      return found != places.end() ? std::optional(*found) : std::nullopt;
    }
    const auto end = last ? std::ranges::lower_bound(places, *last) : places.end();
    return end != places.begin() ? std::optional(*std::prev(end)) : std::nullopt;
  }

  std::vector<Place> placesOn(int32_t page, const PhraseSearch& wanted) {
    std::vector<Place> places;
    if (where_ == FindIn::kEverything) findInText(page, wanted, places);
    // The clients are asked in the order of their `source` values, which keeps the list sorted. An
    // object gives one place, however often the phrase occurs in it.
    for (size_t i = 0; i < clients_.size(); ++i) {
      const std::vector<std::u32string>& objects = clients_[i]->texts(page);
      for (size_t object = 0; object < objects.size(); ++object)
        if (!wanted.hitsIn(objects[object]).empty())
          places.push_back({page, int32_t(i) + kFirstProvider, int32_t(object)});
    }
    return places;
  }

  void findInText(int32_t page, const PhraseSearch& wanted, std::vector<Place>& places) {
    const PageTexts& texts = pages_.of(page);
    const auto search = [&](const std::u32string& text, int32_t source) {
      for (const auto& [begin, end] : wanted.hitsIn(text)) places.push_back({page, source, begin, end});
    };
    search(texts.usual, kText);
    const size_t count = places.size();
    search(texts.inOtherOrder, kOtherOrder);
    // Past this line there was a hit in the other order, so `other` below is not null.
    if (places.size() == count) return;
    const std::shared_ptr<const PageText> text = PageText::of(documentOf(model_), page);
    const std::shared_ptr<const PageText>& other = text->inOtherOrder();
    // Two hits are the same when their first and last characters stand at the same spots on the
    // page. `end` lies one past the last character, hence the `- 1`. The hits compared against are
    // the first `count`, which the removal leaves untouched.
    const auto isKnown = [&](const Place& place) {
      return std::any_of(places.begin(), places.begin() + ptrdiff_t(count), [&](const Place& known) {
        return text->quad(known.index) == other->quad(place.index) &&
               text->quad(known.end - 1) == other->quad(place.end - 1);
      });
    };
    places.erase(std::remove_if(places.begin() + ptrdiff_t(count), places.end(), isKnown), places.end());
  }

  void show(const Place& place) {
    // Any of the clients may hold the previous hit, so each lets go before the new one is shown.
    for (auto& client : clients_) client->hide(document_);
    clearSelection(document_);
    if (place.source >= kFirstProvider) {
      clients_[size_t(place.source - kFirstProvider)]->show(document_, {place.page, place.index});
    } else {
      const std::shared_ptr<const PageText> text = PageText::of(documentOf(model_), place.page);
      showFoundText(document_, place.page, place.source == kText ? text : text->inOtherOrder(), place.index, place.end);
    }
    // Recorded after the hit is shown, because showing it may scroll the view; an earlier reading
    // would look as if the person had moved.
    last_ = place;
    const PageView& view = shownOf(document_).view();
    lastX_ = view.scrollX();
    lastY_ = view.scrollY();
  }

  HVDoc document_;
  PDDoc model_;
  SearchedPages pages_;
  FindIn where_ = FindIn::kEverything;
  std::vector<std::unique_ptr<FindClient>> clients_;
  std::optional<Place> last_;
  std::u16string lastWanted_;
  int lastX_ = 0, lastY_ = 0;  // how far the view was scrolled for it
};

std::map<HVDoc, std::unique_ptr<Find>>& finds() {
  static auto& all = *new std::map<HVDoc, std::unique_ptr<Find>>;
  return all;
}

// Answers where the found characters stand in the usual order of the text: they may be apart there.
std::vector<PDTextSelectRange> rangesOf(const PageText& text, const PageText& found, int32_t begin, int32_t end) {
  // The same object means the same order, so the positions can be used as they are.
  if (&text == &found) return {text.rangeOf(begin, end)};
  std::vector<int32_t> places;
  // Each found character is looked up by its value and its spot on the page. Blanks are left out
  // here and bridged below.
  for (int32_t position = begin; position < end; ++position)
    for (int32_t place = 0; place < text.length(); ++place)
      if (!g_unichar_isspace(text.characterAt(place)) && text.characterAt(place) == found.characterAt(position) &&
          text.quad(place) == found.quad(position))
        places.push_back(place);
  std::ranges::sort(places);
  std::vector<PDTextSelectRange> ranges;
  // Neighbouring places are joined, also across a single blank: 10, 11 and 13 with a blank at 12
  // become one range from 10 up to 14, while a following 20 begins another. A place that occurs
  // twice has the distance 0 and joins too.
  for (auto first = places.begin(); first != places.end();) {
    auto last = first;
    while (std::next(last) != places.end() &&
           (last[1] - last[0] < 2 || (last[1] - last[0] == 2 && text.hasBlankAt(last[0] + 1))))
      ++last;
    ranges.push_back(text.rangeOf(*first, *last + 1));
    first = std::next(last);
  }
  return ranges;
}

}  // namespace

// `begin` and `end` count in `text`, which may be in either order, while the selection is always
// expressed in the usual one.
void showFoundText(HVDoc shown, int32_t page, const std::shared_ptr<const PageText>& text, int32_t begin, int32_t end) {
  Document& document = documentOf(shownOf(shown).document());
  const auto usual = PageText::of(document, page);
  auto selection = std::make_unique<PDTextSelectRec>();
  selection->parts.push_back({page, usual, rangesOf(*usual, *text, begin, end)});
  // The record is let go only if `setSelection` answers true; otherwise it is freed here.
  if (setSelection(shown, atom("Text"), selection.get())) selection.release();
  const HSFixedQuad quad = text->quadAround(begin, end);
  // The corners of turned text can lie in any order, so the rectangle is taken from the smallest
  // and largest of all four.
  const auto [left, right] = std::minmax({quad.topLeft.h, quad.topRight.h, quad.bottomLeft.h, quad.bottomRight.h});
  const auto [bottom, top] = std::minmax({quad.topLeft.v, quad.topRight.v, quad.bottomLeft.v, quad.bottomRight.v});
  const HSFixedRect rect{left, top, right, bottom};
  HavrView::scrollToRect(shownOf(shown).view().handle(), PageReference(document, page), &rect);
}

bool findNext(HVDoc document, const std::u16string& text, FindDirection direction, FindIn where, bool* isStopped) {
  std::unique_ptr<Find>& find = finds()[document];
  if (!find) find = std::make_unique<Find>(document);
  return find->next(text, direction, where, isStopped);
}

// This also ends the observing of the pages and gives the providers' clients back, so it must
// happen while the document still exists.
void forgetFinds(HVDoc document) { finds().erase(document); }

void provideFind() {
  // The pointer is stored, not the table behind it, and the clients refer to the same table, so it
  // must outlive them.
  gHavrViewUserInterfaceHFT->provide<HavrViewUserInterface::registerFindProvider,
                                     [](const HVFindProvider* provider) { providers().push_back(provider); }>();
  Notifications::documentWillClose.listen(
      nullptr, [](HVDoc document, void*) { forgetFinds(document); }, nullptr);
  Notifications::extensionsWillEnd.listen(
      nullptr, [](void*) { providers().clear(); }, nullptr, std::numeric_limits<int32_t>::max());
}

}  // namespace viewer
