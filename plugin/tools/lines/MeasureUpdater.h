// A plug-in that measures may leave a procedure here (see COMMENTS.h). Marqel only keeps it, and one at most.
#pragma once

#include "host/api/COMMENTS.h"

bool CommentRegisterMeasureUpdater(CommentMeasureUpdater procedure, void* clientData);
bool CommentUnregisterMeasureUpdater(CommentMeasureUpdater procedure, void* clientData);
