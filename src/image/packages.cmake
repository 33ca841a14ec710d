find_package(fmt REQUIRED)
target_link_libraries(purnel_image PRIVATE fmt::fmt)
purnel_use_headers(purnel_image libjpeg libpng libtiff-4>=4.5 libwebpdemux)
purnel_load_late(purnel_image gif jpeg png tiff webp webpdemux)
