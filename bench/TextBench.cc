// Atoms and texts, of which every property of every comment has some.
#include <string>

#include "bench/Bench.h"
#include "host/api/Core.h"
#include "plugin/core/text/CEStr.h"
#include "plugin/core/text/CHSText.h"

namespace {

// The outer lambda only prepares; what it answers is the work that gets timed. 250,000 rounds over
// four names make the million.
const bench::Measurement atoms("a million atoms looked up by name", [] {
  return [] {
    for (int i = 0; i < 250'000; ++i)
      for (const char* name : {"author", "strokeColor", "modDate", "rect"}) bench::keep(Core::atomFromText(name));
  };
});

// Grows in whole repetitions, so it ends at 10,000,000 bytes or less than one repetition above.
std::string tenMegabytes() {
  std::string text;
  while (text.size() < 10'000'000) text += "Grüße an die Brücke, žluťoučký kůň. ";
  return text;
}

// The text is built in the capture, during preparation, so its making is not timed.
const bench::Measurement converting("10 MB of text: UTF-8 to UTF-16 and back",
                                    [] { return [text = tenMegabytes()] { bench::keep(CEStr(text).utf8()); }; });

const bench::Measurement hostText("10 MB of text: to a host text and back",
                                  [] { return [text = tenMegabytes()] { bench::keep(CEStr(CHSText(text).get())); }; });

}  // namespace
