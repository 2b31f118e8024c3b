/*
 * Turns the name of a command and its KEY=VALUE settings into a command that runs silently on a
 * document. The constructor checks the name against the commands that allow batch work, and each
 * setting against what the command tells about its parameters, so a wrong one is refused before
 * anything runs. Values that pass are collected in one cabinet and handed over together; run then
 * only adds the document.
 */
#include "host/commands/BatchCommand.h"

#include <algorithm>
#include <bit>
#include <charconv>
#include <cmath>
#include <filesystem>
#include <sstream>

#include "host/commands/Commands.h"
#include "host/core/Errors.h"
#include "host/core/FixedNumbers.h"
#include "host/core/HostStart.h"
#include "host/core/files/OwnedPath.h"
#include "host/script/ScriptEvents.h"

namespace viewer {
namespace {

// Does not return, so callers may end a branch with it where a value would be due.
[[noreturn]] void refuse(const std::string& reason) { raise(kErrorBadParameter, reason.c_str()); }

template <class Items, class TextOf>
std::string listOf(const Items& items, TextOf textOf) {
  std::string list;
  for (const auto& item : items) list += (list.empty() ? "" : ", ") + std::string(textOf(item));
  return list.empty() ? "none" : list;
}

// The whole text has to be the number: "12" is read, but "12pt", "+12", " 12", an empty text and a
// number too large for the type give nothing. The decimal sign is a point in every locale.
template <class Number>
std::optional<Number> numberIn(std::string_view text) {
  Number number{};
  const auto [last, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  return error == std::errc() && last == text.data() + text.size() ? std::optional(number) : std::nullopt;
}

// Six significant digits at most, so a limit of 0.5 reads "0.5" and 1000000 reads "1e+06".
std::string textOf(double number) { return (std::ostringstream() << number).str(); }

// One --set, with what the command tells about the values of its key.
struct Setting {
  std::string key, text;
  HSEntryKind entryKind;
  const HSCabinetRec& values;

  // The described Kind goes before the entry's type. A folder leaves early because putPath writes
  // into the cabinet itself.
  void putInto(HSCabinetRec& parameters) const {
    const std::u16string kind = values.textOrString("Kind").value_or(u"");
    if (kind == u"Folder") return putFolder(parameters);
    parameters.put(key.c_str(), kind == u"Points"  ? CabinetValue(toFixed(number<double>("a number of points")))
                                : kind == u"Color" ? CabinetValue(color())
                                                   : valueOfKind());
  }

 private:
  [[noreturn]] void refuseFor(const std::string& expected) const {
    refuse(key + " cannot be \"" + text + "\"; it takes " + expected);
  }

  // The type comes from the entry the command already has under this key. Types not named here are
  // taken as text.
  CabinetValue valueOfKind() const {
    if (entryKind == kIntegerEntry) return values.cabinet("Choices") ? choice() : number<int32_t>("a whole number");
    if (entryKind == kDoubleEntry) return number<double>("a number");
    if (entryKind != kBooleanEntry) return OwnedText(newText(text));
    if (text != "true" && text != "false") refuseFor("true or false");
    return text == "true";
  }

  template <class Number>
  Number number(std::string expected) const {
    // A missing limit becomes infinite and stays out of the message. With Least 1 and no Most, "0"
    // is refused with "a whole number from 1"; 1 itself passes.
    const double least = values.valueOr("Least", -HUGE_VAL), most = values.valueOr("Most", HUGE_VAL);
    if (std::isfinite(least)) expected += " from " + textOf(least);
    if (std::isfinite(most)) expected += " to " + textOf(most);
    const std::optional<Number> read = numberIn<Number>(text);
    // The check for finite numbers is needed for doubles: "nan" would pass both comparisons, and
    // "inf" would pass where there is no limit.
    if (!read || !std::isfinite(*read) || *read < least || *read > most) refuseFor(expected);
    return *read;
  }

  int32_t choice() const {
    const HSCabinetRec& choices = *values.cabinet("Choices");
    // The keys of the choices are the numbers as text, and the match is exact: "2" finds the key
    // "2", "02" does not.
    if (choices.find(text)) return numberIn<int32_t>(text).value_or(0);
    refuseFor(listOf(choices.entries(), [&](const HSCabinetRec::Entry& entry) {
      return entry.key + " (" + utf8Of(choices.text(entry.key)) + ")";
    }));
  }

  OwnedCabinet color() const {
    constexpr const char* kExpected = "red, green and blue from 0 to 1, such as 1,0.5,0";
    std::string spaced = text;
    std::ranges::replace(spaced, ',', ' ');
    OwnedCabinet made = newCabinet();
    made->put(nullptr, OwnedText(newText("RGB")));
    std::istringstream words(spaced);
    for (std::string word; words >> word;) {
      // An unreadable word becomes -1, which the range check refuses. The negated condition
      // refuses "nan" too.
      const double part = numberIn<double>(word).value_or(-1);
      if (!(part >= 0 && part <= 1)) refuseFor(kExpected);
      made->put(nullptr, part);
    }
    // The name "RGB" and three parts make four entries; "1,0.5" makes three and is refused.
    if (made->size() != 4) refuseFor(kExpected);
    return made;
  }

  void putFolder(HSCabinetRec& parameters) const {
    // With an error code the test answers false instead of throwing, so a path that cannot be
    // examined is refused like a missing one.
    if (std::error_code error; !std::filesystem::is_directory(text, error)) refuseFor("a folder that exists");
    HSExtra::putPath(&parameters, key.c_str(), localFileSystem(), OwnedPath(newLocalPath(text)).get());
  }
};

// True for all commands but those of links, buttons and the message bar.
bool canBatch(HSAtom name) {
  // Stays empty when the handler has no getProperties, and the command then counts as unfit.
  const OwnedCabinet properties = newCabinet();
  if (auto* getProperties = HavrView::commandHandler(name)->getProperties)
    getProperties(HavrView::globalCommand(name), properties.get());
  return properties->valueOr("CanBatch", false);
}

HVCommand commandNamed(const std::string& name) {
  std::vector<HSAtom> names = globalCommandNames();
  // Filtered before the search, so a command unfit for batch work is refused like an unknown one,
  // and the message lists only usable names.
  std::erase_if(names, [](HSAtom one) { return !canBatch(one); });
  if (std::ranges::find(names, name, &atomText) == names.end())
    refuse("there is no such command; these exist: " + listOf(names, &atomText));
  return HavrView::newCommand(atom(name));
}

}  // namespace

// The delegated constructor has finished before this body starts, so an exception from a bad
// setting still runs the destructor, which destroys the command.
BatchCommand::BatchCommand(const std::string& name, std::span<const std::string> settings)
    : BatchCommand(commandNamed(name)) {
  const OwnedCabinet parameters = newCabinet(), given = newCabinet(),
                     described = cabinetProperty(command_, "ParamsValues");
  HavrView::commandParameters(command_, parameters.get());
  const HSCabinetRec undescribed;
  for (const std::string& setting : settings) {
    // Splits at the first sign: "Title=a=b" gives the key "Title" and the text "a=b". Without a
    // sign the whole setting is the key and the text is empty, as for "Title=".
    const size_t sign = std::min(setting.find('='), setting.size());
    const std::string key = setting.substr(0, sign);
    if (!parameters->find(key))
      refuse("there is no parameter \"" + key + "\"; these exist: " +
             listOf(parameters->entries(), [](const HSCabinetRec::Entry& entry) { return entry.key; }));
    if (given->find(key)) refuse(key + " is set twice");
    // Null when the command does not describe this key; then the empty cabinet stands in, and the
    // entry's type alone decides.
    const HSCabinet values = described->cabinet(key);
    Setting{key, setting.substr(std::min(sign + 1, setting.size())), kindOf(*parameters->find(key)),
            values ? *values : undescribed}
        .putInto(*given);
  }
  // Follows the loop so that no setting has the last word on this key.
  given->put("UIPolicy", int32_t(kCommandSilent));
  HavrView::setCommandParameters(command_, given.get());  // the command fills in what is missing
}

BatchCommand::~BatchCommand() {
  // An error must not leave a destructor, as that would end the program.
  shielded([this] { HavrView::destroyCommand(command_); });
}

bool BatchCommand::run(PDDoc document) const {
  const OwnedCabinet configuration = newCabinet();
  HSExtra::putPointer(configuration.get(), "PDDoc", "PDDoc", std::bit_cast<void*>(document), nullptr);
  HavrView::setCommandConfiguration(command_, configuration.get());
  // Has to live until the command has run, so it is a named object and not a temporary.
  const TrustedEvent event(TrustedEvent::kBatch, document);
  return HavrView::executeCommand(command_) == kCommandDone;
}

}  // namespace viewer
