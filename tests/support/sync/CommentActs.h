// What people do to comments in random reviews: acts for DistantReviewer::ask. Each ends with `look`, which answers
// what the person sees then.
#pragma once

#include "host/pdf/documents/UndoHistory.h"
#include "plugin/collab/CHVCollabMgr.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/feeds/comments/AttributeText.h"
#include "tests/support/sync/DistantReviewer.h"

// Of each comment seven texts: name, author, words, subject, place and colour, what it answers, and whether it is own.
inline void tellComments(const Reviewer& person, DistantReviewer::Texts& seen) {
  // The document is interned before its comments are listed, in the same order as in
  // Reviewer::comments.
  gCPDAnnotFactory->internPDDoc(person.document());
  for (const CPDAnnot* comment : gCPDAnnotFactory->getAnnotVector(person.document())) {
    const auto text = [&](HSAtom key) { return comment->getParam(key).toEStr().utf8(); };
    const std::string answered = text(inReplyTo_K),
                      color = setColor(comment->getParam(strokeColor_K).toPDColorValueRec()),
                      place = answered.empty() ? setVectorString(comment->getParam(rect_K)) : "";  // others have none
    // Empty texts stay in, so each comment takes exactly seven places and a reader can step by
    // seven. For a reply the fifth text is a space and the colour.
    seen.insert(seen.end(), {text(name_K), text(author_K), text(contents_K), text(subject_K), place + " " + color,
                             answered, gCHVCollabMgr->ownAnnot(person.shown(), comment) ? "own" : ""});
  }
}

// `look` is a template argument because an act must be a plain function pointer: it cannot capture
// anything. Its isDone is false when an act changed nothing, such as an undo with an empty
// history.
template <DistantReviewer::Texts (*look)(const Reviewer& person, bool isDone)>
struct CommentActs {
  using Texts = DistantReviewer::Texts;

  // Takes the comment's name and its new words. Here and in the next two acts the name must belong
  // to a comment on the first page, because comment() answers null for others.
  static Texts write(Reviewer& person, const Texts& given) {
    person.comment(given[0])->setParam(contents_K, given[1], kUserEdit);
    return look(person, true);
  }
  static Texts move(Reviewer& person, const Texts& given) {  // and gives it another colour
    const int place = std::stoi(given[1]);
    // The place also sets the grey: 100 gives a quarter of kFixedOne, 400 the whole. Multiplying
    // comes first, since 100 / 400 in whole numbers would be 0.
    const CAgg color(PDColorValue{kColorGray, {kFixedOne * place / 400}});
    person.comment(given[0])->setParams(CAgg::HSAtomMap{{point_K, CAgg::Vector{place, 700}}, {strokeColor_K, color}},
                                        kUserEdit);
    return look(person, true);
  }
  static Texts remove(Reviewer& person, const Texts& given) {
    person.comment(given[0])->destroy(true);
    return look(person, true);
  }
  // Takes the path of a PDF file whose comments are to be added to the person's document.
  static Texts importFile(Reviewer& person, const Texts& given) {
    viewer::UndoHistory& history = viewer::UndoHistory::of(person.shown());
    CPDDoc file;
    file.open(CHSPathName::fromPlatformPath(given[0]), false);
    history.beginGroup();
    PDModel::importAnnotationsFromDocument(person.document(), file, nullptr, nullptr, nullptr, nullptr, nullptr);
    // Asked while the group is still open, for it is about what the import has put there.
    const bool hasDoneSomething = !history.isGroupEmpty();
    history.endGroup("Undo Import", "Redo Import");
    file.close();
    return look(person, hasDoneSomething);
  }
  static Texts undo(Reviewer& person, const Texts&) {
    return look(person, viewer::UndoHistory::of(person.shown()).undo());
  }
  static Texts redo(Reviewer& person, const Texts&) {
    return look(person, viewer::UndoHistory::of(person.shown()).redo());
  }
};
