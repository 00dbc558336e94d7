#!/usr/bin/python3
"""Lays the countries' flags out in a folder: one small picture for each code of two letters, without its clear edge.

    make_flags.py PACKAGED FOLDER

The packaged ones are four times as large as the game ever shows them.
"""
import ctypes
import pathlib
import sys

BOX = 26, 26, 268, 188  # of the flag in the packaged picture of 320 x 240
SCALE = 0.5
ARGB32, FILTER_GOOD = 0, 1  # as cairo numbers them

cairo = ctypes.CDLL("libcairo.so.2")
for name in ("cairo_image_surface_create_from_png", "cairo_image_surface_create", "cairo_create", "cairo_get_source"):
    getattr(cairo, name).restype = ctypes.c_void_p


def make_small(source, target):
    left, top, width, height = BOX
    large = ctypes.c_void_p(cairo.cairo_image_surface_create_from_png(str(source).encode()))
    small = ctypes.c_void_p(cairo.cairo_image_surface_create(ARGB32, int(width * SCALE), int(height * SCALE)))
    pen = ctypes.c_void_p(cairo.cairo_create(small))
    cairo.cairo_scale(pen, ctypes.c_double(SCALE), ctypes.c_double(SCALE))
    cairo.cairo_set_source_surface(pen, large, ctypes.c_double(-left), ctypes.c_double(-top))
    cairo.cairo_pattern_set_filter(ctypes.c_void_p(cairo.cairo_get_source(pen)), FILTER_GOOD)
    cairo.cairo_paint(pen)
    if cairo.cairo_status(pen) or cairo.cairo_surface_write_to_png(small, str(target).encode()):
        sys.exit(f"{source} can't be read, or {target} not written.")
    cairo.cairo_destroy(pen)
    for surface in (large, small):
        cairo.cairo_surface_destroy(surface)


packaged, folder = map(pathlib.Path, sys.argv[1:])
folder.mkdir(parents=True, exist_ok=True)
for flag in packaged.glob("[a-z][a-z].png"):
    make_small(flag, folder / flag.name)
