"""The backgrounds of menus and of the title screen. Their left and right edges match, so that they can repeat in wide
windows."""
import math

import numpy as np

from . import buildings
from .paint import put
from .parts import Building
from .solid import Solid, light, plain, speckle

WIDTH, HEIGHT, BAND = 540, 960, 96
SHARP = 1.5  # how much larger the picture of the title screen is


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
    """A scene whose picture has more pixels: `SHARP` times as many in each direction. `pixels` also returns the light of lamps
    and windows: red, green and blue follow the colour of each pixel."""
    def edges(self, view, seen, color):
        is_lamp = view.color.any(-1, keepdims=True)  # the glow of people and machines contains the light of the sun
        return np.concatenate([super().edges(view, seen, color), view.glow * is_lamp], -1)

    def develop(self, color, alpha):
        return color.reshape(int(BAND * SHARP), 2, int(self.width * SHARP), 2, -1).mean((1, 3))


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
    """A building of the base between two trees. Those with large bright roofs are easy to recognise from far away."""
    kinds = [106, 109, 127, 101, 138, 113, 144, 112, 106, 149, 109, 110, 138, 127, 101, 144]
    scene.level = number % 2
    buildings.BUILDINGS[kinds[number % len(kinds)]](scene)
    for x, y in ((1.95, -1.95), (-1.95, 1.95)):
        scene.tree(x, y, 0.4, 1.3)


def land():
    """Returns three ranges of hills in the lowest fifth of `menu`, the farthest first: the opacity of each pixel. The outline of
    a base is on the second one."""
    up = HEIGHT - np.arange(HEIGHT)[:, None] - 0.5
    turn = (np.arange(WIDTH) + 0.5) / WIDTH * 2 * math.pi
    ranges = [np.clip(high + sum(size * np.sin(count * turn + start) for size, count, start in waves) - up + 0.5, 0, 1)
              for high, waves in ((118, ((16, 1, 0.4), (10, 3, 2.0), (3, 7, 1))), (78, ((9, 1, 3.6), (4, 3, 0.7))),
                                  (38, ((14, 2, 1.9), (4, 5, 0.3))))]
    # There are buildings near both edges, so that the picture looks like one long town where wide windows repeat it.
    for draw, at, foot, size in ((buildings.command, 270, 46, 114), (buildings.factory, 176, 44, 78), (buildings.space, 354, 42, 78),
                                 (buildings.radar, 418, 48, 62), (buildings.headquarters, 106, 50, 60), (buildings.tower, 470, 52, 60),
                                 (buildings.store, 38, 44, 54)):
        shape = np.clip(Distant(draw, size).picture()[..., 3] / 100 - 1.25, 0, 1)  # without the soft shadow
        top, left = HEIGHT - foot - len(shape), at - shape.shape[1] // 2
        part = ranges[1][top:top + len(shape), left:left + shape.shape[1]]
        np.maximum(part, shape, out=part)
    return [each[..., None] for each in ranges]


def menu():
    """The background of menus: deep blue with a soft light at the top, very faint stars, and dark hills with a base at the lower
    edge. Coloured texts have a contrast of more than 4.5 on the lower half. The upper half is a brighter version for areas
    without text."""
    down, across = np.linspace(0, 1, HEIGHT)[:, None, None], np.linspace(0, 1, WIDTH)[None, :, None]
    glow = np.clip(1 - down / 0.8, 0, 1) ** 1.5 * (0.85 - 0.15 * np.cos(2 * math.pi * across))
    dawn = np.exp(-np.clip(0.9 - down, 0, 1) / 0.083) * (0.43 - 0.12 * np.cos(2 * math.pi * across))
    y, x = np.mgrid[:HEIGHT, :WIDTH] + 0.5
    size = WIDTH / 6
    row = np.floor(y / size)
    x, y = (x + row % 2 * size / 2) % size - size / 2, y % size - size / 2
    far, turn = np.hypot(x, y), (np.arctan2(x, -y) / (2 * math.pi / 5) + 0.5) % 1 - 0.5
    edge = 0.27 * size * math.sin(math.pi / 10) / np.sin(math.pi / 10 + np.abs(turn) * 2 * math.pi / 5)
    stars, hills = np.clip(edge - far + 0.5, 0, 1)[..., None], land()

    def version(high, low, contrast, horizon, shades):
        """`horizon` is the colour of the light above the hills. `shades` says how bright the hills are in this light."""
        color = (light(high) * glow + light(low) * (1 - glow)) * (1 + contrast * stars)
        color += (light(horizon) - color) * dawn
        for cover, part in zip(hills, shades):
            color += (light(horizon) * part - color) * cover
        return dithered(color)

    return np.concatenate([version((58, 98, 168), (22, 36, 68), 0.1, (70, 108, 172), (0.38, 0.2, 0.11)),
                           version((38, 62, 112), (13, 22, 44), 0.09, (24, 39, 74), (0.5, 0.3, 0.2))])


class Distant(Building):
    """A tree or a building in the land of `day`. The light is the same as on the building in front of it."""
    has_people = False
    sun, sky, dark = light((255, 226, 184)) * 1.9, light((150, 172, 214)) * 1.05, light((190, 150, 110)) * 0.35
    towards_sun = np.array([-0.5, 0.62, 1.0])

    def __init__(self, draw, size, level=1):
        super().__init__(None, level)
        draw(self)
        self.width = self.height = size
        self.fit(1)

    def picture(self):
        """Returns the picture without empty rows and columns."""
        pixels = self.pixels().astype(float)
        rows, columns = (np.nonzero(pixels[..., 3].max(axis) > 8)[0] for axis in (1, 0))
        return pixels[rows[0]:rows[-1] + 1, columns[0]:columns[-1] + 1]


def leafy(tone):
    def draw(b):
        b.tube((0, 0, 0), (0, 0, 1), 0.13, (134, 92, 56))
        for x, y, z, r in ((0, 0, 1.7, 0.72), (0.5, -0.4, 1.2, 0.55), (-0.4, 0.5, 1.25, 0.55), (0.35, 0.35, 1.15, 0.55), (0.1, -0.1, 2.2, 0.45)):
            b.ball((x, y, z), r, plain(tone, 0.25))
    return draw


def pointed(tone):
    def draw(b):
        b.round(0, 0, 0.09, 0, 0.4, (122, 84, 52))
        for z, r in ((0.3, 0.62), (0.75, 0.5), (1.2, 0.36)):
            b.round(0, 0, r, z, 0.95, plain(tone, 0.25), 0.01)
    return draw


def cloudy(picture, x, y, size, seed):
    """Adds a cloud of round puffs, which the sun lights from the upper left. Its lower side is flat."""
    chance = np.random.RandomState(seed)
    high, wide = picture.shape[:2]
    v, u = np.mgrid[:high, :wide] + 0.5
    u, v = ((u - x + wide / 2) % wide - wide / 2) / size, (v - y) / size
    puffs = []
    for at in np.linspace(-0.84, 0.84, 6):
        r = (0.15 + 0.27 * (1 - at * at)) * chance.uniform(0.85, 1.15)
        puffs.append((at + chance.uniform(-0.06, 0.06), r * (0.5 + 0.5 * at * at), r))
    for at in (-0.38, 0.02, 0.4):
        puffs.append((at + chance.uniform(-0.08, 0.08), chance.uniform(0.42, 0.6) - 0.25 * abs(at), chance.uniform(0.27, 0.36)))
    total, lit, thick = np.full(u.shape, 1e-9), np.zeros(u.shape), np.full(u.shape, -1.0)
    for across, up, r in puffs:
        right, down = (u - across) / r, (v + up) / r
        front = np.sqrt(np.clip(1 - right**2 - down**2, 0, None))
        weight = np.exp(40 * r * front) * (front > 0)  # the puff that is nearest to the eye covers the others
        total += weight
        lit += weight * (0.5 - 0.23 * right - 0.38 * down + 0.24 * front)
        thick = np.maximum(thick, r * (1 - np.hypot(right, down)))
    lit = blurred((lit / total)[..., None], size * 0.02)
    lit = np.clip(1.12 * lit + 0.08 - 0.36 * np.clip(1 + 2.2 * v[..., None], 0, 1) ** 2, 0, 1)
    shades = [np.interp(lit, (0, 0.45, 0.75, 1), steps) for steps in ((146, 194, 240, 255), (186, 219, 247, 255), (228, 242, 252, 249))]
    cover = blurred(np.clip(np.minimum(thick, 0.03 - v) * size / 2.5, 0, 1)[..., None], 1)
    picture[..., :3] += (np.concatenate(shades, -1) - picture[..., :3]) * cover


def day():
    """The land behind a building on its own page: a sunny sky, wooded hills, and a town."""
    wide, high = round(2 * WIDTH * SHARP), round(WIDTH * SHARP)
    y, x = np.mgrid[:high, :wide] + 0.5
    turn = x[0] / wide * 2 * math.pi
    chance = np.random.RandomState(8)

    def shades(at, steps):
        return np.stack([np.interp(at, [step for step, _ in steps], [c[part] for _, c in steps]) for part in range(3)], -1)

    picture = np.full((high, wide, 4), 255.0)
    picture[..., :3] = shades(y / high, ((0, (48, 138, 222)), (0.26, (116, 192, 242)), (0.5, (214, 238, 248))))
    # The sky is bright behind the building, so that the building stands out.
    shine = np.exp(-(((x - wide / 2) / (0.2 * wide)) ** 2 + ((y - 0.4 * high) / (0.28 * high)) ** 2))[..., None]
    picture[..., :3] += (np.array((255, 255, 246)) - picture[..., :3]) * 0.75 * shine
    for number, (at, down, size) in enumerate(((0.06, 0.2, 90), (0.3, 0.27, 84), (0.46, 0.13, 58), (0.71, 0.2, 96), (0.9, 0.33, 60),
                                               (0.19, 0.38, 40), (0.59, 0.36, 44))):
        cloudy(picture, at * wide, down * high, size, number)

    def place(thing, at, foot, tall, far, shadow=0.0):
        """Puts a thing on the land. The further away it is, the bluer it is."""
        tall = round(tall)
        rows = (np.arange(tall) + 0.5) / tall * len(thing)
        across = round(tall * thing.shape[1] / len(thing))
        columns = (np.arange(across) + 0.5) / across * thing.shape[1]
        shown = thing[rows.astype(int)][:, columns.astype(int)].copy()
        shown[..., :3] += (np.array((164, 206, 220)) - shown[..., :3]) * far
        if shadow:
            right = (x - at - across * 0.22 + wide / 2) % wide - wide / 2
            dark = np.clip(1.25 - np.hypot(right / (across * 0.62), (y - foot + across * 0.1) / (across * 0.2)), 0, 1) * shadow
            picture[..., :3] *= 1 - dark[..., None] * np.array((0.6, 0.45, 0.5))
        left = round(at - across / 2) % wide
        for start in (left, left - wide):
            if start + across > 0:
                put(picture, shown, start, round(foot) - tall)

    sizes = 14, 22, 34, 56, 84
    kinds = [leafy((112, 176, 64)), leafy((88, 156, 62)), pointed((62, 140, 84)), pointed((80, 152, 74))]
    trees = {size: [Distant(draw, size).picture() for draw in kinds] for size in sizes}

    def tree(which, at, foot, tall, far, shadow=0.0):
        size = next((size for size in sizes if size >= tall), sizes[-1])
        place(trees[size][which], at, foot, tall, far, shadow)

    # Each range of hills is nearer than the one before, and less blue. Woods cover a part of it.
    for top, parts, colors, tall, far, rows in (
            (0.415, ((0.035, 2, 0.4), (0.02, 5, 2.2), (0.006, 11, 1)), ((140, 190, 208), (164, 208, 200)), 12, 0.62, 5),
            (0.46, ((0.022, 3, 1.7), (0.01, 7, 0.3)), ((146, 198, 128), (158, 206, 118)), 20, 0.34, 4)):
        edge = high * (top + sum(size * np.sin(count * turn + start) for size, count, start in parts))
        slope = np.clip(0.5 - 0.9 * np.gradient(edge), 0, 1)[None, :, None]  # the sun lights the sides that face left
        paint = shades((y - edge) / high, ((0, colors[0]), (0.12, colors[1]))) * (0.86 + 0.2 * slope)
        picture[..., :3] += (paint - picture[..., :3]) * np.clip(y - edge + 0.5, 0, 1)[..., None]
        for row in range(rows):
            for at in np.arange(0, wide, tall * 0.55):
                at = at + chance.uniform(-0.2, 0.2) * tall
                if math.sin(at / wide * 2 * math.pi * 4 + row * 0.5 + top * 60) + 0.5 * math.sin(at / wide * 2 * math.pi * 9) > -0.15:
                    tree(chance.randint(4), at, edge[int(at) % wide] + tall * (0.5 + 0.55 * row), tall * chance.uniform(0.8, 1.2), far)
    edge = high * (0.525 + 0.006 * np.sin(2 * turn + 3.1) + 0.004 * np.sin(5 * turn + 1.1))
    stripes = 1 + 0.01 * np.sin(np.sqrt(np.clip(y - edge, 0, None)) * 2.4)[..., None]
    meadow = shades((y - edge) / high, ((0, (176, 214, 104)), (0.12, (142, 196, 78)), (0.46, (92, 152, 58)))) * stripes
    # The meadow has lighter and darker parts. They are flat because the land is seen from a low height.
    near = np.clip((y - edge) / (high - edge), 0.001, 1)
    waves = sum(np.sin(count * turn[None, :] + deep * np.log(near) + start)
                for count, deep, start in ((2, 13, 0), (3, -19, 2), (5, 29, 4)))
    meadow *= 1 + 0.045 * np.clip(1.5 * waves, -1.4, 1.4)[..., None]
    picture[..., :3] += (meadow - picture[..., :3]) * np.clip(y - edge + 0.5, 0, 1)[..., None]
    for _ in range(560):  # flowers and tufts of grass, which are larger in front
        at, depth = chance.uniform(0, wide), chance.uniform(0.12, 1)
        foot, size = high * (0.53 + 0.47 * depth), 0.6 + 2.2 * depth
        color = ((255, 255, 244), (255, 222, 84), (178, 222, 96), (178, 222, 96), (84, 150, 56))[chance.randint(5)]
        top, left = int(foot - 2 * size), int(at - 2 * size)
        rows, columns = np.arange(top, min(int(foot + 2 * size) + 1, high)), np.arange(left, int(at + 2 * size) + 2)
        spot = np.clip(size + 0.5 - np.hypot(columns[None, :] - at, 1.5 * (rows[:, None] - foot)), 0, 1)[..., None]
        part = np.ix_(rows, columns % wide)
        picture[part] = picture[part] + (np.array((*color, 255.0)) - picture[part]) * spot * 0.85
    for at in np.arange(0, wide, 21):  # the edge of a forest
        if math.sin(at / wide * 2 * math.pi * 3 + 1) > -0.5:
            tree(chance.randint(4), at + chance.uniform(-5, 5), high * 0.535 + chance.uniform(-3, 4), chance.uniform(28, 40), 0.16, 0.3)
    # The town and the trees around it. The things at the back come first.
    things = [(at, foot, tall, draw, level) for at, foot, tall, draw, level in (
        (445, 0.556, 92, buildings.estate, 2), (524, 0.55, 76, buildings.hospital, 1), (1098, 0.55, 84, buildings.radar, 1),
        (1176, 0.558, 92, buildings.factory, 1), (820, 0.55, 74, buildings.academy, 1), (130, 0.556, 86, buildings.senate, 1),
        (1440, 0.556, 86, buildings.research, 1))]
    for at, foot, tall, draw, level in sorted(things, key=lambda thing: thing[1]):
        place(Distant(draw, 110, level).picture(), at, high * foot, tall, 0.1, 0.5)
    for at, foot, tall in ((400, 0.575, 60), (486, 0.572, 44), (580, 0.58, 62), (640, 0.565, 44), (740, 0.57, 52), (905, 0.575, 56),
                           (1040, 0.58, 64), (1130, 0.572, 42), (1228, 0.58, 66), (1330, 0.57, 50), (60, 0.585, 70), (220, 0.58, 60),
                           (290, 0.57, 46), (1530, 0.585, 66)):
        tree(chance.randint(4), at, high * foot, tall, 0.04, 0.5)
    picture[..., :3] = blurred(picture[..., :3], 0.6)
    return np.clip(np.round(picture), 0, 255).astype(np.uint8)


def blurred(color, reach):
    """Returns the colours out of focus. The left edge continues at the right edge."""
    high, wide = color.shape[:2]
    soft = np.exp(-2 * (math.pi * reach) ** 2 * (np.fft.fftfreq(2 * high)[:, None] ** 2 + np.fft.rfftfreq(wide)[None, :] ** 2))
    double = np.concatenate([color, color[::-1]])  # so that the upper edge doesn't mix with the lower one
    return np.fft.irfft2(np.fft.rfft2(double, axes=(0, 1)) * soft[..., None], double.shape[:2], axes=(0, 1))[:high]


def dusk():
    """The background of the title screen: a base at sunset. Its upper part fades into the sky."""
    apart, far = 4.7, 60
    scene = SharpScene(apart, 5, 2 * WIDTH)
    scene.sun, scene.towards_sun = light((255, 190, 126)) * 1.7, np.array([-0.75, 0.35, 0.55])
    scene.sky, scene.dark = light((108, 128, 204)) * 1.1, light((70, 60, 90)) * 0.35
    scene.slab(-far, -far, 2 * far, 2 * far, 0, ground((96, 146, 62), (156, 156, 150), apart))
    scene.fill(base)
    color, lamps = np.split(scene.pixels() * 0.66, 2, -1)
    lamps *= np.clip(8 * lamps.max(-1, keepdims=True) - 0.9, 0, 1)  # only bright lamps shine far
    lamps *= np.clip(2.5 * lamps[..., 1:2] / np.maximum(lamps[..., :1], 1e-6), 0.15, 1)  # red ones would distract from the buttons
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
    # It is darker where the buttons are. The windows still shine there, and they light what is around them. They are weaker
    # behind the text at the lower edge.
    night, weak = 0.76 * np.clip((down - 0.62) / 0.2, 0, 1), 1 - 0.65 * np.clip((down - 0.82) / 0.12, 0, 1)
    shine = sum(spread(lamps * (clear > 0), reach) for reach in (5, 14, 30)) * 0.9  # the sky hides the other lamps
    seen = (color * clear + sky * (1 - clear)) * (1 - night) + light((18, 30, 58)) * night
    return dithered(seen + (0.8 * lamps * night + shine * (0.4 + 0.6 * night)) * weak * clear + stars)


def spread(color, reach):
    """Returns the average of the colours within this distance. The left edge continues at the right edge."""
    size = 2 * reach + 1
    for axis in (0, 1, 0, 1):
        total = np.cumsum(np.pad(color, [(reach + 1, reach) if i == axis else (0, 0) for i in range(3)], 'wrap'), axis)
        color = (np.take(total, np.arange(size, total.shape[axis]), axis) - np.take(total, np.arange(total.shape[axis] - size), axis)) / size
    return color


def dithered(color):
    """Mixes neighbouring shades, so that there are no visible steps between them."""
    order = np.array([[0, 8, 2, 10], [12, 4, 14, 6], [3, 11, 1, 9], [15, 7, 13, 5]]) / 16
    return developed(color, np.tile(order, (color.shape[0] // 4, color.shape[1] // 4))[..., None])


def developed(color, grain):
    return np.clip(np.floor(np.clip(color, 0, 1) ** (1 / 2.2) * 255 + grain), 0, 255).astype(np.uint8)
