// Dates as servers write them: those of mail and HTTP, and ISO 8601.
#pragma once

namespace viewer {

void provideInternetDates();

}  // namespace viewer
