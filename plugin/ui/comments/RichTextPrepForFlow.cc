/*
 * Fills in what each run lacks and changes the runs in place. Sizes become absolute here, so the
 * same runs must not pass through twice.
 */
#include "plugin/ui/comments/RichTextPrepForFlow.h"

#include "host/api/Core.h"
#include "host/api/HavrTextServices.h"
#include "plugin/core/values/HFPDColorValue.h"

namespace {

// 0 gives 1, 12 gives 1.2, and -2 gives 2.
double timesTheRoleSize(double textSize) { return textSize == 0 ? 1 : textSize > 0 ? textSize / 10 : -textSize; }

}  // namespace

void RichTextPrepForFlow(CAgg::Vector& runs, HSAtom fontRole, double scale, const PDColorValue* defaultColor) {
  PDColorValue color = defaultColor ? *defaultColor : PDColorValue();
  if (defaultColor) HFPDColorValueConvert(color, kColorRGB);
  for (CAgg& run : runs) {
    if (run.has("fontWeight")) run["fontWeight"].toHSInt32();
    const HSAtom style = std::as_const(run)["fontStyle"].toCHSText().getHSAtom();
    run["fontStyle"] = style == kNoAtom ? Core::atomFromText("normal") : style;

    CHSText family;
    double size = 0;
    const HSEncoding encoding = std::as_const(run)["text"].toCHSText().getBestEncoding();
    HavrTextServices::textStyle(fontRole, encoding, family.get(), &size);
    // Goes to the end, so that the run's own families come first.
    run["fontFamily"].toVector().push_back(family.getHSAtom());
    double& textSize = run["textSize"].todouble();
    // With a role size of 10 and a scale of 1.5, a "textSize" of 12 becomes 1.2 * 10 * 1.5 = 18.
    textSize = timesTheRoleSize(textSize) * size * scale;
    if (defaultColor && run["textColor"].getType() == CAgg::kVoid) run["textColor"] = color;
  }
}
