#include "plugin/collab/shared/Deletions.h"

#include <ctime>
#include <sstream>

#include "plugin/collab/stores/Merge.h"
#include "plugin/core/miTime.h"
#include "plugin/script/HexText.h"

std::string TextOfDeletions(const Deletions& deletions) {
  std::string text;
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
  if (SecondsOfDate(now) > SecondsOfDate(date)) return now;
  std::tm fields{};
  fields.tm_year = date.year - 1900, fields.tm_mon = date.month - 1, fields.tm_mday = date.date;
  fields.tm_hour = date.hour, fields.tm_min = date.minute, fields.tm_sec = date.second + 1;
  timegm(&fields);  // carries
  HSTimeRec next = date;
  next.year = int16_t(fields.tm_year + 1900), next.month = int16_t(fields.tm_mon + 1);
  next.date = int16_t(fields.tm_mday), next.hour = int16_t(fields.tm_hour);
  next.minute = int16_t(fields.tm_min), next.second = int16_t(fields.tm_sec);
  return next;
}
