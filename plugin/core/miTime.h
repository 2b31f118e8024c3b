// Dates of comments: the present time, which of two is the later one, PDF date strings both ways, and texts for a
// person.
//
// Zones are counted in half hours east of Greenwich (HSTimeRec::gmtOffset). A moment in one of the few zones in between
// is told on the clock of the half hour next to it. A date without a zone is local time. The day of week is 0 for
// Sunday in a time from the clock and 0 for Monday in a parsed one; both have their users.
#pragma once

#include <cstdint>
#include <ctime>
#include <string>
#include <string_view>

#include "host/api/HostTypes.h"
#include "plugin/core/text/CEStr.h"
#include "plugin/core/text/CHSText.h"

enum class HSTimeForm : int16_t {
  pdfDate = 0,          // "D:20240229153000", with a zone unless it is the local one
  plain = 1,            // "2024.02.29 15:30:00", with a zone unless it is the local one
  display = 2,          // as the user reads dates, a blank, and the zone unless it is the local one
  pdfDateWithZone = 3,  // "D:20240229153000+05'30'"
  localDisplay = 4,     // as the user reads dates, in local time
};

HSTimeRec miTimeGetTime(std::time_t seconds = 0);  // that moment in local time; 0 means now

// Seconds since 1970 began in Greenwich, by the date's own zone. Dates of comments and of versions are compared by
// nothing else: their fields have an order only within one zone, and not even there in the hour that autumn repeats. A
// record without a date comes before all that have one.
int64_t miTimeSeconds(const HSTimeRec& time);

HSTimeRec miTimeOnLocalClock(const HSTimeRec& time);  // what a clock here showed then: to be read by a person

// The format is made of runs of one letter; all else stands for itself, a letter behind a backslash too.
//   yy yyyy  m mm  d dd  H HH (24 hours)  h hh (12 hours)  M MM (minutes)  s ss  t tt (a, am)
//   ZZ zone as in PDF ("Z", "+05'30'")   Z the same, unless it is the local one   z "+0530"
std::string miTimePrintf(const HSTimeRec& time, std::string_view format);

std::string miTimeRecToString(const HSTimeRec& time, HSTimeForm form);
inline CHSText HSTextFromTimeRec(const HSTimeRec& time, HSTimeForm form) { return miTimeRecToString(time, form); }
inline CEStr EStrNewFromTimeRec(const HSTimeRec& time, HSTimeForm form) { return miTimeRecToString(time, form); }

// ISO 8601: "2006-11-06T08:49:37.250+01:00".
std::string getHTTPDateString(const HSTimeRec& time);

// Reads a PDF date; "D:" and everything behind the year may be missing. False when it is none: the record
// then holds what could be read.
bool miTimeStringToTimeRec(std::string_view text, HSTimeRec& time);

// Writes the date into a dictionary; null removes the entry.
void miTimeMoxDictSetDate(MoxObj dictionary, HSAtom key, const HSTimeRec* time, HSTimeForm form = HSTimeForm::pdfDate);
bool miTimeMoxDictGetDate(MoxObj dictionary, HSAtom key, HSTimeRec& time);  // never raises
