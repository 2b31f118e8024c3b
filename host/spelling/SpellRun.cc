/*
 * Walks through the texts that a client hands out and stops at each word that is neither ignored
 * nor known to the dictionary. words_ holds the unchecked rest of the present text with the doubt
 * in front; when it runs empty, nextText fetches another text, and when there is none the check is
 * done. A decision acts on the front word and then lets findDoubt go on, so ignore, change and add
 * need a doubt to be present. The client's record carries the page, the request state and the word
 * to be replaced from call to call.
 */
#include "host/spelling/SpellRun.h"

#include "host/api/HavrView.h"
#include "host/api/PDModel.h"
#include "host/core/Encodings.h"
#include "host/core/Errors.h"
#include "host/core/Texts.h"

namespace viewer {
namespace {

// A missing procedure counts as a refusal, and so does one that does not return an answer.
bool ask(SpellCheckParam& client, SpellCheckParam::Procedure* procedure) {
  bool answer = false;
  if (procedure) shielded([&] { answer = procedure(&client); });
  return answer;
}

}  // namespace

// The document is entered before the client is asked, as the record is all that its procedure
// receives. Each call runs the client's start procedure again.
bool canCheck(SpellCheckParam& client, HVDoc document) {
  client.document = document;
  return HavrView::documentIsLive(document) && ask(client, client.start);
}

SpellRun::SpellRun(SpellCheckParam& client, HVDoc document, const std::string& language)
    : client_(client), document_(document), dictionary_(std::make_unique<Dictionary>(language)) {
  begin();
}

void SpellRun::begin() {
  // The page is set before canCheck, so that the client's start already sees page 0 and a fresh
  // request state.
  goToPage(0);
  if (canCheck(client_, document_)) findDoubt();
}

void SpellRun::goToPage(int32_t page) {
  client_.page = page;
  client_.requestState = 0;
  client_.flags |= kSpellStartOver;
  // Counts from the point where the client starts over; changeRest finds its way back by this
  // number.
  textsOfPage_ = 0;
}

// --- The walk --------------------------------------------------------------------------------------

void SpellRun::findDoubt() {
  while (!words_.empty() || nextText()) {
    // A text may have no word to check; the loop then asks for another.
    if (words_.empty()) continue;
    const std::string present = word();
    if (!ignored_.contains(present) && !dictionary_->knows(present)) return;
    words_.pop_front();
  }
}

bool SpellRun::nextText() {
  // The present text is closed before the client is asked for another.
  endText();
  while (HavrView::documentIsLive(document_) &&
         client_.page < PDModel::countPages(HavrView::modelDocumentOf(document_))) {
    if (ask(client_, client_.nextText)) {
      // It is 0 only until the first text after goToPage, and stays 1 when the page is turned.
      client_.requestState = 1;
      ++textsOfPage_;
      text_ = unitsOf(client_.text);
      readWords(0);
      return true;
    }
    // A client that does not cover all pages is finished at its first refusal; for others the next
    // page is tried.
    if (!(client_.flags & kSpellsAllPages)) break;
    ++client_.page;
    textsOfPage_ = 0;
  }
  return false;
}

void SpellRun::endText() {
  // text_ is emptied before the client is told, so a text is reported as done once, even if
  // endText is called again.
  if (std::exchange(text_, std::nullopt)) ask(client_, client_.textDone);
}

// The whole text is analysed and earlier words are dropped afterwards, so that the sentence places
// remain right.
void SpellRun::readWords(int32_t from) {
  words_.clear();
  for (const WordPlace& place : wordsToCheck(*text_, dictionary_->language()))
    if (place.start >= from) words_.push_back(place);
}

// The words that a person has put there are not doubted again.
bool SpellRun::replace(const std::string& replacement) {
  // A copy, because readWords below empties words_.
  const WordPlace place = words_.front();
  const OwnedText wrong(newText(word())), right(newText(replacement));
  client_.word = wrong.get();
  client_.replacement = right.get();
  client_.wordStart = place.start;
  client_.wordEnd = place.end;
  const bool isChanged = ask(client_, client_.change);
  // The record must not keep pointers to texts that are freed when this method returns.
  client_.word = client_.replacement = nullptr;
  if (!isChanged) return false;
  ++changes_;
  // The copy follows the client's text, so that later places fit. If "thier" at 10 to 15 becomes
  // "their own", reading goes on at 19.
  text_->replace(size_t(place.start), size_t(place.end - place.start), right->units());
  readWords(place.start + int32_t(right->units().size()));
  return true;
}

std::string SpellRun::word() const {
  const WordPlace& place = words_.front();
  return toUTF8(std::u16string_view(*text_).substr(size_t(place.start), size_t(place.end - place.start)));
}

std::optional<SpellRun::Doubt> SpellRun::doubt() const {
  if (words_.empty()) return std::nullopt;
  const auto part = [this](int32_t from, int32_t to) { return text_->substr(size_t(from), size_t(to - from)); };
  const WordPlace& place = words_.front();
  return Doubt{part(place.sentenceStart, place.start), part(place.start, place.end),
               part(place.end, place.sentenceEnd)};
}

// --- What a person decides -------------------------------------------------------------------------

void SpellRun::ignore(bool always) {
  // The word is read from the front of words_, so it has to be noted before the pop.
  if (always) ignored_.insert(word());
  words_.pop_front();
  findDoubt();
}

void SpellRun::change(const std::string& replacement, bool always) {
  // Both values are taken before replace, which reads words_ anew. With "recieve" at 5 and
  // "receive" put in, behind is 12.
  const std::string wrong = word();
  const std::u16string right = fromUTF8(replacement);
  const int32_t behind = words_.front().start + int32_t(right.size());
  // Nothing has moved yet when this raises, so the same doubt is still in front.
  if (!replace(replacement)) raise(kErrorGeneric, "The text is gone or locked, or has been changed meanwhile.");
  if (always) {
    // What is put there now is met again on the way, and not doubted either.
    for (const WordPlace& place : wordsToCheck(right, dictionary_->language()))
      ignored_.insert(toUTF8(right.substr(size_t(place.start), size_t(place.end - place.start))));
    changeRest(wrong, replacement);
    // changeRest returns to the beginning of the text; the words up to the replacement have had
    // their turn.
    if (text_) readWords(behind);
  }
  findDoubt();
}

// Does not wait for the walk to get there: the person may end it at the next doubt. Comes back to the present text.
void SpellRun::changeRest(const std::string& wrong, const std::string& replacement) {
  // The text is remembered by its number on the page, since the client can only be asked for one
  // text after another.
  const int32_t page = client_.page, text = textsOfPage_;
  do {
    // A successful replace moves words_ on itself. Otherwise the word is popped, also when the
    // client refuses, so the loop ends.
    while (!words_.empty())
      if (word() != wrong || !replace(replacement)) words_.pop_front();
  } while (nextText());
  // For the third text of a page, the client starts that page over and nextText runs three times.
  goToPage(page);
  while (nextText() && client_.page == page && textsOfPage_ < text) continue;
}

void SpellRun::add() {
  dictionary_->add(word());
  // The word also goes into ignored_, which is kept when the language changes.
  ignore(true);
}

void SpellRun::setLanguage(const std::string& language) {
  // The new dictionary is opened before the old one is let go; if that raises, the run keeps the
  // old one.
  dictionary_ = std::make_unique<Dictionary>(language);
  if (words_.empty()) return begin();
  // Read again from the present word, because word borders and the scripts allowed depend on the
  // language.
  readWords(words_.front().start);
  findDoubt();
}

}  // namespace viewer
