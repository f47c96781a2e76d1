"""Small solid signs, such as arrows and the plus. They are white, so that templates can give them any colour. Like buttons,
they have cut corners, light from above and a thick dark lower edge."""
import numpy as np

from .clay import polygon
from .letters import Face
from .paint import smaller

SIZE, FINE = 96, 4
CUT = 5     # the size of the cut corners
THICK = 10  # the height of the lower edge
RIM = 4     # the width of the dark outline


def bar(x0, y0, x1, y1, cut=CUT):
    return [(x0 + cut, y0), (x1 - cut, y0), (x1, y0 + cut), (x1, y1 - cut), (x1 - cut, y1), (x0 + cut, y1), (x0, y1 - cut), (x0, y0 + cut)]


def angle():
    """An angle that points to the right."""
    x, y, far, wide = 24, 43, 33, 27
    return [(x + CUT, y - far), (x + wide - 3, y - far), (x + far + wide - CUT, y - CUT), (x + far + wide - CUT, y + CUT),
            (x + wide - 3, y + far), (x + CUT, y + far), (x, y + far - CUT), (x + far - CUT - 3, y), (x, y - far + CUT)]


def turned(points, quarters):
    """Turns an outline clockwise around the middle."""
    for _ in range(quarters):
        points = [(SIZE / 2 - (y - 43), 43 + x - SIZE / 2) for x, y in points]
    return points


def times():
    """A cross with slanted lines."""
    half = 39
    line = np.array(bar(-half, -11, half, 11, 4))
    return [[((x + side * y) * 0.707 + 48, (y - side * x) * 0.707 + 43) for x, y in line] for side in (1, -1)]


def check():
    return [(10, 41), (21, 30), (27, 30), (40, 43), (70, 13), (76, 13), (87, 24), (87, 30), (43, 74), (37, 74), (10, 47)]


def question():
    """The question mark of the game's font. Its point is lower than in texts, so that the thick edge above it fits."""
    point, hook = Face(stem=138, bar=112).question()
    scale, middle = 0.1, (min(x for x, _ in hook) + max(x for x, _ in hook)) / 2
    return [[(48 + (x - middle) * scale, low - y * scale) for x, y in outline] for outline, low in ((hook, 78), (point, 84))]


SIGNS = {'Next': [angle()], 'Down': [turned(angle(), 1)], 'Back': [turned(angle(), 2)], 'Up': [turned(angle(), 3)],
         'Plus': [bar(11, 31, 85, 55), bar(36, 6, 60, 80)], 'Minus': [bar(11, 31, 85, 55)], 'Close': times(), 'Check': [check()], 'Question': question()}


# The colours of a sign: its upper and its lower end, the light on its upper edges, its thick lower edge, and its outline.
WHITE = (255, 255, 255), (226, 226, 226), (255, 255, 255), (140, 140, 140), (16, 16, 16, 150)
GOLD = (255, 224, 96), (250, 164, 32), (255, 248, 200), (170, 88, 12), (40, 20, 8, 240)


def sign(outlines, high=SIZE, colors=WHITE):
    """Draws the outlines as one raised piece. `high` is the height of the picture."""
    y, x = (np.mgrid[:high * FINE, :SIZE * FINE] + 0.5) / FINE
    face = np.min([polygon(x, y, np.array(outline)) for outline in outlines], 0)
    lower = lambda by: np.pad(face, ((round(by * FINE), 0), (0, 0)), 'edge')[:len(face)]
    whole = np.min([lower(by) for by in np.arange(0, THICK + 0.1, 2)], 0)
    upper, low, light, edge, outline = colors
    color = np.dstack([np.interp(y, (8, high - 16), ends) for ends in zip(upper, low)])
    color[(face < 0) & (lower(3) > 0)] = light
    color[face >= 0] = edge
    color[whole >= 0] = outline[:3]
    alpha = np.where(whole < 0, 255.0, np.where(whole < RIM, float(outline[3]), 0))
    return smaller(np.dstack([color, alpha]), FINE)


def pointer():
    """The golden arrow that shows new players where to tap. It points down."""
    return sign([[(33, 6), (63, 6), (67, 10), (67, 52), (84, 52), (88, 60), (51, 110), (45, 110), (8, 60), (12, 52), (29, 52), (29, 10)]], 128, GOLD)
