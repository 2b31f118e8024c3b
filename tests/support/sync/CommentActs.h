// What people do to comments in random reviews: acts for DistantReviewer::ask. Each ends with `look`, which answers
// what the person sees then.
#pragma once

#include "host/pdf/documents/UndoHistory.h"
#include "tests/support/sync/DistantReviewer.h"

template <DistantReviewer::Texts (*look)(const Reviewer& person, bool isDone)>
struct CommentActs {
  using Texts = DistantReviewer::Texts;

  static Texts write(Reviewer& person, const Texts& given) {
    person.comment(given[0])->setParam(contents_K, given[1], kUserEdit);
    return look(person, true);
  }
  static Texts move(Reviewer& person, const Texts& given) {  // and gives it another colour
    const int place = std::stoi(given[1]);
    const CAgg color(PDColorValue{kColorGray, {kFixedOne * place / 400}});
    person.comment(given[0])->setParams(CAgg::HSAtomMap{{point_K, CAgg::Vector{place, 700}}, {strokeColor_K, color}},
                                        kUserEdit);
    return look(person, true);
  }
  static Texts remove(Reviewer& person, const Texts& given) {
    person.comment(given[0])->destroy(true);
    return look(person, true);
  }
  static Texts undo(Reviewer& person, const Texts&) {
    return look(person, viewer::UndoHistory::of(person.shown()).undo());
  }
  static Texts redo(Reviewer& person, const Texts&) {
    return look(person, viewer::UndoHistory::of(person.shown()).redo());
  }
};
