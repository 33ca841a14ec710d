find_package(fmt REQUIRED)
find_package(PNG REQUIRED)
target_link_libraries(purnel_image PRIVATE fmt::fmt PNG::PNG)
