// The edits of properties that are chosen from a list. A value that the list lacks leaves nothing chosen.
#pragma once

#include <vector>

#include "plugin/ui/properties/edits/CTDMPropsEdit.h"
#include "plugin/ui/properties/values/CLineStyle.h"
#include "plugin/ui/properties/values/IconFamily.h"

// What the lists share. Choices are numbered from 0.
class CTDMListEdit : public CTDMPropsEdit {
 protected:
  using CTDMPropsEdit::CTDMPropsEdit;

  void addChoice(const CHSText& label);
  // Any other number than that of a choice shows none. With `varies` one more entry says that the comments differ.
  void showChoice(std::ptrdiff_t choice, bool varies);
  virtual void chosen(std::size_t choice) = 0;

  // From then on each choice has a picture of that size before its label.
  void drawChoices(int32_t width, int32_t height);
  virtual void UITDraw(std::size_t choice, UITPort port, const HVRect& rect) const {}

 private:
  void changed() override;
  static void UITDrawProc(UITEvent event);

  int32_t count_ = 0;
};

class CTDMLineEndingEdit : public CTDMListEdit {
 public:
  CTDMLineEndingEdit(CTDMMarqelPropsPanel& panel, const char* id, HSAtom key);
  void reset() override;

 private:
  void chosen(std::size_t choice) override;
};

// Straight or squiggly: "styl".
class CTDMUnderlineStyleEdit : public CTDMListEdit {
 public:
  explicit CTDMUnderlineStyleEdit(CTDMMarqelPropsPanel& panel);
  void reset() override;

 private:
  void chosen(std::size_t choice) override;
};

// Solid, dashed, cloudy or no border: "styl".
class CTDMStrokeStyle : public CTDMListEdit {
 public:
  CTDMStrokeStyle(CTDMMarqelPropsPanel& panel, uint32_t kinds);  // of MarqelPropsUIUtil::StrokeStyles
  void reset() override;

 private:
  void chosen(std::size_t choice) override;
  void UITDraw(std::size_t choice, UITPort port, const HVRect& rect) const override;

  const std::vector<const CLineStyle*> styles_;
  const bool withNoBorder_;
};

// The icons of a subtype, in the colour of the comments: "icns".
class CTDMIconEdit : public CTDMListEdit {
 public:
  CTDMIconEdit(CTDMMarqelPropsPanel& panel, const IconFamily& family);
  void reset() override;

 private:
  void chosen(std::size_t choice) override;
  void UITDraw(std::size_t choice, UITPort port, const HVRect& rect) const override;

  const std::vector<CEStr> names_;
  PDColorValue color_;
};
