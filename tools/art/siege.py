"""The danger behind the heroes of the title screen: a burning city and an enormous beast."""

import numpy as np

from . import clay
from .clay import ball, curve, join, length, limb, rope, turned
from .paint import smaller
from .solid import light, noise, speckle

WIDTH, HEIGHT, SIDE = 1640, 760, 280  # a phone shows the middle; the sides fade out in wider windows


class Firelight(clay.Lamps):
    """The burning sky behind the beast makes a bright rim. The lamps of the base light its front a little."""
    sun, shine = (-0.35, 0.5, 0.8), (0.5, 0.32, 0.36)
    sky, floor = (0.3, 0.22, 0.48), (1.1, 0.34, 0.1)
    back, rim = (0.0, 0.3, -1.0), (15.0, 6.0, 1.5)
    front = (0.1, 0.07, 0.14)


class Giant:
    """A beast with horns that raises its claws. Fire glows in its mouth. The middle of its head is the origin."""
    # the shoulder, the elbow and the hand of each arm, and the angle of the hand
    arms = (((-2.0, -1.2, -0.8), (-3.3, -1.0, -0.3), (-3.15, 0.8, 0.4), 0.16),
            ((2.0, -1.2, -0.8), (3.35, -1.1, -0.3), (3.2, 0.6, 0.4), -0.1))

    def parts(self, p):
        x, y, z = p
        s = np.stack([np.abs(x), y, z])
        hide = join(ball(p, (0, -2.1, -0.9), (1.9, 1.3, 0.9)), ball(p, (0, -0.9, -0.9), (1.1, 1.0, 0.7)), 0.5)
        horn = 9 + 0 * x
        for i, (a, b) in enumerate(((1.0, -0.35), (1.5, -0.52), (2.0, -0.6))):
            horn = np.minimum(horn, limb(s, (a, b - 0.25, -1.0), (a + 0.22, b + 0.5 - 0.08 * i, -1.1), 0.2, 0.01))
        found = {'hide': hide, 'horn': horn, 'fire': 9 + 0 * x, 'eye': 9 + 0 * x, 'tooth': 9 + 0 * x, 'mouth': 9 + 0 * x}
        for side, arm in zip((-1, 1), self.arms):
            for name, distance in clay.within(p, (side * 2.9, -0.2, -0.1), 2.2, lambda p: self.arm(p, side, *arm)).items():
                found[name] = join(found[name], distance, 0.2) if name == 'hide' else np.minimum(found[name], distance)
        for name, distance in clay.within(p, (0, 0.4, 0.2), 2.6, self.head).items():
            found[name] = np.minimum(found[name], distance)
        return found

    @staticmethod
    def arm(p, side, shoulder, elbow, hand, turn):
        """An arm whose fingers hang down and are ready to strike."""
        hide = join(ball(p, shoulder, (0.85, 0.75, 0.7)), limb(p, shoulder, elbow, 0.5, 0.36), 0.25)
        hide = join(hide, limb(p, elbow, hand, 0.38, 0.24), 0.1)
        hide = join(hide, ball(p, np.add(elbow, np.subtract(hand, elbow) * 0.35), 0.45), 0.15)
        horn = limb(p, elbow, np.add(elbow, (side * 0.55, -0.35, -0.2)), 0.2, 0.01)
        q = turned(p - np.array(hand)[:, None], (0, 1), turn)
        hide = join(hide, ball(q, (0, 0.1, 0.15), (0.48, 0.3, 0.36)), 0.1)
        for off, long in ((-0.4, 0.9), (-0.13, 1.05), (0.14, 1.05), (0.41, 0.9)):
            knuckle, tip = (1.15 * off, 0.24, 0.5), (1.4 * off, -0.3 * long, 0.82)
            hide = join(hide, rope(q, [(0.9 * off, 0.1, 0.2), knuckle, tip], 0.17, 0.14), 0.05)
            horn = np.minimum(horn, rope(q, [tip, (1.45 * off, -0.62 * long, 0.84), (1.3 * off, -0.95 * long, 0.68)], 0.13, 0.01))
        thumb = -side * 0.62, -0.2, 0.5
        hide = join(hide, rope(q, [(-side * 0.3, 0, 0.1), (-side * 0.62, 0.06, 0.35), thumb], 0.16, 0.13), 0.05)
        return {'hide': hide, 'horn': np.minimum(horn, limb(q, thumb, (-side * 0.5, -0.58, 0.55), 0.12, 0.01))}

    @staticmethod
    def head(p):
        p = turned(p, (1, 2), -0.12)
        x, y, z = p
        s = np.stack([np.abs(x), y, z])
        skull = join(ball(p, (0, 0.3, -0.1), (0.92, 0.78, 0.85)), ball(p, (0, 0.02, 0.75), (0.56, 0.34, 0.6)), 0.22)
        skull = join(skull, ball(s, (0.25, 0.16, 1.2), (0.17, 0.15, 0.16)), 0.08)
        skull = join(skull, limb(s, (0.14, 0.36, 0.92), (0.92, 0.76, 0.42), 0.19, 0.21), 0.07)
        skull = join(skull, ball(s, (0.78, -0.12, 0.3), (0.25, 0.42, 0.4)), 0.12)
        jaw = join(limb(s, (0.74, -0.35, 0.2), (0.36, -1.02, 0.72), 0.2, 0.16), ball(p, (0, -1.1, 0.78), (0.44, 0.16, 0.3)), 0.12)
        horns = rope(s, curve([(0.55, 0.75, -0.1), (1.55, 0.55, -0.3), (2.35, 0.9, 0.0), (1.75, 1.62, 0.4)], 16), 0.31, 0.02)
        spikes = [limb(s, (0.85, 0.05, 0.05), (1.45, 0.12, -0.2), 0.17, 0.01), limb(s, (0.8, -0.4, 0.1), (1.25, -0.62, -0.1), 0.14, 0.01),
                  limb(p, (0, 0.95, 0.3), (0, 1.5, 0.1), 0.17, 0.01), limb(s, (0.34, 0.95, 0.1), (0.42, 1.4, -0.1), 0.14, 0.01),
                  limb(s, (0.22, -1.15, 0.9), (0.26, -1.5, 1.0), 0.1, 0.01)]
        teeth = [limb(s, (a, -0.2, c), (0.96 * a, -0.2 - long, c + 0.03), 0.5 * long ** 0.5 * 0.3, 0.015)
                 for a, c, long in ((0.1, 1.2, 0.2), (0.34, 1.08, 0.46), (0.5, 0.8, 0.24))]
        teeth += [limb(s, (a, -0.98, c), (a, -0.98 + long, c), 0.1, 0.015) for a, c, long in ((0.3, 0.92, 0.4), (0.1, 1.0, 0.17), (0.47, 0.66, 0.22))]
        return {'hide': np.minimum(skull, jaw), 'horn': np.minimum.reduce([horns, *spikes]), 'tooth': np.minimum.reduce(teeth),
                'fire': ball(p, (0, -0.6, 0.15), (0.62, 0.55, 0.35)), 'eye': ball(s, (0.46, 0.36, 0.72), (0.25, 0.19, 0.17)),
                'mouth': ball(p, (0, -0.95, 0.6), (0.3, 0.14, 0.4))}

    def color(self, world, found):
        names, near = list(found), np.argmin(np.stack(list(found.values())), 0)
        tones = {'hide': (72, 34, 52), 'horn': (96, 62, 62), 'fire': (255, 116, 30), 'eye': (255, 206, 60), 'tooth': (255, 250, 196),
                 'mouth': (200, 60, 50)}
        colors = np.array([light(tones[name]) for name in names])
        glow = np.array([{'fire': 1.6, 'eye': 2.6, 'tooth': 0.3, 'mouth': 0.4}.get(name, 0) for name in names])
        x, y, z = world
        color = colors[near]
        spots = noise(2.6 * x + z, 2.6 * y - z) + 0.4 * noise(8 * x + z, 8 * y)
        color = color * np.where(near == names.index('hide'), 0.66 + 0.5 * spots, 1)[:, None]
        # The pupils are narrow and look down to the heroes. The eyes are red at their edges.
        is_eye = near == names.index('eye')
        deep = np.clip((y + 0.95) / 0.7, 0, 1)[:, None]  # the fire is darker at the palate
        color = np.where((near == names.index('fire'))[:, None], light((255, 170, 60)) * (1 - deep) + light((170, 36, 22)) * deep, color)
        across, up = np.abs(x) - 0.46, y - 0.3
        rim = np.clip(length(across / 0.25, up / 0.2) ** 2, 0, 1)[:, None]
        eye = color * (1 - rim) + light((255, 96, 20)) * rim
        eye = eye * np.clip((length(across / 0.42, up) - 0.13) / 0.03, 0.02, 1)[:, None]
        color = np.where(is_eye[:, None], eye, color)
        return color, np.array([0.1, 0.25, 0, 0, 0.3, 0.1])[near], 0 * near, glow[near][:, None] * color


def giant(unit, fine=2):
    """Draws the beast. The middle of its head is the middle of the picture."""
    across, down = ((np.arange(round(2 * half * unit) * fine) + 0.5) / unit / fine - half for half in (4.2, 2.6))
    u, v = np.meshgrid(across, -down)
    seen, met = clay.show(Giant(), np.stack([u, v, 0 * u + 3]), (0, 0, -1), Firelight, 6)
    seen = seen / (1 + 0.2 * seen.max(-1, keepdims=True))
    whole = np.zeros((len(met), 4))
    whole[met, :3], whole[met, 3] = np.clip(seen, 0, 1) ** (1 / 2.2) * 255, 255
    return smaller(whole.reshape(*u.shape, 4), fine).astype(float)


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
        side = soft(np.clip((540 + SIDE - np.abs(self.x - 540)) / SIDE, 0, 1))
        alpha = self.alpha * (side * np.clip((HEIGHT - self.y) / 160, 0, 1))[..., None]
        return np.round(np.concatenate([self.color.clip(0, 255), alpha * 255], 2)).astype(np.uint8)


def siege():
    c, chance = Canvas(), np.random.RandomState(5)
    unit, middle, up = 132, 540, 345
    # The sky is brightest behind the head of the beast.
    for x, y, wide, high, color, alpha in (
            (540, 470, 760, 250, (206, 74, 38), 0.9), (540, 400, 470, 220, (255, 122, 44), 0.85), (540, 370, 330, 170, (255, 178, 82), 0.9),
            (540, 350, 230, 130, (255, 232, 160), 0.8)):
        c.glow(x, y, wide, high, color, alpha)
    c.smoke(-60, 520, 420, 70, -60, 0.85, 2.3)
    c.smoke(1140, 520, 420, 70, 60, 0.85, 1.3)
    for x, y, size in zip(chance.uniform(-SIDE, 1080 + SIDE, 110), chance.uniform(60, 680, 110), chance.uniform(1.2, 3.2, 110)):
        here = slice(max(int(y) - 12, 0), int(y) + 12), slice(max(int(x) + SIDE - 12, 0), int(x) + SIDE + 12)
        far = np.hypot(c.x[here] - x, c.y[here] - y)
        c.add((255, 150, 60), 0.3 * np.exp(-(far / size / 2) ** 2) + np.clip(size - far, 0, 1) * 0.9, here)
    c.alpha *= soft(np.clip(c.y / 190, 0, 1))[..., None]  # the sky fades out, but not the beast
    drawn = giant(unit)
    top, start = up - drawn.shape[0] // 2, middle + SIDE - drawn.shape[1] // 2
    here = slice(top, top + drawn.shape[0]), slice(start, start + drawn.shape[1])
    height = (up - c.y[here]) / unit
    fog = 0.75 * np.clip((-0.5 - height) / 1.6, 0, 1)[..., None]
    c.add(drawn[..., :3] * (1 - fog) + np.array((170, 66, 40)) * fog, drawn[..., 3] / 255, here)
    for x, y, size, glow in ((-0.46, 0.3, 0.34, 0.4), (0.46, 0.3, 0.34, 0.4), (0, -0.6, 0.6, 0.3)):
        far = np.hypot(c.x - middle - x * unit, c.y - up + y * unit) / (size * unit)
        c.color += glow * np.exp(-far ** 2)[..., None] * np.array((200, 100, 24))
    c.glow(540, 590, 900, 70, (176, 70, 40), 0.6)
    for i, x in enumerate(range(-270, 1340, 66)):
        c.ruin(x + 9 * (i * 7 % 3), 50 + 8 * (i * 5 % 4), 455 + 14 * (i * 3 % 5), i + 1)
    fires = (-100, 620, 46, 3), (40, 560, 50, 1), (1050, 560, 52, 6), (1180, 610, 46, 5)
    for a, b, size, seed in fires:
        c.smoke(a, b - 0.6 * size, 5 * size, 1.1 * size, 1.2 * size, 0.6, seed)
    # Smoke hides the ground.
    for i, x in enumerate((-190, 40, 1020, 1240)):
        c.smoke(x, 745, 215 + 30 * (i % 2), 130, 30, 0.95, 1.7 * i + 4)
    for fire in fires:
        c.fire(*fire)
    return c.pixels()
