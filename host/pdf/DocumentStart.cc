/*
 * Fills the operations on objects and on whole documents, by calling the provide function of each
 * part in a fixed order. provideModel builds on them, so this has to run before it.
 */
#include "host/pdf/DocumentStart.h"

#include "host/pdf/DocumentInfo.h"
#include "host/pdf/DocumentSecurity.h"
#include "host/pdf/DocumentVersion.h"
#include "host/pdf/Documents.h"
#include "host/pdf/EmbeddedFiles.h"
#include "host/pdf/NameTrees.h"
#include "host/pdf/ObjectDocuments.h"
#include "host/pdf/Objects.h"
#include "host/pdf/Saving.h"
#include "host/pdf/Tokenizer.h"

namespace viewer {

void provideObjectsAndDocuments() {
  provideObjects();
  provideObjectDocuments();
  provideDocuments();
  provideSaving();
  provideDocumentInfo();
  provideDocumentSecurity();
  provideDocumentVersion();
  provideNameTrees();
  provideEmbeddedFiles();
  provideTokenizer();
}

}  // namespace viewer
