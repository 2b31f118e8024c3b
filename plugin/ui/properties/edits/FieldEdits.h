// The edits of properties that are typed or ticked. Where the comments differ a text says so and a number is missing;
// neither is ever written back.
#pragma once

#include <optional>

#include "plugin/core/values/CAgg.h"
#include "plugin/ui/properties/edits/CTDMPropsEdit.h"

// What the fields share: a reset leaves what the person is typing alone, unless the property has changed meanwhile.
class CTDMFieldEdit : public CTDMPropsEdit {
 public:
  void reset() override;
  void PanelNotify(ITDMItem item) override;

 protected:
  using CTDMPropsEdit::CTDMPropsEdit;

  // A void value: the comments differ.
  virtual CAgg getValue() const;
  virtual void show(const CAgg& value) = 0;
  void write(CAgg value);

 private:
  std::optional<CAgg> shown_;
};

class CTDMTextEdit : public CTDMFieldEdit {
 public:
  CTDMTextEdit(CTDMMarqelPropsPanel& panel, const char* id, HSAtom key) : CTDMFieldEdit(panel, id, {key}) {}

 protected:
  CAgg getValue() const override;

 private:
  void show(const CAgg& value) override;
  void changed() override;
};

// A length in points, with arrows.
class CTDMLengthEdit : public CTDMFieldEdit {
 public:
  CTDMLengthEdit(CTDMMarqelPropsPanel& panel, const char* id, HSAtom key, int32_t minimum, int32_t maximum);

 protected:
  void show(const CAgg& value) override;

 private:
  void changed() override;
};

// A field for percent ("opac") and a slider ("opas").
class CTDMOpacityEdit : public CTDMFieldEdit {
 public:
  explicit CTDMOpacityEdit(CTDMMarqelPropsPanel& panel);
  void reset() override;
  void PanelNotify(ITDMItem item) override;

 private:
  void show(const CAgg& value) override;
  void changed() override;
  void writePercent(int32_t percent);

  const ITDMItem slider_;
};

class CTDMCheckEdit : public CTDMPropsEdit {
 public:
  CTDMCheckEdit(CTDMMarqelPropsPanel& panel, const char* id, HSAtom key) : CTDMPropsEdit(panel, id, {key}) {}
  void reset() override;

 private:
  void changed() override;
};
