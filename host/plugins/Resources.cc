/*
 * Reads resources through functions that the module itself exports, looked up by name at each
 * call. A resource is found first, and its handle then serves to load and to measure it. When the
 * module is null or lacks the function, the answer is null, zero or empty.
 */
#include "host/plugins/Resources.h"

#include <dlfcn.h>

#include "host/api/libFendrix.h"

namespace viewer {
namespace {

template <class Function>
Function* exported(void* module, const char* name) {
  // With a null handle dlsym would search the whole program on Linux and could find another
  // module's function.
  return module ? reinterpret_cast<Function*>(dlsym(module, name)) : nullptr;
}

}  // namespace

HSResource findResource(void* module, uint32_t id, const char* kind, const char* name) {
  auto* find = exported<LocalFindResource>(module, kFindResourceName);
  return find ? find(module, id, kind, name) : nullptr;
}

const void* loadResource(void* module, HSResource resource) {
  auto* load = exported<LocalLoadResource>(module, kLoadResourceName);
  // The module's function answers the name of a symbol, and the bytes stand where that symbol is.
  return load && resource ? dlsym(module, load(module, resource)) : nullptr;
}

uint32_t resourceSize(void* module, HSResource resource) {
  auto* sizeOf = exported<LocalSizeOfResource>(module, kSizeOfResourceName);
  return sizeOf && resource ? sizeOf(module, resource) : 0;
}

std::string_view resourceBytes(void* module, uint32_t id, const char* kind) {
  HSResource resource = findResource(module, id, kind);
  const void* bytes = loadResource(module, resource);
  // The view points into the module's own memory and ends with its mapping.
  return bytes ? std::string_view(static_cast<const char*>(bytes), resourceSize(module, resource)) : std::string_view();
}

void provideResources() {
  gFendrixHFT->provide<libFendrix::findResource, &findResource>();
  gFendrixHFT->provide<libFendrix::loadResource, &loadResource>();
  gFendrixHFT->provide<libFendrix::resourceSize, &resourceSize>();
}

}  // namespace viewer
