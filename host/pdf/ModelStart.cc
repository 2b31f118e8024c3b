/*
 * Sets up the model part by part, in a fixed order, on top of the operations that
 * provideObjectsAndDocuments fills. Notifications come first: that call fills the operations with
 * which listeners register, and adds the observer that turns the events of documents into
 * notifications. Each run would add that observer again, so this is meant for a single call at the
 * start.
 */
#include "host/pdf/ModelStart.h"

#include "host/pdf/Notifications.h"
#include "host/pdf/annotations/AnnotationExchange.h"
#include "host/pdf/annotations/AnnotationHandlers.h"
#include "host/pdf/annotations/Annotations.h"
#include "host/pdf/annotations/CommentThreads.h"
#include "host/pdf/annotations/FlattenedAnnotations.h"
#include "host/pdf/annotations/PointSets.h"
#include "host/pdf/annotations/RoomForDrawings.h"
#include "host/pdf/documents/Permissions.h"
#include "host/pdf/documents/UndoHistory.h"
#include "host/pdf/objects/DirectWrites.h"
#include "host/pdf/objects/Fonts.h"
#include "host/pdf/pages/PageCaches.h"
#include "host/pdf/pages/PageContents.h"
#include "host/pdf/pages/PageText.h"
#include "host/pdf/pages/Pages.h"
#include "host/pdf/pages/TextSelections.h"

namespace viewer {

void provideModel() {
  provideNotifications();
  providePages();
  providePageContents();
  provideAnnotations();
  provideCommentThreads();
  provideAnnotationHandlers();
  provideAnnotationExchange();
  provideFlattenedAnnotations();
  providePermissions();
  provideUndoHistory();
  provideFonts();
  providePageCaches();
  providePointSets();
  provideRoomForDrawings();
  provideWordFinder();
  provideTextSelections();
  followDirectWrites();
}

}  // namespace viewer
