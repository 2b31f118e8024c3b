/*
 * Writes a PDF file piece by piece, mostly as text put together here. addPage and addPicture turn
 * a page into a form and note its object number in forms_; addSheet then writes a page that places
 * such forms, so a form is stored once however many sheets show it. Objects taken over from the
 * document get their numbers from objects_ when something refers to them, and are written at the
 * end of addPage and in finish. finish comes last, as it needs the list of all sheets.
 */
#include "host/print/PrintFile.h"

#include <cairo-pdf.h>

#include <qpdf/QPDFPageDocumentHelper.hh>
#include <qpdf/QPDFPageObjectHelper.hh>

#include "host/core/Errors.h"
#include "host/core/FixedNumbers.h"
#include "host/core/SeparateProcess.h"
#include "host/pdf/annotations/Annotations.h"
#include "host/pdf/objects/Numbers.h"
#include "host/pdf/objects/ObjectFiles.h"
#include "host/pdf/objects/Rectangles.h"
#include "host/pdf/objects/StreamData.h"
#include "host/pdf/pages/OpenPageFile.h"
#include "host/pdf/pages/PageExtract.h"

namespace viewer {
namespace {

using Object = QPDFObjectHandle;

constexpr std::string_view kHeader = "%PDF-1.7\n%\xE2\xE3\xCF\xD3\n";
// Fixed numbers, because each sheet names its parent as 2 0 R long before finish writes the page
// tree. The constructor gives kPages to objects_ so that its own numbers start above these.
constexpr int kCatalog = 1, kPages = 2;
const std::string kForm = "/Type/XObject/Subtype/Form";

std::string numbers(std::initializer_list<double> values) {
  std::string text;
  // At most five decimals and no exponent, which PDF does not know; {595, 842} gives "595 842 "
  // with a space at the end, so that more can follow directly.
  for (const double value : values) text += Object::newReal(value, 5).unparse() + ' ';
  return text;
}

// The space in front separates it from a name or another reference: 7 gives " 7 0 R".
std::string reference(int number) { return ' ' + std::to_string(number) + " 0 R"; }

// The annotation's drawing in its place on the page. It shows the printed appearance and nothing else, whatever it is.
std::string placed(const PrintedAnnotation& printed, const std::string& name, int rotation) {
  // Of the flags only the one that bears on the placing is kept; the others could keep the drawing
  // from showing.
  const uint32_t flags = PDModel::annotationFlags(printed.annotation) & kAnnotNoRotate;
  const Object stamp = Object::newDictionary({{"/Rect", arrayOf(printed.rect)},
                                              {"/F", Object::newInteger(flags)},
                                              {"/AP", Object::newDictionary({{"/N", objectOf(printed.appearance)}})}});
  return contentOfAppearance(stamp, name, rotation);
}

// Annotations without an appearance that can be drawn together.
struct Undrawn {
  size_t place;  // of the first among all of the page
  std::vector<PrintedAnnotation> annotations;
};

// Annotations without an appearance keep their order where they lie over each other and over those with one.
std::vector<Undrawn> undrawnOf(const std::vector<PrintedAnnotation>& annotations) {
  std::vector<Undrawn> all;
  for (size_t place = 0; place < annotations.size(); ++place) {
    const PrintedAnnotation& printed = annotations[place];
    if (printed.appearance) continue;
    const auto isBelow = [&](const PrintedAnnotation& other) {
      return other.appearance && !isEmpty(intersected(other.rect, printed.rect));
    };
    const auto here = annotations.begin() + ptrdiff_t(place);
    // A part is drawn at the place of its first annotation, so a later one may join only if
    // nothing with an appearance in between lies under it. Say 0 and 2 have no appearance and 1
    // has one: if 1 and 2 overlap, the parts are {0} and {2}, otherwise {0, 2}.
    if (all.empty() || std::any_of(annotations.begin() + ptrdiff_t(all.back().place), here, isBelow))
      all.push_back({place, {}});
    all.back().annotations.push_back(printed);
  }
  return all;
}

// Drawn by the library that also draws them on the screen: a PDF file with a page of the same size for each of the
// parts. Pages are missing when it takes too long.
std::string drawnOnTheirOwn(Document& document, Object page, const std::vector<Undrawn>& parts) {
  const HSFixedRect box = cropBoxOf(page);
  std::vector<std::string> files;
  for (const Undrawn& part : parts) {
    Object list = Object::newArray();
    for (const PrintedAnnotation& printed : part.annotations) list.appendItem(annotationDictionary(printed.annotation));
    // The page has no contents of its own, only the annotations of this part, so that nothing of
    // the page is drawn a second time.
    files.push_back(pageFile(document, Object::newDictionary({{"/MediaBox", arrayOf(box)}, {"/Annots", list}}),
                             PageParts::kAnnotations));
  }
  SeparateProcess drawing([&](SeparateProcess::Answer answer) {
    std::string drawn;
    // Cairo delivers the file in pieces, which are put together in order.
    const auto take = [](void* text, const unsigned char* bytes, unsigned length) {
      static_cast<std::string*>(text)->append(reinterpret_cast<const char*>(bytes), length);
      return CAIRO_STATUS_SUCCESS;
    };
    const Owned<cairo_surface_t, &cairo_surface_destroy> surface(cairo_pdf_surface_create_for_stream(
        take, &drawn, toDouble(box.right) - toDouble(box.left), toDouble(box.top) - toDouble(box.bottom)));
    for (const std::string& file : files) {
      const Owned<cairo_t, &cairo_destroy> canvas(cairo_create(surface.get()));
      OpenPageFile(file).draw(canvas.get());
      // Ends the page, so that page and part have the same index; addPage relies on this.
      cairo_show_page(canvas.get());
    }
    // Cairo writes the end of the file only now; an answer given before would be an incomplete PDF
    // file.
    cairo_surface_finish(surface.get());
    answer(drawn);
  });
  drawing.isOver(true);
  return drawing.answer();
}

}  // namespace

// The header goes straight to out_, so text_ is told its length to count positions from the start
// of the file. The filter of objects_ turns down what leads away, as a link to other pages could
// pull these in as well.
PrintFile::PrintFile(Document& document, const std::string& path)
    : document_(document),
      out_(path, std::ios::binary),
      text_(kHeader.size(), [this](std::string_view bytes) { out_ << bytes; }),
      objects_([](const Object& object) { return !leadsAway(object); }, kPages) {
  out_ << kHeader;
}

// The entries come without the enclosing brackets. The data must already be encoded as they say,
// since /Length is measured here; the line break before endstream does not count.
int PrintFile::addStream(const std::string& entries, const std::string& data) {
  const int number = objects_.reserve();
  text_.addObject(number,
                  "<<" + entries + "/Length " + std::to_string(data.size()) + ">>stream\n" + data + "\nendstream");
  return number;
}

std::string PrintFile::textOf(const DictionaryEntries& entries) {
  std::string text;
  appendDictionary(text, entries, objects_.references());
  // Cuts off the brackets, so that the caller can add entries of its own: "<</A 1>>" has 8
  // characters, and the 4 from the third on are "/A 1".
  return text.substr(2, text.size() - 4);
}

// Adds what is printed on the page, as a form. A single stream, as most pages have it, is not even unpacked.
int PrintFile::addContents(Object page) {
  Object contents = page.getKey("/Contents");
  // The box of the form clips what lies outside the crop box. Resources may stand higher up in the
  // page tree, and a form does not inherit them.
  DictionaryEntries entries{{"/BBox", arrayOf(cropBoxOf(page))},
                            {"/Resources", usedResources(inheritedEntry(page, "/Resources"), contents)}};
  if (contents.isArray() && contents.getArrayNItems() == 1) contents = contents.getArrayItem(0);
  std::string data;
  if (contents.isStream()) {
    data = availableData(contents);
    // The data is still packed, so the entries that tell how to unpack it have to come along.
    for (const char* key : {"/Filter", "/DecodeParms"}) entries[key] = contents.getDict().getKey(key);
  } else {
    // The line break keeps the last operator of one stream apart from the first of the next: "q"
    // and "Q" would otherwise become "qQ". A page without contents ends up here too and gives an
    // empty form.
    for (Object& part : contents.wrapInArray().getArrayAsVector())
      if (part.isStream()) data += textData(part, kLargestStream) + '\n';
    entries["/Filter"] = Object::newName("/FlateDecode");
    // The entries serve both for encoding and for the dictionary that is written, so /Filter fits
    // the data.
    data = encodedData(std::move(data), Object::newDictionary(entries));
  }
  return addStream(kForm + textOf(entries), data);
}

void PrintFile::addPage(int32_t number, const std::vector<PrintedAnnotation>& annotations) {
  Object page = document_.part<PageList>().at(number);
  // The first page added that has a group settles it for all sheets, since a sheet can hold
  // several pages but has only one group.
  if (Object group = page.getKey("/Group"); group_.empty() && group.isDictionary())
    group_ = "/Group<<" + textOf(group.getDictAsMap()) + ">>";
  const HSFixedRect box = cropBoxOf(page);

  // The page itself is drawn first, so the annotations lie on top of it.
  std::string drawing = "/Page Do\n", forms = "/Page" + reference(addContents(page)), layers;
  const std::vector<Undrawn> undrawn = undrawnOf(annotations);
  const std::string file = undrawn.empty() ? "" : drawnOnTheirOwn(document_, page, undrawn);
  std::shared_ptr<QPDF> drawn;
  std::vector<Object> drawings;
  // When the file of drawings cannot be read, the page is still printed, without those
  // annotations.
  shielded([&] {
    if (file.empty()) return;
    const PlainNumbers plain;
    drawn = openOwnFile(file);
    for (QPDFPageObjectHelper& part : QPDFPageDocumentHelper(*drawn).getAllPages())
      drawings.push_back(drawn->makeIndirectObject(part.getFormXObjectForPage()));
  });
  size_t next = 0;  // of the drawings
  for (size_t place = 0; place < annotations.size(); ++place) {
    const PrintedAnnotation& printed = annotations[place];
    const std::string name = std::to_string(place);
    // Drawings and parts run in step, both in the order of their places. If parts start at 0 and 4
    // but just one page was drawn, the part at 4 is left out.
    if (next < drawings.size() && undrawn[next].place == place) {
      forms += "/A" + name + reference(objects_.add(drawings[next++]));
      // The drawn page has its origin at the lower left corner of the crop box, so it is moved
      // there: for a corner at 10, 20 the operator is 1 0 0 1 10 20 cm.
      drawing += "q 1 0 0 1 " + fixedText(box.left) + ' ' + fixedText(box.bottom) + " cm /A" + name + " Do Q\n";
    }
    if (!printed.appearance) continue;
    std::string operators = placed(printed, "/A" + name, rotationOf(page));
    // Without operators there is nothing to show, so the appearance is not added to the file
    // either.
    if (operators.empty()) continue;
    forms += "/A" + name + reference(objects_.add(objectOf(printed.appearance)));
    if (Object layer = annotationDictionary(printed.annotation).getKey("/OC"); layer.isDictionary()) {
      layers += "/L" + name + reference(objects_.add(layer));
      // Marks the drawing as part of its layer, so that it is hidden along with the layer; finish
      // brings over the settings that decide this.
      operators = "/OC /L" + name + " BDC\n" + operators + "EMC\n";
    }
    drawing += operators;
  }
  std::string matrix;
  // Rotation and origin are settled in the form's matrix, so addSheet only has to scale and shift.
  const HSFixedMatrix shown = shownMatrixOf(page);
  for (const HSFixed value : {shown.a, shown.b, shown.c, shown.d, shown.h, shown.v}) matrix += fixedText(value) + ' ';
  // The stream may refer to objects that are not written yet, as only their numbers have to be
  // known.
  forms_[number] = addStream(kForm + textOf({{"/BBox", arrayOf(box)}}) + "/Matrix[" + matrix +
                                 "]/Resources<</XObject<<" + forms + ">>/Properties<<" + layers + ">>>>",
                             drawing);
  objects_.writeTo(text_);  // while what was drawn is there
}

void PrintFile::addPicture(int32_t number, const Pixels& picture, double width, double height) {
  const Object filter = Object::newDictionary({{"/Filter", Object::newName("/FlateDecode")}});
  // The samples have to be three bytes for each pixel, red, green and blue, to fit this
  // dictionary.
  const int image = addStream(
      "/Type/XObject/Subtype/Image/ColorSpace/DeviceRGB/BitsPerComponent 8/Filter/FlateDecode"
      "/Width " +
          std::to_string(picture.width()) + "/Height " + std::to_string(picture.height()),
      encodedData(picture.samples(), filter));
  // An image fills a square of side 1, so it is stretched to the size of the page: 595 0 0 842 0 0
  // cm for 595 by 842 points. Its corner is then at the origin, as with the forms of addPage.
  forms_[number] = addStream(
      kForm + ("/BBox[0 0 " + numbers({width, height}) + "]/Resources<</XObject<</Page" + reference(image) + ">>>>"),
      numbers({width, 0, 0, height, 0, 0}) + "cm /Page Do");
}

void PrintFile::addSheet(const Sheet& sheet, double width, double height, bool isForReader) {
  std::string drawing, forms;
  // Sends x, y to width - y, x, a quarter turn to the left. On paper 595 wide and 842 high, the
  // corner 0, 0 of the sheet comes to 595, 0 and the corner 842, 0 to 595, 842. For a reader,
  // /Rotate 90 below turns it back.
  if (sheet.isTurned) drawing = "0 1 -1 0 " + numbers({width, 0}) + "cm\n";
  for (const Sheet::Place& place : sheet.pages) {
    const std::string name = "/P" + std::to_string(place.page);
    // Raises when neither addPage nor addPicture was called for this page.
    forms += name + reference(forms_.at(place.page));
    drawing += "q " + numbers({place.scale, 0, 0, place.scale, place.left, place.bottom}) + "cm " + name + " Do Q\n";
  }
  const int contents = addStream("", drawing), page = objects_.reserve();
  text_.addObject(page, "<</Type/Page/Parent 2 0 R/MediaBox[0 0 " + numbers({width, height}) + ']' +
                            (sheet.isTurned && isForReader ? "/Rotate 90" : "") + group_ + "/Contents" +
                            reference(contents) + "/Resources<</XObject<<" + forms + ">>>>>>");
  kids_ += reference(page);
  ++sheets_;
}

void PrintFile::finish() {
  const Object layers = document_.pdf().getRoot().getKey("/OCProperties");  // they tell which are hidden
  // Writing out the layers can give numbers to further objects, so this comes before the last
  // writeTo.
  text_.addObject(kCatalog, "<</Type/Catalog/Pages 2 0 R" + textOf({{"/OCProperties", layers}}) + ">>");
  text_.addObject(kPages, "<</Type/Pages/Count " + std::to_string(sheets_) + "/Kids[" + kids_ + "]>>");
  objects_.writeTo(text_);
  // /Size is one more than the highest number, so it is taken after everything else is written.
  text_.finish("/Root 1 0 R/Size " + std::to_string(objects_.lastNumber() + 1));
  // A stream stays in its failed state, so this one check also covers earlier writes and a file
  // that could not be opened.
  if (!out_.flush()) raise(kErrorGeneric, "There is no room for the pages that are to be printed.");
}

}  // namespace viewer
