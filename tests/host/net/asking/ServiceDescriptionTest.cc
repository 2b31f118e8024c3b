/*
 * Reads WSDL texts and compares the operations found in them as one flat string. description()
 * wraps the content in a root element with the namespaces, and operationsIn() prints what was
 * read, or "refused" when reading raises an error. The last test asks the XFA table about a new
 * document instead.
 */
#include <gtest/gtest.h>

#include "host/api/XFA.h"
#include "host/core/Errors.h"
#include "host/net/asking/ServiceDescription.h"
#include "host/pdf/documents/Documents.h"

namespace {

std::string description(const std::string& content) {
  return "<definitions xmlns='http://schemas.xmlsoap.org/wsdl/' xmlns:s='http://schemas.xmlsoap.org/wsdl/soap/' "
         "xmlns:s12='http://schemas.xmlsoap.org/wsdl/soap12/' targetNamespace='urn:own'>" +
         content + "</definitions>";
}

std::string operationsIn(const std::string& text) {
  std::string found;
  const bool isRead = viewer::shielded([&] {
    for (const auto& each : viewer::readServiceDescription(text)) {
      found += each.name + (each.isRPC ? " rpc " : " document ") + each.url + " " + each.action + " " + each.nameSpace +
               " [" + each.parameterOrder + "]";
      for (const std::string& parameter : each.parameters) found += " " + parameter;
      found += ";";
    }
  });
  return isRead ? found : "refused";
}

// Port B12 comes first but speaks SOAP 1.2, so B is taken. For sum, parts='a b' leaves out
// session, and the namespace of the output is ignored. order takes its parameter name and
// namespace from the element, and undescribed, absent from the portType, falls back to document
// style and the targetNamespace.
TEST(ServiceDescription, givesTheOperationsOfTheSOAP11Port) {
  EXPECT_EQ(operationsIn(description(R"(
    <service><port binding='B12'><s12:address location='http://twelve/'/></port>
             <port binding='B'><s:address location='http://eleven/'/></port></service>
    <message name='in'><part name='a'/><part name='session'/><part name='b'/></message>
    <message name='order'><part name='body' element='t:OrderRequest' xmlns:t='urn:types'/></message>
    <portType name='P'><operation name='sum' parameterOrder='b a'><input message='x:in'/></operation>
                       <operation name='order'><input message='order'/></operation></portType>
    <binding name='B12' type='P'><operation name='other'/></binding>
    <binding name='B' type='x:P'><s:binding/>
      <operation name='sum'><s:operation style='rpc' soapAction='go'/>
        <input><s:body namespace='urn:sums' parts='a b'/></input><output><s:body namespace='urn:no'/></output></operation>
      <operation name='order'/><operation name='undescribed'/></binding>)")),
            "sum rpc http://eleven/ go urn:sums [b a] a b;order document http://eleven/  urn:types [] OrderRequest;"
            "undescribed document http://eleven/  urn:own [];");
}

TEST(ServiceDescription, refusesWhatIsNoneOrUnfoldsWithoutMeasure) {
  std::string parts, operations, abstract;
  // 3000 operations that share one message of 3000 parts would unfold to 9 million parameters,
  // though the text itself grows only with the sum of both.
  for (int i = 0; i < 3000; ++i) {
    parts += "<part name='p'/>";
    abstract += "<operation name='o" + std::to_string(i) + "'><input message='m'/></operation>";
    operations += "<operation name='o" + std::to_string(i) + "'/>";
  }
  const std::string squared =
      description("<message name='m'>" + parts + "</message><portType name='P'>" + abstract +
                  "</portType><binding name='B' type='P'><s:binding style='rpc'/>" + operations +
                  "</binding><service><port binding='B'><s:address/></port></service>");
  for (const std::string& text : {std::string(), std::string("<html/>"), description("<message>"), squared})
    EXPECT_EQ(operationsIn(text), "refused") << text.substr(0, 30);
  // Without a port there are no operations, which is an empty result and not a refusal.
  EXPECT_EQ(operationsIn(description("<s:address/><binding><input><s:body/></input></binding>")), "");
}

TEST(ServiceDescription, itsTableAlsoKnowsDynamicForms) {
  const PDDoc document = PDModel::newDocument();
  EXPECT_FALSE(XFA::documentIsDynamicForm(document));
  // Setting this key in the document's catalog is enough to turn the answer to true.
  viewer::documentOf(document).pdf().getRoot().replaceKey("/NeedsRendering", QPDFObjectHandle::newBool(true));
  EXPECT_TRUE(XFA::documentIsDynamicForm(document));
  PDModel::closeDocument(document);
}

}  // namespace
