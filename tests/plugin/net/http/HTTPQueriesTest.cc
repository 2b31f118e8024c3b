/*
 * Sends requests through the simple query functions to a server that answers with the verb, body
 * and headers it received, so one text shows what was sent. The callback adds the bytes and the
 * end to the same text. A second test makes the body fail while it is being read.
 */
#include "host/net/requests/RequestFiles.h"
#include "plugin/core/HostStream.h"
#include "plugin/net/http/HTTPQueries.h"
#include "tests/support/CannedServer.h"
#include "tests/support/WithPlugin.h"

using HTTPQueriesTest = WithPlugin;

TEST_F(HTTPQueriesTest, eachSendsWhatItSaysAndHearsTheEnd) {
  const CannedServer server([](const CannedServer::Request& got) {
    return CannedServer::reply(200, got.verb + " " + got.body + " " + got.header("Content-Type") + " " +
                                        got.header("SOAPAction") + " " + got.header("Accept-Language") + " " +
                                        got.header("X"));
  });
  // The Accept-Language header follows from this setting: de_CH becomes de-CH.
  setenv("LC_ALL", "de_CH.UTF-8", 1);
  std::string heard;
  const QueryProcedure hear = [&](int32_t status, std::string_view bytes, int32_t error) {
    // A call without bytes marks the end and adds the error, or the status if there is none, after
    // a bar.
    heard += bytes.empty() ? "|" + std::to_string(error ? error : status) : std::string(bytes);
    return true;
  };
  const auto outcome = [&](bool isStarted) {
    // Asynchronous requests have to be finished before the text is read; the exchange then empties
    // it for the next one.
    viewer::finishRequests();
    return isStarted ? std::exchange(heard, "") : "not started";
  };
  const auto body = [] { return HostStream(StreamFromData("b")); };
  const std::string url = server.url();
  EXPECT_EQ(outcome(simpleGet({}, url, hear, {{"X", 1}})), "GET    de-CH 1|200");
  EXPECT_EQ(outcome(simpleAsyncGet({}, url, hear)), "GET    de-CH |200");
  EXPECT_EQ(outcome(simpleAsyncRequest({}, url, "REPORT", body().get(), hear)), "REPORT b   de-CH |200");
  EXPECT_EQ(outcome(simpleAsyncPut({}, url, body().get(), hear)), "PUT b text/xml   |200");
  // The action is sent in quotation marks, and the empty action in the next call still sends the
  // bare pair.
  EXPECT_EQ(outcome(simpleAsyncPost({}, url, body().get(), hear, "go")), "POST b text/xml \"go\"  |200");
  EXPECT_EQ(outcome(simplePost({}, url, body().get(), hear, "")), "POST b text/xml \"\"  |200");
  // No server answers on this port, so the end carries an error code instead of a status.
  EXPECT_EQ(outcome(simpleAsyncGet({}, "http://127.0.0.1:1/", hear)), "|-8");
  EXPECT_EQ(outcome(simpleAsyncGet({kNoEFSClient}, url, hear)), "not started");
  unsetenv("LC_ALL");
}

TEST_F(HTTPQueriesTest, aBodyThatBreaksOffIsNeverSent) {
  const CannedServer server([](auto&) { return CannedServer::reply(204); });
  // Delivers two full pieces and fails on the third call, so the error comes after some of the
  // body has been read.
  const HostStream broken(NewReadStream([calls = 0](char*, int32_t size) mutable { return ++calls < 3 ? size : -1; }));
  EXPECT_FALSE(simplePost(
      {}, server.url(), broken.get(), [](auto...) { return true; }, ""));
  EXPECT_TRUE(server.requests().empty());
}
