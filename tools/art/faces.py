"""Portraits with head and shoulders. They are drawn by ray marching. x points to the right, y points up and z points to
the viewer. The centre of the head is the origin, and the radius of the head is about 1."""
import math

import numpy as np

from .paint import shade
from .solid import light, noise

SUN = np.array([-0.55, 0.55, 0.63])
RIM = np.array([0.8, 0.25, -0.55])


def length(x, y, z):
    return np.sqrt(x * x + y * y + z * z)


def ball(p, centre, radii):
    """Returns the approximate distance to an ellipsoid."""
    x, y, z = (p[i] - centre[i] for i in range(3))
    a, b, c = (radii,) * 3 if np.isscalar(radii) else radii
    near = length(x / a, y / b, z / c)
    steep = length(x / a ** 2, y / b ** 2, z / c ** 2)
    return near * (near - 1) / np.maximum(steep, 1e-6)


def limb(p, a, b, r, end=None):
    end = r if end is None else end
    way = [b[i] - a[i] for i in range(3)]
    off = [p[i] - a[i] for i in range(3)]
    part = np.clip(sum(o * w for o, w in zip(off, way)) / sum(w * w for w in way), 0, 1)
    return length(*(o - w * part for o, w in zip(off, way))) - (r + (end - r) * part)


def ring(p, centre, r, thick, flat=1.0):
    """Returns the distance to a ring around a vertical axis."""
    x, y, z = p[0] - centre[0], p[1] - centre[1], (p[2] - centre[2]) / flat
    return np.hypot(np.hypot(x, z) - r, y) - thick


def join(a, b, soft):
    part = np.clip(0.5 + 0.5 * (b - a) / soft, 0, 1)
    return b + (a - b) * part - soft * part * (1 - part)


def cut(a, b, soft):
    return -join(-a, b, soft)


SKIN = {'pale': (232, 184, 158), 'fair': (218, 164, 132), 'tan': (188, 132, 98), 'brown': (142, 92, 66), 'dark': (98, 64, 50)}
HAIR = {'black': (34, 30, 30), 'brown': (74, 50, 36), 'red': (140, 72, 36), 'blond': (190, 150, 92), 'grey': (140, 140, 142),
        'white': (206, 206, 204)}


class Head:
    """`wide` is the width of the jaw. A higher `age` adds wrinkles. `cut` can be bald, short, side, long, bun or bob.
    `hat` can be cap, beret, helmet, peak, headset or hood. `smile` goes from -1 to 1, and the teeth are visible from 0.7 on.
    A positive `brow` raises one eyebrow, and a negative one is a frown. `turn` is the angle of the head."""
    def __init__(self, skin='fair', hair='brown', cut='short', hat='', beard='', woman=False, wide=1.0, age=0.0, glasses=False,
                 eyes=(84, 108, 120), cloth=(84, 98, 66), trim=(222, 178, 62), turn=0.32, scar=False, rank=0, nose=1.0,
                 wall=(70, 88, 108), smile=0.0, brow=0.0):
        self.__dict__.update(locals())
        self.skin, self.hair = SKIN[skin], HAIR[hair]

    def bend(self, x):
        """Returns how much higher the mouth is at `x` than in its middle."""
        return self.smile * 1.5 * np.minimum(x * x, 0.07)

    def parts(self, p):
        """Returns the distances to all parts of the head, grouped by their material."""
        x, y, z = p
        s = (np.abs(x), y, z)
        jaw = self.wide * (0.9 if self.woman else 1.0)
        skull = ball(p, (0, 0.3, -0.08), (0.74, 0.78, 0.84))
        head = join(skull, ball(p, (0, -0.22, 0.14), (0.58 * jaw, 0.72, 0.62)), 0.22)
        head = join(head, limb(s, (0.0, -0.74, 0.46), (0.24 * jaw, -0.66, 0.36), 0.13 if self.woman else 0.17), 0.2)
        head = join(head, limb(s, (0.5 * jaw, -0.42, -0.02), (0.2, -0.72, 0.36), 0.1), 0.2)
        happy = max(self.smile, 0)
        head = join(head, ball(s, (0.38, -0.12 + 0.03 * happy, 0.5), 0.16 + 0.02 * happy), 0.2)
        if not self.woman:
            head = join(head, limb(s, (0.1, 0.2, 0.69), (0.42, 0.2, 0.52), 0.07), 0.1)
        head = cut(head, ball(s, (0.29, 0.06, 0.86), (0.17, 0.1, 0.17)), 0.12)
        tip = 0.1 * (0.82 if self.woman else 1) * self.nose
        nose = join(limb(p, (0, 0.14, 0.68), (0, -0.18, 0.9), 0.05, tip), ball(s, (0.085, -0.22, 0.8), 0.065 * self.nose), 0.06)
        head = join(head, nose, 0.07)
        full = 1.25 if self.woman else 1.0
        bent, broad = (x, y - self.bend(x), z), 1 + 0.2 * happy
        mouth = join(ball(bent, (0, -0.455, 0.725), (0.2 * broad, 0.04 * full, 0.09)), ball(bent, (0, -0.525, 0.715),
                     (0.165 * broad, 0.05 * full, 0.09)), 0.01)
        head = join(head, mouth, 0.03)
        head = join(head, ball(s, (0.74, 0.0, -0.05), (0.07, 0.19, 0.12)), 0.05)
        neck = 0.3 if self.woman else 0.4
        head = join(head, limb(p, (0, -0.5, -0.14), (0, -1.5, -0.26), neck), 0.16)
        found = {'skin': head}

        eye = ball(s, (0.285, 0.055, 0.575), 0.148)
        found['eye'] = eye
        lid = ball(s, (0.285, 0.06, 0.572), 0.167)
        opening = np.where(y > 0.05, 0.098 - (0.012 if self.woman else 0.03), 0.075)
        across = (s[0] - 0.285) / 0.17
        gap = np.abs(y - 0.045) - opening * np.sqrt(np.maximum(1 - across * across, 0)) * 0.95
        found['skin'] = np.minimum(found['skin'], np.maximum(lid, -gap))

        if self.cut != 'bald':
            curl = 0.011 * np.sin(x * 34 + 5 * np.sin(y * 6)) * np.sin(z * 17 + y * 11) + 0.012 * np.sin(x * 9 + y * 4 + 3 *
                    np.sin(z * 5))
            thick = {'short': 0.045, 'side': 0.1, 'bun': 0.06, 'bob': 0.12, 'long': 0.11}[self.cut]
            part = 0.07 * np.exp(-((x - 0.3) / 0.2) ** 2) * (self.cut in ('side', 'bob', 'long'))  # the parting of the hair
            cap = ball(p, (0, 0.33, -0.1), (0.75 + thick, 0.79 + thick * 1.25, 0.85 + thick)) + curl + part * (y > 0.6)
            # The hairline around the face and in front of the ears.
            high = 0.02 + 0.14 * (self.age > 0.5)
            face = (np.sqrt(np.abs(x / 0.63) ** 2.6 + np.abs((y - 0.04 - high) / 0.58) ** 2.6 + 1e-9) -
                    1) * 0.55 + 0.008 * np.sin(x * 31)
            hair = np.maximum(cap, -np.maximum(face, 0.0 - z))
            low = -0.1 if self.cut in ('short', 'side', 'bun') else -9
            hair = np.maximum(hair, low - y + np.where(z < -0.2, -0.4, 0))
            if self.hat not in ('', 'headset'):
                hair = np.maximum(hair, y - 0.45)
            if self.cut == 'bob':
                sides = np.maximum(ball(s, (0.5, -0.1, -0.2), (0.4, 0.85, 0.66)) + curl, -0.72 - y)
                hair = join(hair, np.maximum(sides, z - 0.34 + 0.9 * np.clip(0.62 - s[0], 0, 1)), 0.1)
            elif self.cut == 'long':
                hair = join(hair, ball(s, (0.52, -0.65, -0.28), (0.36, 1.0, 0.4)) + curl, 0.1)
            elif self.cut == 'bun' and not self.hat:
                hair = join(hair, ball(p, (0.0, 0.98, -0.55), 0.3) + curl, 0.05)
            found['hair'] = hair
        if self.beard:
            rough = 0.012 * np.sin(x * 37) * np.sin(y * 31 + z * 9)
            if self.beard == 'full':
                edge = y + 0.3 + 0.2 * np.maximum(0, 0.45 - s[0]) - 0.9 * np.clip(s[0] - 0.46, 0, 0.3)
                low = join(head + 0.01 - 0.075 * np.clip(-edge * 6, 0, 1), ball(p, (0, -0.76, 0.36), (0.28 * jaw, 0.2, 0.26)),
                           0.12) + rough
                region = np.maximum(edge, -0.12 - z)
                region = np.maximum(region, -1.0 - y)
                region = np.maximum(region, -(length(x / 0.2, (y + 0.49) / 0.075, 0) - 1) * 0.07)
                found['beard'] = np.maximum(low, region)
            if self.beard in ('moustache', 'full'):
                found['beard'] = np.minimum(found.get('beard', 9), limb(s, (0.03, -0.37, 0.8), (0.21, -0.43, 0.68), 0.055, 0.045) +
                                            rough)
        self.dress(p, s, found)
        self.cover(p, s, found)
        return found

    def dress(self, p, s, found):
        x, y, z = p
        wide = 1.28 if self.woman else 1.5
        body = join(ball(p, (0, -2.15, -0.3), (wide, 0.85, 0.62)), limb(s, (0.3, -1.32, -0.3), (wide - 0.25, -1.62, -0.35), 0.24),
                    0.25)
        body = join(body, ball(p, (0, -1.62, -0.1), (0.62, 0.4, 0.5)), 0.2)
        found['cloth'] = body
        around = np.abs(np.hypot(x, (z + 0.22) / 0.92) - (0.4 if self.woman else 0.48) + 0.1 * (y + 1.2)) - 0.045
        found['collar'] = np.maximum(around, np.abs(y + 1.2 + 0.28 * z) - 0.15)
        board = (x, (y + 1.35 + 0.27 * (s[0] - 0.7)) * 2.6, z)
        found['trim'] = limb((s[0], board[1], z), (0.72, 0, -0.22), (wide - 0.12, 0, -0.24), 0.17) / 2.6
        if self.rank:
            for i in range(self.rank):
                turn = 0.32 + 0.24 * i
                found['trim'] = np.minimum(found['trim'], ball(s, (0.53 * math.sin(turn), -1.24, 0.5 * math.cos(turn) - 0.2),
                                                               0.045))

    def cover(self, p, s, found):
        x, y, z = p
        hat = self.hat
        if hat in ('cap', 'peak'):
            top = ball(p, (0, 0.78, -0.1), (0.92, 0.34 if hat == 'peak' else 0.42, 1.0))
            band = np.maximum(ball(p, (0, 0.5, -0.08), (0.835, 2.0, 0.93)), np.abs(y - 0.56 - 0.1 * z) - 0.13)
            found['hat'] = np.maximum(join(top, band - 0.01, 0.05), 0.5 + 0.1 * z - y) if hat == 'cap' else np.maximum(top, 0.6 - y)
            found['band'] = band - 0.015
            brim = np.maximum(ball(p, (0, 0.28, 0.62), (0.74, 0.2, 0.66)), -ball(p, (0, 0.2, 0.6), (0.76, 0.2, 0.68)))
            found['brim'] = np.maximum(brim, 0.62 - z)
            found['trim'] = np.minimum(found['trim'], ball(p, (0, 0.66, 0.88), (0.1, 0.12, 0.07)))
        elif hat == 'beret':
            tilted = (x + 0.25 * (y - 0.6), y - 0.22 * x, z)
            found['hat'] = np.maximum(ball(tilted, (0.1, 0.72, -0.08), (1.0, 0.44, 0.98)), 0.42 - y - 0.02 * x)
            found['band'] = np.maximum(ball(p, (0, 0.34, -0.09), (0.8, 0.86, 0.9)), np.abs(y - 0.47) - 0.07)
            found['trim'] = np.minimum(found['trim'], ball(p, (-0.36, 0.66, 0.8), (0.1, 0.12, 0.08)))
        elif hat == 'helmet':
            found['hat'] = np.maximum(ball(p, (0, 0.36, -0.1), (0.95, 0.92, 1.04)),
                                      np.where(z > 0.15, 0.42, 0.42 - 0.55 * np.clip((0.15 - z) * 3, 0, 1)) - y)
            found['brim'] = np.maximum(np.abs(ball(p, (0, 0.36, -0.1), (0.975, 0.94, 1.07))) - 0.02,
                                       np.abs(y - np.where(z > 0.15, 0.43, 0.43 - 0.55 * np.clip((0.15 - z) * 3, 0, 1))) - 0.03)
            found['band'] = limb(s, (0.74, 0.1, 0.05), (0.34, -0.83, 0.3), 0.03)
        elif hat == 'mask':
            slit = np.maximum(np.abs(y - 0.08) - 0.15, np.maximum(s[0] - 0.52, -z))
            found['hat'] = np.maximum(found['skin'] - 0.03, -slit)
        elif hat == 'headset':
            found['band'] = np.maximum(np.abs(ball((x, y, (z + 0.08) / 1.0), (0, 0.34, 0), (0.93, 0.96, 3))) - 0.025,
                                       np.maximum(np.abs(z + 0.08) - 0.07, -0.05 - y))
            found['brim'] = np.minimum(ball(s, (0.84, 0.0, -0.05), (0.13, 0.24, 0.22)), limb(p, (-0.84, -0.1, 0.05),
                    (-0.34, -0.55, 0.74), 0.022))
            found['brim'] = np.minimum(found['brim'], ball(p, (-0.32, -0.55, 0.76), 0.06))
        if self.glasses:
            rim = np.hypot((s[0] - 0.29) / 1.0, (y - 0.04) / 0.8) - 0.2
            found['frame'] = np.maximum(np.abs(rim) - 0.02, np.abs(z - 0.83 + 0.35 * s[0] ** 2) - 0.025)
            found['frame'] = np.minimum(found['frame'], limb(s, (0.0, 0.08, 0.86), (0.1, 0.07, 0.84), 0.018))
            found['frame'] = np.minimum(found['frame'], limb(s, (0.48, 0.07, 0.74), (0.8, 0.06, 0.0), 0.018))

    def distance(self, p):
        return np.minimum.reduce(list(self.parts(p).values()))

    def color(self, p, found):
        x, y, z = p
        near = np.argmin(np.stack(list(found.values())), 0)
        names = list(found)
        color, gloss = np.zeros(x.shape + (3,)), np.full(x.shape, 0.05)
        tone = {'hair': self.hair, 'beard': shade(self.hair, 0.92), 'cloth': self.cloth, 'collar': shade(self.cloth, 0.72),
                'trim': self.trim if self.rank else shade(self.cloth, 0.6), 'hat': shade(self.cloth, 0.95),
                'band': shade(self.cloth, 0.5), 'brim': (34, 36, 40), 'frame': (40, 38, 40), 'skin': self.skin,
                'eye': (236, 232, 226)}
        for i, name in enumerate(names):
            here = near == i
            color[here] = light(tone[name])
            gloss[here] = {'brim': 0.5, 'trim': 0.5, 'eye': 0.9, 'skin': 0.12, 'hair': 0.12, 'frame': 0.4}.get(name, 0.03)
        skin, a = near == names.index('skin'), np.abs(x)
        blot = lambda cx, cy, rx, ry: np.exp(-((a - cx) / rx) ** 2 - ((y - cy) / ry) ** 2)
        red = 0.34 * blot(0.4, -0.16, 0.17, 0.15) + 0.3 * blot(0, -0.2, 0.12, 0.1) + 0.25 * blot(0.75, 0, 0.12, 0.2)
        at, broad = y - self.bend(x), 1 + 0.2 * max(self.smile, 0)
        full = 0.068 if self.woman else 0.055
        lips = np.clip(1.6 * np.exp(-((x / 0.2 / broad) ** 4) - ((at + 0.487) / full) ** 4), 0, 1) * (z > 0.6)
        lines = max(0.3 * self.age, 0.16 * self.smile)
        lines = lines * (np.exp(-((y + 0.3 + (a - 0.26) * 1.3) / 0.022) ** 2) * (np.abs(a - 0.28) < 0.1) * (z > 0.4)
                         + sum(np.exp(-((y - up + 0.05 * np.cos(x * 5)) / 0.012) ** 2) for up in (0.36, 0.45)) * (a < 0.36)
                         + np.exp(-((y + 0.085 - 0.15 * (a - 0.3) ** 2) / 0.014) ** 2) * (np.abs(a - 0.29) < 0.13))
        painted = color * (1 - np.stack([red * 0.1, red * 0.75, red * 0.75], -1))
        mouth = 0.55 * light((186, 74, 76)) + 0.45 * light(shade(self.skin, 0.8)) if self.woman else light(shade(self.skin,
                0.72)) * [1.05, 0.8, 0.82]
        painted = painted * (1 - lips[..., None]) + mouth * lips[..., None]
        seam = np.exp(-((at + 0.487 + 0.02 * np.cos(x * 16)) / 0.009) ** 2) * (a < 0.19 * broad) * (z > 0.6)
        painted *= (1 - 0.7 * seam - np.clip(lines, 0, 0.7))[..., None]
        if self.smile >= 0.7:
            high = 0.034 * np.sqrt(np.maximum(1 - (x / 0.19) ** 2, 0))
            teeth = np.clip((high - np.abs(at + 0.492)) / 0.012, 0, 1) * (z > 0.6)
            painted = painted * (1 - teeth[..., None]) + light((232, 226, 216)) * teeth[..., None]
        # Eyebrows and eyelashes.
        arch = 0.235 + 0.045 * np.sin((a - 0.1) / 0.36 * math.pi * 0.85) - (0.05 * np.clip(0.2 - a, 0, 1) if not self.woman else 0)
        arch = arch + (0.055 * self.brow * (x < 0) if self.brow > 0 else self.brow * (0.02 + 0.22 * np.clip(0.3 - a, 0, 1)))
        thick = (0.02 if self.woman else 0.036) * np.clip((0.5 - a) / 0.2, 0.3, 1)
        brow = np.clip(1.4 - np.abs(y - arch) / thick, 0, 1) * (a > 0.1) * (a < 0.48) * (z > 0.2)
        painted = painted * (1 - 0.85 * brow[..., None]) + light(shade(self.hair, 0.8)) * 0.85 * brow[..., None]
        across = (a - 0.285) / 0.17
        edge = 0.045 + np.sqrt(np.maximum(1 - across ** 2, 0)) * (0.082 if self.woman else 0.064)
        lash = np.clip(1.3 - np.abs(y - edge - 0.006) / (0.02 if self.woman else 0.012), 0, 1) * (np.abs(across) < 1) * (z > 0.5)
        painted *= (1 - 0.85 * lash)[..., None]
        if self.beard == 'stubble':
            shadow = 0.35 * np.clip((-0.28 - y) * 5, 0, 1) * (y > -0.95) * (z > -0.1)
            painted = painted * (1 - shadow[..., None]) + light(self.hair) * shadow[..., None]
        if self.scar:
            mark = np.exp(-(((x - 0.34) + 0.25 * (y + 0.1)) / 0.014) ** 2) * (y < 0.34) * (y > -0.36)
            painted = painted * (1 - 0.6 * mark[..., None]) + light((226, 150, 136)) * 0.6 * mark[..., None]
        color = np.where(skin[..., None], painted, color)
        eye = near == names.index('eye')
        # The eyes always look at the viewer, even if the head is turned.
        look = math.sin(self.turn) * 0.13
        off = np.hypot(np.where(x > 0, x - 0.285, x + 0.285) + look, y - 0.052)
        iris = np.where((off < 0.066)[..., None], light(self.eyes) * (0.55 + 6 * off[..., None]), color)
        iris = np.where((off < 0.03)[..., None], light((14, 14, 16)), iris)
        color = np.where(eye[..., None], iris * np.clip(1.15 - np.clip((y - 0.05) / 0.09, 0, 1), 0.35, 1)[..., None], color)
        cloth = np.isin(near, [names.index(n) for n in ('cloth', 'hat') if n in names])
        color = np.where(cloth[..., None], color * (0.92 + 0.16 * noise(x, y, z, scale=22))[..., None], color)
        if 'hair' in names:
            hair = near == names.index('hair')
            strands = 0.75 + 0.5 * noise(x * 3 + y * 0.4, z * 3 - x, scale=9)
            color = np.where(hair[..., None], color * strands[..., None], color)
        return color, gloss, skin

    def pixels(self, size=256, fine=2):
        count = size * fine
        # The picture shows everything from the top of the hat to the chest.
        line = ((np.arange(count) + 0.5) / count - 0.5) * 2.75
        u, v = np.meshgrid(line, -line - (0.0 if self.hat in ('cap', 'peak', 'helmet', 'beret') else 0.14))
        c, s, tilt = math.cos(self.turn), math.sin(self.turn), 0.04
        turned = lambda w: np.array([w[0] * c - w[2] * s, w[1], w[0] * s + w[2] * c])
        way = turned((0, -tilt, -1))
        way /= np.linalg.norm(way)
        starts = np.stack([u * c - 3 * s, v + 3 * tilt, u * s + 3 * c])
        far = np.zeros(u.shape)
        open_, met = np.ones(u.shape, bool), np.zeros(u.shape, bool)
        for _ in range(56):
            p = starts[:, open_] + way[:, None] * far[open_]
            step = self.distance(p)
            far[open_] += step * 0.82
            hit = step < 0.002
            places = np.nonzero(open_)
            met[places[0][hit], places[1][hit]] = True
            open_[places[0][hit | (far[open_] > 6)], places[1][hit | (far[open_] > 6)]] = False
            if not open_.any():
                break
        met |= open_ & (far < 5)
        p = starts[:, met] + way[:, None] * far[met]
        found = self.parts(p)
        color, gloss, skin = self.color(p, found)
        if self.hat == 'shadow':
            color, gloss, skin = light((84, 96, 108)) + 0 * color, 0 * gloss, skin & False
        e = 0.006
        normal = np.stack([self.distance(p + np.array(d)[:, None] * e) - self.distance(p - np.array(d)[:, None] * e)
                           for d in ((1, 0, 0), (0, 1, 0), (0, 0, 1))])
        normal /= np.maximum(np.linalg.norm(normal, axis=0), 1e-6)
        sun, rim = (turned(w / np.linalg.norm(w)) for w in (SUN, RIM))
        open_sky = np.ones(p.shape[1])
        for i, d in enumerate((0.04, 0.1, 0.22, 0.4)):
            open_sky -= (d - self.distance(p + normal * d)) * (0.9, 0.8, 0.6, 0.45)[i]
        open_sky = np.clip(open_sky, 0.12, 1)
        free, t = np.ones(p.shape[1]), np.full(p.shape[1], 0.05)
        for _ in range(14):
            near = self.distance(p + normal * 0.02 + sun[:, None] * t)
            free = np.minimum(free, 9 * near / t)
            t += np.clip(near, 0.03, 0.25)
        free = np.clip(free, 0, 1)
        facing = normal.T @ sun
        wrapped = np.where(skin, np.clip((facing + 0.22) / 1.22, 0, 1), np.clip(facing, 0, 1))
        lit = (wrapped * (0.15 * skin + (1 - 0.15 * skin) * free))[:, None] * np.array([1.72, 1.52, 1.28])
        # Light that shines through the skin is red.
        lit += (skin * np.exp(-((facing - 0.02) / 0.22) ** 2) * 0.16)[:, None] * np.array([1, 0.24, 0.14])
        sky = (open_sky * (0.6 + 0.4 * normal[1]))[:, None] * np.array([0.40, 0.46, 0.56])
        back = (np.clip(normal.T @ rim, 0, 1) ** 1.3 * open_sky)[:, None] * np.array([0.5, 0.66, 0.95])
        # A bright rim separates the hair and the shoulders from the wall.
        edge = np.clip(1 + normal.T @ way, 0, 1) ** 2.2 * np.clip(normal.T @ rim + 0.35, 0, 1) * np.where(skin, 0.4, 1)
        half = sun - way
        half /= np.linalg.norm(half)
        shine = (np.clip(normal.T @ half, 0, 1) ** np.where(gloss > 0.6, 90, 24) * gloss * free)[:, None] * np.array([1.5, 1.42,
                1.3])
        final = color * (lit + sky + back) + shine + edge[:, None] * np.array([0.34, 0.42, 0.52])
        wall = light(self.wall) * (0.34 + 0.8 * np.exp(-((u + 0.5) ** 2 + (v - 0.45) ** 2) / 1.5))[..., None]
        wall[met] = final
        wall = wall / (1 + 0.16 * wall.max(-1, keepdims=True))
        shown = np.clip(wall, 0, 1) ** (1 / 2.2) * 255
        return np.round(shown.reshape(size, fine, size, fine, 3).mean((1, 3))).astype(np.uint8)


ARMY, NAVY, DESERT, BLACK, GREY = (84, 98, 66), (62, 78, 108), (164, 140, 100), (52, 54, 60), (112, 116, 124)
STONE, SKY, EARTH, WINE, PINE, DUSK = (84, 92, 102), (70, 92, 122), (116, 92, 66), (108, 62, 64), (62, 92, 76), (90, 74, 112)
# The portraits by avatar: those that players can choose, the characters of the game and an unknown person.
PORTRAITS = {
    '1': Head('fair', 'brown', 'short', 'helmet', 'stubble', cloth=ARMY, wall=SKY), '2': Head('tan', 'black', 'bun', 'beret',
            woman=True, eyes=(92, 60, 36), cloth=ARMY, wall=EARTH),
    '3': Head('dark', 'black', 'bald', '', 'full', wide=1.08, eyes=(70, 44, 28), cloth=DESERT, wall=PINE),
    '4': Head('pale', 'red', 'bob', woman=True, eyes=(84, 140, 92), cloth=NAVY, wall=DUSK),
    '5': Head('fair', 'grey', 'side', '', 'moustache', age=1, cloth=NAVY, wall=STONE, rank=3), '6': Head('brown', 'black', 'long',
            'headset', woman=True, eyes=(80, 50, 30), cloth=BLACK, wall=SKY),
    '7': Head('tan', 'black', 'side', 'cap', wide=0.95, eyes=(70, 46, 30), cloth=ARMY, wall=WINE), '8': Head('fair', 'blond', 'bun',
            'cap', woman=True, eyes=(90, 130, 160), cloth=NAVY, wall=SKY),
    '9': Head('pale', 'black', 'short', '', 'stubble', glasses=True, wide=0.94, cloth=GREY, wall=PINE),
    '10': Head('dark', 'black', 'bob', woman=True, eyes=(70, 44, 28), cloth=DESERT, wall=EARTH, glasses=True),
    '11': Head('fair', 'red', 'side', 'beret', 'full', eyes=(90, 130, 100), cloth=BLACK, wall=WINE), '12': Head('brown', 'white',
            'short', 'peak', 'full', age=1, eyes=(80, 52, 34), cloth=GREY, wall=STONE, rank=3),
    'edifier': Head('fair', 'brown', 'long', 'headset', woman=True, eyes=(96, 132, 88), cloth=(176, 182, 188), wall=SKY),
    'enemy': Head('fair', 'black', 'bald', 'mask', eyes=(170, 150, 90), cloth=BLACK, wall=(120, 44, 38)),
    'unknown': Head(hat='shadow', cloth=GREY, wall=STONE)}
PORTRAITS['0'] = PORTRAITS['1']


# The generals by type number. The background and the uniform show their speciality. Hat and stars show their rank.
GENERALS = {
    1001: Head('fair', 'brown', 'short', 'cap', 'stubble', cloth=ARMY, wall=WINE, rank=2, scar=True),
    2001: Head('pale', 'grey', 'side', 'peak', 'full', age=1, cloth=ARMY, wall=SKY, rank=3),
    3001: Head('tan', 'black', 'bun', 'beret', woman=True, eyes=(84, 54, 34), cloth=BLACK, wall=STONE, rank=2),
    4001: Head('fair', 'red', 'short', 'helmet', '', cloth=DESERT, wall=EARTH, rank=1),
    5001: Head('brown', 'black', 'short', 'helmet', 'full', eyes=(80, 50, 32), cloth=DESERT, wall=PINE, rank=1),
    6001: Head('dark', 'black', 'bald', 'beret', 'moustache', eyes=(70, 44, 28), cloth=NAVY, wall=DUSK, rank=2),
    7001: Head('pale', 'blond', 'bob', 'cap', woman=True, glasses=True, cloth=NAVY, wall=PINE, rank=2),
    8001: Head('tan', 'brown', 'side', '', 'full', eyes=(84, 60, 40), cloth=(104, 66, 60), wall=WINE, rank=3),
    9001: Head('fair', 'blond', 'bun', '', woman=True, eyes=(96, 140, 160), cloth=(104, 66, 60), wall=PINE, rank=3),
    10000: Head('fair', 'brown', 'short', 'helmet', '', glasses=True, wide=0.95, cloth=GREY, wall=PINE, rank=1),
    11000: Head('brown', 'black', 'long', 'peak', woman=True, eyes=(84, 54, 34), cloth=GREY, wall=EARTH, rank=2),
    12000: Head('pale', 'white', 'side', '', '', age=1, glasses=True, cloth=GREY, wall=PINE, rank=4),
    13000: Head('dark', 'black', 'short', 'beret', 'full', eyes=(70, 44, 28), cloth=(116, 92, 62), wall=WINE, rank=2),
    14000: Head('tan', 'red', 'bob', 'helmet', woman=True, eyes=(90, 130, 90), cloth=(116, 92, 62), wall=STONE, rank=1),
    15000: Head('fair', 'grey', 'bald', 'peak', 'full', age=1, scar=True, cloth=BLACK, wall=EARTH, rank=5)}

# The smile, the eyebrows and the turn of each head, see `Head`.
MOODS = {
    '1': (0.5, 0, 0.3), '2': (0.9, 0, -0.34), '3': (-0.3, -0.7, 0.2), '4': (0.6, 0.8, -0.25), '5': (-0.5, -0.5, -0.36),
    '6': (0.8, 0, 0.34), '7': (0.6, 1, -0.3), '8': (0.9, 0, 0.22), '9': (0, 0.7, -0.3), '10': (0.9, 0, -0.2),
    '11': (0.4, -0.4, 0.34), '12': (0.4, 0.6, -0.32), 'edifier': (0.9, 0, 0.22), 'enemy': (0, -1, 0.32),
    1001: (0.4, 1, -0.3), 2001: (0, -0.6, 0.3), 3001: (0.4, 0.8, -0.34), 4001: (0.9, 0, 0.26), 5001: (0, -0.8, -0.26),
    6001: (0.5, 0, 0.34), 7001: (0.7, 0, -0.3), 8001: (-0.4, -0.7, 0.24), 9001: (0.5, 0.9, -0.34), 10000: (0.8, 0, 0.3),
    11000: (-0.2, -0.5, -0.26), 12000: (0.5, 0.5, 0.34), 13000: (0, -0.8, -0.34), 14000: (0.9, 0.4, 0.3), 15000: (-0.5, -1, -0.2)}
for person, mood in MOODS.items():
    head = (PORTRAITS | GENERALS)[person]
    head.smile, head.brow, head.turn = mood
