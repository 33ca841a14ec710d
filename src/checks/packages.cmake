find_package(fmt REQUIRED)
target_link_libraries(purnel_checks PRIVATE fmt::fmt)
