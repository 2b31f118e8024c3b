// The words for what a check or a publish has come to.
#pragma once

#include "plugin/collab/shared/CAsyncAnnotStore.h"

enum class Announcement { kWaiting, kAdded, kQueued, kPublished, kPublishedInFolder, kOwnWaiting, kMixedWaiting };

CHSText MessageOfChanges(Announcement what, const CAsyncAnnotStore::Changes& changes);

// `server` is empty for a folder of this computer.
CHSText MessageOfFailure(int32_t status, bool whilePublishing, const CEStr& server, bool hasConnectedOnce);
