#include "host/spelling/SpellRun.h"

#include "host/api/HavrView.h"
#include "host/api/PDModel.h"
#include "host/core/Encodings.h"
#include "host/core/Errors.h"
#include "host/core/Texts.h"

namespace viewer {
namespace {

bool ask(SpellCheckParam& client, SpellCheckParam::Procedure* procedure) {
  bool answer = false;
  if (procedure) shielded([&] { answer = procedure(&client); });
  return answer;
}

}  // namespace

bool canCheck(SpellCheckParam& client, HVDoc document) {
  client.document = document;
  return HavrView::documentIsLive(document) && ask(client, client.start);
}

SpellRun::SpellRun(SpellCheckParam& client, HVDoc document, const std::string& language)
    : client_(client), document_(document), dictionary_(std::make_unique<Dictionary>(language)) {
  begin();
}

void SpellRun::begin() {
  client_.page = 0;
  client_.requestState = 0;
  client_.flags |= kSpellStartOver;
  if (canCheck(client_, document_)) findDoubt();
}

// --- The walk --------------------------------------------------------------------------------------

void SpellRun::findDoubt() {
  while (!words_.empty() || nextText()) {
    if (words_.empty()) continue;
    const std::string present = word();
    if (const auto replacement = replacements_.find(present); replacement != replacements_.end()) {
      if (!replace(replacement->second)) return;
    } else if (ignored_.contains(present) || dictionary_->knows(present)) {
      words_.pop_front();
    } else {
      return;
    }
  }
}

bool SpellRun::nextText() {
  endText();
  while (HavrView::documentIsLive(document_) &&
         client_.page < PDModel::countPages(HavrView::modelDocumentOf(document_))) {
    if (ask(client_, client_.nextText)) {
      client_.requestState = 1;
      text_ = unitsOf(client_.text);
      readWords(0);
      return true;
    }
    if (!(client_.flags & kSpellsAllPages)) break;
    ++client_.page;
  }
  return false;
}

void SpellRun::endText() {
  if (std::exchange(text_, std::nullopt)) ask(client_, client_.textDone);
}

void SpellRun::readWords(int32_t from) {
  words_.clear();
  for (const WordPlace& place : wordsToCheck(*text_, dictionary_->language()))
    if (place.start >= from) words_.push_back(place);
}

// The words that a person has put there are not doubted again.
bool SpellRun::replace(const std::string& replacement) {
  const WordPlace place = words_.front();
  const OwnedText wrong(newText(word())), right(newText(replacement));
  client_.word = wrong.get();
  client_.replacement = right.get();
  client_.wordStart = place.start;
  client_.wordEnd = place.end;
  const bool isChanged = ask(client_, client_.change);
  client_.word = client_.replacement = nullptr;
  if (!isChanged) return false;
  ++changes_;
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
  if (always) ignored_.insert(word());
  if (always) replacements_.erase(word());
  words_.pop_front();
  findDoubt();
}

void SpellRun::change(const std::string& replacement, bool always) {
  const std::string wrong = word();
  if (!replace(replacement)) raise(kErrorGeneric, "The text is gone or locked, or has been changed meanwhile.");
  if (always) replacements_[wrong] = replacement;
  findDoubt();
}

void SpellRun::add() {
  dictionary_->add(word());
  ignore(true);
}

void SpellRun::setLanguage(const std::string& language) {
  dictionary_ = std::make_unique<Dictionary>(language);
  if (words_.empty()) return begin();
  readWords(words_.front().start);
  findDoubt();
}

}  // namespace viewer
