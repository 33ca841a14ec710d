find_package(EXPAT REQUIRED)
find_package(nlohmann_json REQUIRED)
find_package(Threads REQUIRED)
find_package(ZLIB REQUIRED)
# Few runs unpack a font, and an archive costs nothing until it is called.
find_library(bz2_archive NAMES libbz2.a bz2 REQUIRED)
target_link_libraries(purnel_base PRIVATE ${bz2_archive} EXPAT::EXPAT ${CMAKE_DL_LIBS} ZLIB::ZLIB
  PUBLIC nlohmann_json::nlohmann_json Threads::Threads)
purnel_load_late(purnel_base icu-uc)
purnel_embed_texts(purnel_base)
