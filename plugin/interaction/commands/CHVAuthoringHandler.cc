/*
 * Connects a record of plain function pointers to a C++ object. The constructor stores the object
 * in clientData and fills the procedures from one template, kGlue, which casts clientData back and
 * calls the member given as its parameter. The destroy procedure is the exception: it deletes the
 * object, and the record with it.
 */
#include "plugin/interaction/commands/CHVAuthoringHandler.h"

namespace {

using Handler = CHVAuthoringHandler;

// Becomes the procedure of the record that takes the same arguments as the virtual function.
template <auto Member>
constexpr auto kGlue = []<class... Arguments>(HVAuthoringHandler* record, Arguments... arguments) {
  // A call through a pointer to a virtual member picks the override of the actual object, so
  // derived classes need no record of their own.
  return (static_cast<Handler*>(record->clientData)->*Member)(arguments...);
};

}  // namespace

CHVAuthoringHandler::CHVAuthoringHandler()
    : record_{.clientData = this,
              .getTools = kGlue<&Handler::GetTools>,
              .getCreationOps = kGlue<&Handler::GetCreationOps>,
              .getEditTypes = kGlue<&Handler::GetEditTypes>,
              .getEditOps = kGlue<&Handler::GetEditOps>,
              .createFromPoint = kGlue<&Handler::CreateFromPoint>,
              .createFromRect = kGlue<&Handler::CreateFromRect>,
              .move = kGlue<&Handler::Move>,
              .resize = kGlue<&Handler::Resize>,
              .deleteAnnotation = kGlue<&Handler::Delete>,
              .canCopy = kGlue<&Handler::CanCopy>,
              .copy = kGlue<&Handler::Copy>,
              .canPaste = kGlue<&Handler::CanPaste>,
              .paste = kGlue<&Handler::Paste>,
              .destroyCopyPasteData = kGlue<&Handler::DestroyCopyPasteData>,
              .destroy = [](HVAuthoringHandler* record) { delete static_cast<Handler*>(record->clientData); },
              .getMenuItems = kGlue<&Handler::GetMenuItems>,
              .doKeyDown = kGlue<&Handler::DoKeyDown>,
              .getRect = kGlue<&Handler::GetRect>,
              .setRect = kGlue<&Handler::SetRect>,
              .getCustomMenu = kGlue<&Handler::GetCustomMenu>,
              .getMinimumSize = kGlue<&Handler::GetMinimumSize>} {}
