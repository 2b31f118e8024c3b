/*
 * Builds DNS answers byte by byte, lets DNSAnswer read them and compares what it found, put into
 * one line of text. The small builders nest: strings go into records and records into a message
 * whose fixed question is "t.test". One test checks which records count, the other that cut or
 * altered messages do no harm.
 */
#include <gtest/gtest.h>

#include <random>

#include "plugin/net/discovery/CLookUp.h"
#include "plugin/net/discovery/DNSAnswer.h"

namespace {

using namespace std::string_literals;

// Puts the length in one byte in front, so it is good for at most 255 bytes.
std::string counted(const std::string& bytes) { return char(bytes.size()) + bytes; }
const std::string kQuestion = "\xC0\x0C";  // the name in the question

// The seven bytes after the type are the class, a lifetime of zero and the upper half of the
// data's length, whose lower half counted() adds.
std::string record(const std::string& owner, char type, const std::string& data) {
  return owner + '\0' + type + "\0\1\0\0\0\0\0"s + counted(data);
}
// The header takes 12 bytes, so the question's name starts at offset 12, where kQuestion points.
std::string message(const std::vector<std::string>& answers) {
  std::string bytes = "id\x80\0\0\1\0"s + char(answers.size()) + "\0\0\0\0\1t\4test\0\0\xFF\0\1"s;
  for (const std::string& answer : answers) bytes += answer;
  return bytes;
}

std::string shown(const std::string& bytes) {
  // A copy of exactly this size, so that a read beyond the message also leaves the allocation.
  const std::vector<uint8_t> exact(bytes.begin(), bytes.end());
  DNSAnswer answer(exact);
  std::string text;
  for (const std::string& instance : answer.instances) text += instance + " ";
  for (const auto& [owner, service] : answer.services)
    for (const auto& [key, value] : CLookUp::serviceRecord(service.target, service.port, answer.txtData[owner]))
      text += key + "=" + value + " ";
  return text;
}

const std::string kFirst = record(kQuestion, 12, counted("a") + kQuestion);
// Priority and weight are zero, and the port is 0x1F90, which is 8080.
const std::string kService = record(kQuestion, 33, "\0\0\0\0\x1F\x90\1h"s + kQuestion);
std::string txt(const std::string& strings) { return record(kQuestion, 16, strings); }

TEST(DNSAnswerTest, whatCanBeReadCounts) {
  // An entry is split at its first "=", a later text record replaces "a", and the service's port
  // wins over a "port" in the text.
  const std::pair<std::vector<std::string>, const char*> cases[] = {
      {{kFirst, record(kQuestion, 5, "other"), record(kQuestion, 12, counted("Büro v1.2") + kQuestion)},
       "a.t.test. Büro v1\\.2.t.test. "},
      {{txt(counted("a=1") + counted("flag") + counted("b=2=3")), kService, txt(counted("port=1") + counted("a=4"))},
       "a=4 b=2=3 port=8080 target=h.t.test. "},
      {{kService, txt(counted("=x\nk=\1c=1\1d=2") + counted("") + counted("late=1"))},
       "c=1 d=2 port=8080 target=h.t.test. "},
      {{kService, txt("\x20short=1")}, "port=8080 target=h.t.test. "},
      {{txt(counted("a=1"))}, ""},
      {{record(kQuestion, 12, "\xC0\x24"), kFirst}, "a.t.test. "},  // a name that points at itself
      {{record(kQuestion, 12, "\5ab"), kFirst}, "a.t.test. "},      // and one longer than its record
      {{kFirst, kFirst.substr(0, kFirst.size() - 1)}, "a.t.test. "},
      {{kFirst, "", "", ""}, "a.t.test. "},
  };
  for (const auto& [answers, expected] : cases) EXPECT_EQ(shown(message(answers)), expected);
}

TEST(DNSAnswerTest, hostileAnswersAreReadWithinTheirBytes) {
  // The service record comes last, so no shortened message may yield a port.
  const std::string whole = message({kFirst, txt(counted("a=1")), kService});
  for (std::size_t length = 0; length < whole.size(); ++length)
    EXPECT_EQ(shown(whole.substr(0, length)).find("port"), std::string::npos);
  // The fixed seed makes a failure repeatable.
  std::mt19937 random(161);
  for (int round = 0; round < 20000; ++round) {
    std::string bytes = whole;
    for (int change = 0; change < 3; ++change) bytes[random() % bytes.size()] = char(random());
    EXPECT_LT(shown(bytes).size(), 1000u);
  }
}

}  // namespace
