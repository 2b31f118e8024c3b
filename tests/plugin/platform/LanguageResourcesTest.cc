/*
 * Checks that a language code holding a slash cannot lead the loading of language resources to a
 * library elsewhere: the resulting handle must remain gHandle.
 */
#include <dlfcn.h>
#include <gnu/libc-version.h>
#include <stdlib.h>

#include <filesystem>

#include "plugin/core/PluginIdentity.h"
#include "plugin/platform/unix/LanguageResources.h"
#include "tests/support/WithPlugin.h"

// Here lies a library where a name with a "/" in it would lead.
TEST_F(WithPlugin, theLanguageLeadsToNoOtherLibrary) {
  const std::filesystem::path before = std::filesystem::current_path();
  char folder[] = "/tmp/marqel-language-XXXXXX";
  ASSERT_TRUE(mkdtemp(folder));
  std::filesystem::current_path(folder);
  std::filesystem::create_directory("Marqel.");
  Dl_info library;
  // The link has to point to a real library, here the one that holds gnu_get_libc_version; a dummy
  // file would fail to load and prove nothing.
  ASSERT_TRUE(dladdr(reinterpret_cast<void*>(&gnu_get_libc_version), &library));
  std::filesystem::create_symlink(library.dli_fname, "Marqel./FRA");
  setenv("HAVR_LANG", "/FRA", 1);
  mdCommonInit();
  EXPECT_EQ(mdGetLocaleDependentResourceHandle(), gHandle);
  unsetenv("HAVR_LANG");
  std::filesystem::current_path(before);
  std::filesystem::remove_all(folder);
}
