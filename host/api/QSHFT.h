// Table "QSHFT": the script engine.
//
// A script runs in a context, which has global objects of its own. The scripts that a document brings have a heap of
// their own, and those of the application another. Objects can pass between the contexts of one heap only, and a handle
// names one script object wherever it is met: make the arguments of a call in the context of its object. Who gets a
// value or an object with kCallerReleases gives it back (releaseValue, releaseObject); with kEngineOwns it lasts until
// the running native method ends, or outside of one until the outermost bracket (enterContext) does.
//
// An operation that runs script code answers false when the script fails. The exception is then pending in the
// context of the object: copyException gives it, and error handlers have heard of it already.
//
// Native methods and properties answer false after raiseError, raiseParameterError or throwError. What they raise as
// a host error reaches the script as an error that carries the code in the private data "HSRaiseERRORCODE".
#pragma once

#include <bit>

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gQSHFT = nullptr;

using QSContext = struct QSContextRec*;
using QSObject = struct QSObjectRec*;  // functions and arrays too; also an event
using QSValue = struct QSValueRec*;
using QSArguments = struct QSArgumentsRec*;

enum QSKeep : int16_t { kCallerReleases = 0, kEngineOwns = 1 };

enum QSValType : int32_t {
  kQSBoolean = 0,
  kQSNumber = 1,
  kQSObject = 2,
  kQSString = 3,
  kQSUndefined = 4,
  kQSNull = 5,
};

// Numbers of raiseError, known to scripts as errorCode.
enum QSErrorNumber : int32_t {
  kQSMissing = 1,  // no such object, or an argument out of range
  kQSBadArguments = 5,
  kQSDownloadFailed = 8,
  kQSNotAllowed = 11,
  kQSDead = 13,  // the native side of the object is gone
  kQSFailed = 14,
};

// One parameter of a native method, for parseArguments. The variable keeps its preset when an optional one is absent.
// Texts, objects and values that it receives belong to the engine, which keeps them until the method returns.
struct QSParameter {
  enum Kind : int32_t { kBoolean = 0, kNumber = 1, kObject = 2, kString = 3, kAny = 5, kText = 6 };
  enum Need : bool { kRequired, kOptional };

  const char* name = nullptr;
  Kind kind = kAny;
  bool isInteger = false;
  bool isOptional = false;
  void* variable = nullptr;

  constexpr QSParameter() = default;  // the last row
  constexpr QSParameter(const char* name, bool* variable, Need need = kRequired)
      : name(name), kind(kBoolean), isOptional(need), variable(variable) {}
  constexpr QSParameter(const char* name, int32_t* variable, Need need = kRequired)
      : name(name), kind(kNumber), isInteger(true), isOptional(need), variable(variable) {}
  constexpr QSParameter(const char* name, double* variable, Need need = kRequired)
      : name(name), kind(kNumber), isOptional(need), variable(variable) {}
  constexpr QSParameter(const char* name, QSObject* variable, Need need = kRequired)
      : name(name), kind(kObject), isOptional(need), variable(variable) {}
  constexpr QSParameter(const char* name, const char** variable, Need need = kRequired)
      : name(name), kind(kString), isOptional(need), variable(variable) {}
  constexpr QSParameter(const char* name, QSValue* variable, Need need = kRequired)
      : name(name), kind(kAny), isOptional(need), variable(variable) {}
  constexpr QSParameter(const char* name, HSText* variable, Need need = kRequired)
      : name(name), kind(kText), isOptional(need), variable(variable) {}
};

// Why parseArguments refused. The method hands it unchanged to raiseParameterError.
struct QSParameterError {
  int32_t number = 0;
  const char* parameter = nullptr;
};

// The record behind newHostObject("Icon").
struct QSIconRecord {
  PDDoc document;
  MoxObj object;
  void* reserved = nullptr;
};

namespace QSHFT {

using ContextProcedure = bool(QSContext context, void* clientData);
using ObjectProcedure = QSObject(void* clientData, QSObject object);
using ObjectEndProcedure = void(QSContext context, QSObject object, void* clientData);
using Method = bool(QSObject object, const char* name, QSArguments arguments, QSValue result);
using Property = bool(QSObject object, const char* name, QSValue value);
using Finalizer = bool(QSObject object);
using PropertyVisitor = bool(QSObject object, const char* name, QSValue value, void* clientData);
using ErrorHandler = bool(QSContext context, int32_t line, int32_t column, const char* message, void* clientData);

// --- Contexts ------------------------------------------------------------------------------------
// Answers the context of the running script; between scripts that of the application.
inline constexpr HostOperation<&gQSHFT, 1, QSContext()> currentContext{"currentContext"};
// The engine keeps the object as long as the context.
inline constexpr HostOperation<&gQSHFT, 2, QSObject(QSContext context)> globalObject{"globalObject"};

// --- Values and objects --------------------------------------------------------------------------
inline constexpr HostOperation<&gQSHFT, 10, QSValue(QSContext context, QSKeep keep)> newValue{"newValue"};
// Takes 8-bit text, or UTF-16 that begins with FE FF and ends in a zero unit. Null gives "".
inline constexpr HostOperation<&gQSHFT, 15, QSValue(QSContext context, QSKeep keep, const char* text)> newStringValue{
    "newStringValue"};
inline constexpr HostOperation<&gQSHFT, 19, QSValType(QSValue value)> valueType{"valueType"};
// Answers null for undefined, null, booleans and numbers; a string becomes a String object.
inline constexpr HostOperation<&gQSHFT, 26, QSObject(QSValue value, QSKeep keep)> valueToObject{"valueToObject"};
inline constexpr HostOperation<&gQSHFT, 32, void(QSValue value, QSObject object)> setValueObject{"setValueObject"};
// Answers null when the constructor fails. A class that the engine does not know gives a plain object of that class
// name.
inline constexpr HostOperation<&gQSHFT, 37,
                               QSObject(QSContext context, QSKeep keep, const char* className, QSArguments arguments)>
    newObject{"newObject"};

// Private data are native data hidden from scripts. The pointer stays the caller's; null clears it.
inline constexpr HostOperation<&gQSHFT, 50, void(QSObject object, const char* key, void* data)> setPrivateData{
    "setPrivateData"};
// The key is a string or number value. A missing property reads as undefined, and so does one whose getter fails: its
// exception is pending.
inline constexpr HostOperation<&gQSHFT, 53, bool(QSObject object, QSValue key, QSValue value)> getProperty{
    "getProperty"};
inline constexpr HostOperation<&gQSHFT, 54, bool(QSObject object, QSValue key, QSValue value)> setProperty{
    "setProperty"};
inline constexpr HostOperation<&gQSHFT, 61, QSContext(QSObject object)> contextOfObject{"contextOfObject"};

// --- Set-up --------------------------------------------------------------------------------------
// The procedure runs for every context, for those that exist already and those to come.
inline constexpr HostOperation<&gQSHFT, 85, bool(ContextProcedure* procedure, void* clientData)>
    registerContextProcedure{"registerContextProcedure"};
// The procedure runs for each object of the class "Doc" or "App"; a "Doc" has its private data "PDDoc" already.
inline constexpr HostOperation<&gQSHFT, 86, void(ObjectProcedure* procedure, const char* className, void* clientData)>
    registerObjectProcedure{"registerObjectProcedure"};
inline constexpr HostOperation<&gQSHFT, 100,
                               void(ObjectEndProcedure* procedure, const char* className, void* clientData)>
    registerObjectEndProcedure{"registerObjectEndProcedure"};

// Scripts ask lookUp with app.getString(name, key).
inline constexpr HostOperation<&gQSHFT, 164, void(const char* name, bool (*lookUp)(const char* key, HSText text))>
    registerStrings{"registerStrings"};

inline constexpr HostOperation<&gQSHFT, 1000, QSContext()> applicationContext{"applicationContext"};
inline constexpr HostOperation<&gQSHFT, 1001, QSObject()> applicationObject{"applicationObject"};
inline constexpr HostOperation<&gQSHFT, 1004, QSContext(QSValue value)> contextOfValue{"contextOfValue"};
// enterContext and leaveContext enclose native work. They nest.
inline constexpr HostOperation<&gQSHFT, 1005, void(QSContext context)> enterContext{"enterContext"};
inline constexpr HostOperation<&gQSHFT, 1006, void(QSContext context)> leaveContext{"leaveContext"};

// --- Making and changing values ------------------------------------------------------------------
inline constexpr HostOperation<&gQSHFT, 1020, QSValue(QSContext context, QSKeep keep, bool boolean)> newBooleanValue{
    "newBooleanValue"};
inline constexpr HostOperation<&gQSHFT, 1021, QSValue(QSContext context, QSKeep keep, int32_t number)> newIntegerValue{
    "newIntegerValue"};
inline constexpr HostOperation<&gQSHFT, 1023, QSValue(QSContext context, QSKeep keep, double number)> newNumberValue{
    "newNumberValue"};
inline constexpr HostOperation<&gQSHFT, 1024, QSValue(QSContext context, QSKeep keep, HSText text)> newTextValue{
    "newTextValue"};
inline constexpr HostOperation<&gQSHFT, 1025, QSValue(QSObject object, QSKeep keep)> newObjectValue{"newObjectValue"};
inline constexpr HostOperation<&gQSHFT, 1027, QSValue(QSContext context, QSKeep keep, QSValue value)> copyValue{
    "copyValue"};
inline constexpr HostOperation<&gQSHFT, 1028, void(QSValue value)> releaseValue{"releaseValue"};
inline constexpr HostOperation<&gQSHFT, 1030, void(QSValue value)> setValueUndefined{"setValueUndefined"};
inline constexpr HostOperation<&gQSHFT, 1031, void(QSValue value)> setValueNull{"setValueNull"};
inline constexpr HostOperation<&gQSHFT, 1032, void(QSValue value, bool boolean)> setValueBoolean{"setValueBoolean"};
inline constexpr HostOperation<&gQSHFT, 1033, void(QSValue value, int32_t number)> setValueInteger{"setValueInteger"};
inline constexpr HostOperation<&gQSHFT, 1034, void(QSValue value, uint32_t number)> setValueUnsigned{
    "setValueUnsigned"};
inline constexpr HostOperation<&gQSHFT, 1035, void(QSValue value, double number)> setValueNumber{"setValueNumber"};
inline constexpr HostOperation<&gQSHFT, 1036, void(QSValue value, const char* text)> setValueString{"setValueString"};
inline constexpr HostOperation<&gQSHFT, 1038, void(QSValue value, HSText text)> setValueText{"setValueText"};

// --- Reading values ------------------------------------------------------------------------------
inline constexpr HostOperation<&gQSHFT, 1050, bool(QSValue value)> valueToBoolean{"valueToBoolean"};
inline constexpr HostOperation<&gQSHFT, 1051, int32_t(QSValue value)> valueToInteger{"valueToInteger"};
inline constexpr HostOperation<&gQSHFT, 1052, uint32_t(QSValue value)> valueToUnsigned{"valueToUnsigned"};
inline constexpr HostOperation<&gQSHFT, 1053, double(QSValue value)> valueToNumber{"valueToNumber"};
// Answers UTF-8 up to a zero. A string whose characters are the bytes of FE FF text comes as those bytes.
inline constexpr HostOperation<&gQSHFT, 1054, char*(QSValue value, QSKeep keep)> valueToBytes{"valueToBytes"};
// Answers a new text, which the caller destroys.
inline constexpr HostOperation<&gQSHFT, 1056, HSText(QSValue value)> valueToText{"valueToText"};

// --- Objects -------------------------------------------------------------------------------------
inline constexpr HostOperation<&gQSHFT, 1070,
                               QSObject(QSContext context, QSKeep keep, const QSValue* values, int32_t count)>
    newArray{"newArray"};
// The new object has the class name, catch-all procedures and finaliser that the prototype has now, and private data of
// its own.
inline constexpr HostOperation<&gQSHFT, 1071, QSObject(QSContext context, QSKeep keep, QSObject prototype)>
    newObjectFromPrototype{"newObjectFromPrototype"};
inline constexpr HostOperation<&gQSHFT, 1072,
                               QSObject(QSContext context, QSKeep keep, const char* kind, const QSIconRecord* record)>
    newHostObject{"newHostObject"};
// The name lasts until the outermost bracket or the running method ends.
inline constexpr HostOperation<&gQSHFT, 1073, const char*(QSObject object)> className{"className"};
inline constexpr HostOperation<&gQSHFT, 1074, bool(QSObject object)> isArray{"isArray"};
inline constexpr HostOperation<&gQSHFT, 1075, uint32_t(QSObject object)> arrayLength{"arrayLength"};
inline constexpr HostOperation<&gQSHFT, 1076, void(QSObject object)> holdObject{"holdObject"};
inline constexpr HostOperation<&gQSHFT, 1077, void(QSObject object)> releaseObject{"releaseObject"};
// The finaliser runs once, when the object is collected or the engine ends; the private data are still there.
inline constexpr HostOperation<&gQSHFT, 1078, void(QSObject object, Finalizer* procedure)> setFinalizer{"setFinalizer"};
// Makes `new Name(...)` known to the scripts of a global object. The constructor gets the fresh object as a method
// would; the finalizer may be null.
inline constexpr HostOperation<&gQSHFT, 1079,
                               void(QSObject global, const char* className, Method* constructor, Finalizer* finalizer)>
    registerClass{"registerClass"};

inline constexpr HostOperation<&gQSHFT, 1100, void*(QSObject object, const char* key)> getPrivateData{"getPrivateData"};
inline constexpr HostOperation<&gQSHFT, 1101, void(QSObject object, const char* name)> deleteProperty{"deleteProperty"};
// Visits the object's own properties in order of creation, while the visitor answers true. The value is the engine's.
inline constexpr HostOperation<&gQSHFT, 1102, void(QSObject object, PropertyVisitor* visit, void* clientData)>
    enumerateProperties{"enumerateProperties"};
// Does the same with names that begin with FE FF.
inline constexpr HostOperation<&gQSHFT, 1103, void(QSObject object, PropertyVisitor* visit, void* clientData)>
    enumeratePropertiesUnicode{"enumeratePropertiesUnicode"};
inline constexpr int32_t kReadOnly = 1;
inline constexpr int32_t kHidden = 2;     // enumeration passes it over
inline constexpr int32_t kPermanent = 3;  // cannot be deleted
inline constexpr HostOperation<&gQSHFT, 1104, bool(QSObject object, const char* name, QSValue value, int32_t attribute)>
    defineValue{"defineValue"};
inline constexpr HostOperation<&gQSHFT, 1105, void(QSObject object, const char* name, int32_t attribute, bool on)>
    setPropertyAttribute{"setPropertyAttribute"};
inline constexpr HostOperation<&gQSHFT, 1106, void(QSObject object, const char* name, Method* procedure)> addMethod{
    "addMethod"};
// Getter and setter may come in two calls, each with null for the other. Without a setter the property is read-only.
inline constexpr HostOperation<&gQSHFT, 1107,
                               void(QSObject object, const char* name, Property* getter, Property* setter)>
    addProperty{"addProperty"};
// These procedures serve every name that the object does not know. A getter that answers false and raises nothing
// leaves the name to the engine. They work for objects made from this prototype, not for the prototype itself.
inline constexpr HostOperation<&gQSHFT, 1108, void(QSObject object, Property* getter, Property* setter)> setCatchAll{
    "setCatchAll"};

// --- Calls ---------------------------------------------------------------------------------------
// `arguments` may be null. Answers false for a script error and for a missing method. The viewer's own scripts (MQ...,
// CB...) are methods of every global object and document.
inline constexpr HostOperation<&gQSHFT, 1120,
                               bool(QSObject object, const char* method, QSArguments arguments, QSValue result)>
    callMethod{"callMethod"};
inline constexpr HostOperation<&gQSHFT, 1121, QSArguments(QSContext context)> newArguments{"newArguments"};
inline constexpr HostOperation<&gQSHFT, 1122, void(QSArguments arguments, QSValue value)> addArgument{"addArgument"};
inline constexpr HostOperation<&gQSHFT, 1123, void(QSArguments arguments)> releaseArguments{"releaseArguments"};
inline constexpr HostOperation<&gQSHFT, 1124, int32_t(QSArguments arguments)> countArguments{"countArguments"};
// The value is the engine's; it is undefined when the argument was not given.
inline constexpr HostOperation<&gQSHFT, 1125, QSValue(QSArguments arguments, int32_t index)> getArgument{"getArgument"};
// `parameters` ends in an empty row. Scripts give arguments by position, or as one object with their names.
inline constexpr HostOperation<&gQSHFT, 1126,
                               bool(QSObject object, const char* name, QSArguments arguments,
                                    const QSParameter* parameters, QSParameterError* error)>
    parseArguments{"parseArguments"};

// --- Errors --------------------------------------------------------------------------------------
// These all answer false, which is what the native method then answers.
inline constexpr HostOperation<&gQSHFT, 1140,
                               bool(QSObject object, const char* name, QSArguments arguments, int32_t number,
                                    int32_t subCode, const char* text)>
    raiseError{"raiseError"};
inline constexpr HostOperation<&gQSHFT, 1141, bool(QSObject object, const char* name, const QSParameterError* error)>
    raiseParameterError{"raiseParameterError"};
inline constexpr HostOperation<
    &gQSHFT, 1142, void(QSObject object, const char* name, const char* kind, const char* message, QSValue value)>
    newError{"newError"};
inline constexpr HostOperation<&gQSHFT, 1143, bool(QSContext context, QSObject error)> throwError{"throwError"};
// When no exception is pending, answers false and leaves the value as it is.
inline constexpr HostOperation<&gQSHFT, 1144, bool(QSContext context, QSValue value)> copyException{"copyException"};
inline constexpr HostOperation<&gQSHFT, 1145, void(QSContext context)> clearException{"clearException"};
inline constexpr HostOperation<&gQSHFT, 1146,
                               void(QSContext context, int16_t reserved, ErrorHandler* procedure, void* clientData)>
    addErrorHandler{"addErrorHandler"};
inline constexpr HostOperation<&gQSHFT, 1147, void(QSContext context, ErrorHandler* procedure, void* clientData)>
    removeErrorHandler{"removeErrorHandler"};

// --- Events --------------------------------------------------------------------------------------
// What a script may do depends on the event that it runs in. The event's private data "Event" is a cabinet with the
// atoms "asType" and "asName", to be set before the event begins. The privileged pairs, Batch/Exec, Console/Exec,
// App/Init and App/Calculate, are begun by the host alone; beginEvent refuses them.
inline constexpr HostOperation<&gQSHFT, 1160, QSObject(QSContext context, int16_t reserved)> newEvent{"newEvent"};
inline constexpr HostOperation<&gQSHFT, 1161, void(QSObject event, QSObject target)> setEventTarget{"setEventTarget"};
inline constexpr HostOperation<&gQSHFT, 1162, void(QSObject event)> beginEvent{"beginEvent"};
inline constexpr HostOperation<&gQSHFT, 1163, void()> endEvent{"endEvent"};
inline constexpr HostOperation<&gQSHFT, 1164, void(QSObject event)> releaseEvent{"releaseEvent"};
inline constexpr HostOperation<&gQSHFT, 1167, QSObject()> currentEvent{"currentEvent"};
// Takes pairs of type and name, ended by kNoAtom twice.
inline constexpr HostOperation<&gQSHFT, 1168, bool(const HSAtom* pairs, int16_t flag)> currentEventIsOneOf{
    "currentEventIsOneOf"};
inline constexpr HostOperation<&gQSHFT, 1169, bool(QSContext context)> isPrivileged{"isPrivileged"};

// --- Running text --------------------------------------------------------------------------------
// Text for a document, or for its context, runs among that document's own scripts. Text for the application runs among
// those that the person has installed: never hand it what a stranger wrote.
// The result is the value of the last expression.
inline constexpr HostOperation<&gQSHFT, 1180, bool(QSContext context, const char* source, QSValue value)> evaluate{
    "evaluate"};
// Runs in the context of the document, which is `this`. Without a document, or with the boolean "bOfApplication" in the
// cabinet of the event, it runs in the context of the application.
inline constexpr HostOperation<&gQSHFT, 1181, bool(const char* source, PDDoc document, QSObject event, QSValue result)>
    runScript{"runScript"};
inline constexpr HostOperation<&gQSHFT, 1184, void(const char* text)> printConsole{"printConsole"};
inline constexpr HostOperation<&gQSHFT, 1185, void(const char* text)> printConsoleLine{"printConsoleLine"};

// --- Documents -----------------------------------------------------------------------------------
// Answers the same object while the document is open. The engine owns it, and makes it when it is missing. A null
// document gives the application's object; a closed one raises. A document's own scripts have another object than all
// other scripts; it is answered only while they run.
inline constexpr HostOperation<&gQSHFT, 1200, QSObject(PDDoc document)> documentObject{"documentObject"};
inline constexpr HostOperation<&gQSHFT, 1206, QSObject(QSContext context)> targetObject{"targetObject"};
// True when no dialog may be shown for the running script: there is no window, or the person has had enough of this
// document's.
inline constexpr HostOperation<&gQSHFT, 1222, bool()> refusesDialog{"refusesDialog"};
// While a script runs, this is true, and buttons are not asked whether they are marked.
inline constexpr HostOperation<&gQSHFT, 1223, bool()> refusesMarked{"refusesMarked"};
// The plug-in calls this for each new object of a comment.
inline constexpr HostOperation<&gQSHFT, 1207, void(QSContext context, QSObject object)> annotationObjectMade{
    "annotationObjectMade"};
inline constexpr HostOperation<&gQSHFT, 1208, void(QSContext context, QSObject object, const char* className)>
    annotationObjectMadeOfClass{"annotationObjectMadeOfClass"};
// Answers whether the object may write a file there: it was made in a trusted event, and the name has that extension
// and is not hidden.
inline constexpr HostOperation<&gQSHFT, 1225,
                               bool(QSObject object, HSFileSystem fileSystem, HSPath path, const char* extension)>
    mayWritePath{"mayWritePath"};

// Reads private data that are a handle and not a pointer, such as the "PDDoc" of a document object:
//   PDDoc document = privateHandle<PDDoc>(object, "PDDoc");
template <class Handle>
Handle privateHandle(QSObject object, const char* key) {
  return std::bit_cast<Handle>(getPrivateData(object, key));
}
template <class Handle>
void setPrivateHandle(QSObject object, const char* key, Handle handle) {
  setPrivateData(object, key, std::bit_cast<void*>(handle));
}

}  // namespace QSHFT
