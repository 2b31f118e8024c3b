// The HTML that the built-in interface makes of a feed's records. It is ASCII. Titles and descriptions keep their
// markup, of which the viewer runs nothing; addresses and the words of servers are escaped.
#pragma once

#include <string>

#include "plugin/core/values/CAgg.h"

inline constexpr const char* kEmptyPage = "<html><body style=\"background: Canvas\"></body></html>";

// Pages for the screen: of a channel or an item, of a feed that could not be read, and of one that has not come yet.
std::string RecordPage(const CEStr& url, const CAgg& record);
std::string ErrorPage(const CEStr& url, const CEStr& reason, bool isRemovable);
std::string WaitingPage(const CEStr& url);

// The page for paper: one block for the item, or for -1 one for each.
std::string PrintablePage(const CEStr& url, const CAgg& channel, int32_t item);
