#include "plugin/collab/records/CommentDates.h"

#include <sstream>

#include "plugin/core/miTime.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/script/HexText.h"

std::string TextOfDates(const CommentDates& dates) {
  std::string text;
  for (const auto& [reference, date] : dates)
    text += (text.empty() ? "" : " ") + std::to_string(reference.page) + " " +
            miTimeRecToString(date, HSTimeForm::pdfDateWithZone) + " " + toHex(reference.name.utf8());
  return text;
}

CommentDates DatesOfText(const CEStr& text) {
  std::istringstream words(text.utf8());
  CommentDates dates;
  int32_t page = 0;
  for (std::string date, name; words >> page >> date >> name;) {
    HSTimeRec time{};
    if (!miTimeStringToTimeRec(date, time)) break;
    dates[{fromHex(CEStr(name).utf16()), page}] = time;
  }
  return dates;
}

CommentDates DatesOfComments(PDDoc document, const CEStr* author) {
  CommentDates dates;
  gCPDAnnotFactory->internPDDoc(document);
  for (const CPDAnnot* annot : gCPDAnnotFactory->getAnnotVector(document)) {
    const CAgg params = annot->getParams({page_K, name_K, author_K, modDate_K});
    const bool counts = !author || params[author_K].toEStr() == *author;
    if (const CAnnotRef reference = CAnnotRef::of(params);
        counts && !reference.name.isEmpty() && params[modDate_K].getType() != CAgg::kVoid)
      dates[reference] = params[modDate_K].toHSTimeRec();
  }
  return dates;
}

HSTimeRec DateAfter(const HSTimeRec& date) {
  const HSTimeRec now = miTimeGetTime();
  const int64_t seconds = miTimeSeconds(date);
  return miTimeSeconds(now) > seconds ? now : miTimeGetTime(seconds + 1);
}
