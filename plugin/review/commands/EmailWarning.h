// Before a mail leaves while a document that came for review is in front, the person is told of the review's own way.
#pragma once

void EmailWarningInit();
void EmailWarningTerm();
