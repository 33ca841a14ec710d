#!/usr/bin/env bash
# Draws docs/pictures/ anew from examples/, with the Purnel that was built last.
#
# Every stitch in them is one of Purnel's own preview. That draws a thread as one flat line, in which close rows
# melt together; here each stitch gets a shadow and the sheen of its direction, as on cloth.
set -euo pipefail
cd "$(dirname "$0")/.."

if ! command -v rsvg-convert >/dev/null || ! command -v convert >/dev/null; then
  echo "This needs the packages librsvg2-bin and imagemagick." >&2
  exit 1
fi

purnel=build/release/purnel
pictures=docs/pictures
cloth='#f4f1ea'
work=$(mktemp -d)
trap 'rm -r "$work"' EXIT
mkdir -p $pictures

# The polylines of a preview, as one line for each stitch.
single_stitches() {
  tr '<' '\n' | LC_ALL=C awk -F'"' '
    function channel(at) {
      return 16 * index("123456789abcdef", substr(colour, at, 1)) + index("123456789abcdef", substr(colour, at + 1, 1))
    }
    function stitch(width, light, gloss) {
      printf "<path d=\"M%s %s\" stroke-width=\"%s\" stroke=\"rgb(%d,%d,%d)\"/>\n", from, to, width,
        channel(2) * light + gloss, channel(4) * light + gloss, channel(6) * light + gloss
    }
    /^polyline/ {
      for (i = 1; i < NF; i += 2) {
        if ($i == " stroke=") colour = $(i + 1)
        if ($i == " points=") count = split($(i + 1), points, " ")
      }
      for (i = 2; i <= count; i++) {
        split(from = points[i - 1], a, ",")
        split(to = points[i], b, ",")
        sheen = sin(atan2(b[2] - a[2], b[1] - a[1]) - 0.9) ^ 2
        stitch(0.38, 0.72, 0)
        stitch(0.25, 1.04, 6 + 24 * sheen)
      }
    }'
}

# sew NAME COMMAND ARGUMENT...
sew() {
  $purnel "${@:2}" -o "$work/preview.svg"
  single_stitches <"$work/preview.svg" >"$work/$1.stitches"
}

# view NAME X Y WIDTH HEIGHT PIXELS: a piece of what was sewn, around a point in mm from the hoop's middle.
# Prints the name of the picture's file.
view() {
  local corner
  corner=$(LC_ALL=C awk "BEGIN { print $2 - $4 / 2, $3 - $5 / 2 }")
  {
    echo "<svg xmlns='http://www.w3.org/2000/svg' viewBox='$corner $4 $5' stroke-linecap='round'>"
    cat "$work/$1.stitches"
    echo "</svg>"
  } | rsvg-convert --background-color $cloth --width $((3 * $6)) | convert - -resize "$6" "$work/$1.png"
  echo "$work/$1.png"
}

# save NAME CONVERT-ARGUMENT...
save() {
  convert "${@:2}" -strip -quality 72 "$pictures/$1.jpg"
}

# patches NAME SIDE XS YS PATCH...: cuts a grid of patches out of what was sewn.
patches() {
  local name=$1 side=$2 xs=$3 ys=$4
  shift 4
  for y in $ys; do
    for x in $xs; do
      save "$1" "$(view "$name" "$x" "$y" "$side" "$side" 200)"
      shift
    done
  done
}

sew bee convert examples/bee.svg
sew name convert examples/name.svg
sew logo convert examples/logo.png
sew photo photo examples/photo.jpg --remove-background --spacing 1.2
sew sampler convert examples/sampler.svg
sew satin convert examples/satin.svg

save front "$(view bee 0 0 96 96 660)" \( "$(view name 0 0 80 40 600)" \
  \( "$(view logo 0 0 85 102 300)" "$(view photo 0 0 85 102 300)" +append \) -append \) +append
save name "$(view name 0 0 76 36 640)"
save logo \( examples/logo.png -resize 320 \) "$(view logo 0 0 80 80 320)" +append
save photo \( examples/photo.jpg -resize 320 \) "$(view photo 0 0 80 80 320)" +append
save photo-rows "$(view photo -14 -2 24 24 200)"

patches sampler 24 "-36.2 -12.1 12.1 36.2" "-36.2 -12.1 12.1 36.2" \
  fill fill-fade fill-motif fill-guide \
  contour contour-spiral ripple ripple-spiral \
  meander cross motif tartan \
  blanket applique satin run
patches satin 30 "-33 -1 31" "-16.5 14.5" \
  satin-line satin-rails satin-colors \
  satin-letter satin-border satin-wide
