// The values of the viewer's numbered preferences, the fields of the person's identity, the special folders.
#pragma once

#include "host/api/HostTypes.h"

// Write HVPreference{.boolean = true}; read the member that fits the number.
union HVPreference {
  int32_t integer;
  bool boolean;
  HSFixed fixed;
  const char* string;
  const PDColorValue* color;
};

inline constexpr int32_t kPopupOpacity = 133;          // fixed, from 0 to 1
inline constexpr int32_t kOpenPopupsOnRollover = 140;  // boolean

enum HVIdentityField : int32_t {
  kLoginName = 0,
  kName = 1,
  kOrganisation = 2,
  kEmail = 3,
  kDepartment = 4,
  kJobTitle = 5,
  kFirstName = 6,
  kLastName = 7,
  kOrganisationAbbreviation = 8,
};

struct HVAcceptedLanguage {
  uint32_t size = sizeof(HVAcceptedLanguage);
  int16_t reserved = 0;
  char language[64] = {};
};

// Special folders are named by a category and a folder.
inline constexpr int32_t kUserFolders = 0;         // the person's own, to be written
inline constexpr int32_t kApplicationFolders = 1;  // what is installed
enum HVFolder : int32_t {
  kRootFolder = 0,
  kTemporaryFolder = 1,  // of the user; where temporary paths lie
  kCabinetFolder = 2,    // of the user; cabinets that last over runs
  kStampsFolder = 6,
};
