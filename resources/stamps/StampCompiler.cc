// Makes the stamp files that stamps.txt describes.
//
//   marqel-stamps SOURCES DRAWN TARGET
//
// DRAWN holds each drawing of SOURCES as a PDF file of one page, under its name and ".pdf".
#include <filesystem>
#include <fstream>
#include <iostream>
#include <list>
#include <optional>
#include <qpdf/QPDF.hh>
#include <qpdf/QPDFNameTreeObjectHelper.hh>
#include <qpdf/QPDFPageDocumentHelper.hh>
#include <qpdf/QPDFWriter.hh>
#include <sstream>

namespace {

using Object = QPDFObjectHandle;
using Path = std::filesystem::path;

// Reads a whole file into a string and throws when it can't be opened, so a missing script ends
// the run with its path in the message.
std::string contentsOf(const Path& path) {
  std::ifstream file(path);
  if (!file) throw std::runtime_error("cannot read " + path.string());
  return {std::istreambuf_iterator(file), {}};
}

// The rest of a line is one value that may hold spaces, such as a title. Skipping the blanks first
// keeps the gap after the name out of it; with nothing left the result is empty.
std::string restOf(std::istream& words) {
  std::string rest;
  std::getline(words >> std::ws, rest);
  return rest;
}

// One PDF file of stamps, built in memory and saved by write. addField works on the page that
// addStamp made last, so a stamp has to come before its fields.
class StampFile {
 public:
  StampFile(Path path, const std::string& title) : path_(std::move(path)) {
    pdf_.emptyPDF();
    pdf_.getTrailer().replaceKey(
        "/Info", pdf_.makeIndirectObject(Object::newDictionary({{"/Title", Object::newUnicodeString(title)}})));
    pdf_.getRoot().replaceKey(
        "/Names",
        Object::newDictionary({{"/Pages", keys_.emplace(QPDFNameTreeObjectHelper::newEmpty(pdf_)).getObjectHandle()}}));
  }

  // The drawing is a form of the page, which all placed copies of a dynamic stamp can share.
  void addStamp(const Path& drawing, const std::string& key) {
    // A list never moves its elements, so the earlier sources stay in place as more drawings come.
    QPDF& source = drawings_.emplace_back();
    source.processFile(drawing.c_str());
    Object form =
        pdf_.copyForeignObject(QPDFPageDocumentHelper(source).getAllPages().at(0).getFormXObjectForPage(false));
    form.getDict().removeKey("/Group");
    page_ = pdf_.makeIndirectObject(Object::newDictionary(
        {{"/Type", Object::newName("/Page")},
         {"/MediaBox", form.getDict().getKey("/BBox").shallowCopy()},
         {"/Resources", Object::newDictionary({{"/XObject", Object::newDictionary({{"/Drawing", form}})}})},
         {"/Contents", pdf_.newStream("/Drawing Do\n")}}));
    // The page is appended at the end. It is an indirect object, so the page tree and the name
    // tree point to the same page, and what addField adds later belongs to both.
    pdf_.addPage(page_, false);
    keys_->insert(key, page_);
  }

  void addField(std::istream& words, const Path& sources) {
    double left = 0, top = 0, width = 0, height = 0, size = 0;
    unsigned color = 0;
    std::string script;
    if (!(words >> left >> top >> width >> height >> size >> std::hex >> color >> script))
      throw std::runtime_error("a field lacks a value");
    // The list measures from the upper edge down, but PDF counts from the bottom. On a page 200
    // high, top 20 and height 30 give a rectangle from 150 to 180.
    top = page_.getKey("/MediaBox").getArrayAsRectangle().ury - top;
    std::ostringstream look;
    // The color is one hexadecimal number: ff8000 gives 1 for red, 128 / 255 or about 0.5 for
    // green, and 0 for blue.
    look << "/Bold " << size << " Tf " << (color >> 16) / 255.0 << ' ' << (color >> 8 & 255) / 255.0 << ' '
         << (color & 255) / 255.0 << " rg";

    Object form = pdf_.getRoot().getKey("/AcroForm");
    if (form.isNull())
      form = pdf_.getRoot().replaceKeyAndGetNew(
          "/AcroForm",
          "<< /Fields [] /CO [] /DR << /Font << /Bold << /Type /Font /Subtype /Type1 /BaseFont "
          "/Helvetica-Bold >> >> >> >>"_qpdf);
    Object field = pdf_.makeIndirectObject(
        "<< /Type /Annot /Subtype /Widget /FT /Tx /F 4 /Ff 1 /Q 1 /AA << /C << /S /JavaScript >> >> >>"_qpdf);
    // The number is taken over the whole file, not the page, so names don't repeat: with two
    // fields in /CO the next is Line3. This relies on each field being appended to /CO below.
    field.replaceKey("/T", Object::newString("Line" + std::to_string(form.getKey("/CO").getArrayNItems() + 1)));
    field.replaceKey("/Rect", Object::newArray(Object::Rectangle(left, top - height, left + width, top)));
    field.replaceKey("/DA", Object::newString(look.str()));
    field.getKey("/AA").getKey("/C").replaceKey(
        "/JS", Object::newUnicodeString(contentsOf(sources / "scripts/common.js") + contentsOf(sources / script)));
    if (!page_.hasKey("/Annots")) page_.replaceKey("/Annots", Object::newArray());
    // The same field goes into three lists: the page shows it, the form owns it, and /CO runs its
    // script in the order of stamps.txt. The handles share their arrays, so appending to the copy
    // changes the document.
    for (Object list : {page_.getKey("/Annots"), form.getKey("/Fields"), form.getKey("/CO")}) list.appendItem(field);
  }

  void write() {
    QPDFWriter writer(pdf_, path_.c_str());
    // The file's ID then comes from its contents and not from the time, so equal sources give
    // equal files.
    writer.setDeterministicID(true);
    writer.write();
  }

 private:
  Path path_;
  std::list<QPDF> drawings_;  // their streams are read when this is written
  QPDF pdf_;
  std::optional<QPDFNameTreeObjectHelper> keys_;
  Object page_;
};

void compile(const Path& sources, const Path& drawn, const Path& target) {
  // Whatever TARGET held is deleted first, so a file that stamps.txt no longer names doesn't stay
  // behind.
  std::filesystem::remove_all(target);
  std::filesystem::create_directories(target);
  std::list<StampFile> files;
  std::istringstream lines(contentsOf(sources / "stamps.txt"));
  for (std::string line; std::getline(lines, line);) {
    std::istringstream words(line);
    std::string kind, name;
    if (!(words >> kind) || kind[0] == '#') continue;
    // A line whose name is missing fails its condition and falls through to the error, as does a
    // stamp or field before the first file.
    if (kind == "file" && words >> name)
      files.emplace_back(target / name, restOf(words));
    else if (kind == "stamp" && !files.empty() && words >> name)
      files.back().addStamp(drawn / (name + ".pdf"), restOf(words));
    else if (kind == "field" && !files.empty())
      files.back().addField(words, sources);
    else
      throw std::runtime_error("cannot understand: " + line);
  }
  // Writing starts once every line has been understood, so a mistake in the list leaves no half
  // set of files.
  for (StampFile& file : files) file.write();
}

}  // namespace

int main(int count, char** arguments) try {
  if (count != 4) throw std::runtime_error("usage: marqel-stamps SOURCES DRAWN TARGET");
  compile(arguments[1], arguments[2], arguments[3]);
} catch (const std::exception& error) {
  std::cerr << "marqel-stamps: " << error.what() << '\n';
  return 1;
}
