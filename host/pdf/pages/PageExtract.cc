/*
 * Writes one page as a complete small PDF file, straight into a string. The page's own and
 * inherited entries are gathered first, then its resources are cut down to the names in its
 * contents, and its annotations are written without their links to other pages. All these texts
 * take their object numbers from one shared store, which writes the objects they refer to at the
 * end. So the order counts: annotations before the form that lists their fields, and the
 * referenced objects after every text that may name one.
 */
#include "host/pdf/pages/PageExtract.h"

#include <optional>
#include <qpdf/Pl_QPDFTokenizer.hh>
#include <qpdf/QPDFPageObjectHelper.hh>
#include <unordered_set>

#include "host/core/Errors.h"
#include "host/pdf/objects/FileSyntax.h"
#include "host/pdf/objects/StreamData.h"
#include "host/pdf/pages/Pages.h"

namespace viewer {
namespace {

// The parts are bits: kAll is 3, and so has both 1 and 2.
bool has(PageParts parts, PageParts part) { return int(parts) & int(part); }

// --- Resources ---------------------------------------------------------------------------------------

using Names = std::unordered_set<std::string>;

// Takes every name in the contents, also those that are no resources, such as colour spaces. One
// name too many only keeps a resource that could have gone.
class NameCollector : public QPDFObjectHandle::TokenFilter {
 public:
  void handleToken(const QPDFTokenizer::Token& token) override {
    if (token.getType() == QPDFTokenizer::tt_name) names.insert(token.getValue());
    if (token.getType() == QPDFTokenizer::tt_bad) throw std::runtime_error("other readers may see other names");
  }
  Names names;
};

// The names that the contents use. Nothing when that cannot be told for sure, or not quickly.
std::optional<Names> namesIn(QPDFObjectHandle contents) {
  // 4 MiB, for all streams of the page together.
  constexpr size_t kLongestContents = size_t(4) << 20;
  NameCollector collector;
  const bool isReadable = shielded([&] {
    std::string text;
    for (QPDFObjectHandle stream : contents.wrapInArray().getArrayAsVector()) {
      // The line end keeps tokens apart: "/F1" at the end of one stream and "12" at the start of
      // the next would otherwise become "/F112".
      if (stream.isStream()) text += decodedData(stream, kLongestContents) + '\n';
      // Two streams of 3 MiB each stay below the limit, but not their sum.
      if (text.size() > kLongestContents) raise(kErrorNoMemory);
    }
    Pl_QPDFTokenizer tokenizer("contents", &collector);
    tokenizer.writeString(text);
    tokenizer.finish();
  });
  // An empty set is an answer too: a page without contents uses no names, and its long
  // dictionaries are emptied.
  return isReadable ? std::optional(std::move(collector.names)) : std::nullopt;
}

// Forms and fonts without resources of their own draw with those of the page.
bool borrowsResources(QPDFObjectHandle resource) {
  if (resource.isStream())
    return resource.getDict().getKey("/Subtype").isNameAndEquals("/Form") && !resource.getDict().hasKey("/Resources");
  return resource.isDictionary() && resource.getKey("/Subtype").isNameAndEquals("/Type3") &&
         !resource.hasKey("/Resources");
}

}  // namespace

// Builds a new dictionary and leaves the given one as it is, since other pages may share it. The
// answer can be the given one itself, though, so it must not be changed carelessly. With few at
// 20, a dictionary of 20 fonts stays whole, and one of 21 is sifted.
QPDFObjectHandle usedResources(QPDFObjectHandle resources, QPDFObjectHandle contents, size_t few) {
  if (!resources.isDictionary()) return resources;
  std::optional<Names> names;
  QPDFObjectHandle used = QPDFObjectHandle::newDictionary();
  for (const auto& [kind, entries] : resources.getDictAsMap()) {
    QPDFObjectHandle all = entries;
    used.replaceKey(kind, all);
    if (!all.isDictionary()) continue;
    const auto map = all.getDictAsMap();
    if (map.size() <= few) continue;
    // The contents are read at the first long dictionary and at most once, as a failure ends the
    // work right away.
    if (!names) names = namesIn(contents);
    if (!names) return resources;
    QPDFObjectHandle some = QPDFObjectHandle::newDictionary();
    for (const auto& [name, resource] : map) {
      // Names are compared without their kind: if the contents use a font /R1, an image /R1 stays
      // as well.
      if (!names->contains(name)) continue;
      // What such a form or font draws with is named in its own stream, which was not read, so
      // nothing may be dropped.
      if (borrowsResources(resource)) return resources;
      some.replaceKey(name, resource);
    }
    used.replaceKey(kind, some);
  }
  return used;
}

namespace {

// --- Annotations -------------------------------------------------------------------------------------

// Entries that lead to other pages and other comments, and that nobody needs for drawing.
constexpr const char* kLinks[] = {"/P", "/Popup", "/Parent", "/Kids", "/IRT", "/Dest", "/A", "/AA", "/StructParent"};
// Texts of comments, which nobody reads when there is an appearance.
constexpr const char* kTexts[] = {"/Contents", "/RC", "/T", "/Subj", "/NM", "/M", "/CreationDate"};

// The entries that a form field may have from the fields above it.
constexpr const char* kFieldEntries[] = {"/FT", "/Ff", "/V", "/DA", "/Q", "/MaxLen", "/Opt"};
// What the looks of a field can depend on besides the field itself. /Fields is missing here
// because form() writes its own list.
constexpr const char* kFormEntries[] = {"/DR", "/DA", "/Q", "/NeedAppearances"};

// The annotations of a page as the file has them, and the form that some of them belong to.
class AnnotationTexts {
 public:
  // The objects are shared with the writer of the page, so that no number is given twice, and must
  // outlive this.
  AnnotationTexts(QPDFObjectHandle form, FileObjects& objects) : form_(form), objects_(objects) {}

  // The drawing library refuses a longer list.
  static constexpr size_t kMostOnPage = 10'000;

  // Lists of annotations: each is as long as one page may have it.
  std::vector<std::string> lists(QPDFObjectHandle annotations, FileText& file) {
    std::vector<std::string> lists{"["};
    size_t count = 0;
    for (const QPDFObjectHandle& annotation :
         annotations.isArray() ? annotations.getArrayAsVector() : std::vector<QPDFObjectHandle>()) {
      const std::string text = textOf(annotation, file);
      if (text.empty()) continue;
      // Entries without a text do not count. The 10,001st that has one opens a second list and is
      // the first in it.
      if (count++ == kMostOnPage) {
        lists.push_back("[");
        count = 1;
      }
      lists.back() += text;
    }
    for (std::string& list : lists) list += ']';
    return lists;
  }

  // An entry of the catalog. Without one, fields look as the file has them.
  std::string form() const {
    // Has an answer only after lists(), which collects the fields.
    if (fields_.empty()) return "";
    DictionaryEntries entries;
    for (const char* key : kFormEntries) entries[key] = QPDFObjectHandle(form_).getKeyIfDict(key);
    std::string text;
    appendDictionary(text, entries, objects_.references());
    // The text begins with "<<", which is cut off, as the dictionary is already open; its ">>"
    // closes the whole.
    return "/AcroForm<</Fields[" + fields_ + "]" + text.substr(2);
  }

 private:
  // Answers the annotation itself, or a reference to it for a field that is drawn from its value;
  // empty for what is left out. The entries are a copy, so the open document keeps its own.
  std::string textOf(QPDFObjectHandle annotation, FileText& file) {
    if (!annotation.isDictionary() || annotation.getKey("/Subtype").isNameAndEquals("/Popup")) return "";
    DictionaryEntries entries = annotation.getDictAsMap();
    const bool isField = isDrawnFromValue(annotation, form_);
    if (isField) {
      // Has to happen before /Parent is erased below, as the values may stand there only.
      for (const char* key : kFieldEntries) entries[key] = inheritedEntry(annotation, key);
      // The drawing library knows no usual width.
      if (!entries.contains("/Border"))
        entries.try_emplace("/BS", QPDFObjectHandle::newDictionary({{"/W", QPDFObjectHandle::newInteger(1)}}));
    }
    for (const char* key : kLinks) entries.erase(key);
    if (entries.contains("/AP"))
      for (const char* key : kTexts) entries.erase(key);
    // An attached file can be huge, and is not drawn. Without the entry its icon would not be either.
    if (entries.contains("/FS")) entries.insert_or_assign("/FS", QPDFObjectHandle::newString("file"));
    std::string text;
    appendDictionary(text, entries, objects_.references());
    if (!isField) return text;
    // A field needs a number of its own, because both /Annots of the page and /Fields of the form
    // refer to it.
    const int number = objects_.reserve();
    file.addObject(number, text);
    const std::string reference = std::to_string(number) + " 0 R ";
    fields_ += reference;
    return reference;
  }

  const QPDFObjectHandle form_;
  FileObjects& objects_;
  // References such as "5 0 R 6 0 R ", in the order of the annotations.
  std::string fields_;
};

std::string fileOf(QPDFObjectHandle page, PageParts parts, QPDFObjectHandle layers, QPDFObjectHandle form) {
  std::string bytes = "%PDF-1.7\n%\xE2\xE3\xCF\xD3\n";
  FileText file(bytes);
  constexpr int kCatalog = 1, kPages = 2;
  // Numbers up to 2 are taken by the catalog and the page tree, which the texts below name
  // directly. The filter keeps the pages of the document from coming along through a reference.
  FileObjects objects([](const QPDFObjectHandle& object) { return !leadsAway(object); }, kPages);

  DictionaryEntries entries;
  // The nodes above the page are not written, so what it inherits from them must stand in the page
  // itself.
  for (const char* key : {"/MediaBox", "/CropBox", "/Rotate"}) entries[key] = inheritedEntry(page, key);
  const DictionaryEntries onlyBoxes = entries;
  if (has(parts, PageParts::kContents)) {
    for (const char* key : {"/Contents", "/Group", "/UserUnit"}) entries[key] = page.getKey(key);
    entries["/Resources"] = usedResources(inheritedEntry(page, "/Resources"), entries["/Contents"]);
  }
  AnnotationTexts annotations(form, objects);
  // One empty list makes one page without /Annots when no annotations are wanted.
  std::vector<std::string> lists{""};
  if (has(parts, PageParts::kAnnotations)) lists = annotations.lists(page.getKey("/Annots"), file);
  std::string kids;
  for (const std::string& list : lists) {
    std::string rest;
    // Only the first page gets the contents. With 10,001 annotations there is a second one, which
    // has the same boxes and turn, but nothing printed that would cover the first.
    appendDictionary(rest, kids.empty() ? entries : onlyBoxes, objects.references());
    const int number = objects.reserve();
    file.addObject(number, "<</Type/Page/Parent 2 0 R" + (list.empty() ? "" : "/Annots" + list) + rest.substr(2));
    kids += std::to_string(number) + " 0 R ";
  }

  std::string text = "<</Type/Catalog/Pages 2 0 R" + annotations.form();
  // Without this entry no layer is hidden, which pageFileWithAllLayers() relies on when it passes
  // null.
  if (layers.isDictionary()) {
    text += "/OCProperties ";  // they tell which layers are hidden
    appendValue(text, layers, objects.references());
  }
  file.addObject(kCatalog, text + ">>");
  file.addObject(kPages, "<</Type/Pages/Count " + std::to_string(lists.size()) + "/Kids[" + kids + "]>>");
  objects.writeTo(file);
  // The size is one more than the highest number: 8 if the last object is 7.
  file.finish("/Root 1 0 R/Size " + std::to_string(objects.lastNumber() + 1));
  return bytes;
}

}  // namespace

bool leadsAway(QPDFObjectHandle object) {
  return object.isDictionary() && (object.isDictionaryOfType("/Page") || object.isDictionaryOfType("/Pages") ||
                                   object.isDictionaryOfType("/Catalog"));
}

void dropUnusedResources(QPDFObjectHandle page) {
  // With few at 0, even a dictionary with a single entry is sifted. The result becomes the page's
  // own, so an inherited dictionary stays as it was for other pages.
  page.replaceKey("/Resources", usedResources(inheritedEntry(page, "/Resources"), page.getKey("/Contents"), 0));
  QPDFPageObjectHelper(page).removeUnreferencedResources();  // of its forms too
}

bool isDrawnFromValue(QPDFObjectHandle annotation, QPDFObjectHandle form) {
  if (!form.isDictionary() || !annotation.getKey("/Subtype").isNameAndEquals("/Widget")) return false;
  // Without a normal appearance this holds for every kind of field, whatever /NeedAppearances
  // says.
  if (annotation.getKey("/AP").getKeyIfDict("/N").isNull()) return true;
  QPDFObjectHandle isStale = form.getKey("/NeedAppearances"), kind = inheritedEntry(annotation, "/FT");
  // Only text and choice fields count as out of date; buttons and signatures keep the appearance
  // they have.
  return isStale.isBool() && isStale.getBoolValue() && (kind.isNameAndEquals("/Tx") || kind.isNameAndEquals("/Ch"));
}

std::string pageFile(Document& document, QPDFObjectHandle page, PageParts parts) {
  QPDFObjectHandle catalog = document.pdf().getRoot();
  return fileOf(page, parts, catalog.getKey("/OCProperties"), catalog.getKey("/AcroForm"));
}

std::string pageFileWithAllLayers(QPDFObjectHandle page) {
  return fileOf(page, PageParts::kContents, QPDFObjectHandle::newNull(), QPDFObjectHandle::newNull());
}

}  // namespace viewer
