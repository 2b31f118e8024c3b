// Small services between scripts and the rest of the plug-in: rectangles, colours and dates, typed values out of texts,
// errors with a code, and calls into scripts.
//
// Values and objects that these functions answer belong to the engine.
#pragma once

#include <cstdint>
#include <string_view>

#include "host/api/QSHFT.h"
#include "plugin/core/text/CEStr.h"
#include "plugin/core/text/CHSText.h"

// --- Rectangles and colours: [left, top, right, bottom], ["RGB", 1, 0, 0] ------------------------------
QSObject HQSObjectFromFixedRect(QSContext context, const HSFixedRect& rect);
bool HQSValueToFixedRect(QSValue value, HSFixedRect& rect);  // a missing number ends it: the others stay

PDColorSpace HQSUtilColorSpace(std::string_view name);  // "G", "RGB", "CMYK"; everything else has no colour
QSObject HQSUtilNewColor(QSContext context, const PDColorValue& color);
bool HQSUtilUnloadColor(QSValue value, PDColorValue& color);  // false, and no colour, for what is no array

// --- Dates -----------------------------------------------------------------------------------------------
void QSValSetTime(QSValue value, const HSTimeRec& time);
bool QSValGetTime(QSValue value, HSTimeRec& time);  // false for what is no Date; raises for an invalid one

// --- Texts that mean a value -----------------------------------------------------------------------------
enum class HQSValueType : int32_t { string = 0, integer = 1, real = 2, date = 3, boolean = 4 };
// In 8-bit text "-" and "." are numbers, in UTF-16 they are not: who stored values relies on either.
HQSValueType HQSUtilGetValueType(const CEStr& text);
QSValue HQSUtilStringToValue(QSContext context, const CEStr& text);

// --- Calls into scripts ----------------------------------------------------------------------------------
// These call a method in an event of its own ("Internal", "Exec"), on behalf of a document if one is given.
bool QSObjectSafeCallWithPDDoc(QSObject object, PDDoc document, const char* method, QSArguments arguments,
                               QSValue result);
inline bool QSObjectSafeCall(QSObject object, const char* method, QSArguments arguments, QSValue result) {
  return QSObjectSafeCallWithPDDoc(object, {}, method, arguments, result);
}
CHSText takeScriptError(QSContext context);     // the message of what a failed call has thrown; empty for nothing
CHSText QSObjectSafeToSource(QSObject object);  // no text when it fails

// Makes an exception, in which the property errorCode is a string.
void HQSUtilCreateJSException(QSObject object, const char* name, const char* message, int32_t errorCode,
                              QSValue exception);

// --- Strings that nobody has changed since we made them --------------------------------------------------
QSValue QSValCreateSafeString(QSContext context, const CEStr& text);
bool QSValIsSafeString(QSValue value);
