find_package(fmt REQUIRED)
find_package(PkgConfig REQUIRED)
target_link_libraries(purnel_image PRIVATE fmt::fmt)

# Every run would load these and all that libtiff stands on, a dozen libraries, though few runs read a picture.
# As archives they cost nothing until they are called. zlib and the C libraries are loaded in any case.
pkg_check_modules(readers REQUIRED libpng libtiff-4 libwebpdemux libwebp libjpeg)
set(reader_archives)
foreach(name IN LISTS readers_STATIC_LIBRARIES ITEMS gif)
  if(name MATCHES "^(z|m|pthread|stdc\\+\\+)$")
    list(APPEND reader_archives ${name})
  else()
    find_library(${name}_archive NAMES lib${name}.a ${name} REQUIRED)
    list(APPEND reader_archives ${${name}_archive})
  endif()
endforeach()
target_include_directories(purnel_image SYSTEM PRIVATE ${readers_INCLUDE_DIRS})
target_link_libraries(purnel_image PRIVATE ${reader_archives})
