#!/usr/bin/python3
"""Draws the animated pictures beside this file and the tables of the emoticons. Run it after a change and commit what it
writes; the build does not need it. Needs Debian's python3-pil."""

import math
import os
import plistlib

from PIL import Image, ImageDraw

HERE = os.path.dirname(os.path.abspath(__file__))
FINE = 8  # drawn this much larger, then reduced

SKINS = {"blue": "#48adec", "green": "#1fb41f", "pink": "#e12525", "purple": "#b33dba"}


class Canvas:
    """A picture in units of its final pixels, with round line ends."""

    def __init__(self, width, height):
        self.size = (width, height)
        self.image = Image.new("RGBA", (width * FINE, height * FINE), (255, 255, 255, 0))
        self.pen = ImageDraw.Draw(self.image)

    def disc(self, x, y, rx, color, ry=None, line=None, weight=0.0):
        ry = rx if ry is None else ry
        box = [(x - rx) * FINE, (y - ry) * FINE, (x + rx) * FINE, (y + ry) * FINE]
        self.pen.ellipse(box, fill=color, outline=line, width=round(weight * FINE))

    def line(self, points, color, weight):
        points = [(x * FINE, y * FINE) for x, y in points]
        self.pen.line(points, fill=color, width=round(weight * FINE), joint="curve")
        for x, y in (points[0], points[-1]):
            r = weight * FINE / 2
            self.pen.ellipse([x - r, y - r, x + r, y + r], fill=color)

    def arc(self, x, y, rx, ry, start, end, color, weight):
        steps = 40
        turn = [math.radians(start + (end - start) * i / steps) for i in range(steps + 1)]
        self.line([(x + rx * math.cos(t), y + ry * math.sin(t)) for t in turn], color, weight)

    def shape(self, points, color):
        self.pen.polygon([(x * FINE, y * FINE) for x, y in points], fill=color)

    def curve(self, function, color, steps=60):
        self.shape([function(i / steps) for i in range(steps)], color)

    def frame(self):
        """One frame with hard transparency; soft edges are mixed with white, since bubbles are pale."""
        small = self.image.resize(self.size, Image.LANCZOS)
        alpha = small.getchannel("A")
        flat = Image.new("RGB", self.size, "white")
        flat.paste(small, mask=alpha)
        frame = flat.quantize(127, dither=Image.Dither.NONE)
        palette = (frame.getpalette() + [0] * 768)[: 128 * 3]
        frame.putpalette(palette)
        frame.paste(127, mask=alpha.point(lambda a: 255 if a < 70 else 0))
        return frame


def save(name, frames, seconds):
    path = os.path.join(HERE, name)
    os.makedirs(os.path.dirname(path), exist_ok=True)
    frames[0].save(path, save_all=True, append_images=frames[1:], duration=round(seconds * 1000), loop=0,
                   transparency=127, disposal=2, optimize=False)


# --- Emoticons -------------------------------------------------------------------------------------------------------

INK, RED, PINK, BLUE, WHITE = "#5d3a12", "#e8493f", "#ff9d7e", "#56b4ec", "#ffffff"
GOLD, GOLD_LINE = "#ffcf40", "#eda51c"


def heart(c, x, y, size, color):
    def at(t):
        a = 2 * math.pi * t
        return (x + size * 16 * math.sin(a) ** 3 / 17,
                y - size * (13 * math.cos(a) - 5 * math.cos(2 * a) - 2 * math.cos(3 * a) - math.cos(4 * a)) / 17)
    c.curve(at, color)


def drop(c, x, y, size, color=BLUE):
    c.disc(x, y, size, color)
    c.shape([(x - size * 0.92, y - size * 0.4), (x, y - size * 2.3), (x + size * 0.92, y - size * 0.4)], color)


def star(c, x, y, size, color):
    c.shape([(x + size * (1 if i % 2 == 0 else 0.42) * math.sin(math.pi * i / 5),
              y - size * (1 if i % 2 == 0 else 0.42) * math.cos(math.pi * i / 5)) for i in range(10)], color)


def eye(c, kind, x, y, side):
    """side is -1 for the left eye and 1 for the right one."""
    if kind == "dot":
        c.disc(x, y, 2.5, INK, 3.2)
    elif kind == "happy":
        c.arc(x, y + 1.5, 3.6, 3.6, 200, 340, INK, 2)
    elif kind == "shut":
        c.arc(x, y - 1.5, 3.6, 3, 20, 160, INK, 2)
    elif kind == "line":
        c.line([(x - 3.4, y), (x + 3.4, y)], INK, 2)
    elif kind == "wide":
        c.disc(x, y, 4.6, WHITE, 5.2, INK, 0.8)
        c.disc(x, y, 1.8, INK)
    elif kind == "up":
        c.disc(x, y, 4.4, WHITE, 4.8, INK, 0.8)
        c.disc(x, y - 2.4, 1.9, INK)
    elif kind == "side":
        c.disc(x, y, 4.4, WHITE, 4.8, INK, 0.8)
        c.disc(x + 2, y, 1.9, INK)
    elif kind == "heart":
        heart(c, x, y, 5.4, RED)
    elif kind == "star":
        star(c, x, y, 5.6, "#fff6d0")
    elif kind == "cross":
        c.line([(x - 2.8, y - 2.8), (x + 2.8, y + 2.8)], INK, 2)
        c.line([(x + 2.8, y - 2.8), (x - 2.8, y + 2.8)], INK, 2)
    elif kind == "squeeze":
        c.line([(x + 3 * side, y - 3), (x - 2.6 * side, y), (x + 3 * side, y + 3)], INK, 2)
    elif kind == "angry":
        c.disc(x, y + 1, 2.4, INK, 2.8)
        c.line([(x + 4 * side, y - 5), (x - 3 * side, y - 2.4)], INK, 2)
    elif kind == "sad":
        c.disc(x, y + 1, 2.4, INK, 2.8)
        c.line([(x - 3 * side, y - 5.6), (x + 4 * side, y - 3.2)], INK, 1.6)
    elif kind == "shades":
        c.shape([(x - 6, y - 3.5), (x + 6, y - 3.5), (x + 4.6, y + 3.4), (x - 4.6, y + 3.4)], INK)
        c.line([(24, y - 2.6), (x, y - 2.6)], INK, 1.6)
        c.line([(x - 2.6, y - 1.6), (x - 0.4, y - 1.6)], "#a98a63", 1)


def mouth(c, kind, x, y):
    if kind == "smile":
        c.arc(x, y - 3, 7.5, 6.5, 25, 155, INK, 2)
    elif kind == "small":
        c.arc(x, y - 1, 3.6, 3, 20, 160, INK, 2)
    elif kind in ("laugh", "tongue", "teeth"):
        arch = [(x + 8.5 * math.cos(math.pi * i / 30), y - 3 + 9.5 * math.sin(math.pi * i / 30)) for i in range(31)]
        c.shape(arch, "#8c2f1c")
        if kind == "teeth":
            c.shape([(x - 7.6, y - 3), (x + 7.6, y - 3), (x + 6.4, y), (x - 6.4, y)], WHITE)
        c.disc(x, y + 4 if kind != "tongue" else y + 5.5, 4, "#f26d6d", 2.3 if kind != "tongue" else 5)
    elif kind == "grin":
        c.shape([(x - 8, y - 2.6), (x + 8, y - 2.6), (x + 6.4, y + 3.4), (x - 6.4, y + 3.4)], WHITE)
        c.line([(x - 8, y - 2.6), (x + 8, y - 2.6), (x + 6.4, y + 3.4), (x - 6.4, y + 3.4), (x - 8, y - 2.6)], INK, 1.4)
        c.line([(x - 7, y + 0.4), (x + 7, y + 0.4)], INK, 0.8)
    elif kind == "flat":
        c.line([(x - 5, y), (x + 5, y)], INK, 2)
    elif kind == "frown":
        c.arc(x, y + 5, 6.5, 6, 205, 335, INK, 2)
    elif kind == "round":
        c.disc(x, y + 0.5, 3.6, "#8c2f1c", 4.4)
    elif kind == "shout":
        c.disc(x, y + 1, 6.6, "#8c2f1c", 6)
        c.disc(x, y + 4.6, 4, "#f26d6d", 2.2)
    elif kind == "wave":
        c.line([(x - 7 + i * 0.5, y + 1.4 * math.sin(i * 0.68)) for i in range(29)], INK, 2)
    elif kind == "kiss":
        c.arc(x, y - 1.6, 2.6, 1.8, -100, 95, INK, 1.8)
        c.arc(x, y + 1.8, 2.6, 1.8, -95, 100, INK, 1.8)
    elif kind == "zip":
        c.line([(x - 7, y), (x + 7, y)], "#8d99a3", 2.2)
        for i in range(5):
            c.line([(x - 6 + i * 3, y - 1.8), (x - 6 + i * 3, y + 1.8)], "#5c6770", 0.9)
    elif kind == "smirk":
        c.arc(x + 1, y - 3, 7, 5.6, 20, 110, INK, 2)


def face(eyes="dot", lips="smile", extra=(), dx=0.0, dy=0.0, color=GOLD, line=GOLD_LINE, look=0.0):
    c = Canvas(48, 48)
    x, y = 24 + dx, 24.5 + dy
    c.disc(x, y, 21.5, color, None, line, 1.2)
    c.disc(x - 6, y - 11.5, 8, "#ffe48c" if color == GOLD else color, 4)
    if "blush" in extra:
        for side in (-1, 1):
            c.disc(x + side * 13.5, y + 3.5, 3.8, PINK, 2.4)
    left, right = eyes if isinstance(eyes, tuple) else (eyes, eyes)
    eye(c, left, x - 7.6 + look, y - 3.5, -1)
    eye(c, right, x + 7.6 + look, y - 3.5, 1)
    mouth(c, lips, x + look * 0.6, y + 9)
    for part in extra:
        if callable(part):
            part(c)
    return c.frame()


def thing(draw, *poses):
    def frame(pose):
        c = Canvas(48, 48)
        draw(c, pose)
        return c.frame()
    return [frame(pose) for pose in poses]


def thumb(c, up):
    sign = 1 if up > 0 else -1
    y = lambda value: 24 + (value - 24) * sign - abs(up) * sign
    for grow, color in ((1.3, GOLD_LINE), (0, GOLD)):
        c.line([(24, y(22)), (27, y(10))], color, 7 + grow * 2)
        c.line([(20, y(30)), (20, y(24)), (26, y(22))], color, 10 + grow * 2)
        for i in range(4):
            c.line([(23, y(22.5 + i * 5)), (36 - i * 1.2, y(22.5 + i * 5))], color, 5.4 + grow * 2)
    for i in range(3):
        c.line([(29, y(25 + i * 5)), (35 - i, y(25 + i * 5))], GOLD_LINE, 0.8)
    c.shape([(7, y(20)), (15, y(20)), (15, y(41)), (7, y(41))], BLUE)


def flower(c, open_):
    c.line([(24, 28), (24, 45)], "#4fae5a", 2.6)
    c.disc(30, 39, 5.5, "#4fae5a", 2.6)
    for i in range(6):
        a = math.pi * i / 3 + open_ * 0.3
        c.disc(24 + 8 * math.cos(a), 17 + 8 * math.sin(a), 6, "#f4708c")
    c.disc(24, 17, 5, GOLD)


def cake(c, flame):
    c.shape([(7, 27), (41, 27), (41, 43), (7, 43)], "#f7d9a8")
    c.shape([(7, 33), (41, 33), (41, 36), (7, 36)], "#f4708c")
    c.disc(24, 27, 17, "#fff4e6", 4)
    c.line([(24, 26), (24, 15)], BLUE, 3)
    drop(c, 24 + flame, 10, 2.6, "#ff9a2e")


def cup(c, steam):
    c.shape([(10, 22), (34, 22), (31, 42), (13, 42)], "#f3f6f8")
    c.arc(34, 30, 6, 6, -80, 90, "#cfd8de", 2.6)
    c.disc(22, 22, 12, "#8a5a36", 3)
    c.line([(8, 44), (36, 44)], "#cfd8de", 2.4)
    for x in (17, 26):
        c.line([(x + 2 * math.sin(i * 0.8 + steam), 17 - i) for i in range(11)], "#b9c3ca", 1.8)


def sun(c, turn):
    for i in range(8):
        a = math.pi * i / 4 + turn
        c.line([(24 + 15 * math.cos(a), 24 + 15 * math.sin(a)), (24 + 20 * math.cos(a), 24 + 20 * math.sin(a))], "#ff9a2e", 3)
    c.disc(24, 24, 11, GOLD, None, "#ff9a2e", 1)


def moon(c, shift):
    c.disc(23, 25, 18, GOLD, None, GOLD_LINE, 1)
    hole = Canvas(48, 48)
    hole.disc(32, 19, 16, "#000000")
    c.image.paste((255, 255, 255, 0), mask=hole.image.getchannel("A"))
    star(c, 35 + shift, 17, 5, GOLD_LINE)


def gift(c, lid):
    c.shape([(8, 22), (40, 22), (40, 43), (8, 43)], RED)
    c.shape([(6, 15 - lid), (42, 15 - lid), (42, 22 - lid), (6, 22 - lid)], "#f0655c")
    c.shape([(21, 15 - lid), (27, 15 - lid), (27, 43), (21, 43)], GOLD)
    c.arc(18, 11 - lid, 6, 4, 0, 360, GOLD_LINE, 2.4)
    c.arc(30, 11 - lid, 6, 4, 0, 360, GOLD_LINE, 2.4)


def broken(c, gap):
    heart(c, 24, 24, 19, RED)
    crack = [(24, 8), (20, 17), (27, 24), (21, 31), (24, 44)]
    c.line(crack, WHITE, 1.8 + gap)


def hand_mark(c):
    c.line([(36, 40), (30, 33)], GOLD_LINE, 7)
    c.line([(36, 40), (30, 33)], GOLD, 5)


def tears(shift):
    return lambda c: [drop(c, x, 30 + shift, 2.6) for x in (13.5, 34.5)]


def stream(shift):
    def draw(c):
        for x in (16.4, 31.6):
            c.line([(x, 25), (x, 38 + shift)], BLUE, 4)
    return draw


def text_z(size):
    def draw(c):
        for x, y, s in ((34, 14, 3 + size), (41, 6, 2 + size)):
            c.line([(x - s, y - s), (x + s, y - s), (x - s, y + s), (x + s, y + s)], "#6b82de", 1.6)
    return draw


def at(function, *arguments):
    return lambda c: function(c, *arguments)


# What is said to the other side (a word in pinyin, which also reads as text where pictures are missing) and its frames,
# in the order of the panel.
EMOTICONS = {
    "WEIXIAO": [face("dot", "smile", ["blush"]), face("happy", "smile", ["blush"])],
    "DAXIAO": [face("happy", "laugh"), face("happy", "laugh", dy=-1.5)],
    "CIYA": [face("dot", "grin"), face("happy", "grin")],
    "TOUXIAO": [face("shut", "small", ["blush", hand_mark]), face("happy", "small", ["blush", hand_mark], dy=-1)],
    "XIAOKU": [face("squeeze", "laugh", [tears(0)]), face("squeeze", "laugh", [tears(3)], dy=-1)],
    "KEAI": [face("wide", "small", ["blush"]), face("happy", "small", ["blush"])],
    "TIAOPI": [face(("dot", "happy"), "tongue"), face(("happy", "dot"), "tongue")],
    "ZHAYAN": [face("dot", "smile"), face(("dot", "line"), "smile")],
    "SE": [face("heart", "laugh"), face("heart", "laugh", dy=-1.5)],
    "QINQIN": [face("shut", "kiss", ["blush"]), face("shut", "kiss", ["blush", at(heart, 38, 32, 5, RED)])],
    "HAIXIU": [face("dot", "small", ["blush"], look=-2), face("shut", "small", ["blush"], look=2)],
    "DEYI": [face("happy", "smirk", dx=-1), face("happy", "smirk", dx=1)],
    "KU": [face("shades", "smile"), face("shades", "smirk", dx=1)],
    "CHONGBAI": [face("star", "laugh"), face("star", "laugh", dy=-1.5)],
    "JINGYA": [face("wide", "round"), face("wide", "shout")],
    "YIWEN": [face("up", "flat", dx=-1), face("side", "flat", dx=1)],
    "SIKAO": [face("up", "flat", [hand_mark]), face("side", "flat", [hand_mark])],
    "BAIYAN": [face("side", "flat"), face("up", "flat")],
    "WUYU": [face("line", "flat"), face("line", "flat", [at(drop, 37, 12, 3)])],
    "BIZUI": [face("dot", "zip"), face("wide", "zip")],
    "SHUI": [face("shut", "round", [text_z(0)]), face("shut", "small", [text_z(1.4)])],
    "KUN": [face("line", "shout"), face("shut", "small")],
    "HAN": [face("dot", "wave", [at(drop, 37, 12, 3)]), face("dot", "wave", [at(drop, 37, 16, 3.4)])],
    "GANGA": [face("dot", "grin", [at(drop, 37, 12, 3)]), face("side", "grin", [at(drop, 37, 15, 3)])],
    "NANGUO": [face("sad", "frown"), face("shut", "frown", dy=1)],
    "WEIQU": [face("sad", "frown", ["blush", at(drop, 14, 29, 2.2)]), face("sad", "wave", ["blush", at(drop, 14, 33, 2.6)])],
    "LIULEI": [face("sad", "frown", [tears(0)]), face("sad", "frown", [tears(5)])],
    "DAKU": [face("squeeze", "shout", [stream(0)]), face("squeeze", "shout", [stream(3)], dy=1)],
    "SHENGQI": [face("angry", "frown"), face("angry", "frown", dx=1.2)],
    "FANU": [face("angry", "shout", color="#ff8f5c", line="#e0652f"), face("angry", "grin", dx=1.5, color="#ff7a4a", line="#e0652f")],
    "KONGJU": [face("wide", "wave", color="#b9d8ee", line="#86b4d2"), face("wide", "wave", dx=1.4, color="#b9d8ee", line="#86b4d2")],
    "YUN": [face("cross", "wave", dx=-1.2), face("cross", "wave", dx=1.2)],
    "TU": [face("squeeze", "tongue", color="#c9da6a", line="#9db143"), face("squeeze", "round", dy=1, color="#c9da6a", line="#9db143")],
    "SHENGBING": [face("sad", "zip", [at(drop, 37, 12, 2.6)]), face("shut", "zip", dy=1)],
    "JIAYOU": [face("angry", "laugh", [hand_mark]), face("happy", "laugh", [hand_mark], dy=-2)],
    "ZAIJIAN": [face("happy", "smile", [hand_mark], dx=-1), face("happy", "smile", [hand_mark], dx=1.5)],
    "ZAN": thing(thumb, 0.5, 3),
    "CHA": thing(thumb, -0.5, -3),
    "AIXIN": thing(lambda c, size: heart(c, 24, 23, size, RED), 17, 20),
    "XINSUI": thing(broken, 0, 2.2),
    "XIANHUA": thing(flower, 0, 1),
    "LIWU": thing(gift, 0, 3),
    "DANGAO": thing(cake, -0.8, 0.8),
    "KAFEI": thing(cup, 0, 2.4),
    "TAIYANG": thing(sun, 0, 0.39),
    "YUELIANG": thing(moon, 0, 1.5),
}


def draw_emoticons():
    table = {}
    for word, frames in EMOTICONS.items():
        table[f"[/:{word}]"] = word.lower() + ".gif"
        save(f"emoticon122/{word.lower()}.gif", frames, 0.35)
    for name, value in (("emoticon", table), ("emoticonKeys", list(table))):
        with open(os.path.join(HERE, name + ".plist"), "wb") as file:
            plistlib.dump(value, file, sort_keys=False)


# --- Voice notes and waiting -----------------------------------------------------------------------------------------


def draw_voice(name, color, mirrored):
    frames = []
    for count in (1, 2, 3):
        c = Canvas(52, 44)
        place = (lambda x: 52 - x) if mirrored else (lambda x: x)
        c.disc(place(13), 22, 3, color)
        for i in range(count):
            r = 9 + i * 8
            c.arc(place(13), 22, r, r, 135 if mirrored else -45, 225 if mirrored else 45, color, 3)
        frames.append(c.frame())
    save(name, frames, 0.3)


def draw_waiting(name, size, color):
    frames = []
    for step in range(12):
        c = Canvas(size, size)
        for i in range(12):
            a = math.pi * i / 6
            light = ((step - i) % 12) / 12
            mix = tuple(round(255 - (255 - part) * (1 - 0.8 * light)) for part in color)
            inner, outer = size * 0.24, size * 0.42
            c.line([(size / 2 + r * math.sin(a), size / 2 - r * math.cos(a)) for r in (inner, outer)], mix, size * 0.075)
        frames.append(c.frame())
    save(name, frames, 0.08)


if __name__ == "__main__":
    draw_emoticons()
    for skin, skin_color in SKINS.items():
        draw_voice(f"{skin}122/dialogue_voice_L.gif", skin_color, mirrored=False)
    draw_voice("blue122/dialogue_voice_R.gif", "#3a8fc6", mirrored=True)
    draw_waiting("wait.gif", 48, (0x8A, 0x93, 0x9B))
    draw_waiting("load.gif", 36, (0x8A, 0x93, 0x9B))
