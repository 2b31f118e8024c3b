// Refuses comments on dynamic forms: these make their pages anew as they are filled in, so that comments have no place
// to stay.
#pragma once

#include "host/api/HostTypes.h"

bool IsDynamicDoc(HVDoc document);  // never without the plug-in for such forms

// Asked before a comment is made. True, after an alert that can be turned off, when the document refuses it. No page
// view stands for the active document.
bool DynamicDocAnnot(HVPageView pageView = {});
void DynamicDocAlert(HVDoc document, const char* alertName);
