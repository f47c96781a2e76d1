"""Icons. Each is a function that draws the icon in a square of the given size."""
import math

import numpy as np

from . import riches
from .carved import carved
from .paint import FINE, Picture, put, shade
from .parts import BLUE, BRICK, DARK, EMERALD, GOLD, OLIVE, RED, SAND, STEEL, WHITE
from .solid import plain, ribbed
from .toys import Workshop
from .troops import Bust, body, man

GREEN, LIGHT_RED = (96, 178, 84), (220, 92, 70)


def soft(mask, by):
    """Blurs a mask."""
    for axis in (0, 1):
        sums = np.cumsum(np.pad(mask, [(by + 1, by) if a == axis else (0, 0) for a in (0, 1)], 'edge'), axis)
        take = lambda start, stop: sums[start:stop] if axis == 0 else sums[:, start:stop]
        count = mask.shape[axis]
        mask = (take(2 * by + 1, 2 * by + 1 + count) - take(0, count)) / (2 * by + 1)
    return mask


class Relief(Picture):
    """Draws solid pieces on top of each other. Positions go from 0 to 96. The light comes from the upper left."""
    def __init__(self, size):
        super().__init__(size, size)
        self.scale, self.paint = size / 96, np.zeros((size * FINE, size * FINE, 4))

    def fill(self, points, color, flat=False):
        self.fine[...] = 0
        super().fill([(x * self.scale, y * self.scale) for x, y in points], (255, 255, 255))
        mask = self.fine[..., 3] / 255
        rows = np.nonzero(mask.any(1))[0]
        if not len(rows):
            return
        unit = max(1, round(self.scale * FINE))
        moved = lambda by: np.roll(mask, (by, by), (0, 1))
        fallen = soft(moved(2 * unit), 2 * unit) * 0.4 * (1 - mask)
        self.paint[..., :3] *= 1 - fallen[..., None]
        down = np.clip((np.arange(len(mask)) - rows[0]) / max(1, rows[-1] - rows[0]), 0, 1)[:, None]
        lit = np.ones_like(mask) if flat else 1.13 - 0.26 * down + 0.3 * (mask -
                                                                          soft(moved(unit), unit)).clip(0) - 0.34 * (mask -
                soft(moved(-unit), unit)).clip(0)
        painted = np.clip(np.asarray(color)[:3] * lit[..., None], 0, 255)
        self.paint[mask > 0] = np.concatenate([painted, np.full(mask.shape + (1,), 255.0)], 2)[mask > 0]

    def pixels(self):
        self.fine = self.paint.astype(np.uint8)
        return super().pixels()


class Thing(Workshop):
    def __init__(self, size):
        super().__init__(size, size, 1, 0)

    def pixels(self):
        self.fit(self.width * 0.05)
        return super().pixels()


def flat(draw):
    def icon(size):
        picture = Relief(size)
        draw(picture)
        return picture.pixels()
    return icon


def solid(draw, *look):
    def icon(size):
        thing = Thing(size)
        draw(thing, *look)
        return thing.pixels()
    return icon


def together(*parts):
    """Combines several icons. Positions and sizes are relative to the whole icon."""
    def icon(size):
        whole = np.zeros((size, size, 4))
        for each, x, y, part in parts:
            put(whole, each(round(size * part)), x * size, y * size)
        return whole.astype(np.uint8)
    return icon


def marked(thing, mark):
    """Adds a small mark to the lower right corner of an icon."""
    badge = flat(lambda p: (disc(p, 48, 48, 47, (160, 174, 188)), disc(p, 48, 48, 42, (30, 40, 50))))
    return together((thing, -0.03, -0.03, 0.86), (badge, 0.47, 0.47, 0.53), (mark, 0.535, 0.535, 0.4))


def heap(thing):
    return together((thing, 0.19, 0.0, 0.6), (thing, 0.0, 0.36, 0.62), (thing, 0.38, 0.38, 0.62))


def disc(p, x, y, r, color):
    p.fill([(x + r * math.cos(a / 20 * math.pi), y + r * math.sin(a / 20 * math.pi)) for a in range(40)], color)


def stroke(p, a, b, width, color):
    length = math.dist(a, b)
    dx, dy = (b[1] - a[1]) / length * width / 2, (a[0] - b[0]) / length * width / 2
    p.fill([(a[0] + dx, a[1] + dy), (b[0] + dx, b[1] + dy), (b[0] - dx, b[1] - dy), (a[0] - dx, a[1] - dy)], color)


def star_at(x, y, r, inner):
    """Returns the corners of a star with five points. `r` and `inner` are the distances of its outer and inner corners
    from the centre."""
    return [(x + far * math.sin(a * math.pi / 5), y - far * math.cos(a * math.pi / 5)) for a in range(10)
            for far in [inner if a % 2 else r]]


def star(p, color):
    p.fill(star_at(48, 50, 34, 14), color)


def broad_star(color):
    """Returns a broad star with a golden edge. There is room for a number on it."""
    return carved(lambda p: (p.fill(star_at(48, 50, 44, 23), (252, 190, 62)), p.fill(star_at(48, 50, 34, 17.8), color)))


def clock(p):
    disc(p, 48, 48, 32, DARK)
    disc(p, 48, 48, 27, WHITE)
    p.fill([(46, 28), (50, 28), (50, 50), (46, 50)], DARK)
    p.fill([(46, 46), (64, 54), (62, 58), (46, 51)], BRICK)


def key(p):
    disc(p, 30, 48, 17, GOLD)
    disc(p, 30, 48, 8, DARK)
    p.fill([(46, 44), (82, 44), (82, 60), (74, 60), (74, 52), (68, 52), (68, 58), (61, 58), (61, 52), (46, 52)], GOLD)


def shield(p):
    p.fill([(48, 14), (76, 24), (74, 54), (48, 82), (22, 54), (20, 24)], shade(BLUE, 0.8))
    p.fill([(48, 22), (68, 29), (67, 51), (48, 72)], shade(BLUE, 1.3))


def arrow(p, color):
    p.fill([(48, 14), (76, 46), (60, 46), (60, 80), (36, 80), (36, 46), (20, 46)], color)


def scroll(p):
    p.fill([(26, 20), (70, 20), (70, 76), (26, 76)], SAND)
    p.fill([(20, 14), (76, 14), (76, 24), (20, 24)], shade(SAND, 0.75))
    p.fill([(20, 72), (76, 72), (76, 82), (20, 82)], shade(SAND, 0.75))
    for y in (34, 44, 54):
        p.fill([(34, y), (62, y), (62, y + 4), (34, y + 4)], DARK)


def folder(p):
    """A folder with orders and the red stamp of the staff."""
    p.fill([(12, 20), (40, 20), (46, 28), (84, 28), (84, 82), (12, 82)], shade(SAND, 0.72))
    p.fill([(20, 14), (76, 14), (76, 60), (20, 60)], (240, 238, 228))
    for y, w in ((21, 46), (30, 34)):
        p.fill([(26, y), (26 + w, y), (26 + w, y + 4), (26, y + 4)], (120, 126, 134))
    p.fill([(8, 40), (88, 40), (84, 86), (12, 86)], (226, 186, 110))
    disc(p, 62, 63, 17, (196, 56, 46))
    disc(p, 62, 63, 12.5, (226, 186, 110))
    p.fill(star_at(62, 63.5, 10, 4.2), (196, 56, 46))
    for y, w in ((54, 20), (64, 14)):
        p.fill([(20, y), (20 + w, y), (20 + w, y + 5), (20, y + 5)], (160, 122, 66))


def hammer(p):
    p.fill([(40, 36), (50, 30), (74, 74), (64, 80)], (142, 104, 66))
    p.fill([(20, 40), (52, 16), (62, 30), (30, 52)], STEEL)


def house(p):
    p.fill([(64, 20), (73, 20), (73, 40), (64, 40)], (150, 84, 64))
    p.fill([(20, 46), (76, 46), (76, 84), (20, 84)], (228, 204, 156))
    p.fill([(10, 50), (48, 14), (86, 50)], (200, 84, 62))
    p.fill([(28, 60), (42, 60), (42, 84), (28, 84)], (112, 78, 56))
    p.fill([(52, 58), (68, 58), (68, 72), (52, 72)], (250, 212, 110))


def ranks(p):
    for y in (14, 38, 62):
        p.fill([(14, y + 16), (48, y), (82, y + 16), (82, y + 30), (48, y + 14), (14, y + 30)], (248, 198, 84))


def trap(p):
    """A mine with spikes and a red button."""
    for a in range(8):
        stroke(p, (48, 48), (48 + 42 * math.cos(a * math.pi / 4), 48 + 42 * math.sin(a * math.pi / 4)), 11, (214, 222, 230))
    disc(p, 48, 48, 29, (164, 176, 190))
    disc(p, 48, 48, 12, (232, 84, 66))


def claws(p):
    for x in (22, 46, 70):
        p.fill([(x + 16, 8), (x + 6, 88), (x - 8, 88)], (244, 104, 84))


def globe(p):
    """The world, for the choice of a language."""
    disc(p, 48, 48, 40, (70, 158, 240))
    for land in ([(20, 30), (34, 16), (50, 18), (48, 30), (38, 38), (36, 50), (26, 46)], [(34, 56), (46, 56), (52, 66), (44, 82), (38, 76)],
                 [(58, 34), (70, 24), (82, 40), (84, 56), (74, 68), (66, 56), (58, 50)]):
        p.fill(land, (134, 214, 96))


def folded(p):
    for i, color in enumerate(((136, 188, 96), (168, 212, 120), (136, 188, 96))):
        x = 9 + i * 26
        low, high = (18, 25) if i % 2 == 0 else (25, 18)
        p.fill([(x, low), (x + 26, high), (x + 26, high + 58), (x, low + 58)], color)
    p.fill([(24, 66), (42, 48), (58, 58), (74, 36), (77, 40), (59, 64), (43, 54), (28, 69)], (240, 222, 160))
    disc(p, 64, 31, 12, (220, 62, 50))
    p.fill([(54, 36), (74, 36), (64, 62)], (220, 62, 50))
    disc(p, 64, 31, 5, WHITE)


def envelope(p):
    p.fill([(12, 24), (84, 24), (84, 74), (12, 74)], (214, 218, 222))
    p.fill([(12, 24), (84, 24), (48, 54)], (236, 240, 242))
    stroke(p, (12, 24), (48, 54), 3, (150, 158, 168))
    stroke(p, (84, 24), (48, 54), 3, (150, 158, 168))
    disc(p, 48, 54, 9, (210, 66, 54))


def gear(p, color=STEEL):
    for a in range(8):
        stroke(p, (48, 48), (48 + 36 * math.cos(a * math.pi / 4), 48 + 36 * math.sin(a * math.pi / 4)), 15, color)
    disc(p, 48, 48, 27, color)
    disc(p, 48, 48, 12, (38, 49, 60))


def kit(p):
    """A tool box from which a map, a wrench and a ruler stick out."""
    p.fill([(18, 20), (34, 12), (46, 50), (30, 54)], (244, 232, 198))
    disc(p, 26, 17, 8, (214, 196, 150))
    stroke(p, (50, 54), (50, 22), 10, (196, 208, 220))
    turns = [(-0.36 + a / 12 * 1.72) * math.pi for a in range(13)]
    p.fill([(50 + 14 * math.cos(turn), 17 + 14 * math.sin(turn)) for turn in turns] + [(44, 17), (56, 17)], (196, 208, 220))
    p.fill([(66, 10), (80, 16), (72, 54), (58, 54)], (250, 196, 66))
    for i in range(3):
        stroke(p, (74 - i * 2, 22 + i * 10), (80 - i * 2, 24 + i * 10), 3, (150, 96, 30))
    p.fill([(6, 44), (90, 44), (86, 90), (10, 90)], (58, 116, 196))
    p.fill([(3, 40), (93, 40), (93, 54), (3, 54)], (86, 148, 226))
    disc(p, 48, 68, 15, GOLD)
    p.fill(star_at(48, 69, 11, 4.8), (255, 246, 206), True)


def banner(p):
    p.fill([(16, 8), (23, 8), (23, 90), (16, 90)], (200, 206, 214))
    p.fill([(23, 12), (86, 12), (72, 35), (86, 58), (23, 58)], (64, 164, 76))
    disc(p, 46, 35, 12, GOLD)


def microscope(p):
    p.fill([(39, 12), (57, 12), (57, 36), (78, 76), (72, 84), (24, 84), (18, 76), (39, 36)], (196, 216, 230))
    p.fill([(33, 52), (63, 52), (76, 76), (70, 81), (26, 81), (20, 76)], (84, 178, 178))
    p.fill([(35, 8), (61, 8), (61, 16), (35, 16)], STEEL)
    for x, y, r in ((42, 66, 5), (54, 72, 4), (50, 58, 3)):
        disc(p, x, y, r, (220, 244, 240))


def stall(p):
    p.fill([(18, 42), (78, 42), (78, 82), (18, 82)], (142, 104, 66))
    for i in range(6):
        x = 12 + i * 12
        p.fill([(x + 2, 18), (x + 12, 18), (x + 12, 46), (x, 46)], BRICK if i % 2 == 0 else WHITE)
    p.fill([(28, 54), (46, 54), (46, 82), (28, 82)], DARK)
    p.fill([(52, 54), (72, 54), (72, 68), (52, 68)], GOLD)


def rifles(p):
    for a, b in (((14, 84), (84, 12)), ((82, 84), (12, 12))):
        at = lambda part: (a[0] + (b[0] - a[0]) * part, a[1] + (b[1] - a[1]) * part)
        stroke(p, at(0.3), b, 8, (170, 180, 194))
        stroke(p, at(0.3), at(0.72), 13, (96, 104, 118))
        stroke(p, a, at(0.34), 16, (176, 112, 60))
    outer = [(48, 22), (73, 31), (71, 58), (48, 80), (25, 58), (23, 31)]
    p.fill(outer, GOLD)
    p.fill([(48 + (x - 48) * 0.8, 50 + (y - 50) * 0.8) for x, y in outer], (98, 126, 70))
    p.fill(star_at(48, 49, 14, 6), (250, 210, 96))


def sight(p):
    disc(p, 48, 48, 34, WHITE)
    disc(p, 48, 48, 28, (38, 49, 60))
    for a, b in (((48, 6), (48, 38)), ((48, 58), (48, 90)), ((6, 48), (38, 48)), ((58, 48), (90, 48))):
        stroke(p, a, b, 6, WHITE)
    disc(p, 48, 48, 5, (220, 70, 50))


def notebook(p):
    p.fill([(22, 12), (76, 12), (76, 84), (22, 84)], BLUE)
    p.fill([(28, 12), (34, 12), (34, 84), (28, 84)], shade(BLUE, 0.7))
    disc(p, 56, 38, 10, (214, 178, 146))
    p.fill([(40, 66), (44, 52), (68, 52), (72, 66)], WHITE)


def scope(p):
    for r, c in ((41, (206, 216, 224)), (34, (24, 92, 66)), (24, (72, 168, 112)), (21.5, (24, 92, 66)), (11, (72, 168, 112)),
                 (8.5, (24, 92, 66))):
        disc(p, 48, 48, r, c)
    # The beam is brightest at its front.
    for start, end, color in ((-1.5, -1.05, (60, 150, 92)), (-1.05, -0.65, (96, 206, 120)), (-0.65, -0.25, (168, 255, 160))):
        turns = [start + i * (end - start) / 6 for i in range(7)]
        p.fill([(48, 48)] + [(48 + 33 * math.cos(turn), 48 + 33 * math.sin(turn)) for turn in turns], color)
    disc(p, 32, 36, 6, (255, 92, 70))
    disc(p, 58, 66, 5, (255, 206, 80))


def border(p):
    for i, color in enumerate(((84, 140, 90), (70, 104, 158), (170, 84, 70))):
        a = i * 2 * math.pi / 3 - 0.5
        p.fill([(48, 48)] + [(48 + 38 * math.cos(a + s * 2 * math.pi / 36), 48 + 38 * math.sin(a + s * 2 * math.pi / 36))
                             for s in range(13)], color)


def portal_ring(p):
    for r, color in ((36, (110, 84, 190)), (28, (38, 49, 60)), (22, (150, 120, 230)), (14, (210, 196, 250))):
        disc(p, 48, 48, r, color)


def netting(p):
    disc(p, 48, 50, 34, (104, 124, 80))
    for x, y, r, c in ((36, 40, 13, (74, 92, 58)), (60, 48, 15, (146, 142, 98)), (42, 66, 11, (74, 92, 58)),
                       (60, 30, 8, (74, 92, 58))):
        disc(p, x, y, r, c)


def name_tag(p):
    p.fill([(14, 32), (70, 32), (86, 50), (70, 68), (14, 68)], SAND)
    disc(p, 72, 50, 5, DARK)
    for y, w in ((42, 42), (54, 30)):
        p.fill([(22, y), (22 + w, y), (22 + w, y + 5), (22, y + 5)], DARK)


def frame(p):
    p.fill([(18, 10), (78, 10), (78, 86), (18, 86)], GOLD)
    p.fill([(25, 17), (71, 17), (71, 79), (25, 79)], (70, 92, 112))
    disc(p, 48, 42, 13, (214, 178, 146))
    p.fill([(28, 79), (34, 60), (62, 60), (68, 79)], OLIVE)


def pin(p):
    p.fill([(20, 74), (48, 62), (76, 74), (48, 88)], (146, 152, 128))
    disc(p, 48, 32, 20, (200, 66, 52))
    p.fill([(30, 40), (66, 40), (48, 74)], (200, 66, 52))
    disc(p, 48, 32, 8, WHITE)


def crown(p):
    p.fill([(16, 74), (12, 30), (32, 48), (48, 20), (64, 48), (84, 30), (80, 74)], GOLD)
    p.fill([(16, 74), (80, 74), (80, 82), (16, 82)], shade(GOLD, 0.8))
    for x, y in ((12, 28), (48, 18), (84, 28)):
        disc(p, x, y, 6, (220, 70, 60))


def shoulder_stars(p):
    """The shoulder board of a general."""
    p.fill([(24, 26), (48, 8), (72, 26), (72, 90), (24, 90)], GOLD)
    p.fill([(29, 29), (48, 15), (67, 29), (67, 85), (29, 85)], (62, 84, 60))
    for y in (32, 51, 70):
        p.fill(star_at(48, y, 11.5, 5), (255, 214, 96))


def calendar(p):
    p.fill([(12, 18), (84, 18), (84, 86), (12, 86)], (236, 238, 238))
    p.fill([(12, 18), (84, 18), (84, 38), (12, 38)], (196, 66, 54))
    for x in (30, 66):
        stroke(p, (x, 10), (x, 27), 7, STEEL)
    for i in range(12):
        x, y = 18 + i % 4 * 16, 43 + i // 4 * 14
        color = (100, 172, 92) if i < 5 else GOLD if i == 5 else (172, 182, 192)
        p.fill([(x, y), (x + 12, y), (x + 12, y + 10), (x, y + 10)], color)


def speech(p):
    """Two speech bubbles."""
    p.fill([(34, 12), (88, 12), (88, 50), (80, 50), (82, 62), (68, 50), (34, 50)], (92, 150, 208))
    p.fill([(8, 30), (66, 30), (66, 72), (36, 72), (20, 86), (22, 72), (8, 72)], (236, 238, 238))
    for x in (22, 37, 52):
        disc(p, x, 51, 4.5, DARK)


def backpack(p):
    p.fill([(36, 8), (60, 8), (64, 22), (57, 22), (55, 15), (41, 15), (39, 22), (32, 22)], DARK)
    for x in (10, 72):
        p.fill([(x, 50), (x + 14, 50), (x + 14, 80), (x, 80)], shade(OLIVE, 0.8))
    p.fill([(30, 16), (66, 16), (76, 28), (78, 88), (18, 88), (20, 28)], (132, 146, 90))
    p.fill([(26, 56), (70, 56), (70, 82), (26, 82)], (108, 120, 74))
    p.fill([(30, 16), (66, 16), (76, 28), (77, 48), (19, 48), (20, 28)], (156, 170, 108))
    for x in (32, 58):
        p.fill([(x, 30), (x + 6, 30), (x + 6, 64), (x, 64)], (112, 78, 50))
        p.fill([(x - 2, 50), (x + 8, 50), (x + 8, 58), (x - 2, 58)], GOLD)


def price_tag(p):
    p.fill([(44, 10), (86, 10), (86, 52), (46, 90), (8, 50)], (206, 70, 56))
    disc(p, 72, 24, 7, DARK)
    stroke(p, (38, 36), (58, 64), 6, WHITE)
    for x, y in ((33, 55), (61, 44)):
        disc(p, x, y, 8.5, WHITE)
        disc(p, x, y, 4, (206, 70, 56))


def checklist(p):
    p.fill([(14, 14), (82, 14), (82, 90), (14, 90)], (142, 104, 66))
    p.fill([(20, 20), (76, 20), (76, 84), (20, 84)], (240, 240, 232))
    p.fill([(34, 8), (62, 8), (62, 22), (34, 22)], STEEL)
    for i, y in enumerate((36, 53, 70)):
        color = (66, 156, 70) if i < 2 else (172, 182, 192)
        stroke(p, (27, y), (33, y + 6), 5, color)
        stroke(p, (32, y + 6), (42, y - 6), 5, color)
        p.fill([(48, y - 2), (70, y - 2), (70, y + 4), (48, y + 4)], (120, 130, 142))


def cup(p):
    for x in (26, 70):
        disc(p, x, 32, 16, shade(GOLD, 0.85))
        disc(p, x, 32, 9, (50, 62, 74))
    p.fill([(22, 12), (74, 12), (70, 42), (58, 58), (38, 58), (26, 42)], GOLD)
    p.fill([(43, 56), (53, 56), (55, 72), (41, 72)], shade(GOLD, 0.8))
    p.fill([(28, 72), (68, 72), (72, 88), (24, 88)], (122, 82, 52))


def podium(p):
    for x, y, color in ((6, 56, (176, 186, 198)), (64, 66, (188, 122, 76)), (33, 40, GOLD)):
        p.fill([(x, y), (x + 30, y), (x + 30, 88), (x, 88)], color)
    p.fill(star_at(48, 21, 16, 7), (255, 214, 96))
    p.fill([(43, 52), (51, 48), (51, 78), (45, 78), (45, 56), (43, 56)], (122, 82, 36))


def lamp(p):
    for a in range(7):
        x, y = math.cos(math.pi * (a / 6 + 1)), math.sin(math.pi * (a / 6 + 1))
        stroke(p, (48 + 35 * x, 42 + 35 * y), (48 + 44 * x, 42 + 44 * y), 6, GOLD)
    disc(p, 48, 42, 27, (255, 222, 110))
    p.fill([(30, 58), (66, 58), (59, 72), (37, 72)], (255, 222, 110))
    for a, b in (((40, 44), (44, 70)), ((56, 44), (52, 70)), ((40, 44), (56, 44))):
        stroke(p, a, b, 3, (206, 130, 40))
    for y in (72, 80):
        p.fill([(37, y), (59, y), (57, y + 7), (39, y + 7)], STEEL)


def book(p):
    p.fill([(10, 24), (46, 30), (46, 82), (10, 74)], (230, 226, 206))
    p.fill([(86, 24), (50, 30), (50, 82), (86, 74)], (214, 210, 190))
    p.fill([(45, 28), (51, 28), (51, 84), (45, 84)], BRICK)
    p.fill(star_at(68, 50, 13, 5), BLUE)


def bolt(p):
    p.fill([(56, 8), (24, 54), (44, 54), (36, 90), (74, 38), (52, 38)], GOLD)


def turned(p, color):
    p.fill([(48, 82), (76, 50), (60, 50), (60, 16), (36, 16), (36, 50), (20, 50)], color)


def back(p):
    p.fill([(14, 48), (46, 20), (46, 36), (82, 36), (82, 60), (46, 60), (46, 76)], SAND)


def bar_of(p, color):
    p.fill([(18, 38), (78, 38), (78, 58), (18, 58)], color)


def plus(p):
    bar_of(p, GREEN)
    p.fill([(38, 18), (58, 18), (58, 78), (38, 78)], GREEN)


def thick_plus(p):
    low, left, right, high = 10, 34, 62, 86
    p.fill([(left, low), (right, low), (right, left), (high, left), (high, right), (right, right), (right, high), (left, high),
            (left, right), (low, right), (low, left), (left, left)], (96, 224, 74))


def cross_of(p):
    disc(p, 48, 48, 36, EMERALD)
    for a, b in (((48, 24), (48, 72)), ((24, 48), (72, 48))):
        stroke(p, a, b, 15, WHITE)


def cartridge(p):
    """A cartridge that points to the upper right."""
    turned = lambda points: [(48 + (x + y) * 0.7071, 48 + (y - x) * 0.7071) for x, y in points]
    brass, copper = (222, 178, 78), (196, 108, 64)
    p.fill(turned([(16, -8), (30, -7.5), (42, -4.5), (50, 0), (42, 4.5), (30, 7.5), (16, 8)]), copper)
    p.fill(turned([(-38, -14), (4, -14), (14, -9), (20, -9), (20, 9), (14, 9), (4, 14), (-38, 14)]), brass)
    p.fill(turned([(-38, -7), (4, -7), (13, -4), (13, -1), (4, -2), (-38, -2)]), (250, 226, 150))
    p.fill(turned([(-43, -11), (-38, -11), (-38, 11), (-43, 11)]), shade(brass, 0.6))
    p.fill(turned([(-50, -15), (-43, -15), (-43, 15), (-50, 15)]), shade(brass, 0.9))


# The following things are solid bodies, see `solid.py`.

def bar(b, x, y, z, color):
    low = [(x - 0.75, y - 0.34, z), (x + 0.75, y - 0.34, z), (x + 0.75, y + 0.34, z), (x - 0.75, y + 0.34, z)]
    high = [(x + (p - x) * 0.82, y + (q - y) * 0.62, z + 0.42) for p, q, _ in low]
    b.face(high, plain(shade(color, 1.12), 0.05), z)
    for i in range(4):
        b.face([low[i], low[(i + 1) % 4], high[(i + 1) % 4], high[i]], plain(color, 0.05), z)


def ingots(b, color):
    for y in (-0.78, 0, 0.78):
        bar(b, 0, y, 0, color)
    for y in (-0.39, 0.39):
        bar(b, 0, y, 0.42, color)
    bar(b, 0, 0, 0.84, color)


def watchtower(b):
    b.round(0, 0, 1.15, 0, 0.12, (112, 140, 74))
    for x, y in ((-0.7, -0.7), (0.7, -0.7), (-0.7, 0.7), (0.7, 0.7)):
        b.tube((x, y, 0.1), (x * 0.75, y * 0.75, 1.7), 0.1, (134, 98, 64))
    for z, part in ((0.65, 0.9), (1.2, 0.82)):
        for way in (-1, 1):
            at = 0.7 * part
            b.tube((-at, way * at, z), (at, way * at, z), 0.07, (154, 114, 74))
            b.tube((way * at, -at, z), (way * at, at, z), 0.07, (154, 114, 74))
    b.block(-0.8, -0.8, 1.6, 1.6, 1.7, 0.14, (154, 114, 74))
    b.block(-0.62, -0.62, 1.24, 1.24, 1.84, 0.75, SAND)
    b.block(-0.3, 0.6, 0.62, 0.05, 2.1, 0.32, plain((255, 206, 120), 0, 0.5))
    b.block(0.6, -0.3, 0.05, 0.62, 2.1, 0.32, plain((255, 206, 120), 0, 0.5))
    b.prism([(-0.85, -0.85, 2.59), (0.85, -0.85, 2.59), (0.85, 0.85, 2.59), (-0.85, 0.85, 2.59)], (0, 0, 0.12), RED)
    for a, c in (((-0.85, -0.85), (0.85, -0.85)), ((0.85, -0.85), (0.85, 0.85)), ((0.85, 0.85), (-0.85, 0.85)),
                 ((-0.85, 0.85), (-0.85, -0.85))):
        b.face([(*a, 2.71), (*c, 2.71), (0, 0, 3.3)], RED)


def crystal(b, color, x=0.0, y=0.0, size=1.0, lean=(0.0, 0.0), glow=0.12):
    ring = lambda r, z: [(x + lean[0] * z + r * size * math.cos(a * math.pi / 3 + 0.3), y + lean[1] * z + r * size *
                          math.sin(a * math.pi / 3 + 0.3), z * size) for a in range(6)]
    look = lambda i: plain(shade(color, 0.78 + 0.13 * (i * 2 % 5)), 0.03, glow)
    low, middle, top = ring(0.4, 0), ring(0.58, 0.8), (x + lean[0] * 2, y + lean[1] * 2, 2.0 * size)
    for i in range(6):
        b.face([low[i], low[(i + 1) % 6], middle[(i + 1) % 6], middle[i]], look(i), 0)
        b.face([middle[i], middle[(i + 1) % 6], top], look(i + 2), 0)


def crystals(b, color):
    crystal(b, color, -0.1, -0.1, 1.1)
    crystal(b, color, 0.75, -0.35, 0.62, (0.2, -0.1))
    crystal(b, color, -0.35, 0.75, 0.7, (-0.1, 0.2))
    crystal(b, color, 0.6, 0.55, 0.45, (0.1, 0.1))


def gem(b, color):
    """A cut gem with its flat side up."""
    turn = math.pi / 8
    ring = lambda r, z, shift=0.0: [(r * math.cos((a + shift) * math.pi / 4 + turn),
                                     r * math.sin((a + shift) * math.pi / 4 + turn),
                                     z) for a in range(8)]
    table, girdle, foot = ring(0.62, 1.25), ring(1.05, 0.85, 0.5), (0, 0, 0)
    b.face(table, plain(shade(color, 1.25), 0, 0.25), 0)
    for i in range(8):
        j = (i + 1) % 8
        b.face([table[i], table[j], girdle[i]], plain(shade(color, 0.8 + i * 3 % 4 * 0.15), 0, 0.16), 0)
        b.face([table[j], girdle[i], girdle[j]], plain(shade(color, 0.95 + i % 3 * 0.12), 0, 0.16), 0)
        b.face([girdle[i], girdle[j], foot], plain(shade(color, 0.55 + i % 3 * 0.16), 0, 0.1), 0)


def chip(b, color):
    b.block(-1.1, -1.1, 2.2, 2.2, 0.12, 0.22, (44, 74, 66))
    b.block(-0.62, -0.62, 1.24, 1.24, 0.34, 0.2, (44, 48, 56))
    b.block(-0.4, -0.4, 0.8, 0.8, 0.54, 0.05, plain(color, 0, 0.9))
    for i in range(6):
        at = -0.95 + i * 0.35
        for x, y, w, d in ((at, 1.1, 0.14, 0.25), (1.1, at, 0.25, 0.14)):
            b.block(x, y, w, d, 0.0, 0.2, GOLD)
        for x, y, w, d in ((at, 0.66, 0.05, 0.4), (0.66, at, 0.4, 0.05)):
            b.block(x, y, w, d, 0.34, 0.02, plain(color, 0, 0.5))


def chest(b, color=(150, 100, 60), band=GOLD):
    b.prism([(-1.1, -0.7, 0), (1.1, -0.7, 0), (1.1, 0.7, 0), (-1.1, 0.7, 0)], (0, 0, 0.8), ribbed(color, 2, 0.27, 0.25))
    arc = lambda r, x: [(x, r * math.cos(a * math.pi / 10), 0.84 + r * 0.85 * math.sin(a * math.pi / 10)) for a in range(11)]
    for x, w, r, look in ((-1.14, 2.28, 0.72, shade(color, 1.1)), (-0.85, 0.24, 0.76, band), (0.6, 0.24, 0.76, band)):
        side = arc(r, x)
        b.face(side, look, 0)
        b.face([(x + w, y, z) for _, y, z in side], look, 0)
        for p, q in zip(side, side[1:]):
            b.face([p, q, (x + w, *q[1:]), (x + w, *p[1:])], look, 0)
    for x in (-0.85, 0.6):
        b.block(x, -0.74, 0.24, 1.48, 0, 0.84, band)
    b.block(-1.16, -0.75, 2.32, 1.5, 0.76, 0.1, band)
    b.block(-0.2, 0.72, 0.4, 0.1, 0.5, 0.46, shade(band, 1.1))
    b.tube((0, 0.8, 0.72), (0, 0.84, 0.72), 0.08, DARK)


def gift(b, color=RED):
    b.block(-0.85, -0.85, 1.7, 1.7, 0, 1.15, color)
    b.block(-0.95, -0.95, 1.9, 1.9, 1.15, 0.28, shade(color, 1.15))
    for x, y, w, d in ((-0.18, -0.97, 0.36, 1.94), (-0.97, -0.18, 1.94, 0.36)):
        b.block(x, y, w, d, 0, 1.45, GOLD)
    for x, y in ((0.32, -0.32), (-0.32, 0.32)):
        b.ball((x, y, 1.68), (0.36, 0.36, 0.22), GOLD)
    b.ball((0, 0, 1.62), 0.17, shade(GOLD, 0.8))


def bricks(b):
    for z in range(3):
        for i in range(3 - z):
            for j in range(2):
                b.block(-1.2 + i * 0.82 + z * 0.41, -0.75 + j * 0.8, 0.76, 0.74, z * 0.42, 0.4,
                        plain(shade(BRICK, 0.9 + (i + j + z) % 3 * 0.12), 0.25))


def soldier(size):
    """Shows a soldier from the chest upwards. The picture ends in an arc."""
    model = Bust()
    model.width = model.height = size
    model.shadow = False
    man(model, 0.07, 0.07, shade(OLIVE, 0.95), weapon='')  # a little lower, so that there is room above the helmet
    pixels = model.pixels()
    down, right = np.indices(pixels.shape[:2]) + 0.5
    outside = np.hypot(right - size / 2, down - size * 0.4) - size * 0.59
    pixels[..., 3] = pixels[..., 3] * np.clip(0.5 - outside, 0, 1)
    return pixels


def fire(p):
    for r, color in ((1, (214, 84, 44)), (0.66, (240, 160, 54)), (0.36, (255, 228, 130))):
        p.fill([(48 + a * r, 86 - b * r) for a, b in ((-24, 0), (-31, 22), (-18, 44), (-10, 28), (2, 76), (13, 36), (21, 50),
                                                      (31, 22), (24, 0))], color)


def blueprint(p, color):
    """A white drawing on a coloured sheet."""
    p.fill([(16, 14), (80, 14), (80, 82), (16, 82)], color)
    for a, b in (((28, 66), (28, 38)), ((28, 38), (48, 24)), ((48, 24), (68, 38)), ((68, 38), (68, 66)), ((68, 66), (28, 66)),
                 ((42, 66), (42, 50)), ((42, 50), (54, 50)), ((54, 50), (54, 66))):
        stroke(p, a, b, 3, (226, 232, 236))


def dust(b, color=(170, 120, 226)):
    for i in range(60):
        far, turn = 1.15 * (i / 60) ** 0.5, i * 2.39996
        b.ball((far * math.cos(turn), far * math.sin(turn), 0.5 * (1.1 - far)), 0.17, plain(shade(color, 0.7 + i % 5 * 0.12),
                                                                                            0.1,
                0.15 * (i % 3 == 0)))
    crystal(b, color, 0, 0, 0.8, (0.1, -0.1), 0.4)


def jewel(b):
    for a in range(20):
        t, u = a * math.pi / 10, (a + 1) * math.pi / 10
        b.tube((0.8 * math.cos(t), 0.8 * math.sin(t), 0.25), (0.8 * math.cos(u), 0.8 * math.sin(u), 0.25), 0.17, GOLD)
    b.ball((0.57, 0.57, 0.5), (0.36, 0.36, 0.34), plain((84, 190, 190), 0, 0.3))


def gun(b):
    steel, grip = (84, 92, 100), (54, 58, 62)
    body(b, [(-0.7, 1.0), (0.75, 1.0), (0.75, 1.32), (-0.7, 1.36)], -0.1, 0.2, steel)
    body(b, [(-1.9, 0.72), (-0.7, 1.04), (-0.7, 1.3), (-1.9, 1.3)], -0.085, 0.17, (112, 122, 84))
    body(b, [(0.75, 1.04), (1.5, 1.07), (1.5, 1.27), (0.75, 1.3)], -0.115, 0.23, (112, 122, 84))
    body(b, [(-0.62, 1.0), (-0.32, 1.0), (-0.52, 0.42), (-0.82, 0.46)], -0.08, 0.16, grip)
    body(b, [(0.12, 1.0), (0.46, 1.0), (0.7, 0.36), (0.38, 0.3)], -0.075, 0.15, grip)
    b.tube((1.5, 0, 1.19), (2.2, 0, 1.19), 0.05, steel)
    b.tube((2.05, 0, 1.19), (2.32, 0, 1.19), 0.085, grip)
    b.tube((-0.35, 0, 1.56), (0.55, 0, 1.56), 0.12, grip)
    b.tube((0.55, 0, 1.56), (0.6, 0, 1.56), 0.1, plain((120, 200, 240), 0, 0.4))
    body(b, [(-0.1, 1.34), (0.2, 1.34), (0.2, 1.5), (-0.1, 1.5)], -0.05, 0.1, grip)


def helmet(b):
    b.dome(0, 0, 1.0, 0.2, plain((112, 126, 80), 0.25), 0.95)
    b.round(0, 0, 1.07, 0.12, 0.12, (78, 88, 58))
    b.ball((0.56, 0.56, 0.16), (0.62, 0.62, 0.09), (78, 88, 58))
    for i in range(12):
        t, u = (0.25 + 0.9 * a / 12 for a in (i, i + 1))
        at = lambda a: (1.02 * math.cos(a * math.pi / 1.4 - 0.45) * 0.99, 1.02 * math.sin(a * math.pi / 1.4 - 0.45) * 0.99,
                        0.42)
        b.tube(at(t), at(u), 0.1, (44, 52, 58))
    for a in (0.45, 1.12):
        b.ball((1.0 * math.cos(a), 1.0 * math.sin(a), 0.45), (0.23, 0.23, 0.16), plain((90, 170, 214), 0, 0.35))
    b.ball((0.57, 0.57, 0.9), 0.13, GOLD)


def facing(right, up, near=0.0):
    """Converts a position in the picture to a point of a thing that faces the viewer."""
    return 0.7071 * (right + near), 0.7071 * (near - right), up


def vest(b):
    def piece(points, near, thick, look):
        b.prism([facing(x, y, near) for x, y in points], facing(0, 0, thick), look)

    cloth, pouch = (118, 132, 82), (172, 142, 92)
    piece([(-0.64, 0), (0.64, 0), (0.66, 0.95), (0.84, 1.2), (0.68, 1.74), (0.32, 1.86), (0, 1.28), (-0.32, 1.86),
           (-0.68, 1.74),
           (-0.84, 1.2), (-0.66, 0.95)], 0, 0.5, cloth)
    piece([(-0.03, 0.04), (0.03, 0.04), (0.03, 1.2), (-0.03, 1.2)], 0.5, 0.04, DARK)
    for x in (-0.35, 0.35):
        for y in (0.1, 0.58):
            piece([(x - 0.24, y), (x + 0.24, y), (x + 0.24, y + 0.38), (x - 0.24, y + 0.38)], 0.45, 0.24, pouch)
            piece([(x - 0.26, y + 0.24), (x + 0.26, y + 0.24), (x + 0.26, y + 0.41), (x - 0.26, y + 0.41)], 0.45, 0.28,
                  shade(pouch, 1.15))
        piece([(x * 1.35 - 0.08, 1.08), (x * 1.35 + 0.08, 1.08), (x * 1.35 + 0.08, 1.78), (x * 1.35 - 0.08, 1.78)], 0.42, 0.14,
              DARK)


def glove(b):
    b.melts = 0.07
    leather = (176, 118, 68)
    b.round(0, 0, 0.4, 0, 0.42, DARK, 0.36)
    for x in (-0.2, 0.2):
        b.tube(facing(x * 0.8, 0.5), facing(x, 0.95), 0.3, leather)
        b.ball(facing(x, 0.95), 0.3, leather)
    for x, long in ((-0.39, 0.42), (-0.14, 0.6), (0.12, 0.62), (0.37, 0.5)):
        tip = facing(x * 1.45, 1.05 + long)
        b.tube(facing(x, 1.0), tip, 0.14, leather, 0.125)
        b.ball(tip, 0.125, leather)
        b.ball(facing(x, 1.12, 0.17), 0.12, DARK)
    b.tube(facing(0.3, 0.62), facing(0.78, 1.0), 0.17, leather, 0.14)
    b.ball(facing(0.78, 1.0), 0.14, leather)


def boots(b):
    for y, x in ((-0.5, -0.25), (0.5, 0.25)):
        body(b, [(x - 0.5, 0.14), (x + 0.9, 0.14), (x + 0.95, 0.42), (x + 0.6, 0.62), (x + 0.15, 0.72), (x + 0.1, 1.6),
                 (x - 0.5, 1.6)], y - 0.28, 0.56, (176, 130, 88))
        body(b, [(x - 0.55, 0), (x + 1.0, 0), (x + 1.0, 0.16), (x - 0.55, 0.16)], y - 0.32, 0.64, DARK)
        body(b, [(x - 0.55, 1.45), (x + 0.15, 1.45), (x + 0.15, 1.68), (x - 0.55, 1.68)], y - 0.31, 0.62, (128, 90, 60))
        for z in (0.82, 1.02, 1.22):
            b.tube((x + 0.13, y - 0.22, z), (x + 0.13, y + 0.22, z), 0.035, SAND)


MORE, LESS = flat(lambda p: arrow(p, GREEN)), flat(lambda p: turned(p, GREEN))
FINDS = {'Money': riches.CREDITS, 'Uranium': riches.URANIUM, 'Titanite': riches.TITANITE, 'GoldMoney': riches.GOLD,
         'Biochips': solid(chip, (96, 220, 210)), 'BlackCrystals': solid(crystals, (74, 76, 84)),
         'Topazes': solid(gem, (244, 168, 40)),
         'FuturePlasma': solid(crystals, (166, 96, 236)), 'ConstructionItems': solid(ingots, (200, 134, 84))}
LOCK, UNLOCKED = (together((each, 0.12, 0.12, 0.76)) for each in (riches.LOCK, riches.UNLOCKED))
POINTS, EXPERIENCE, CLOCK, CHEST, KEY = broad_star((255, 222, 116)), broad_star((52, 134, 244)), flat(clock), solid(chest), flat(key)
SHIELD, FOLDER, HAMMER, HOUSE, RIFLES, SIGHT, CARTRIDGE, PIN, CROWN, STARS = map(carved, (shield, folder, hammer, house, rifles,
        sight, cartridge, pin, crown, shoulder_stars))
CAP = solid(helmet)
DUST, GEAR, PLUS, MICROSCOPE, CROSS = solid(dust), *map(flat, (gear, plus, microscope, cross_of))
THICK_PLUS = carved(thick_plus)

def speed(p):
    for i, color in enumerate(((214, 150, 56), (236, 178, 70), (250, 210, 110))):
        x = 12 + i * 23
        p.fill([(x, 20), (x + 15, 20), (x + 36, 48), (x + 15, 76), (x, 76), (x + 21, 48)], color)


def sack(b):
    b.ball((0, 0, 0.75), (0.95, 0.95, 0.85), plain((196, 166, 116), 0.3))
    b.round(0, 0, 0.36, 1.42, 0.16, (132, 92, 58))
    b.round(0, 0, 0.3, 1.58, 0.36, (206, 178, 128), 0.52)
    b.ball((0.62, 0.62, 0.85), (0.34, 0.34, 0.34), plain((226, 180, 66), 0.1))


def ration(b):
    b.round(-0.35, -0.1, 0.62, 0, 1.25, plain((120, 136, 88), 0.1))
    for z in (0, 1.16):
        b.round(-0.35, -0.1, 0.66, z, 0.1, STEEL)
    b.round(-0.35, -0.1, 0.63, 0.42, 0.4, (226, 214, 178))
    for i in range(3):
        b.round(0.75, 0.7, 0.48, i * 0.16, 0.14, GOLD)


def bin_of(p):
    p.fill([(22, 30), (74, 30), (69, 90), (27, 90)], (150, 160, 172))
    p.fill([(16, 18), (80, 18), (80, 28), (16, 28)], (176, 186, 198))
    p.fill([(38, 8), (58, 8), (58, 18), (38, 18)], (150, 160, 172))
    for x in (37, 48, 59):
        stroke(p, (x, 40), (x, 80), 5, (92, 100, 112))


def barred(p):
    envelope(p)
    turns = [a * math.pi / 24 for a in range(49)]
    p.fill([(48 + r * math.cos(t), 48 + r * math.sin(t)) for r, ways in ((42, turns), (33, turns[::-1])) for t in ways],
           LIGHT_RED)
    stroke(p, (22, 22), (74, 74), 9, LIGHT_RED)


def sheets(p):
    for x, y, color in ((34, 8, (170, 180, 192)), (14, 24, (232, 236, 240))):
        p.fill([(x, y), (x + 48, y), (x + 48, y + 64), (x, y + 64)], color)
    for y in (38, 50, 62, 74):
        p.fill([(22, y), (54, y), (54, y + 4), (22, y + 4)], (120, 130, 142))


def magnifier(p):
    stroke(p, (56, 56), (86, 86), 15, (142, 104, 66))
    disc(p, 38, 38, 31, STEEL)
    disc(p, 38, 38, 23, (176, 214, 236))
    disc(p, 31, 30, 7, (226, 240, 248))


def done(p, color=(112, 214, 92)):
    p.fill([(12, 50), (24, 36), (42, 54), (74, 18), (88, 31), (42, 80)], color)


def rock(p):
    middle, edge = (44, 48), [(18, 58), (27, 32), (52, 20), (74, 36), (79, 60), (60, 76), (30, 74)]
    for i, light in enumerate((238, 255, 226, 176, 150, 178, 206)):
        p.fill([middle, edge[i], edge[(i + 1) % 7]], (light - 8, light - 4, light), i > 0)


def paper(p):
    p.fill([(29, 20), (57, 20), (69, 32), (69, 76), (29, 76)], (250, 248, 238))
    p.fill([(57, 20), (57, 32), (69, 32)], (186, 190, 196))
    for y, x in ((40, 62), (51, 62), (62, 52)):
        p.fill([(36, y), (x, y), (x, y + 5), (36, y + 5)], (76, 116, 176), True)


def scissors(p):
    for side in (-1, 1):
        at = lambda x: 48 + side * x
        for r, color in ((12.5, (250, 226, 150)), (5.5, (126, 34, 34))):
            disc(p, at(14), 66, r, color)
        p.fill([(at(-20), 16), (at(-13), 20), (at(11), 54), (at(3), 59), (at(-17), 30)], (236 + side * 12, 242 + side * 8, 248))
    disc(p, 48, 48, 3.5, DARK)


def element(draw, color):
    """A round badge with a golden rim. Each element has its own `color`, so that it is easy to recognize at a small size."""
    def badge(p):
        for r, part in ((47, (56, 34, 18)), (44, (255, 212, 112)), (38, shade(color, 0.62)), (36, color)):
            disc(p, 48, 48, r, part)
        draw(p)
    return flat(badge)


ELEMENTS = {'Rock': element(rock, (158, 92, 44)), 'Paper': element(paper, (52, 124, 216)),
            'Scissors': element(scissors, (206, 58, 50))}
# The icons of rewards.
REWARDS = FINDS | {
    'Points': POINTS, 'Experience': EXPERIENCE, 'Time': CLOCK, 'Chest': CHEST, 'Key': KEY, 'Shield': SHIELD,
    'Power': flat(lambda p: arrow(p, GREEN)),
    'Production': MORE, 'Scroll': flat(scroll), 'Folder': FOLDER, 'Troops': soldier, 'Worker': HAMMER, 'Sector': HOUSE,
    'Gift': solid(gift),
    'Blocks': solid(bricks),
    'Plan': flat(lambda p: blueprint(p, (70, 104, 158))), 'Formula1': flat(lambda p: blueprint(p, (74, 128, 84))),
    'Formula2': flat(lambda p: blueprint(p, (128, 84, 142))),
    'Teleport': flat(portal_ring), 'Camouflage': flat(netting), 'Name': flat(name_tag), 'Portrait': flat(frame), 'Place': PIN,
    'Vip': CROWN, 'Skill': flat(book),
    'Dust': DUST, 'Jade': solid(gem, (79, 186, 138)), 'Ruby': solid(gem, (222, 56, 74)), 'Opal': solid(gem, (200, 216, 232)),
    'Sapphire': solid(gem, (70, 120, 220))}
REWARDS |= {f'More{name}': marked(REWARDS[name], MORE) for name in ('Money', 'Uranium', 'Titanite', 'FuturePlasma',
                                                                    'Experience',
                                                                    'Dust')}
REWARDS |= {f'{name}Heap': heap(thing) for name, thing in FINDS.items()}
REWARDS |= {f'Chest{name}': solid(chest, color, band) for name, color, band in
            (('Stone', (128, 128, 124), DARK), ('Bronze', (156, 92, 52), (206, 140, 84)),
             ('Silver', (120, 130, 144), (206, 214, 222)),
             ('Golden', (176, 112, 40), (250, 200, 80)), ('Platinum', (92, 140, 160), (200, 236, 244)))}
REWARDS |= {f'Scroll{name}': marked(flat(scroll), flat((lambda color: lambda p: star(p, color))(color))) for name, color in
            {'Common': (184, 190, 198), 'Rare': (108, 178, 230), 'Best': GOLD}.items()}
REWARDS |= {
    'Attack': marked(CARTRIDGE, MORE), 'Defence': marked(SHIELD, MORE), 'AttackAndDefence': marked(SHIELD, CARTRIDGE),
    'BaseDefence': marked(HOUSE, SHIELD),
    'Bunker': marked(soldier, SHIELD), 'ScoutShield': marked(SHIELD, SIGHT), 'Debuff': flat(lambda p: turned(p, LIGHT_RED)),
    'ArmyLarger': marked(soldier, PLUS),
    'ArmySmaller': marked(soldier, flat(lambda p: bar_of(p, LIGHT_RED))), 'Recall': marked(soldier, flat(back)),
    'TrainingTime': marked(CLOCK, soldier),
    'MarchTime': marked(CLOCK, RIFLES), 'TowerTime': marked(CLOCK, HOUSE), 'ReviveTime': marked(CLOCK, CROSS),
    'JointAttack': marked(RIFLES, PLUS),
    'JointKey': marked(KEY, RIFLES), 'GemKey': marked(KEY, REWARDS['Sapphire']), 'PlaceKey': marked(KEY, PIN),
    'GemChest': marked(CHEST, REWARDS['Sapphire']),
    'GemTool': marked(HAMMER, REWARDS['Sapphire']), 'HeroChest': marked(CHEST, CAP), 'HeroItem': CAP,
    'Raids': marked(FOLDER, SIGHT),
    'Quests': marked(FOLDER, CLOCK),
    'NewPlan': marked(soldier, FOLDER), 'TroopsExperience': marked(soldier, POINTS), 'GeneralExperience': marked(STARS, POINTS),
    'Upkeep': marked(REWARDS['Money'], LESS),
    'Mining': marked(HAMMER, MORE), 'Research': marked(MICROSCOPE, MORE), 'Researcher': MICROSCOPE,
    'Breaker': marked(HAMMER, DUST),
    'Screws': GEAR,
    'MoreScrews': marked(GEAR, MORE), 'Energy': flat(bolt),
    'MoreLoad': marked(solid(sack), MORE), 'MoreContacts': marked(flat(notebook), PLUS)}

# The icons of the navigation and of the map's tools.
PLACES = {'Map': carved(folded), 'Base': HOUSE, 'Army': RIFLES, 'Training': soldier, 'Research': MICROSCOPE,
          'Alliance': carved(banner),
          'Market': carved(stall),
          'Mail': carved(envelope), 'Chat': carved(speech), 'Settings': GEAR, 'More': carved(kit), 'GoTo': SIGHT,
          'Contacts': carved(notebook),
          'Radar': carved(scope), 'Borders': carved(border),
          'Outside': solid(watchtower), 'Search': carved(magnifier), 'Delete': carved(bin_of), 'Block': carved(barred),
          'Copy': carved(sheets),
          'Calendar': carved(calendar), 'Backpack': carved(backpack), 'PriceTag': carved(price_tag), 'Checklist': carved(checklist),
          'Lamp': carved(lamp), 'NewBonus': marked(carved(lamp), PLUS), 'Generals': STARS, 'Cup': carved(cup), 'Podium': carved(podium)}


# The icons of jobs have few large shapes in strong colours, so that they are clear at a small size.
LIT, IVORY, LEATHER = (232, 238, 244), (250, 240, 214), (206, 150, 92)


def job_hammer(p):
    p.fill([(41, 38), (53, 32), (80, 82), (66, 90)], LEATHER)
    p.fill([(10, 42), (22, 30), (50, 12), (64, 14), (70, 28), (62, 34), (30, 54), (20, 58)], (196, 212, 228))
    p.fill([(34, 22), (46, 14), (62, 34), (48, 44)], GOLD)


def job_flask(p):
    p.fill([(36, 14), (60, 14), (60, 38), (84, 78), (78, 90), (18, 90), (12, 78), (36, 38)], LIT)
    p.fill([(32, 56), (64, 56), (76, 77), (72, 82), (24, 82), (20, 77)], (62, 196, 178), True)
    p.fill([(30, 6), (66, 6), (66, 16), (30, 16)], LEATHER)
    for x, y, r in ((40, 70, 5), (56, 66, 4)):
        disc(p, x, y, r, (196, 250, 236))


def job_helmet(p):
    """The helmet of a soldier with its strap and a star."""
    stroke(p, (22, 58), (42, 86), 7, LEATHER)
    stroke(p, (74, 58), (54, 86), 7, LEATHER)
    stroke(p, (40, 86), (56, 86), 8, LEATHER)
    p.fill([(48 + 38 * math.cos(a / 20 * math.pi), 54 - 44 * math.sin(a / 20 * math.pi)) for a in range(21)], (146, 170, 92))
    p.fill([(6, 50), (90, 50), (94, 64), (80, 62), (16, 62), (2, 64)], (172, 194, 112))
    p.fill(star_at(48, 35, 14, 6), (255, 218, 104), True)


def job_march(p):
    """The arrow that marks the player's troops on the map, and the path behind it."""
    for x, y, size in ((14, 86, 6), (29, 70, 7.5)):
        disc(p, x, y, size, IVORY)
    at = lambda along, aside: (48 + (along - aside) * 0.707, 48 - (along + aside) * 0.707)
    p.fill([at(54, 0), at(-22, 34), at(-6, 0), at(-22, -34)], (250, 196, 78))
    p.fill([at(54, 0), at(-22, -34), at(-6, 0)], (255, 228, 146), True)


def job_medal(p):
    for side in (-1, 1):
        p.fill([(48 + side * 6, 40), (48 + side * 14, 4), (48 + side * 38, 4), (48 + side * 24, 46)], (206, 72, 60))
    disc(p, 48, 60, 32, GOLD)
    p.fill(star_at(48, 61, 24, 10), (255, 244, 196))


def tent(p):
    """The tent of a raid, with a red flag."""
    stroke(p, (48, 4), (48, 30), 7, (222, 232, 242))
    p.fill([(50, 2), (84, 13), (50, 24)], (236, 76, 60))
    p.fill([(48, 24), (94, 90), (2, 90)], (240, 206, 140))
    p.fill([(48, 46), (64, 90), (32, 90)], (74, 54, 40))


def pick(p):
    """The pick of a mine."""
    stroke(p, (12, 90), (66, 30), 13, (206, 140, 76))
    arc = [(math.radians(48 + 6 * i), 18 * math.cos(math.radians(9 * i)) + 2) for i in range(-10, 11)]
    at = lambda angle, r: (34 + r * math.cos(angle), 64 - r * math.sin(angle))
    p.fill([at(angle, 56) for angle, _ in arc] + [at(angle, 56 - width) for angle, width in reversed(arc)], (222, 232, 242))


JOBS = {'Build': carved(job_hammer), 'Research': carved(job_flask), 'Training': carved(job_helmet), 'March': carved(job_march),
        'Hero': carved(job_medal), 'Raid': carved(tent), 'Mine': carved(pick)}


def broad_shield(p):
    """A large shield with a silver rim."""
    outline = lambda by: [(48 + x * by, 48 + (y - 48) * by) for x, y in ((0, 2), (40, 14), (40, 46), (28, 74), (0, 94), (-28, 74),
                                                                         (-40, 46), (-40, 14))]
    p.fill(outline(0.94), (222, 232, 242))
    p.fill(outline(0.72), (44, 104, 204))
    p.fill([point for point in outline(0.72) if point[0] <= 48], (92, 164, 248), True)


def field_glass(p):
    """Binoculars, whose lenses look at the viewer."""
    p.fill([(36, 26), (60, 26), (60, 58), (36, 58)], (150, 120, 66))
    for side in (-1, 1):
        at = lambda x: 48 + side * x
        p.fill([(at(12), 8), (at(32), 8), (at(32), 20), (at(12), 20)], (250, 226, 150))
        p.fill([(at(9), 20), (at(34), 20), (at(46), 58), (at(4), 58)], (226, 182, 92))
        disc(p, at(25), 64, 23, (250, 226, 150))
        disc(p, at(25), 64, 16.5, (40, 128, 178))
        disc(p, at(25) - 5, 59, 7, (190, 244, 255))


# The icons of the troops' properties.
STATS = {'Attack': CARTRIDGE, 'Defence': flat(broad_shield), 'Recon': flat(field_glass), 'Speed': flat(speed), 'Load': solid(sack),
         'Upkeep': solid(ration)}
# The icons of equipment by its group, and the icons of the commander's skills by their effects.
EQUIPMENT = [solid(gun), CAP, SHIELD, solid(vest), solid(glove), solid(boots), solid(jewel)]
SKILLS = [REWARDS['Skill'], solid(boots), soldier, REWARDS['Money'], MICROSCOPE, GEAR, HAMMER, PIN, REWARDS['Jade'], EXPERIENCE,
          CHEST]
