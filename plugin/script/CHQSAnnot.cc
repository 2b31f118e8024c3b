/*
 * Gives scripts one object per context for a comment, made on demand and found again through a map
 * in the comment's client data. The native half, a CHQSAnnot, hangs in the private data of the
 * script object and observes the comment; once the comment is gone annot_ is null and calls end in
 * an error. Scripts enter through run and get for the members in the table and through propGet and
 * propSet for other names, and both propSet and setProps write through change. Reading script
 * values can run script code, so annot_ is tested again after each such step.
 */
#include "plugin/script/CHQSAnnot.h"

#include <cstdio>
#include <string>
#include <unordered_set>

#include "host/api/HVAnnotHandler.h"
#include "host/api/HavrView.h"
#include "host/api/Mox.h"
#include "host/api/ScriptMembers.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/model/AnnotDrivers.h"
#include "plugin/model/CPDAnnot.h"
#include "plugin/model/CPDAnnotFilter.h"
#include "plugin/model/StateModels.h"
#include "plugin/model/SubtypeInfo.h"
#include "plugin/model/types/icons/CPDStamp.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/script/CAggToQSVal.h"
#include "plugin/script/CommentProps.h"
#include "plugin/script/HSStmQSObject.h"
#include "plugin/script/MethodChecks.h"
#include "plugin/script/QSValToCAgg.h"
#include "plugin/script/ScriptHandles.h"
#include "plugin/script/ViewerHooks.h"
#include "plugin/viewer/IconBundles.h"
#include "resources/strings/scripts.h"

using namespace members;

namespace {

// The key in a comment's client map under which its ObjectsByContext hangs.
constinit const CLazyAtom HQS_K{"HQS"};

// The private data of a script object under this name are its CHQSAnnot. newObject sets them,
// behind reads them and finalize clears them.
constexpr const char* kOwner = "this";
constexpr const char* kPrototype = "Markup";           // among the private data of a context's global object
constexpr const char* kPrototypeProperty = " Markup";  // keeps it alive just as long as that
constexpr const char* kAnnotProvider = "getPDAnnot";

// A script can call our methods on any object, also on one whose private data mean something else.
std::unordered_set<const void*>& owners() {
  // Allocated and never freed, so a CHQSAnnot that is destroyed while the program exits still
  // finds the set.
  static auto& instance = *new std::unordered_set<const void*>;
  return instance;
}

// The objects of one comment, among its client data. Scripts of a document and of the application share none. An object
// that goes takes its entry away.
using ObjectsByContext = std::map<QSContext, QSObject>;

// Null until newObject has made the first object for the comment, and again after forgetQSObject
// has removed the last one. It uses find and not operator[], so that asking leaves no empty entry
// behind.
ObjectsByContext* objectsOf(CPDAnnot& annot) {
  const auto found = annot.getClientMap().find(HQS_K);
  return found == annot.getClientMap().end() ? nullptr : static_cast<ObjectsByContext*>(found->second);
}

// Callers hand the result straight back to the engine as that of the whole call.
bool failDead(QSObject object, const char* name) {
  return QSHFT::raiseError(object, name, nullptr, kQSDead, 0, "the comment is gone");
}

}  // namespace

// An unknown stamp is no error: the property is already set, and the script only gets a line on
// its console. Comments that are not stamps have an empty name here and leave at once.
void tellOfUnknownStamp(const CPDAnnot& annot) {
  const CEStr name = annot.getSubtype() == Stamp_K ? annot.getParam(AP_K).toEStr() : CEStr();
  if (name.isEmpty() || isStampKnown(annot.getDoc(), name)) return;
  CHSText line = miGetZString(IDS_SCRIPT_NO_STAMP);
  // The name is put in by replacement and not with printf, so a percent sign in it does no harm.
  line.replace("%s", CHSText(name.utf8()));
  QSHFT::printConsoleLine(line.utf8().c_str());
}

// What the engine hands over for one method call, bundled so that a method can pass it on
// unchanged when it raises an error. It borrows everything and is valid only during that call.
struct CHQSAnnot::Call {
  QSObject object;
  const char* name;
  QSArguments arguments;
  QSValue result;

  bool fail(QSErrorNumber number, const char* text = nullptr) const {
    return QSHFT::raiseError(object, name, arguments, number, 0, text);
  }
};

// --- Life ------------------------------------------------------------------------------------------------

CHQSAnnot::CHQSAnnot(CPDAnnot* annot, QSContext context) : annot_(annot), context_(context) {
  // From here on behind accepts this address. The destructor strikes it out before anything else.
  owners().insert(this);
  if (annot_) annot_->addObserver(this);
}

// While the comment lives, its entry for this context goes and the observer is taken off, or the
// comment would later notify a destroyed object. After didDie annot_ is null and both steps fall
// away.
CHQSAnnot::~CHQSAnnot() {
  owners().erase(this);
  forgetQSObject();
  if (annot_) annot_->removeObserver(this);
}

// The pointer is looked up in owners before it is cast or used, because another object may keep
// something else under the same name. Null is never in the set, so an object without private data
// gives null too.
CHQSAnnot* CHQSAnnot::behind(QSObject object) {
  void* owner = QSHFT::getPrivateData(object, kOwner);
  return owners().contains(owner) ? static_cast<CHQSAnnot*>(owner) : nullptr;
}

// With objects in two contexts, the first call erases one entry and leaves the map; the second
// finds the map empty afterwards, takes it out of the client data and deletes it. Calling it again
// for the same context changes nothing, which matters because both willDie and the destructor call
// it.
void CHQSAnnot::forgetQSObject() {
  ObjectsByContext* objects = annot_ ? objectsOf(*annot_) : nullptr;
  if (!objects) return;
  objects->erase(context_);
  if (!objects->empty()) return;
  annot_->getClientMap().erase(HQS_K);
  delete objects;
}

// The entry must go now and not in didDie, since the map is reached through the comment's client
// data.
void CHQSAnnot::willDie(CPDAnnot*) {
  forgetQSObject();
  // Moved into a local so that the hold is released at the very end, when no member is touched any
  // more.
  const ScriptObject last = std::move(kept_);  // this one may go with it
}
// The pointer is cleared only here: if releasing kept_ in willDie destroys this object, the
// destructor still needs it to take the observer off.
void CHQSAnnot::didDie(CPDAnnot*) { annot_ = nullptr; }

// The engine calls this when an object goes. The private data are cleared before the owner is
// deleted, so no stale pointer stays with the object. For an object that has no owner behind gives
// null, and deleting null does nothing.
bool CHQSAnnot::finalize(QSObject object) {
  CHQSAnnot* owner = behind(object);
  QSHFT::setPrivateData(object, kOwner, nullptr);
  delete owner;
  return true;
}

// Asking twice for a comment in one context gives the same object while it lives, so properties
// that a script has added are still there.
ScriptObject CHQSAnnot::fromCPDAnnot(QSContext context, CPDAnnot* annot) {
  if (!annot) return {};
  const ObjectsByContext* objects = objectsOf(*annot);
  return objects && objects->contains(context) ? ScriptObject::hold(objects->at(context)) : newObject(context, annot);
}

ScriptObject CHQSAnnot::newObject(QSContext context, CPDAnnot* annot) {
  // Adopted and not held: an object made with kCallerReleases already counts one hold for us,
  // while fromCPDAnnot adds a hold to an object that exists.
  ScriptObject object = ScriptObject::adopt(QSHFT::newObjectFromPrototype(context, kCallerReleases, getProto(context)));
  if (!object) raiseHostError(kErrorNoMemory);
  QSHFT::setPrivateData(object, kOwner, new CHQSAnnot(annot, context));
  using AnnotProvider = PDAnnot(QSObject object);
  // Lets code that has only the script object reach the PDAnnot. A lambda without captures
  // converts to a plain function pointer, which fits into private data. When the comment is gone
  // the answer is an empty PDAnnot.
  AnnotProvider* provider = [](QSObject object) {
    const CHQSAnnot* owner = behind(object);
    return owner && owner->annot_ ? owner->annot_->getAnnot() : PDAnnot();
  };
  QSHFT::setPrivateData(object, kAnnotProvider, reinterpret_cast<void*>(provider));
  // The map stores bare objects and keeps none of them alive; the destructor of the CHQSAnnot
  // takes the entry out when the engine finalizes the object.
  if (!objectsOf(*annot)) annot->getClientMap()[HQS_K] = new ObjectsByContext;
  (*objectsOf(*annot))[context] = object;
  QSHFT::annotationObjectMade(context, object);
  QSHFT::annotationObjectMadeOfClass(context, object, "Markup");
  return object;
}

// --- Members ---------------------------------------------------------------------------------------------
// Reading what a script hands over can run code of that script, and delete the very comment: look again afterwards.

struct CHQSAnnot::Living {
  // run and get use the result of behind without testing it, so they rely on this having accepted
  // the object first.
  static bool accepts(QSObject object) {
    const CHQSAnnot* const owner = behind(object);
    return owner && owner->annot_;
  }
  static bool refuse(QSObject object, const char* name, QSArguments) { return failDead(object, name); }
};

// The method is a template argument, so each member gets a static function of its own with the
// signature that the engine calls, and no lookup by name is needed.
template <bool (CHQSAnnot::*Method)(const CHQSAnnot::Call&)>
bool CHQSAnnot::run(QSObject object, const char* name, QSArguments arguments, QSValue result) {
  return (behind(object)->*Method)({object, name, arguments, result});
}

template <bool (CHQSAnnot::*Getter)(QSValue)>
bool CHQSAnnot::get(QSObject object, const char*, QSValue value) {
  return (behind(object)->*Getter)(value);
}

// Each context has one prototype, which its global object keeps.
QSObject CHQSAnnot::getProto(QSContext context) {
  QSObject global = QSHFT::globalObject(context);
  // Made at the first call in a context; later calls leave here.
  if (auto* known = static_cast<QSObject>(QSHFT::getPrivateData(global, kPrototype))) return known;
  const ScriptObject proto = ScriptObject::adopt(QSHFT::newObject(context, kCallerReleases, "Markup", nullptr));
  if (!proto || !QSHFT::defineValue(global, kPrototypeProperty, ScriptValue(proto), QSHFT::kReadOnly))
    raiseHostError(kErrorNoMemory);
  for (const int32_t attribute : {QSHFT::kHidden, QSHFT::kPermanent})
    QSHFT::setPropertyAttribute(global, kPrototypeProperty, attribute, true);
  // Noted only after the property above holds the prototype. The private data are a bare pointer,
  // and the local hold ends with this function, so without the property the pointer would dangle.
  QSHFT::setPrivateData(global, kPrototype, proto);

  static constexpr MemberOf<Living> kMembers[] = {
      method<&run<&CHQSAnnot::doSetProps>, Access::anybody>("setProps"),
      method<&run<&CHQSAnnot::doGetProps>, Access::anybody>("getProps"),
      method<&run<&CHQSAnnot::doToString>, Access::anybody>("toString"),
      method<&run<&CHQSAnnot::doDestroy>, Access::anybody>("destroy"),
      method<&run<&CHQSAnnot::doTransitionToState>, Access::anybody>("transitionToState"),
      method<&run<&CHQSAnnot::doGetStateInModel>, Access::anybody>("getStateInModel"),
      readOnly<&get<&CHQSAnnot::doGetDoc>, Access::anybody>("doc"),
      readOnly<&get<&CHQSAnnot::doGetUIType>, Access::anybody>("uiType"),
      readOnly<&get<&CHQSAnnot::doGetUIIcon>, Access::anybody>("uiIcon"),
      readOnly<&get<&CHQSAnnot::doGetReviewIcon>, Access::anybody>("reviewIcon"),
      readOnly<&get<&CHQSAnnot::doGetPopupHeelPoint>, Access::anybody>("popupHeelPoint"),
      readOnly<&get<&CHQSAnnot::doGetContainedPopupHeelPoint>, Access::anybody>("containedPopupHeelPoint"),
  };
  addMembers(proto, kMembers);
  // Serves the names that are not in the table. It is registered for AnyObject and not for Living,
  // which is why propGet and propSet test for the owner and for a dead comment themselves.
  addCatchAll<AnyObject, &propGet, &propSet, Access::anybody>(proto);
  QSHFT::setFinalizer(proto, &finalize);
  return proto;
}

// --- Permissions -----------------------------------------------------------------------------------------

bool CHQSAnnot::permRequest(int32_t operation) const {
  // A comment without a document is refused every operation.
  const PDDoc document = annot_->getDoc();
  return document && PDModel::requestPermission(document, kPermAnnotations, operation, nullptr) == kPermGranted;
}

// Where pop-ups lie is nobody's business but the reader's. Everybody may read all but what people wrote.
bool CHQSAnnot::permRequest(int32_t operation, const CEStr& key) const {
  // For kPermExport "author" passes at once while "contents" depends on the document; for
  // kPermModify both depend on it, and only the two pop-up keys pass.
  if (operation == kPermModify && (key == "popupOpen" || key == "popupRect")) return true;
  if (operation == kPermExport && key != "contents" && key != "richContents") return true;
  return permRequest(operation);
}

// --- Properties ------------------------------------------------------------------------------------------

bool CHQSAnnot::propGet(QSObject object, const char* name, QSValue value) {
  const CHQSAnnot* owner = behind(object);
  if (!owner) return false;
  if (!owner->annot_) return failDead(object, name);
  HSAtom key = kNoAtom;
  // A name that never became an atom cannot be the key of a property. Looking it up without making
  // it keeps scripts from filling the atom table with every name they try.
  if (!Core::existingAtom(name, &key)) return false;
  if (!owner->permRequest(kPermExport, name))
    return QSHFT::raiseError(object, name, nullptr, kQSNotAllowed, 0, nullptr);
  CAgg param = owner->annot_->getParam(key);
  if (param.getType() == CAgg::kVoid) return false;
  // CAggToQSVal may change the kind of the value it gets, so it works on one that is cut loose
  // from the comment's own parameters.
  param.makeIndependent();
  CAggToQSVal(value, param);
  return true;
}

bool CHQSAnnot::propSet(QSObject object, const char* name, QSValue value) {
  CHQSAnnot* const owner = behind(object);
  if (!owner) return false;
  if (!owner->annot_) return failDead(object, name);
  if (!MarkedScript::allowsChange(object, name)) return false;
  const HSAtom key = atomForScript(name);
  if (!owner->permRequest(kPermModify, name))
    return QSHFT::raiseError(object, name, nullptr, kQSNotAllowed, 0, nullptr);
  CAgg param = QSValToCAgg(value);
  if (!owner->annot_) return failDead(object, name);
  std::string reason;
  // A single property travels as a map with one entry, so it meets the same checks as a call of
  // setProps.
  const bool isDone = owner->change(CAgg::HSAtomMap{{key, std::move(param)}}, reason);
  // The hold makes a ring, from the object to its owner and back, so the object survives when the
  // script lets go of it. willDie breaks the ring.
  if (isDone && owner->annot_ && owner->annot_->getParam(key).getType() == CAgg::kVoid)
    owner->kept_ = ScriptObject::hold(object);  // what the comment does not know, the engine stores with the object
  return isDone || QSHFT::raiseError(object, name, nullptr, kQSMissing, 0, reason.c_str());
}

// Answers false, with the reason, when the comment stays as it is.
bool CHQSAnnot::change(CAgg props, std::string& reason) const {
  // The order counts: what dropUnchanged takes out is neither checked nor written below.
  spellNumbers(props);
  dropUnchanged(props, *annot_);
  reason = whatIsWrongWith(props, annot_->getDoc(), annot_);
  // Read through a const view, because the plain operator[] can add the key, and setParams would
  // then get a lock that nobody gave. The copy is needed after props has been moved away.
  const CAgg lock = std::as_const(props)[lock_K];
  const bool isLockGiven = lock.getType() != CAgg::kVoid;
  if (reason.empty() && isLockGiven && !gCPDAnnotFilter->canEditLock({annot_}))
    reason = "a comment that is read-only can be neither locked nor unlocked";
  if (!reason.empty()) return false;
  // Has to be asked before props is moved. A name that comes with a picture of its own in
  // APMoxObj_K needs no known stamp.
  const bool choosesStamp = props.has(AP_K) && !props.has(APMoxObj_K);
  // Writing may end the comment, so each step after this tests annot_ again.
  annot_->setParams(std::move(props), kStampModDate);
  if (isLockGiven && annot_) setLockOf(*annot_, lock.toHSBool());
  if (choosesStamp && annot_) tellOfUnknownStamp(*annot_);
  return true;
}

bool CHQSAnnot::doSetProps(const Call& call) {
  if (!MarkedScript::allowsChange(call.object, call.name)) return false;
  QSValue given = QSHFT::getArgument(call.arguments, 0);
  if (QSHFT::countArguments(call.arguments) != 1 || QSHFT::valueType(given) != kQSObject)
    return call.fail(kQSBadArguments, "it takes one object with the new properties");
  CAgg props = QSValToCAgg(given);
  if (!annot_) return failDead(call.object, call.name);
  // All keys are checked before anything is written. Where the document refuses changes,
  // {popupOpen: true, contents: "x"} passes the first key, fails at the second and leaves both as
  // they were.
  for (const auto& [key, value] : props.toMap())
    if (!permRequest(kPermModify, key))
      return call.fail(kQSNotAllowed, ("the document does not permit to change " + key.utf8()).c_str());
  if (std::string reason; !change(std::move(props), reason)) return call.fail(kQSMissing, reason.c_str());
  QSHFT::setValueBoolean(call.result, true);
  return true;
}

bool CHQSAnnot::doGetProps(const Call& call) {
  CAgg props = annot_->getParams();
  props.makeIndependent();
  // A value that may not be read is emptied and the call goes on, where propGet raises an error
  // for the same key.
  for (auto& [key, value] : props.toMap())
    if (!permRequest(kPermExport, key)) value = CAgg();
  CAggToQSVal(call.result, props);
  return true;
}

// "[Markup    3 Ann's note]"
bool CHQSAnnot::doToString(const Call& call) {
  // The longest start is 7 characters, a number of 11 such as -2147483648, a space and the final
  // zero: 20 of the 32 bytes.
  char start[32];
  std::snprintf(start, sizeof start, "[Markup%5d ", annot_->getParam(page_K).toHSInt32());
  const CHSText text = start + annot_->getParamAsText(name_K) + "]";
  QSHFT::setValueText(call.result, text.get());
  return true;
}

bool CHQSAnnot::doDestroy(const Call& call) {
  if (!MarkedScript::allowsChange(call.object, call.name)) return false;
  if (!permRequest(kPermDelete)) return call.fail(kQSNotAllowed);
  // The last use of this object: destroying the comment runs willDie, which can release the hold
  // in kept_. Later calls from the script then get the error of a dead comment.
  annot_->destroy(true);
  return true;
}

// --- Review states ---------------------------------------------------------------------------------------

bool CHQSAnnot::doTransitionToState(const Call& call) {
  if (!MarkedScript::allowsChange(call.object, call.name)) return false;
  // Asks for the right to create, not for the right to modify as propSet does.
  if (!permRequest(kPermCreate)) return call.fail(kQSNotAllowed);
  const char *type = nullptr, *state = nullptr;
  const QSParameter parameters[] = {{"cStateType", &type}, {"cState", &state}, {}};
  if (!ParseScriptArguments(call.object, call.name, call.arguments, parameters)) return false;
  if (!annot_) return failDead(call.object, call.name);
  const CHVActionHandler* const model = findStateModel(annot_->getDoc(), atomForScript(type));
  if (!model) return call.fail(kQSFailed, miGetZString(IDS_SCRIPT_NO_STATE_MODEL).c_str());
  const HSAtom stateAtom = atomForScript(state);
  // Which states are valid depends on the model, so the model is found first: "Accepted" is looked
  // for within "Review".
  if (!model->isValidState(stateAtom)) return call.fail(kQSMissing, miGetZString(IDS_SCRIPT_NO_STATE).c_str());
  model->setState(annot_, stateAtom);
  return true;
}

bool CHQSAnnot::doGetStateInModel(const Call& call) {
  const char *type = nullptr, *user = nullptr;
  const QSParameter parameters[] = {{"cStateType", &type}, {"cUser", &user, QSParameter::kOptional}, {}};
  if (!ParseScriptArguments(call.object, call.name, call.arguments, parameters)) return false;
  if (!annot_) return failDead(call.object, call.name);
  const CHVActionHandler* const model = findStateModel(annot_->getDoc(), atomForScript(type));
  if (!model) return call.fail(kQSFailed, miGetZString(IDS_SCRIPT_NO_STATE_MODEL).c_str());
  CAgg::Vector records;
  // Yields one record for each author in the model. With cUser only an exact match stays; when
  // nobody matches, the script gets the conversion of an empty vector and no error.
  for (const auto& [author, state] : model->getCurrentState(annot_)) {
    if (user && author != user) continue;
    records.push_back(CAgg::Map{{"author", author},
                                {"state", state[state_K]},
                                {"stateModel", state[stateModel_K]},
                                {"modDate", state[modDate_K]},
                                {"Name", model->getStateName(state[state_K].toHSAtom())}});
  }
  CAggToQSVal(call.result, CAgg(std::move(records)));
  return true;
}

// --- Read-only properties ----------------------------------------------------------------------------------

bool CHQSAnnot::doGetDoc(QSValue value) {
  QSHFT::setValueObject(value, QSHFT::documentObject(annot_->getDoc()));
  return true;
}

namespace {

void setTypeName(QSValue value, HSAtom subtype) { QSHFT::setValueString(value, Core::atomText(subtype)); }

}  // namespace

bool CHQSAnnot::doGetUIType(QSValue value) {
  setTypeName(value, annot_->getSubtype());
  // The subtype's own name is already set and stays unless a handler offers another one.
  withSubtypeInfo(annot_->getSubtype(), [value](const HVAnnotHandlerInfo& info) {
    if (info.name) QSHFT::setValueString(value, info.name);
  });
  return true;
}

bool CHQSAnnot::doGetUIIcon(QSValue value) {
  const ScriptBracket bracket(QSHFT::contextOfValue(value));
  // Set first as a fallback: the name of the subtype remains when no picture can be made.
  setTypeName(value, annot_->getSubtype());
  const auto setIcon = [value](HVIconBundle icon) {
    if (QSObject picture = HVIconToQSObject(QSHFT::contextOfValue(value), icon)) QSHFT::setValueObject(value, picture);
  };
  // A reply gets the reply picture without the viewer being asked. Other comments get what the
  // hook gives, with a cube laid over it if they have a driver.
  if (annot_->isInReplyTo())
    setIcon(miGetIconBundle6FromName("C_ReplyDyn_83x83_N.bundle"));
  else if (const HVIconBundle icon =
               gHQSViewerHooks.iconOfAnnot ? gHQSViewerHooks.iconOfAnnot(annot_->getAnnot()) : nullptr)
    setIcon(annot_->getDriver() != kNoAtom ? layerOnIcon(icon, "C_3DCube_83x83.png") : icon);
  return true;
}

// Only comments with a driver have such an icon.
bool CHQSAnnot::doGetReviewIcon(QSValue value) {
  const MoxObj form =
      gCPDAnnotDrivers.get3DAppearance ? gCPDAnnotDrivers.get3DAppearance(annot_->getAnnot()) : MoxObj();
  // The hook can answer with no object at all or with a PDF null object; either way the value is
  // left untouched.
  if (!form || Mox::objectType(form) == kMoxNull) return true;
  const QSContext context = QSHFT::contextOfValue(value);
  const ScriptBracket bracket(context);
  const QSIconRecord icon{annot_->getDoc(), form};
  QSHFT::setValueObject(value, QSHFT::newHostObject(context, kEngineOwns, "Icon", &icon));
  return true;
}

// The flag is all that sets this property apart from containedPopupHeelPoint.
bool CHQSAnnot::doGetPopupHeelPoint(QSValue value) {
  CAggToQSVal(value, CAgg(annot_->getPopupHeelPoint(false)));
  return true;
}

bool CHQSAnnot::doGetContainedPopupHeelPoint(QSValue value) {
  CAggToQSVal(value, CAgg(annot_->getPopupHeelPoint(true)));
  return true;
}
