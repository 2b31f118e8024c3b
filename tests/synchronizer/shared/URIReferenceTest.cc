#include <gtest/gtest.h>

#include "synchronizer/shared/uri/CSMBConnector.h"
#include "synchronizer/shared/uri/CSmbUrl.h"
#include "synchronizer/shared/uri/ResourceUrl.h"
#include "synchronizer/shared/uri/URIReference.h"

namespace {

// Its text, or the end of the complaint.
std::string parsed(const std::string& text, bool repair) {
  try {
    return std::string(URIReference(text, repair));
  } catch (const IllegalURIReference& failure) {
    return failure.getMessage().substr(failure.getMessage().find(" '") + 1);
  }
}

TEST(URIReferenceTest, textIsNormalisedRefusedOrRepaired) {
  const char* const cases[][3] = {
      {"S://User@HOST:80/a/./b/../c?q#f", "s://User@host:80/a/c?q#f", nullptr},
      {"s://h?", "s://h?", nullptr},
      {"s:/", "s:/", nullptr},
      {"/a%7eb%2fc/../%41", "/a~b%2Fc/../A", nullptr},
      {"1a:b", "1a:b", nullptr},
      {"s://h:8a/", "s://h:8a/", nullptr},
      {"s://h/a bü", "' ' (position 7)", "s://h/a%20b%C3%BC"},
      {"/?q", "'?' (position 1)", "/%3Fq"},
      {"a%zz", "'%' (position 2)", "a%25zz"},
      {"a%4z", "'%' (position 3)", "a%254z"},
      {"a%4", "'%' (position 1)", "a%254"},
      {"s://u@h:8a/", "'a' (position 9)", "'a' (position 11)"},
  };
  for (const auto& [text, strict, repaired] : cases) {
    EXPECT_EQ(parsed(text, false), strict) << text;
    EXPECT_EQ(parsed(text, true), repaired ? repaired : strict) << text;
  }
  EXPECT_THROW(URIReference("http://[fe80::abcd]/"), IllegalURIReference);
  EXPECT_THROW(URIReference("s:a").authority.getValue(), IllegalURIReference);
  EXPECT_EQ(std::string(URIReference::newURIFromFilename("C:\\a b/f.txt")), "file:C%3A/a%20b/f.txt");
}

TEST(URIReferenceTest, referencesResolveAsRFC3986Says) {
  const char* const cases[][2] = {
      {"g:h", "g:h"},
      {"//g", "s://g"},
      {"", "s://a/b/c/d;p?q"},
      {"?y", "s://a/b/c/d;p?y"},
      {"#f", "s://a/b/c/d;p?q#f"},
      {"g;x?y#f", "s://a/b/c/g;x?y#f"},
      {".", "s://a/b/c/"},
      {"../..", "s://a/"},
      {"../../../g", "s://a/g"},
      {"/./g", "s://a/g"},
      {"..g", "s://a/b/c/..g"},
      {"g/../h/.", "s://a/b/c/h/"},
      {"g?y/../x", "s://a/b/c/g?y/../x"},
  };
  for (const auto& [reference, target] : cases)
    EXPECT_EQ(std::string(URIReference("s://a/b/c/d;p?q").resolve(URIReference(reference))), target) << reference;
  EXPECT_THROW(URIReference("s://a#f").resolve(URIReference("g")), IllegalURIReference);
}

TEST(URIReferenceTest, oneResourceHasOneKey) {
  const std::tuple<const char*, const char*, bool> cases[] = {
      {"HTTP://Host:80", "http://host/", true},
      {"https://h:443/a/%2e%2E/b#c", "https://h/b", true},
      {"http://h/%c3%bc%20%2b%40?%7e", "http://h/ü +@?~", true},
      {"http://h/100%", "http://h/100%25", true},
      {"file:/a", "file://localhost/a", true},
      {"http://[::1]:80/?q", "http://[::1]/?q", true},
      {"http://h/a%2Fb", "http://h/a/b", false},
      {"http://h/?a%26b", "http://h/?a&b", false},
      {"http://h:443/", "https://h/", false},
      {"urn://a/B#1", "urn://a/B#2", false},
  };
  for (const auto& [a, b, isSame] : cases) EXPECT_EQ(ResourceUrl::keyOf(a) == ResourceUrl::keyOf(b), isSame) << a;
  for (const char* notHere : {"file://other/a", "file:a", "file:///a%2F..%2Fb", "file:///a%00b"})
    EXPECT_EQ(ResourceUrl(notHere).filePath(), "");
}

TEST(URIReferenceTest, aShareHasOneSpellingAndCannotBeConnected) {
  const CSmbUrl url("smb://ann:secret@Server//Share/Dir", true);
  EXPECT_EQ(url.getShare() + " " + url.path.getValue(), "share /share/Dir");
  EXPECT_EQ(sec::Credential(URIReference("smb://h///Pub/x"), "given").realm, "Pub");

  setenv("HAVR_DEBUG", "", 1);
  testing::internal::CaptureStdout();
  uint16_t status = 0;
  try {
    CSMBConnector{std::string(url)};
  } catch (const CUriConnectionException& failure) {
    status = failure.status;
  }
  unsetenv("HAVR_DEBUG");
  EXPECT_EQ(testing::internal::GetCapturedStdout(),
            "CSMBConnector::connect called with uri: [smb://server/share/Dir]\n");
  EXPECT_EQ(status, 500);
}

}  // namespace
