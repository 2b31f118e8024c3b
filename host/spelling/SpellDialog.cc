/*
 * Shows the doubts of one SpellRun, one at a time, in a modal window and turns the buttons into
 * steps of that run. SpellRun finds the first doubt while it is constructed; the window is then
 * filled by showDoubt, and filled again after each step, so the widgets only mirror the run. A
 * step runs within one WholeChange and under startedByPerson, which is given the message for a
 * failure. The chosen dictionary is stored as a preference and taken up again by the next dialog.
 */
#include "host/spelling/SpellDialog.h"

#include "host/api/dialogs/TDMTypes.h"
#include "host/api/viewer/WholeChange.h"
#include "host/core/Encodings.h"
#include "host/core/cabinets/Preferences.h"
#include "host/spelling/SpellRun.h"
#include "host/widgets/Alerts.h"
#include "host/widgets/controls/EntryList.h"
#include "host/widgets/editor/RichLabel.h"
#include "host/widgets/layout/LayoutBuilder.h"

namespace viewer {
namespace {

// The code finds items by these exact ids, so 'add ' needs its trailing blank here and there. The
// keyword `sentence` is served by the callback that the constructor hands to fillWindow.
constexpr const char* kLayout = R"(
dialog(name: 'Check Spelling', target_id: 'word') {
  row(spacing: 12, align_children: align_top) {
    column(horizontal: align_fill) {
      static_text(item_id: 'what', font_id: 5)
      sentence(item_id: 'sent', width: 340, height: 54)
      static_text(name: 'Change &to:')
      edit_text(item_id: 'word', horizontal: align_fill)
      static_text(name: '&Suggestions:')
      list_box(item_id: 'sugg', char_height: 6, horizontal: align_fill)
    }
    column(align_children: align_fill) {
      button(item_id: 'chng', name: '&Change')
      button(item_id: 'chal', name: 'Change A&ll')
      gap()
      button(item_id: 'igno', name: '&Ignore')
      button(item_id: 'igal', name: 'I&gnore All')
      gap()
      button(item_id: 'add ', name: '&Add')
    }
  }
  gap()
  row(horizontal: align_fill) {
    static_text(name: '&Dictionary:')
    popup(item_id: 'lang')
    gap(horizontal: align_fill)
    button(item_id: 'done', name: 'Cl&ose')
  }
})";

constexpr char kSection[] = "Spelling", kDictionaryKey[] = "Dictionary";

// A stored choice counts only while its dictionary is still installed: with "de_DE" stored and
// only "en_US" installed, Dictionary::usual decides.
std::string chosenLanguage(const std::vector<std::string>& installed) {
  const std::string chosen = preferenceOr(kSection, kDictionaryKey, std::string());
  return std::ranges::count(installed, chosen) ? chosen : Dictionary::usual(installed);
}

// The word is to be seen however long its sentence is.
RichText sentenceOf(SpellRun::Doubt doubt) {
  // In UTF-16 units, for each side of the word.
  constexpr size_t kMostBeside = 60;
  // The second unit of a surrogate pair. A cut in front of one would leave half a character at the
  // edge.
  const auto isSecondHalf = [](char16_t unit) { return unit >= 0xDC00 && unit <= 0xDFFF; };
  if (doubt.before.size() > kMostBeside) {
    // With 100 units in front, from is 40 and units 40 to 99 stay. If unit 40 is a second half,
    // its first half is already cut off, so the text begins at 41.
    const size_t from = doubt.before.size() - kMostBeside;
    doubt.before = u"\u2026" + doubt.before.substr(from + isSecondHalf(doubt.before[from]));
  }
  if (doubt.after.size() > kMostBeside) {
    // Unit 60 is the first to go. If it is a second half, it stays with its first half, and 61
    // units are kept.
    doubt.after.resize(kMostBeside + isSecondHalf(doubt.after[kMostBeside]));
    doubt.after += u'\u2026';
  }
  RunStyle wrong;
  wrong.weight = 700;
  wrong.underline = true;
  wrong.color = PDColorValue{kColorRGB, {kFixedOne * 7 / 8, kFixedOne / 8, kFixedOne / 8}};
  RichText runs{{doubt.before, {}, false}, {doubt.word, wrong, false}, {doubt.after, {}, false}};
  // Line breaks, tabs and other control characters become blanks, one for one.
  for (auto& run : runs)
    std::ranges::replace_if(
        run.text, [](char16_t unit) { return unit < u' '; }, u' ');
  return runs;
}

class SpellDialog {
 public:
  // The run is made before the window, so a dictionary that cannot be opened raises before there
  // is a window.
  SpellDialog(SpellCheckParam& client, HVDoc document, const std::vector<std::string>& languages)
      : document_(document),
        run_(client, document, chosenLanguage(languages)),
        window_(&Widget::make<Window>(nullptr)) {
    Window& window = *window_.get();
    // Null leaves the element to fillWindow; only `sentence` becomes a RichLabel, which showDoubt
    // relies on in its cast.
    fillWindow(window, parseLayout(kLayout), [](const LayoutElement& element, Widget& parent) -> Widget* {
      return element.keyword == "sentence" ? &Widget::make<RichLabel>(&parent, 3) : nullptr;
    });
    window.cancelButton = item("done").id;
    for (const std::string& language : languages)
      item("lang").entries()->insert(language).select(language == chosenLanguage(languages));

    // The field is read when the button is pressed, so a word typed by hand is taken just as a
    // suggestion is.
    const auto change = [this](bool always) { run_.change(item("word").text(), always); };
    onStep("chng", [=] { change(false); });
    onStep("chal", [=] { change(true); });
    onStep("igno", [this] { run_.ignore(false); });
    onStep("igal", [this] { run_.ignore(true); });
    onStep("add ", [this] { run_.add(); });
    // The preference comes second: when the dictionary cannot be opened, setLanguage raises and
    // the old choice stays stored.
    onStep("lang", [this] {
      run_.setLanguage(item("lang").text());
      setPreference(kSection, kDictionaryKey, item("lang").text());
    });
    // A suggestion only goes into the field. The text itself changes with Change or Change All.
    item("sugg").on(WidgetEvent::Changed, [this](Widget& list) {
      if (const Entry* chosen = list.entries()->firstSelected()) item("word").setText(chosen->text());
    });
    item("done").on(WidgetEvent::Changed, [&window](Widget&) { window.endModal(0); });
    showDoubt();
  }

  void run() { window_.get()->runModal(); }

 private:
  Widget& item(const char* id) { return *window_.get()->withId(uint32_t(itemId(id))); }

  // Gives a button or the popup its step, with the undo, the error message and the refresh that
  // they have in common.
  void onStep(const char* id, std::function<void()> step) {
    item(id).on(WidgetEvent::Changed, [this, step](Widget&) {
      const auto inOneStep = [&] {  // Change All may reach hundreds of comments, and Undo takes them back together
        WholeChange change(HavrView::modelDocumentOf(document_));
        step();
        // Reached only when the step has not raised.
        change.keep();
      };
      startedByPerson(inOneStep, document_, "That could not be done.");
      // A failed step is followed by a refresh too, as the run may stand elsewhere by then.
      showDoubt();
    });
  }

  void showDoubt() {
    const std::optional<SpellRun::Doubt> doubt = run_.doubt();
    // Suggestions are made for the first word of the run, which exists only while there is a
    // doubt.
    const std::vector<std::string> suggestions = doubt ? run_.suggestions() : std::vector<std::string>();
    // The dictionary popup and Close stay usable at the end, since another language starts the
    // check again.
    for (const char* id : {"word", "sugg", "chng", "chal", "igno", "igal", "add "}) item(id).enable(doubt.has_value());
    item("what").setText(doubt ? "Not in the dictionary:" : "The spelling check is done.");
    auto& sentence = static_cast<RichLabel&>(item("sent"));
    doubt ? sentence.setRuns(sentenceOf(*doubt)) : sentence.setText(countOfChanges());
    EntryList& list = *item("sugg").entries();
    list.clear();
    for (const std::string& suggestion : suggestions) list.insert(suggestion);
    list.selectOnly(list.at(0));
    // Without suggestions the doubtful word itself is offered for editing; when the check is done
    // the field is emptied.
    item("word").setText(!suggestions.empty() ? suggestions.front() : doubt ? toUTF8(doubt->word) : "");
    // The default button is Change while there is a doubt, which takes the best suggestion, and
    // Close afterwards.
    window_.get()->setDefaultButton(item(doubt ? "chng" : "done").id);
    item(doubt ? "word" : "done").focus();
  }

  std::string countOfChanges() const {
    const int count = run_.changes();
    return count == 0   ? "No word was changed."
           : count == 1 ? "1 word was changed."
                        : std::to_string(count) + " words were changed.";
  }

  // The order of these members matters: run_ needs the document, and the window, whose handlers
  // call run_, is destroyed before it.
  const HVDoc document_;
  SpellRun run_;
  const OwnedWindow window_;
};

}  // namespace

// An empty list has to be caught first, as chosenLanguage would have no language to give to the
// run.
void runSpellDialog(SpellCheckParam& client, HVDoc document) {
  const std::vector<std::string> languages = Dictionary::installed();
  if (languages.empty())
    return showMessage(document, kAlertNote, "No dictionary is installed.",
                       "Install one for your language, such as the package hunspell-en-us.");
  // Construction is inside the guarded call as well, because it already opens the dictionary and
  // calls the client.
  startedByPerson([&] { SpellDialog(client, document, languages).run(); }, document,
                  "The spelling could not be checked.");
}

}  // namespace viewer
