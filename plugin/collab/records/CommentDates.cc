/*
 * Turns maps of comments into text and back, so that dates and former words can outlast a run of
 * the program. Writing and reading go through one pair of templates, which take care of page and
 * name, while the callers say what becomes of the value. Names travel as the hexadecimal digits of
 * their UTF-8 bytes, pages as decimal numbers; a comment without a name is left out.
 */
#include "plugin/collab/records/CommentDates.h"

#include <charconv>
#include <functional>

#include "plugin/core/miTime.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/script/HexText.h"
#include "synchronizer/shared/ReviewFeedFormat.h"

namespace {

// Comments from other programs may have no date, or one that nobody can read: then they are older than all others.
std::string textOfDate(const HSTimeRec& date) {
  HSTimeRec readBack{};
  const std::string text = miTimeRecToString(date, HSTimeForm::pdfDateWithZone);
  return miTimeStringToTimeRec(text, readBack) ? text : "D:00000101000000Z";
}

template <class Comments, class TextOf>
std::string textOfAll(const Comments& comments, TextOf textOf) {
  std::vector<ListedComment> list;
  for (const auto& [reference, value] : comments)
    if (!reference.name.isEmpty())
      list.push_back({std::to_string(reference.page), textOf(value), toHex(reference.name.utf8())});
  return textOfList(list);
}

template <class Take>
void takeAll(const CEStr& text, Take take) {
  for (const auto& [page, value, name] : listOfText(text.utf8())) {
    CAnnotRef reference{fromHex(CEStr(name).utf16())};
    // An entry whose page is no number, or one out of range, is dropped, and the rest are still
    // read.
    if (std::from_chars(page.data(), page.data() + page.size(), reference.page).ec == std::errc())
      take(reference, value);
  }
}

}  // namespace

void CommonComments::note(const CAnnotRef& comment, const CommentVersion& version) {
  dates[comment] = miTimeGetTime(version.modified);
  marks[comment] = version.history;
}

// at() throws for a comment without a date, whereas one without marks gets an empty history.
CommentVersion CommonComments::deletionOf(const CAnnotRef& comment) const {
  const auto found = marks.find(comment);
  return {found == marks.end() ? History() : found->second, miTimeSeconds(dates.at(comment)), true};
}

std::string TextOfDates(const CommentDates& dates) { return textOfAll(dates, textOfDate); }

CommentDates DatesOfText(const CEStr& text) {
  CommentDates dates;
  takeAll(text, [&](const CAnnotRef& reference, const std::string& date) {
    if (HSTimeRec time{}; miTimeStringToTimeRec(date, time)) dates[reference] = time;
  });
  return dates;
}

std::string TextOfMarks(const CommentMarks& marks) { return textOfAll(marks, std::mem_fn(&History::list)); }

CommentMarks MarksOfText(const CEStr& text) {
  CommentMarks marks;
  // Of two entries for one comment the first stays, while in DatesOfText the last one wins.
  takeAll(text, [&](const CAnnotRef& reference, const std::string& list) { marks.emplace(reference, History(list)); });
  return marks;
}

int64_t SecondsOfDate(const CAgg& date) { return miTimeSeconds(date.toHSTimeRec()); }

// With a date of 1000 seconds and a clock at 990 or 1000 the answer is 1001; with a clock at 1005
// it is 1005.
HSTimeRec DateAfter(const HSTimeRec& date) {
  const HSTimeRec now = miTimeGetTime();
  const int64_t seconds = miTimeSeconds(date);
  return miTimeSeconds(now) > seconds ? now : miTimeGetTime(seconds + 1);
}
