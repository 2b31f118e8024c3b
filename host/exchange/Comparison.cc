// Which word of one version of a document is which word of the next: each word is a line for libgit2's patience diff.
//
// Hyphens do not count. What the word finder takes for a word may be one part of a word that breaks over lines.
#include <git2.h>
#include <glib.h>

#include <algorithm>
#include <cstring>
#include <numeric>
#include <span>

#include "host/api/DigSigPrivHFT.h"
#include "host/api/viewer/LongWork.h"
#include "host/core/Effort.h"
#include "host/core/Encodings.h"
#include "host/core/Errors.h"
#include "host/core/Refusal.h"
#include "host/core/Texts.h"
#include "host/exchange/ExchangeStart.h"
#include "host/pdf/pages/PageText.h"

namespace viewer {
namespace {

constexpr int32_t kGone = -1;
using Words = std::vector<std::string>;
using Numbers = std::vector<int32_t>;  // through the whole document

// --- Lists of words ------------------------------------------------------------------------------

struct Run {
  int32_t oldStart, newStart, length;
};

std::string linesOf(const Words& words, const Numbers& chosen) {
  std::string lines;
  for (const int32_t number : chosen) (lines += words[size_t(number)]) += '\n';
  return lines;
}

// Answers the runs between the differences, by line.
std::vector<Run> commonRuns(const std::string& before, const std::string& after) {
  git_diff_options options;
  git_diff_options_init(&options, GIT_DIFF_OPTIONS_VERSION);
  options.flags = GIT_DIFF_PATIENCE | GIT_DIFF_FORCE_TEXT;
  options.context_lines = 0;
  std::vector<Run> runs{{0, 0, 0}};
  const auto addHunk = [](const git_diff_delta*, const git_diff_hunk* hunk, void* data) {
    // A side counts from 1; an empty one names the line before it.
    const int32_t oldStart = hunk->old_start - (hunk->old_lines > 0),
                  newStart = hunk->new_start - (hunk->new_lines > 0);
    auto& found = *static_cast<std::vector<Run>*>(data);
    found.back().length = oldStart - found.back().oldStart;
    found.push_back({oldStart + hunk->old_lines, newStart + hunk->new_lines, 0});
    return 0;
  };
  if (git_diff_buffers(before.data(), before.size(), nullptr, after.data(), after.size(), nullptr, &options, nullptr,
                       nullptr, addHunk, nullptr, &runs) != 0)
    raise(kErrorGeneric);
  runs.back().length = int32_t(std::ranges::count(before, '\n')) - runs.back().oldStart;
  return runs;
}

// Answers whether they can't have met by chance, as common words do. Letters that are compared by themselves, as in
// Chinese, count for less.
bool arePhrase(const Words& words, const Numbers& chosen, const Run& run) {
  constexpr ptrdiff_t kLettersOfWord = 4, kShortest = 5 * kLettersOfWord;
  const auto first = chosen.begin() + run.oldStart;
  const ptrdiff_t letters = std::count_if(
      first, first + run.length, [&](int32_t number) { return g_utf8_strlen(words[size_t(number)].c_str(), -1) == 1; });
  return letters + (run.length - letters) * kLettersOfWord >= kShortest;
}

// A diff takes a passage that has changed places for deleted here and inserted there. So what is left over is compared
// again; then only phrases count.
Numbers matchesOf(const Words& before, const Words& after) {
  constexpr int kRounds = 8;
  git_libgit2_init();
  Numbers matches(before.size(), kGone), oldRest(before.size()), newRest(after.size());
  std::iota(oldRest.begin(), oldRest.end(), 0);
  std::iota(newRest.begin(), newRest.end(), 0);
  for (int round = 0; round < kRounds; ++round) {
    for (const Run& run : commonRuns(linesOf(before, oldRest), linesOf(after, newRest))) {
      if (round > 0 && !arePhrase(before, oldRest, run)) continue;
      for (int32_t i = 0; i < run.length; ++i)
        matches[size_t(std::exchange(oldRest[size_t(run.oldStart + i)], kGone))] =
            std::exchange(newRest[size_t(run.newStart + i)], kGone);
    }
    std::erase(newRest, kGone);
    if (std::erase(oldRest, kGone) == 0) break;
  }
  return matches;
}

// --- Documents -----------------------------------------------------------------------------------

bool isHyphen(char32_t character) { return character == '-' || character == 0xAD || character == 0x2010; }

// Answers the places in the part of all characters but hyphens; in a part of nothing but hyphens, those of the hyphens.
Numbers lettersOf(const PDWordRec& part) {
  Numbers all(size_t(part.end - part.begin)), letters;
  std::iota(all.begin(), all.end(), 0);
  std::ranges::copy_if(all, std::back_inserter(letters),
                       [&](int32_t place) { return !isHyphen(part.text->characterAt(part.begin + place)); });
  return letters.empty() ? all : letters;
}

std::string textOf(const PDWordRec& part) {
  std::u16string letters;
  for (const int32_t place : lettersOf(part)) letters += part.text->text(part.begin + place, part.begin + place + 1);
  return toUTF8(letters);
}

bool goesOnInNextLine(const PDWordRec& part) {
  const PageText& text = *part.text;
  return part.end - part.begin > 1 && isHyphen(text.characterAt(part.end - 1)) && part.end < text.length() &&
         text.characterAt(part.end) == '\n';
}

// A place behind a letter of a word, or in front of it.
struct Place {
  int32_t word = kGone, letter = 0;
  bool isBehind = false;
};

class Version {
 public:
  explicit Version(PDDoc document) : document_(document) {}

  PDDoc document() const { return document_; }

  Words read(Effort& effort) {
    Words words;
    pageStarts_ = {0};
    wordOfPart_.clear();
    for (int32_t page = 0, count = PDModel::countPages(document_); page < count; ++page) {
      const std::shared_ptr<const PageText> text = PageText::of(documentOf(document_), page);
      bool isGoingOn = false;
      for (const PDWordRec& part : text->wordsToCompare()) {
        if (!std::exchange(isGoingOn, goesOnInNextLine(part))) words.emplace_back();
        words.back() += textOf(part);
        wordOfPart_.push_back(int32_t(words.size()) - 1);
      }
      pageStarts_.push_back(int32_t(wordOfPart_.size()));
      if (constexpr size_t kMostWordsKept = 400'000; words.size() < kMostWordsKept) texts_.push_back(text);
      effort.finishStage();
    }
    return words;
  }

  Place placeOf(const DSWordToken& token) const {
    const size_t page = size_t(token.page);
    const bool exists = token.document == document_ && token.page >= 0 && page + 1 < pageStarts_.size() &&
                        token.word >= 0 && token.word < pageStarts_[page + 1] - pageStarts_[page];
    if (!exists) return {};
    const int32_t part = pageStarts_[page] + token.word;
    const auto text = PageText::of(documentOf(document_), token.page);
    const std::vector<PDWordRec>& parts = text->wordsToCompare();
    const Numbers letters = lettersOf(parts.at(size_t(token.word)));
    const auto letter = std::ranges::lower_bound(letters, token.character);
    const bool isBehind = letter != letters.begin() && (letter == letters.end() || *letter != token.character);
    Place place{wordOfPart_[size_t(part)], int32_t(letter - letters.begin()) - isBehind, isBehind};
    for (int32_t before = firstPartOf(place.word); before < part; ++before)
      place.letter += int32_t(lettersOf(parts.at(size_t(before - pageStarts_[page]))).size());
    return place;
  }

  DSWordToken tokenOf(Place place) const {
    if (place.word == kGone) return {};
    const int32_t first = firstPartOf(place.word);
    const auto start = std::ranges::upper_bound(pageStarts_, first) - 1;
    DSWordToken token{document_, int32_t(start - pageStarts_.begin()), first - *start};
    const auto text = PageText::of(documentOf(document_), token.page);
    for (;; ++token.word) {
      const Numbers letters = lettersOf(text->wordsToCompare().at(size_t(token.word)));
      if (place.letter < int32_t(letters.size())) {
        token.character = letters[size_t(place.letter)] + place.isBehind;
        return token;
      }
      place.letter -= int32_t(letters.size());
    }
  }

 private:
  int32_t firstPartOf(int32_t word) const {
    return int32_t(std::ranges::lower_bound(wordOfPart_, word) - wordOfPart_.begin());
  }

  PDDoc document_;
  Numbers pageStarts_;  // in parts; one more than there are pages
  Numbers wordOfPart_;
  std::vector<std::shared_ptr<const PageText>> texts_;  // so that who goes on to use the words need not read again
};

}  // namespace
}  // namespace viewer

struct DSComparisonRec {
  viewer::Version before, after;
  viewer::OwnedText message;
  viewer::Numbers matches = {};  // for each old word
};

namespace viewer {
namespace {

Numbers compare(DSComparisonRec& comparison) {
  using HavrViewUserInterface::LongWork;
  const HVDoc shown = HavrView::documentShowing(comparison.after.document());
  LongWork work(shown, utf8Of(comparison.message.get()).c_str());
  work.hold(HavrView::documentShowing(comparison.before.document()));
  HSProgress progress{.cancel = &LongWork::isToStop};
  progress.monitor = HavrView::progressMonitor(shown, &progress.monitorData);
  Effort effort(&progress, nullptr,
                PDModel::countPages(comparison.before.document()) + PDModel::countPages(comparison.after.document()));
  const Words before = comparison.before.read(effort), after = comparison.after.read(effort);
  const std::optional<std::string> answer = effort.separately([&] {
    const Numbers matches = matchesOf(before, after);
    return std::string(reinterpret_cast<const char*>(matches.data()), std::span(matches).size_bytes());
  });
  Numbers matches(before.size());
  if (!answer || answer->size() != std::span(matches).size_bytes())
    raise(kErrorGeneric, "The two documents are too large or too different to be compared.");
  answer->copy(reinterpret_cast<char*>(matches.data()), answer->size());
  return matches;
}

bool runComparison(DSComparison comparison) {
  try {
    comparison->matches = compare(*comparison);
    return true;
  } catch (const Cancelled&) {
    return false;
  }
}

DSWordToken matchWord(DSComparison comparison, const DSWordToken* word) {
  Place place = comparison->before.placeOf(*word);
  if (place.word != kGone) place.word = comparison->matches.at(size_t(place.word));
  return comparison->after.tokenOf(place);
}

}  // namespace

void provideComparison() {
  HostTable& table = *gDigSigPrivHFT;
  table.provide<DigSigPrivHFT::newComparison, [](const DSComparisonParameters* parameters) {
    return new DSComparisonRec{Version(parameters->oldDocument), Version(parameters->newDocument),
                               OwnedText(newText(utf8Of(parameters->message)))};
  }>();
  table.provide<DigSigPrivHFT::runComparison, &runComparison>();
  table.provide<DigSigPrivHFT::matchWord, &matchWord>();
  table.provide<DigSigPrivHFT::destroyComparison, [](DSComparison comparison) { delete comparison; }>();
}

}  // namespace viewer
