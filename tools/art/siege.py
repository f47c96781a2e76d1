"""The danger behind the heroes of the title screen: a burning city, searchlights and an enormous beast."""

import numpy as np

from . import clay
from .clay import ball, curve, join, length, limb, rope, turned
from .paint import smaller
from .solid import light, noise, speckle

WIDTH, HEIGHT, SIDE = 1640, 760, 280  # a phone shows the middle; the sides fade out in wider windows


class Firelight(clay.Lamps):
    """The beast is dark, because the burning sky is behind it."""
    sun, shine = (0.75, -0.3, 0.5), (0.35, 0.12, 0.06)
    sky, floor = (0.1, 0.08, 0.16), (0.4, 0.11, 0.04)
    back, rim = (0.5, 0.3, -1.0), (6.0, 2.4, 0.7)


class Giant:
    """A beast with horns and claws. Fire glows in its mouth and through the cracks of its hide. It is taller than the
    houses."""
    arms = (((-1.3, 0.35, 0), (-1.72, -0.62, 0.5), (-1.12, -1.2, 1.15)), ((1.3, 0.35, 0), (1.78, -0.6, 0.1), (1.6, -1.6, 0.5)))

    def parts(self, p):
        x, y, z = p
        s = np.stack([np.abs(x), y, z])
        hide = join(ball(p, (0, -0.1, 0), (1.15, 0.85, 0.8)), ball(p, (0, -1.2, 0), (0.8, 1.0, 0.62)), 0.4)
        hide = join(hide, ball(s, (0.48, -0.12, 0.5), (0.5, 0.4, 0.36)), 0.1)
        hide = join(hide, limb(p, (0, 0.4, 0.1), (-0.3, 0.85, 0.6), 0.56, 0.42), 0.25)
        horn = 9 + 0 * x
        for side, (shoulder, elbow, hand) in zip((-1, 1), self.arms):
            arm = join(ball(p, shoulder, (0.66, 0.6, 0.62)), limb(p, shoulder, elbow, 0.4, 0.28), 0.2)
            arm = join(arm, limb(p, elbow, hand, 0.3, 0.24), 0.08)
            arm = join(arm, ball(p, np.add(elbow, np.subtract(hand, elbow) * 0.35), 0.36), 0.1)
            arm = join(arm, ball(p, hand, (0.36, 0.28, 0.3)), 0.1)
            for i, off in enumerate((-0.42, -0.14, 0.14, 0.42)):
                knuckle, tip = np.add(hand, (0.75 * off, -0.16, 0.22)), np.add(hand, (1.15 * off, -0.5 + 0.3 * abs(off), 0.34))
                arm = join(arm, limb(p, knuckle, tip, 0.13, 0.11), 0.05)
                horn = np.minimum(horn, limb(p, tip, tip + (-0.25 * off, -0.42, -0.02), 0.1, 0.01))
            hide = join(hide, arm, 0.16)
            for i, (out, up, back) in enumerate(((-0.35, 0.45, -0.1), (0.05, 0.52, 0), (0.42, 0.34, 0.05))):
                root = np.add(shoulder, (side * out, up, back))
                horn = np.minimum(horn, limb(p, root, root + (side * (0.12 + 0.4 * out), 0.55 - 0.12 * i, -0.1), 0.16, 0.01))
            horn = np.minimum(horn, limb(p, elbow, np.add(elbow, (side * 0.45, 0.2, -0.2)), 0.16, 0.01))
        found = {'hide': hide, 'horn': horn, 'fire': 9 + 0 * x, 'eye': 9 + 0 * x, 'tooth': 9 + 0 * x}
        for name, distance in clay.within(p, (-0.36, 1.1, 0.9), 1.9, self.head).items():
            found[name] = np.minimum(found[name], distance)
        return found

    @staticmethod
    def spot(place):
        """Converts a point of the head to a point of the beast."""
        x, y, z = turned(turned(1.2 * np.array(place), (1, 2), 0.12), (0, 2), 0.42)
        return x - 0.36, y + 1.08, z + 0.9

    @staticmethod
    def head(p):
        p = turned(turned(p - np.array((-0.36, 1.08, 0.9))[:, None], (0, 2), -0.42), (1, 2), -0.12) / 1.2
        x, y, z = p
        s = np.stack([np.abs(x), y, z])
        skull = join(ball(p, (0, 0.1, -0.05), (0.48, 0.4, 0.52)), ball(p, (0, -0.03, 0.5), (0.32, 0.2, 0.42)), 0.16)
        skull = join(skull, ball(s, (0.15, 0.08, 0.82), (0.1, 0.09, 0.1)), 0.06)
        skull = join(skull, limb(s, (0.1, 0.2, 0.56), (0.46, 0.4, 0.2), 0.11, 0.13), 0.05)
        skull = join(skull, ball(s, (0.42, -0.16, 0.14), (0.15, 0.24, 0.24)), 0.08)
        jaw = join(limb(s, (0.36, -0.3, 0.05), (0.16, -0.6, 0.58), 0.13, 0.1), ball(p, (0, -0.62, 0.55), (0.24, 0.1, 0.22)), 0.1)
        horns = rope(s, curve([(0.3, 0.34, -0.05), (0.95, 0.12, -0.15), (1.06, 0.62, 0.0), (0.74, 0.92, 0.25)], 9), 0.2, 0.015)
        teeth = [limb(s, (a, -0.1, c), (a, -0.1 - long, c + 0.02), 0.07, 0.015)
                 for a, c, long in ((0.07, 0.84, 0.14), (0.21, 0.74, 0.27), (0.29, 0.54, 0.16))]
        teeth += [limb(s, (a, -0.56, c), (a, -0.56 + long, c), 0.06, 0.015)
                  for a, c, long in ((0.14, 0.68, 0.2),)]
        chin = [limb(s, (0.3, -0.45, 0.15), (0.52, -0.72, 0.0), 0.09, 0.01), limb(p, (0, 0.42, 0.2), (0, 0.78, 0.02), 0.12, 0.01)]
        found = {'hide': np.minimum(skull, jaw), 'horn': np.minimum.reduce([horns, *chin]), 'tooth': np.minimum.reduce(teeth),
                 'fire': ball(p, (0, -0.32, 0.25), (0.27, 0.22, 0.3)), 'eye': ball(s, (0.235, 0.16, 0.475), (0.11, 0.075, 0.1))}
        return {name: 1.2 * distance for name, distance in found.items()}

    def color(self, world, found):
        near = np.argmin(np.stack(list(found.values())), 0)
        colors = np.array([light(c) for c in ((34, 22, 34), (54, 34, 42), (255, 120, 30), (255, 214, 90), (255, 226, 180))])
        x, y, z = world
        a, b = x + 0.4 * z, y - 0.3 * z
        jagged = noise(2.3 * a, 2.9 * b) + 0.35 * noise(7 * a, 8 * b) + 0.12 * noise(19 * a, 21 * b) - 0.73
        # The fire is hottest in the chest.
        heat = np.exp(-(jagged / 0.035) ** 2) * np.exp(-length(x / 0.8, (y + 0.75) / 0.6) ** 2) * (near == 0)
        glow = np.array([0, 0, 2.2, 4.5, 0.5])[near][:, None] * colors[near] + 1.6 * heat[:, None] * light((255, 110, 34))
        return colors[near], np.array([0.05, 0.05, 0, 0, 0])[near], 0 * near, glow


def giant(unit, fine=2):
    """Draws the beast. Its centre is the middle of the picture."""
    line = (np.arange(round(5.2 * unit) * fine) + 0.5) / unit / fine - 2.6
    u, v = np.meshgrid(line, -line)
    seen, met = clay.show(Giant(), np.stack([u, v, 0 * u + 3]), (0, 0, -1), Firelight, 6)
    seen = seen / (1 + 0.2 * seen.max(-1, keepdims=True))
    whole = np.zeros((len(met), 4))
    whole[met, :3], whole[met, 3] = np.clip(seen, 0, 1) ** (1 / 2.2) * 255, 255
    return smaller(whole.reshape(*u.shape, 4), fine).astype(float)


def clouds(x, y):
    """Returns billowing random values from about 0 to 1."""
    return sum(noise(x + 7 * i, y - 3 * i, scale=2.0 ** i) / 2 ** (i + 1) for i in range(5)) * 1.03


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

    def beam(self, x, y, lean, wide, alpha):
        """A searchlight that points to the sky."""
        up = y - self.y
        off = np.abs(self.x - x - lean * up) / (5 + wide * np.maximum(up, 0))
        self.add((196, 214, 255), alpha * np.clip(1.25 - off, 0, 1) ** 1.5 * (up > 0) * np.exp(-up / 420) *
                 np.clip(self.y / 160, 0, 1))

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

    def fire(self, x, y, size, seed):
        """Flames with a yellow core."""
        self.glow(x, y - 0.3 * size, 3 * size, 2.2 * size, (255, 120, 40), 0.55)
        here = slice(max(int(y - 2 * size), 0), int(y + size)), slice(max(int(x + SIDE - 2 * size), 0), int(x + SIDE + 2 * size))
        across, down = (self.x[here] - x) / size, (y - self.y[here]) / size
        lick = (noise(across * 1.9 + seed, down * 1.5 + seed) - 0.5) * 1.2 * np.clip(down, 0, 2)
        flames = np.maximum.reduce([0.5 * part * np.clip(1 - np.abs(down - 0.1) / np.where(down > 0.1, 1.5 * part, 0.3), 0, 1) ** 0.8 -
                                    np.abs(across + off + lick) for off, part in ((-0.46, 0.62), (0, 1), (0.44, 0.74))])
        for edge, color in ((0.0, (236, 74, 26)), (0.1, (255, 140, 36)), (0.22, (255, 222, 120))):
            self.add(color, (flames - edge) * 0.2 * size, here)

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

    def pixels(self):
        soft = lambda part: part * part * (3 - 2 * part)
        side = soft(np.clip((540 + SIDE - np.abs(self.x - 540)) / SIDE, 0, 1))
        ends = soft(np.clip(self.y / 190, 0, 1)) * np.clip((HEIGHT - self.y) / 160, 0, 1)
        alpha = self.alpha * (side * ends)[..., None]
        return np.round(np.concatenate([self.color.clip(0, 255), alpha * 255], 2)).astype(np.uint8)


def siege():
    c, chance = Canvas(), np.random.RandomState(5)
    unit, middle, up = 124, 194, 386
    c.glow(190, 430, 400, 230, (232, 92, 40), 0.85)
    c.glow(980, 440, 380, 170, (220, 92, 46), 0.65)
    for x, y, lean, wide, alpha in ((640, 580, 0.1, 0.06, 0.42), (1060, 620, -0.3, 0.07, 0.5)):
        c.beam(x, y, lean, wide, alpha)
    c.smoke(1000, 490, 420, 70, 60, 0.85, 2.3)
    # The sky is brightest behind the head of the beast.
    for wide, high, color, alpha in ((370, 240, (255, 122, 44), 0.8), (280, 190, (255, 176, 80), 0.9), (200, 140, (255, 232, 160), 0.85)):
        c.glow(middle - 20, up - 130, wide, high, color, alpha)
    for x, y, size in zip(chance.uniform(-SIDE, 1080 + SIDE, 110), chance.uniform(60, 680, 110), chance.uniform(1.2, 3.2, 110)):
        here = slice(max(int(y) - 12, 0), int(y) + 12), slice(max(int(x) + SIDE - 12, 0), int(x) + SIDE + 12)
        far = np.hypot(c.x[here] - x, c.y[here] - y)
        c.add((255, 150, 60), 0.3 * np.exp(-(far / size / 2) ** 2) + np.clip(size - far, 0, 1) * 0.9, here)
    drawn = giant(unit)
    # Some rays that pass close to the beast are lost. Their neighbours replace them.
    drawn = np.median([np.roll(drawn, (down, right), (0, 1)) for down in (-1, 0, 1) for right in (-1, 0, 1)], 0)
    top, start = up - drawn.shape[0] // 2, middle + SIDE - drawn.shape[1] // 2
    here = slice(top, top + drawn.shape[0]), slice(start, start + drawn.shape[1])
    places = across, height = (c.x[here] - middle) / unit, (up - c.y[here]) / unit
    color, alpha = drawn[..., :3], drawn[..., 3] / 255
    # The burning sky makes a bright edge around the beast.
    inner = np.minimum.reduce([np.roll(alpha, by, (0, 1)) for by in ((0, -4), (0, 3), (4, 0), (3, -3), (3, 3))])
    color = color + (np.array((255, 179, 71)) - color) * (alpha - inner).clip(0, 1)[..., None]
    fog = 0.7 * np.clip((-0.4 - height) / 1.5, 0, 1)[..., None]
    c.add(color * (1 - fog) + np.array((150, 58, 38)) * fog, alpha, here)
    for place, size, glow in (((0.235, 0.16, 0.475), 0.13, 0.7), ((-0.235, 0.16, 0.475), 0.13, 0.7), ((0, -0.35, 0.7), 0.3, 0.3)):
        x, y, _ = Giant.spot(place)
        c.glow(middle + x * unit, up - y * unit, size * unit, size * unit, (255, 170, 50), glow)
    c.glow(130, 560, 380, 60, (150, 62, 42), 0.7)
    for x, wide, top, seed in ((-250, 70, 470, 13), (-170, 80, 440, 1), (-84, 62, 480, 2), (-14, 66, 488, 3), (58, 54, 506, 4),
                               (168, 62, 490, 5), (236, 50, 506, 6), (806, 50, 480, 7), (862, 64, 444, 8), (946, 52, 484, 9),
                               (1010, 76, 432, 10), (1100, 60, 470, 11), (1172, 80, 450, 12), (1262, 70, 490, 14)):
        c.ruin(x, wide, top, seed)
    fires = (-100, 640, 46, 3), (14, 612, 60, 1), (158, 590, 44, 4), (905, 500, 30, 2), (1044, 560, 50, 6)
    for a, b, size, seed in fires:
        c.smoke(a, b - 0.6 * size, 5 * size, 1.1 * size, 1.2 * size, 0.75, seed)
    # One hand reaches into the city and is in front of the houses.
    _, elbow, hand = Giant.arms[0]
    near = np.minimum(limb(places, elbow[:2], hand[:2], 0.42), limb(places, hand[:2], (hand[0], -2.1), 0.6))
    c.add(color, alpha * np.clip(-near / 0.12, 0, 1) * np.clip((-0.5 - across) / 0.06, 0, 1), here)
    # Smoke hides the ground in front of the beast.
    for i, x in enumerate((-190, 330, -60, 200, 70)):
        c.smoke(x, 745, 215 + 30 * (i % 2), 130, 30, 0.95, 1.7 * i + 4)
    for fire in fires:
        c.fire(*fire)
    return c.pixels()
