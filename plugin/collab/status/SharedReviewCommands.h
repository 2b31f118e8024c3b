// What menus and scripts may ask of a shared review, and have it do. Without a document they mean the active one.
// For a document that is in no shared review they do nothing, and answer false.
#pragma once

#include "host/api/HostTypes.h"

bool HVDocSharedReviewIsConnected(HVDoc document);  // the person does not work offline
void HVDocSharedReviewSetIsConnected(HVDoc document, bool connected);
bool HVDocSharedReviewWorkOnlineVisible(HVDoc document);

// Procedures of menu items; their client data means nothing.
bool HVDocSharedReviewVisible(void*);
bool HVDocSharedReviewPublishEnabled(void*);
void HVDocSharedReviewPublish(void*);
void HVDocSharedReviewCheckComments(void*);
bool HVDocSharedReviewWorkOfflineVisible(void*);
void HVDocSharedReviewWorkOffline(void*);

// "Save as Archive Copy" belongs to a higher layer, which registers it here.
extern void (*gSaveAnArchiveCopy)(HVDoc document);

void CHVSharedReviewStatusInit();
void CHVSharedReviewStatusTerm();
