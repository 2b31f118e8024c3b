/*
 * Holds the defaults that take more than one return: those that also set *error, and the cabinet
 * form of the properties, which is built on the virtual getItemProps.
 */
#include "plugin/net/filesys/CHSFileSysImpl.h"

#include "host/api/HSExtra.h"

int32_t CHSFileSysImpl::read(void*, int32_t, int32_t, HSClientFile, int32_t* error) {
  *error = -1;
  return 0;
}

int32_t CHSFileSysImpl::write(const void*, int32_t, int32_t, HSClientFile, int32_t* error) {
  *error = -1;
  return 0;
}

HSClientFile CHSFileSysImpl::reopen(HSClientFile, int16_t, int32_t* error) {
  *error = 0;
  return nullptr;
}

int32_t CHSFileSysImpl::getItemPropsAsCab(HSPath path, HSCabinet cabinet) {
  HSItemProperties properties;
  const int32_t error = getItemProps(path, &properties);
  return error ? error : HSExtra::putItemProperties(cabinet, &properties);
}
