/*
 * Connects the function table for plug-ins with the HTML view and the HTML converter. A plug-in
 * creates a view, tells it its link procedure, folder and icon procedure, and then loads a stream.
 * These settings live in an Owner attached to the view and are read at the time of loading, so
 * they have to be set before. Both a page about to load and a followed link are first offered to
 * the link procedure; links it does not take go to the browser or the mail program.
 */
#include "host/html/HTMLStart.h"

#include <filesystem>

#include "host/api/Pathlet.h"
#include "host/api/viewer/HTML.h"
#include "host/core/Encodings.h"
#include "host/core/cabinets/Cabinets.h"
#include "host/core/files/Files.h"
#include "host/core/files/Streams.h"
#include "host/html/HTMLToPDF.h"
#include "host/html/HTMLView.h"
#include "host/html/MailLinks.h"
#include "host/pdf/documents/NewDocument.h"
#include "host/widgets/Alerts.h"
#include "host/widgets/Icons.h"

namespace viewer {
namespace {

using html::HTMLView;

// All that the plug-in has told a view.
struct Owner {
  HVHTMLView::LinkProcedure* linkProcedure = nullptr;
  // Handed back to the link procedure with each call and not looked at here.
  void* clientData = nullptr;
  std::string folder;
  HVHTMLView::IconProcedure* icon = nullptr;
};

Owner& ownerOf(HVView view) { return widgetOf<HTMLView>(view).attached<Owner>(); }

bool isTakenByOwner(HVView view, const std::string& url) {
  // Works on a copy, so the call does not depend on the attached record while plug-in code runs
  // and perhaps changes it.
  const Owner owner = ownerOf(view);
  return owner.linkProcedure && owner.linkProcedure(url.c_str(), owner.clientData);
}

bool hasScheme(const std::string& url, const char* scheme) {
  // The scheme is null for a text without one, which g_strcmp0 accepts, and comes in lower case,
  // so "HTTPS:" matches too.
  return g_strcmp0(g_uri_peek_scheme(url.c_str()), scheme) == 0;
}

// Opens a link in the browser or the mail program: the view itself never leaves its page.
void followOutside(const std::string& url) {
  // Other schemes fall through both tests and nothing is opened.
  if (hasScheme(url, "mailto")) html::MailLink(url).follow();
  if (hasScheme(url, "http") || hasScheme(url, "https")) Pathlet::openUrlInBrowser(url.c_str(), nullptr);
}

void followLink(HVView view, const std::string& url) {
  startedByPerson([&] {
    if (!isTakenByOwner(view, url)) followOutside(url);
  });
}

// Fetches the icons before the layout begins: its process can ask neither plug-in nor theme.
std::map<std::string, html::SharedPixbuf> iconsNamedIn(const std::string& markup, HVHTMLView::IconProcedure* find) {
  constexpr std::string_view kScheme = "local://";
  constexpr size_t kMostIcons = 64, kLongestName = 100;
  std::map<std::string, html::SharedPixbuf> icons;
  // Without an icon procedure the loop does not start. The step by one goes past the match just
  // handled; otherwise the same one would be found again.
  for (size_t at = 0; find && icons.size() < kMostIcons && (at = markup.find(kScheme, at)) != std::string::npos; at++) {
    std::string url = markup.substr(at, kLongestName);
    url.resize(std::min(url.find_first_of("\"') >"), url.size()));
    // A name is asked for once, however often it occurs. One without an icon keeps an empty entry,
    // which also counts towards the limit.
    const auto [entry, isNew] = icons.try_emplace(url);
    if (const HVIconBundle icon = isNew ? find(url.c_str() + kScheme.size()) : nullptr)
      entry->second = html::adopt(newIconPicture(icon, kIconNormal));
  }
  return icons;
}

void load(HVView view, HSStream stream) {
  const std::string url = "about:blank";
  std::string markup = readToEnd(stream);
  // The owner may take over the page itself; then the view keeps what it shows, though the stream
  // has been read to its end.
  if (isTakenByOwner(view, url)) return;
  // Must be done before the next line moves the markup away.
  auto icons = iconsNamedIn(markup, ownerOf(view).icon);
  widgetOf<HTMLView>(view).load({std::move(markup), url, ownerOf(view).folder, std::move(icons)});
}

HVView create(HVView parent) {
  HTMLView& view = makeView<HTMLView>(parent, 0);
  Placement& place = view.place();
  place.horizontal = place.vertical = Align::Fill;
  place.expandsH = place.expandsV = true;
  // Holds the handle and not the local reference, since the function is called long after create
  // has returned.
  view.whenLinkIsFollowed = [handle = viewOf(view)](const std::string& url) { followLink(handle, url); };
  return viewOf(view);
}

PDDoc newDocumentFromStream(HSStream stream, const char* type, HSCabinet options) {
  // Answers no document for another type of content, and does not touch the stream then.
  if (!stream || g_strcmp0(type, "text/html") != 0) return {};
  const auto base = options ? options->textOrString("url") : std::nullopt;
  std::string bytes = html::pdfOf({readToEnd(stream), base ? toUTF8(*base) : ""});
  return bytes.empty() ? PDDoc() : newDocumentOf(std::move(bytes));
}

}  // namespace

void provideHTML() {
  HostTable& table = *gHVHTMLViewFTab;
  table.provide<HVHTMLView::create, &create>();
  table.provide<HVHTMLView::goToStream, &load>();
  table.provide<HVHTMLView::setLinkProc, [](HVView view, HVHTMLView::LinkProcedure* procedure, void* clientData, bool) {
    ownerOf(view).linkProcedure = procedure;
    ownerOf(view).clientData = clientData;
  }>();
  table.provide<HVHTMLView::setSources, [](HVView view, const char* folder, HVHTMLView::IconProcedure* icon) {
    // A string cannot be made from a null pointer, so null becomes the empty folder.
    ownerOf(view).folder = folder ? folder : "";
    ownerOf(view).icon = icon;
  }>();
  gPDModelHFT->provide<PDModel::newDocumentFromStream, &newDocumentFromStream>();
  gHavrViewUserInterfaceHFT->provide<HavrViewUserInterface::followMailLink,
                                     [](const char* url) { html::MailLink(url ? url : "").follow(); }>();
}

}  // namespace viewer
