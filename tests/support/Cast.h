// Base of the tests in which several people work together, each in a viewer with windows, a home folder, a Synchronizer
// and a mail program of their own. The test is written as one story:
//
//   TEST_F(Cast, aLetter) {
//     as("Ann", [&] { ...; note("word", "hello"); });
//     offStage([&] { server.stop(); });
//     as("Bob", [&] { EXPECT_EQ(noted("word"), "hello"); });
//   }
//
// The test's process only directs. For each person it starts the same test once more, and that plays the person's steps
// and passes over all others. So what stands outside of steps runs in every process, and variables are not shared: use
// note(). One step runs at a time, and meanwhile all viewers go on. After a step that fails, no other runs.
#pragma once

#include <sys/types.h>

#include <filesystem>
#include <map>

#include "tests/support/WindowDriver.h"

class Cast : public WindowDriver {
 protected:
  void SetUp() override;
  void TearDown() override;

  void as(const std::string& person, const std::function<void()>& step);
  void offStage(const std::function<void()>& step);
  // Their viewer ends. Their next step is in a new one, with the same home folder.
  void quits(const std::string& person);

  void note(const std::string& name, const std::string& bytes) const;
  std::string noted(const std::string& name) const;
  std::filesystem::path commonFolder() const { return stage_ / "common"; }
  std::filesystem::path home() const { return stage_ / me_; }  // inside a step

 private:
  void begin(const std::string& person);
  void end(const std::string& person);
  bool awaitTurn();
  bool isDirector() const { return me_.empty(); }

  std::filesystem::path stage_;
  std::string me_;
  int step_ = 0, firstStep_ = 0;
  bool hasLeft_ = false;
  std::map<std::string, pid_t> viewers_;
};
