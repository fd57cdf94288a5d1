#!/usr/bin/python3
"""Makes the game's two fonts from Debian's Noto packages: make_fonts.py [FOLDER] (default: the project's)

The Arabic face is the fallback of the Latin one, glyph by glyph. A line is as high as the highest of its faces, and the
screens are laid out for the Latin one, so the Arabic face gets the Latin metrics. The Latin face gets two signs that
neither has.
"""
import os
import re
import sys

from fontTools.pens.ttGlyphPen import TTGlyphPen
from fontTools.ttLib import TTFont

NOTO = "/usr/share/fonts/truetype/noto/"
SIGNS = (0x2605, 0x25CF)  # the star and the dot of the panels


def licence():
    text = open("/usr/share/doc/fonts-noto-extra/copyright", encoding="utf-8").read()
    terms = re.search(r"^License: OFL-1.1\n( PREAMBLE.*?)(?=^\S|\Z)", text, re.S | re.M).group(1)
    terms = re.sub(r"^ \.$", "", terms, flags=re.M)
    return ("Copyright 2010, 2012-2020 Google Inc., 2015-2020 Google LLC (https://github.com/googlei18n/noto-fonts)\n\n"
            "These fonts are licensed under the SIL Open Font License, Version 1.1. NotoSansArabic-Black has the line\n"
            "height of NotoSans-Black; NotoSans-Black holds two signs of NotoSansSymbols2-Regular.\n\n"
            + re.sub(r"^ ", "", terms, flags=re.M))


def add_signs(font, signs):
    glyphs, names = signs.getGlyphSet(), signs.getBestCmap()
    for code in SIGNS:
        name = "uni%04X" % code
        pen = TTGlyphPen(None)
        glyphs[names[code]].draw(pen)
        font["glyf"][name] = pen.glyph()
        font["hmtx"][name] = signs["hmtx"][names[code]]
        for table in font["cmap"].tables:
            if table.isUnicode():
                table.cmap[code] = name


def take_line_height(font, model):
    for table, fields in (("hhea", ("ascent", "descent", "lineGap")),
                          ("OS/2", ("sTypoAscender", "sTypoDescender", "sTypoLineGap", "usWinAscent", "usWinDescent"))):
        for field in fields:
            setattr(font[table], field, getattr(model[table], field))


def main(folder=os.path.join(os.path.dirname(__file__), "../project/assets/fonts")):
    os.makedirs(folder, exist_ok=True)
    latin = TTFont(NOTO + "NotoSans-Black.ttf")
    arabic = TTFont(NOTO + "NotoSansArabic-Black.ttf")
    add_signs(latin, TTFont(NOTO + "NotoSansSymbols2-Regular.ttf"))
    take_line_height(arabic, latin)
    for font, name in ((latin, "NotoSans-Black.ttf"), (arabic, "NotoSansArabic-Black.ttf")):
        del font["DSIG"]  # the signature of the original file
        font.save(os.path.join(folder, name))
    with open(os.path.join(folder, "OFL.txt"), "w", encoding="utf-8") as file:
        file.write(licence())


main(*sys.argv[1:2])
