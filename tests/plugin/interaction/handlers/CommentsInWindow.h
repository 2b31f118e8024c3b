// Shared by the window tests of comments on the page: a few comments, and questions about them.
#pragma once

#include <map>
#include <set>
#include <string>

#include "host/api/HavrViewUserInterface.h"
#include "host/view/input/SelectedComments.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/interaction/handlers/CHVAnnotAnnotHandler.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "tests/support/WindowDriver.h"

class CommentsInWindow : public WindowDriver {
 protected:
  // A filled square of 60 points with its bottom left corner there. Tests know comments by their names.
  static std::string square(const std::string& name, int left, int bottom, const std::string& more = "/IC [1 0 0]") {
    return "/Subtype /Square /F 4 /C [0 0 0] /NM (" + name + ") /Rect [" + std::to_string(left) + " " +
           std::to_string(bottom) + " " + std::to_string(left + 60) + " " + std::to_string(bottom + 60) + "] " + more;
  }

  CPDAnnot* named(const std::string& name) const {
    gCPDAnnotFactory->internPDDoc(model);
    for (CPDAnnot* annot : gCPDAnnotFactory->getAnnotVector(model))
      if (annot->getParam(name_K).toEStr().utf8() == name) return annot;
    return nullptr;
  }
  CFPRect rectOf(const std::string& name) const { return named(name)->getParam(rect_K).toCFPRect(); }

  // The names of the selected comments, sorted and joined.
  std::string selection() const {
    std::multiset<std::string> names;
    for (const PDAnnot annot : viewer::selectedComments(document)) {
      const CPDAnnot* const comment = commentOf(annot);
      names.insert(comment ? comment->getParam(name_K).toEStr().utf8() : "?");
    }
    std::string all;
    for (const std::string& name : names) all += name;
    return all;
  }
  void select(const std::string& name) { viewer::selectComment(document, named(name)->getAnnot()); }

  bool tooltipShows(std::string_view text) const {
    GList* const windows = gtk_window_list_toplevels();
    bool isShown = false;
    for (GList* window = windows; window; window = window->next)
      isShown |= gtk_window_get_type_hint(GTK_WINDOW(window->data)) == GDK_WINDOW_TYPE_HINT_TOOLTIP &&
                 gtk_widget_get_mapped(GTK_WIDGET(window->data)) && shows(text, GTK_WIDGET(window->data));
    g_list_free(windows);
    return isShown;
  }

  // Answers where all comments lie, what they are called and whom they answer.
  std::map<std::string, CAgg> snapshot() const {
    gCPDAnnotFactory->internPDDoc(model);
    std::map<std::string, CAgg> all;
    for (const CPDAnnot* annot : gCPDAnnotFactory->getAnnotVector(model))
      all[annot->getParam(name_K).toEStr().utf8()] = annot->getParams({rect_K, page_K, subject_K, inReplyTo_K});
    return all;
  }
};
