# One static library for each folder under src/. It links the folders before it, so that a header
# further down the road is out of reach, and the packages that the folder's packages.cmake names.
set(PURNEL_FOLDERS)

function(purnel_folder folder)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/src/${folder}/*.cpp)
  if(NOT sources)
    return()
  endif()
  set(library purnel_${folder})
  add_library(${library} STATIC ${sources})
  target_include_directories(${library} PUBLIC ${PROJECT_SOURCE_DIR}/src)
  target_link_libraries(${library} PUBLIC ${PURNEL_FOLDERS})
  include(${PROJECT_SOURCE_DIR}/src/${folder}/packages.cmake OPTIONAL)
  # The linker reads libraries from left to right: the newest folder comes first.
  set(PURNEL_FOLDERS ${library} ${PURNEL_FOLDERS} PARENT_SCOPE)
endfunction()

# Libraries that aren't linked: see base/late_library.h. Each is to be loaded by the name that the linker would
# have noted, which changes whenever the library no longer fits the headers.
function(purnel_load_late target)
  foreach(name IN LISTS ARGN)
    find_library(${name}_library ${name} REQUIRED)
    execute_process(COMMAND ${CMAKE_OBJDUMP} -p ${${name}_library} OUTPUT_VARIABLE headers)
    if(NOT headers MATCHES "SONAME +([^\n]+)")
      message(FATAL_ERROR "${${name}_library} isn't a shared library")
    endif()
    target_compile_definitions(${target} PRIVATE PURNEL_LIBRARY_${name}="${CMAKE_MATCH_1}")
  endforeach()
endfunction()

# The headers of packages, without their libraries.
function(purnel_use_headers target)
  find_package(PkgConfig REQUIRED)
  pkg_check_modules(${target}_headers REQUIRED ${ARGN})
  target_include_directories(${target} SYSTEM PRIVATE ${${target}_headers_INCLUDE_DIRS})
endfunction()

# Writes a source file that holds every text file under src/, for `embedded_text` in base/embedded.h.
function(purnel_embed_texts target)
  file(GLOB_RECURSE texts CONFIGURE_DEPENDS RELATIVE ${PROJECT_SOURCE_DIR}/src
    ${PROJECT_SOURCE_DIR}/src/*.json ${PROJECT_SOURCE_DIR}/src/*.txt ${PROJECT_SOURCE_DIR}/src/*.html
    ${PROJECT_SOURCE_DIR}/src/*.css ${PROJECT_SOURCE_DIR}/src/*.js ${PROJECT_SOURCE_DIR}/src/*.svg)
  set(source "#include \"base/embedded.h\"\n\nstd::string_view purnel::embedded_text(std::string_view path) {\n")
  foreach(text IN LISTS texts)
    set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/src/${text})
    file(READ ${PROJECT_SOURCE_DIR}/src/${text} content)
    string(APPEND source "  if (path == \"${text}\") return R\"embedded(${content})embedded\";\n")
  endforeach()
  string(APPEND source "  return {};\n}\n")
  # A file that stays the same isn't touched, so that it isn't compiled again.
  file(WRITE ${PROJECT_BINARY_DIR}/embedded.new "${source}")
  file(COPY_FILE ${PROJECT_BINARY_DIR}/embedded.new ${PROJECT_BINARY_DIR}/embedded.cpp ONLY_IF_DIFFERENT)
  target_sources(${target} PRIVATE ${PROJECT_BINARY_DIR}/embedded.cpp)
endfunction()
