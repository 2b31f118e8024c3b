# Writes scripts into a C++ file:  cmake -DOUTPUT=Library.cc "-DSCRIPTS=a.js;b.js" -P Embed.cmake
set(rows "")
foreach(script ${SCRIPTS})
  get_filename_component(name ${script} NAME)
  file(READ ${script} source)
  string(APPEND rows "      {\"${name}\", R\"marqel_script(${source})marqel_script\"},\n")
endforeach()
file(WRITE ${OUTPUT} "#include \"host/script/ScriptLibrary.h\"

std::span<const viewer::LibraryFile> viewer::builtInLibraryFiles() {
  static const std::vector<LibraryFile> files = {
${rows}  };
  return files;
}
")
