find_package(PNG REQUIRED)
target_link_libraries(purnel_image PRIVATE PNG::PNG)
