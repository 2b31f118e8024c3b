// An HTML page with all that it may use. Nothing else is read for it, and nothing is ever fetched.
#pragma once

#include <gdk-pixbuf/gdk-pixbuf.h>

#include <map>
#include <memory>
#include <string>

namespace viewer::html {

using SharedPixbuf = std::shared_ptr<GdkPixbuf>;
SharedPixbuf adopt(GdkPixbuf* picture);

struct PageSource {
  std::string markup;                              // UTF-8
  std::string base = {};                           // of links, unless the page names one
  std::string folder = {};                         // whose files it may name; empty: none
  std::map<std::string, SharedPixbuf> icons = {};  // by "local://name"

  // Answers an empty text, or null, for a name that is more than that of a plain file in the folder.
  std::string styleSheet(const std::string& name) const;
  SharedPixbuf picture(const std::string& name) const;

  // Answers what stands in for a page that cannot be laid out: so many bytes of its text, in paragraphs.
  PageSource asPlainText(size_t longest) const;
};

// Answers valid UTF-8, without the "<!--" and "-->" that hide style rules from old browsers and confuse the layout.
std::string preparedMarkup(std::string markup);

}  // namespace viewer::html
