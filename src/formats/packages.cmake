find_package(fmt REQUIRED)
target_link_libraries(purnel_formats PRIVATE fmt::fmt)
