#!/usr/bin/python3
"""Lays the game's fonts out in a folder, with their licences and a list that hides all others of the system.

    make_fonts.py FOLDER

They come from the system's packages, see packages.txt. "Tilvora Round" is made from Dosis: the same letters, but a zero
without its dot, so that 480 never reads as 488. Its licence allows that under another name. The fonts for Korean and Japanese
and for emoji are less than half of the packaged ones, without the rarest letters and without skin tones.
"""
import ctypes
import pathlib
import shutil
import subprocess
import sys

from fontTools import subset
from fontTools.pens.recordingPen import RecordingPen
from fontTools.pens.t2CharStringPen import T2CharStringPen
from fontTools.ttLib import TTCollection, TTFont

FAMILY = "Tilvora Round"
PACKAGED = {  # what fontconfig calls them, and the package whose licence they come with
    "Lato:style=Semibold": "fonts-lato", "Lato:style=Heavy": "fonts-lato", "Lato:style=Black": "fonts-lato",
    "Kaushan Script": "fonts-kaushanscript", "Roboto:style=Regular": "fonts-roboto-unhinted",
    "Noto Sans:style=Bold": "fonts-noto-core", "Noto Sans Hebrew:style=Bold": "fonts-noto-core",
    "Noto Sans Arabic:style=Bold": "fonts-noto-core", "Noto Sans Thai:style=Bold": "fonts-noto-core",
    "Noto Sans Devanagari:style=Bold": "fonts-noto-core",
    "Yanone Kaffeesatz:style=Bold": "fonts-yanone-kaffeesatz"}
# The second half scales emoji, which are pictures of one size, to the size of the text.
CONFIGURATION = """<?xml version="1.0"?>
<!DOCTYPE fontconfig SYSTEM "fonts.dtd">
<fontconfig><dir prefix="relative">.</dir><cachedir prefix="xdg">tilvora-fonts</cachedir>
<match target="font"><test name="outline"><bool>false</bool></test>
  <edit name="factor" mode="assign"><divide><name target="pattern">pixelsize</name><name target="font">pixelsize</name></divide></edit>
  <edit name="matrix" mode="assign"><times><name>matrix</name>
    <matrix><name>factor</name><double>0</double><double>0</double><name>factor</name></matrix></times></edit>
  <edit name="size" mode="assign"><divide><name>size</name><name>factor</name></divide></edit></match>
</fontconfig>
"""
LATER = "𠮟剝塡頰"  # came into Japanese schools after the common character sets
NO_HINTING, LAYOUT_FEATURES = 1, 6  # as harfbuzz numbers its flags and sets


def find(pattern):
    found = subprocess.check_output(["fc-match", "-f", "%{family}|%{file}", pattern], text=True).split("|")
    if pattern.split(":")[0] not in found[0]:
        sys.exit(f"The font {pattern} is missing; scripts/setup.sh installs it.")
    return pathlib.Path(found[1])


def without_dot(zero, glyphs):
    """The zero's outlines but for the lowest, which is the dot."""
    pen = RecordingPen()
    glyphs[zero].draw(pen)
    contours = []
    for step in pen.value:
        if step[0] == "moveTo":
            contours.append([])
        contours[-1].append(step)

    def height(contour):
        levels = [point[1] for _, points in contour for point in points]
        return max(levels) - min(levels)

    contours.remove(min(contours, key=height))
    return contours


def make_round(folder, style, weight):
    font = TTFont(find(f"Dosis:style={style}"))
    glyphs = font.getGlyphSet()
    top = font["CFF "].cff.topDictIndex[0]
    old = top.CharStrings["zero"]
    pen = T2CharStringPen(font["hmtx"]["zero"][0], glyphs)
    for contour in without_dot("zero", glyphs):
        for name, points in contour:
            getattr(pen, name)(*points)
    top.CharStrings["zero"] = pen.getCharString(private=old.private, globalSubrs=old.globalSubrs)
    for table in font["cmap"].tables:  # its blank is narrow enough to stand between thousands
        if table.isUnicode():
            table.cmap[0x202F] = table.cmap[ord(" ")]

    postscript = f"{FAMILY.replace(' ', '')}-{style}"
    font["CFF "].cff.fontNames = [postscript]
    top.FamilyName, top.FullName = FAMILY, f"{FAMILY} {style}"
    names = {1: f"{FAMILY} {style}", 2: "Regular", 3: postscript, 4: f"{FAMILY} {style}", 6: postscript, 16: FAMILY, 17: style}
    for record in list(font["name"].names):
        if record.nameID in names:
            font["name"].setName(names[record.nameID], record.nameID, record.platformID, record.platEncID, record.langID)
    for number in (16, 17):
        font["name"].setName(names[number], number, 3, 1, 0x409)
    font["OS/2"].usWeightClass = weight
    font.save(folder / f"{postscript}.otf")


def make_emoji(folder):
    """Every emoji once: a skin tone shows nothing, and what several make together shows them side by side. Flags stay."""
    font = TTFont(find("Noto Color Emoji"))
    names = font.getBestCmap()
    joiner, tones = names[0x200D], range(0x1F3FB, 0x1F400)
    dropped = {joiner, *(names[tone] for tone in tones)}
    for lookup in font["GSUB"].table.LookupList.Lookup:
        for table in lookup.SubTable:
            for first, ligatures in getattr(table, "ligatures", {}).items():
                table.ligatures[first] = [one for one in ligatures if not dropped & set(one.Component)]
    for table in font["cmap"].tables:
        table.cmap.update({tone: joiner for tone in tones if tone in table.cmap})
    options = subset.Options(layout_features=["*"], notdef_outline=True)
    part = subset.Subsetter(options)
    part.populate(unicodes=names)
    part.subset(font)
    font.save(folder / "NotoColorEmoji.ttf")


def make_sans(folder):
    """Every letter that Koreans, Japanese and Chinese write on their devices; players' names hold all of them."""
    text, parts = ctypes.CDLL("libharfbuzz.so.0"), ctypes.CDLL("libharfbuzz-subset.so.0")

    def call(library, name, *arguments):
        function = getattr(library, name)
        function.restype = ctypes.c_void_p
        return ctypes.c_void_p(function(*arguments))

    collection = find("Noto Sans CJK KR:style=Bold")
    korean = next(i for i, font in enumerate(TTCollection(collection, lazy=True)) if font["name"].getDebugName(1) == "Noto Sans CJK KR")
    whole = call(text, "hb_face_create", call(text, "hb_blob_create_from_file", str(collection).encode()), korean)
    wanted = call(parts, "hb_subset_input_create_or_fail")
    letters = call(parts, "hb_subset_input_unicode_set", wanted)
    for code in range(0x20, 0x30000):
        if chr(code) in LATER or any(chr(code).encode(standard, "ignore") for standard in ("cp949", "cp932", "gb2312")):
            text.hb_set_add(letters, code)
    every_feature = call(parts, "hb_subset_input_set", wanted, LAYOUT_FEATURES)
    text.hb_set_clear(every_feature)
    text.hb_set_invert(every_feature)
    parts.hb_subset_input_set_flags(wanted, NO_HINTING)
    part = call(parts, "hb_subset_or_fail", whole, wanted)
    if not part:
        sys.exit(f"{collection} cannot be made smaller.")
    size = ctypes.c_uint()
    data = call(text, "hb_blob_get_data", call(text, "hb_face_reference_blob", part), ctypes.byref(size))
    (folder / "NotoSansCJK-Bold.otf").write_bytes(ctypes.string_at(data, size.value))


def main(folder):
    folder.mkdir(parents=True, exist_ok=True)
    for pattern, package in PACKAGED.items():
        file = find(pattern)
        shutil.copyfile(file, folder / file.name)
        shutil.copyfile(f"/usr/share/doc/{package}/copyright", folder / f"{package}.licence.txt")
    for style, weight in (("ExtraBold", 800), ("SemiBold", 600)):
        make_round(folder, style, weight)
    make_emoji(folder)
    make_sans(folder)
    for name, package in (("TilvoraRound", "fonts-dosis"), ("fonts-noto-cjk", "fonts-noto-cjk"),
                          ("fonts-noto-color-emoji", "fonts-noto-color-emoji")):
        shutil.copyfile(f"/usr/share/doc/{package}/copyright", folder / f"{name}.licence.txt")
    (folder / "fonts.conf").write_text(CONFIGURATION)


if __name__ == "__main__":
    main(pathlib.Path(sys.argv[1]))
