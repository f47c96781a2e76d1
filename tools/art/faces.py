"""Portraits of toy soldiers with large heads, like the troops. They are drawn by ray marching, see `clay.py`. The centre of
the head is the origin, and the radius of the head is about 1."""
import math

import numpy as np

from . import clay
from .clay import ball, both, box, curve, cut, join, length, limb, mixed, rope, turned
from .paint import shade
from .solid import light

SKIN = {'pale': (244, 196, 168), 'fair': (232, 174, 138), 'tan': (206, 144, 104), 'brown': (158, 102, 70),
        'dark': (112, 72, 54)}
HAIR = {'black': (56, 46, 48), 'brown': (104, 66, 42), 'red': (190, 88, 36), 'blond': (232, 182, 88), 'grey': (152, 156, 164),
        'white': (228, 230, 232)}
GOLD, DARK, LEATHER, AMBER = (236, 180, 66), (46, 48, 54), (116, 78, 48), (250, 170, 62)

# The faces that people make. The values are: the height of the corners of the mouth, how far it is open, the teeth (0 none,
# 1 the upper ones, 2 both rows), the difference between its corners, the height and the frown of the eyebrows, how far the
# right one is raised, and how far the eyes are open.
MOODS = {
    'happy': (0.8, 0.16, 1, 0, 0.05, -0.1, 0, 1), 'laugh': (1, 0.25, 1, 0, 0.09, -0.14, 0, 0.9),
    'smile': (0.8, 0, 0, 0, 0.02, -0.06, 0, 0.95), 'sure': (1.1, 0, 0, 0.5, -0.02, 0.12, 0.1, 0.84),
    'smirk': (0.35, 0, 0, 0.8, -0.02, 0.14, 0.12, 0.74), 'stern': (-0.5, 0, 0, 0, -0.07, 0.34, 0, 0.72),
    'fierce': (-0.25, 0.13, 2, 0, -0.09, 0.46, 0, 0.8), 'proud': (0.4, 0, 0, 0.2, 0, 0.2, 0, 0.66),
    'calm': (0.35, 0, 0, 0, 0.02, 0.02, 0, 0.8), 'hidden': (0, 0, 0, 0, 0, 0, 0, 0.8),
    'curious': (0.5, 0, 0, 0.5, 0.06, -0.04, 0.12, 1),
    'grin': (0.6, 0.12, 2, 0.35, 0, 0.2, 0.08, 0.84), 'gruff': (-0.35, 0, 0, -0.4, -0.03, 0.26, 0.1, 0.7),
    'bold': (0.9, 0.15, 1, 0.3, 0.02, 0.14, 0.08, 0.84), 'sly': (0.9, 0, 0, 0.7, 0, 0.1, 0.1, 0.82),
    'roar': (-0.3, 0.16, 2, 0.2, -0.07, 0.4, 0.04, 0.84)}


def star(x, y, size):
    """Returns the distance to a flat star with five points."""
    turn = np.abs((np.arctan2(x, y) + math.pi / 5) % (0.4 * math.pi) - math.pi / 5)
    far = length(x, y)
    c, s = 0.46 * size * math.cos(math.pi / 5), 0.46 * size * math.sin(math.pi / 5)
    return ((far * np.cos(turn) - size) * s + far * np.sin(turn) * (size - c)) / math.hypot(s, size - c)


class Head:
    """`wide` is the width of the jaw. `cut` is the hairstyle, and `hat` is what covers it, see `grow` and `cover`. `mood` is
    one of `MOODS`. `turn`, `lean` and `nod` are angles of the head. `rank` is the number of medals, and `top` is the colour of
    the hat."""
    brows, bags = 1.0, 1.0  # how thick the eyebrows and the lower eyelids are
    iris, raised_iris = 1.0, 0.5  # how large the iris is, and how close it is to the upper eyelid
    has_lips, glance = True, 0.0  # whether the lips of women are red, and how far the eyes look to the left

    def __init__(self, skin='fair', hair='brown', cut='short', hat='', beard='', mood='calm', woman=False, wide=1.0, old=False,
                 glasses='', eyes=(86, 62, 44), cloth=(98, 112, 70), coat='vest', trim=GOLD, turn=0.3, lean=0.0, scar=False,
                 rank=0, nose=1.0, patch=False, top=None, nod=0.0, wall=(70, 88, 108)):
        self.__dict__.update(locals())
        self.skin, self.hair = SKIN[skin], HAIR[hair]
        self.smile, self.open, self.teeth, self.wry, self.raised, self.frown, self.one, self.lids = MOODS[mood]

    def face(self, p):
        """Converts points of the portrait to points relative to the head."""
        return turned(turned(turned(p, (0, 1), self.lean), (0, 2), -self.turn), (1, 2), self.nod)

    def mouth(self, x, y):
        """Returns the distances to the line of the mouth and to the opened mouth."""
        half = 0.3 if self.teeth else 0.22
        part = x / half
        middle = -0.5 - 0.05 * (self.teeth > 0) + 0.075 * self.smile * part * part + 0.05 * self.wry * part
        arc = np.sqrt(np.maximum(1 - part * part, 0))
        top = middle + self.open * (0.2 if self.smile > 0 else 0.55) * arc
        low = middle - self.open * (0.95 if self.smile > 0 else 0.55) * arc
        inside = np.maximum(np.maximum(y - top, low - y), (np.abs(part) - 1) * half)
        line = length(np.maximum(np.abs(x) - half * 0.95, 0), y - middle) - 0.026
        return line, inside, top, low

    def lash(self, x):
        """Returns the height of the edge of the upper eyelid. `x` is the distance from the middle of the face."""
        return 0.07 + 0.262 * (1.5 * self.lids - 0.62) - 0.7 * self.frown * (0.42 - x) - 0.9 * (x - 0.34) ** 2

    def parts(self, world):
        """Returns the distances to all parts of the portrait, grouped by their material."""
        found = self.dress(world)
        for name, distance in clay.within(self.face(world), (0, 0, 0), 2.3 if self.cut == 'pony' else 1.8, self.head).items():
            found[name] = np.minimum(found[name], distance) if name in found else distance
        return found

    def skull(self, p, s):
        """Returns the distances to the head without a nose and to the head with its nose and ears. `s` are the same points on
        the right side of the face."""
        jaw = self.wide * (0.9 if self.woman else 1.0)
        head = join(ball(p, (0, 0.12, -0.05), (0.95, 0.9, 0.92)), ball(p, (0, -0.38, 0.12), (0.76 * jaw, 0.58, 0.72)), 0.3)
        happy = max(self.smile, 0)
        head = join(head, ball(s, (0.45, -0.27 + 0.04 * happy, 0.58), 0.19 + 0.03 * happy), 0.2)
        if not self.woman:
            head = join(head, ball(p, (0, -0.8, 0.5), (0.24 * jaw, 0.13, 0.2)), 0.14)
        bare = head
        head = join(head, ball(p, (0, -0.17, 0.93), np.array((0.15, 0.13, 0.16)) * self.nose * (0.8 if self.woman else 1)),
                    0.05)
        return bare, join(head, ball(s, (0.95, -0.1, -0.05), (0.1, 0.2, 0.14)), 0.04)

    def head(self, p):
        x, y, z = p
        s = np.stack([np.abs(x), y, z])
        happy = max(self.smile, 0)
        bare, head = self.skull(p, s)
        _, inside, _, _ = self.mouth(x, y)
        if self.open:
            head = cut(head, np.maximum(inside, 0.3 - z) * 0.8 + np.maximum(-bare - 0.035, 0), 0.02)
        across, up, _ = s
        eye = ball(s, (0.34, 0.07, 0.745), (0.215, 0.262, 0.16))
        edge = self.lash(across)
        lid = both(ball(s, (0.34, 0.075, 0.735), (0.25, 0.3, 0.19)), edge - up, 0.02)
        under = -0.13 + 0.05 * happy - 0.25 * (across - 0.34) ** 2 + 0.6 * (1 - self.bags) * (8 * (across - 0.34) ** 2 - 0.1)
        lid = np.minimum(lid, both(ball(s, (0.34, 0.06, 0.73), (0.215 + 0.025 * self.bags, 0.262 + 0.023 * self.bags, 0.16 + 0.02 * self.bags)),
                                   up - under, 0.025))
        found = {'skin': join(head, lid, 0.015), 'eye': eye}
        thick = 0.03 if self.woman else 0.018
        found['lash'] = both(ball(s, (0.34, 0.075, 0.74), (0.26, 0.31, 0.2)), np.abs(edge - up) - thick, 0.012)
        if self.woman:
            high = self.lash(0.55)
            found['lash'] = np.minimum(found['lash'], rope(s, [(0.5, high, 0.84), (0.6, high + 0.03, 0.74),
                                                                      (0.7, high + 0.12, 0.68)], 0.032, 0.012))
        if self.hat != 'mask':
            side = np.where(x < 0, self.one, 0)
            line = [(0.15, 0.36 - 0.2 * self.frown), (0.33, 0.41), (0.55, 0.35 + 0.15 * self.frown)]
            thick, thin = (0.05, 0.03) if self.woman else (0.08, 0.055)
            flat = rope((s[0], y - self.raised - side), line, thick * self.brows, thin * self.brows)
            found['brow'] = both(bare - 0.06, np.maximum(flat, 0.2 - z), 0.05)
        self.grow(p, s, bare, found)
        self.cover(p, s, bare, found)
        if self.patch:
            cover = length((x - 0.34) / 0.27, (y - 0.05) / 0.27) - 1
            found['strap'] = both(ball(p, (0.33, 0.06, 0.74), (0.29, 0.3, 0.2)), np.maximum(cover * 0.25, -z), 0.03)
            band = np.abs(y - 0.18 - 0.45 * (x - 0.33)) - 0.035
            found['strap'] = np.minimum(found['strap'], both(bare - 0.03, band * 0.9, 0.02))
        if self.glasses:
            rim = np.abs(box((s[0], y, 0 * z), (0.35, 0.05, 0), (0.27, 0.25, 1),
                             0.16 if self.glasses == 'square' else 0.25)) - 0.03
            found['frame'] = np.maximum(rim, np.abs(z - 1.0 + 0.3 * s[0] ** 2) - 0.035)
            found['frame'] = np.minimum(found['frame'], limb(s, (0.0, 0.09, 1.01), (0.1, 0.08, 1.0), 0.03))
            found['frame'] = np.minimum(found['frame'], limb(s, (0.62, 0.08, 0.88), (0.97, 0.02, 0.0), 0.03))
        return found

    @staticmethod
    def combed(p, root, count):
        """Returns 0 in the middle of each strand of hair and 1 between two strands. The strands begin at `root`."""
        axis = np.asarray(root, float) / np.linalg.norm(root)
        side = np.cross(axis, (0.0, 0.3, 1.0))
        side /= np.linalg.norm(side)
        off = p - np.array(root)[:, None]
        turn = np.arctan2(np.array(side) @ off, np.array(np.cross(axis, side)) @ off)
        return (1 - np.abs(np.sin(turn * count / 2))) ** 2

    def grow(self, p, s, bare, found):
        """Adds the hair and the beard. They have few thick strands, like those of a toy. The hair can be bald, short, spiky,
        side, thin, bun, pony, bob, braids, curls or mohawk. The beard can be stubble, moustache, walrus, goatee, sides or
        full."""
        x, y, z = p
        style, hatless = self.cut, self.hat in ('', 'headset')
        if style != 'bald':
            root, count = {'short': ((0.3, 1.1, -0.3), 17), 'spiky': ((0, 1.1, -0.2), 15),
                           'side': ((0.5, 0.95, 0.5), 17), 'thin': ((0, 1.1, 0), 13), 'bun': ((0, 1.1, -0.3), 21),
                           'pony': ((0.5, 0.8, -0.6), 23), 'bob': ((0.45, 0.95, 0.5), 17)}.get(style, ((0, 1.1, 0), 15))
            groove = self.combed(p, root, count)
            cap = ball(p, (0, 0.18, -0.08), (1.05, 1.0, 1.02))
            if hatless:
                swept = {'side': ((-0.2, 0.82, 0.36), (0.78, 0.36, 0.54)),
                         'bob': ((-0.14, 0.82, 0.3), (0.86, 0.36, 0.6)),
                         'short': ((0, 0.86, 0.3), (0.72, 0.26, 0.5))}.get(style)
                cap = join(cap, ball(p, *swept), 0.16) if swept else cap
            cap = cap + 0.045 * groove
            high = {'thin': 0.8, 'short': 0.6, 'pony': 0.66, 'bun': 0.66, 'curls': 0.58}.get(style, 0.6)
            lean = {'side': 0.14, 'bob': 0.16, 'short': 0.06}.get(style, 0) * hatless
            edge = length(x / 0.85, (y + 0.32 - lean * x) / (high + 0.32)) - 1
            hair = cut(cap, np.maximum(edge + 0.08 * (0.6 - groove) * (style not in ('pony', 'bun')), 0.02 - z) * 0.7, 0.05)
            if style not in ('bob', 'curls'):
                hair = both(hair, np.where(z > -0.1, -0.12, -0.45) - y + 0.2 * np.clip(-z, 0, 0.6), 0.05)
            if style == 'thin':
                hair = np.maximum(hair, y - 0.5 + 0.1 * z)
            if hatless and style == 'spiky':
                for i in range(12):
                    a, b = (i % 4 - 1.5) * 0.42, (i // 4 - 0.8) * 0.46
                    spot = np.array([a, 1.02 - 0.25 * a * a - 0.2 * b * b, b])
                    hair = join(hair, limb(p, spot * 0.8, spot * 1.18 + [0.1, 0.05, 0.12], 0.28, 0.05), 0.07)
            if style == 'bob':
                side = both(ball(s, (0.7, -0.2, -0.12), (0.42, 0.74, 0.72)), -0.7 - y, 0.14)
                hair = join(hair, side + 0.03 * (1 - np.abs(np.sin(9 * z + 2 * y))) ** 2, 0.12)
            elif style == 'bun':
                spot = (0.12, 1.2, -0.3) if hatless else (0.5, -0.35, -1.0)
                hair = join(hair, ball(p, spot, 0.36) + 0.025 * (1 - np.abs(np.sin(7 * y + 5 * x))) ** 2, 0.03)
            elif style == 'pony':
                tail = rope(p, curve([(0.6, 0.7, -0.8), (1.7, 1.25, -0.8), (1.35, -0.2, -0.5), (1.25, -0.85, -0.3)], 9), 0.27,
                            0.1)
                hair = np.minimum(hair, tail + 0.02 * (1 - np.abs(np.sin(13 * x + 5 * y))) ** 2)
                found['ribbon'] = ball(p, (0.78, 0.82, -0.72), (0.17, 0.24, 0.24))
            elif style == 'braids':
                for i in range(6):
                    hair = np.minimum(hair, ball(s, (0.98 - 0.03 * i, -0.3 - 0.19 * i, 0.12 + 0.05 * i),
                                                 (0.18 - 0.01 * i, 0.14, 0.17)))
                found['ribbon'] = ball(s, (0.81, -1.38, 0.4), (0.11, 0.08, 0.11))
            elif style == 'curls':
                for i in range(64):
                    turn, up = i * 2.4, 1 - 1.3 * i / 64
                    flat = math.sqrt(1 - up * up)
                    spot = np.array([flat * math.cos(turn), up, flat * math.sin(turn)])
                    if (spot[2] < 0.25 or spot[1] > 0.5) and (hatless or spot[1] < 0.3):
                        hair = join(hair, ball(p, spot * (1.16, 1.06, 1.08) + [0, 0.18, -0.1], 0.24), 0.17)
            elif style == 'mohawk':
                crest = length(y - 0.1, z + 0.05) - 1.22 + 0.07 * (1 - np.abs(np.sin(6 * np.arctan2(y, z)))) ** 2
                hair = join(both(crest, np.maximum(np.abs(x) - 0.2, 0.52 - y), 0.1),
                            both(bare - 0.04, np.maximum(np.abs(x) - 0.34, 0.6 - y), 0.05), 0.1)
            if not hatless:
                hair = np.maximum(hair, y - 0.42)
            found['hair'] = hair
        beard, kind = None, self.beard
        if kind in ('full', 'goatee', 'sides'):
            cheek = 0.2 * np.clip(1 - ((s[0] - 0.56) / 0.36) ** 2, 0, 1)
            edge = {'full': -0.3 + 0.5 * np.clip(s[0] - 0.42, 0, 0.6) - cheek, 'goatee': -0.52 - 2 * np.clip(s[0] - 0.22, 0, 1) + 0 * y,
                    'sides': -0.28 - 0.9 * np.clip(0.62 - s[0], 0, 1)}[kind]
            beard = both(bare - 0.11 + 0.016 * np.sin(x * 17) * np.sin(y * 6 + 1), np.maximum(y - edge, -0.05 - z), 0.09)
            if kind == 'full':
                beard = join(beard, ball(p, (0, -0.9, 0.42), (0.44, 0.3, 0.36)), 0.14)
            elif kind == 'goatee':
                beard = join(beard, ball(p, (0, -0.88, 0.62), (0.2, 0.24, 0.18)), 0.08)
            line, inside, _, _ = self.mouth(x, y)
            half, high = (0.23, 0.08) if not self.open else (0.37, 0.07 + 0.55 * self.open)
            hole = inside - 0.05 if self.open and self.smile > 0 else (length(x / half, (y + 0.53) / high) - 1) * high
            beard = cut(beard, np.maximum(hole, 0.2 - z), 0.04)
        if kind in ('moustache', 'full', 'walrus', 'goatee'):
            long, thick = {'moustache': (0.34, 0.085), 'full': (0.34, 0.09), 'walrus': (0.42, 0.13),
                           'goatee': (0.27, 0.065)}[kind]
            lip = rope(s, [(0.05, -0.345, 0.9), (long * 0.6, -0.37, 0.86), (long, -0.43 + 0.08 * (kind == 'moustache'), 0.74)],
                       thick, thick * 0.4)
            beard = lip if beard is None else np.minimum(beard, lip)
        if beard is not None:
            found['beard'] = beard

    def dress(self, p):
        """Adds the body. `coat` can be vest, coat or jumper."""
        p = p - np.array((0, 0.09, 0))[:, None]
        x, y, z = p
        s = np.stack([np.abs(x), y, z])
        wide = 0.86 if self.woman else 1.0
        body = join(ball(p, (0, -1.95, -0.12), (0.9 * wide, 0.92, 0.6)), limb(s, (0.74 * wide, -1.42, -0.14),
                                                                              (1.05 * wide, -2.1, 0.0), 0.31), 0.12)
        body = join(body, ball(p, (0, -1.2, -0.1), (0.6, 0.32, 0.5)), 0.14)
        found = {'cloth': body}
        if self.coat == 'vest':
            found['vest'] = both(body - 0.07, np.maximum(s[0] - 0.62 * wide, y + 1.36 - 0.5 * np.maximum(s[0] - 0.3, 0)), 0.06)
            found['leather'] = both(body - 0.13, np.maximum(np.abs(s[0] - 0.42 * wide) - 0.085, -0.5 - z), 0.03)
            found['metal'] = box(s, (0.42 * wide, -1.52, 0.52), (0.11, 0.075, 0.1), 0.03)
            found['neck'] = limb(p, (0, -0.9, -0.05), (0, -1.14, -0.02), 0.54)
        elif self.coat == 'coat':
            fold = 0.15 + 0.75 * np.clip(y + 1.95, 0, 1)  # the width of the opening of the coat
            found['shirt'] = both(body - 0.02, np.maximum(s[0] - fold, -z), 0.02)
            found['tie'] = both(body - 0.06, np.maximum(s[0] - 0.1 - 0.07 * np.clip(-1.3 - y, -0.15, 0.3), -z), 0.03)
            found['vest'] = both(body - 0.07, np.maximum(np.abs(s[0] - fold - 0.02) - 0.11, np.maximum(-z, -2.1 - y)), 0.04)
            found['collar'] = both(np.abs(length(x / 1.05, z + 0.06) - 0.55 + 0.3 * (y + 1.1)) - 0.05,
                                   np.maximum(np.abs(y + 1.08 + 0.24 * z) - 0.12, 0.09 - s[0] * (z > 0) - (z < 0)), 0.03)
            found['gold'] = box(turned(s - np.array((0.84 * wide, -1.13, -0.12))[:, None], (0, 1), 0.45), (0, 0, 0),
                                (0.27, 0.06, 0.2), 0.05)
            for i in range(4):
                found['gold'] = np.minimum(found['gold'], ball(s, (1.08 * wide, -1.31, -0.27 + 0.1 * i), (0.055, 0.1, 0.055)))
            for i in range(self.rank):
                found[f'medal{i}'] = box(p, (0.5 + 0.16 * (i % 3), -1.56 - 0.15 * (i // 3), 0.44 - 0.06 * (i % 3)),
                                         (0.072, 0.065, 0.09), 0.02)
        else:
            found['neck'] = limb(p, (0, -0.98, -0.05), (0, -1.1, -0.02), 0.58) + 0.016 * np.sin(np.arctan2(x, z) * 26)
        return found

    def cover(self, p, s, bare, found):
        """Adds the hat, which can be helmet, pilot, cap, peak, beret, scarf, hood, mask or headset."""
        hat = self.hat
        if hat == 'helmet':
            p = turned(p, (1, 2), 0.2)  # the eyebrows are visible below it
            s = np.stack([np.abs(p[0]), p[1], p[2]])
        x, y, z = p
        if hat in ('helmet', 'pilot'):
            shell = ball(p, (0, 0.2, -0.12), (1.13, 1.06, 1.14))
            edge = 0.42 - 0.66 * (0.92 - z) * (hat == 'helmet') - y
            if hat == 'pilot':
                edge = -np.maximum(length(x / 0.86, (y + 0.2) / 0.72) - 1, -0.05 - z) * 0.7
                shell = join(ball(p, (0, 0.14, -0.1), (1.07, 1.03, 1.06)), ball(s, (1.0, -0.14, 0.0), (0.16, 0.3, 0.28)), 0.06)
            found['hat'] = both(shell, edge, 0.06)
            found['band'] = both(np.abs(shell) - 0.055, np.abs(edge) - 0.055, 0.04)
            found['strap'] = both(bare - 0.05, np.maximum(np.abs(z - 0.12 + 0.25 * (y + 0.6)) - 0.06, y), 0.03)
            goggles = both(shell - 0.07, np.abs(y - 0.7 + 0.25 * (z - 0.8)) - 0.08, 0.03)
            glass = box(turned(s, (1, 2), 0.5), (0.26, 0.27, 1.2), (0.25, 0.17, 0.14), 0.12)
            found['strap'] = np.minimum(found['strap'], np.minimum(np.maximum(goggles, -0.9 - z), glass))
            found['lens'] = box(turned(s, (1, 2), 0.5), (0.26, 0.27, 1.27), (0.2, 0.12, 0.12), 0.09)
        elif hat in ('cap', 'peak'):
            low = y - 0.5 - 0.06 * z
            if hat == 'cap':
                found['hat'] = both(ball(p, (0, 0.3, -0.08), (1.08, 0.98, 1.08)), -low, 0.05)
                found['band'] = ball(p, (0, 1.28, -0.08), (0.09, 0.05, 0.09))
            else:
                tilted = turned(p, (1, 2), -0.16)
                found['hat'] = both(ball(tilted, (0, 0.92, -0.06), (1.2, 0.32, 1.16)), 0.62 - y, 0.04)
                found['band'] = both(length(x / 1.06, (z + 0.08) / 1.04) - 1, np.abs(low - 0.13) - 0.13, 0.03)
                found['gold'] = np.minimum(found.get('gold', 9), both(length(x / 1.08, (z + 0.08) / 1.06) - 1,
                                                                      np.abs(low - 0.03) - 0.035, 0.02))
            rim = both(np.abs(ball(p, (0, 0.18, 0.62), (0.86, 0.36, 0.86))) - 0.035, np.maximum(0.74 - z + 0.25 * (1 - s[0]),
                                                                                                0.28 - y), 0.02)
            found['brim'] = np.maximum(rim, y - 0.62)
            star = (0.0, 0.88, 0.98) if hat == 'cap' else (0, 0.86, 1.17)
            found['badge'] = self.star(p, star, 0.24)
        elif hat == 'beret':
            lean = turned(p, (0, 1), 0.2)
            found['hat'] = both(join(ball(lean, (-0.16, 0.88, -0.08), (1.18, 0.42, 1.14)),
                                     ball(p, (-0.9, 0.62, 0.0), (0.34, 0.36, 0.7)), 0.2), 0.5 - y, 0.05)
            found['band'] = both(ball(p, (0, 0.16, -0.08), (1.05, 1.1, 1.05)), np.abs(y - 0.53) - 0.085, 0.04)
            found['badge'] = self.star(p, (0.42, 0.8, 0.98), 0.19)
        elif hat == 'scarf':
            veil = both(ball(p, (0, 0.08, -0.1), (1.1, 1.12, 1.08)), -np.maximum(length(x / 0.76, (y + 0.13) / 0.72) - 1,
                                                                                 -0.1 - z) * 0.7, 0.07)
            veil = join(veil, ball(p, (0, -0.98, 0.0), (0.78, 0.34, 0.7)), 0.1)
            found['hat'] = veil + 0.012 * np.sin(9 * length(x, y + 0.13) + 4 * x)
        elif hat == 'hood':
            found['hat'] = both(ball(p, (0, 0.08, -0.16), (1.18, 1.2, 1.1)), -np.maximum(length(x / 0.86, (y + 0.12) / 0.86) -
                                                                                         1, -0.1 - z) * 0.7, 0.08)
            found['band'] = both(bare - 0.07, np.maximum(y + 0.3 - 0.15 * s[0], -z), 0.05)
        elif hat == 'mask':
            hole = length(np.maximum(s[0] - 0.33, 0) / 1, y - 0.08) - 0.27
            found['hat'] = cut(bare - 0.07, np.maximum(hole, -z), 0.05)
            found['band'] = both(np.abs(bare - 0.07) - 0.03, np.maximum(np.abs(hole) - 0.05, -z), 0.02)
        elif hat == 'headset':
            found['band'] = both(np.abs(length(x / 1.12, (y - 0.14) / 1.1) - 1) - 0.05, np.maximum(np.abs(z + 0.08) - 0.1,
                                                                                                   -0.05 - y), 0.03)
            found['brim'] = ball(s, (1.08, -0.06, -0.06), (0.16, 0.3, 0.28))
            found['gold'] = np.minimum(found.get('gold', 9), ball(s, (1.2, -0.06, -0.06), (0.09, 0.17, 0.16)))
            found['strap'] = rope(p, [(-1.1, -0.25, 0.05), (-0.95, -0.6, 0.5), (-0.42, -0.72, 0.88)], 0.04)
            found['strap'] = np.minimum(found['strap'], ball(p, (-0.36, -0.72, 0.92), (0.12, 0.09, 0.09)))

    @staticmethod
    def star(p, centre, size):
        """A star with five points, which faces the viewer."""
        x, y = p[0] - centre[0], p[1] - centre[1]
        return np.maximum(star(x, y, size), np.abs(p[2] - centre[2] + 0.15 * length(x, y)) - 0.09) * 0.8

    def tones(self):
        """Returns the colour and the gloss of each material."""
        return {'skin': (self.skin, 0.1), 'eye': ((250, 248, 242), 0.5), 'lash': (DARK, 0.1),
                'brow': (shade(self.hair, 0.72), 0.05),
                'hair': (self.hair, 0.16), 'beard': (shade(self.hair, 0.94), 0.1), 'cloth': (self.cloth, 0.03),
                'vest': (shade(self.cloth, 0.7 if self.coat == 'vest' else 0.78), 0.04),
                'neck': (shade(self.cloth, 0.56 if self.coat == 'vest' else 0.88), 0.03),
                'leather': (LEATHER, 0.15), 'shirt': ((232, 234, 236), 0.03), 'tie': (shade(self.cloth, 0.45), 0.05),
                'collar': ((232, 234, 236), 0.03),
                'ribbon': ((206, 66, 58), 0.1), 'metal': ((176, 182, 190), 0.5), 'gold': (self.trim, 0.5),
                'badge': (self.trim, 0.5),
                'medal0': ((214, 70, 60), 0.2), 'medal1': ((72, 130, 214), 0.2), 'medal2': ((244, 200, 84), 0.2),
                'medal3': ((92, 176, 96), 0.2),
                'medal4': ((238, 238, 236), 0.2), 'hat': (self.top or shade(self.cloth, 0.92), 0.08),
                'band': (shade(self.top or self.cloth, 0.55), 0.08),
                'brim': (DARK, 0.6), 'frame': ((52, 46, 50), 0.4), 'strap': (DARK, 0.15), 'lens': (AMBER, 0.9)}

    def color(self, world, found):
        names = list(found)
        near = np.argmin(np.stack(list(found.values())), 0)
        tone = self.tones()
        color, gloss = np.zeros((len(near), 3)), np.zeros(len(near))
        for i, name in enumerate(names):
            color[near == i], gloss[near == i] = light(tone[name][0]), tone[name][1]
        p = self.face(world)
        is_skin = near == names.index('skin')
        color[is_skin] = self.paint(p[:, is_skin])
        is_eye = near == names.index('eye')
        color[is_eye] = self.gaze(p[:, is_eye])
        return color, gloss, is_skin.astype(float), 0

    def paint(self, p):
        """Returns the colours of the skin: cheeks, lips, the mouth and scars."""
        x, y, z = p
        a = np.abs(x)
        color = np.tile(light(self.skin), (len(x), 1))
        front = z > 0.25
        blush = np.exp(-((a - 0.52) / 0.2) ** 2 - ((y + 0.26) / 0.15) ** 2) * front * (0.34 if self.woman else 0.24)
        blush += np.exp(-(x / 0.15) ** 2 - ((y + 0.18) / 0.1) ** 2) * front * 0.14
        color = mixed(color, shade(self.skin, 1) * np.array((1.02, 0.66, 0.62)), blush)
        soft = lambda distance, width=0.012: np.clip(0.5 - distance / width, 0, 1) * front
        line, inside, top, low = self.mouth(x, y)
        if self.woman and self.has_lips:
            part = np.sqrt(np.maximum(1 - (x / (0.33 if self.teeth else 0.2)) ** 2, 0)) ** 0.7
            lips = np.maximum(y - top - 0.05 * part, low - 0.055 * part - y) + 0.03 * (part <= 0)
            color = mixed(color, 0.35 * np.array(self.skin) + 0.65 * np.array((206, 62, 70)), soft(lips, 0.02) * 0.9)
        if self.open:
            color = mixed(color, (112, 34, 36), soft(inside))
            color = mixed(color, (214, 98, 92), soft(np.maximum(inside, length(x / 0.16, (y - low) / 0.08) - 1), 0.03))
            teeth = np.maximum(inside + 0.012, top - 0.075 - y if self.teeth == 1 else -9)
            if self.teeth == 2:
                gap = np.minimum(np.abs(y - (top + low) / 2), np.abs((x + 0.06) % 0.12 - 0.06) + 0.004) - 0.008
                teeth = np.maximum(teeth, -gap)
            color = mixed(color, (252, 250, 244), soft(teeth)) * (1 + 0.35 * soft(teeth))[:, None]  # the mouth is in the shadow
        else:
            color = mixed(color, shade(self.skin, 0.34), soft(line, 0.016))
        if self.old:
            folds = np.exp(-((a - 0.36 - 0.3 * (-0.22 - y)) / 0.018) ** 2) * (y < -0.24) * (y > -0.5)
            folds += np.exp(-((np.abs(y - 0.62 + 0.08 * a) - 0.05) / 0.014) ** 2) * (a < 0.34)
            color = mixed(color, shade(self.skin, 0.55), 0.55 * folds * front)
        if self.beard == 'stubble':
            color = mixed(color, shade(self.hair, 0.9), 0.3 * np.clip((-0.3 - y + 0.35 * np.clip(a - 0.4, 0, 1)) * 7, 0, 1) *
                          (z > -0.2))
        if self.scar:
            mark = length(np.maximum(np.abs(y - 0.05) - 0.4, 0), x - 0.45 - 0.2 * y) - 0.02
            color = mixed(color, np.array(self.skin) * 0.5 + np.array((255, 190, 180)) * 0.5, soft(mark, 0.015))
        return color

    def gaze(self, p):
        """Returns the colours of the eyes, which look at the viewer even if the head is turned."""
        x, y, _ = p
        across = np.where(x > 0, x - 0.34, x + 0.34) - 0.26 * math.sin(self.turn) + np.where(x > 0, 0.025, -0.025) + self.glance
        edge = self.lash(np.abs(x))
        # The eyelid covers the top of the iris. Otherwise the eyes would stare.
        up = (y - self.raised_iris * self.lash(0.34) + 0.02) / self.iris
        across = across / self.iris
        off = length(across, up)
        color = np.tile(light((250, 248, 242)), (len(x), 1))
        color = mixed(color, shade(self.eyes, 0.4), (0.16 - off) / 0.012)
        color = mixed(color, self.eyes, (0.14 - off) / 0.02)
        bright = np.minimum(np.array(self.eyes) * 1.5 + 24, 255)
        color = mixed(color, bright, 0.9 * np.exp(-(length(across, up + 0.08) / 0.06) ** 2) * (off < 0.14))
        color = mixed(color, (20, 16, 20), (0.082 - off) / 0.012)
        color = color * (1 - 0.55 * np.clip(1 - (edge - y) / 0.1, 0, 1))[:, None]  # the shadow of the eyelid
        color = mixed(color, (255, 255, 255), (0.05 - length(across + 0.055, up - 0.055)) / 0.01)
        return mixed(color, (255, 255, 255), 0.8 * (0.022 - length(across - 0.06, up + 0.065)) / 0.01)

    def pixels(self, size=256, fine=2):
        count = size * fine
        # The picture shows everything from the top of the hat to the chest.
        line = ((np.arange(count) + 0.5) / count - 0.5) * 2.9
        is_high = self.hat in ('peak', 'beret', 'helmet', 'pilot') or self.cut in ('spiky', 'bun', 'mohawk', 'curls')
        u, v = np.meshgrid(line, -line - (0.12 if is_high else 0.2))
        way = np.array((0, -0.1, -1)) / math.hypot(0.1, 1)
        starts = np.stack([u, v + 0.3, np.full(u.shape, 3.0)])
        seen, met = clay.show(self, starts, way)
        if self.mood == 'hidden':
            seen = light((58, 70, 88)) * (0.75 + 0.4 * np.clip(seen @ (0.3, 0.4, 0.3), 0, 1) ** 2)[:, None]
        glow = np.exp(-((u + 0.35) ** 2 + (v - 0.35) ** 2) / 1.7)
        wall = (light(self.wall) * (0.42 + 1.15 * glow)[..., None]).reshape(-1, 3)
        wall[met] = seen
        wall = wall / (1 + 0.14 * wall.max(-1, keepdims=True))
        shown = (np.clip(wall, 0, 1) ** (1 / 2.2) * 255).reshape(size, fine, size, fine, 3)
        return np.round(shown.mean((1, 3))).astype(np.uint8)


ARMY, NAVY, DESERT, BLACK, GREY = (104, 118, 70), (58, 84, 134), (196, 164, 108), (66, 70, 82), (134, 140, 150)
WHITE, RED, PURPLE = (222, 226, 230), (166, 62, 52), (112, 78, 140)
STONE, SKY, EARTH = (92, 108, 128), (62, 112, 172), (158, 112, 62)
WINE, PINE, DUSK = (158, 70, 62), (62, 130, 100), (116, 84, 158)

# The portraits by avatar: those that players can choose, the characters of the game and an unknown person.
PORTRAITS = {
    '1': Head('fair', 'brown', 'short', 'helmet', 'stubble', 'smirk', cloth=ARMY, wall=SKY, turn=0.28),
    '2': Head('tan', 'black', 'pony', '', '', 'happy', True, eyes=(112, 70, 40), cloth=ARMY, wall=EARTH, turn=-0.3, lean=0.06),
    '3': Head('dark', 'black', 'bald', '', 'full', 'stern', wide=1.08, eyes=(96, 58, 36), cloth=DESERT, wall=PINE, turn=0.2),
    '4': Head('pale', 'red', 'bob', '', '', 'laugh', True, eyes=(84, 150, 96), cloth=NAVY, coat='coat', rank=2, wall=DUSK,
              turn=-0.28),
    '5': Head('fair', 'grey', 'side', '', 'walrus', 'gruff', old=True, eyes=(84, 128, 160), cloth=NAVY, coat='coat', rank=4,
              wall=STONE, turn=0.3),
    '6': Head('brown', 'black', 'curls', 'headset', '', 'happy', True, eyes=(110, 66, 38), cloth=PURPLE, coat='jumper',
              wall=SKY, turn=0.26),
    '7': Head('tan', 'black', 'side', 'cap', '', 'grin', wide=0.95, eyes=(100, 66, 42), cloth=ARMY, wall=WINE, turn=-0.3),
    '8': Head('fair', 'blond', 'braids', 'cap', '', 'smile', True, eyes=(84, 140, 190), cloth=NAVY, wall=EARTH, turn=0.26),
    '9': Head('pale', 'black', 'spiky', '', '', 'curious', glasses='square', wide=0.92, eyes=(84, 110, 140), cloth=GREY,
              coat='jumper', wall=PINE, turn=-0.28),
    '10': Head('dark', 'black', 'bun', '', '', 'proud', True, glasses='round', eyes=(104, 62, 38), cloth=DESERT, coat='coat',
               rank=3, wall=WINE, turn=-0.26),
    '11': Head('fair', 'red', 'short', 'beret', 'full', 'grin', eyes=(90, 150, 110), cloth=BLACK, top=RED, wall=STONE,
               turn=0.3),
    '12': Head('brown', 'white', 'short', 'peak', 'goatee', 'calm', old=True, eyes=(96, 62, 40), cloth=WHITE, coat='coat',
               rank=5, wall=DUSK, turn=-0.24),
    'edifier': Head('fair', 'brown', 'pony', 'headset', '', 'happy', True, eyes=(96, 146, 92), cloth=WHITE, coat='jumper',
                    wall=SKY, turn=0.24),
    'enemy': Head('fair', 'black', 'bald', 'mask', '', 'fierce', eyes=(196, 60, 40), cloth=BLACK, wall=(150, 44, 36),
                  turn=0.26),
    'unknown': Head('fair', 'white', 'bald', 'helmet', '', 'hidden', cloth=GREY, wall=(128, 146, 168), turn=0.0)}
PORTRAITS['0'] = PORTRAITS['1']

# The generals by type number. The wall shows what they are good at: attack is red, defence is blue, work is green, and
# spies are purple.
ATTACK, DEFENCE, WORK, SPY = (168, 66, 56), (58, 108, 176), (66, 134, 92), (110, 82, 156)
GENERALS = {
    1001: Head('fair', 'brown', 'short', 'peak', 'stubble', 'fierce', cloth=ARMY, coat='coat', rank=2, scar=True, wall=ATTACK,
               turn=-0.28),
    2001: Head('pale', 'grey', 'short', 'peak', 'full', 'stern', old=True, eyes=(84, 128, 170), cloth=NAVY, coat='coat', rank=4,
               wall=DEFENCE, turn=0.26),
    3001: Head('tan', 'black', 'bob', 'beret', '', 'smirk', True, eyes=(96, 150, 90), cloth=BLACK, coat='jumper', wall=SPY,
               turn=-0.3),
    4001: Head('fair', 'red', 'short', 'helmet', '', 'laugh', eyes=(84, 140, 170), cloth=DESERT, wall=ATTACK, turn=0.26),
    5001: Head('brown', 'black', 'short', 'helmet', 'full', 'stern', eyes=(100, 62, 36), cloth=DESERT, wall=DEFENCE,
               turn=-0.26),
    6001: Head('dark', 'black', 'bald', 'beret', 'moustache', 'grin', eyes=(96, 58, 36), cloth=NAVY, coat='coat', rank=3,
               wall=ATTACK, turn=0.3),
    7001: Head('pale', 'blond', 'bob', 'peak', '', 'proud', True, glasses='round', eyes=(84, 140, 190), cloth=NAVY, coat='coat',
               rank=2, wall=DEFENCE, turn=-0.28),
    8001: Head('tan', 'black', 'mohawk', '', 'sides', 'fierce', eyes=(110, 70, 40), cloth=RED, wall=ATTACK, turn=0.24),
    9001: Head('fair', 'blond', 'bun', '', '', 'calm', True, eyes=(84, 150, 180), cloth=WINE, coat='coat', rank=4, wall=DEFENCE,
               turn=-0.3),
    10000: Head('fair', 'brown', 'short', 'helmet', 'moustache', 'happy', glasses='square', wide=0.95, cloth=GREY,
                top=(238, 180, 56), wall=WORK, turn=0.28),
    11000: Head('brown', 'black', 'bald', 'scarf', '', 'smile', True, eyes=(110, 68, 40), cloth=GREY, coat='coat',
                top=(64, 140, 150), rank=2, wall=WORK, turn=-0.24),
    12000: Head('pale', 'white', 'thin', '', 'walrus', 'curious', old=True, glasses='round', eyes=(84, 128, 170), cloth=WHITE,
                coat='coat', wall=WORK, turn=0.3),
    13000: Head('dark', 'black', 'short', 'pilot', 'goatee', 'smirk', eyes=(96, 58, 36), cloth=(140, 92, 58), wall=ATTACK,
                turn=-0.3),
    14000: Head('tan', 'red', 'braids', 'helmet', '', 'happy', True, eyes=(90, 150, 90), cloth=ARMY, wall=DEFENCE, turn=0.28),
    15000: Head('fair', 'grey', 'short', 'peak', 'full', 'grin', old=True, patch=True, eyes=(84, 120, 140), cloth=BLACK,
                coat='coat', rank=5, wall=ATTACK, turn=-0.2)}
