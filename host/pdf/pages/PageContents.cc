#include "host/pdf/pages/PageContents.h"

#include <algorithm>
#include <array>
#include <map>
#include <optional>
#include <qpdf/QPDF.hh>
#include <qpdf/QPDFMatrix.hh>
#include <qpdf/QPDFPageDocumentHelper.hh>
#include <qpdf/QPDFPageObjectHelper.hh>
#include <vector>

#include "host/core/Errors.h"
#include "host/core/FixedNumbers.h"
#include "host/pdf/Notifications.h"
#include "host/pdf/objects/Numbers.h"
#include "host/pdf/objects/ObjectCopier.h"
#include "host/pdf/objects/Rectangles.h"
#include "host/pdf/pages/PageExtract.h"

namespace viewer {
namespace {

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

// Follows the pictures that contents draw, through forms.
class ImageWalk : public QPDFObjectHandle::ParserCallbacks {
 public:
  // Forms can draw each other so often that nobody lives to see the end: `formsLeft` limits them.
  ImageWalk(QPDFObjectHandle resources, const ImageVisitor& visit, int& formsLeft)
      : resources_(resources), visit_(visit), formsLeft_(formsLeft) {}

 private:
  void handleObject(QPDFObjectHandle object) override {
    if (!object.isOperator()) return operands_.push_back(object);
    const std::string name = object.getOperatorValue();
    if (name == "q") {
      saved_.push_back(matrix_);
    } else if (name == "Q" && !saved_.empty()) {
      matrix_ = saved_.back();
      saved_.pop_back();
    } else if (name == "cm" && operands_.size() == 6 && std::ranges::all_of(operands_, isNumber)) {
      const auto number = [this](size_t i) { return numberOf(operands_[i]); };
      matrix_.concat(QPDFMatrix(number(0), number(1), number(2), number(3), number(4), number(5)));
    } else if (name == "Do" && operands_.size() == 1 && operands_[0].isName()) {
      draw(resources_.getKeyIfDict("/XObject").getKeyIfDict(operands_[0].getName()));
    }
    operands_.clear();
  }
  void handleEOF() override {}
  static bool isNumber(QPDFObjectHandle object) { return object.isNumber(); }

  void draw(QPDFObjectHandle drawn) {
    if (!drawn.isStream()) return;
    QPDFObjectHandle entries = drawn.getDict();
    if (entries.getKey("/Subtype").isNameAndEquals("/Image")) {
      visit_(drawn, matrix_);
    } else if (entries.getKey("/Subtype").isNameAndEquals("/Form") && mayEnter(drawn)) {
      --formsLeft_;
      ImageWalk inside(*this);
      if (entries.getKey("/Resources").isDictionary()) inside.resources_ = entries.getKey("/Resources");
      inside.matrix_.concat(matrixIn(entries.getKey("/Matrix")));
      inside.forms_.push_back(drawn);
      inside.operands_.clear();
      drawn.parseAsContents(&inside);
    }
  }
  // A form that draws itself ends there.
  bool mayEnter(const QPDFObjectHandle& form) const {
    constexpr size_t kDeepest = 100;
    const auto isForm = [&](const QPDFObjectHandle& outer) { return outer.isSameObjectAs(form); };
    return formsLeft_ > 0 && forms_.size() < kDeepest && std::ranges::none_of(forms_, isForm);
  }

  QPDFObjectHandle resources_;
  QPDFMatrix matrix_;
  const ImageVisitor& visit_;
  int& formsLeft_;
  std::vector<QPDFObjectHandle> forms_;  // that are being drawn
  std::vector<QPDFMatrix> saved_;
  std::vector<QPDFObjectHandle> operands_;
};

}  // namespace

void appendToPage(const Page& page, const std::string& content, QPDFObjectHandle resources) {
  QPDF& pdf = page.document->pdf();
  QPDFPageObjectHelper helper(page.object);
  QPDFObjectHandle own = helper.getAttribute("/Resources", true);
  QPDFObjectHandle object = page.object;
  if (!own.isDictionary()) own = object.replaceKeyAndGetNew("/Resources", QPDFObjectHandle::newDictionary());

  std::string drawing = content;
  std::map<std::string, std::map<std::string, std::string>> renamed;
  if (resources.isDictionary()) own.mergeResources(resources, &renamed);
  const bool clashes = std::ranges::any_of(renamed, [](const auto& kind) {
    return std::ranges::any_of(kind.second, [](const auto& names) { return names.first != names.second; });
  });
  if (clashes) {
    // A form keeps its own names.
    int number = 0;
    const std::string name = own.getUniqueResourceName("/Fx", number);
    if (!own.getKey("/XObject").isDictionary()) own.replaceKey("/XObject", QPDFObjectHandle::newDictionary());
    own.getKey("/XObject").replaceKey(name, newForm(pdf, content, resources, mediaBoxOf(page.object)));
    drawing = name + " Do";
  }
  // What is there may leave the state of the page in any condition.
  if (!object.getKey("/Contents").isNull()) {
    object.addPageContents(QPDFObjectHandle::newStream(&pdf, "q\n"), true);
    drawing = "Q\n" + drawing;
  }
  object.addPageContents(QPDFObjectHandle::newStream(&pdf, drawing + "\n"), false);
  page.document->store().changed(object);
  contentsChanged(page);
}

QPDFObjectHandle formOfPage(const Page& page, QPDF& target) {
  const std::string file = pageFile(*page.document, page.object);
  const std::shared_ptr<QPDF> alone = newPDF();
  alone->processMemoryFile("page", file.data(), file.size());
  alone->getRoot().removeKey("/AcroForm");  // with it, fields that are out of date would not be taken in
  QPDFPageObjectHelper shown = QPDFPageDocumentHelper(*alone).getAllPages().at(0);
  QPDFObjectHandle fields = QPDFObjectHandle::newArray();
  for (QPDFAnnotationObjectHelper& annotation : shown.getAnnotations("/Widget"))
    fields.appendItem(annotation.getObjectHandle());
  shown.getObjectHandle().replaceKey("/Annots", fields);
  QPDFPageDocumentHelper(*alone).flattenAnnotations();
  dropUnusedResources(shown.getObjectHandle());
  return ObjectCopier(target).copy(alone->makeIndirectObject(shown.getFormXObjectForPage()));
}

void forEachImage(QPDFObjectHandle page, const ImageVisitor& visit) {
  int formsLeft = 10'000;
  ImageWalk walk(inheritedEntry(page, "/Resources"), visit, formsLeft);
  QPDFPageObjectHelper(page).parseContents(&walk);
}

PageImage imageAt(const Page& page, const HSFixedPoint& point, double tolerance) {
  PageImage found;
  const double x = toDouble(point.h), y = toDouble(point.v);
  forEachImage(page.object, [&](const QPDFObjectHandle& image, const QPDFMatrix& matrix) {
    const auto box = matrix.transformRectangle({0, 0, 1, 1});
    if (x >= box.llx - tolerance && x <= box.urx + tolerance && y >= box.lly - tolerance && y <= box.ury + tolerance)
      found = {image, {toFixed(box.llx), toFixed(box.ury), toFixed(box.urx), toFixed(box.lly)}};
  });
  return found;
}

void providePageContents() {
  HostTable& model = *gPDModelHFT;
  model.provide<PDModel::notifyPageContentsChanged, [](PDPage page) { contentsChanged(pageOf(page)); }>();
  model.provide<PDModel::appendPageContents, [](PDPage page, const char* content, int32_t length, MoxObj resources) {
    appendToPage(pageOf(page), std::string(content, size_t(length)), objectOf(resources));
  }>();
  model
      .provide<PDModel::imageAtPoint, [](PDPage handle, const HSFixedPoint* point, double tolerance, HSFixedRect* box) {
        const Page page = pageOf(handle);
        const PageImage image = imageAt(page, *point, tolerance);
        if (!image.stream.isInitialized()) return MoxObj();
        *box = image.box;
        return page.document->store().handleOf(image.stream);
      }>();
}

}  // namespace viewer
