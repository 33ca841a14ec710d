# sdbus-c++ and the six libraries under it would add over a millisecond to every run, and there are no archives
# of them. So what speaks to BlueZ is a module, which bluetooth/system_central.cpp loads when it is needed.
find_package(sdbus-c++ 1.2 REQUIRED)
set(bluez_sources ${sources})
list(FILTER bluez_sources INCLUDE REGEX "/bluetooth/bluez/")
list(REMOVE_ITEM sources ${bluez_sources})
set_target_properties(purnel_platform PROPERTIES SOURCES "${sources}")
target_link_libraries(purnel_platform PRIVATE ${CMAKE_DL_LIBS})

add_library(purnel_bluez MODULE ${bluez_sources})
target_include_directories(purnel_bluez PRIVATE ${PROJECT_SOURCE_DIR}/src)
target_link_libraries(purnel_bluez PRIVATE SDBusCpp::sdbus-c++ Threads::Threads)
# The module can't call into the program; let the linker say so, and not the first user.
target_link_options(purnel_bluez PRIVATE LINKER:--no-undefined)
set_target_properties(purnel_bluez PROPERTIES
  PREFIX "" OUTPUT_NAME bluez LIBRARY_OUTPUT_DIRECTORY ${PROJECT_BINARY_DIR}/lib/purnel)
