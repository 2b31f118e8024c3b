// What a review brings into the document. It comes again when the document is opened next: nobody needs to be asked
// whether to save it.
#pragma once

#include "host/api/viewer/Collaboration.h"
#include "plugin/appearance/objects/CKeepPDDocFlags.h"
#include "plugin/core/CPDDoc.h"

class UnaskedChanges {
 public:
  explicit UnaskedChanges(PDDoc document) : document_(document), keepFlags_(document), wasSaved_(!needsSave()) {}
  ~UnaskedChanges() {
    guarded([this] {
      if (wasSaved_ && needsSave()) HavrViewUserInterface::newsCame(document_);
    });
  }
  UnaskedChanges(const UnaskedChanges&) = delete;
  UnaskedChanges& operator=(const UnaskedChanges&) = delete;

 private:
  bool needsSave() const { return PDModel::documentFlags(document_) & kDocNeedsSave; }

  PDDoc document_;
  CKeepPDDocFlags keepFlags_;
  bool wasSaved_;
};
