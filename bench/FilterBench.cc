// Lists of the comments of one document, filtered and sorted, in growing numbers: the time for each must not grow.
#include <array>
#include <deque>
#include <memory>
#include <string>
#include <utility>

#include "bench/Bench.h"
#include "bench/ShownDocument.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CPDAnnotFilter.h"
#include "plugin/model/CPDAnnotLess.h"

namespace {

// Twenty people wrote them, every third answers another.
std::string fileOfReviewers(int count) {
  // Comment 2 of 1,000, for example, is a Highlight at [14 26 14.5 26.5], named name-62, by
  // Reviewer 2, of 24 January, and answers comment 1. Names do not repeat for the counts used
  // here, as 31 shares no factor with them. Days stay from 10 to 29.
  return bench::fileWithComments(count, [count](int i) {
    constexpr std::array kTypes{"Text", "Square", "Highlight", "Ink"};
    const std::string left = std::to_string(i * 7 % 600), bottom = std::to_string(i * 13 % 780);
    return "/F 4 /Subtype /" + std::string(kTypes[size_t(i) % kTypes.size()]) + " /NM (name-" +
           std::to_string(i * 31 % count) + ") /T (Reviewer " + std::to_string(i * 11 % 20) + ") /Rect [" + left + " " +
           bottom + " " + left + ".5 " + bottom + ".5] /M (D:202601" + std::to_string(10 + i * 17 % 20) + "120000Z)" +
           (i % 3 == 2 ? " /IRT " + bench::reference(i - 1) : "");
  });
}

// The key is a template argument so that each instance has the plain signature that Measured::work
// holds.
template <CPDSortBy Key>
void sort(PDDoc comments) {
  bench::keep(gCPDAnnotFactory->getAnnotVector(comments, Key, false, CPDFilterCategory::kFilterAll));
}

// Asks for the filtered list, so it depends on the settings that choose() has stored for the same
// document.
void filter(PDDoc comments) {
  bench::keep(
      gCPDAnnotFactory->getAnnotVector(comments, CPDSortBy::kSortByInternal, false, CPDFilterCategory::kFilterList));
}

// Lets the even-numbered reviewers through and not the odd ones. The keys must match the /T names
// that fileOfReviewers writes. The settings are filled in before setSimpleFilter is called.
void choose(PDDoc comments) {
  CAgg::Map authors;
  for (int i = 0; i < 20; i++) authors["Reviewer " + std::to_string(i)] = i % 2 == 0;
  gCPDAnnotFilter->getSettings(comments)[Filter_K] =
      CAgg::HSAtomMap{{Author_K, authors}, {Class_K, CAgg::HSAtomMap{{Draw_K, true}, {Comment_K, true}}}};
  gCPDAnnotFilter->setSimpleFilter(comments);
}

struct Measured {
  const char* name;
  void (*work)(PDDoc);
  // Stays null for the sorts, which need no settings; the caller tests it before the call.
  void (*prepare)(PDDoc) = nullptr;
};

constexpr Measured kMeasured[] = {
    {"filter by people and kinds", &filter, &choose},
    {"sort by author", &sort<CPDSortBy::kSortByAuthor>},
    {"sort by date", &sort<CPDSortBy::kSortByModDate>},
    {"sort by page", &sort<CPDSortBy::kSortByPage>},
    {"sort by page and name", &sort<CPDSortBy::kSortByPageAndName>},
    {"sort by place in the list", &sort<CPDSortBy::kSortBySeqNum>},
    {"sort by type", &sort<CPDSortBy::kSortByType>},
};

// Makes 21 measurements from seven kinds of work and three sizes. The names are static and in a
// deque because the measurements are given c_str(): growing a deque at its end does not move its
// strings, while a growing vector would move them and break pointers to short ones.
const std::deque<bench::Measurement> all = [] {
  static std::deque<std::string> names;
  std::deque<bench::Measurement> measurements;
  for (const Measured& one : kMeasured) {
    for (const auto& [count, text] : {std::pair{1'000, " 1,000"}, {10'000, "10,000"}, {50'000, "50,000"}}) {
      names.push_back(std::string("Comments: ") + one.name + ", " + text);
      // Runs only when this measurement is set up, so the files are not all built at start.
      // Opening, reading in and preparing happen here, and the returned work does nothing but the
      // list. It shares the document, which therefore stays open between runs.
      measurements.emplace_back(names.back().c_str(), [one, count = count]() -> bench::Measurement::Work {
        const auto comments = std::make_shared<bench::ShownDocument>(fileOfReviewers(count));
        gCPDAnnotFactory->internPDDoc(*comments);
        if (one.prepare) one.prepare(*comments);
        return [one, comments] { one.work(*comments); };
      });
    }
  }
  return measurements;
}();

}  // namespace
