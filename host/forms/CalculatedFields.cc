// Runs the calculation scripts of a stamp file's text fields, and draws the fields anew.
//
// People pass such files around, so the scripts run in a heap of their own, where there is only this:
//
//   event.value      what the field shall show; empty at first
//   event.stampName  the stamp that is wanted
//   event.forReal    false while it is only looked at
//   event.source     .documentFileName and .numPages of the document that gets it, if there is one
//   identity         .name, .loginName, .corporation, .email, .department, .title, .firstName, .lastName, .abbreviation
#include <glib.h>

#include <qpdf/JSON.hh>
#include <qpdf/QPDFFormFieldObjectHelper.hh>
#include <set>

#include "host/api/Forms.h"
#include "host/api/HavrSupport.h"
#include "host/api/HavrView.h"
#include "host/core/Console.h"
#include "host/core/Errors.h"
#include "host/core/PercentEscapes.h"
#include "host/core/Texts.h"
#include "host/core/cabinets/Cabinets.h"
#include "host/core/files/OwnedPath.h"
#include "host/forms/FieldAppearance.h"
#include "host/forms/FormsStart.h"
#include "host/pdf/objects/StreamData.h"
#include "host/script/DocumentObjects.h"
#include "host/script/ScriptRunner.h"

namespace viewer {
namespace {

using Object = QPDFObjectHandle;

constexpr size_t kLongestScript = size_t(1) << 20;
constexpr int kMostStops = 2;  // each takes seconds; after them the other fields of this calculation stay empty

// --- What scripts find -------------------------------------------------------------------------------------

std::string identityField(HVIdentityField field) {
  const OwnedText text(newText());
  HavrView::identityText(field, text.get());
  return utf8Of(text.get());
}

JSON identity() {
  constexpr std::pair<const char*, HVIdentityField> kFields[] = {
      {"loginName", kLoginName},   {"corporation", kOrganisation},
      {"email", kEmail},           {"title", kJobTitle},
      {"department", kDepartment}, {"firstName", kFirstName},
      {"lastName", kLastName},     {"abbreviation", kOrganisationAbbreviation}};
  const OwnedText user(newText());
  HavrView::userName(user.get());
  JSON fields = JSON::makeDictionary();
  fields.addDictionaryMember("name", JSON::makeString(utf8Of(user.get())));
  for (const auto& [name, field] : kFields) fields.addDictionaryMember(name, JSON::makeString(identityField(field)));
  return fields;
}

JSON sourceOf(const HSCabinetRec& event) {
  const auto* const pointer = event.get<PointerValue>("qsoSource");
  Document* const target = pointer && pointer->typeName() == "QSObject"
                               ? findDocument(documentBehindObject(static_cast<QSObject>(pointer->pointer())))
                               : nullptr;
  if (!target) return JSON::makeNull();
  const OwnedText name(newText());
  if (target->file()) {
    const OwnedPath path(target->file());
    HavrSupport::fileNameText(path.fileSystem(), path.get(), name.get());
  }
  JSON source = JSON::makeDictionary();
  source.addDictionaryMember("documentFileName", JSON::makeString(utf8Of(name.get())));
  source.addDictionaryMember("numPages", JSON::makeInt(PDModel::countPages(target->handle())));
  return source;
}

// A script that defines both objects. Its values are a text inside it, so that none of them can be taken for code.
std::string preludeFor(const HSCabinetRec& event) {
  JSON values = JSON::makeDictionary();
  values.addDictionaryMember("identity", identity());
  values.addDictionaryMember("source", sourceOf(event));
  values.addDictionaryMember("stampName", JSON::makeString(utf8Of(event.text("stampName"))));
  values.addDictionaryMember("forReal", JSON::makeBool(event.valueOr("forReal", false)));
  return R"((function (global, given) {
    function fixed(value) { return {value: Object.freeze(value), enumerable: true}; }
    Object.defineProperties(global, {
      identity: fixed(given.identity),
      event: {value: Object.create(Object.prototype, {
        type: fixed("App"), name: fixed("Calculate"), stampName: fixed(given.stampName), forReal: fixed(given.forReal),
        source: fixed(given.source), value: {value: "", writable: true, enumerable: true}})}});
  })(this, JSON.parse(decodeURIComponent(")" +
         percentEscaped(values.unparse()) + "\")));";
}

// --- Running them ------------------------------------------------------------------------------------------

std::optional<std::string> calculationOf(Object field) {
  if (!field.isDictionary() || QPDFFormFieldObjectHelper(field).getFieldType() != "/Tx") return {};
  Object script = field.getKey("/AA").getKeyIfDict("/C").getKeyIfDict("/JS");
  if (script.isString()) return script.getUTF8Value();
  if (!script.isStream()) return {};
  std::string text;
  shielded([&] { text = Object::newString(decodedData(script, kLongestScript)).getUTF8Value(); });
  return text;
}

class Calculation {
 public:
  explicit Calculation(const HSCabinetRec& event) : prelude_(preludeFor(event)) {}

  // Answers the value that the script gives the field; empty when it fails.
  std::string valueOf(const std::string& script, const std::string& fieldName) {
    static auto& endless = *new std::set<size_t>;  // nobody waits for the same script twice
    const size_t digest = std::hash<std::string>()(script);
    if (isForStranger_ || stops_ == kMostStops || endless.contains(digest)) return "";
    if (!sandbox_) sandbox_.emplace().run(prelude_, fieldName);
    ScriptReport report = sandbox_->run("event.value = ''", fieldName);
    if (report.isDone) report = sandbox_->run(script, fieldName);
    if (report.isDone)
      report = sandbox_->run("event.value == null ? '' : String(event.value).slice(0, 1000)", fieldName);
    if (report.isDone) return report.text;
    printLine("Stamp: " + report.text);
    if (sandbox_->hasEnded()) {
      sandbox_.reset();
      endless.insert(digest);
      ++stops_;
    }
    return "";
  }

 private:
  // A document's script may place a stamp and read it, and is not to learn in that way who the person is.
  const bool isForStranger_ = ScriptEngine::get().current()->realm->isGuest();
  const std::string prelude_;
  std::optional<ScriptSandbox> sandbox_;
  int stops_ = 0;
};

// Nobody should be asked to save what was only calculated.
class KeepUnmodified {
 public:
  explicit KeepUnmodified(Document& document)
      : document_(document), wasModified_(document.flags() & kDocNeedsSave), quiet_(document.unsavedChanges()) {}
  ~KeepUnmodified() {
    if (!wasModified_) document_.store().setModified(false);
  }
  KeepUnmodified(const KeepUnmodified&) = delete;
  KeepUnmodified& operator=(const KeepUnmodified&) = delete;

 private:
  Document& document_;
  const bool wasModified_;
  const QuietChange quiet_;
};

void calculateFields(PDDoc handle, HSCabinet event) {
  Document& document = documentOf(handle);
  if (!event) raise(kErrorBadParameter, "a calculation needs its event");
  Object order = document.pdf().getRoot().getKey("/AcroForm").getKeyIfDict("/CO");
  if (!order.isArray()) return;
  const KeepUnmodified unmodified(document);
  Calculation calculation(*event);
  for (const Object& field : order.getArrayAsVector())
    if (const std::optional<std::string> script = calculationOf(field))
      setFieldText(document, field, calculation.valueOf(*script, QPDFFormFieldObjectHelper(field).getPartialName()));
}

}  // namespace

void provideCalculatedFields() { gHavrFormHFT->provide<Forms::calculateFields, &calculateFields>(); }

}  // namespace viewer
