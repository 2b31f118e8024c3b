// A field for plain text or a number, with arrows or a list of proposals if it is made so.
//
// Every key sends Editing. Changed comes once the user commits what was typed: by Return, by leaving the field, by
// choosing a proposal, or by letting an arrow go. A field that the user did not change sends nothing.
#pragma once

#include "host/widgets/controls/Lists.h"

namespace viewer {

struct NumberFormat {
  double minimum = -1e9, maximum = 1e9;  // a spin or combo box brings an entry into it, others take it back
  double step = 1;
  int decimals = 2;  // at most
  std::string unit;  // stands behind the number: "%", " pt"
  bool takesOnlyDigits = false;
};

class TextField : public ListControl {
 public:
  enum class Kind { Line, Password, Lines, Spin, Combo };
  explicit TextField(Kind kind = Kind::Line);
  Kind kind() const { return kind_; }

  void setText(std::string text) override;
  std::string text() const override;
  EntryList* entries() override { return kind_ == Kind::Combo ? &entries_ : nullptr; }
  void choose(Entry& entry) override;
  void setReadOnly(bool on);
  bool isReadOnly() const { return isReadOnly_; }
  void setMaxLength(int characters);  // of what can be typed; 0: any
  void select(int from, int to);      // in characters; -1 is the end

  // Makes it a field for numbers: a text that is no number is taken back when it is committed.
  NumberFormat& format();
  // The number is shown as it is, also outside the range.
  void setNumber(double number);
  // Answers the last number that was set or entered, while the field is empty or holds no number.
  double number() const;

  // Does what typing by the user does: replaces the text, and commits it.
  void type(std::string text);
  // Sends Changed now if the user has typed since the last time.
  void commit();
  // Answers the width of the field in which a text of that width has room.
  int widthFor(int textWidth);
  GtkWidget* focusTarget() override { return editor_; }

 protected:
  GtkWidget* build() override;
  void update() override;
  Widths measureWidths() override;
  int measureHeight(int width) override;
  void entriesChanged(EntryList::Change change) override;
  void showModel(GtkTreeModel* model) override;
  void showSelection() override {}

 private:
  GtkWidget* buildLines();
  std::string editorText() const;
  void showText(std::string text);
  void showTextInEditor();
  void selectMatchingEntry();
  std::string formatted(double number) const;
  std::optional<double> parsed(const std::string& text) const;
  void typed();
  bool refuses(std::string_view inserted, int present) const;
  void inserting(const char* text, int length, int* position);
  void insertingLines(GtkTextIter* place, const char* text, int length);
  void returnPressed();
  void proposalChosen();
  gboolean focusLeft(GdkEventFocus* event);
  gboolean buttonPressed(GdkEventButton* event);
  gboolean buttonReleased(GdkEventButton* event);
  gboolean keyPressed(GdkEventKey* event);
  gboolean keyReleased(GdkEventKey* event);
  void spun();
  void resetArrows();
  double clamped(double number) const;

  Kind kind_;
  GtkWidget* editor_ = nullptr;
  std::string text_, committedText_;
  std::optional<NumberFormat> format_;
  std::optional<std::pair<int, int>> pendingSelection_;
  double number_ = 0;
  int maxLength_ = 0;
  bool isReadOnly_ = false, isHeld_ = false, isMatching_ = false;
};

}  // namespace viewer
