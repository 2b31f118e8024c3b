// Dates as files have them: "D:20240229153000+01'00'".
#pragma once

#include <ctime>
#include <optional>
#include <string>

#include "host/api/HostTypes.h"

namespace viewer {

struct PdfDate {
  HSTimeRec time;                   // -1 for an hour or a minute that it does not tell
  std::optional<int> secondsAhead;  // of Greenwich. Nothing: local time

  std::time_t moment() const;
};

std::optional<PdfDate> readPdfDate(const std::string& text);
std::string pdfDateOf(std::time_t moment);

}  // namespace viewer
