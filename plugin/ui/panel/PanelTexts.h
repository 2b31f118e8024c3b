// The texts that the rows of the comments list are made of.
#pragma once

#include "host/api/HostTypes.h"
#include "plugin/core/text/CEStr.h"
#include "resources/StrIDS.h"

class CHVActionHandler;

CEStr localized(StrIDS id);
CEStr withoutMnemonic(const CEStr& title);
CEStr shortened(const CEStr& text, int32_t length);  // on one line, with dots in place of what follows
CEStr dateText(const HSTimeRec& time);

CEStr stateName(const CHVActionHandler* model, HSAtom state);  // no text without a model
