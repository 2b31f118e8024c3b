// Such things are looked for in every object that the document can reach, not only where they usually are: a picture
// may have metadata of its own, and any action may lead on to a script.
#include "host/redaction/examine/HiddenInformation.h"

#include <functional>

#include "host/api/HavrView.h"
#include "host/pdf/objects/EmbeddedFiles.h"
#include "host/pdf/objects/Entries.h"
#include "host/pdf/objects/NameTrees.h"
#include "host/pdf/pages/Pages.h"

namespace viewer {
namespace {

bool has(const Object& holder, const std::string& key) { return !entry(holder, key).isNull(); }

std::string wordsOf(Object value) {
  return value.isString() ? value.getUTF8Value() : value.isName() ? value.getName().substr(1) : "";
}

std::string labelled(const std::string& label, const std::string& value) {
  return label.empty() || value.empty() ? label + value : label + ": " + value;
}

// The dictionaries that can be reached from the root, those of streams too; with keys, only by way of those.
std::vector<Object> dictionariesBelow(const Object& root, const std::vector<std::string>& keys = {}) {
  std::vector<Object> found, waiting{root};
  std::set<QPDFObjGen> seen;
  while (!waiting.empty()) {
    Object object = waiting.back();
    waiting.pop_back();
    if (object.isIndirect() && !seen.insert(object.getObjGen()).second) continue;
    if (object.isStream()) object = object.getDict();
    if (object.isArray()) {
      const std::vector<Object> items = object.getArrayAsVector();
      waiting.insert(waiting.end(), items.rbegin(), items.rend());
    } else if (object.isDictionary()) {
      found.push_back(object);
      for (const std::string& key : keys) waiting.push_back(object.getKey(key));
      if (keys.empty())
        for (const auto& [key, value] : object.ditems()) waiting.push_back(value);
    }
  }
  return found;
}

// "Approved-ENU-90": the name, a language and a rotation. Scripts keep other pictures there too, under any name.
bool isNameOfComment(const std::string& key) {
  const size_t rotation = key.rfind('-'), language = key.rfind('-', rotation - 1);
  return rotation != key.npos && language != key.npos && rotation - language == 4 && rotation + 1 < key.size() &&
         key.find_first_not_of("0123456789", rotation + 1) == key.npos;
}

// Answers, with their names, the pictures that no annotation shows, not even as a part of another.
std::vector<std::pair<std::string, Object>> unusedAppearances(Document& document) {
  std::vector<std::pair<std::string, Object>> found;
  forEachName(nameTreeOf(document, "AP", false), [&](MoxObj key, MoxObj value) {
    if (const std::string name = wordsOf(objectOf(key)); objectOf(value).isStream() && isNameOfComment(name))
      found.emplace_back(name, objectOf(value));
    return true;
  });
  if (found.empty()) return found;
  std::vector<Object> shown;
  PageList& pages = document.part<PageList>();
  for (int32_t page = 0; page < pages.count(); ++page)
    for (const Object& annotation : itemsOf(entry(pages.at(page), "/Annots")))
      for (const char* key : {"/AP", "/MK"}) shown.push_back(entry(annotation, key));
  std::set<Identity> used;
  for (const Object& one : dictionariesBelow(Object::newArray(shown))) used.insert(identityOf(one));
  std::erase_if(found, [&](const auto& one) { return used.contains(identityOf(entriesOf(one.second))); });
  return found;
}

// The things of one kind that there are, and what it takes to remove them.
struct Finds {
  std::vector<std::string> things;
  std::vector<std::pair<Object, std::string>> entries;  // dictionaries, and the key that goes from each
  std::vector<Object> objects;                          // they go from wherever they are named
  std::vector<Object> annotations;
  std::vector<std::function<void()>> otherChanges;

  void addEntries(const Object& holder, std::initializer_list<const char*> keys) {
    for (const char* key : keys)
      if (has(holder, key)) entries.emplace_back(holder, key);
  }
};

class Examination {
 public:
  explicit Examination(Document& document)
      : document_(document),
        trailer_(document.pdf().getTrailer()),
        catalog_(document.pdf().getRoot()),
        all_(dictionariesBelow(catalog_)) {
    PageList& pages = document.part<PageList>();
    for (int32_t page = 0; page < pages.count(); ++page)
      if (Object list = entry(pages.at(page), "/Annots"); list.isArray())
        for (const Object& annotation : list.getArrayAsVector())
          if (has(annotation, "/Subtype")) annotations_.emplace_back(page, annotation);
  }

  Finds find(HiddenKind kind) const {
    switch (kind) {
      case HiddenKind::kMetadata:
        return metadata();
      case HiddenKind::kBookmarks:
        return bookmarks();
      case HiddenKind::kComments:
        return comments();
      case HiddenKind::kAttachments:
        return attachments();
      case HiddenKind::kFormValues:
        return formValues();
      default:
        return scripts();
    }
  }

 private:
  Finds metadata() const {
    Finds finds;
    if (Object information = entry(trailer_, "/Info"); information.isDictionary())
      for (const auto& [key, value] : information.ditems())
        finds.things.push_back(labelled(key.substr(1), wordsOf(value)));
    finds.addEntries(trailer_, {"/Info"});
    finds.objects.push_back(entry(trailer_, "/Info"));
    for (const Object& holder : all_) {
      if (entry(holder, "/Metadata").isStream()) {
        finds.things.push_back(holder.isSameObjectAs(catalog_) ? "XMP metadata" : "XMP metadata of a page or picture");
        finds.addEntries(holder, {"/Metadata"});
      }
      if (entry(holder, "/PieceInfo").isDictionary()) {
        finds.things.push_back("Private data of the program that made it");
        finds.addEntries(holder, {"/PieceInfo"});
      }
      // TeX tells of each picture where its file lay, and what that said of itself.
      if (has(holder, "/PTEX.FileName"))
        finds.things.push_back(labelled("File of a picture", wordsOf(entry(holder, "/PTEX.FileName"))));
      if (Object information = entry(holder, "/PTEX.InfoDict"); information.isDictionary()) {
        finds.things.push_back("Document information of a picture");
        finds.objects.push_back(information);
      }
      finds.addEntries(holder, {"/PTEX.FileName", "/PTEX.InfoDict"});
    }
    return finds;
  }

  Finds bookmarks() const {
    Finds finds;
    finds.objects = dictionariesBelow(entry(catalog_, "/Outlines"), {"/Next", "/First"});
    for (const Object& item : finds.objects)
      if (has(item, "/Title")) finds.things.push_back(wordsOf(entry(item, "/Title")));
    finds.addEntries(catalog_, {"/Outlines"});
    if (hasName(catalog_, "/PageMode", "/UseOutlines")) finds.addEntries(catalog_, {"/PageMode"});
    return finds;
  }

  // Finds all annotations but links and form fields, which are part of the page.
  Finds comments() const {
    Finds finds;
    for (const auto& [page, annotation] : annotations_) {
      const std::string subtype = wordsOf(entry(annotation, "/Subtype"));
      if (subtype == "Link" || subtype == "Widget") continue;
      finds.annotations.push_back(annotation);
      if (subtype == "Popup" && has(annotation, "/Parent")) continue;
      const std::string contents = wordsOf(entry(annotation, "/Contents"));
      finds.things.push_back(labelled("Page " + std::to_string(page + 1), contents.empty() ? subtype : contents));
    }
    for (const auto& [name, picture] : unusedAppearances(document_))
      if (!name.starts_with("~icon"))  // which tells nothing
        finds.things.push_back(labelled("Picture of a removed comment", name.substr(0, name.find_last_of('-') - 4)));
    finds.otherChanges.push_back([this] { removeUnusedAppearances(document_); });
    return finds;
  }

  Finds attachments() const {
    Finds finds;
    for (const Object& holder : all_) {
      finds.addEntries(holder, {"/AF"});
      if (!entry(holder, "/EF").isDictionary()) continue;
      finds.things.push_back(wordsOf(entry(holder, has(holder, "/UF") ? "/UF" : "/F")));
      finds.addEntries(holder, {"/EF", "/RF"});
      finds.objects.push_back(holder);
    }
    if (has(trailer_, "/AdditionalStreams")) finds.things.push_back("The file from which the document was made");
    finds.addEntries(trailer_, {"/AdditionalStreams", "/DocChecksum"});
    finds.addEntries(entry(catalog_, "/Names"), {"/EmbeddedFiles"});
    finds.addEntries(catalog_, {"/Collection"});
    const auto isFile = [](const Object& one) { return hasName(one, "/Subtype", "/FileAttachment"); };
    for (const auto& [page, annotation] : annotations_)
      if (isFile(annotation) || isFile(entry(annotation, "/Parent"))) finds.annotations.push_back(annotation);
    return finds;
  }

  // The picture of a text, a choice or a signature shows its value a second time; that of a box only its state.
  Finds formValues() const {
    Finds finds;
    const Object form = entry(catalog_, "/AcroForm");
    std::vector<Object> roots{entry(form, "/Fields")};
    for (const auto& [page, annotation] : annotations_)
      if (hasName(annotation, "/Subtype", "/Widget")) roots.push_back(annotation);
    for (Object field : dictionariesBelow(Object::newArray(roots), {"/Parent", "/Kids"})) {
      Object value = entry(field, has(field, "/V") ? "/V" : "/DV");
      if (has(field, "/RV") || !(value.isNull() || value.isNameAndEquals("/Off") || value.unparse() == "()"))
        finds.things.push_back(labelled(wordsOf(entry(field, "/T")), wordsOf(value)));
      finds.addEntries(field, {"/V", "/DV", "/RV", "/I"});
      if (!isButton(field))
        finds.addEntries(field, {"/AP"});
      else if (has(field, "/AS"))
        finds.otherChanges.push_back([field]() mutable { field.replaceKey("/AS", Object::newName("/Off")); });
    }
    if (has(form, "/XFA")) finds.things.push_back("The data of an XFA form");
    finds.addEntries(form, {"/XFA", "/SigFlags"});
    finds.addEntries(catalog_, {"/Perms", "/DSS", "/NeedsRendering"});  // signatures, and the certificates behind them
    return finds;
  }

  static bool isButton(const Object& field) {
    for (const Object& holder : dictionariesBelow(field, {"/Parent"}))
      if (has(holder, "/FT")) return hasName(holder, "/FT", "/Btn");
    return false;
  }

  // An action that leads on to others stays, with nothing to run.
  Finds scripts() const {
    Finds finds;
    const auto isOnlyScript = [](const Object& one) { return hasName(one, "/S", "/JavaScript") && !has(one, "/Next"); };
    for (Object holder : all_) {
      for (const auto& [key, value] : holder.ditems())
        if (isOnlyScript(value)) finds.entries.emplace_back(holder, key);
      Object script = entry(holder, "/JS");
      if (!script.isStream() && wordsOf(script).empty()) continue;
      finds.things.push_back(script.isStream() ? "A longer script" : wordsOf(script));
      finds.otherChanges.push_back([holder]() mutable { holder.replaceKey("/JS", Object::newString("")); });
    }
    finds.addEntries(entry(catalog_, "/Names"), {"/JavaScript"});
    return finds;
  }

  Document& document_;
  Object trailer_, catalog_;
  std::vector<Object> all_;
  std::vector<std::pair<int32_t, Object>> annotations_;  // with their pages
};

// Calls the usual operation, so that everybody hears of it. A listener may take other annotations along.
void removeAnnotations(Document& document, const std::vector<Object>& annotations) {
  for (const Object& object : annotations) {
    const PDAnnot annotation = PDModel::annotationFromObject(document.store().handleOf(object));
    for (int32_t number; (number = PDModel::annotationPageNumber(annotation)) >= 0;) {
      const PageReference page(document, number);
      PDModel::removeAnnotation(page, PDModel::annotationIndex(page, annotation));
    }
  }
}

void remove(Document& document, Finds finds) {
  removeAnnotations(document, finds.annotations);
  for (auto& [holder, key] : finds.entries) holder.removeKey(key);
  for (const auto& change : finds.otherChanges) change();
  // The structure tree, or an action, may still name them: then there is nothing in them any more.
  for (std::vector<Object>* gone : {&finds.objects, &finds.annotations})
    for (Object& object : *gone)
      if (object.isDictionary())
        for (const std::string& key : object.getKeys()) object.removeKey(key);
}

}  // namespace

std::map<HiddenKind, std::vector<std::string>> findHiddenInformation(Document& document) {
  using enum HiddenKind;
  const Examination examination(document);
  std::map<HiddenKind, std::vector<std::string>> found;
  for (const HiddenKind kind : {kMetadata, kBookmarks, kComments, kAttachments, kFormValues, kScripts})
    if (Finds finds = examination.find(kind); !finds.things.empty()) found[kind] = std::move(finds.things);
  return found;
}

void removeUnusedAppearances(Document& document) {
  std::set<Identity> unused;
  for (const auto& [name, picture] : unusedAppearances(document)) unused.insert(identityOf(picture));
  if (unused.empty()) return;
  removeNames(document, "AP", [&](const Object& one) { return unused.contains(identityOf(one)); });
}

void removeHiddenInformation(Document& document, const std::set<HiddenKind>& kinds) {
  if (kinds.empty()) return;
  noteRedaction(document);
  document.store().changed();
  for (const HiddenKind kind : kinds) {
    remove(document, Examination(document).find(kind));
    // An open note that had no pop-up gets one when it is touched.
    if (kind == HiddenKind::kComments) remove(document, Examination(document).find(kind));
  }
  HavrView::clearUndo(document.handle());
}

}  // namespace viewer
