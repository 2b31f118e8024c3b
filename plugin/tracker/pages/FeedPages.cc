/*
 * Builds HTML pages as strings from a feed's records. Small helpers each turn one part of a record
 * into markup and give an empty string when the record lacks it, so callers can test for emptiness
 * and leave out the wrapping. screenPage() puts the shared frame around the record, error and
 * waiting pages, while PrintablePage() has a frame and style of its own. The link source decides
 * how names are escaped, so it is passed down from the page to nameOf().
 */
#include "plugin/tracker/pages/FeedPages.h"

#include "plugin/core/CLazyAtom.h"
#include "plugin/core/miTime.h"
#include "plugin/core/url/URLParts.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/tracker/pages/FeedLinks.h"
#include "plugin/xml/EntityEncode.h"
#include "resources/strings/feed-interfaces.h"

namespace {

const std::string kScreenStyle =
    "<!-- .bodyStyle { margin-left: 0pt; margin-top: 0pt; margin-right: 0pt }"
    " .contentStyle { margin-left: 10pt; margin-top: 0pt; margin-right: 10pt }"
    " .headStyle { color: #FFFFFF; font-family: sans-serif; font-size: 120%; background-color: #316AC5;"
    " padding: 10pt } -->";
// The style of a page that brings no colours of its own, which may need white paper.
const std::string kThemeStyle = " body { background: Canvas; color: CanvasText } a { color: LinkText }";
const std::string kPaperStyle =
    "<!-- .feedStyle { font-family:sans-serif; font-size:140%; padding: 5px; text-align: center; }"
    " .headStyle { font-family:sans-serif; font-size:120%; padding: 5px; background-color: #EDF3FE } -->";

std::string markup(const CEStr& text) { return EntityEncode(text, true).utf8(); }
std::string markup(StrIDS text) { return markup(CEStr(miGetZString(text))); }
std::string descriptionOf(const CAgg& record) { return markup(record[Description_K].toEStr()); }
std::string escaped(const CEStr& text) { return EscapeAttribute(text).utf8(); }
std::string shownAddress(const CEStr& url) { return escaped(URLWithoutLogin(url.utf8())); }

std::string replaced(std::string text, std::string_view mark, const std::string& value) {
  // The search goes on behind the inserted value, so a value that contains the mark is not
  // replaced again and the loop ends. The mark must not be empty: it would match everywhere, and
  // the loop would never end.
  for (size_t at = 0; (at = text.find(mark, at)) != std::string::npos; at += value.size())
    text.replace(at, mark.size(), value);
  return text;
}

// The text in the colour of its surroundings, and a link where the record has one.
std::string linked(const CAgg& record, const std::string& text) {
  const CEStr link = record[Link_K].toEStr().strip();
  if (link.isEmpty()) return text;
  return "<a STYLE=\"color: #000000; text-decoration: none\" href=\"" + escaped(link) + "\">" + text + "</a>";
}

// Titles and authors are plain text, where "<script>" is a word. Some feeds escape their letters once more than they
// should; not the program's own, whose links may give commands, and where the names are other people's.
std::string nameOf(const CAgg& record, HSAtom key, LinkSource source) {
  const CEStr name = record[key].toEStr();
  return source == LinkSource::program ? escaped(name) : EscapeAttributeKeepingReferences(name).utf8();
}

std::string byline(const CAgg& record, LinkSource source) {
  std::string line = nameOf(record, Author_K, source);
  // The introduction appears only with an author. A record with a date alone shows just the date,
  // and one with neither has no byline.
  if (!line.empty()) line = markup(IDS_INBOX_WRITTEN_BY) + line;
  if (record.has(ModDate_K))
    line += (line.empty() ? "" : " ") +
            markup(EStrNewFromTimeRec(record[ModDate_K].toHSTimeRec(), HSTimeForm::localDisplay));
  return line.empty() ? "" : "<br><span style=\"font-family:sans-serif; font-size:70%\">" + line + "</span>";
}

std::string head(const std::string& title, const std::string& below = "") {
  return "<div CLASS=\"headStyle\" ><b>" + title + "</b>" + below + "</div>";
}

std::string headOf(const CAgg& record, LinkSource source = LinkSource::stranger) {
  const std::string title = nameOf(record, Title_K, source);
  // Without a title there is no head at all, even if the record has an author or a date.
  // RecordPage relies on the empty answer to choose a substitute.
  return title.empty() ? "" : linked(record, head(title, byline(record, source))) + "<br>";
}

// The address of an item that has nothing else to show.
std::string addressOf(const CAgg& record) {
  const CEStr link = record[Link_K].toEStr().strip();
  return link.isEmpty() ? "" : "<a href=\"" + escaped(link) + "\">" + shownAddress(link) + "</a>";
}

std::string commentsLink(const CAgg& record) {
  const CEStr link = record[Comments_K].toEStr().strip();
  return link.isEmpty() ? "" : "<a href=\"" + escaped(link) + "\">" + markup(IDS_RSS_COMMENT_TEXT) + "</a>";
}

std::string content(const std::string& text) { return "<div class=\"contentStyle\">" + text + "</div>"; }

std::string screenPage(const CEStr& url, const std::string& body, bool hasOwnColors = false) {
  // The base is the feed's address, so relative links and pictures in a description resolve
  // against it. It stands before the body because it has to be known when those are read.
  return "<HTML><HEAD><STYLE TYPE=\"text/css\">" + kScreenStyle + (hasOwnColors ? "" : kThemeStyle) +
         "</STYLE></HEAD><BODY class=\"bodyStyle\"><BASE href=\"" + shownAddress(url) + "\">" + body + "</BODY></HTML>";
}

std::string paperBlock(const CAgg& item) {
  const std::string comments = commentsLink(item);
  return "<TABLE width=\"100%\"><TR><TD><div STYLE=\"padding: 5px; border: 1px solid #000000;\">" + headOf(item) +
         "<div align=left>" + descriptionOf(item) + "</div>" +
         (comments.empty() ? "" : "<div align=left>" + comments + "</div>") +
         "</div><br clear=\"all\"></TD></TR></TABLE>";
}

}  // namespace

std::string RecordPage(const CEStr& url, const CAgg& record) {
  const std::string description = descriptionOf(record);
  const LinkSource source = SourceOfFeed(url.utf8());
  // One of the program's own records shows its address only when it has no title; a stranger's may
  // show it in either case. The address stands in for a missing description and never joins one.
  const bool showsAddress = source == LinkSource::stranger || record[Title_K].toEStr().strip().isEmpty();
  const std::string text =
      record[Description_K].toEStr().strip().isEmpty() && showsAddress ? addressOf(record) : description;
  const std::string comments = commentsLink(record);
  std::string top = headOf(record, source);
  // With no title and no text, the feed's address becomes the head, so that the page is not blank.
  // With text but no title, a mere line break takes the place of the head.
  if (top.empty() && text.empty()) top = head(shownAddress(url));  // a list often has neither title nor words
  // Any "color" in the text, as in a style or a font tag, counts as colours of its own and leaves
  // out the theme's. A dark theme could otherwise put its background behind dark letters that the
  // text has chosen.
  return screenPage(url,
                    (top.empty() ? "<br>" : top) + content(text) + (comments.empty() ? "" : content("<HR>" + comments)),
                    text.find("color") != std::string::npos);
}

std::string ErrorPage(const CEStr& url, const CEStr& reason, bool isRemovable) {
  // Escapes braces, so that neither text is taken for the mark of the other.
  const auto inert = [](const std::string& text) { return replaced(text, "{", "&#123;"); };
  // The address goes in first, and the second pass runs over it too. An address with
  // "{DETAIL_MSG}" in it arrives as "&#123;DETAIL_MSG}", which does not match but still displays
  // as written.
  const std::string problem = replaced(replaced(markup(IDS_INBOX_ERROR_MSG), "{URL}", inert(shownAddress(url))),
                                       "{DETAIL_MSG}", inert(escaped(reason)));
  // The link needs no HTML escaping, since RemovalLink has already turned quotes, angle brackets
  // and ampersands into percent codes. It must go in unchanged: FeedPageView compares a clicked
  // link with a freshly made one.
  const std::string offer =
      isRemovable ? "<br><br>" + replaced(markup(IDS_INBOX_ERROR_REMOVE), "{URL}", RemovalLink(url.utf8())) : "";
  return screenPage(url, head(markup(IDS_INBOX_ERROR_TITLE)) + "<br>" + content(problem + offer));
}

std::string WaitingPage(const CEStr& url) {
  return screenPage(url, head(shownAddress(url)) + "<br>" + content(markup(IDS_INBOX_NOT_LOADED_YET)));
}

std::string PrintablePage(const CEStr& url, const CAgg& channel, int32_t item) {
  const std::string title = nameOf(channel, Title_K, LinkSource::stranger);
  std::string page = "<HTML><HEAD><STYLE TYPE=\"text/css\">" + kPaperStyle + "</STYLE><TITLE>" + title +
                     "</TITLE></HEAD><BODY><BASE href=\"" + shownAddress(url) + "\">";
  if (!title.empty()) page += "<div CLASS=\"feedStyle\">" + linked(channel, "<b>" + title + "</b>") + "</div>";
  // A channel without a list of items, or an index outside the list, gives a page with the feed's
  // title but no blocks.
  if (const CAgg::Vector* items = channel[Items_K].getIf<CAgg::kVector>())
    for (int32_t index = 0; index < std::ssize(*items); index++)
      if (item == -1 || item == index) page += paperBlock((*items)[index]);
  return page + "</BODY></HTML>";
}
