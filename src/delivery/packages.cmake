find_package(fmt REQUIRED)
target_link_libraries(purnel_delivery PRIVATE fmt::fmt)
