/*
 * Finds the style sheets and pictures that a page names, and rewrites markup before layout or in
 * place of it. Both lookups go through pathIn, which lets a name reach only regular files directly
 * in the folder. The two rewriting functions search a lowered copy and use the offsets in the
 * original, so both texts must keep the same byte positions.
 */
#include "host/html/PageSource.h"

#include <algorithm>
#include <filesystem>

#include "host/text/LowerCase.h"

namespace viewer::html {
namespace {

constexpr size_t kNowhere = std::string::npos;
constexpr int kLargestPicture = 2048;

std::string taken(char* text) {
  const std::unique_ptr<char, void (*)(void*)> owner(text, &g_free);
  return text ? text : "";
}

std::string pathIn(const std::string& folder, const std::string& name) {
  if (folder.empty() || name.find('/') != kNowhere) return "";
  const std::string path = folder + "/" + name;
  std::error_code ignored;
  // symlink_status does not follow links, so a link in the folder is refused, as are directories
  // such as "..". A missing file is not a regular one either, so the error code needs no check.
  return std::filesystem::is_regular_file(std::filesystem::symlink_status(path, ignored)) ? path : "";
}

bool isOneOf(std::string_view name, std::initializer_list<std::string_view> names) {
  return std::ranges::find(names, name) != names.end();
}

}  // namespace

SharedPixbuf adopt(GdkPixbuf* picture) { return picture ? SharedPixbuf(picture, &g_object_unref) : nullptr; }

std::string PageSource::styleSheet(const std::string& name) const {
  char* text = nullptr;
  const std::string path = pathIn(folder, name);
  return !path.empty() && g_file_get_contents(path.c_str(), &text, nullptr, nullptr) ? taken(text) : "";
}

SharedPixbuf PageSource::picture(const std::string& name) const {
  if (const auto icon = icons.find(name); icon != icons.end()) return icon->second;
  const std::string path = pathIn(folder, name);
  int width = 0, height = 0;
  // Learns the format and size before any pixels are decoded, so a 3000 by 10 picture is refused
  // without being loaded.
  GdkPixbufFormat* format = path.empty() ? nullptr : gdk_pixbuf_get_file_info(path.c_str(), &width, &height);
  // A drawing could name other files.
  if (!format || gdk_pixbuf_format_is_scalable(format) || std::max(width, height) > kLargestPicture) return nullptr;
  return adopt(gdk_pixbuf_new_from_file(path.c_str(), nullptr));
}

PageSource PageSource::asPlainText(size_t longest) const {
  const std::string lower = lowered(markup);
  std::string text;
  size_t at = 0;
  while (at < markup.size() && text.size() < longest) {
    if (markup[at] != '<') {
      text += markup[at++];
      continue;
    }
    // Slashes are skipped, so "</p>" and "<p>" give the same name; only an opening tag has its
    // name right behind the "<".
    const size_t nameBegin = std::min(lower.find_first_not_of('/', at + 1), lower.size());
    const std::string name =
        lower.substr(nameBegin, std::min<size_t>(lower.find_first_of(" \t\r\n/>", nameBegin) - nameBegin, 16));
    // Jumps over the content to the closing tag, whose ">" the next line then passes. Without a
    // closing tag `at` becomes npos, the next line turns that into size + 1, and the loop ends.
    if (nameBegin == at + 1 && isOneOf(name, {"style", "script", "title"})) at = lower.find("</" + name, at);
    at = std::min(lower.find('>', at), lower.size()) + 1;
    // Block tags become one paragraph mark however many follow each other: "a<br><br>b" gives
    // "a<p>b".
    if (isOneOf(name, {"p", "div", "br", "li", "tr", "td", "h1", "h2", "h3", "h4"}) && !text.empty() &&
        !text.ends_with("<p>"))
      text += "<p>";
  }
  return {text + (at < markup.size() ? "…" : "")};
}

std::string preparedMarkup(std::string markup) {
  std::ranges::replace(markup, '\0', ' ');
  markup = taken(g_utf8_make_valid(markup.data(), gssize(markup.size())));
  // Lowered only now, because making the text valid can change its length and shift the offsets.
  const std::string lower = lowered(markup);
  for (size_t begin = 0, end = 0; (begin = lower.find("<style", end)) != kNowhere;) {
    // Blanks of equal length replace the marks, so offsets from `lower` stay right. Comments
    // outside style elements are kept. An unclosed element reaches to the end of the text, which
    // also ends the search.
    end = std::min(lower.find("</style", begin), lower.size());
    const std::string_view rules = std::string_view(lower).substr(0, end);
    for (const std::string_view mark : {"<!--", "-->"})
      for (size_t at = begin; (at = rules.find(mark, at)) != kNowhere; at += mark.size())
        std::fill_n(markup.begin() + at, mark.size(), ' ');
  }
  return markup;
}

}  // namespace viewer::html
