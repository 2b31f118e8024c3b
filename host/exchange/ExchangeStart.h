// How comments leave a document and reach another: files of comments, mail, and what tells where they belong in a new
// version.
#pragma once

namespace viewer {

void provideCommentFiles();
void provideMail();
void provideComparison();
void provideStructure();

inline void provideExchange() {
  provideCommentFiles();
  provideMail();
  provideComparison();
  provideStructure();
}

}  // namespace viewer
