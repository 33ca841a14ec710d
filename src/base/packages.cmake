find_package(EXPAT REQUIRED)
find_package(nlohmann_json REQUIRED)
find_package(Threads REQUIRED)
find_package(ZLIB REQUIRED)
target_link_libraries(purnel_base PRIVATE EXPAT::EXPAT ${CMAKE_DL_LIBS} ZLIB::ZLIB
  PUBLIC nlohmann_json::nlohmann_json Threads::Threads)
purnel_use_headers(purnel_base icu-uc)
purnel_load_late(purnel_base bz2 icui18n icuuc)
purnel_embed_texts(purnel_base)
