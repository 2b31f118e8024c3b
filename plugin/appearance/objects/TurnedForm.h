// A copy of the form that shows the same picture turned about its centre, counterclockwise. Other comments may show the
// form itself.
#pragma once

#include "host/api/HostTypes.h"

MoxObj TurnedForm(MoxObj form, int32_t degrees);
