/*
 * Reads from a document's file what the browser said: its cookies go on to the viewer's net
 * access, and the entries for store, comment and page are turned into a BrowserCookies.
 */
#include "plugin/collab/manager/BrowserCookies.h"

#include "host/api/HSExtra.h"
#include "host/api/QRMPrivHFT.h"
#include "host/api/Wirola.h"
#include "plugin/collab/offline/CPDOfflineMgr.h"
#include "plugin/core/url/URLParts.h"

namespace {

// "URL;cookie;cookie..."
void passOn(const CEStr& text) {
  const std::vector<CEStr> parts = split(text, ";");
  // A text with an address alone has nothing to set; "U;a=1;b=2" sets two cookies for U.
  if (parts.size() < 2) return;
  const std::string url = parts.front().utf8();
  miUrlParts address;
  if (miCrackUrl(url, address) != kURLDone) return;
  if (address.schemeType != URLScheme::kHTTP && address.schemeType != URLScheme::kHTTPS) return;
  for (auto part = parts.begin() + 1; part != parts.end(); ++part) {
    const std::string cookie = part->utf8();
    Wirola::prepareCookie(url.c_str(), cookie.c_str());
    Wirola::setCookie(url.c_str(), cookie.c_str());
  }
}

}  // namespace

BrowserCookies processCookies(PDDoc document) {
  const bool isHosted = gQRMPrivHFT && CPDOfflineMgr::docIsRemote(document);
  HSCabinet cabinet = isHosted ? QRMPrivHFT::fileCookies(PDModel::documentFile(document)) : nullptr;
  if (!cabinet) return {};
  if (gWirolaHFT) passOn(CEStr(CHSText::adopt(QRMPrivHFT::cookieText(cabinet)).get()));

  BrowserCookies cookies;
  const CEStr store(HSExtra::textEntry(cabinet, "collab")), comment(HSExtra::textEntry(cabinet, "comment"));
  // "T@S" gives the type "T" and the settings "S"; without an '@' there is no store.
  if (const int32_t at = store.indexOf('@'); at >= 0) cookies.store = {store.substr(0, at), store.substr(at + 1)};
  // Pages count from 1 in the entry and from 0 in the target: "3" becomes 2, and a value of 0 or
  // less gives no target.
  if (const int32_t page = CHSText(HSExtra::textEntry(cabinet, "page")).valueAsHSInt32();
      page > 0 && !comment.isEmpty())
    cookies.target = {comment, page - 1};
  return cookies;
}
