// A rich text that flows through several boxes: the pages of a report, the page of a printed note.
//
//   CLRichText text(layout, runs, attributes);
//   for (bool overflow = true; overflow;) height = layout.flowComplexRichText(text, nextBox(), 1, overflow);
#pragma once

#include <memory>

#include "host/api/HavrTextServices.h"
#include "plugin/core/values/CAgg.h"

class CLayout;

class CLRichText {
 public:
  // Runs as rich contents have them. When the host fails there is no text, and flowing it raises.
  CLRichText(CLayout& layout, const CAgg& rich, const ATSTextAttributesRec& attributes);

  ATSRichText get() const { return richText_.get(); }

 private:
  struct Destroy {
    void operator()(ATSRichText text) const { HavrTextServices::destroyRichText(text); }
  };
  std::unique_ptr<ATSRichTextRec, Destroy> richText_;
};
