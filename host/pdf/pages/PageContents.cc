/*
 * Adds content on top of a page, and turns a page into a form for another document. Added content
 * goes into a stream behind the old ones, and into a form of its own if its resource names clash
 * with the page's. Then the store, the page observers and the listeners to the notification are
 * told, in this order. The way into another document leads through a file that holds this page
 * without the rest: its fields are drawn into its contents there before the result is copied.
 */
#include "host/pdf/pages/PageContents.h"

#include <algorithm>
#include <map>
#include <qpdf/QPDF.hh>
#include <qpdf/QPDFPageDocumentHelper.hh>
#include <qpdf/QPDFPageObjectHelper.hh>

#include "host/pdf/Notifications.h"
#include "host/pdf/objects/Numbers.h"
#include "host/pdf/objects/ObjectCopier.h"
#include "host/pdf/objects/ObjectFiles.h"
#include "host/pdf/objects/Rectangles.h"
#include "host/pdf/pages/PageExtract.h"

namespace viewer {
namespace {

// A page with a negative number is passed over, as neither the observers nor the notification
// could name it.
void contentsChanged(const Page& page) {
  const int32_t number = page.number();
  if (number < 0) return;
  tellPageObservers([&](PageObserver& observer) { observer.pageContentsChanged(*page.document, number); });
  notify(Notifications::pagesDidChange, page.document->handle(), kPageContentsChanged, number, number, 0);
}

QPDFObjectHandle newForm(QPDF& pdf, const std::string& content, QPDFObjectHandle resources, const HSFixedRect& box) {
  QPDFObjectHandle form = QPDFObjectHandle::newStream(&pdf, content);
  QPDFObjectHandle entries = form.getDict();
  entries.replaceKey("/Type", QPDFObjectHandle::newName("/XObject"));
  entries.replaceKey("/Subtype", QPDFObjectHandle::newName("/Form"));
  entries.replaceKey("/BBox", arrayOf(box));
  entries.replaceKey("/Resources", resources);
  return form;
}

}  // namespace

void appendToPage(const Page& page, const std::string& content, QPDFObjectHandle resources) {
  QPDF& pdf = page.document->pdf();
  QPDFPageObjectHelper helper(page.object);
  // Asks for a copy if the resources are inherited or shared, since merging into them would
  // otherwise change other pages too.
  QPDFObjectHandle own = helper.getAttribute("/Resources", true);
  QPDFObjectHandle object = page.object;
  if (!own.isDictionary()) own = object.replaceKeyAndGetNew("/Resources", QPDFObjectHandle::newDictionary());

  std::string drawing = content;
  std::map<std::string, std::map<std::string, std::string>> renamed;
  // If both sides have an /F1 for different fonts, the new one is merged under another name, which
  // the content does not know.
  if (resources.isDictionary()) own.mergeResources(resources, &renamed);
  const bool clashes = std::ranges::any_of(renamed, [](const auto& kind) {
    return std::ranges::any_of(kind.second, [](const auto& names) { return names.first != names.second; });
  });
  if (clashes) {
    // A form keeps its own names.
    int number = 0;
    const std::string name = own.getUniqueResourceName("/Fx", number);
    if (!own.getKey("/XObject").isDictionary()) own.replaceKey("/XObject", QPDFObjectHandle::newDictionary());
    // The form has no matrix, so the content keeps the coordinates of the page, but is cut off at
    // the media box.
    own.getKey("/XObject").replaceKey(name, newForm(pdf, content, resources, mediaBoxOf(page.object)));
    drawing = name + " Do";
  }
  // The contents that are there may leave the state of the page in any condition.
  if (!object.getKey("/Contents").isNull()) {
    // The streams then read: q, old contents, Q, new drawing. The line ends keep operators of
    // neighbouring streams apart.
    object.addPageContents(QPDFObjectHandle::newStream(&pdf, "q\n"), true);
    drawing = "Q\n" + drawing;
  }
  object.addPageContents(QPDFObjectHandle::newStream(&pdf, drawing + "\n"), false);
  page.document->store().changed(object);
  contentsChanged(page);
}

QPDFObjectHandle formOfPage(const Page& page, QPDF& target) {
  const std::string file = pageFile(*page.document, page.object);
  const PlainNumbers plain;
  const std::shared_ptr<QPDF> alone = openOwnFile(file);
  alone->getRoot().removeKey("/AcroForm");  // with it, fields that are out of date would not be taken in
  QPDFPageObjectHelper shown = QPDFPageDocumentHelper(*alone).getAllPages().at(0);
  QPDFObjectHandle fields = QPDFObjectHandle::newArray();
  // Only the fields stay, so that flattening draws them into the contents and leaves comments out.
  for (QPDFAnnotationObjectHelper& annotation : shown.getAnnotations("/Widget"))
    fields.appendItem(annotation.getObjectHandle());
  shown.getObjectHandle().replaceKey("/Annots", fields);
  QPDFPageDocumentHelper(*alone).flattenAnnotations();
  // Must follow the flattening, which adds the looks of the fields to the resources and their
  // names to the contents.
  dropUnusedResources(shown.getObjectHandle());
  return ObjectCopier(target).copy(alone->makeIndirectObject(shown.getFormXObjectForPage()));
}

void providePageContents() {
  HostTable& model = *gPDModelHFT;
  model.provide<PDModel::notifyPageContentsChanged, [](PDPage page) { contentsChanged(pageOf(page)); }>();
  model.provide<PDModel::appendPageContents, [](PDPage page, const char* content, int32_t length, MoxObj resources) {
    appendToPage(pageOf(page), std::string(content, size_t(length)), objectOf(resources));
  }>();
}

}  // namespace viewer
