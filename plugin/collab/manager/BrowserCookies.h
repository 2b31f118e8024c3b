// What a web browser that shows a document tells about its review. There is nothing without such a browser.
#pragma once

#include <optional>

#include "plugin/feeds/comments/CAnnotRef.h"

struct BrowserCookies {
  struct Store {
    CEStr type, settings;
  };
  std::optional<Store> store;       // that is to be made
  std::optional<CAnnotRef> target;  // the comment that is to be selected
};

// Also hands the browser's cookies to the viewer's own access to the net, so that the server knows the reviewer.
BrowserCookies processCookies(PDDoc document);
