"""The backgrounds of screens. They show places of the game at night from above. Their left and right edges match, so
that they can repeat in wide windows. The lower half is so dark that any text is readable on it. The upper half is a
brighter version for areas without text."""
import math

import numpy as np

from . import atlas, buildings, scenery, troops
from .parts import OLIVE, SAND, STEEL, Building
from .solid import Solid, light, noise, plain, speckle

WIDTH, HEIGHT, BAND = 540, 960, 96
SHARP = 1.5  # how much larger the picture of the title screen is
BRIGHTEST = 0.065  # coloured texts then have a contrast of more than 4.5


class Scene(Building):
    sun, cells = light((140, 170, 226)) * 0.75, 1500
    sky, dark = light((70, 92, 136)) * 0.9, light((60, 60, 80)) * 0.2

    def __init__(self, apart, columns, width=WIDTH):
        """`apart` is the distance between the things in the scene. `columns` is the number of things side by side."""
        Solid.__init__(self, width, HEIGHT, width / (math.sqrt(3) * apart * columns), 0)
        self.x, self.y = width / 2, HEIGHT / 2
        self.apart, self.columns, self.level, self.chimneys = apart, columns, 1, []

    def fill(self, draw):
        """Calls `draw` with a number for each place. The numbers repeat when the picture repeats."""
        deep = math.ceil(HEIGHT / (self.unit * self.apart)) + 3
        for down in range(-deep, deep + 3):
            for across in range(-self.columns - 2, self.columns + 3):
                if (down + across) % 2:
                    continue
                x, y = (down + across) / 2 * self.apart, (down - across) / 2 * self.apart
                self.place = (x, y, 0)
                number = int(speckle(down * 17.3 + across % (2 * self.columns) * 5.71) * 997)
                draw(self, number)
        self.place = (0, 0, 0)

    def pixels(self):
        whole = []
        middle = self.y
        self.height = BAND
        for top in range(0, HEIGHT, BAND):
            self.y = middle - top
            whole.append(super().pixels())
        return np.concatenate(whole)

    def develop(self, color, alpha):
        return color.reshape(BAND, 3, self.width, 3, 3).mean((1, 3))


class SharpScene(Scene):
    """A scene whose picture has more pixels: `SHARP` times as many in each direction."""
    def develop(self, color, alpha):
        return color.reshape(int(BAND * SHARP), 2, int(self.width * SHARP), 2, 3).mean((1, 3))


def ground(color, streets=None, apart=1.0):
    base = plain(color, 0.3)

    def look(place, normal):
        found, glow = base(place, normal)
        if streets:
            x, y = place[:, 0] / apart, place[:, 1] / apart
            off = np.minimum(np.abs(x - np.floor(x) - 0.5), np.abs(y - np.floor(y) - 0.5))
            on = np.maximum(np.abs(x - np.floor(x) - 0.5), np.abs(y - np.floor(y) - 0.5)) > 0.44
            found = np.where(on[:, None], light(streets), found)
            lamp = on & (np.hypot((x * 4) % 1 - 0.5, (y * 4) % 1 - 0.5) < 0.35)
            glow = np.where(lamp[:, None], light((255, 190, 110)) * 0.12, 0)
        return found, glow
    return look


def base(scene, number):
    kinds = [110, 106, 114, 112, 127, 108, 107, 113, 109, 138, 102, 150, 116, 126, 100, 106]
    scene.level = number % 3
    buildings.BUILDINGS[kinds[number % len(kinds)]](scene)


def army(scene, number):
    kind = number % 8
    if kind < 4:
        x0, y0, _ = scene.place
        for i in range(4):
            scene.place = (x0 + (i % 2 - 0.5) * 2.4, y0 + (i // 2 - 0.5) * 2.2, 0)
            (lambda: troops.tank(scene, OLIVE), lambda: troops.launcher(scene, OLIVE, 6), lambda: troops.car(scene, SAND, True),
             lambda: troops.copter(scene, STEEL))[kind]()
        scene.place = (x0, y0, 0)
        for x, y in ((-2.5, -2.5), (2.5, -2.5)):
            scene.mast(x, y, 0, 1.5)
            scene.lamp(x, y, 1.55, (255, 206, 120), 0.16)
    else:
        (buildings.barracks, buildings.airbase, buildings.artillery, buildings.bunker)[kind - 4](scene)


def grove(scene, number, count=9, tall=0.5):
    for i in range(count):
        turn, far = i * 2.39996 + number, 0.62 * math.sqrt(i + 0.5)
        x, y, size = far * math.cos(turn), far * math.sin(turn), tall + (number * (i + 1)) % 5 * 0.07
        scene.round(x, y, size * 0.8, 0.15, size * 1.3, (60, 92, 62), 0.04)
        scene.round(x, y, size * 0.6, 0.55, size * 1.5, (68, 102, 68), 0.02)


def alliance(scene, number):
    kind = number % 9
    if kind < 3:
        atlas.city(scene, 1 + number % 4)
    elif kind == 3:
        atlas.watch(scene, 1 + number % 3)
    elif kind < 6:
        atlas.base(scene, 3 + number % 3)
    elif kind == 6:
        atlas.camp(scene)
    else:
        grove(scene, number, 14)


def wild(scene, number):
    kind = number % 8
    if kind == 0:
        atlas.base(scene, 1 + number % 3)
    elif kind == 1:
        atlas.camp(scene)
    elif kind == 2:
        for i in range(5):
            r = 0.9 + number * (i + 3) % 7 * 0.12
            scene.ball((1.3 * math.cos(i * 2.4 + number), 1.3 * math.sin(i * 2.4 + number), -0.2), (r, r, r * 1.1),
                       plain((96, 100, 96), 0.6))
    else:
        grove(scene, number)


def market(scene, number):
    kind = number % 6
    if kind < 3:
        buildings.gate_of_trade(scene)
    elif kind == 3:
        buildings.harbour(scene)
    elif kind == 4:
        buildings.bank(scene)
    else:
        buildings.transport(scene)


def science(scene, number):
    kinds = [127, 138, 149, 119, 813, 817, 811, 121, 127, 149]
    scene.level = number % 3
    buildings.BUILDINGS[kinds[number % len(kinds)]](scene)


def lava(place, normal):
    """Lava with some dark crust."""
    hot = np.clip(noise(place[:, 0], place[:, 1], scale=1.7) * 3.2 - 1, 0, 1)[:, None]
    return np.tile(light((74, 44, 40)), (len(place), 1)), light((255, 104, 34)) * hot * 0.55


def lair(scene, number):
    kind = number % 11
    if kind == 0:
        scenery.dragon(scene, (168, 70, 50))
    elif kind < 4:
        scene.ball((0, 0, -0.1), (2.0, 1.8, 0.3), plain((66, 54, 52), 0.7))
        scene.face([((1.15 + 0.25 * math.sin(3 * t + number)) * math.cos(t), (1.0 + 0.2 * math.sin(2 * t)) * math.sin(t), 0.22)
                    for t in (i * math.pi / 16 for i in range(32))], lava)
    else:
        for i in range(4 + number % 3):
            turn, r = i * 2.4 + number, 0.55 + (number * (i + 2)) % 5 * 0.13
            far = 0 if i == 0 else 1.35
            scene.round(far * math.cos(turn), far * math.sin(turn), r, -0.1, r * (3.4 if i == 0 else 2.2), plain((104, 88, 86), 0.8), 0.06)


def camp(scene, number):
    kind = number % 9
    if kind < 4:
        for i, (x, y) in enumerate(((-1.1, -1.1), (-1.1, 1.0), (1.1, -1.0))):
            scene.gable(x - 0.75, y - 0.6, 1.5, 1.2, 0, 1.0, plain(OLIVE if (i + number) % 3 else SAND, 0.3))
        scene.round(0.8, 0.9, 0.24, 0, 0.5, plain((255, 136, 48), 0, 0.9), 0.01)
        scene.crates(1.3, 1.3)
    elif kind == 4:
        atlas.watch(scene, 1 + number % 2)
    elif kind < 7:
        (buildings.barracks if kind == 5 else buildings.airbase)(scene)
    elif kind == 7:
        scene.mast(0, 0, 0, 3.0)
        scene.flag(0, 0, 2.2, 0.8, (196, 72, 60))
        for i in range(6):
            scene.tree(1.5 * math.cos(i * 1.05), 1.5 * math.sin(i * 1.05), 0.4)
    else:
        troops.car(scene, SAND, True)


# The scenes. The values are: the things, their distance, the number side by side, the colour of the ground, the colour
# of the streets, and the colours of the light at the top and at the bottom.
SCENES = {
    'Base': (base, 4.7, 3, (70, 84, 62), (88, 88, 92), (150, 80, 70), (60, 54, 92)),
    'Army': (army, 5.6, 2, (112, 108, 84), (92, 90, 84), (144, 80, 56), (50, 68, 74)),
    'Alliance': (alliance, 5.4, 2, (78, 96, 70), None, (144, 68, 84), (72, 46, 96)),
    'Map': (wild, 4.2, 3, (74, 96, 70), None, (148, 104, 60), (40, 78, 72)),
    'Market': (market, 4.6, 2, (92, 88, 84), (70, 70, 74), (152, 88, 44), (84, 52, 60)),
    'Science': (science, 4.8, 2, (96, 100, 112), (78, 80, 92), (124, 66, 112), (52, 48, 104)),
    'Lair': (lair, 5.0, 2, (72, 60, 58), None, (150, 56, 40), (84, 38, 50)),
    'Camp': (camp, 4.9, 2, (122, 110, 82), None, (156, 100, 60), (76, 62, 72)),
}


def seen(name, scene):
    draw, apart, _, meadow, streets, *_ = SCENES[name]
    far = 60
    scene.slab(-far, -far, 2 * far, 2 * far, 0, ground(meadow, streets, apart))
    scene.fill(draw)
    return scene.pixels()


def behind(name):
    _, apart, columns, _, _, high, low = SCENES[name]
    color = seen(name, Scene(apart, columns))
    return np.concatenate([lit(color, mood(light(high), light(low))), grade(color, mood(light(high), light(low)))])


def dusk():
    """The background of the title screen: a base at sunset. Its upper part fades into the sky."""
    scene = SharpScene(SCENES['Base'][1], 5, 2 * WIDTH)
    scene.sun, scene.towards_sun = light((255, 176, 112)) * 1.5, np.array([-0.75, 0.35, 0.55])
    scene.sky, scene.dark = light((92, 104, 164)) * 0.95, light((70, 60, 90)) * 0.35
    color = seen('Base', scene) * 0.62
    high, wide = color.shape[:2]
    down = np.linspace(0, 1, high)[:, None, None]
    steps = ((0, (12, 18, 30)), (0.16, (34, 42, 66)), (0.3, (92, 66, 80)), (0.38, (148, 92, 70)), (0.5, (120, 80, 74)),
             (1, (40, 40, 62)))
    sky = np.stack([np.interp(down[:, 0, 0], [at for at, _ in steps], [light(c)[part] for _, c in steps]) for part in range(3)],
                   -1)[:, None]
    clear = np.clip((down - 0.34) / 0.3, 0, 1) ** 1.3 * 0.94
    chance = np.random.RandomState(2)
    stars = np.zeros((high, wide, 1))
    stars[chance.randint(0, high // 4, 150), chance.randint(0, wide, 150)] = chance.uniform(0.05, 0.4, (150, 1))
    night = 0.88 * np.clip((down - 0.66) / 0.16, 0, 1)  # the buttons are there
    return dithered((color * clear + sky * (1 - clear)) * (1 - night) + light((16, 26, 46)) * night + stars)


def dithered(color):
    """Mixes neighbouring shades, so that there are no visible steps between them."""
    order = np.array([[0, 8, 2, 10], [12, 4, 14, 6], [3, 11, 1, 9], [15, 7, 13, 5]]) / 16
    return developed(color, np.tile(order, (color.shape[0] // 4, color.shape[1] // 4))[..., None])


def developed(color, grain=0.5):
    return np.clip(np.floor(np.clip(color, 0, 1) ** (1 / 2.2) * 255 + grain), 0, 255).astype(np.uint8)


def shine(color):
    return (color @ [0.2126, 0.7152, 0.0722])[..., None]


def mood(high, low):
    """Returns the colour of the light from the top to the bottom: a sunset over the darker land."""
    down, across = np.linspace(0, 1, HEIGHT)[:, None, None], np.linspace(0, 1, WIDTH)[None, :, None]
    glow = np.clip(1 - down / 0.5, 0, 1) ** 1.3 * (0.85 - 0.15 * np.cos(2 * math.pi * across))
    return high * glow + low * (1 - glow)


def lit(color, mood):
    """Adds mist. There is more of it in the distance, which is at the top."""
    down = np.linspace(0, 1, HEIGHT)[:, None, None]
    color = color * min(0.085 / color.mean(), 1.7)
    tinted = 0.66 * color + 0.34 * shine(color) * mood / shine(mood)
    mixed = (tinted * (0.5 + 0.5 * down) + mood * 0.35 * (1 - down)) * 0.6
    return developed(mixed * 0.12 / (0.12 ** 3 + shine(mixed) ** 3) ** (1 / 3))


def grade(color, mood):
    """Makes the picture darker and less detailed, because texts are on it."""
    down = np.linspace(0, 1, HEIGHT)[:, None, None]
    color = color * min(0.085 / color.mean(), 1.7)
    tinted = 0.55 * color + 0.45 * shine(color) * mood / shine(mood)
    mixed = 0.5 * mood + tinted * (0.14 + 0.16 * down)
    mixed = mixed * BRIGHTEST / (BRIGHTEST ** 4 + shine(mixed) ** 4) ** (1 / 4)
    return dithered(mixed)
