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

bool has(PageParts parts, PageParts part) { return int(parts) & int(part); }

// --- Resources ---------------------------------------------------------------------------------------

using Names = std::unordered_set<std::string>;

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
  constexpr size_t kLongestContents = size_t(4) << 20;
  NameCollector collector;
  const bool isReadable = shielded([&] {
    std::string text;
    for (QPDFObjectHandle stream : contents.wrapInArray().getArrayAsVector()) {
      if (stream.isStream()) text += decodedData(stream, kLongestContents) + '\n';
      if (text.size() > kLongestContents) raise(kErrorNoMemory);
    }
    Pl_QPDFTokenizer tokenizer("contents", &collector);
    tokenizer.writeString(text);
    tokenizer.finish();
  });
  return isReadable ? std::optional(std::move(collector.names)) : std::nullopt;
}

// Forms and fonts without resources of their own draw with those of the page.
bool borrowsResources(QPDFObjectHandle resource) {
  if (resource.isStream())
    return resource.getDict().getKey("/Subtype").isNameAndEquals("/Form") && !resource.getDict().hasKey("/Resources");
  return resource.isDictionary() && resource.getKey("/Subtype").isNameAndEquals("/Type3") &&
         !resource.hasKey("/Resources");
}

// The resources that the contents name. Small dictionaries stay as they are, and all where the contents cannot be read.
QPDFObjectHandle usedResources(QPDFObjectHandle resources, QPDFObjectHandle contents, size_t few = 20) {
  if (!resources.isDictionary()) return resources;
  std::optional<Names> names;
  QPDFObjectHandle used = QPDFObjectHandle::newDictionary();
  for (const auto& [kind, entries] : resources.getDictAsMap()) {
    QPDFObjectHandle all = entries;
    used.replaceKey(kind, all);
    if (!all.isDictionary()) continue;
    const auto map = all.getDictAsMap();
    if (map.size() <= few) continue;
    if (!names) names = namesIn(contents);
    if (!names) return resources;
    QPDFObjectHandle some = QPDFObjectHandle::newDictionary();
    for (const auto& [name, resource] : map) {
      if (!names->contains(name)) continue;
      if (borrowsResources(resource)) return resources;
      some.replaceKey(name, resource);
    }
    used.replaceKey(kind, some);
  }
  return used;
}

// --- Annotations -------------------------------------------------------------------------------------

// They lead to other pages and other comments, and nothing of them is drawn.
constexpr const char* kLinks[] = {"/P", "/Popup", "/Parent", "/Kids", "/IRT", "/Dest", "/A", "/AA", "/StructParent"};
// Nobody reads them when there is an appearance.
constexpr const char* kTexts[] = {"/Contents", "/RC", "/T", "/Subj", "/NM", "/M", "/CreationDate"};

void appendAnnotations(std::string& out, QPDFObjectHandle annotations, const ReferenceNumber& numberOf) {
  out += '[';
  if (annotations.isArray()) {
    for (QPDFObjectHandle annotation : annotations.getArrayAsVector()) {
      if (!annotation.isDictionary() || annotation.getKey("/Subtype").isNameAndEquals("/Popup")) continue;
      DictionaryEntries entries = annotation.getDictAsMap();
      for (const char* key : kLinks) entries.erase(key);
      if (entries.contains("/AP"))
        for (const char* key : kTexts) entries.erase(key);
      // An attached file can be huge, and is not drawn. Without the entry its icon would not be either.
      if (entries.contains("/FS")) entries.insert_or_assign("/FS", QPDFObjectHandle::newString("file"));
      appendDictionary(out, entries, numberOf);
    }
  }
  out += ']';
}

bool leadsAway(QPDFObjectHandle object) {
  return object.isDictionary() && (object.isDictionaryOfType("/Page") || object.isDictionaryOfType("/Pages") ||
                                   object.isDictionaryOfType("/Catalog"));
}

std::string fileOf(QPDFObjectHandle page, PageParts parts, QPDFObjectHandle layers) {
  std::string bytes = "%PDF-1.7\n%\xE2\xE3\xCF\xD3\n";
  FileText file(bytes);
  constexpr int kCatalog = 1, kPages = 2, kPage = 3;
  FileObjects objects([](const QPDFObjectHandle& object) { return !leadsAway(object); }, kPage);

  DictionaryEntries entries;
  for (const char* key : {"/MediaBox", "/CropBox", "/Rotate"}) entries[key] = inheritedEntry(page, key);
  if (has(parts, PageParts::kContents)) {
    for (const char* key : {"/Contents", "/Group", "/UserUnit"}) entries[key] = page.getKey(key);
    entries["/Resources"] = usedResources(inheritedEntry(page, "/Resources"), entries["/Contents"]);
  }
  std::string text = "<</Type/Page/Parent 2 0 R";
  if (has(parts, PageParts::kAnnotations)) {
    text += "/Annots";
    appendAnnotations(text, page.getKey("/Annots"), objects.references());
  }
  std::string rest;
  appendDictionary(rest, entries, objects.references());
  file.addObject(kPage, text + rest.substr(2));

  text = "<</Type/Catalog/Pages 2 0 R";
  if (layers.isDictionary()) {
    text += "/OCProperties ";  // they tell which layers are hidden
    appendValue(text, layers, objects.references());
  }
  file.addObject(kCatalog, text + ">>");
  file.addObject(kPages, "<</Type/Pages/Count 1/Kids[3 0 R]>>");
  objects.writeTo(file);
  file.finish("/Root 1 0 R/Size " + std::to_string(objects.lastNumber() + 1));
  return bytes;
}

}  // namespace

void dropUnusedResources(QPDFObjectHandle page) {
  page.replaceKey("/Resources", usedResources(inheritedEntry(page, "/Resources"), page.getKey("/Contents"), 0));
  QPDFPageObjectHelper(page).removeUnreferencedResources();  // of its forms too
}

std::string pageFile(Document& document, QPDFObjectHandle page, PageParts parts) {
  return fileOf(page, parts, document.pdf().getRoot().getKey("/OCProperties"));
}

std::string pageFileWithAllLayers(QPDFObjectHandle page) {
  return fileOf(page, PageParts::kContents, QPDFObjectHandle::newNull());
}

}  // namespace viewer
