// Ties the handlers of comments to the rest of the plug-in: scripts ask them, and they follow the preferences.
#pragma once

void CommentsOnPageInit();
void CommentsOnPageTerm();
