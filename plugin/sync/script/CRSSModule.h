// The user's subscriptions to feeds, as the script object RSS, which is Net.Subscriptions too:
//
//   RSS.addFeed("https://server/news.xml");
//   var channel = RSS.getContents("https://server/news.xml");   // undefined until the feed has come
//   RSS.feeds.forEach(function (url) { RSS.update(url); });
//
// The channel is the record of plugin/feeds/CXMLReader.h. All but update is for the user's own scripts only.
#pragma once

#include "host/api/QSHFT.h"

class CEStr;

void JSRSSInit();
void JSRSSTerm();

// Who gets the driver object of RSS.addUI(cURL, oDriver), which start-up scripts may call too. Null: nobody.
using FeedDriverTaker = void(const CEStr& key, QSObject driver);
void SetFeedDriverTaker(FeedDriverTaker* take);
