"""The danger behind the heroes of the title screen: a burning city and an enormous beast."""

import numpy as np

from . import clay
from .clay import ball, curve, join, length, limb, rope, turned
from .paint import put, smaller, spread
from .solid import light, noise, speckle

WIDTH, HEIGHT, SIDE = 1640, 760, 280  # a phone shows the middle; the sides fade out in wider windows
UNIT, MIDDLE, UP = 132, 540, 345  # the size and the place of the beast
DECK = 490  # the upper edge of the platform's picture
ABOVE, BELOW = 2.6, 2.95  # how far the picture of the beast reaches above and below the middle of its head
NECK = 0.3  # how much lower the body and the arms are, so that the jaw is above the platform


class Firelight(clay.Lamps):
    """The light on the heroes is also on the beast. The fire in the city lights it from below."""
    sun, shine = (-0.5, 0.62, 0.6), (1.25, 0.86, 0.66)
    sky, floor = (0.36, 0.3, 0.56), (1.0, 0.34, 0.14)
    back, rim = (0.0, 0.4, -0.9), (10.0, 3.9, 1.0)
    front = (0.2, 0.16, 0.26)


def bumps(p, size):
    """Returns the heights of round bumps on the skin, from 0 to 1."""
    p = p.astype(np.float32) / size
    base, near = np.floor(p), 9.0
    for corner in np.ndindex(3, 3, 3):
        cell = base + np.reshape(corner, (3, 1)).astype(np.float32) - 1
        key = speckle(cell[0] * 12.9898 + cell[1] * 78.233 + cell[2] * 37.719)
        near = np.minimum(near, length(*(cell + 0.2 + 0.6 * np.stack([key, speckle(key * 91.7), speckle(key * 47.3)]) - p)))
    return np.sqrt(np.clip(1 - (near / 0.46) ** 2, 0, 1))


class Giant:
    """A beast with horns that climbs onto the platform. Fire glows in its mouth and below its plates. The middle of its head is
    the origin."""
    # the shoulder, the elbow, the wrist and the middle of each hand, and the angle of the hand
    arms = (((-1.95, -0.5, -0.8), (-3.2, 0.02, -0.5), (-2.98, -0.95, 0.3), (-2.8, -1.26, 0.5), -0.42),
            ((1.95, -0.5, -0.8), (3.3, 0.1, -0.5), (3.4, -1.1, 0.3), (3.24, -1.46, 0.5), 0.42))
    horns, thick = ((0.55, 0.75, -0.1), (1.55, 0.55, -0.3), (2.35, 0.9, 0.0), (1.75, 1.62, 0.4)), 0.31  # the curve of the left horn
    tones = {'hide': (122, 56, 100), 'horn': (222, 166, 120), 'claw': (92, 62, 72), 'fire': (255, 116, 30), 'eye': (255, 206, 60),
             'tooth': (255, 250, 196), 'mouth': (200, 60, 50)}

    def __init__(self, has_body=True):
        """Without `has_body`, only the arms are drawn."""
        self.has_body = has_body

    def parts(self, p):
        found = {name: 9 + 0 * p[0] for name in ('hide', 'horn', 'claw', 'fire', 'eye', 'tooth', 'mouth')}
        low = p + np.array((0, NECK, 0)).reshape((3,) + (1,) * (p.ndim - 1))
        if self.has_body:
            s = np.stack([np.abs(p[0]), low[1], p[2]])
            body = join(ball(low, (0, -2.1, -0.9), (2.0, 1.4, 0.8)), ball(s, (1.0, -0.75, -0.95), (0.95, 0.62, 0.6)), 0.4)
            found['hide'] = join(body, ball(s, (1.95, -0.55, -0.8), (0.74, 0.7, 0.66)), 0.25)
            for a, b, long in ((1.05, -0.35, 0.75), (1.5, -0.1, 0.7), (1.98, 0.0, 0.62), (2.42, -0.12, 0.45)):
                spike = rope(s, curve([(a, b - 0.15, -1.0), (a + 0.1, b + 0.5 * long, -1.05), (a + 0.42, b + long, -1.1)], 4), 0.17, 0.01)
                found['horn'] = np.minimum(found['horn'], spike)
            for name, distance in clay.within(p, (0, 0.4, 0.2), 2.6, self.head).items():
                found[name] = np.minimum(found[name], distance)
        for side, arm in zip((-1, 1), self.arms):
            for name, distance in clay.within(low, (side * 2.95, -0.85, -0.1), 2.0, lambda p: self.arm(p, side, *arm)).items():
                found[name] = join(found[name], distance, 0.2) if name == 'hide' else np.minimum(found[name], distance)
        return found

    @staticmethod
    def arm(p, side, shoulder, elbow, wrist, hand, turn):
        """An arm whose hand holds on to an edge."""
        between = lambda a, b, part: np.add(a, np.subtract(b, a) * part)
        hide = join(limb(p, shoulder, elbow, 0.52, 0.33), ball(p, between(shoulder, elbow, 0.45), (0.62, 0.5, 0.5)), 0.2)
        hide = join(hide, limb(p, elbow, wrist, 0.36, 0.25), 0.08)
        hide = join(hide, ball(p, between(elbow, wrist, 0.36), (0.46, 0.5, 0.44)), 0.15)
        horn = np.minimum.reduce([limb(p, between(elbow, wrist, part), np.add(between(elbow, wrist, part), (side * far, 0.3 * far, -0.1)), r, 0.01)
                                  for part, far, r in ((0, 0.7, 0.24), (0.34, 0.66, 0.17), (0.62, 0.48, 0.13))])
        q = turned(p - np.array(hand)[:, None], (0, 1), turn)
        hide = join(hide, limb(q, (0, 0.3, -0.2), (0, 0.08, 0.05), 0.3, 0.32), 0.15)
        hide = join(hide, ball(q, (0, 0.06, 0.08), (0.6, 0.27, 0.32)), 0.12)
        claw = 9 + 0 * p[0]
        for off, long in ((-0.47, 0.84), (-0.16, 1.0), (0.16, 1.03), (0.47, 0.9)):
            # Each finger has two joints and is thinner between them.
            a, b, c, d = ((off, 0.04, 0.26), (1.16 * off, -0.02 + 0.03 * long, 0.62), (1.3 * off, -0.34 * long, 0.74),
                          (1.36 * off, -0.56 * long, 0.72))
            finger = np.minimum.reduce([limb(q, a, b, 0.15, 0.12), limb(q, b, c, 0.125, 0.1), limb(q, c, d, 0.105, 0.085)])
            for joint, r in ((a, 0.19), (b, 0.165), (c, 0.135)):
                finger = join(finger, ball(q, joint, r), 0.05)
            hide = join(hide, finger, 0.05)
            claw = np.minimum(claw, rope(q, curve([np.add(d, (0, 0.06, 0.03)), (1.4 * off, -0.78 * long, 0.86), (1.36 * off, -1.0 * long, 0.62)], 5),
                                         0.105, 0.01))
        thumb = -side * 0.78, -0.22, 0.4
        hide = join(hide, rope(q, [(-side * 0.35, 0.08, 0.1), (-side * 0.7, 0.04, 0.35), thumb], 0.17, 0.1), 0.07)
        claw = np.minimum(claw, rope(q, [thumb, (-side * 0.78, -0.42, 0.46), (-side * 0.7, -0.6, 0.4)], 0.1, 0.01))
        return {'hide': hide, 'horn': horn, 'claw': claw}

    def head(self, p):
        p = turned(p, (1, 2), -0.12)
        x, y, z = p
        s = np.stack([np.abs(x), y, z])
        skull = join(ball(p, (0, 0.3, -0.1), (0.92, 0.78, 0.85)), ball(p, (0, 0.02, 0.75), (0.56, 0.34, 0.6)), 0.22)
        skull = join(skull, ball(s, (0.25, 0.16, 1.18), (0.17, 0.13, 0.16)), 0.16)
        skull = join(skull, limb(s, (0.1, 0.29, 1.02), (0.9, 0.79, 0.48), 0.16, 0.2), 0.06)
        skull = join(skull, limb(s, (0.5, 0.02, 0.85), (0.98, 0.16, 0.25), 0.1, 0.16), 0.1)
        skull = join(skull, ball(s, (0.78, -0.12, 0.3), (0.25, 0.42, 0.4)), 0.12)
        skull = join(skull, limb(p, (0, 0.42, 0.98), (0, 1.0, 0.4), 0.11, 0.15), 0.08)
        jaw = join(limb(s, (0.74, -0.35, 0.2), (0.36, -1.02, 0.72), 0.2, 0.16), ball(p, (0, -1.1, 0.78), (0.44, 0.16, 0.3)), 0.12)
        horns = rope(s, curve(self.horns, 16), self.thick, 0.02)
        spikes = [limb(s, (0.85, 0.05, 0.05), (1.45, 0.12, -0.2), 0.17, 0.01), limb(s, (0.8, -0.4, 0.1), (1.25, -0.62, -0.1), 0.14, 0.01),
                  limb(p, (0, 0.95, 0.3), (0, 1.5, 0.1), 0.17, 0.01), limb(s, (0.34, 0.95, 0.1), (0.42, 1.4, -0.1), 0.14, 0.01),
                  limb(s, (0.22, -1.15, 0.9), (0.26, -1.5, 1.0), 0.1, 0.01),
                  limb(s, (0.56, 0.6, 0.78), (0.64, 0.92, 0.92), 0.1, 0.01), limb(s, (0.9, 0.74, 0.5), (1.24, 1.06, 0.5), 0.2, 0.01),
                  limb(s, (0.62, -0.68, 0.5), (0.86, -0.86, 0.62), 0.09, 0.01)]
        teeth = [limb(s, (a, -0.2, c), (0.96 * a, -0.2 - long, c + 0.03), 0.5 * long ** 0.5 * 0.3, 0.015)
                 for a, c, long in ((0.1, 1.2, 0.2), (0.34, 1.08, 0.46), (0.5, 0.8, 0.24))]
        teeth += [limb(s, (a, -0.98, c), (a, -0.98 + long, c), 0.1, 0.015) for a, c, long in ((0.3, 0.92, 0.4), (0.1, 1.0, 0.17), (0.47, 0.66, 0.22))]
        return {'hide': np.minimum(skull, jaw), 'horn': np.minimum.reduce([horns, *spikes]), 'tooth': np.minimum.reduce(teeth),
                'fire': ball(p, (0, -0.6, 0.15), (0.62, 0.55, 0.35)), 'eye': ball(s, (0.46, 0.36, 0.72), (0.25, 0.19, 0.17)),
                'mouth': ball(p, (0, -0.95, 0.6), (0.3, 0.14, 0.4))}

    @staticmethod
    def skin(p, tone):
        """Returns the colours of the skin. The arms and the back have large round bumps. The head and the hands are smooth."""
        high = bumps(p, 0.4)
        slope = high - bumps(p + np.array((-0.02, 0.04, 0.01))[:, None], 0.4)
        share = np.clip((length(p[0], p[1] - 0.1, p[2] - 0.3) - 1.2) / 0.3, 0, 1) * np.clip((p[1] + 1.2) / 0.3, 0, 1)
        return tone * (1 + share * (0.3 * high + np.clip(1.3 * slope, -0.35, 0.5)))[:, None]

    def color(self, world, found):
        names, near = list(found), np.argmin(np.stack(list(found.values())), 0)
        colors = np.array([light(self.tones[name]) for name in names])
        glow = np.array([{'fire': 1.6, 'eye': 2.6, 'tooth': 0.3, 'mouth': 0.4}.get(name, 0) for name in names])
        x, y, z = world
        color = colors[near]
        shine = glow[near][:, None] * color
        is_hide = near == names.index('hide')
        color[is_hide] = self.skin(world[:, is_hide], colors[names.index('hide')])
        # The nostrils are dark.
        nostril = limb(np.stack([np.abs(x), y]), (0.18, -0.08), (0.31, 0.0), 0.04, 0.06)
        color = color * np.where(is_hide & (z > 1), np.clip(nostril / 0.03, 0.02, 1), 1)[:, None]
        # Horns have rings.
        is_horn = near == names.index('horn')
        ring = np.sin(22 * length(np.abs(x) - 0.4, y - 0.7, z)) * 0.5 + 0.5
        color = np.where(is_horn[:, None], color * (0.78 + 0.22 * ring)[:, None], color)
        # The pupils are narrow and look down to the heroes. The eyes are red at their edges.
        deep = np.clip((y + 0.95) / 0.7, 0, 1)[:, None]  # the fire is darker at the palate
        flames = light((255, 170, 60)) * (1 - deep) + light((170, 36, 22)) * deep
        across, up = np.abs(x) - 0.46, y - 0.3
        rim = np.clip(length(across / 0.25, up / 0.2) ** 2, 0, 1)[:, None]
        eye = colors[names.index('eye')] * (1 - rim) + light((255, 96, 20)) * rim
        eye = eye * np.clip((length(across / 0.42, up) - 0.13) / 0.03, 0.02, 1)[:, None]
        for part, tone in (('fire', flames), ('eye', eye)):
            here = (near == names.index(part))[:, None]
            color, shine = np.where(here, tone, color), np.where(here, tone * glow[names.index(part)], shine)
        gloss = np.array([{'hide': 0.12, 'horn': 0.25, 'claw': 0.5, 'tooth': 0.3}.get(name, 0) for name in names])
        return color, gloss[near], 0 * near, shine


def giant(unit, fine=2, **more):
    """Draws the beast. `ABOVE` and `BELOW` are the limits of the picture."""
    across, down = ((np.arange(round((start + end) * unit) * fine) + 0.5) / unit / fine - start for start, end in ((4.2, 4.2), (ABOVE, BELOW)))
    u, v = np.meshgrid(across, -down)
    seen, met = clay.show(Giant(**more), np.stack([u, v, 0 * u + 3]), (0, 0, -1), Firelight, 6)
    seen = seen / (1 + 0.2 * seen.max(-1, keepdims=True))
    whole = np.zeros((len(met), 4))
    whole[met, :3], whole[met, 3] = np.clip(seen, 0, 1) ** (1 / 2.2) * 255, 255
    return smaller(whole.reshape(*u.shape, 4), fine).astype(float)


def hazy(drawn):
    """Adds dark haze to the picture of the beast, so that the heroes stand out. It is very thin before the head. The eyes, the
    teeth and the fire shine through it. The beast has sharp edges, like the heroes."""
    drawn[..., :3] = np.clip(drawn[..., :3] + 0.7 * (drawn[..., :3] - spread(drawn[..., :3], 2)), 0, 255)
    v, u = np.mgrid[:drawn.shape[0], :drawn.shape[1]] / UNIT
    u, v = np.abs(u - u.max() / 2), ABOVE - v
    aside = np.clip((u - 1) / 0.6, 0, 1)
    bright = np.maximum(np.clip((drawn[..., 1] - 140) / 60, 0, 1), np.exp(-(u / 0.5) ** 4 - ((v + 0.62) / 0.55) ** 4))
    haze = (0.04 * (1 - bright) * (1 - aside) + 0.24 * (1 - 0.3 * bright) * aside)[..., None]
    return np.concatenate([drawn[..., :3] * (1 - haze) + np.array((60, 30, 60)) * haze, drawn[..., 3:]], 2)


def arms():
    """Draws the parts of the arms that are in front of the city. The picture is as large as that of the beast."""
    drawn = hazy(giant(UNIT, has_body=False))
    v, u = np.mgrid[:drawn.shape[0], :drawn.shape[1]] / UNIT
    u, v = np.abs(u - u.max() / 2), ABOVE - v
    drawn[..., 3] *= np.clip(np.maximum((u - 2.5) / 0.2, (-1 - NECK - v) / 0.1), 0, 1)
    return drawn


def grip(platform):
    """Puts the hands of the beast and their shadows on the picture of the platform."""
    hands = np.zeros(platform.shape)
    drawn = arms()
    put(hands, drawn, MIDDLE - drawn.shape[1] // 2, UP - round(ABOVE * UNIT) - DECK)
    dark = sum(np.roll(hands[..., 3], (y, x), (0, 1)) for y in range(2, 20, 3) for x in range(-4, 14, 3)) / 36 / 255
    whole = platform.astype(float)
    whole[..., :3] *= 1 - 0.75 * dark[..., None]
    # The fire in the mouth lights the platform.
    y, x = np.mgrid[:whole.shape[0], :whole.shape[1]]
    lit = np.exp(-((x - MIDDLE) / 230) ** 2 - ((y - 10) / 130) ** 2)[..., None]
    whole[..., :3] = np.minimum(whole[..., :3] * (1 + lit * (0.8, 0.28, -0.3)) + lit * (44, 20, 0), 255)
    put(whole, hands, 0, 0)
    return np.round(whole).astype(np.uint8)


def clouds(x, y):
    """Returns billowing random values from about 0 to 1."""
    return sum(noise(x + 7 * i, y - 3 * i, scale=2.0 ** i) / 2 ** (i + 1) for i in range(5)) * 1.03


def soft(part):
    """Returns a value that starts and ends slowly when `part` goes from 0 to 1."""
    return part * part * (3 - 2 * part)


class Canvas:
    """Collects layers of colour, from the farthest to the nearest."""
    def __init__(self):
        self.y, self.x = np.mgrid[:HEIGHT, :WIDTH].astype(float)
        self.x -= SIDE
        self.color, self.alpha = np.zeros((HEIGHT, WIDTH, 3)), np.zeros((HEIGHT, WIDTH, 1))

    def add(self, color, alpha, here=slice(None)):
        alpha = np.clip(alpha, 0, 1)[..., None]
        whole = self.alpha[here] * (1 - alpha) + alpha
        color = self.color[here] * self.alpha[here] * (1 - alpha) + np.asarray(color, float) * alpha
        self.color[here], self.alpha[here] = color / np.maximum(whole, 1e-6), whole

    def glow(self, x, y, wide, high, color, alpha):
        self.add(color, alpha * np.exp(-((self.x - x) / wide) ** 2 - ((self.y - y) / high) ** 2))

    def smoke(self, x, y, high, wide, drift, alpha, seed):
        """A column of smoke. It is lit by the fire at its lower end."""
        low, top = min(int(y + high / 10), HEIGHT), max(int(y - high), 0)
        left, right = (int(np.clip(x + min(drift, 0) - 2 * wide, -SIDE, 1080 + SIDE)) + SIDE,
                       int(np.clip(x + max(drift, 0) + 2 * wide, -SIDE, 1080 + SIDE)) + SIDE)
        here = slice(top, low), slice(left, right)
        across, down = self.x[here], self.y[here]
        up = (y - down) / high
        rise = np.clip(up, 0, 1)
        middle = x + drift * rise ** 1.4 + 14 * np.sin(5 * rise + seed)
        off = (across - middle) / (wide * (0.24 + 1.1 * rise ** 0.8))
        a, b = across / 90 + seed * 3.1, down / 90 + seed
        puffs = clouds(a, b)
        # The puffs are brighter where they face the fire.
        relief = np.clip((puffs - clouds(a - 0.12, b + 0.16)) * 4 + 0.5, 0, 1)
        dense = np.clip((1 - off ** 2 + (puffs - 0.5) * 3.2) * 1.3, 0, 1) * np.clip(up * 14 + 0.4, 0, 1) * np.clip((1 - up) * 1.8, 0, 1)
        heat = np.exp(-3.2 * rise)[..., None]
        color = (np.array((52, 40, 56)) * (1 - heat) + np.array((150, 58, 34)) * heat) * (0.55 + 0.9 * relief[..., None])
        self.add(color, alpha * dense, here)

    def ruin(self, x, wide, top, seed):
        """A house whose upper floors are destroyed. Fire shines through some of its windows."""
        here = slice(max(top - 40, 0), 620), slice(int(x + SIDE), int(x + SIDE + wide))
        across, down = self.x[here] - x, self.y[here]
        torn = np.floor(noise(across / 11 + seed, 0 * across) * 5) * 9 + 5 * noise(across / 3 + seed, 0 * across)
        below = down - top - torn
        side = across > 0.68 * wide  # this side is away from the fire
        shade = np.clip((down - top) / 190, 0, 1)[..., None]
        color = np.where(side[..., None], (44, 28, 44), (74, 40, 48)) * (1 - shade) + np.array((138, 60, 42)) * shade
        column, row = np.floor(across / 13), np.floor((down - top) / 17)
        pane = (across % 13 > 4) & (across % 13 < 11) & ((down - top) % 17 > 5) & ((down - top) % 17 < 14) & (below > 8)
        burns = speckle(column * 7.1 + row * 3.3 + seed) < 0.3
        color = np.where((pane & burns)[..., None], (255, 164, 70), np.where(pane[..., None], color * 0.62, color))
        color = np.where(((below < 2.5) & (below > 0))[..., None], (255, 132, 62), color)  # the edge glows
        self.add(color, np.clip(below, 0, 1) * np.clip((605 - down) / 90, 0, 1), here)

    def spark(self, x, y, near):
        """A spark that flies away from the mouth of the beast and rises. `near` is from 0 to 1. Near sparks are larger."""
        here = slice(max(int(y) - 50, 0), int(y) + 50), slice(max(int(x) + SIDE - 50, 0), int(x) + SIDE + 50)
        way = np.array((x - MIDDLE, y - UP - 80)) / np.hypot(x - MIDDLE, y - UP - 80) + (0.2, -0.6)
        way *= (5 + 11 * near) / max(np.hypot(*way), 0.3)
        across, down = self.x[here] - x, self.y[here] - y
        part = np.clip((across * way[0] + down * way[1]) / (way @ way), -1, 1)  # -1 is the tail, 1 is the front
        front, size = (part + 1) / 2, 1.5 + 3.2 * near
        far = np.hypot(across - part * way[0], down - part * way[1]) / (size * (0.3 + 0.7 * front))
        high = np.clip((y - 60) / 130, 0, 1)  # sparks become weaker below the texts
        self.add((255, 118, 30), 0.5 * high * np.exp(-(far / 2.6) ** 2) * front, here)
        self.add((255, 214, 120), high * np.clip(1.4 - far, 0, 1) * (0.2 + 0.8 * front), here)

    def pixels(self):
        side = soft(np.clip((540 + SIDE - np.abs(self.x - 540)) / SIDE, 0, 1))
        alpha = self.alpha * (side * np.clip((HEIGHT - self.y) / 160, 0, 1))[..., None]
        return np.round(np.concatenate([self.color.clip(0, 255), alpha * 255], 2)).astype(np.uint8)


def siege():
    c, chance = Canvas(), np.random.RandomState(5)
    # The sky is brightest behind the head of the beast.
    for x, y, wide, high, color, alpha in (
            (540, 470, 760, 250, (206, 74, 38), 0.9), (540, 400, 470, 220, (255, 122, 44), 0.85), (540, 370, 330, 170, (255, 178, 82), 0.9),
            (540, 350, 230, 130, (255, 232, 160), 0.8)):
        c.glow(x, y, wide, high, color, alpha)
    c.smoke(-60, 520, 420, 70, -60, 0.85, 2.3)
    c.smoke(1140, 520, 420, 70, 60, 0.85, 1.3)
    c.alpha *= soft(np.clip(c.y / 190, 0, 1))[..., None]  # the sky fades out, but not the beast
    drawn = hazy(giant(UNIT))
    top, start = UP - round(ABOVE * UNIT), MIDDLE + SIDE - drawn.shape[1] // 2
    here = slice(top, min(top + drawn.shape[0], HEIGHT)), slice(start, start + drawn.shape[1])
    drawn = drawn[:HEIGHT - top]
    height = (UP - c.y[here]) / UNIT
    # Smoke hides its lower body, but not its jaw.
    beside = np.clip(np.abs(c.x[here] - MIDDLE) / UNIT / 0.3 - 2.4, 0, 1)
    fog = 0.85 * soft(np.clip((-0.3 - height) / 1.1, 0, 1))[..., None] * beside[..., None]
    c.add(drawn[..., :3] * (1 - fog) + np.array((176, 70, 38)) * fog, drawn[..., 3] / 255, here)
    for x, y, size, glow in ((-0.46, 0.3, 0.34, 0.4), (0.46, 0.3, 0.34, 0.4), (0, -0.6, 0.6, 0.3)):
        far = np.hypot(c.x - MIDDLE - x * UNIT, c.y - UP + y * UNIT) / (size * UNIT)
        c.color += glow * np.exp(-far ** 2)[..., None] * np.array((200, 100, 24))
    # The city burns: its fires glow behind the houses and light the smoke.
    c.glow(540, 590, 900, 70, (176, 70, 40), 0.6)
    for x, y, wide in ((-130, 520, 130), (70, 535, 110), (330, 500, 90), (760, 505, 90), (1010, 535, 110), (1210, 520, 130)):
        c.smoke(x, y, 210, 0.5 * wide, 40, 0.5, 0.01 * x + 7)
        c.glow(x, y, wide, 62, (255, 112, 36), 0.75)
        c.glow(x, y + 10, 0.5 * wide, 34, (255, 196, 96), 0.7)
    for x, high, drift in ((250, 190, -30), (400, 150, 20), (690, 150, -20), (850, 190, 30)):
        c.smoke(x, 570, high, 90, drift, 0.6, 0.02 * x)  # before the lower body of the beast
    for i, x in enumerate(range(-270, 1340, 66)):
        if abs(x - MIDDLE + 24) > 170:  # not before the jaw
            c.ruin(x + 9 * (i * 7 % 3), 50 + 8 * (i * 5 % 4), 455 + 14 * (i * 3 % 5), i + 1)
    # Smoke hides the ground.
    for i, x in enumerate((-190, 40, 1020, 1240)):
        c.smoke(x, 745, 215 + 30 * (i % 2), 130, 30, 0.95, 1.7 * i + 4)
    reach = arms()[:HEIGHT - top]  # over the city
    c.add(reach[..., :3], reach[..., 3] / 255, here)
    for x, y, near in zip(chance.uniform(-SIDE, 1080 + SIDE, 150), chance.uniform(70, 620, 150), chance.uniform(0, 1, 150) ** 4):
        if np.hypot(x - MIDDLE, y - UP - 20) > 165:  # not before the face of the beast
            c.spark(x, y, near)
    return c.pixels()
