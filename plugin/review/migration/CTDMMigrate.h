// Comments > Migrate Comments: asks which open document is the old version of the active one, and moves its comments.
#pragma once

namespace CTDMMigrate {

bool migrateAnnotsEnabledCB(void*);
void migrateAnnotsExecuteCB(void*);

}  // namespace CTDMMigrate
