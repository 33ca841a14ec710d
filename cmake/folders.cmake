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
