// The resources of the plug-in as the host reads them, through the module's handle.
#include <filesystem>
#include <fstream>
#include <regex>
#include <set>

#include "host/api/ModuleResources.h"
#include "host/api/libFendrix.h"
#include "host/dialogs/suites/PluginResources.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/core/text/CHSText.h"
#include "plugin/platform/unix/ZStrings.h"
#include "samples/Places.h"
#include "tests/support/WithPlugin.h"

extern "C" EnumResourcesInType _enumResourcesInType;

namespace {

// The view points into the loaded resource and takes its length from resourceSize, so zero bytes
// inside do not cut it short. Nothing is copied here.
std::string_view bytesOf(HSResource resource) {
  return {static_cast<const char*>(libFendrix::loadResource(gHandle, resource)),
          libFendrix::resourceSize(gHandle, resource)};
}

}  // namespace

TEST_F(WithPlugin, findsResourcesByIdAndKind) {
  const uint32_t picture = resourceIdOfName("A_TypeWriter_Lg_N.png");
  const struct {
    uint32_t id;
    const char* kind;
    const char* opening;  // null: not found
  } cases[] = {
      {10000, "ZDCT", "ZString Binary Format"},
      {10000, nullptr, "ZString Binary Format"},  // the dictionary comes before all else of that number
      {picture, "PNGI", "\x89PNG"},
      {picture, "pngi", "\x89PNG"},
      {picture, "BNDL", nullptr},
      {1, nullptr, nullptr},
  };
  for (const auto& [id, kind, opening] : cases) {
    HSResource resource = libFendrix::findResource(gHandle, id, kind, nullptr);
    // This assertion ends the test when found and expected differ, so opening is not null where
    // starts_with reads it below.
    ASSERT_EQ(resource != nullptr, opening != nullptr) << id;
    if (!resource) continue;
    EXPECT_TRUE(bytesOf(resource).starts_with(opening)) << id;
    // Reads one byte past the view on purpose: a zero must follow the counted bytes, so that a
    // text resource can also be read as a C string.
    EXPECT_EQ(*bytesOf(resource).end(), '\0') << id;
  }
}

// A constant or an argument of five digits in a line that speaks of a layout.
std::set<uint32_t> layoutsNamedInTheCode() {
  // The second pattern takes whole numbers from 10000 to 10999: 10250 counts, while 110250 and
  // 102500 do not, because \b wants the word to end on both sides.
  const std::regex speaksOfLayout(R"(kLayout =|Modal\(|_TITLE, )"), number(R"(\b10\d{3}\b)");
  std::set<uint32_t> numbers;
  for (const auto& file : std::filesystem::recursive_directory_iterator(MARQEL_SOURCE "/plugin")) {
    std::ifstream lines(file.path());
    for (std::string line; file.is_regular_file() && std::getline(lines, line);)
      if (std::regex_search(line, speaksOfLayout))
        for (std::sregex_iterator match(line.begin(), line.end(), number), end; match != end; ++match)
          numbers.insert(uint32_t(std::stoi(match->str())));
  }
  return numbers;
}

std::set<uint32_t> allLayouts() {
  std::set<uint32_t> layouts;
  _enumResourcesInType(
      nullptr, "Plyt",
      [](void*, const char*, uint32_t id, void* layouts) -> int32_t {
        // A result of zero ends the walk, so a number met twice would stop it there. The set comes
        // in as the last argument because a plain function pointer cannot capture.
        return static_cast<std::set<uint32_t>*>(layouts)->insert(id).second;
      },
      &layouts);
  return layouts;
}

TEST_F(WithPlugin, hasTheLayoutsThatTheCodeNamesWithTheirTextsAndNoOthers) {
  const std::set<uint32_t> layouts = allLayouts();
  EXPECT_EQ(layouts, layoutsNamedInTheCode());

  // The group leaves out the three dollar signs and ends at the first character that is neither a
  // word character nor a slash: "$$$/Dialog/Title=Name" gives "/Dialog/Title".
  const std::regex key(R"(\$\$\$(/[\w/]+))");
  for (const uint32_t id : layouts) {
    const std::string layout(bytesOf(libFendrix::findResource(gHandle, id, "Plyt", nullptr)));
    for (std::sregex_iterator match(layout.begin(), layout.end(), key), end; match != end; ++match) {
      const CHSText text;
      // The text is a fresh one for each key, so a text found before cannot pass for a missing
      // one.
      miGetZStringExFromStrID((*match)[1].str().c_str(), text.get());
      EXPECT_FALSE(text.isEmpty()) << (*match)[1] << " in layout " << id;
    }
  }
}

TEST(Resources, visitsOneKindUntilTheVisitorHasEnough) {
  std::set<uint32_t> seen;
  const auto countTo = [&seen](const char* kind, ResourceVisitor* visit) {
    seen.clear();
    return _enumResourcesInType(nullptr, kind, visit, &seen);
  };
  // Returns 5 and not 1, so that the visitor's own value, handed through, can be told from the 1
  // that a stopped walk gives. Without a resource of the kind the answer is 0.
  const auto goOn = [](void*, const char*, uint32_t id, void* seen) -> int32_t {
    static_cast<std::set<uint32_t>*>(seen)->insert(id);
    return 5;
  };
  const auto stop = [](void*, const char*, uint32_t id, void* seen) -> int32_t {
    static_cast<std::set<uint32_t>*>(seen)->insert(id);
    return 0;
  };
  EXPECT_EQ(countTo("ZDCT", goOn), 5);
  EXPECT_EQ(seen, (std::set<uint32_t>{10000, 10001}));
  EXPECT_EQ(countTo("ZDCT", stop), 1);
  EXPECT_EQ(seen.size(), 1u);
  EXPECT_EQ(countTo("zdct", goOn), 0);
}

namespace {

void collectAccessKeys(const viewer::LayoutElement& element, std::multiset<char>& keys) {
  const std::string name = element.text("name");
  const size_t mark = name.find('&');
  // "Save &As" gives 'a'; "R&&D" and a mark at the very end give nothing. The first mark alone is
  // looked at, and lower case makes &A and &a clash.
  if (mark != name.npos && mark + 1 < name.size() && name[mark + 1] != '&')
    keys.insert(char(std::tolower(name[mark + 1])));
  for (const viewer::LayoutElement& child : element.children) collectAccessKeys(child, keys);
}

}  // namespace

TEST_F(WithPlugin, noTwoItemsOfADialogHaveTheSameAccessKey) {
  for (const uint32_t id : allLayouts()) {
    std::multiset<char> keys;
    collectAccessKeys(viewer::loadLayout(nullptr, nullptr, int32_t(id)), keys);
    for (const char key : std::set(keys.begin(), keys.end())) EXPECT_EQ(keys.count(key), 1u) << id << ": " << key;
  }
}
