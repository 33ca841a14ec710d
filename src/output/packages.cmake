find_package(fmt REQUIRED)
find_package(nlohmann_json REQUIRED)
target_link_libraries(purnel_output PRIVATE fmt::fmt nlohmann_json::nlohmann_json)
purnel_load_late(purnel_output cairo)
