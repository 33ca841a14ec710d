find_package(fmt REQUIRED)
target_link_libraries(purnel_commands PUBLIC fmt::fmt)
target_compile_definitions(purnel_commands PRIVATE PURNEL_VERSION="${PROJECT_VERSION}")
