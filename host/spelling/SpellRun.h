// One check of a client's texts, from doubtful word to doubtful word. It knows no dialog.
//
//   SpellRun run(client, document, "en_US");
//   while (const auto doubt = run.doubt()) run.change(run.suggestions().front(), false);
#pragma once

#include <deque>
#include <memory>
#include <optional>
#include <set>

#include "host/api/Spell.h"
#include "host/spelling/Dictionary.h"
#include "host/spelling/Words.h"

namespace viewer {

bool canCheck(SpellCheckParam& client, HVDoc document);

class SpellRun {
 public:
  struct Doubt {
    std::u16string before, word, after;  // its sentence
  };

  SpellRun(SpellCheckParam& client, HVDoc document, const std::string& language);
  ~SpellRun() { endText(); }
  SpellRun(const SpellRun&) = delete;
  SpellRun& operator=(const SpellRun&) = delete;

  std::optional<Doubt> doubt() const;  // nothing when all is checked
  std::vector<std::string> suggestions() const { return dictionary_->suggestions(word()); }
  int changes() const { return changes_; }

  // Each of these goes on to the next doubt. `always` ignores the word for the rest of this run, and changes it in all
  // texts that are left, at once.
  void ignore(bool always);
  void change(const std::string& replacement, bool always);  // raises when the client cannot, and stays there
  void add();
  // Checks in another language from the present word on; from the beginning when all was checked.
  void setLanguage(const std::string& language);

 private:
  void begin();
  void goToPage(int32_t page);
  void findDoubt();
  bool nextText();
  void endText();
  void readWords(int32_t from);
  bool replace(const std::string& replacement);
  void changeRest(const std::string& wrong, const std::string& replacement);
  std::string word() const;

  SpellCheckParam& client_;
  const HVDoc document_;
  std::unique_ptr<Dictionary> dictionary_;
  std::set<std::string> ignored_;
  std::optional<std::u16string> text_;  // while the client has handed one out
  std::deque<WordPlace> words_;         // those that are left of it; the first is the doubtful one
  int32_t textsOfPage_ = 0;             // that the client has handed out
  int changes_ = 0;
};

}  // namespace viewer
