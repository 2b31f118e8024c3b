// Finds out which annotation of a page answers which, and which act together as a group.
//
// An annotation names in /IRT the one that it answers, or with /RT /Group the master of its group.
// Files from strangers may let these links go in circles: then one link of the circle counts as
// absent, so that every walk through a thread ends.
#pragma once

#include <unordered_map>
#include <vector>

#include "host/pdf/annotations/AnnotationList.h"

namespace viewer {

class CommentThreads {
 public:
  explicit CommentThreads(const AnnotationList& list) : list_(list) {}

  // Answers all that name the annotation in /IRT, in the order of the page's list: replies, review states and the
  // members of its group.
  const std::vector<PDAnnot>& repliesTo(PDAnnot annotation);
  PDAnnot repliedTo(PDAnnot annotation);  // null for one that names nobody

  // Answers the master of the annotation's group; the annotation itself outside any group.
  PDAnnot masterOf(PDAnnot annotation);
  // Answers the members of the group without the master.
  const std::vector<PDAnnot>& membersOf(PDAnnot master);

  // Answers the comment that began the thread.
  PDAnnot rootOf(PDAnnot annotation);
  // Answers the root, then each reply followed by its own replies; without review states and members of groups.
  std::vector<PDAnnot> threadOf(PDAnnot root);
  // True when linking the second to the first would close a circle.
  bool leadsTo(PDAnnot from, PDAnnot to);

  // Call this for every change; it costs nothing until somebody asks for a thread.
  void forget() { isRead_ = false; }
  void added(PDAnnot annotation);          // after it joined the list
  void willBeRemoved(PDAnnot annotation);  // while it is still there
  void changed(PDAnnot annotation);        // its /IRT or /RT differs, perhaps

 private:
  struct Link {
    PDAnnot target;
    bool isGroup;
  };
  struct Followers {
    OrderedAnnotations all;
    OrderedAnnotations members;  // those of its group
  };
  // For each annotation, where following its links ends. Files may have chains of many thousand, so all that a walk has
  // passed are known after it.
  using Ends = std::unordered_map<PDAnnot, PDAnnot>;

  void read();
  void readLink(PDAnnot annotation);
  void cutCircles();
  void unlink(PDAnnot annotation);
  const Link* linkOf(PDAnnot annotation);  // null when its target is not on the page
  bool isFollowed(PDAnnot annotation) const;
  bool mayBeInCircle(PDAnnot annotation) const;
  PDAnnot endOf(PDAnnot annotation, Ends& known, bool withinGroup);
  void forgetEnds(PDAnnot annotation);  // its link differs, or will

  const AnnotationList& list_;
  std::unordered_map<PDAnnot, Link> links_;
  std::unordered_map<PDAnnot, Followers> followers_;
  Ends masters_, roots_;
  bool isRead_ = false;
  bool hadCircles_ = false;
};

void provideCommentThreads();

}  // namespace viewer
