// The members of the two "Collab" objects, by family. Each family has the file of its name.
#pragma once

#include "plugin/collab/script/MemberTable.h"

namespace collabscript {

// --- Of the global object ------------------------------------------------------------------------
Members RegistrationMembers();  // a document enters a review or an approval
Members RecordMembers();        // records of reviews and offline copies, folders of reviews
Members ReviewInfoMembers();    // who takes part, and with how many comments
Members StoreMembers();         // types of comment store
Members SettingsMembers();      // review servers, preferences
Members StateModelMembers();
Members DriverMembers();      // interfaces of feeds that can start a review
Members ConversionMembers();  // streams, paths, IDs
Members DialogMembers();

// --- Of a document's object ----------------------------------------------------------------------
Members DocumentMembers();

}  // namespace collabscript
