// What a driver's functions learn about the node that they are called for: an object with `type` ("feed", "item" or
// "group"), `feed`, and `item` or `group`. Records are read when the script asks for them, and never through the
// interface, so a script may keep the object as long as it likes.
#pragma once

#include "plugin/tracker/interfaces/CRSSFeedUI.h"

// Makes that object; a place without a feed gives undefined.
void SetSelectionObject(QSValue out, const CRSSFeedUI::Place& place);

// The channel for item -1, with its "URL"; an item has its "Index". The value stays as it is when there is no record.
void SetFeedRecord(QSValue out, const CEStr& url, int32_t item);
