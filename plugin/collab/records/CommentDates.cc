#include "plugin/collab/records/CommentDates.h"

#include <sstream>

#include "plugin/core/miTime.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/script/HexText.h"

namespace {

// Comments from other programs may have no date, or one that nobody can read: then they are older than all others.
std::string textOfDate(const HSTimeRec& date) {
  HSTimeRec readBack{};
  const std::string text = miTimeRecToString(date, HSTimeForm::pdfDateWithZone);
  return miTimeStringToTimeRec(text, readBack) ? text : "D:00000101000000Z";
}

}  // namespace

std::string TextOfDates(const CommentDates& dates) {
  std::string text;
  for (const auto& [reference, date] : dates)
    if (!reference.name.isEmpty())
      text += (text.empty() ? "" : " ") + std::to_string(reference.page) + " " + textOfDate(date) + " " +
              toHex(reference.name.utf8());
  return text;
}

CommentDates DatesOfText(const CEStr& text) {
  std::istringstream words(text.utf8());
  CommentDates dates;
  int32_t page = 0;
  for (std::string date, name; words >> page >> date >> name;)
    if (HSTimeRec time{}; miTimeStringToTimeRec(date, time)) dates[{fromHex(CEStr(name).utf16()), page}] = time;
  return dates;
}

CommentDates DatesOfComments(PDDoc document, const CEStr* author) {
  CommentDates dates;
  gCPDAnnotFactory->internPDDoc(document);
  for (const CPDAnnot* annot : gCPDAnnotFactory->getAnnotVector(document)) {
    const CAgg params = annot->getParams({page_K, name_K, author_K, modDate_K});
    const bool counts = !author || params[author_K].toEStr() == *author;
    if (const CAnnotRef reference = CAnnotRef::of(params); counts && !reference.name.isEmpty())
      dates[reference] = params[modDate_K].toHSTimeRec();
  }
  return dates;
}

HSTimeRec DateAfter(const HSTimeRec& date) {
  const HSTimeRec now = miTimeGetTime();
  const int64_t seconds = miTimeSeconds(date);
  return miTimeSeconds(now) > seconds ? now : miTimeGetTime(seconds + 1);
}
