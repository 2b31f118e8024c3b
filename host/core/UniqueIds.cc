// Identifiers that nobody else ever makes.
#include <sys/random.h>

#include "host/api/HavrSupport.h"
#include "host/core/Errors.h"
#include "host/core/HostStart.h"

namespace viewer {
namespace {

void newUniqueId(HSUniqueId* id) {
  if (getrandom(id->bytes, sizeof id->bytes, 0) != ssize_t(sizeof id->bytes))
    raise(kErrorGeneric, "no random numbers to be had");
  id->bytes[6] = uint8_t((id->bytes[6] & 0x0F) | 0x40);  // the marks of a random identifier
  id->bytes[8] = uint8_t((id->bytes[8] & 0x3F) | 0x80);
}

void uniqueIdText(const HSUniqueId* id, char* buffer) {
  constexpr char kDigits[] = "0123456789abcdef";
  for (size_t index = 0; index < sizeof id->bytes; ++index) {
    if (index == 4 || index == 6 || index == 8 || index == 10) *buffer++ = '-';
    *buffer++ = kDigits[id->bytes[index] >> 4];
    *buffer++ = kDigits[id->bytes[index] & 15];
  }
  *buffer = '\0';
}

}  // namespace

void provideUniqueIds() {
  gHavrSupportHFT->provide<HavrSupport::newUniqueId, &newUniqueId>();
  gHavrSupportHFT->provide<HavrSupport::uniqueIdText, &uniqueIdText>();
}

}  // namespace viewer
