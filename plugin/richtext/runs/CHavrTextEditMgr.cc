/*
 * Connects the host's edit control to an object of a derived class. The host gets a table of plain
 * functions and this object as their data; each function casts the data back and calls the virtual
 * method. createContext opens the session, and the destructor ends it.
 */
#include "plugin/richtext/runs/CHavrTextEditMgr.h"

#include "host/api/HavrView.h"

namespace {

constexpr uint16_t kEscape = 0x1B;

CHavrTextEditMgr& edit(void* clientData) { return *static_cast<CHavrTextEditMgr*>(clientData); }

}  // namespace

constinit const HavrTextEditCallbacks CHavrTextEditMgr::kCallbacks = {
    .keyDown = [](const uint16_t* keys, uint32_t count, int16_t modifiers,
                  void* data) { return edit(data).KeyDown(keys, count, modifiers); },
    .validateChange = [](HavrTextEditChangeRec* change, void* data) { return edit(data).ValidateChange(*change); },
    .postChange = [](const HavrTextEditChangeRec* change, void* data) { edit(data).PostChange(*change); },
    .fieldIsFull = [](const HavrTextEditChangeRec* change, void* data) { edit(data).FieldIsFull(*change); },
    .finalizeEditSession = [](void* data) { edit(data).FinalizeEditSession(); },
    .selectionDidChange = [](int32_t start, int32_t end, HSText text,
                             void* data) { edit(data).SelectionDidChange(start, end, text); },
    .controlRectDidChange = [](const HSFixedRect* oldRect, HSFixedRect* newRect,
                               void* data) { return edit(data).ControlRectDidChange(*oldRect, *newRect); },
    .editControlDidDraw = [](void* data) { edit(data).EditControlDidDraw(); },
    .generateBackground = [](void* data) { return edit(data).GenerateBackground(); },
    .editControlWillDraw = [](HVCanvas canvas, const HVRect* control, const HVRect* update,
                              void* data) { edit(data).EditControlWillDraw(canvas, *control, *update); },
};

CHavrTextEditMgr::~CHavrTextEditMgr() {
  // There is no session when createContext was not called or raised.
  if (session_) HavrTextServices::endEditSession(session_);
}

void CHavrTextEditMgr::createContext() {
  // The host gets the object's address, which is why the class cannot be copied and has to stay in
  // its place while the session is open.
  session_ = HavrTextServices::openEditSession(annotation_, pageView_, &parameters_, &kCallbacks, this);
}

bool CHavrTextEditMgr::KeyDown(const uint16_t* keys, uint32_t count, int16_t modifiers) {
  // Other keys, and several at once, are left to the edit control.
  if (count != 1 || keys[0] != kEscape) return false;
  // Has to be set before the key is sent: FinalizeEditSession may run inside that call and ask
  // endedByEscape. Afterwards no member may be touched.
  endedByEscape_ = true;
  HavrView::sendKeyDown(pageView_, kEscape, modifiers, 0);  // ends the edit, and with it this object
  return true;
}
