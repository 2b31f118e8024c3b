// Where the line and the text box of a callout lie.
//
//   CalloutLine line{.start = target};
//   calculateCalloutLineForTextBox(line, box, true);
//
// The line meets the middle of a side at a right angle and then bends towards its start. Where a box leaves it no way
// round, the box gives way.
#pragma once

#include "host/api/HostTypes.h"
#include "plugin/core/geometry/CFPPoint.h"
#include "plugin/core/geometry/CFPRect.h"

struct CalloutLine {
  CFPPoint start, knee, end;  // the start is what it points at; without a bend the knee is the end

  CalloutLine& offset(double dh, double dv);
  friend bool operator==(const CalloutLine&, const CalloutLine&) = default;
};

struct PDFreeTextCallout {
  CalloutLine line;
  CFPRect box;           // of the text
  int16_t rotation = 0;  // of the text, in degrees: that of its page
};

// The side of the box on which a line ends.
enum class PDFreeTextCalloutLineAttachmentType : int32_t { kNone, kBottom, kLeft, kRight, kTop };
PDFreeTextCalloutLineAttachmentType getCalloutLineAttachmentType(const CFPPoint& point, const CFPRect& box);

// Whether it meets a side at a right angle, from outside, and reaches its start without crossing the box.
bool isCalloutLineWellBehaved(const CalloutLine& line, const CFPRect& box);

// Leads the line from its start to the box. It keeps the side that it ends on if it can, unless it is to be rerouted.
// False when there is no good way; then it ends on one of the sides all the same.
bool calculateCalloutLineForTextBox(CalloutLine& line, const CFPRect& box, bool reroute);

// Moves the box to where the line has a good way to it, on the page if there is room.
void bumpCalloutTextBox(PDFreeTextCallout& callout, PDPage page);

// A new callout with its text about that point, on the page.
PDFreeTextCallout calculateCalloutForTextMidPoint(PDPage page, const CFPPoint& start, const CFPPoint& middle);
