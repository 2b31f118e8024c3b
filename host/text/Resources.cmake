# The folder "Resource" beside the viewer: fonts and character maps that plug-ins look for there. They stay where
# their packages have put them; a file that is not installed has no link.
function(marqel_resource folder)
  set(place ${CMAKE_RUNTIME_OUTPUT_DIRECTORY}/${folder})
  file(MAKE_DIRECTORY ${place})
  foreach(file ${ARGN})
    get_filename_component(name ${file} NAME)
    if(EXISTS ${file} AND NOT IS_DIRECTORY ${file})
      file(CREATE_LINK ${file} ${place}/${name} SYMBOLIC)
      cmake_path(IS_PREFIX CMAKE_SOURCE_DIR ${file} is_ours)
      if(NOT is_ours)
        set(file ${place}/${name})  # the link
      endif()
      install(FILES ${file} DESTINATION ${MARQEL_INSTALL_FOLDER}/${folder})
    endif()
  endforeach()
endfunction()

file(GLOB character_maps /usr/share/poppler/cMap/*/*)
marqel_resource(Resource/CMap ${character_maps})

set(fonts /usr/share/fonts)
# Chinese, Japanese, Korean
marqel_resource(Resource/CIDFont
  ${fonts}/truetype/wqy/wqy-microhei.ttc ${fonts}/truetype/wqy/wqy-zenhei.ttc
  ${fonts}/opentype/noto/NotoSansCJK-Regular.ttc ${fonts}/opentype/noto/NotoSerifCJK-Regular.ttc
  ${fonts}/opentype/ipafont-gothic/ipag.ttf ${fonts}/opentype/ipafont-mincho/ipam.ttf
  ${fonts}/truetype/vlgothic/VL-Gothic-Regular.ttf ${fonts}/truetype/arphic/uming.ttc
  ${fonts}/truetype/nanum/NanumGothic.ttf)
# Arabic, Hebrew, Thai
marqel_resource(Resource/Font
  ${fonts}/opentype/fonts-hosny-amiri/Amiri-Regular.ttf ${fonts}/truetype/ezra/SILEOT.ttf
  ${fonts}/truetype/tlwg/Loma.ttf)
# Breaks lines of Thai text
file(GLOB line_breaks /usr/lib/*/libthai.so.0)
marqel_resource(lib ${line_breaks})
