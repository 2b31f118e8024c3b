// Keeps two viewers of one user in step: records of reviews, offline copies and the settings of comment stores. It also
// hands documents over: an uploaded one to the viewer that takes up browser reviews, an offline copy to the other one.
#pragma once

#include <string>

void CSharedCollabObserverInit();
void CSharedCollabObserverTerm();
void CSharedCollabObserverNotifyCanInitialize();  // the viewer has started: from now on it may look for the other one

// Called before and after the upload for a browser review or the save of an offline copy: what is saved then is handed
// over.
void CSharedCollabObserverBBRBegin();
void CSharedCollabObserverBBREnd();
void CSharedCollabObserverGoOfflineBegin();
void CSharedCollabObserverGoOfflineEnd();

// The uploaded document is open here: the viewer that uploaded it closes its own.
void CSharedCollabObserverDidOpenUploadedBBR(const std::string& url);
