// Scripts that speak to servers, run by the viewer's --script.
#include <random>

#include "host/api/SOAP.h"
#include "host/net/requests/RequestFiles.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/net/soap/CSOAPExchange.h"
#include "synchronizer/shared/credentials/CredentialStore.h"
#include "tests/plugin/net/ViewerProgram.h"
#include "tests/support/CannedServer.h"
#include "tests/support/DAVServer.h"
#include "tests/support/DocumentedExamples.h"
#include "tests/support/WithPlugin.h"

namespace {

using WebServicesTest = WithPlugin;

// The address goes between single quotes unescaped, so it must hold no single quote itself.
std::string at(const std::string& url) { return "var url = '" + url + "';"; }

// The prefix `e` bound here is also what the fault texts in later tests rely on. Header and body
// go in as raw XML, so callers escape what needs escaping, and an empty header still leaves its
// element in place.
std::string envelope(const std::string& body, const std::string& header = "") {
  return "<e:Envelope xmlns:e='http://schemas.xmlsoap.org/soap/envelope/'><e:Header>" + header + "</e:Header><e:Body>" +
         body + "</e:Body></e:Envelope>";
}

// The bytes, and a script that has them in `hex`, makes streams of them with bytes(), and compares with same().
std::pair<std::string, std::string> randomBytes() {
  std::string bytes(300'000, '\0'), hex;
  // The generator has its default seed, so each run gets the same bytes and a failure can be
  // repeated.
  std::ranges::generate(bytes, std::minstd_rand());
  // The tail looks like the start of a multipart delimiter. A parser that stops at a line break
  // and two dashes, without comparing the boundary, would cut the attachment short.
  bytes += "\r\n--\r\n";
  // The byte is unsigned so that the shift gives an index from 0 to 15. The high half comes first:
  // 13 becomes "0d". The digits are lower case, while streamEncode gives capitals, which is why
  // same() lowers its text before comparing.
  for (const unsigned char byte : bytes) hex += {"0123456789abcdef"[byte >> 4], "0123456789abcdef"[byte & 15]};
  return {bytes, "var hex = '" + hex + R"(';
    function bytes() { return Net.streamDecode(Net.streamFromString(hex), "hex") }
    function same(stream) { return Net.stringFromStream(Net.streamEncode(stream, "hex")).toLowerCase() == hex })"};
}

// Calls a service first waiting, then through handlers. With asyncHandler set, subtract(1, 3)
// returns undefined at once, and that is said before the handler gets -2. The handler then calls
// refuse, whose fault arrives as an error object and not as an exception, so the order of the
// output also proves the order of events.
TEST_F(WebServicesTest, anRPCServiceIsCalledByItsDescription) {
  const TestServer service = TestServer::encodedSOAP();
  EXPECT_EQ(
      runScript(at(service.url()) + R"(
    var sums = SOAP.connect(url + "?wsdl");
    say(sums.subtract(10, 3));
    try { sums.refuse() } catch (e) { say([e.name, e.message, e.faultCode, e.faultActor, e.faultDetail]) }
    say(Net.SOAP.request({cURL: url, oRequest: {"urn:test:same": {value: ["Zoë 😀", true]}}, cVersion: "1.2"})
        ["urn:test:sameResponse"]["return"]);
    sums.subtract.asyncHandler = sums.refuse.asyncHandler = {response: function (result, name, error) {
      say(error.type ? [error.type, error.error, error.faultCode] : result);
      if (!error.type) sums.refuse();
    }};
    say(sums.subtract(1, 3));)"),
      R"(7|["SOAPError","Out of stock","SOAP-ENV:Server","urn:warehouse",{"detail":"Ask on Monday"}]|["Zoë 😀",true]|)"
      R"(undefined|-2|["SOAPError","Out of stock","SOAP-ENV:Server"]|)");
}

// Arguments may come as an object or as ready XML text. Two greetings come back as an array, a
// single one as an object with the element's name. The value "many" is no number, and the fault
// the server gives for it reaches the script as an exception. The last call has a handler and says
// the qualified name of the first item in the message.
TEST_F(WebServicesTest, aDocumentServiceIsCalledByItsDescription) {
  const TestServer service = TestServer::literalSOAP();
  EXPECT_EQ(
      runScript(at(service.url()) + R"(
    var greetings = SOAP.connect(url + "?wsdl");
    say(greetings.greet({name: "Zoë", times: 2}));
    say(greetings.greet("<name>Ann</name><times>1</times>"));
    tell(function () { return greetings.greet({times: "many"}) });
    var call = {cURL: url, oRequest: {greet: {name: "A", times: 1}}, bEncoded: false, cNamespace: "urn:greetings"};
    call.cResponseStyle = "XML";
    say(/>Hello, A</.test(SOAP.stringFromStream(SOAP.request(call))));
    call.cResponseStyle = "Message";
    call.oAsync = {response: function (result) { say(result[0].soapName) }};
    SOAP.request(call);)"),
      R"(["Hello, Zoë","Hello, Zoë"]|{"string":"Hello, Ann"}|SOAPError soap11env:Client.SchemaValidationError|true|)"
      "urn:greetings:greetResponse|");
}

// The description carries script in two places: its address would say 1 and a parameter's name
// would say 2. Neither number may appear in the output; what comes out are the errors for the
// unusable address, the method called without its object, and the three places that give no
// description.
TEST_F(WebServicesTest, nothingInADescriptionIsRun) {
  const CannedServer server([](const CannedServer::Request& got) {
    if (got.path == "/page") return CannedServer::reply(200, "<html/>");
    // The body is a well-formed description, so only the status 404 can make connect refuse it.
    if (got.path == "/missing")
      return CannedServer::reply(404, "<definitions xmlns='http://schemas.xmlsoap.org/wsdl/'/>");
    std::string text = viewer::readWholeFile(MARQEL_SOURCE "/tests/fixtures/services/encoded.wsdl");
    // The count 5 is the length of {URL}. The quotes are written as entities to keep the attribute
    // well-formed, and become real quotes once the XML is parsed. If the fixture loses this
    // placeholder, find gives npos and replace throws.
    text.replace(text.find("{URL}"), 5, "file:///&quot;+say(1)+&quot;");
    text.replace(text.find("minuend"), 7, "a){say(2)};(function(b");
    return CannedServer::reply(200, text);
  });
  EXPECT_EQ(runScript(at(server.url()) + R"(
    var service = SOAP.connect(url), loose = service.subtract;
    tell(function () { return service.subtract(1, 2) });
    tell(function () { return loose(1, 2) });
    [url + "page", url + "missing", "http://127.0.0.1:1/"].forEach(function (one) {
      tell(function () { return SOAP.connect(one) });
    });)"),
            "Error 5|Error 13|Error 1|Error 8|Error 8|");
}

// Each step starts in the handler of the one before: PUT, GET, a new annotation, then a GET
// without the log-in. That last one must fail with 401, so a log-in given for one request does not
// serve the next. The saved file can hold the annotation only if saving waits for the whole chain.
TEST_F(WebServicesTest, bytesGoToAServerAndComeBackBeforeTheSave) {
  const DAVServer server;
  const auto [bytes, script] = randomBytes();
  EXPECT_EQ(runScript(at(server.secureURL("digest/bytes")) + script + R"(
    var doc = this, logIn = {Username: "ann", Password: "s3cret"};
    Net.HTTP.request({cVerb: "put", cURL: url, oRequest: bytes(), oAuthenticate: logIn, oHandler: {
      response: function (reply, name, error) {
        say(error);
        Net.HTTP.request("GET", url, undefined, {response: function (reply) {
          say(same(reply));
          doc.addAnnot({type: "Text", page: 0, contents: "fetched"});
          Net.HTTP.request("GET", url, undefined, {response: function (reply, name, error) { say([reply.type, error.error]) }});
        }}, logIn);
      }}});)",
                      "--save " + server.url("saved.pdf") + " " MARQEL_SAMPLES "/welcome.pdf"),
            "{}|true|[\"NetworkError\",401]|");
  // Compared inside EXPECT_TRUE because EXPECT_EQ would print 300,000 bytes on a failure.
  EXPECT_TRUE(server.get("digest/bytes") == bytes);
  // Opens the saved file in a second run, straight from the server, so that the annotation is
  // known to be in the file and not just in the first run's memory.
  EXPECT_EQ(
      runScript("this.syncAnnotScan(); say(this.getAnnots().some(function (a) { return a.contents == 'fetched' }))",
                server.url("saved.pdf")),
      "true|");
}

// Runs the first script example of the documentation against a local server, so a change to that
// page can break this test. With no example, at(0) throws, and with no Net.HTTP in it, substr
// does.
TEST_F(WebServicesTest, theDocumentedUploadIsSent) {
  const DAVServer server;
  server.put("team/plan.txt", "");
  const std::string example =
      examplesIn("docs/network.md", "js", {{"https://server/", server.url()}}).at(0);  // its shop is a stranger's
  // What stands before the first Net.HTTP is left out, since it would speak to another server.
  EXPECT_EQ(runScript(example.substr(example.find("Net.HTTP"))), "sent|");
  EXPECT_EQ(server.get("team/note.txt"), "Grüße");
}

TEST_F(WebServicesTest, aHandlerThatThrowsFailsTheRunAndNothingIsSaved) {
  const std::string copy = viewer::temporaryPlatformPath(".pdf");
  const std::string output =
      runScript("Net.HTTP.request('GET', 'http://127.0.0.1:1/', undefined, {response: function () { null.half }})",
                "--save " + copy + " " MARQEL_SAMPLES "/welcome.pdf");
  // The text from the first bar on must be just the exit code, which shows that the script said
  // nothing. The parts are tested in this order so that substr is reached only when the message
  // was found.
  EXPECT_TRUE(output.starts_with("marqel-viewer: ") && output.find(".js:5: TypeError") != output.npos &&
              output.substr(output.find('|')) == "|exit 1")
      << output;
  EXPECT_FALSE(std::filesystem::exists(copy));
}

// The flood comes first on purpose: connecting to it is refused with Error 14, and the ordinary
// description must still work afterwards in the same run, which it could not if the refused one
// had used up the names.
TEST_F(WebServicesTest, aDescriptionCannotUseUpTheNamesOfMethods) {
  const CannedServer server([](const CannedServer::Request& got) {
    std::string text = viewer::readWholeFile(MARQEL_SOURCE "/tests/fixtures/services/encoded.wsdl"), more;
    // The path is part of the loop's condition, so for other paths `more` stays empty and the
    // insertion changes nothing.
    for (int i = 0; got.path == "/flood" && i < 33'000; ++i) more += "<operation name='o" + std::to_string(i) + "'/>";
    return CannedServer::reply(200, text.insert(text.rfind("</binding>"), more));
  });
  EXPECT_EQ(runScript(at(server.url()) + R"(
    tell(function () { return typeof SOAP.connect(url + "flood") });
    say(typeof SOAP.connect(url).subtract);)"),
            "Error 14|function|");
}

// Both servers ask for Basic with the same realm, and a log-in is stored for each under its https
// address. The first is asked over https and gives the file; the second is asked over http and
// must see no Authorization header, so the scheme has to count when a log-in is looked up.
TEST_F(WebServicesTest, aLogInKeptForHTTPSNeverGoesOutInTheClear) {
  const DAVServer secure;
  secure.put("basic/a", "a");
  const CannedServer impostor(
      [](auto&) { return CannedServer::reply(401, "", "WWW-Authenticate: Basic realm=basic\r\n"); });
  for (const std::string& url : {secure.secureURL(), impostor.url().insert(4, "s")}) {
    sec::Credential credential(URIReference(url), "basic");
    credential.userName = DAVServer::kUser;
    credential.password = DAVServer::kPassword;
    sec::CredentialStore().addCredential(credential);
  }
  // On success the error object has no `error`, so the script says the text of the reply; on
  // failure it says the status.
  for (const auto& [url, outcome] : {std::pair{secure.secureURL("basic/a"), "a|"}, {impostor.url(), "401|"}})
    EXPECT_EQ(runScript(at(url) + R"(
      Net.HTTP.request("GET", url, undefined, {response: function (reply, name, error) {
        say(error.error || Net.stringFromStream(reply)) }});)"),
              outcome);
  for (const CannedServer::Request& got : impostor.requests()) EXPECT_EQ(got.header("Authorization"), "");
}

// The reply refers to one part from two elements, and both must give the full bytes, so reading
// one stream may not use up the other. The same call is made waiting and with a handler, and both
// requests are then checked as the server received them.
TEST_F(WebServicesTest, anAttachmentGoesBothWaysWaitingAndNot) {
  const auto [bytes, script] = randomBytes();
  const CannedServer server([&bytes](auto&) {
    return CannedServer::reply(200,
                               "--B\r\nContent-ID: <uuid:root>\r\n\r\n" +
                                   envelope("<r><a href='cid:uuid:file'/><b href='cid:uuid:file'/></r>") +
                                   "\r\n--B\r\nContent-ID: <uuid:file>\r\n\r\n" + bytes + "\r\n--B--\r\n",
                               "Content-Type: Multipart/Related; boundary=B; type=\"text/xml\"\r\n");
  });
  EXPECT_EQ(runScript(at(server.url()) + script + R"(
    function check(result) { say(same(result.r.a) && same(result.r.b)) }
    function request() { return {"urn:t:store": {file: {soapAttachment: true, soapValue: bytes()}}} }
    check(SOAP.request(url, request()));
    SOAP.request(url, request(), {response: check});)"),
            "true|true|");
  // A fatal check, since the loop below would pass without looking at anything if no request had
  // come.
  ASSERT_EQ(server.requests().size(), 2u);
  for (const CannedServer::Request& got : server.requests()) {
    // The 10 is the length of the text searched for, so the name begins just behind "cid:" and
    // runs to the closing quote.
    const size_t reference = got.body.find("href=\"cid:") + 10;
    const std::string id = got.body.substr(reference, got.body.find('"', reference) - reference);
    EXPECT_TRUE(id.starts_with("file=")) << id;
    // The name in the reference must be that of the part, and the bytes must follow the part's
    // headers unchanged, directly up to the next delimiter.
    EXPECT_NE(got.body.find("Content-Id: <" + id +
                            ">\r\nContent-Transfer-Encoding: binary\r\n"
                            "Content-Type: application/octet-stream\r\n\r\n" +
                            bytes + "\r\n------="),
              std::string::npos);
  }
}

// The server sends body and content type back as they came, so the request is its own reply and
// both directions are tested at once. The attachment leaves as "photo" and returns under its
// content id, which begins with "<photo=" and goes on with a part the test does not fix.
TEST_F(WebServicesTest, inTheXMLStyleAttachmentsGoByName) {
  const CannedServer mirror([](const CannedServer::Request& got) {
    return CannedServer::reply(200, got.body, "Content-Type: " + got.header("Content-Type") + "\r\n");
  });
  CAgg record = CAgg::HSAtomMap{{URL_K, mirror.url()}, {request_K, CAgg::Map{{"a", 1}}}, {messageStyle_K, XML_K}};
  record[attachments_K]["photo"] = CAgg(StreamFromData("pixels"), true);
  ASSERT_TRUE(processRequest(record));
  std::string photo;
  // If no name fits, `photo` stays empty and the comparison below fails.
  for (auto& [name, stream] : record[attachments_K].toMap())
    if (name.startsWith("<photo=")) ReadToEnd(stream.toHSStm(), photo);
  EXPECT_EQ(photo, "pixels");
}

// Each reply is fetched twice, waiting and then with a handler, and the next case starts only
// inside that handler. A handler called twice or not at all would therefore shift or cut the
// output. The two columns differ just for the fault: the exception is shown by its code C, the
// handler's error by its text S.
TEST_F(WebServicesTest, everyFailureIsToldOnceWaitingAndNot) {
  const std::string whole = envelope("<r>x</r>"), multipart = "Content-Type: multipart/related";
  const struct {
    std::string reply;
    std::string waiting, notWaiting;
  } cases[] = {
      {CannedServer::reply(200, whole), R"({"r":"x"})", R"({"r":"x"})"},
      {CannedServer::reply(202), "undefined", "undefined"},
      {CannedServer::reply(200, "x"), "SOAPError 2", "SOAPError 2"},
      {CannedServer::reply(200, whole.substr(0, whole.size() - 13)), "SOAPError 3", "SOAPError 3"},
      {CannedServer::reply(200, "<html/>"), "SOAPError 0", "SOAPError 0"},
      {"HTTP/1.1 200 OK\r\nContent-Length: 999\r\n\r\n" + whole, "NetworkError -9", "NetworkError -9"},
      {CannedServer::reply(200, std::string(129 << 20, ' ')), "NetworkError -12", "NetworkError -12"},
      {CannedServer::reply(302, "", "Location: /\r\n"), "NetworkError 302", "NetworkError 302"},
      {CannedServer::reply(404, whole), "NetworkError 404", "NetworkError 404"},
      {CannedServer::reply(500, whole), "NetworkError 500", "NetworkError 500"},
      {CannedServer::reply(502, "<html/>"), "NetworkError 502", "NetworkError 502"},
      {CannedServer::reply(503, "busy"), "NetworkError 503", "NetworkError 503"},
      {CannedServer::reply(500, envelope("<e:Fault><faultcode>C</faultcode><faultstring>S</faultstring></e:Fault>")),
       "SOAPError C", "SOAPError S"},
      {CannedServer::reply(200, "--B\r\n\r\n" + whole + "\r\n--B--", multipart + "\r\n"), "NetworkError -9",
       "NetworkError -9"},
      {CannedServer::reply(200, "--B\r\n\r\n" + whole + "\r\n--B\r\n\r\nha", multipart + ";boundary=B\r\n"),
       "NetworkError -9", "NetworkError -9"}};
  // The path is the index: "/3" gives cases[3]. The replies are held by reference, so `cases` must
  // be declared before the server and outlive it.
  const CannedServer server(
      [&](const CannedServer::Request& got) { return cases[std::stoi(got.path.substr(1))].reply; });
  std::string expected;
  for (const auto& each : cases) expected += each.waiting + "|" + each.notWaiting + "|";
  EXPECT_EQ(runScript(at(server.url()) + "var count = " + std::to_string(std::size(cases)) + R"(;
    (function next(i) {
      if (i == count) return;
      tell(function () { return SOAP.request(url + i, {a: 1}) });
      SOAP.request(url + i, {a: 1}, {response: function (result, name, error) {
        say(error.type ? error.type + " " + error.error : result);
        next(i + 1);
      }});
    })(0);)"),
            expected);
}

// The first five are refused with an exception before anything is sent. The last three have a
// handler: it is told before request returns, so its line comes ahead of the "undefined" that tell
// says for the return value.
TEST_F(WebServicesTest, whatCannotBeSentIsRefusedOrTold) {
  const CannedServer server([](auto&) { return CannedServer::reply(500); });
  EXPECT_EQ(runScript(at(server.url()) + R"(
    var handler = {response: function (result, name, error) { say(error.type + " " + error.error) }};
    [function () { SOAP.request("ftp://127.0.0.1/", {}) },
     function () { SOAP.request({cURL: url, oRequest: {}, cVersion: "2"}) },
     function () { SOAP.request({cURL: url, oRequest: {}, cRequestStyle: "RawPost"}) },
     function () { Net.HTTP.request("FETCH", url) },
     function () { Net.HTTP.request("PUT", url, "no stream") },
     function () { SOAP.response("http://127.0.0.1:1/", {}) },
     function () { SOAP.request(url, {a: {soapValue: 1}}, handler) },
     function () { Net.HTTP.request("GET", "http://a b/", undefined, handler) },
     function () { Net.HTTP.request("PUT", url, {read: function () { throw "broken" }}, handler) }].forEach(tell);)"),
            "Error 5|Error 5|Error 5|Error 5|Error 5|NetworkError -8|SOAPError 0|undefined|NetworkError -2|undefined|"
            "NetworkError -2|undefined|");
  // The server would answer 500 to anything, but it must not have been asked at all.
  EXPECT_TRUE(server.requests().empty());
}

// A fault gives its faultstring as the text, both in the exception and in the handler's error. An
// HTTP status without a fault gets a sentence made of the code and its reason.
TEST_F(WebServicesTest, anErrorHasATextThatSaysWhatTheServerAnswered) {
  const std::string fault = envelope("<e:Fault><faultcode>C</faultcode><faultstring>Sold out</faultstring></e:Fault>");
  const CannedServer server([&](const CannedServer::Request& got) {
    return got.verb == "PUT" ? CannedServer::reply(423) : CannedServer::reply(500, fault);
  });
  EXPECT_EQ(runScript(at(server.url()) + R"(
    try { SOAP.request(url, {a: 1}) } catch (e) { say(String(e)) }
    var next = {response: function (result, name, error) { say(error.text) }};
    SOAP.request(url, {a: 1}, {response: function (result, name, error) {
      say(error.text);
      Net.HTTP.request("PUT", url, Net.streamFromString("x"), next);
    }});)"),
            "SOAPError: Sold out|Sold out|The server has answered: 423 Locked|");
}

// Line breaks are put into an action, cookie, content type and header name, and none may start a
// header X of its own. The header object passed in loses its old entry and receives the reply's.
// SOAP.response ignores the 500 from /oneway, and once wireDump is on, the body of the raw request
// and its reply are written out.
TEST_F(WebServicesTest, theServerGetsWhatTheScriptSays) {
  const CannedServer server([](const CannedServer::Request& got) {
    if (got.path == "/a.pdf") return CannedServer::reply(200, viewer::readWholeFile(MARQEL_SAMPLES "/welcome.pdf"));
    return CannedServer::reply(got.path == "/oneway" ? 500 : 200,
                               got.path == "/raw" || got.path == "/text" ? "pong" : envelope("<r/>", "<h>1</h>"));
  });
  EXPECT_EQ(runScript(at(server.url()) + R"(
    var header = {old: 1};
    SOAP.request({cURL: url + "call", oRequest: {}, cAction: "a\r\nX: 1", oRespHeader: header, oReqHeader: {token: "t"},
                  oAuthenticate: {Cookies: "c=1\nX: 1"}, cContentType: "text/xml\r\nX: 1"});
    say(header);
    say(SOAP.response(url + "oneway", {}));
    SOAP.request({cURL: url + "text", oRequest: "Grüße 😀", cRequestStyle: "RawPost"});
    tell(function () { SOAP.request({cURL: url + "none", oRequest: {a: 1}, cRequestStyle: "RawPost"}) });
    SOAP.wireDump = true;
    SOAP.request({cURL: url + "raw", oRequest: Net.streamFromString("ping"), cRequestStyle: "RawPost"});
    Net.HTTP.request({cVerb: "propfind", cURL: url + "plain",
                      aHeaders: [{name: "Depth", value: "0\r\n"}, {name: "Y: 1\r\nX", value: 1}, {value: 2}]});)",
                      server.url("a.pdf")),
            R"({"h":"1"}|undefined|Error 5||ping||pong|)");
  // Keyed by path, so a later request to the same path would replace an earlier one; each call in
  // the script therefore has its own.
  std::map<std::string, CannedServer::Request> got;
  for (const auto& request : server.requests()) {
    got[request.path] = request;
    EXPECT_EQ(request.header("X"), "") << request.head;
  }
  // Only the line breaks are dropped: "a\r\nX: 1" arrives as "aX: 1" within the quotes of the
  // action.
  EXPECT_EQ(got["/call"].header("SOAPAction") + got["/call"].header("Cookie"), "\"aX: 1\"c=1X: 1");
  EXPECT_NE(got["/call"].body.find(">t</token>"), std::string::npos);
  // Without an action the header is still sent, as an empty pair of quotes.
  EXPECT_EQ(got["/oneway"].header("SOAPAction") + got["/oneway"].header("Content-Type"), "\"\"text/xml; charset=UTF-8");
  EXPECT_EQ(got["/raw"].verb + got["/raw"].body + got["/raw"].header("SOAPAction"), "POSTping");
  EXPECT_EQ(got["/text"].body, "Grüße 😀");
  EXPECT_FALSE(got.contains("/none"));
  EXPECT_EQ(got["/plain"].verb + got["/plain"].header("Depth"), "PROPFIND0");
}

// "6Q==" decodes to the single byte E9, which is not UTF-8 and is read as Latin-1 é. Unknown
// encodings give null, but an unknown digest throws. stripNS also goes into arrays and needs no
// colon: "urn:ac" becomes "c", while "urn:a" stays whole because nothing would be left of it.
TEST_F(WebServicesTest, textsAndStreamsAreConverted) {
  EXPECT_EQ(runScript(R"(
    function of(text) { return Net.streamFromString(text) }
    function hex(stream) { return Net.stringFromStream(Net.streamEncode(stream, "hex")) }
    say([hex(of("é€")), SOAP.stringFromStream(of("€😀")), Net.stringFromStream(Net.streamDecode(of("6Q=="), "base64"))]);
    say([Net.stringEncode("<😀>"), Net.stringEncode("<", "html"), Net.streamEncode(of(""), "rot13")]);
    say([hex(Net.streamDigest(of("abc"), "SHA1")), hex(Net.streamDigest(of(""), "MD5"))]);
    tell(function () { Net.streamDigest(of(""), "CRC") });
    say(SOAP.stripNS({"urn:a:b": [{"urn:ac": 1, "urn:a": 2}]}, "urn:a"));)"),
            R"(["C3A9E282AC","€😀","é"]|["&lt;&#128512;&gt;",null,null]|)"
            R"(["A9993E364706816ABA3E25717850C26C9CD0D89D","D41D8CD98F00B204E9800998ECF8427E"]|Error 14|)"
            R"({"b":[{"c":1,"urn:a":2}]}|)");
}

// The first loop nests 100,000 encoders and has to end in an exception. The second puts a script
// object between the streams at every eighth step, 1,000 in all, so that the chain passes through
// script and back. Whether its read works or throws is left open; the viewer only has to survive
// it.
TEST_F(WebServicesTest, streamsCannotBePiledUpWithoutEnd) {
  EXPECT_EQ(runScript(R"(
    function attempt(work) { try { work(); say("done") } catch (e) { say("refused") } }
    function wrapped(stream) { return {read: function (count) { return stream.read(count) }} }
    attempt(function () {
      for (var i = 0, s = Net.streamFromString("x"); i < 100000; ++i) s = Net.streamEncode(s, "hex");
      s.read(1);
    });
    for (var i = 0, s = Net.streamFromString(""); i < 8000; ++i) s = Net.streamDecode(i % 8 ? s : wrapped(s), "hex");
    try { s.read(1) } catch (e) {}
    say("alive");)"),
            "refused|alive|");
}

// The server never answers, so the request is still open when the script throws. The viewer must
// end without waiting for it and without calling the handler.
TEST_F(WebServicesTest, theViewerQuitsWithRequestsUnderWay) {
  const CannedServer server([](auto&) { return CannedServer::kSilence; });
  const std::string output = runScript(at(server.url()) + R"(
    Net.HTTP.request("GET", url, undefined, {response: function () { say("called") }});
    throw "the end";)");
  EXPECT_TRUE(output.ends_with("the end|exit 1") && output.find("called") == output.npos) << output;
}

// Uses the C++ calls in place of the script. A failed connection here is no exception: the
// returned cabinet has an "error" entry with a text.
TEST_F(WebServicesTest, otherPluginsCallThroughTheTable) {
  const TestServer service = TestServer::encodedSOAP();
  const HSCabinetOwner body = CAgg2HSCab(CAgg::Map{{"urn:test:same", CAgg::Map{{"value", 7}}}});
  // The owner of the response lives until the end of the expression, so the conversion is done
  // before the cabinet is released.
  const auto call = [&](const std::string& url) {
    return HSCab2CAgg(HSCabinetOwner(SOAP::request(url.c_str(), body.get())).get());
  };
  EXPECT_EQ(call(service.url())["urn:test:sameResponse"]["return"].toHSInt32(), 7);
  EXPECT_EQ(call("http://127.0.0.1:1/")["error"]["text"].toEStr().utf8(),
            "There was a problem connecting to the server");

  std::vector<CAgg> heard;
  // The callback is a plain function without captures, so the vector travels through the void
  // pointer. `heard` must stay alive until finishRequests has returned.
  SOAP::requestAsync(
      service.url().c_str(), body.get(),
      [](HSCabinet response, void* all) { static_cast<std::vector<CAgg>*>(all)->push_back(HSCab2CAgg(response)); },
      &heard);
  viewer::finishRequests();
  // Demands exactly one answer, equal to that of the waiting call.
  EXPECT_EQ(heard, std::vector<CAgg>(1, call(service.url())));
  // A character that may not stand in a name becomes an underscore and four hex digits: the colon
  // is 003a and é is 00e9. Decoding brings back the original text.
  const CHSText key = CHSText::adopt(SOAP::encodeString(CHSText("a:é").get()));
  EXPECT_EQ(key.utf8() + CHSText::adopt(SOAP::decodeString(key.get())).utf8(), "a_003a_00e9a:é");
}

}  // namespace
