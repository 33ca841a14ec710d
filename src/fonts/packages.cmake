purnel_use_headers(purnel_fonts harfbuzz>=4 fontconfig)
purnel_load_late(purnel_fonts harfbuzz fontconfig)
