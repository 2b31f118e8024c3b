// Collab.collectEmailInfo: the person confirms or edits a mail that a script is going to send.
#pragma once

#include "plugin/collab/script/MemberTable.h"

namespace collabscript {

Members EmailMembers();

}  // namespace collabscript
