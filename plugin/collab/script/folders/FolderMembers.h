// The members of "Collab" for network folders, and for files that are named by a URI.
#pragma once

#include "plugin/collab/script/MemberTable.h"

namespace collabscript {

Members FolderMembers();

}  // namespace collabscript
