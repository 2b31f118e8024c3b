/*
 * Asks the host for the display name of the file behind a specification and converts it to UTF-8.
 */
#include "plugin/appearance/objects/AttachmentTitle.h"

#include "host/api/CoreTool.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/text/CHSText.h"

void CHVAttachGetTitle(MoxObj specification, CEStr& title) {
  guarded([&] {
    const CHSText name = CHSText::adopt(CoreTool::displayNameOfFile(CoreTool::fileOfFilespec(specification)));
    title = CEStr(name.utf8());
  });
}
