/*
 * Adds the alert function to the application object and carries out its calls. run() has
 * readAlert() turn the script's arguments into a FancyAlert, asks gAnswerer, and builds a window
 * in show() when no answer comes. The plain part of the alert serves both ways: the answerer is
 * handed its title, message, buttons and check box, and show() writes the state of the check box
 * back there. From there run() copies it into the script's own object.
 */
#include "host/script/FancyAlert.h"

#include <algorithm>

#include "host/api/HavrSupport.h"
#include "host/api/ScriptMembers.h"
#include "host/api/dialogs/TDMTypes.h"
#include "host/core/Texts.h"
#include "host/script/ScriptDialogs.h"
#include "host/widgets/Alerts.h"
#include "host/widgets/Answerer.h"
#include "host/widgets/Icons.h"
#include "host/widgets/Labels.h"
#include "host/widgets/Screen.h"
#include "host/widgets/controls/Buttons.h"
#include "host/widgets/controls/PictureArea.h"
#include "host/widgets/layout/LayoutBuilder.h"

namespace viewer {
namespace {

constexpr const char* kName = "MQFancyAlertImpl";
constexpr int32_t kMostEntries = 50;
constexpr int32_t kLargestIcon = 1024;
constexpr int kUsualWidth = 420;

// show() finds these parts by their ids. The columns 'ents' and 'list' start empty and get one row
// for each entry; the last line brings the buttons that show() looks up as 1 to 3.
constexpr const char* kLayout = R"(
dialog(spacing: 12) {
  static_text(item_id: 'warn', wrap_name: true, name: 'This message comes from a script of the document.');
  static_text(item_id: 'text', wrap_name: true);
  column(item_id: 'ents', spacing: 12);
  column(item_id: 'list', indent: true);
  check_box(item_id: 'chck');
  ok_cancel_other();
})";

using Image = std::shared_ptr<GdkPixbuf>;

struct AlertEntry {
  bool hasBullet = false;
  Image icon = {};
  std::string header = {}, text = {};
};

struct FancyAlert {
  Alert plain;
  std::string text;
  // An item of the list is either an icon alone or a bullet with a text, while an entry can have
  // an icon, a heading and a text together.
  std::vector<AlertEntry> entries, list;
  int width = 0;
  bool isFromDocument = false;
};

// --- What the script has given

QSValue member(QSValue value, const std::string& name) {
  const QSContext context = QSHFT::contextOfValue(value);
  const QSValue answer = QSHFT::newValue(context, kEngineOwns);
  // For anything but an object the fresh value goes back untouched, so callers can ask for members
  // without checking the value first.
  if (QSHFT::valueType(value) == kQSObject)
    QSHFT::getProperty(QSHFT::valueToObject(value, kEngineOwns),
                       QSHFT::newStringValue(context, kEngineOwns, name.c_str()), answer);
  return answer;
}

bool isGiven(QSValue value) { return QSHFT::valueType(value) != kQSUndefined && QSHFT::valueType(value) != kQSNull; }

std::string textOf(QSValue value) {
  std::string text = isGiven(value) ? utf8Of(OwnedText(QSHFT::valueToText(value)).get()) : "";
  std::erase(text, '\r');
  return text;
}

// An icon is a stream object with a width and a height, whose method "read" gives the pixels in hexadecimal digits.
Image iconOf(QSValue value) {
  const int32_t width = QSHFT::valueToInteger(member(value, "width")),
                height = QSHFT::valueToInteger(member(value, "height"));
  // The limit also keeps the products below within 32 bits: 1024 * 1024 * 4 is 4194304.
  if (width < 1 || height < 1 || width > kLargestIcon || height > kLargestIcon) return nullptr;
  const QSContext context = QSHFT::contextOfValue(value);
  const QSArguments arguments = QSHFT::newArguments(context);
  const QSValue answer = QSHFT::newValue(context, kEngineOwns);
  QSHFT::addArgument(arguments, QSHFT::newIntegerValue(context, kEngineOwns, width * height * 4));
  const bool isRead = QSHFT::callMethod(QSHFT::valueToObject(value, kEngineOwns), "read", arguments, answer);
  QSHFT::releaseArguments(arguments);
  // Otherwise the exception of a failed read would stay in the context while the alert goes on
  // without these pixels.
  if (!isRead) QSHFT::clearException(context);
  const std::string digits = isRead ? textOf(answer) : "";
  // Two digits make a byte, so a 16 by 16 icon passes 1024 to "read" and uses up to 2048 digits.
  // Digits beyond that are ignored, an odd last one is dropped, and too few give a shorter string.
  std::string pixels(std::min<size_t>(digits.size() / 2, size_t(width * height * 4)), '\0');
  for (size_t i = 0; i < pixels.size(); ++i)
    pixels[i] = char(g_ascii_xdigit_value(digits[2 * i]) * 16 + g_ascii_xdigit_value(digits[2 * i + 1]));
  return {newIconPictureOfPixels(pixels, width, height), &g_object_unref};
}

std::vector<QSValue> elementsOf(QSValue array) {
  std::vector<QSValue> elements;
  // The script chooses the length, so it is cut to 50; zero or a negative length gives no
  // elements.
  const int32_t count = std::min(QSHFT::valueToInteger(member(array, "length")), kMostEntries);
  for (int32_t i = 0; i < count; ++i) elements.push_back(member(array, std::to_string(i)));
  return elements;
}

FancyAlert readAlert(QSArguments arguments) {
  const auto argument = [&](int32_t index) { return QSHFT::getArgument(arguments, index); };
  FancyAlert alert;
  alert.plain.title = withoutMnemonic(textOf(argument(0)));
  for (QSValue entry : elementsOf(argument(1)))
    alert.entries.push_back({QSHFT::valueToBoolean(member(entry, "bullet")), iconOf(member(entry, "icon")),
                             textOf(member(entry, "header")), textOf(member(entry, "text"))});
  alert.text = textOf(argument(2));
  for (QSValue item : elementsOf(argument(3)))
    alert.list.push_back(QSHFT::valueType(item) == kQSObject ? AlertEntry{.icon = iconOf(item)}
                                                             : AlertEntry{.hasBullet = true, .text = textOf(item)});
  if (const QSValue box = argument(4); QSHFT::valueType(box) == kQSObject) {
    alert.plain.checkBoxLabel = textOf(member(box, "label"));
    // An empty label tells show() that there is no check box, so a box that comes without a label
    // needs this one to be seen.
    if (alert.plain.checkBoxLabel.empty()) alert.plain.checkBoxLabel = kDoNotShowAgain;
    alert.plain.checkBox = QSHFT::valueToBoolean(member(box, "pref"));
  }
  // Labels keep their numbers when one is left out: with arguments 5 and 7 alone the buttons are 1
  // and 3, which run() turns into "ok" and "other".
  for (int number = 1; number <= 3; ++number)
    if (isGiven(argument(4 + number))) alert.plain.buttons.push_back({number, textOf(argument(4 + number))});
  // show() puts the focus on the first button, so there has to be one.
  if (alert.plain.buttons.empty()) alert.plain.buttons.push_back({1, "OK"});
  alert.width = QSHFT::valueToInteger(argument(8));

  // The message is the alert as one text, for the answerer and for stderr. It joins what is not
  // empty with line breaks, so a list item that is only an icon adds nothing.
  const auto say = [&](const std::string& text) {
    if (!text.empty()) alert.plain.message += (alert.plain.message.empty() ? "" : "\n") + text;
  };
  say(alert.text);
  for (const AlertEntry& entry : alert.entries) {
    say(entry.header);
    say(entry.text);
  }
  for (const AlertEntry& entry : alert.list) say(entry.text);

  return alert;
}

// --- The window

// Texts of the string tables double their ampersands; a single one is none the less shown.
std::string shown(const std::string& text) {
  std::string plain;
  // Of a pair the first is added and the second skipped: "A && B" becomes "A & B", and "&&&"
  // becomes "&&".
  for (size_t i = 0; i < text.size(); ++i)
    if (plain += text[i]; text.compare(i, 2, "&&") == 0) ++i;
  return plain;
}

void addParagraph(Box& column, const std::string& text, bool isHeading) {
  if (text.empty()) return;
  Label& label = Widget::make<Label>(&column, shown(text));
  label.setLines(0);
  label.setFont({.bold = isHeading});
  label.place().horizontal = Align::Fill;
}

void addEntry(Box& row, const AlertEntry& entry) {
  // An icon takes the place of the bullet, even when the script asked for both.
  if (entry.icon)
    Widget::make<PictureArea>(&row).setImage(entry.icon.get());
  else
    Widget::make<Label>(&row, "•").show(entry.hasBullet);
  Box& column = Widget::make<Box>(&row);
  column.restyle().rowGap = scaled(2);
  addParagraph(column, entry.header, true);
  addParagraph(column, entry.text, false);
}

int show(FancyAlert& alert) {
  const OwnedWindow window(&Widget::make<Window>(nullptr));
  Box& root = fillWindow(*window.get(), parseLayout(kLayout));
  const auto part = [&](const char* name) { return root.withId(uint32_t(itemId(name))); };
  window.get()->setText(alert.plain.title);
  // The width is limited before it is scaled: 1200 becomes 900, 100 becomes 240, and zero or less
  // means the usual 420.
  root.place().width = scaled(alert.width > 0 ? std::clamp(alert.width, 240, 900) : kUsualWidth);
  part("warn")->show(alert.isFromDocument);
  static_cast<Label*>(part("warn"))->setColor(ThemeColor::Warning);
  for (const auto& [name, entries] : {std::pair{"ents", &alert.entries}, std::pair{"list", &alert.list}}) {
    part(name)->show(!entries->empty());
    for (const AlertEntry& entry : *entries) {
      Box& row = Widget::make<Box>(part(name), Box::kRow);
      row.restyle().columnGap = scaled(entry.icon ? 12 : 6);
      row.restyle().vertical = Align::Start;
      addEntry(row, entry);
    }
  }
  part("text")->setText(shown(alert.text));
  part("text")->show(!alert.text.empty());
  auto& box = static_cast<CheckBox&>(*part("chck"));
  box.setText(alert.plain.checkBoxLabel);
  box.setOn(alert.plain.checkBox);
  box.show(!alert.plain.checkBoxLabel.empty());
  // The layout brings all three buttons, so they are hidden first and then only those that the
  // alert names are shown.
  for (uint32_t id = 1; id <= 3; ++id) root.withId(id)->show(false);
  for (const auto& [number, label] : alert.plain.buttons) {
    Widget& button = *root.withId(uint32_t(number));
    button.setText(label);
    button.show(true);
    // The id of a button is its number, so this number becomes the answer of runModal().
    button.on(WidgetEvent::Changed, [&](Widget& pressed) { window.get()->endModal(int(pressed.id)); });
  }
  root.withId(uint32_t(alert.plain.buttons[0].number))->focus();
  const int answer = window.get()->runModal();
  // The window can be gone after the modal run, and the check box with it. Then the state that the
  // script passed in stays.
  if (window.get()) alert.plain.checkBox = box.isOn();
  return answer;
}

bool run(QSObject object, const char* name, QSArguments arguments, QSValue result) {
  FancyAlert alert = readAlert(arguments);
  const QSContext context = QSHFT::currentContext();
  alert.isFromDocument = context->realm->isGuest();
  // The refusal comes before the answerer is asked, so a refused script gets an error and its pref
  // stays as it was.
  if (alert.isFromDocument && refusesDialog())
    return QSHFT::raiseError(object, name, arguments, kQSFailed, 0, whyNoDialog());
  std::optional<int> answer = gAnswerer->answerAlert(alert.plain);
  if (!answer && !hasScreen()) std::fprintf(stderr, "marqel-viewer: %s\n", alert.plain.message.c_str());
  if (!answer) answer = show(alert);
  // The state goes back whichever button was pressed, so a script that gets "cancel" finds it in
  // pref too.
  if (const QSValue box = QSHFT::getArgument(arguments, 4); QSHFT::valueType(box) == kQSObject)
    QSHFT::setProperty(QSHFT::valueToObject(box, kEngineOwns), QSHFT::newStringValue(context, kEngineOwns, "pref"),
                       QSHFT::newBooleanValue(context, kEngineOwns, alert.plain.checkBox));
  QSHFT::setValueString(result, answer == 1 ? "ok" : answer == 3 ? "other" : "cancel");
  return true;
}

}  // namespace

void addFancyAlert(QSObject application) {
  members::addMember<members::AnyObject>(application, members::method<&run, members::Access::anybody>(kName));
  // The attributes belong to a property that exists, so the member has to be added first.
  for (int32_t attribute : {QSHFT::kReadOnly, QSHFT::kPermanent})
    QSHFT::setPropertyAttribute(application, kName, attribute, true);
}

}  // namespace viewer
