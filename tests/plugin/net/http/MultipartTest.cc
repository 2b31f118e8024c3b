/*
 * Reads and writes multipart/related messages. The reader is fed a body in pieces of chosen sizes,
 * and its root, parts and state are put into one text for comparison. The writer is checked byte
 * by byte against the message it should build. A further test makes storing a part fail by
 * limiting the size of files.
 */
#include <sys/resource.h>

#include <csignal>

#include "plugin/core/HostExceptions.h"
#include "plugin/net/http/CMultipartReader.h"
#include "plugin/net/http/CRequestWriter.h"
#include "tests/support/WithPlugin.h"

namespace {

using MultipartTest = WithPlugin;

// "root: <a>=bytes <b>=bytes"
std::string partsOf(const std::string& type, std::string_view body, size_t piece) {
  std::string found;
  const bool isRead = guarded([&] {
    CMultipartReader reader(type);
    for (size_t at = 0; at < body.size(); at += piece) reader.process(body.substr(at, piece));
    // "cut off" means that the closing delimiter has not come; parts that are already whole are
    // still listed.
    found = reader.isComplete() ? reader.getStart().utf8() + ":" : "cut off";
    for (const CEStr& name : reader.getPartNames())
      found += " " + name.utf8() + "=" + HostStream(reader.getPart(name)).readToEnd();
  });
  return isRead ? found : "refused";
}

TEST_F(MultipartTest, partsAreWhatLiesBetweenTheDelimitersHoweverTheBytesArrive) {
  // The line break before a delimiter belongs to the delimiter, so "one\r\n\r\n--B;" leaves
  // "one\r\n". "--Bx", "--B-" and "x--B" are content. Without a start parameter the first part is
  // the root. A boundary inside another parameter's quotes does not count, and the type is
  // refused.
  const struct {
    const char* type;
    std::string body;
    const char* parts;
  } cases[] = {
      {"multipart/related; Boundary=\"B;\"; start=\"<uuid:b>\"",
       "--B;\r\nContent-ID: <uuid:a>\r\n\r\none\r\n\r\n--B; \r\nX: y\r\ncontent-id:\r\n "
       "<uuid:b>\r\n\r\ntwo\r\n--B;--\r\nmore",
       "<uuid:b>: <uuid:a>=one\r\n <uuid:b>=two"},
      {"multipart/related;boundary=B", "preamble\n--B\nContent-Id: <a>\n\n--Bx\n--B-\nx--B\n--B--",
       "<a>: <a>=--Bx\n--B-\nx--B"},
      {"multipart/related; start=b; boundary=B", "--B\r\n\r\n\r\n--B\r\nContent-Id: <b>\r\n\r\n--B--", "<b>: = <b>="},
      {"multipart/related; boundary=B", "--B\r\nContent-Id: <a>\r\n\r\none\r\n--B\r\n\r\nhalf", "cut off <a>=one"},
      {"multipart/related; boundary=B", "no delimiter", "cut off"},
      {"multipart/related; type=\"boundary=B\"", "--B\r\n\r\n--B--", "refused"}};
  for (const auto& [type, body, parts] : cases)
    for (const size_t piece : {1, 2, 7, 1000}) EXPECT_EQ(partsOf(type, body, piece), parts) << piece << ": " << body;
  // A header that never ends is refused instead of being collected without limit.
  EXPECT_EQ(partsOf("multipart/related; boundary=B", "--B\r\n" + std::string(200'000, 'x'), 50'000), "refused");
}

TEST_F(MultipartTest, aFullDiskFailsTheReply) {
  rlimit before;
  getrlimit(RLIMIT_FSIZE, &before);
  // Lowers the soft limit to 1000 bytes and keeps the hard one, as a process without privileges
  // could not raise that again.
  const rlimit small{1000, before.rlim_max};
  // A write beyond the limit raises SIGXFSZ, which would end the process. Ignored, it lets the
  // write fail with an error that the reader can report.
  const auto handler = std::signal(SIGXFSZ, SIG_IGN);
  setrlimit(RLIMIT_FSIZE, &small);
  const std::string found =
      partsOf("multipart/related; boundary=B", "--B\n\n" + std::string(5000, 'x') + "\n--B--", 9000);
  // Restored before the check, since the limit would also hit files that the test program writes.
  setrlimit(RLIMIT_FSIZE, &before);
  std::signal(SIGXFSZ, handler);
  EXPECT_EQ(found, "refused");
}

TEST_F(MultipartTest, theWriterNamesItsRootAndEscapesNames) {
  CMultipartWriter writer;
  const std::string id = writer.addPart("a b\r\n", "image/png", "binary", {StreamFromData("pixels"), true});
  // The boundary is random enough to be read back from the type: 37 characters from its leading
  // hyphens on.
  const std::string type = writer.getContentType(), boundary = type.substr(type.find("----="), 37);
  // Line breaks in the name are escaped, or they would begin a new header line in the message.
  EXPECT_TRUE(id.starts_with("a%20b%0D%0A=")) << id;
  EXPECT_EQ(type, "multipart/related; type=\"text/xml\"; start=\"<" + id + ">\"; boundary=\"" + boundary + '"');
  EXPECT_EQ(writer.getStream().readToEnd(),
            "\r\n--" + boundary + "\r\nContent-Id: <" + id +
                ">\r\nContent-Transfer-Encoding: binary\r\nContent-Type: image/png\r\n\r\n"
                "pixels\r\n--" +
                boundary + "--\r\n");
}

}  // namespace
