// Comments of all kinds, spread over the 720 pages of a document, made with their appearance and saved; and the same
// work by mutool run, in lines of its own.
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <string>

#include "bench/Bench.h"
#include "bench/ShownDocument.h"
#include "bench/StartPlugin.h"
#include "host/core/files/Files.h"
#include "plugin/appearance/layout/CLayout.h"
#include "plugin/appearance/objects/CachedAP.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/core/values/HFPDColorValue.h"
#include "plugin/model/CPDAnnotFactory.h"

namespace {

constexpr int kPages = 720;
constexpr const char* kSeal = "Seal";

// --- Marqel --------------------------------------------------------------------------------------------

HSFixedPoint at(double x, double y) { return CFPPoint{x, y}.toFixedPoint(); }

// In the same order as `kinds` in kScript, so that comment n is of the same kind on both sides.
// Change both together.
const CLazyAtom* const kKinds[] = {
    &Text_K,   &Highlight_K, &Underline_K, &StrikeOut_K, &Squiggly_K, &Caret_K,   &FileAttachment_K, &Stamp_K,
    &Redact_K, &Square_K,    &Circle_K,    &Line_K,      &Ink_K,      &Polygon_K, &PolyLine_K,       &FreeText_K};

// Everything follows from the number, so each run makes the same comments. Number 10, for example,
// is kind 10, a Circle, at x = 40 + 70 = 110 and y = 40 + 130 = 170. x stays within 40 to 439 and
// y within 40 to 639. The script repeats these formulas.
CAgg comment(int number, int page) {
  const HSAtom kind = *kKinds[size_t(number) % std::size(kKinds)];
  const double x = 40 + number * 7 % 400, y = 40 + number * 13 % 600;
  CAgg params = CAgg::HSAtomMap{{type_K, kind}, {page_K, page}, {contents_K, "Comment " + std::to_string(number)}};
  if (kind == Highlight_K || kind == Underline_K || kind == StrikeOut_K || kind == Squiggly_K || kind == Redact_K) {
    // CFPRect takes one y, then both x, then the other y.
    params[quads_K] = CAgg::Vector{CFPRect{y, x, x + 120, y + 12}.toFixedQuad()};
  } else if (kind == Ink_K) {
    params[gestures_K] =
        CAgg::Vector{CAgg::Vector{at(x, y), at(x + 20, y + 30), at(x + 60, y + 10), at(x + 90, y + 40)}};
  } else if (kind == Polygon_K || kind == PolyLine_K) {
    params[vertices_K] = CAgg::Vector{at(x, y), at(x + 80, y + 10), at(x + 40, y + 60)};
  } else if (kind == Line_K) {
    params[points_K] = CAgg::Vector{at(x, y), at(x + 100, y + 40)};
  } else {
    params[rect_K] = CFPRect{y, x, x + 100, y + 60};
  }
  // Only the name is given here; addSeal() must have put the picture into the document before.
  if (kind == Stamp_K) params[AP_K] = kSeal;
  return params;
}

// A stamp that the document knows: a framed red bar.
void addSeal(PDDoc document) {
  CLayout seal;
  seal.setStrokeColor(HFPDColorValueFromRGB(200, 0, 0));
  seal.setFillColor(HFPDColorValueFromRGB(200, 0, 0));
  seal.rect(2.0, 2.0, 96.0, 36.0);
  seal.stroke();
  // The bar is centred in the frame: 12 + 76 / 2 and 2 + 96 / 2 are both 50, 16 + 8 / 2 and 2 + 36
  // / 2 both 20.
  seal.rect(12.0, 16.0, 76.0, 8.0);
  seal.fill();
  putCachedAP(document, kSeal, seal.createStream(PDModel::objectStore(document)));
}

void makeComments(const std::string& file, int count) {
  CPDDoc document;
  document.open(CHSPathName::fromPlatformPath(file), false);
  addSeal(document);
  // Spreads the comments evenly and in rising order of pages. Of 1,000, number 500 goes to page
  // index 500 * 720 / 1000 = 360 and the last, 999, to 719. The product is taken in 64 bits, so a
  // larger count cannot overflow it.
  for (int i = 0; i < count; i++)
    gCPDAnnotFactory->newAnnot(document, comment(i, int(int64_t{i} * kPages / count)), kStampModDate);
  document.save(0);
  document.close();
}

// --- mutool ----------------------------------------------------------------------------------------------

// It draws each comment when it is made, as Marqel does, or in the end all of a page together.
enum class Drawing { eachComment, eachPage };

// Takes the file, the count and "page" or "comment" as arguments. Its loop puts each comment on
// the same page as makeComments() does: of 1,000, page 0 takes those below 1000 / 720 = 1.39,
// which are 0 and 1. The 720 repeats kPages and must change with it.
constexpr const char* kScript = R"(
var pages = 720, count = parseInt(scriptArgs[1]), drawsPages = scriptArgs[2] == "page", made = 0;
var kinds = ["Text", "Highlight", "Underline", "StrikeOut", "Squiggly", "Caret", "FileAttachment", "Stamp", "Redact",
             "Square", "Circle", "Line", "Ink", "Polygon", "PolyLine", "FreeText"];
var document = new PDFDocument(scriptArgs[0]);
for (var i = 0; i < pages; i++) {
  var page = document.loadPage(i);
  for (; made < (i + 1) * count / pages; made++) {
    var kind = kinds[made % kinds.length], x = 40 + made * 7 % 400, y = 40 + made * 13 % 600;
    var annot = page.createAnnotation(kind);
    annot.setContents("Comment " + made);
    if (/Highlight|Underline|StrikeOut|Squiggly|Redact/.test(kind))
      annot.setQuadPoints([[x, y, x + 120, y, x, y + 12, x + 120, y + 12]]);
    else if (kind == "Ink")
      annot.setInkList([[[x, y], [x + 20, y + 30], [x + 60, y + 10], [x + 90, y + 40]]]);
    else if (/Poly/.test(kind))
      annot.setVertices([[x, y], [x + 80, y + 10], [x + 40, y + 60]]);
    else if (kind == "Line")
      annot.setLine([x, y], [x + 100, y + 40]);
    else
      annot.setRect([x, y, x + 100, y + 60]);
    if (!/FileAttachment|Stamp|Redact|FreeText/.test(kind)) annot.setColor([1, 0, 0]);
    if (!drawsPages) annot.update();
  }
  if (drawsPages) page.update();
}
document.save(scriptArgs[0], "incremental");
)";

// isDone means that the command ended with exit status 0.
struct Run {
  bool isDone;
  long memory;  // the peak, in kilobytes
};

Run runShell(const std::string& command) {
  const pid_t child = fork();
  if (child == 0) {
    execl("/bin/sh", "sh", "-c", command.c_str(), nullptr);
    // Reached only when the shell could not be started. _exit leaves out the exit handlers and the
    // output buffers that the child has copied from its parent; they are the parent's to run and
    // to flush.
    _exit(127);
  }
  // Stays -1 when the wait fails, so that this counts as not done.
  int status = -1;
  rusage usage{};
  // The usage takes in the descendants that the shell has waited for, so the peak is that of the
  // largest process, not of the shell alone.
  wait4(child, &status, 0, &usage);
  return {status == 0, usage.ru_maxrss};
}

// The best of three, but for what takes long.
void printTimeOfMutool(const std::string& original, int count, Drawing drawing) {
  constexpr double kLong = 20;
  const std::string script = viewer::temporaryPlatformPath("js"), file = viewer::temporaryPlatformPath("pdf");
  viewer::writeWholeFile(script, kScript);
  // After 300 seconds `timeout` ends mutool and answers a status other than 0, so the run counts
  // as not done.
  const std::string command = "timeout 300 mutool run " + script + " " + file + " " + std::to_string(count) +
                              (drawing == Drawing::eachPage ? " page" : " comment") + " 2>&1";
  double best = 0;
  // Starts as done so that the loop is entered. The loop ends after three runs, after a failed
  // one, or once the best time has reached kLong.
  Run last{true, 0};
  for (int run = 0; run < 3 && last.isDone && best < kLong; run++) {
    // The script saves into the file itself, so each run needs a fresh copy, written before the
    // clock starts.
    viewer::writeWholeFile(file, original, false);
    const auto start = std::chrono::steady_clock::now();
    last = runShell(command);
    const double seconds = std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
    // The first time replaces the 0 that `best` starts with; a minimum with it would stay 0.
    best = run == 0 ? seconds : std::min(best, seconds);
  }
  const char* const name = drawing == Drawing::eachPage ? "  the next by mutool, drawn page by page"
                                                        : "  the next by mutool, each drawn when it is made";
  // The time is the best one, but memory and success are those of the last run.
  std::printf("%-66s %8.1f s  %6ld MB%s\n", name, best, last.memory / 1024, last.isDone ? "" : ", and was not ready");
}

template <int Count>
bench::Measurement::Work create() {
  // mutool is timed during preparation, so its two lines are printed above the line of this
  // measurement; hence "the next" in their names. Its memory does not count in that line, which
  // shows the peak of the measuring process alone.
  bench::startPlugin();
  const std::string original = bench::fileWithPages(kPages);
  for (Drawing drawing : {Drawing::eachComment, Drawing::eachPage}) printTimeOfMutool(original, Count, drawing);
  return [original, file = viewer::temporaryPlatformPath("pdf")] {
    // Each run starts again from pages without comments. Unlike for mutool, this copying is part
    // of the time.
    viewer::writeWholeFile(file, original, false);
    makeComments(file, Count);
  };
}

const bench::Measurement all[] = {
    {"Comments of all kinds: create and save,  1,000", &create<1'000>},
    {"Comments of all kinds: create and save, 10,000", &create<10'000>},
    {"Comments of all kinds: create and save, 50,000", &create<50'000>},
};

}  // namespace
