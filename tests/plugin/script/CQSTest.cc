/*
 * Exercises the CQS wrappers for script contexts and values: reading, writing and calling
 * properties, going through entries, turning script errors into codes, and ending a context with
 * its last copy. The fixture evaluates source in the application's context and answers a CQS::Val.
 * Failures are observed with codeOf, which runs the work under guarded and answers a number to
 * compare.
 */
#include <optional>

#include "plugin/script/CQSProxy.h"
#include "plugin/script/ScriptHandles.h"
#include "tests/support/WithPlugin.h"

namespace {

class CQSTest : public WithPlugin {
 protected:
  CQS::Val evaluate(const char* source) {
    CQS::Val value(context_);
    EXPECT_TRUE(QSHFT::evaluate(context_, source, value.get())) << source;
    return value;
  }
  // The code that the work raises; 0 for none.
  template <class Work>
  static int32_t codeOf(Work work) {
    // The code is asked for only when guarded answers false; work that ends normally gives 0,
    // whatever code is set.
    return guarded([&] { work(); }) ? 0 : Core::errorCode();
  }

  CQS::Context context_{QSHFT::applicationContext()};
};

}  // namespace

TEST_F(CQSTest, propertiesAreReadWrittenAndCalled) {
  const CQS::Val object = evaluate("({list: [1, 2, 3], add: function (a, b) { return this.list.length + a + b }})");
  EXPECT_EQ(object["list"][1].get().integer(), 2);
  EXPECT_EQ(object["list"].get().len(), 3u);
  object["name"] = CQS::Val("Ann", context_);
  EXPECT_EQ(object["name"].get().text().utf8(), "Ann");
  EXPECT_TRUE(object["name"].Known());
  EXPECT_FALSE(object["nobody"].Known());
  // 3 elements + 10 + 0.5 make 13.5, which comes out only if the call passes object as `this`.
  EXPECT_EQ(object["add"](CQS::Val(10, context_), CQS::Val(0.5, context_)).number(), 13.5);
  EXPECT_EQ(QSHFT::currentEvent(), nullptr);

  std::string keys;
  for (const auto& [key, element] : object.entries()) keys += key.text().utf8() + " ";
  // Properties come in the order in which they were made; asking for nobody has not added one.
  EXPECT_EQ(keys, "list add name ");
}

TEST_F(CQSTest, scriptErrorsAreRaisedWithTheirCodeAndForgotten) {
  QSObject thrower = QSHFT::newObject(context_, kCallerReleases, "Thrower", nullptr);
  const ScriptObject held = ScriptObject::adopt(thrower);
  QSHFT::addMethod(thrower, "fail",
                   [](QSObject, const char*, QSArguments, QSValue) -> bool { raiseHostError(kErrorBadParameter); });
  const CQS::Val object(thrower);
  // A code raised by a native method passes through unchanged; errors of the engine itself become
  // kErrorGeneric.
  EXPECT_EQ(codeOf([&] { object["fail"](); }), kErrorBadParameter);
  EXPECT_EQ(codeOf([&] { object["missing"](); }), kErrorGeneric);
  EXPECT_EQ(QSHFT::currentEvent(), nullptr);
  EXPECT_FALSE(context_.hasException());
  EXPECT_EQ(codeOf([&] { object["plain"].get(); }), 0);
  EXPECT_EQ(codeOf([&] { evaluate("({get x() { throw new Error('no') }})")["x"].get(); }), kErrorGeneric);
  EXPECT_EQ(codeOf([&] { CQS::Val(3, context_)["x"].get(); }), kErrorGeneric);
  EXPECT_EQ(codeOf([&] { CQS::Context(nullptr); }), kErrorGeneric);
}

TEST_F(CQSTest, aContextOfOnesOwnHasOnlyTheLanguageAndEndsWithItsLastCopy) {
  std::optional<CQS::Context> copy;
  {
    const CQS::Context own = CQS::Context::CreateTempContext();
    copy = own;
  }
  CQS::Val value(*copy);
  EXPECT_TRUE(QSHFT::evaluate(*copy, "[1, 2].length + typeof app", value.get()));
  EXPECT_EQ(value.text().utf8(), "2undefined");
  // The bare handle does not keep the context going: used after the last copy is gone, it must
  // give an error.
  const QSContext ended = *copy;
  copy.reset();
  EXPECT_NE(codeOf([&] { QSHFT::evaluate(ended, "1", value.get()); }), 0);
}
