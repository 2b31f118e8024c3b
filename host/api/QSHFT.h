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
HOST_OPERATION(gQSHFT, 1, currentContext, QSContext());
// The engine keeps the object as long as the context.
HOST_OPERATION(gQSHFT, 2, globalObject, QSObject(QSContext context));

// --- Values and objects --------------------------------------------------------------------------
HOST_OPERATION(gQSHFT, 10, newValue, QSValue(QSContext context, QSKeep keep));
// Takes 8-bit text, or UTF-16 that begins with FE FF and ends in a zero unit. Null gives "".
HOST_OPERATION(gQSHFT, 15, newStringValue, QSValue(QSContext context, QSKeep keep, const char* text));
HOST_OPERATION(gQSHFT, 19, valueType, QSValType(QSValue value));
// Answers null for undefined, null, booleans and numbers; a string becomes a String object.
HOST_OPERATION(gQSHFT, 26, valueToObject, QSObject(QSValue value, QSKeep keep));
HOST_OPERATION(gQSHFT, 32, setValueObject, void(QSValue value, QSObject object));
// Answers null when the constructor fails. A class that the engine does not know gives a plain object of that class
// name.
HOST_OPERATION(gQSHFT, 37, newObject,
               QSObject(QSContext context, QSKeep keep, const char* className, QSArguments arguments));

// Private data are native data hidden from scripts. The pointer stays the caller's; null clears it.
HOST_OPERATION(gQSHFT, 50, setPrivateData, void(QSObject object, const char* key, void* data));
// The key is a string or number value. A missing property reads as undefined, and so does one whose getter fails: its
// exception is pending.
HOST_OPERATION(gQSHFT, 53, getProperty, bool(QSObject object, QSValue key, QSValue value));
HOST_OPERATION(gQSHFT, 54, setProperty, bool(QSObject object, QSValue key, QSValue value));
HOST_OPERATION(gQSHFT, 61, contextOfObject, QSContext(QSObject object));

// --- Set-up --------------------------------------------------------------------------------------
// The procedure runs for every context, for those that exist already and those to come.
HOST_OPERATION(gQSHFT, 85, registerContextProcedure, bool(ContextProcedure* procedure, void* clientData));
// The procedure runs for each object of the class "Doc" or "App"; a "Doc" has its private data "PDDoc" already.
HOST_OPERATION(gQSHFT, 86, registerObjectProcedure,
               void(ObjectProcedure* procedure, const char* className, void* clientData));
HOST_OPERATION(gQSHFT, 100, registerObjectEndProcedure,
               void(ObjectEndProcedure* procedure, const char* className, void* clientData));

// Scripts ask lookUp with app.getString(name, key).
HOST_OPERATION(gQSHFT, 164, registerStrings, void(const char* name, bool (*lookUp)(const char* key, HSText text)));

HOST_OPERATION(gQSHFT, 1000, applicationContext, QSContext());
HOST_OPERATION(gQSHFT, 1001, applicationObject, QSObject());
HOST_OPERATION(gQSHFT, 1004, contextOfValue, QSContext(QSValue value));
// enterContext and leaveContext enclose native work. They nest.
HOST_OPERATION(gQSHFT, 1005, enterContext, void(QSContext context));
HOST_OPERATION(gQSHFT, 1006, leaveContext, void(QSContext context));

// --- Making and changing values ------------------------------------------------------------------
HOST_OPERATION(gQSHFT, 1020, newBooleanValue, QSValue(QSContext context, QSKeep keep, bool boolean));
HOST_OPERATION(gQSHFT, 1021, newIntegerValue, QSValue(QSContext context, QSKeep keep, int32_t number));
HOST_OPERATION(gQSHFT, 1023, newNumberValue, QSValue(QSContext context, QSKeep keep, double number));
HOST_OPERATION(gQSHFT, 1024, newTextValue, QSValue(QSContext context, QSKeep keep, HSText text));
HOST_OPERATION(gQSHFT, 1025, newObjectValue, QSValue(QSObject object, QSKeep keep));
HOST_OPERATION(gQSHFT, 1027, copyValue, QSValue(QSContext context, QSKeep keep, QSValue value));
HOST_OPERATION(gQSHFT, 1028, releaseValue, void(QSValue value));
HOST_OPERATION(gQSHFT, 1030, setValueUndefined, void(QSValue value));
HOST_OPERATION(gQSHFT, 1031, setValueNull, void(QSValue value));
HOST_OPERATION(gQSHFT, 1032, setValueBoolean, void(QSValue value, bool boolean));
HOST_OPERATION(gQSHFT, 1033, setValueInteger, void(QSValue value, int32_t number));
HOST_OPERATION(gQSHFT, 1034, setValueUnsigned, void(QSValue value, uint32_t number));
HOST_OPERATION(gQSHFT, 1035, setValueNumber, void(QSValue value, double number));
HOST_OPERATION(gQSHFT, 1036, setValueString, void(QSValue value, const char* text));
HOST_OPERATION(gQSHFT, 1038, setValueText, void(QSValue value, HSText text));

// --- Reading values ------------------------------------------------------------------------------
HOST_OPERATION(gQSHFT, 1050, valueToBoolean, bool(QSValue value));
HOST_OPERATION(gQSHFT, 1051, valueToInteger, int32_t(QSValue value));
HOST_OPERATION(gQSHFT, 1052, valueToUnsigned, uint32_t(QSValue value));
HOST_OPERATION(gQSHFT, 1053, valueToNumber, double(QSValue value));
// Answers UTF-8 up to a zero. A string whose characters are the bytes of FE FF text comes as those bytes.
HOST_OPERATION(gQSHFT, 1054, valueToBytes, char*(QSValue value, QSKeep keep));
// Answers a new text, which the caller destroys.
HOST_OPERATION(gQSHFT, 1056, valueToText, HSText(QSValue value));

// --- Objects -------------------------------------------------------------------------------------
HOST_OPERATION(gQSHFT, 1070, newArray, QSObject(QSContext context, QSKeep keep, const QSValue* values, int32_t count));
// The new object has the class name, catch-all procedures and finaliser that the prototype has now, and private data of
// its own.
HOST_OPERATION(gQSHFT, 1071, newObjectFromPrototype, QSObject(QSContext context, QSKeep keep, QSObject prototype));
HOST_OPERATION(gQSHFT, 1072, newHostObject,
               QSObject(QSContext context, QSKeep keep, const char* kind, const QSIconRecord* record));
// The name lasts until the outermost bracket or the running method ends.
HOST_OPERATION(gQSHFT, 1073, className, const char*(QSObject object));
HOST_OPERATION(gQSHFT, 1074, isArray, bool(QSObject object));
HOST_OPERATION(gQSHFT, 1075, arrayLength, uint32_t(QSObject object));
HOST_OPERATION(gQSHFT, 1076, holdObject, void(QSObject object));
HOST_OPERATION(gQSHFT, 1077, releaseObject, void(QSObject object));
// The finaliser runs once, when the object is collected or the engine ends; the private data are still there.
HOST_OPERATION(gQSHFT, 1078, setFinalizer, void(QSObject object, Finalizer* procedure));
// Makes `new Name(...)` known to the scripts of a global object. The constructor gets the fresh object as a method
// would; the finalizer may be null.
HOST_OPERATION(gQSHFT, 1079, registerClass,
               void(QSObject global, const char* className, Method* constructor, Finalizer* finalizer));

HOST_OPERATION(gQSHFT, 1100, getPrivateData, void*(QSObject object, const char* key));
HOST_OPERATION(gQSHFT, 1101, deleteProperty, void(QSObject object, const char* name));
// Visits the object's own properties in order of creation, while the visitor answers true. The value is the engine's.
HOST_OPERATION(gQSHFT, 1102, enumerateProperties, void(QSObject object, PropertyVisitor* visit, void* clientData));
// Does the same with names that begin with FE FF.
HOST_OPERATION(gQSHFT, 1103, enumeratePropertiesUnicode,
               void(QSObject object, PropertyVisitor* visit, void* clientData));
inline constexpr int32_t kReadOnly = 1;
inline constexpr int32_t kHidden = 2;     // enumeration passes it over
inline constexpr int32_t kPermanent = 3;  // cannot be deleted
HOST_OPERATION(gQSHFT, 1104, defineValue, bool(QSObject object, const char* name, QSValue value, int32_t attribute));
HOST_OPERATION(gQSHFT, 1105, setPropertyAttribute, void(QSObject object, const char* name, int32_t attribute, bool on));
HOST_OPERATION(gQSHFT, 1106, addMethod, void(QSObject object, const char* name, Method* procedure));
// Getter and setter may come in two calls, each with null for the other. Without a setter the property is read-only.
HOST_OPERATION(gQSHFT, 1107, addProperty, void(QSObject object, const char* name, Property* getter, Property* setter));
// These procedures serve every name that the object does not know. A getter that answers false and raises nothing
// leaves the name to the engine. They work for objects made from this prototype, not for the prototype itself.
HOST_OPERATION(gQSHFT, 1108, setCatchAll, void(QSObject object, Property* getter, Property* setter));

// --- Calls ---------------------------------------------------------------------------------------
// `arguments` may be null. Answers false for a script error and for a missing method. The viewer's own scripts (MQ...,
// CB...) are methods of every global object and document.
HOST_OPERATION(gQSHFT, 1120, callMethod,
               bool(QSObject object, const char* method, QSArguments arguments, QSValue result));
HOST_OPERATION(gQSHFT, 1121, newArguments, QSArguments(QSContext context));
HOST_OPERATION(gQSHFT, 1122, addArgument, void(QSArguments arguments, QSValue value));
HOST_OPERATION(gQSHFT, 1123, releaseArguments, void(QSArguments arguments));
HOST_OPERATION(gQSHFT, 1124, countArguments, int32_t(QSArguments arguments));
// The value is the engine's; it is undefined when the argument was not given.
HOST_OPERATION(gQSHFT, 1125, getArgument, QSValue(QSArguments arguments, int32_t index));
// `parameters` ends in an empty row. Scripts give arguments by position, or as one object with their names.
HOST_OPERATION(gQSHFT, 1126, parseArguments,
               bool(QSObject object, const char* name, QSArguments arguments, const QSParameter* parameters,
                    QSParameterError* error));

// --- Errors --------------------------------------------------------------------------------------
// These all answer false, which is what the native method then answers.
HOST_OPERATION(gQSHFT, 1140, raiseError,
               bool(QSObject object, const char* name, QSArguments arguments, int32_t number, int32_t subCode,
                    const char* text));
HOST_OPERATION(gQSHFT, 1141, raiseParameterError,
               bool(QSObject object, const char* name, const QSParameterError* error));
HOST_OPERATION(gQSHFT, 1142, newError,
               void(QSObject object, const char* name, const char* kind, const char* message, QSValue value));
HOST_OPERATION(gQSHFT, 1143, throwError, bool(QSContext context, QSObject error));
// When no exception is pending, answers false and leaves the value as it is.
HOST_OPERATION(gQSHFT, 1144, copyException, bool(QSContext context, QSValue value));
HOST_OPERATION(gQSHFT, 1145, clearException, void(QSContext context));
HOST_OPERATION(gQSHFT, 1146, addErrorHandler,
               void(QSContext context, int16_t reserved, ErrorHandler* procedure, void* clientData));
HOST_OPERATION(gQSHFT, 1147, removeErrorHandler, void(QSContext context, ErrorHandler* procedure, void* clientData));

// --- Events --------------------------------------------------------------------------------------
// What a script may do depends on the event that it runs in. The event's private data "Event" is a cabinet with the
// atoms "asType" and "asName", to be set before the event begins. The privileged pairs, Batch/Exec, Console/Exec,
// App/Init and App/Calculate, are begun by the host alone; beginEvent refuses them.
HOST_OPERATION(gQSHFT, 1160, newEvent, QSObject(QSContext context, int16_t reserved));
HOST_OPERATION(gQSHFT, 1161, setEventTarget, void(QSObject event, QSObject target));
HOST_OPERATION(gQSHFT, 1162, beginEvent, void(QSObject event));
HOST_OPERATION(gQSHFT, 1163, endEvent, void());
HOST_OPERATION(gQSHFT, 1164, releaseEvent, void(QSObject event));
HOST_OPERATION(gQSHFT, 1167, currentEvent, QSObject());
// Takes pairs of type and name, ended by kNoAtom twice.
HOST_OPERATION(gQSHFT, 1168, currentEventIsOneOf, bool(const HSAtom* pairs, int16_t flag));
HOST_OPERATION(gQSHFT, 1169, isPrivileged, bool(QSContext context));

// --- Running text --------------------------------------------------------------------------------
// Text for a document, or for its context, runs among that document's own scripts. Text for the application runs among
// those that the person has installed: never hand it what a stranger wrote.
// The result is the value of the last expression.
HOST_OPERATION(gQSHFT, 1180, evaluate, bool(QSContext context, const char* source, QSValue value));
// Runs in the context of the document, which is `this`. Without a document, or with the boolean "bOfApplication" in the
// cabinet of the event, it runs in the context of the application.
HOST_OPERATION(gQSHFT, 1181, runScript, bool(const char* source, PDDoc document, QSObject event, QSValue result));
HOST_OPERATION(gQSHFT, 1184, printConsole, void(const char* text));
HOST_OPERATION(gQSHFT, 1185, printConsoleLine, void(const char* text));

// --- Documents -----------------------------------------------------------------------------------
// Answers the same object while the document is open. The engine owns it, and makes it when it is missing. A null
// document gives the application's object; a closed one raises. A document's own scripts have another object than all
// other scripts; it is answered only while they run.
HOST_OPERATION(gQSHFT, 1200, documentObject, QSObject(PDDoc document));
HOST_OPERATION(gQSHFT, 1206, targetObject, QSObject(QSContext context));
// True when no dialog may be shown for the running script: there is no window, or the person has had enough of this
// document's.
HOST_OPERATION(gQSHFT, 1222, refusesDialog, bool());
// While a script runs, this is true, and buttons are not asked whether they are marked.
HOST_OPERATION(gQSHFT, 1223, refusesMarked, bool());
// The plug-in calls this for each new object of a comment.
HOST_OPERATION(gQSHFT, 1207, annotationObjectMade, void(QSContext context, QSObject object));
HOST_OPERATION(gQSHFT, 1208, annotationObjectMadeOfClass,
               void(QSContext context, QSObject object, const char* className));
// Answers whether the object may write a file there: it was made in a trusted event, and the name has that extension
// and is not hidden.
HOST_OPERATION(gQSHFT, 1225, mayWritePath,
               bool(QSObject object, HSFileSystem fileSystem, HSPath path, const char* extension));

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
