// Lists of the comments of one document, filtered and sorted, in growing numbers: the time for each must not grow.
#include <array>
#include <deque>
#include <memory>
#include <string>
#include <utility>

#include "bench/Bench.h"
#include "bench/StartPlugin.h"
#include "host/core/Files.h"
#include "host/view/ShownDocuments.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CPDAnnotFilter.h"
#include "plugin/model/CPDAnnotLess.h"
#include "tests/fixtures/PdfText.h"

namespace {

// Twenty people wrote them, every third answers another.
std::string fileWithComments(int count) {
  constexpr int kFirst = 4;
  constexpr std::array kTypes{"Text", "Square", "Highlight", "Ink"};
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  text.add("<< /Type /Pages /MediaBox [0 0 612 792] /Count 1 /Kids [3 0 R] >>");
  std::string list;
  for (int i = 0; i < count; i++) list += std::to_string(kFirst + i) + " 0 R ";
  text.add("<< /Type /Page /Parent 2 0 R /Annots [" + list + "] >>");
  for (int i = 0; i < count; i++) {
    const std::string left = std::to_string(i * 7 % 600), bottom = std::to_string(i * 13 % 780);
    text.add("<< /Type /Annot /F 4 /Subtype /" + std::string(kTypes[size_t(i) % kTypes.size()]) + " /NM (name-" +
             std::to_string(i * 31 % count) + ") /T (Reviewer " + std::to_string(i * 11 % 20) + ") /Rect [" + left +
             " " + bottom + " " + left + ".5 " + bottom + ".5] /M (D:202601" + std::to_string(10 + i * 17 % 20) +
             "120000Z)" + (i % 3 == 2 ? " /IRT " + std::to_string(kFirst + i - 1) + " 0 R" : "") + " >>");
  }
  return text.file(1);
}

class Comments {
 public:
  explicit Comments(int count) {
    bench::startPlugin();
    const std::string path = viewer::temporaryPlatformPath("pdf");
    viewer::writeWholeFile(path, fileWithComments(count));
    shown_ = viewer::openShown(path);
    document_ = HavrView::modelDocumentOf(shown_);
    PDModel::setDocumentFlags(document_, kDocTemporary);
    gCPDAnnotFactory->internPDDoc(document_);
  }
  ~Comments() { HavrView::closeDocument(shown_, true); }
  Comments(const Comments&) = delete;
  Comments& operator=(const Comments&) = delete;

  operator PDDoc() const { return document_; }

 private:
  HVDoc shown_;
  PDDoc document_;
};

template <CPDSortBy Key>
void sort(const Comments& comments) {
  bench::keep(gCPDAnnotFactory->getAnnotVector(comments, Key, false, CPDFilterCategory::kFilterAll));
}

void filter(const Comments& comments) {
  bench::keep(
      gCPDAnnotFactory->getAnnotVector(comments, CPDSortBy::kSortByInternal, false, CPDFilterCategory::kFilterList));
}

void choose(const Comments& comments) {
  CAgg::Map authors;
  for (int i = 0; i < 20; i++) authors["Reviewer " + std::to_string(i)] = i % 2 == 0;
  gCPDAnnotFilter->getSettings(comments)[Filter_K] =
      CAgg::HSAtomMap{{Author_K, authors}, {Class_K, CAgg::HSAtomMap{{Draw_K, true}, {Comment_K, true}}}};
  gCPDAnnotFilter->setSimpleFilter(comments);
}

struct Measured {
  const char* name;
  void (*work)(const Comments&);
  void (*prepare)(const Comments&) = nullptr;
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

const std::deque<bench::Measurement> all = [] {
  static std::deque<std::string> names;
  std::deque<bench::Measurement> measurements;
  for (const Measured& one : kMeasured) {
    for (const auto& [count, text] : {std::pair{1'000, " 1,000"}, {10'000, "10,000"}, {50'000, "50,000"}}) {
      names.push_back(std::string("Comments: ") + one.name + ", " + text);
      measurements.emplace_back(names.back().c_str(), [one, count = count]() -> bench::Measurement::Work {
        const auto comments = std::make_shared<Comments>(count);
        if (one.prepare) one.prepare(*comments);
        return [one, comments] { one.work(*comments); };
      });
    }
  }
  return measurements;
}();

}  // namespace
