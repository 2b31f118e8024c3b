/*
 * Passes bytes between native streams, script objects and PDF objects, and checks what arrives at
 * the other end. Scripts see bytes as hexadecimal text, so the same data appears as "4869" in a
 * script and as "Hi" outside it. The object under test is handed over as the global `stream`,
 * which each call of run replaces. Other globals outlast an evaluation, and several tests use them
 * to carry a value from one script to the next.
 */
#include "host/api/HavrSupport.h"
#include "host/api/Mox.h"
#include "plugin/core/HostStream.h"
#include "plugin/script/HSStmQSObject.h"
#include "plugin/script/MoxObjQSObject.h"
#include "plugin/script/QSValToCAgg.h"
#include "plugin/script/ScriptHandles.h"
#include "tests/support/WithPlugin.h"

namespace {

class ScriptStreamsTest : public WithPlugin {
 protected:
  // Runs the source with the object as `stream`.
  std::string run(QSObject stream, const char* source) {
    setScriptProperty(QSHFT::globalObject(context_), "stream", QSHFT::newObjectValue(stream, kEngineOwns));
    return QSHFT::valueToBytes(evaluate(source), kEngineOwns);
  }
  QSValue evaluate(const char* source) {
    QSValue value = QSHFT::newValue(context_, kEngineOwns);
    // A failed script gives the text "error", so that tests can compare failures like any other
    // result.
    if (!QSHFT::evaluate(context_, source, value)) QSHFT::setValueString(value, "error");
    return value;
  }

  // The context must be declared before the bracket, because members are initialised in this order
  // and the bracket is made from it.
  QSContext context_ = QSHFT::applicationContext();
  ScriptBracket bracket_{context_};
};

}  // namespace

TEST_F(ScriptStreamsTest, scriptsReadAndWriteHexadecimalText) {
  // A count asks for that many bytes, not digits: read(2) gives four digits. Without a count the
  // rest comes, and at the end an empty text.
  QSObject reading = HSStmToQSObject(context_, kEngineOwns, HavrSupport::openMemoryReadStream("Hi\xFF", 3), true);
  EXPECT_EQ(run(reading, "stream.read(2) + '|' + stream.read() + '|' + stream.read()"), "4869|ff|");
  // Counts that make no sense must fail instead of being bent into shape. 4294967297 is 2^32 + 1
  // and would become a harmless 1 if it were cut to 32 bits.
  for (const char* count :
       {"stream.read(-1)", "stream.read(2147483647)", "stream.read(4294967297)", "stream.read(NaN)"})
    EXPECT_EQ(run(reading, count), "error");

  // The lambda is passed without captures, so it can reach this text because the variable is
  // static.
  static std::string written;
  HSStream sink = HavrSupport::openProcedureWriteStream(
      [](const void* bytes, int32_t count, void*) {
        written.append(static_cast<const char*>(bytes), size_t(count));
        return count;
      },
      nullptr, nullptr);
  QSObject writing = HSStmToQSObject(context_, kEngineOwns, sink, false);
  // Blanks, line breaks and the case of digits don't matter. 4A, 6b and 6C make three bytes, and
  // the single 7 left over makes none.
  EXPECT_EQ(run(writing, "stream.write('4A 6b\\n6C7')"), "3");
  HavrSupport::closeStream(sink);
  EXPECT_EQ(written, "Jkl");
}

TEST_F(ScriptStreamsTest, anObjectWithAReadMethodServesAsAStreamAndLivesAsLong) {
  // The comparison sees 3, 2 and 1 before left runs out, so "AB" comes three times and then an
  // empty text ends the stream. The x is no hexadecimal digit and is skipped.
  CAgg value = QSValToCAgg(evaluate("({left: 3, read: function () { return this.left-- > 0 ? 'x41 42' : '' }})"));
  evaluate("for (var i = 0; i < 1000; ++i) ({i: i})");  // nobody but the stream knows the object now
  ASSERT_EQ(value.getType(), CAgg::kHSStm);
  char bytes[16];
  std::string all;
  // The pieces may have any length, since the loop goes on until a read gives zero or less.
  for (int32_t count; (count = HavrSupport::readStream(bytes, 1, sizeof bytes, value.toHSStm())) > 0;)
    all.append(bytes, size_t(count));
  EXPECT_EQ(all, "ABABAB");
  // An answer that is not text is an error, reported as a negative count, so that it can't be
  // taken for the end of the stream.
  CAgg bad = QSValToCAgg(evaluate("({read: function () { return 5 }})"));
  EXPECT_LT(HavrSupport::readStream(bytes, 1, sizeof bytes, bad.toHSStm()), 0);
}

TEST_F(ScriptStreamsTest, anObjectWithAWriteMethodTakesWhatIsWritten) {
  evaluate("var taken = ''");
  // The script answers in bytes: the six digits of "4a6b6c" make 3, which is what writeStream must
  // report.
  const ScriptObject sink(evaluate("({write: function (hex) { taken += hex; return hex.length / 2 }})"));
  bool shouldClose = false;
  HSStream stream = QSObjectToWrHSStm(sink, &shouldClose);
  EXPECT_EQ(HavrSupport::writeStream("Jkl", 1, 3, stream), 3);
  ASSERT_TRUE(shouldClose);
  HavrSupport::closeStream(stream);
  EXPECT_STREQ(QSHFT::valueToBytes(evaluate("taken"), kEngineOwns), "4a6b6c");
}

TEST_F(ScriptStreamsTest, aStreamWithoutAnObjectStaysAsItIs) {
  QSObject reading = HSStmToQSObject(context_, kEngineOwns, HavrSupport::openMemoryReadStream("Hi", 2), true);
  QSObject writing = WrStreamToMoxObjQSObjectCreate(context_, kEngineOwns);
  setScriptProperty(QSHFT::globalObject(context_), "writing", QSHFT::newObjectValue(writing, kEngineOwns));
  // Borrowed for a reading stream or a plain object, getMoxObj gives undefined. The read that
  // follows still finds both bytes, so the call has used up nothing. String() keeps the two
  // undefined values from being added up as numbers.
  EXPECT_EQ(run(reading, "String(writing.getMoxObj.call(stream)) + writing.getMoxObj.call({}) + stream.read()"),
            "undefinedundefined4869");
}

TEST_F(ScriptStreamsTest, pdfObjectsTravelThroughScripts) {
  const MoxDoc source = Mox::newObjectDocument(), target = Mox::newObjectDocument();
  const MoxObj object = Mox::newString(source, false, "kept", 4);
  QSObject stream = MoxObjToStreamQSObject(context_, kEngineOwns, object);
  EXPECT_EQ(run(stream, "first = stream.read(8); first"), "2543534f2d312e30");  // %CSO-1.0

  QSObject back = WrStreamToMoxObjQSObjectCreate(context_, kEngineOwns);
  run(back, "0");
  setScriptProperty(QSHFT::globalObject(context_), "source", QSHFT::newObjectValue(stream, kEngineOwns));
  // The eight bytes already read must go in first, as the object is recognised by its header. An
  // empty read ends the loop. The object can be fetched once; a second call gives undefined.
  EXPECT_EQ(run(back,
                "stream.write(first); while (part = source.read()) stream.write(part); shadow = "
                "stream.getMoxObj(); String(shadow) + stream.getMoxObj()"),
            "[object MoxObjShadow]undefined");
  QSObject other = WrStreamToMoxObjQSObjectCreate(context_, kEngineOwns);
  // These bytes spell "%PDF", which is not the header of a stored object, so nothing comes out.
  EXPECT_EQ(run(other, "stream.write('25504446'); stream.getMoxObj()"), "undefined");
  CAgg shadow = QSValToCAgg(evaluate("shadow"));
  EXPECT_EQ(shadow.toEStr(), "kept");

  // The object is rebuilt in another document than the one it was read from, and its text must
  // survive.
  const MoxObj copy = StreamQSObjectToMoxObj(MoxObjToStreamQSObject(context_, kEngineOwns, object), target);
  EXPECT_EQ(CAgg(copy).toEStr(), "kept");
  QSObject noFile = HSStmToQSObject(context_, kEngineOwns, HavrSupport::openMemoryReadStream("%PDF-1.4", 8), true);
  EXPECT_FALSE(guarded([&] { StreamQSObjectToMoxObj(noFile, target); }));
  Mox::closeObjectDocument(source);
  Mox::closeObjectDocument(target);
}
