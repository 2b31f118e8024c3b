/*
 * Sends messages built by the SOAP writers to a running test service, or reads them straight back,
 * and checks what the readers make of the answers. A message goes from the writer through a file
 * to curl, and what curl prints is parsed into a CAgg tree for a reader. Cases that no service
 * would produce are written as XML text inside an envelope instead. Errors and faults are read
 * from the reader after readBody, which must therefore run first.
 */
#include <cmath>
#include <filesystem>
#include <random>

#include "host/core/files/Files.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/xml/soap/CSOAPReader.h"
#include "tests/plugin/xml/XMLText.h"
#include "tests/support/TestServer.h"

namespace {

class SOAPTest : public WithPlugin {};

// Answers what the command prints for that input, which it finds in the file "$1".
std::string outputOf(const std::string& command, const std::string& input) {
  const std::string in = viewer::temporaryPlatformPath(), out = viewer::temporaryPlatformPath();
  viewer::writeWholeFile(in, input, false);
  // The shell sees, for instance, "set -- IN; curl ... @$1 > OUT", so $1 is the input file. The
  // paths are not quoted and must hold no blanks, and the redirection covers just the last command
  // of a list.
  EXPECT_EQ(std::system(("set -- " + in + "; " + command + " > " + out).c_str()), 0) << command;
  return viewer::readWholeFile(out);
}

CAgg answerOf(const TestServer& service, CSOAPWriter& writer) {
  const std::string message = HostStream(writer.writeMessage()).readToEnd();
  // The proxy option keeps a local service reachable whatever the environment says. The empty
  // Expect header stops curl from waiting for a "100 Continue" before a large body, and
  // --data-binary sends line ends unchanged.
  return treeOf(outputOf(
      "curl -s --noproxy '*' -H 'Content-Type: text/xml' -H Expect: --data-binary @$1 " + service.url(), message));
}

// Calls a function in the namespace "urn:test:" with the argument as its one parameter, "value".
CAgg call(const TestServer& service, SOAPVersion version, const std::string& function, CAgg argument) {
  CEncodedSOAPWriter writer({}, CAgg::Map{{"urn:test:" + function, CAgg::Map{{"value", argument}}}});
  writer.setVersion(version);
  return answerOf(service, writer);
}

// The body is a map from the response element to its parts. Its name differs by function, so the
// first entry is taken, whatever it is called. An empty body gives an empty value.
CAgg resultOf(CAgg answer) {
  CEncodedSOAPReader reader(std::move(answer));
  CAgg body = reader.readBody(nullptr);
  EXPECT_FALSE(reader.hasError() || reader.hasFault()) << reader.getFaultString().utf8();
  return body.toMap().empty() ? CAgg() : body.toMap().begin()->second["return"];
}

// The body text may use the prefixes e, c and i, which are declared here.
CAgg envelope(const std::string& body) {
  return treeOf(
      "<e:Envelope xmlns:e='http://schemas.xmlsoap.org/soap/envelope/' "
      "xmlns:c='http://schemas.xmlsoap.org/soap/encoding/' xmlns:i='http://www.w3.org/2001/XMLSchema-instance'>"
      "<e:Body>" +
      body + "</e:Body></e:Envelope>");
}

TEST_F(SOAPTest, valuesComeBackFromARealService) {
  const TestServer service = TestServer::encodedSOAP();
  // One mebibyte from a generator with its default seed, so the bytes are the same in each run.
  std::string bytes(1 << 20, '\0');
  std::ranges::generate(bytes, std::minstd_rand());
  // Includes an infinite number, characters that need escaping, and a carriage return, which an
  // XML parser turns into a line feed unless it was written as a character reference.
  const CAgg values[] = {
      42,
      1e-9,
      HUGE_VAL,
      true,
      "Zoë & <Ελένη> 😀\r",
      CAgg::Vector{1, 2, 3},
      CAgg::Vector{1, "two"},
      CAgg::Map{{"name", "Ann"}, {"address", CAgg::Map{{"number", 7}, {"floors", CAgg::Vector{0.5}}}}}};
  for (const SOAPVersion version : {SOAPVersion::k11, SOAPVersion::k12}) {
    SCOPED_TRACE(int(version));
    // Goes by reference because the failure message computes the index of the value from its
    // address.
    for (const CAgg& value : values)
      EXPECT_EQ(resultOf(call(service, version, "same", value)), value) << &value - values;
    const HSTimeRec date{2006, 11, 6, 8, 49, 37, 250, 1, 11};
    EXPECT_EQ(resultOf(call(service, version, "sameDate", date)), CAgg(date));
    // Compared inside EXPECT_TRUE, so a failure does not print a megabyte.
    EXPECT_TRUE(bytesOf(resultOf(call(service, version, "sameBytes", {StreamFromData(bytes), true}))) == bytes);
    EXPECT_EQ(resultOf(call(service, version, "twice", {})), CAgg(CAgg::Vector(2, CAgg::Map{{"name", "shared"}})));

    CEncodedSOAPReader refusal(call(service, version, "refuse", {}));
    refusal.readBody(nullptr);
    EXPECT_EQ(refusal.getSOAPVersion(), version);
    EXPECT_TRUE(refusal.hasFault());
    EXPECT_EQ(refusal.getFaultString(), "Out of stock");
    // SOAP 1.2 calls the code "Receiver" where 1.1 says "Server". The code may carry a namespace
    // in front, hence the look at its end.
    EXPECT_TRUE(refusal.getFaultCode().utf8().ends_with(version == SOAPVersion::k11 ? "Server" : "Receiver"));
    // The detail element has no namespace in 1.1 but belongs to the envelope's in 1.2, and the key
    // shows it.
    const char* detail = version == SOAPVersion::k11 ? "detail" : "http://www.w3.org/2003/05/soap-envelope:Detail";
    EXPECT_EQ(refusal.getFaultDetail()[detail], CAgg("Ask on Monday"));
  }
}

TEST_F(SOAPTest, aLiteralAnswerHasThreeForms) {
  const TestServer service = TestServer::literalSOAP();
  CLiteralSOAPWriter writer({}, CAgg::Map{{"greet", CAgg::Map{{"name", "Zoë & Co"}, {"times", 2.0}}}});
  writer.setDefaultNS("urn:greetings");
  const CAgg answer = answerOf(service, writer);
  // One answer is read three times, with a fresh reader for each form.
  const auto read = [&](bool asXML, bool asMessage) {
    CLiteralSOAPReader reader(answer);
    reader.setAsXML(asXML);
    reader.setXMLMessage(asMessage);
    return reader.readBody(nullptr);
  };
  // These keys are namespace and local name run together without a colon, unlike soapName below.
  // The service greets twice because "times" is 2.
  EXPECT_EQ(read(false, false)["urn:greetingsgreetResponse"]["urn:greetingsgreetResult"],
            CAgg(CAgg::Vector(2, "Hello, Zoë & Co")));
  // As a message, an element is a map and its children are a list under soapValue. The path goes
  // from the response to the result to its second string.
  CAgg second = read(false, true)[0]["soapValue"][0]["soapValue"][1];
  EXPECT_EQ(second, CAgg(CAgg::Map{{"soapName", "urn:greetings:string"},
                                   {"soapQName", CAgg::Vector{"urn:greetings", "string"}},
                                   {"soapValue", "Hello, Zoë & Co"}}));
  // As XML, readBody gives a stream whose root is the response element, so the strings sit on the
  // third level. The line feed at the end is added by xmllint.
  EXPECT_EQ(
      outputOf("xmllint --xpath 'string(/*/*/*[namespace-uri()=\"urn:greetings\"][2])' $1", bytesOf(read(true, false))),
      "Hello, Zoë & Co\n");
}

TEST_F(SOAPTest, reservedKeysShapeTheMessage) {
  CEncodedSOAPWriter writer(
      CAgg::Map{
          {"urn:h:login", CAgg::Map{{"soapActor", "urn:a?x&y&amp;\""}, {"soapMustUnderstand", true}, {"user", "ann"}}}},
      CAgg::Map{
          {"call",
           CAgg::Map{{"a", CAgg::Map{{"soapType", "urn:t:T"}, {"soapValue", "<x/>"}}}, {"b", CAgg()}, {"c", 3}}}});
  // The order also selects: "c" is not named and is not sent, while "b" is sent although it is
  // empty.
  writer.setParameterOrder({"b", "a"});
  const CAgg message = treeOf(HostStream(writer.writeMessage()).readToEnd());
  const CAgg& login = XMLChild(XMLChild(message, "Header"), "login");
  // The bare ampersand was escaped on writing, but the ready "&amp;" was not escaped a second
  // time, so both come back as single characters.
  EXPECT_EQ(XMLAttribute(login, XMLNameSpace(message), "actor"), "urn:a?x&y&\"");
  EXPECT_EQ(XMLAttribute(login, XMLNameSpace(message), "mustUnderstand"), "1");
  // Reading the header drops the two attributes and leaves the user's own entry.
  EXPECT_EQ(CEncodedSOAPReader(message).readHeader()["urn:h:login"], CAgg(CAgg::Map{{"user", "ann"}}));
  const auto parameters = XMLChildren(XMLChild(XMLChild(message, "Body"), "call"));
  ASSERT_EQ(parameters.size(), 2u);
  EXPECT_EQ(XMLName(parameters[0]), "b");
  // The string under soapValue went in as markup, not as text, so it comes back as an element.
  EXPECT_EQ(XMLName(XMLChildren(parameters[1]).front()), "x");

  const std::pair<CAgg::Map, const char*> wrong[] = {
      {{{"soapActor", ""}}, "can not be empty"},
      {{{"deeper", CAgg::Map{{"soapMustUnderstand", true}}}}, "at the root"},
      {{{"soapName", 7}}, "must be a string"},
      {{{"soapQName", CAgg::Vector{"one"}}}, "must be an array"},
      {{{"soapValue", 7}}, "a stream or a string"}};
  for (const auto& [entry, text] : wrong) {
    CEncodedSOAPWriter refusing(CAgg::Map{{"entry", entry}}, {});
    // A bad header entry shows when the message is written, not when the writer is made, and
    // getError then tells the reason.
    EXPECT_FALSE(guarded([&] { refusing.writeMessage(); }));
    EXPECT_TRUE(refusing.getError().contains(text)) << text;
  }
}

TEST_F(SOAPTest, namesRepeatAndReferencesLeadSomewhere) {
  // Children that all share a name become a list. Beside another name the repeated ones become a
  // list within the map, and a first item that is itself an array stays nested: [["a"], "b", "c"].
  // A root marked 0 is no result of its own, unless it sits inside an array. A reference back to
  // its own ancestor gives an empty value, and one that leads nowhere is kept under soap_href_id.
  const std::pair<const char*, CAgg> cases[] = {
      {"<r><item>a</item><item>b</item></r>", CAgg::Vector{"a", "b"}},
      {"<r><total>2</total><item i:type='c:Array'><x>a</x></item><item>b</item><item>c</item></r>",
       CAgg::Map{{"total", "2"}, {"item", CAgg::Vector{CAgg(CAgg::Vector(1, "a")), "b", "c"}}}},
      {"<r href='#1'/><m id='1' c:root='0' i:type='x:int'> 7 </m><m id='2' c:root='0'/>", 7},
      {"<r i:type='c:Array'><m>1</m><m id='2' c:root='0'>2</m></r>", CAgg::Vector{"1", "2"}},
      {"<r id='1'><self href='#1'/><name>n</name></r>", CAgg::Map{{"self", CAgg()}, {"name", "n"}}},
      {"<r href='#nowhere'/>", CAgg::Map{{"soap_href_id", "#nowhere"}}}};
  for (const auto& [body, value] : cases)
    EXPECT_EQ(CEncodedSOAPReader(envelope(body)).readBody(nullptr)["r"], value) << body;

  struct OnePart : CPartResolver {
    // Parts are named with angle brackets, so the reader has to turn "cid:photo" into "<photo>".
    bool hasPart(const CEStr& name) const override { return name == "<photo>"; }
    HSStream getPart(const CEStr&) override { return StreamFromData("pixels"); }
    std::vector<CEStr> getPartNames() const override { return {"<photo>"}; }
  } attachments;
  EXPECT_EQ(bytesOf(CEncodedSOAPReader(envelope("<r href='cid:photo'/>")).readBody(&attachments)["r"]), "pixels");
}

TEST_F(SOAPTest, whatIsNoAnswerIsAnError) {
  // Element i holds 2000 characters and refers to element i + 1 as often as branches says. With
  // two branches the work doubles at each step: in chain(40, 2) the last element would be read
  // 2^39 times.
  const auto chain = [](int length, int branches) {
    std::string body = "<r href='#0'/>";
    for (int i = 0; i < length; ++i)
      body += "<m c:root='0' id='" + std::to_string(i) + "'><text>" + std::string(2000, 'x') + "</text>" +
              repeated("<a href='#" + std::to_string(i + 1) + "'/>", branches) + "</m>";
    return envelope(body);
  };
  const CAgg oneTextOften =
      envelope("<m id='t'>" + std::string(1 << 20, 'x') + "</m><r>" + repeated("<a href='#t'/>", 10'000) + "</r>");
  // Two trees are no envelope at all. The others are small as text but huge or 500 levels deep
  // once references are followed; the single text would come to about 10 GB. The reader must give
  // up with an error and an empty body.
  for (const CAgg& tree : {treeOf("<html/>"), treeOf("<Envelope/>"), chain(40, 2), chain(500, 1), oneTextOften}) {
    CEncodedSOAPReader reader(tree);
    EXPECT_EQ(reader.readBody(nullptr), CAgg());
    EXPECT_TRUE(reader.hasError());
  }
  // A fault without code or text still counts as one.
  CLiteralSOAPReader reader(envelope("<e:Fault/>"));
  reader.readBody(nullptr);
  EXPECT_TRUE(reader.hasFault());
}

}  // namespace
