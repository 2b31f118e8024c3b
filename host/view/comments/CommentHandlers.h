// How the viewer calls whoever answers for a comment on a page view (HVAnnotHandler.h).
//
//   if (askHandler(view, comment, &HVAnnotHandler::doKeyDownEx, comment, view.handle(), key, flags)) ...
//
// Comments of a subtype that nobody has registered go to a handler of the host's own: they can be seen and selected.
#pragma once

#include <type_traits>

#include "host/api/HavrView.h"
#include "host/core/Errors.h"
#include "host/view/page/PageView.h"

namespace viewer {

// Answers null for what is gone, and for annotations that are no comments: links, form fields, pop-ups.
HVAnnotHandler* viewHandlerOf(PDAnnot annotation);
bool hasOwnHandler(PDAnnot annotation);  // the host's

// While an object of this class lives, conversions are for that page. It may outlive the view.
class OnPage {
 public:
  OnPage(PageView& view, int page);  // nothing for a negative page
  ~OnPage();
  OnPage(const OnPage&) = delete;
  OnPage& operator=(const OnPage&) = delete;

 private:
  HVPageView handle_;
  int before_ = -1;
};

// Waits to see whether the mouse goes on moving before its button is released; then it is a drag.
bool startsDrag(HVPageView view, int x, int y);

int pageOfComment(PDAnnot annotation);  // -1 for one that is gone, or on no page

// Calls the procedure on the page view's current page. The answer is zero when the handler lacks it, or fails.
template <class Result, class... Parameters>
Result callHandler(HVAnnotHandler* handler, Result (*HVAnnotHandler::*which)(HVAnnotHandler*, Parameters...),
                   std::type_identity_t<Parameters>... arguments) {
  const auto procedure = handler ? handler->*which : nullptr;
  if constexpr (std::is_void_v<Result>) {
    if (procedure) shielded([&] { procedure(handler, arguments...); });
  } else {
    Result answer{};
    if (procedure) shielded([&] { answer = procedure(handler, arguments...); });
    return answer;
  }
}

// Does the same for the handler of the comment, with its page as the current one.
template <class Procedure, class... Arguments>
auto askHandler(PageView& view, PDAnnot comment, Procedure which, Arguments... arguments) {
  const int page = pageOfComment(comment);
  const OnPage onItsPage(view, page);
  return callHandler(page < 0 ? nullptr : viewHandlerOf(comment), which, arguments...);
}

// Answers false when the handler does not offer the operation.
bool performOperation(PageView& view, PDAnnot comment, HVAnnotOperation operation, void* data = nullptr);

}  // namespace viewer
