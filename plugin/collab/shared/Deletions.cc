/*
 * Turns dated deletions into one line of text and back, and finds a date for a new deletion that
 * is later than the version it deletes.
 */
#include "plugin/collab/shared/Deletions.h"

#include <sstream>

#include "plugin/core/miTime.h"
#include "plugin/script/HexText.h"

std::string TextOfDeletions(const Deletions& deletions) {
  std::string text;
  // As hex digits, a name with a blank in it still reads back as one word.
  for (const auto& [reference, date] : deletions)
    text += (text.empty() ? "" : " ") + std::to_string(reference.page) + " " +
            miTimeRecToString(date, HSTimeForm::pdfDateWithZone) + " " + toHex(reference.name.utf8());
  return text;
}

Deletions DeletionsOfText(const CEStr& text) {
  std::istringstream words(text.utf8());
  Deletions deletions;
  int32_t page = 0;
  for (std::string date, name; words >> page >> date >> name;) {
    HSTimeRec time{};
    if (!miTimeStringToTimeRec(date, time)) break;
    deletions[{fromHex(CEStr(name).utf16()), page}] = time;
  }
  return deletions;
}

HSTimeRec DateAfter(const HSTimeRec& date) {
  const HSTimeRec now = miTimeGetTime();
  const int64_t seconds = miTimeSeconds(date);
  // With the clock at 100, a date of 90 gives 100, a date of 100 gives 101, and 105 gives 106.
  return miTimeSeconds(now) > seconds ? now : miTimeGetTime(seconds + 1);
}
