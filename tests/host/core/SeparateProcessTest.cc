#include <gtest/gtest.h>
#include <unistd.h>

#include <csignal>
#include <stdexcept>

#include "host/core/SeparateProcess.h"

namespace {

using viewer::SeparateProcess;

TEST(SeparateProcess, whatBecomesOfTheWorkIsNoHarmToUs) {
  const std::string large(300'000, 'x');  // more than a pipe holds
  const struct {
    std::function<void()> end;
    const char* name;
  } cases[] = {{[] {}, "returns"},
               {[] { raise(SIGKILL); }, "is killed"},
               {[] { throw std::runtime_error("damaged"); }, "throws"}};
  for (const auto& [end, name] : cases) {
    int changed = 0;
    SeparateProcess process([&](SeparateProcess::Answer answer) {
      changed = 1;
      answer(large);
      end();
    });
    EXPECT_TRUE(process.isOver(true)) << name;
    EXPECT_EQ(process.answer(), large) << name;
    EXPECT_EQ(changed, 0) << name;
  }
}

TEST(SeparateProcess, workWithoutEndGoesWithItsOwner) {
  pid_t worker = 0;
  {
    SeparateProcess process([](SeparateProcess::Answer answer) {
      const pid_t self = getpid();
      answer({reinterpret_cast<const char*>(&self), sizeof self});
      while (true) pause();
    });
    while (process.answer().size() < sizeof worker) ASSERT_FALSE(process.isOver(false));
    process.answer().copy(reinterpret_cast<char*>(&worker), sizeof worker);
    EXPECT_EQ(kill(worker, 0), 0);
  }
  EXPECT_NE(kill(worker, 0), 0);
}

}  // namespace
