// A "mailto:" link, reduced to what may be followed. Strangers write such links, and could ask for a file as an
// attachment.
#pragma once

#include <string>

namespace viewer::html {

struct MailLink {
  explicit MailLink(const std::string& url);

  std::string text() const;  // the link with nothing else in it
  void follow() const;       // in the person's mail program; raises when there is none

  std::string address, subject;
};

}  // namespace viewer::html
