/*
 * Calls the functions that fill the host's tables with the operations on objects, documents and
 * saving, one after the other. It must run before anybody calls one of these operations through a
 * table.
 */
#include "host/pdf/documents/DocumentStart.h"

#include "host/pdf/documents/DocumentInfo.h"
#include "host/pdf/documents/DocumentSecurity.h"
#include "host/pdf/documents/DocumentVersion.h"
#include "host/pdf/documents/Documents.h"
#include "host/pdf/objects/EmbeddedFiles.h"
#include "host/pdf/objects/NameTrees.h"
#include "host/pdf/objects/ObjectDocuments.h"
#include "host/pdf/objects/Objects.h"
#include "host/pdf/objects/Tokenizer.h"
#include "host/pdf/saving/Saving.h"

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
