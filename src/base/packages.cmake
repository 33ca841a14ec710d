find_package(ICU REQUIRED COMPONENTS uc)
find_package(Threads REQUIRED)
find_package(ZLIB REQUIRED)
target_link_libraries(purnel_base PRIVATE ICU::uc ZLIB::ZLIB PUBLIC Threads::Threads)
