/*
 * Checks how addresses are tidied, resolved, split into parts and stripped of their log-ins.
 */
#include <gtest/gtest.h>

#include "host/api/Wirola.h"
#include "host/net/Address.h"

TEST(Urls, areCheckedAndResolved) {
  // Without a base the reference goes to checkUrl, and a null url stands for a refusal.
  const struct {
    const char *base, *reference, *url;
  } cases[] = {{nullptr, "HTTP://a:80/b/../c%20d", "http://a/c%20d"},
               {nullptr, "/tmp/a", "file:///tmp/a"},
               {nullptr, "name", nullptr},
               {nullptr, "http://a/0123456789012345678901234567890123456789", nullptr},
               {"http://a/b/c.pdf", ".", "http://a/b/"},
               {"http://a/b/c/", "..", "http://a/b/"},
               {"http://a/", "..", "http://a/"},
               {"http://a/b/", "x%2Fy", "http://a/b/x%2Fy"},
               {"/b/c", "d/e", "/b/d/e"}};
  for (const auto& [base, reference, url] : cases) {
    // Holds 39 characters and the terminator. The address of 9 + 40 characters doesn't fit, and
    // must be refused with the buffer left empty instead of cut off.
    char buffer[40] = "";
    EXPECT_EQ(base ? Wirola::resolveUrl(base, reference, buffer, sizeof buffer)
                   : Wirola::checkUrl(reference, buffer, sizeof buffer),
              url != nullptr)
        << reference;
    EXPECT_STREQ(buffer, url ? url : "");
  }
}

TEST(Urls, areSplit) {
  // The expected text is scheme, user, password, host, path, query, fragment and port. https
  // without a port shows 443, and 99999, above the limit of 65535, refuses the address.
  const std::pair<const char*, const char*> cases[] = {
      {"HTTPS://ann:p@ss@Host/a%20b?q=1#f", "HTTPS|ann|p@ss|Host|/a%20b|q=1|f|443"},
      {"http://[::1]:8080", "http|||[::1]||||8080"},
      {"file:///tmp/a", "file||||/tmp/a|||0"},
      {"/a/b:c", "||||/a/b:c|||0"},
      {"http://a:99999/", ""}};
  for (const auto& [url, expected] : cases) {
    EFSUrlParts parts;
    std::string found;
    if (Wirola::splitUrl(url, &parts)) {
      for (const auto& part :
           {parts.scheme, parts.user, parts.password, parts.host, parts.path, parts.query, parts.fragment})
        found.append(part.text, size_t(part.length)) += '|';
      found += std::to_string(parts.port);
    }
    EXPECT_EQ(found, expected);
  }
}

TEST(Urls, noMessageHasAPassword) {
  // An @ in the path stays, yet a password may itself hold an @ or a slash.
  const std::pair<const char*, const char*> cases[] = {{"https://ann:p@ss@host/a@b.pdf", "https://host/a@b.pdf"},
                                                       {"https://ann:pa/ss@host/a.pdf", "https://host/a.pdf"},
                                                       {"http://host/a.pdf", "http://host/a.pdf"},
                                                       {"ann@home.pdf", "ann@home.pdf"}};
  for (const auto& [text, shown] : cases) EXPECT_EQ(viewer::withoutLogIn(text), shown);
  // The host starts behind the @, so a log-in can't pass for the site, and the standard port 80 is
  // dropped.
  EXPECT_EQ(viewer::Address::of("HTTP://good.test@Evil.test:80/")->site, "http://evil.test");
}
