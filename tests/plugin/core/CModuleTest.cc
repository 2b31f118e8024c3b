#include <gtest/gtest.h>

#include <memory>
#include <string>
#include <vector>

#include "plugin/core/CModule.h"

namespace {

// Writes down what happens to it: "+A" started, "-A" ended.
class Module : public CModule {
 public:
  Module(std::string name, std::string& log, bool starts = true) : name_(std::move(name)), log_(log), starts_(starts) {}
  Module* needed = nullptr;

 protected:
  bool init() override {
    if (needed && !needed->depend()) return false;
    log_ += "+" + name_;
    return starts_;
  }
  bool term() override {
    log_ += "-" + name_;
    return true;
  }

 private:
  std::string name_;
  std::string& log_;
  bool starts_;
};

}  // namespace

TEST(CModule, startsTheYoungestFirstAndEndsInReverse) {
  struct Case {
    std::string failing;                       // module whose init answers false
    std::vector<std::pair<char, char>> needs;  // first one needs the second
    bool allStart;
    std::string log;
  };
  const Case cases[] = {
      {"", {}, true, "+C+B+A-A-B-C"},
      {"B", {}, false, "+C+B-C"},                 // A never starts, B is not ended
      {"", {{'C', 'A'}}, true, "+A+C+B-B-C-A"},   // started early, and only once
      {"A", {{'C', 'A'}}, false, "+A"},           // what needs a failed one fails
      {"", {{'C', 'B'}, {'B', 'C'}}, false, ""},  // a circle ends at once
  };
  for (const auto& [failing, needs, allStart, expected] : cases) {
    std::string log;
    std::vector<std::unique_ptr<Module>> modules;
    for (char name : {'A', 'B', 'C'})
      modules.push_back(std::make_unique<Module>(std::string(1, name), log, failing != std::string(1, name)));
    for (auto [module, needed] : needs)
      modules[std::size_t(module - 'A')]->needed = modules[std::size_t(needed - 'A')].get();
    EXPECT_EQ(CModule::initAll(), allStart) << expected;
    CModule::termAll();
    EXPECT_EQ(log, expected);
  }
}
