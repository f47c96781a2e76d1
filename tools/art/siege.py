"""The danger behind the heroes of the title screen: a burning city, searchlights and an enormous war machine."""
import math

import numpy as np

from . import clay
from .clay import ball, both, box, join, length, limb, turned
from .paint import smaller
from .solid import light, noise, speckle

WIDTH, HEIGHT, SIDE = 1480, 900, 200  # a phone shows the middle; the sides fade out in wider windows


class Firelight(clay.Lamps):
    """The light of the burning city comes from below. The sky behind is red."""
    sun, shine = (0.75, -0.3, 0.5), (1.05, 0.4, 0.16)
    sky, floor = (0.13, 0.1, 0.2), (0.8, 0.25, 0.08)
    back, rim = (0.8, 0.35, -0.5), (5.0, 1.7, 0.6)


class Giant:
    """A war machine with horns and glowing eyes. It is as tall as the houses."""
    def parts(self, p):
        p = turned(p, (0, 2), -0.42)
        x, y, z = p
        s = np.stack([np.abs(x), y, z])
        torso = join(box(s, (0, 0.1, 0), (1.05, 0.62, 0.62), 0.24), box(s, (0, -0.9, 0), (0.62, 0.7, 0.46), 0.2), 0.2)
        plates = both(torso - 0.09, np.maximum(0.16 - s[0], np.abs(y - 0.18) - 0.42), 0.04)
        head = join(box(s, (0, 1.08, 0.42), (0.46, 0.36, 0.46), 0.16), box(s, (0, 0.78, 0.62), (0.34, 0.2, 0.4), 0.1), 0.06)
        brow = limb(s, (0.06, 1.12, 0.92), (0.5, 1.36, 0.72), 0.1, 0.13)
        horns = np.minimum(limb(s, (0.42, 1.3, 0.3), (0.95, 1.62, 0.3), 0.17, 0.12), limb(s, (0.95, 1.62, 0.3), (1.02, 2.25, 0.4),
                                                                                      0.12, 0.01))
        shoulder = both(ball(s, (1.55, 0.62, 0), (0.72, 0.62, 0.7)), 0.3 - y, 0.08)
        spikes = np.minimum.reduce([limb(s, (a, 1.0, c), (a + 0.22, 1.62 - 0.1 * i, c), 0.16, 0.01)
                                    for i, (a, c) in enumerate(((1.3, 0.1), (1.7, 0.1), (2.05, 0.1)))])
        arm = limb(s, (1.6, 0.4, 0), (2.0, -0.5, 0.25), 0.27, 0.24)
        fist = join(box(s, (2.05, -1.0, 0.5), (0.4, 0.5, 0.4), 0.12), limb(s, (2.0, -0.5, 0.25), (2.05, -0.9, 0.45), 0.34), 0.05)
        claws = np.minimum.reduce([limb(s, (2.05 + a, -1.45, 0.6), (2.0 + 1.3 * a, -1.95, 0.85), 0.13, 0.02) for a in (-0.25, 0, 0.25)])
        teeth = np.minimum.reduce([limb(s, (a, 0.72, 1.02), (a, 0.56, 1.04), 0.055, 0.01) for a in (0.07, 0.21)])
        return {'iron': np.minimum.reduce([torso, head, arm, fist]), 'plate': np.minimum.reduce([plates, brow, shoulder]),
                'horn': np.minimum.reduce([horns, spikes, claws, teeth]),
                'eye': limb(s, (0.13, 1.02, 0.87), (0.34, 1.12, 0.83), 0.075, 0.06),
                'core': np.minimum.reduce([box(s, (0, up, 0.62), (0.34, 0.045, 0.06), 0.02) for up in (0.3, 0.12, -0.06, -0.24)])}

    def color(self, world, found):
        near = np.argmin(np.stack(list(found.values())), 0)
        colors = np.array([light(c) for c in ((74, 66, 84), (116, 60, 62), (196, 178, 160), (255, 60, 30), (255, 110, 40))])
        glow = np.array([0, 0, 0, 3.2, 2.6])[near][:, None] * colors[near]
        return colors[near], np.array([0.3, 0.4, 0.3, 0, 0])[near], 0 * near, glow


def giant(unit, fine=2):
    """Draws the war machine. Its centre is the middle of the picture."""
    line = (np.arange(round(5.6 * unit) * fine) + 0.5) / unit / fine - 2.8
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
        here = slice(max(top - 40, 0), 560), slice(int(x + SIDE), int(x + SIDE + wide))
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
        self.add(color, np.clip(below, 0, 1) * np.clip((545 - down) / 90, 0, 1), here)

    def pixels(self):
        side = np.clip((540 + SIDE - np.abs(self.x - 540)) / SIDE, 0, 1)
        ends = np.clip(self.y / 120, 0, 1) * np.clip((HEIGHT - self.y) / 160, 0, 1)
        alpha = self.alpha * (side * side * (3 - 2 * side) * ends)[..., None]
        return np.round(np.concatenate([self.color.clip(0, 255), alpha * 255], 2)).astype(np.uint8)


def siege():
    c, chance = Canvas(), np.random.RandomState(5)
    c.glow(150, 330, 420, 200, (232, 92, 40), 0.8)
    c.glow(980, 380, 380, 170, (220, 92, 46), 0.65)
    for x, y, lean, wide, alpha in ((420, 520, -0.42, 0.09, 0.5), (640, 520, 0.1, 0.06, 0.42), (1060, 560, -0.3, 0.07, 0.5)):
        c.beam(x, y, lean, wide, alpha)
    c.smoke(330, 420, 400, 60, 80, 0.8, 1.0)
    c.smoke(1000, 430, 420, 70, 60, 0.85, 2.3)
    drawn = giant(84)
    top, start = 310 - drawn.shape[0] // 2, 132 + SIDE - drawn.shape[1] // 2
    here = slice(top, top + drawn.shape[0]), slice(start, start + drawn.shape[1])
    # The feet of the giant are hidden by smoke.
    fog = np.clip((c.y[here] - 230) / 200, 0, 1)
    c.add(drawn[..., :3] * (1 - 0.8 * fog[..., None]) + np.array((168, 70, 42)) * 0.8 * fog[..., None],
          drawn[..., 3] / 255 * np.clip((430 - c.y[here]) / 110, 0, 1), here)
    c.glow(118, 214, 46, 26, (255, 60, 24), 0.6)
    c.glow(130, 450, 330, 60, (150, 62, 42), 0.75)
    for x, wide, top, seed in ((-170, 80, 380, 1), (-84, 62, 420, 2), (-14, 66, 398, 3), (58, 54, 436, 4), (168, 62, 410, 5),
                               (236, 50, 446, 6), (806, 50, 420, 7), (862, 64, 384, 8), (946, 52, 424, 9), (1010, 76, 372, 10),
                               (1100, 60, 410, 11), (1172, 80, 390, 12)):
        c.ruin(x, wide, top, seed)
    for x, y, size, seed in ((30, 520, 46, 1), (214, 476, 32, 4), (905, 440, 30, 2), (1044, 500, 50, 6)):
        c.smoke(x, y - 0.6 * size, 5 * size, 1.1 * size, 1.2 * size, 0.75, seed)
        c.fire(x, y, size, seed)
    for x, y, size in zip(chance.uniform(-SIDE, 1080 + SIDE, 110), chance.uniform(60, 620, 110), chance.uniform(1.2, 3.2, 110)):
        here = slice(max(int(y) - 12, 0), int(y) + 12), slice(max(int(x) + SIDE - 12, 0), int(x) + SIDE + 12)
        far = np.hypot(c.x[here] - x, c.y[here] - y)
        c.add((255, 150, 60), 0.3 * np.exp(-(far / size / 2) ** 2) + np.clip(size - far, 0, 1) * 0.9, here)
    return c.pixels()
