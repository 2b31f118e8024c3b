#include "host/pdf/ModelStart.h"

#include "host/pdf/AnnotationExchange.h"
#include "host/pdf/AnnotationHandlers.h"
#include "host/pdf/Annotations.h"
#include "host/pdf/CommentThreads.h"
#include "host/pdf/DirectWrites.h"
#include "host/pdf/FlattenedAnnotations.h"
#include "host/pdf/Fonts.h"
#include "host/pdf/Notifications.h"
#include "host/pdf/PageCaches.h"
#include "host/pdf/PageContents.h"
#include "host/pdf/PageText.h"
#include "host/pdf/Pages.h"
#include "host/pdf/Permissions.h"
#include "host/pdf/PointSets.h"
#include "host/pdf/TextSelections.h"
#include "host/pdf/UndoHistory.h"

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
  provideWordFinder();
  provideTextSelections();
  followDirectWrites();
}

}  // namespace viewer
