# Copies fonts from Debian packages to the build's content; their licences allow it.
set(font_folder ${PROJECT_BINARY_DIR}/content/fonts)
foreach(font fonts-open-sans/OpenSans-Semibold.ttf fonts-open-sans/OpenSans-ExtraBold.ttf
             fonts-wqy-microhei/wqy-microhei.ttc)
  cmake_path(GET font PARENT_PATH package)
  cmake_path(GET font FILENAME file)
  execute_process(COMMAND dpkg -L ${package} OUTPUT_VARIABLE installed ERROR_QUIET)
  string(REGEX MATCH "[^\n]*/${file}" found "${installed}")
  if(NOT found)
    message(FATAL_ERROR "${file} is missing: install the package ${package}")
  endif()
  file(COPY ${found} DESTINATION ${font_folder} FOLLOW_SYMLINK_CHAIN)
endforeach()
set_source_files_properties(${PROJECT_SOURCE_DIR}/src/engine/graphics/font.cpp
                            ${PROJECT_SOURCE_DIR}/src/engine/immediate/gui_system.cpp
                            PROPERTIES COMPILE_DEFINITIONS ENGINE_FONT_FOLDER="${font_folder}")
