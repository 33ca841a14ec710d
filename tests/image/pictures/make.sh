#!/usr/bin/env bash
# Makes the files beside it, with ImageMagick. They show one picture of 18 × 17 pixels: red is 14 x, green 15 y,
# blue 60. Those named "clear" have an alpha of 255 - 8 x.
set -euo pipefail
cd "$(dirname "$0")"
solid=(-size 18x17 'xc:rgb(0,0,60)' -channel R -fx 'i*14/255' -channel G -fx 'j*15/255' +channel -depth 8 -strip)
clear=("${solid[@]}" -alpha set -channel A -fx '1-i*8/255' +channel)
zip=(-compress zip)

convert "${clear[@]}" -interlace PNG PNG32:clear_interlaced.png
convert "${solid[@]}" -set gamma 1 -define png:include-chunk=gAMA PNG48:deep_with_gamma.png
convert "${solid[@]}" -quality 97 baseline.jpg
convert "${solid[@]}" -quality 97 -interlace JPEG progressive.jpg
convert "${solid[@]}" -quality 97 -colorspace CMYK inks.jpg
convert "${clear[@]}" -define webp:lossless=true clear.webp
convert "${solid[@]}" xc:red -define webp:lossless=true animated.webp
convert "${solid[@]}" +dither -interlace GIF interlaced.gif
convert "${solid[@]}" BMP3:plain.bmp
convert "${clear[@]}" clear_bit_fields.bmp
convert "${solid[@]}" -define bmp:subtype=RGB565 sixteen_bits.bmp
convert "${clear[@]}" "${zip[@]}" -define tiff:tile-geometry=16x16 clear_tiles.tif
convert "${clear[@]}" "${zip[@]}" -interlace plane -define tiff:rows-per-strip=7 clear_planes.tif
convert "${clear[@]}" "${zip[@]}" -depth 32 -define quantum:format=floating-point clear_floating.tif
convert "${clear[@]}" "${zip[@]}" -depth 16 -define tiff:alpha=associated -define tiff:endian=msb clear_premultiplied.tif
convert "${solid[@]}" +dither -type palette palette.tif
convert "${solid[@]}" "${zip[@]}" -colorspace CMYK inks.tif
convert "${solid[@]}" -rotate 90 -orient LeftBottom -colorspace YCbCr -compress jpeg -quality 97 turned_ycbcr.tif
