find_package(CLI11 REQUIRED)
find_package(fmt REQUIRED)
target_link_libraries(purnel_commands PRIVATE CLI11::CLI11 PUBLIC fmt::fmt)
target_compile_definitions(purnel_commands PRIVATE PURNEL_VERSION="${PROJECT_VERSION}")
