#!/usr/bin/env python3
"""Times the whole `purnel convert` beside `rsvg-convert` drawing the same SVG at 1,200 pixels.

usage: bench/real_drawings.py PURNEL DRAWING.svg...

The drawings should be about 100 mm large. Purnel may take 0.3 of the renderer's time in the median, and 2.5 times
for the slowest. Needs the package librsvg2-bin.
"""
import statistics
import subprocess
import sys
import tempfile
import time


def seconds(*command):
    start = time.perf_counter()
    subprocess.run(command, stderr=subprocess.DEVNULL, check=True)
    return time.perf_counter() - start


purnel, *drawings = sys.argv[1:]
runs = []
with tempfile.TemporaryDirectory() as folder:
    for drawing in drawings:
        ours = seconds(purnel, "convert", drawing, "-o", f"{folder}/design.dst")
        theirs = seconds("rsvg-convert", "-w", "1200", "-h", "1200", "-a", drawing, "-o", f"{folder}/drawing.png")
        runs.append((ours / theirs, ours, drawing))
print(f"median: {statistics.median(run[0] for run in runs):.2f} times the renderer,",
      f"{1000 * statistics.median(run[1] for run in runs):.0f} ms")
for ratio, ours, drawing in sorted(runs, reverse=True)[:3]:
    print(f"{ratio:.2f} times, {1000 * ours:.0f} ms: {drawing}")
