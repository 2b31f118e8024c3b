/*
 * Connects host streams and script objects in both directions. A "Stream" object keeps a CAgg with
 * the host stream as private data under kStream; its read and write methods work on a copy of that
 * value and exchange hexadecimal text. In the other direction a new host stream holds the script
 * object through its client data: reads go to the stream behind the object if it has one, else to
 * its method read, and writes go to its method write. Once QSObjectHSStmGotClosed has run, the
 * object behaves as one without a stream.
 */
#include "plugin/script/HSStmQSObject.h"

#include <algorithm>
#include <memory>
#include <string>
#include <string_view>

#include "host/api/HavrSupport.h"
#include "host/api/HavrView.h"
#include "host/api/ScriptMembers.h"
#include "plugin/core/HostStream.h"
#include "plugin/core/files/CHSFile.h"
#include "plugin/core/text/CHSText.h"
#include "plugin/core/values/CAgg.h"
#include "plugin/script/HQSUtil.h"
#include "plugin/script/HexText.h"
#include "plugin/script/MethodChecks.h"
#include "plugin/script/ScriptHandles.h"

namespace {

constexpr const char* kStream = "HSStm";
constexpr int32_t kMostBytes = 64 << 20;  // in one read

// A copy of the value, so that the stream lasts as long as a call that works with it.
CAgg valueBehind(QSObject object) {
  const auto* const value = static_cast<const CAgg*>(QSHFT::getPrivateData(object, kStream));
  return value ? *value : CAgg(HSStream(), false);
}

// --- Methods of "Stream" objects ---------------------------------------------------------------------------

bool read(QSObject object, const char* name, QSArguments arguments, QSValue result) {
  double given = 4096;
  const QSParameter parameters[] = {{"nBytes", &given, QSParameter::kOptional}, {}};
  if (!ParseScriptArguments(object, name, arguments, parameters)) return false;
  // Checked as a double, before the conversion to int32_t, and as a negation so that NaN is
  // refused too.
  if (!(given >= 0 && given <= kMostBytes))
    return QSHFT::raiseError(object, name, arguments, kQSMissing, 0, "nBytes is out of range");
  const auto count = int32_t(given);
  std::string bytes;
  if (CAgg stream = valueBehind(object); stream.toHSStm()) {
    bytes.resize(std::size_t(count));
    // The buffer is made as large as asked and then cut to what came; a negative count from a
    // failed read becomes 0 and gives "" like the end.
    bytes.resize(std::size_t(std::max(HavrSupport::readStream(bytes.data(), 1, count, stream.toHSStm()), 0)));
  }
  QSHFT::setValueString(result, toHex(bytes).c_str());
  return true;
}

bool write(QSObject object, const char* name, QSArguments arguments, QSValue result) {
  HSText text = nullptr;
  const QSParameter parameters[] = {{"cHex", &text}, {}};
  if (!ParseScriptArguments(object, name, arguments, parameters)) return false;
  CAgg stream = valueBehind(object);
  const std::string bytes = stream.toHSStm() ? fromHex(CHSText(text).units()) : "";
  const int32_t count = int32_t(bytes.size());
  if (count > 0 && HavrSupport::writeStream(bytes.data(), 1, count, stream.toHSStm()) != count)
    return QSHFT::raiseError(object, name, arguments, kQSFailed, 0, "the stream takes no more bytes");
  QSHFT::setValueInteger(result, count);
  return true;
}

// On an object without a stream there is nothing to read, and nothing is written.
constexpr members::MemberOf<members::AnyObject> kMembers[] = {
    members::method<&read, members::Access::anybody>("read"),
    members::method<&write, members::Access::anybody>("write"),
};

// --- Streams that call the methods of an object --------------------------------------------------------------

int32_t readByMethod(QSObject object, void* buffer, int32_t count) {
  QSContext context = QSHFT::contextOfObject(object);
  const ScriptBracket bracket(context);
  const ScriptArguments arguments(context, {QSHFT::newIntegerValue(context, kEngineOwns, count)});
  const ScriptValue result(context);
  // -1 tells the host that reading failed; an empty string gives 0, the end of the stream.
  if (!QSObjectSafeCall(object, "read", arguments, result) || QSHFT::valueType(result) != kQSString) return -1;
  const std::string bytes = fromHex(CHSText::adopt(QSHFT::valueToText(result)).units());
  // The script may answer more than was asked; the buffer has room for count bytes, so the rest is
  // dropped.
  const std::size_t taken = std::min(bytes.size(), std::size_t(count));
  std::copy_n(bytes.begin(), taken, static_cast<char*>(buffer));
  return int32_t(taken);
}

// Writes through the script's method. The script may answer anything as the count that it has written, so that is
// limited.
int32_t writeByMethod(QSObject object, const void* data, int32_t count) {
  QSContext context = QSHFT::contextOfObject(object);
  const ScriptBracket bracket(context);
  const std::string text = toHex({static_cast<const char*>(data), std::size_t(count)});
  const ScriptArguments arguments(context, {QSHFT::newStringValue(context, kEngineOwns, text.c_str())});
  const ScriptValue result(context);
  if (!QSObjectSafeCall(object, "write", arguments, result)) return 0;
  // With a count of 100, an answer of 500 becomes 100 and -1 becomes 0.
  return std::clamp(QSHFT::valueToInteger(result), 0, count);
}

using HeldObject = std::unique_ptr<ScriptObject>;

QSObject heldBy(void* clientData) { return *static_cast<ScriptObject*>(clientData); }
void letGo(void* clientData) { delete static_cast<ScriptObject*>(clientData); }

// Read is a template argument because the procedure below must be a lambda without captures, and
// clientData already carries the object.
template <auto Read>
HSStream openReadStream(QSObject object) {
  auto held = std::make_unique<ScriptObject>(ScriptObject::hold(object));
  HSStreamProcedures procedures;
  procedures.read = [](void* buffer, int32_t count, void* clientData) {
    // Stays -1 when Read raises, so that the host sees a failed read; guarded keeps the error from
    // passing through the host's code.
    int32_t taken = -1;
    guarded([&] { taken = Read(heldBy(clientData), buffer, count); });
    return taken;
  };
  procedures.close = &letGo;
  HSStream stream = HavrSupport::openRecordReadStream(&procedures, held.get());
  // Until the stream is open the unique_ptr would free the held object if opening raises; from
  // here on letGo does so when the stream closes.
  held.release();
  return stream;
}

int32_t readBehind(QSObject object, void* buffer, int32_t count) {
  // Looked up at each read: if the object has let go of its stream meanwhile, this reports the
  // end.
  CAgg stream = valueBehind(object);
  return stream.toHSStm() ? HavrSupport::readStream(buffer, 1, count, stream.toHSStm()) : 0;
}

}  // namespace

QSObject HSStmToQSObject(QSContext context, QSKeep keep, CAgg stream) {
  QSObject object = QSHFT::newObject(context, keep, "Stream", nullptr);
  if (!object) raiseHostError(kErrorNoMemory);
  members::addMembers(object, kMembers);
  QSHFT::setPrivateData(object, kStream, new CAgg(std::move(stream)));
  QSHFT::setFinalizer(object, [](QSObject object) {
    QSObjectHSStmGotClosed(object);
    return true;
  });
  return object;
}

QSObject HSStmToQSObject(QSContext context, QSKeep keep, HSStream stream, bool closeOnFinalize) {
  return HSStmToQSObject(context, keep, CAgg(stream, closeOnFinalize));
}

QSObject HVIconToQSObject(QSContext context, HVIconBundle icon) {
  const HVIconProcedures* procedures = icon ? icon->procedures : nullptr;
  HSStream picture = procedures && procedures->openStream ? procedures->openStream(icon, kIconNormal) : nullptr;
  if (!picture) return nullptr;
  // These stay -1 when the icon has no measure procedure.
  int32_t width = -1, height = -1;
  if (procedures->measure) procedures->measure(icon, &width, &height);
  QSObject object = HSStmToQSObject(context, kEngineOwns, picture, true);
  setScriptProperty(object, "width", QSHFT::newIntegerValue(context, kEngineOwns, width));
  setScriptProperty(object, "height", QSHFT::newIntegerValue(context, kEngineOwns, height));
  return object;
}

HSStream QSObjectToRdHSStm(QSObject object) {
  // Both kinds hold the object. Closing the new stream releases that hold and does not itself
  // close the stream behind the object, whose position it shares.
  return QSObjectGetHSStm(object) ? openReadStream<&readBehind>(object) : openReadStream<&readByMethod>(object);
}

HSStream QSObjectToWrHSStm(QSObject object, bool* shouldClose) {
  HSStream stream = QSObjectGetHSStm(object);
  if (shouldClose) *shouldClose = !stream;
  if (stream) return stream;
  auto held = std::make_unique<ScriptObject>(ScriptObject::hold(object));
  stream = HavrSupport::openProcedureWriteStream(
      [](const void* bytes, int32_t count, void* clientData) {
        int32_t taken = 0;
        guarded([&] { taken = writeByMethod(heldBy(clientData), bytes, count); });
        return taken;
      },
      &letGo, held.get());
  held.release();
  return stream;
}

void QSObjectCopyToFile(QSObject object, CHSFile& file) {
  const HostStream stream(QSObjectToRdHSStm(object));
  char bytes[4096];
  // A short read does not end the copy, since a script may answer in small pieces; 0 does.
  for (int32_t count; (count = HavrSupport::readStream(bytes, 1, sizeof bytes, stream.get())) != 0;) {
    if (count < 0) raiseHostError(kErrorGeneric);
    file.write(std::string_view(bytes, std::size_t(count)));
  }
}

HSStream QSObjectGetHSStm(QSObject object) {
  CAgg value = valueBehind(object);
  // The returned handle owns nothing: the copy ends here, and the value in the object goes on
  // holding the stream.
  return value.toHSStm();
}

void QSObjectHSStmGotClosed(QSObject object) {
  // The pointer is taken out before the value is deleted at the end, so a second call, as from the
  // finalizer, finds null and does nothing.
  const std::unique_ptr<CAgg> value(static_cast<CAgg*>(QSHFT::getPrivateData(object, kStream)));
  QSHFT::setPrivateData(object, kStream, nullptr);
}
