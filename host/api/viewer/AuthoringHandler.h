// A record of procedures that moves, resizes, deletes, copies and pastes selected annotations ("Authoring") for the
// host's own commands and
// keys.
//
// The host keeps the address of the record and passes it first in every call. During a call the page view's current
// page is the page of the annotation.
#pragma once

#include "host/api/HavrViewUserInterface.h"

// The operations that an annotation permits.
enum HVEditOps : uint32_t {
  kEditOpDelete = 0x02,
  kEditOpMove = 0x04,
  kEditOpResize = 0x08,
  kEditOpsThatChange = 0x3E,
  kEditOpsThatOnlyRead = 0xC0,

  kEditOpsOfFixed = kEditOpsThatOnlyRead | kEditOpDelete,   // marks on text
  kEditOpsOfMovable = kEditOpsOfFixed | kEditOpMove,        // icons, shapes of vertices
  kEditOpsOfResizable = kEditOpsOfMovable | kEditOpResize,  // boxes
};

struct HVAuthoringHandler {
  using Self = HVAuthoringHandler*;

  uint32_t size = sizeof(HVAuthoringHandler);
  void* clientData = nullptr;
  void (*getTools)(Self, HSCabinet tools) = nullptr;
  uint32_t (*getCreationOps)(Self, HVDoc document, HSAtom type) = nullptr;
  void (*getEditTypes)(Self, HSCabinet subtypes) = nullptr;  // atoms without keys
  uint32_t (*getEditOps)(Self, HVDoc document, PDAnnot annotation, HSAtom type) = nullptr;
  int32_t (*createFromPoint)(Self, HSAtom type, HVPageView pageView, const HSFixedPoint* point,
                             PDAnnot* made) = nullptr;
  int32_t (*createFromRect)(Self, HSAtom type, HVPageView pageView, const HSFixedRect* rect, PDAnnot* made) = nullptr;
  bool (*move)(Self, PDAnnot annotation, HVPageView pageView, const HSFixedRect* rect) = nullptr;  // into its middle
  bool (*resize)(Self, PDAnnot annotation, HVPageView pageView, const HSFixedRect* rect) = nullptr;
  bool (*deleteAnnotation)(Self, PDAnnot annotation, HVPageView pageView) = nullptr;
  bool (*canCopy)(Self, HVPageView pageView, PDPage page, PDAnnot annotation) = nullptr;
  void* (*copy)(Self, HVPageView pageView, PDPage page, PDAnnot annotation) = nullptr;
  bool (*canPaste)(Self, HVPageView pageView, PDPage page, const HSFixedPoint* point, void* data) = nullptr;
  // Pastes round the point, where the annotation can be moved. Answers null when it is refused.
  PDAnnot (*paste)(Self, HVPageView pageView, PDPage page, const HSFixedPoint* point, void* data) = nullptr;
  void (*destroyCopyPasteData)(Self, void* data) = nullptr;
  void (*destroy)(Self) = nullptr;  // the host drops the record, before plug-ins unload
  void (*getMenuItems)(Self, const PDAnnot* annotations, int32_t count, HVMenu menu) = nullptr;
  bool (*doKeyDown)(Self, const PDAnnot* annotations, int32_t count, uint16_t key, int16_t flags) = nullptr;
  // Gives the rectangle before the annotation was turned; the angle is in radians.
  bool (*getRect)(Self, PDAnnot annotation, HSFixedRect* rect, double* angle) = nullptr;
  bool (*setRect)(Self, PDAnnot annotation, const HSFixedRect* rect, double angle) = nullptr;
  HVMenu (*getCustomMenu)(Self, const PDAnnot* annotations, int32_t count) = nullptr;
  bool (*getMinimumSize)(Self, PDAnnot annotation, int32_t* width, int32_t* height) = nullptr;
};

namespace HavrViewUserInterface {

HOST_OPERATION(gHavrViewUserInterfaceHFT, 117, registerAuthoringHandler, void(HVAuthoringHandler* handler));

}  // namespace HavrViewUserInterface
