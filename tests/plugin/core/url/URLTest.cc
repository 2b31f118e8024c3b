/*
 * Drives the URL functions with tables of inputs and expected results, from percent escapes
 * through splitting, canonicalizing, combining and comparing to the exchange with readable text.
 * The tests share no state, and a failing row prints its input, so rows can be added or moved
 * freely. For ordinary URLs a helper flattens the split result into one string, so that a single
 * comparison covers the scheme type and eight parts.
 */
#include <gtest/gtest.h>

#include "plugin/core/url/URLCombination.h"
#include "plugin/core/url/URLComparison.h"
#include "plugin/core/url/URLEncoding.h"
#include "plugin/core/url/URLParts.h"
#include "plugin/core/url/URLText.h"

using namespace std::string_view_literals;

TEST(URLEncoding, EscapesWhatItsUseForbids) {
  struct Case {
    std::string (*encode)(std::string_view);
    std::string_view text, expected;
  };
  // PercentEncodeURL keeps a percent sign that two hex digits follow, so "a%41b" is not escaped
  // twice, while the one in "a%4" becomes %25. PercentEncodeControls leaves the high byte E9 raw,
  // where PercentEncodeURL escapes it.
  const Case cases[] = {
      {PercentEncodeURL, "a b#c", "a%20b%23c"},
      {PercentEncodeURLExceptHash, "a b#c", "a%20b#c"},
      {PercentEncodeRFC1738, "x/y?z=1&k", "x%2Fy%3Fz%3D1%26k"},
      {PercentEncodeURL, "a%41b", "a%41b"},  // an escape already
      {PercentEncodeURL, "a%4", "a%254"},
      {PercentEncodeURL, "100%", "100%25"},
      {PercentEncodeURL, "\xE9\n\x7F|"sv, "%E9%0A%7F|"},
      {PercentEncodeControls, "caf\xE9\r\n x", "caf\xE9%0D%0A%20x"},
  };
  for (const Case& c : cases) EXPECT_EQ(c.encode(c.text), c.expected) << c.text;
}

TEST(URLEncoding, Decodes) {
  // A broken escape such as %zz stays as it is, and a plus sign is not taken for a space.
  EXPECT_EQ(PercentDecodeURL("a%41%zz+%2f"), "aA%zz+/");
  // With kOnlyHigh the ASCII escape %2F stays, so decoding cannot add a path separator.
  EXPECT_EQ(PercentDecodeURL("a%2F%C3%A9", Escapes::kOnlyHigh), "a%2F\xC3\xA9");
  EXPECT_EQ(PercentDecodeURLStrictly("a%41%zz"), std::nullopt);
  EXPECT_EQ(PercentDecodeURLStrictly("a%4"), std::nullopt);
  // The sv suffix keeps the length; as a plain C string the expected text would end at its leading
  // zero.
  EXPECT_EQ(PercentDecodeURLStrictly("%00%41"), "\0A"sv);
}

namespace {

// All parts in one line: type scheme|user|password|host|port|path|query|fragment.
std::string partsOf(std::string_view url) {
  miUrlParts p;
  // Every result other than kURLDone gives the same word, so these rows don't tell kinds of
  // failure apart.
  if (miCrackUrl(url, p) != kURLDone) return "malformed";
  std::string line = std::to_string(int(p.schemeType)) + " ";
  for (std::string_view part : {p.scheme, p.user, p.password, p.host}) line.append(part).append("|");
  line.append(std::to_string(p.port)).append("|").append(p.path).append("|").append(p.query).append("|");
  return line.append(p.fragment);
}

}  // namespace

TEST(URLParts, FindsServerLoginAndPath) {
  // The host part ends at the first /, ? or #, and the login at the last @ before that:
  // "good@evil@bank" has the host bank, but "evil?@good" has the host evil. The password starts
  // after the first colon, so "u:p:q" gives p:q. A missing or empty port becomes the scheme's
  // default, "1x" is read as 1, and 65536 is refused. Query and fragment keep their leading sign.
  const std::pair<const char*, const char*> cases[] = {
      {"http://user@Server:8080/a/b?x=1#f", "1 http|user||Server|8080|/a/b|?x=1|#f"},
      {"https://u:p:q@h", "2 https|u|p:q|h|443|||"},
      {"http://good@evil@bank/", "1 http|good@evil||bank|80|/||"},  // where an HTTP client connects
      {"http://evil?@good/", "1 http|||evil|80||?@good/|"},
      {"http://evil#@good/", "1 http|||evil|80|||#@good/"},
      {"http:foo", "5 ||||0|foo||"},
      {"urn:x:y", "0 urn||||0|x:y||"},
      {"//other/z", "5 |||other|0|/z||"},
      {"", "5 ||||0|||"},
      {"http://host:/x", "1 http|||host|80|/x||"},
      {"http://host:1x/", "1 http|||host|1|/||"},
      {"http://[::1]:8080/", "1 http|||[::1]|8080|/||"},
      {"http:///x", "malformed"},
      {"http://u@/x", "malformed"},
      {"http://host:65535/", "1 http|||host|65535|/||"},
      {"http://host:65536/", "malformed"},
      {"http://host:99999999999/", "malformed"},
  };
  for (auto [url, expected] : cases) EXPECT_EQ(partsOf(url), expected) << url;
}

TEST(URLParts, FindsThePathOfFileURLs) {
  // A server name moves into the path as //server, while localhost in any case is dropped. A drive
  // such as c| gets a slash in front.
  const std::pair<const char*, const char*> cases[] = {
      {"file:/dir", "/dir"},
      {"file:x", "x"},
      {"file://x", "x"},
      {"FILE://LocalHost/dir", "/dir"},
      {"file://c|/dir", "/c|/dir"},
      {"file://server/share", "//server/share"},
      {"file:///c|/dir", "/c|/dir"},
      {"file:////server/share", "//server/share"},
      {"file://///localhost/dir", "/dir"},
      {"file://////x", "////x"},
  };
  for (auto [url, path] : cases) {
    miUrlParts parts;
    // ASSERT ends the test here, because the parts mean nothing after a failed split.
    ASSERT_EQ(miCrackUrl(url, parts), kURLDone) << url;
    EXPECT_EQ(parts.path, path) << url;
  }
  // A file URL needs a path, and a fragment doesn't count as one.
  for (const char* url : {"file:", "file://", "file:#x"}) EXPECT_EQ(partsOf(url), "malformed") << url;
}

TEST(URLCombination, CanonicalForm) {
  // Scheme and host become lower case, the scheme's own port goes (80 for http, 445 for smb), and
  // an empty path becomes "/". Login, path, query and fragment keep their case. In "/A/./b/../C"
  // the dot vanishes and ".." takes b away, leaving "/A/C"; surplus ".." stops at the root.
  const std::pair<const char*, const char*> cases[] = {
      {"HTTP://HOST:80/x", "http://host/x"},
      {"http://host", "http://host/"},
      {"http://host?x=1", "http://host/?x=1"},
      {"ftp://Me:Pw@Host:2121/A/./b/../C?Q#F", "ftp://Me:Pw@host:2121/A/C?Q#F"},
      {"smb://server:445/share", "smb://server/share"},
      {"file://c:\\dir\\x", "file://c|/dir/x"},
      {"http://h/../../x/..", "http://h/"},
      {"http://h/..foo/.bar", "http://h/..foo/.bar"},
  };
  for (auto [url, canonical] : cases) EXPECT_EQ(miCanonicalizeUrl(url), canonical) << url;
  EXPECT_EQ(miCanonicalizeUrl("http://:80/"), std::nullopt);
}

TEST(URLCombination, ResolvesAgainstABase) {
  struct Case {
    const char *base, *relative, *expected;
  };
  // A relative path replaces what follows the base's last slash: "/x/y" with "a/../b/./c" gives
  // "/x/b/c". A lone fragment keeps the base's query, a new query replaces it, and "//other" drops
  // the base's login and port as well.
  const Case cases[] = {
      {"http://h/x/y?z", "a/../b/./c", "http://h/x/b/c"},
      {"http://h/x/y?z#f", "?q", "http://h/x/y?q"},
      {"http://h/x/y?z", "#g", "http://h/x/y?z#g"},
      {"http://h/x/y?z", "/k", "http://h/k"},
      {"http://u@h:81/x/y", "//other/z", "http://other/z"},
      {"http://u@h:81/x/y", "z", "http://u@h:81/x/z"},
      {"http://h/x/y", "", "http://h/x/y"},
      {"", "HTTP://H/x", "http://h/x"},
      {"http://h/x/", "ftp://F/y", "ftp://f/y"},
      {"urn:a", "mailto:me", "mailto:me"},
      {"http://h", "../../x", "http://h/x"},
  };
  for (const Case& c : cases) EXPECT_EQ(miCombineUrl(c.base, c.relative), c.expected) << c.base << " + " << c.relative;
  EXPECT_EQ(miCombineUrl("http://", "x"), std::nullopt);
}

TEST(URLComparison, TellsRelation) {
  struct Case {
    const char *a, *b;
    uint32_t flags;
    URLRelation relation;
  };
  // Host case, default port, dot segments and fragment make no difference here. Paths that differ
  // in the last name alone are in the same folder, which is also the answer for %2f against %2F
  // until kIgnoreEscapeCase is set. Different queries make the URLs differ, even with equal paths.
  // An unusable URL gives kURLsNotCompared, not kURLsDiffer.
  const Case cases[] = {
      {"http://h/a/b", "http://H:80/a/./b#f", kCompareAll, kURLsMatch},
      {"http://h/a/", "http://h/a/b/c", kCompareAll, kSecondInFolderOfFirst},
      {"http://h/a/b/c", "http://h/a/", kCompareAll, kFirstInFolderOfSecond},
      {"http://h/a/x", "http://h/a/y", kCompareAll, kURLsInSameFolder},
      {"http://h/a/x", "http://h/b/x", kCompareAll, kURLsDiffer},
      {"http://h/a%2fx", "http://h/a%2Fx", kCompareAll, kURLsInSameFolder},
      {"http://h/a%2fx", "http://h/a%2Fx", kCompareAll | kIgnoreEscapeCase, kURLsMatch},
      {"http://h/A", "http://h/a", kCompareAll | kIgnorePathCase, kURLsMatch},
      {"http://h/a", "https://h/a", kCompareAll, kURLsDiffer},
      {"http://h/a", "http://h:81/a", kCompareAll, kURLsDiffer},
      {"http://h/a?x", "http://h/a?y", kCompareAll, kURLsDiffer},
      {"http://u:P@h/a", "http://u:p@h/b", kCompareAll & ~kComparePath, kURLsDiffer},
      {"http://u:P@h/a", "http://u:p@h/b", (kCompareAll & ~kComparePath) | kIgnorePasswordCase, kURLsMatch},
      {"http://", "http://h", kCompareAll, kURLsNotCompared},
  };
  for (const Case& c : cases) EXPECT_EQ(miCompareUrl(c.a, c.b, c.flags), c.relation) << c.a << " / " << c.b;
}

TEST(URLText, ReadsLikeTextWhereItCan) {
  // Decoding is all or nothing: %C3%A9 is valid by itself but stays escaped when %C0%AF follows.
  // The six bytes from %ED on are the surrogates D83D and DE00, which join to U+1F600 and come out
  // as four bytes of UTF-8.
  const std::pair<const char*, const char*> cases[] = {
      {"caf%C3%A9%20x", "caf\xC3\xA9 x"},
      {"a%20b", "a%20b"},                          // would be no URL any more
      {"%D0%96%00", "%D0%96%00"},                  // a zero would cut it
      {"%C3%A9%C0%AF", "%C3%A9%C0%AF"},            // a "/" in disguise
      {"%E9", "%E9"},                              // not UTF-8
      {"%ED%A0%BD%ED%B8%80", "\xF0\x9F\x98\x80"},  // as older versions wrote it
      {"caf\xE9", "caf\xC3\xA9"},
  };
  for (auto [url, text] : cases) EXPECT_EQ(ConvertURLToOSHost(url), text) << url;
  EXPECT_EQ(HSTextFromURL("caf%C3%A9%2F", Escapes::kOnlyHigh), "caf\xC3\xA9%2F");
}

TEST(URLText, MakesURLsOfTexts) {
  // é fits into one byte and goes out raw as E9; Ж does not, so its UTF-8 bytes are escaped.
  EXPECT_EQ(HSTextGetURLCopy("caf\xC3\xA9 \r\n"), "caf\xE9%20%0D%0A");
  EXPECT_EQ(HSTextGetURLCopy("\xD0\x96"), "%D0%96");
  EXPECT_EQ(HSTextPercentEncodeURL("\xF0\x9F\x98\x80#"), "%F0%9F%98%80%23");
}
