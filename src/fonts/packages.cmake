purnel_load_late(purnel_fonts harfbuzz>=4 fontconfig)
