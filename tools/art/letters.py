"""The letters of the logo as a font, and a lighter version of them for sentences."""
import math
import struct
import unicodedata

import numpy as np

EM = 950
HIGH, LOW = 740, 548  # the heights of capitals and of small letters like x
MIDDLE = 320          # the middle of signs like +
CUT = 105             # the size of the cut corners
DIGIT = 476           # the width of digits
UNIT = 0.8            # the size of units of time, compared with other small letters


def cross(a, b, c, d):
    """Returns the point where the line through a and b meets the line through c and d."""
    (ax, ay), (bx, by), (cx, cy), (dx, dy) = a, b, c, d
    ux, uy, vx, vy = bx - ax, by - ay, dx - cx, dy - cy
    part = ((cx - ax) * vy - (cy - ay) * vx) / (ux * vy - uy * vx)
    return ax + part * ux, ay + part * uy


def moved(points, x, y=0):
    return [(px + x, py + y) for px, py in points]


class Face:
    """Draws capitals, digits and signs. Each function returns the outlines of a letter. `Hole` marks those that are cut out.
    y is 0 at the base line. `stem` and `bar` are the widths of upright and of level lines."""

    def __init__(self, high=HIGH, stem=162, bar=134, wide=1, cut=CUT):
        self.h, self.stem, self.bar, self.wide, self.cut = high, stem, bar, wide, cut
        # The size of the cut corners inside a letter. With this size, the letter is as thick at its corners as elsewhere.
        self.inner = cut - 0.293 * (stem + bar)
        self.slant = 20

    def box(self, x0, y0, x1, y1, cut=0, corners='abcd'):
        """A box with cut corners: a is the upper left one, and the others follow clockwise."""
        a, b, c, d = (cut if corner in corners else 0 for corner in 'abcd')
        return tidy([(x0, y1 - a), (x0 + a, y1), (x1 - b, y1), (x1, y1 - b), (x1, y0 + c), (x1 - c, y0), (x0 + d, y0),
                     (x0, y0 + d)])

    def hole(self, x0, y0, x1, y1, corners='abcd'):
        return Hole(self.box(x0, y0, x1, y1, self.inner, corners))

    def A(self):
        h, b, w, top, foot = self.h, self.bar, 570 * self.wide, 196, self.stem + 6
        lean = (w - top) / 2
        inner = lambda y: foot + lean * y / h
        low = 0.15 * h
        bar = low + b * 0.92
        peak = (w / 2 - foot) * h / lean
        outline = [(0, 0), (lean, h), (w - lean, h), (w, 0), (w - foot, 0), (w - inner(low), low), (inner(low), low), (foot, 0)]
        return [outline, Hole([(inner(bar), bar), (w / 2, peak), (w - inner(bar), bar)])]

    def B(self):
        h, s, b, c, w = self.h, self.stem, self.bar, self.cut, 490 * self.wide
        m, n = 0.52 * h, 0.45 * c
        return [[(0, 0), (0, h), (w - 12 - c, h), (w - 12, h - c), (w - 12, m + n), (w - 12 - n, m), (w, m - n - 12), (w, c),
                 (w - c, 0)],
                self.hole(s, m + b * 0.46, w - s - 6, h - b, 'bc'), self.hole(s, b, w - s + 4, m - b * 0.46, 'bc')]

    def ends(self):
        """Returns how far the open ends of letters like C and J reach from the top or the bottom."""
        return self.bar + 0.14 * self.h

    def C(self):
        h, s, b, c, i, w = self.h, self.stem, self.bar, self.cut, self.inner, 475 * self.wide
        e = self.ends() + 0.02 * h
        return [[(c, 0), (0, c), (0, h - c), (c, h), (w - c, h), (w, h - c), (w, h - e), (w - s, h - e), (w - s, h - b - i),
                 (w - s - i, h - b), (s + i, h - b), (s, h - b - i), (s, b + i), (s + i, b), (w - s - i, b), (w - s, b + i),
                 (w - s, e), (w, e), (w, c), (w - c, 0)]]

    def D(self):
        h, s, b, w = self.h, self.stem, self.bar, 490 * self.wide
        return [self.box(0, 0, w, h, self.cut, 'bc'), self.hole(s, b, w - s, h - b, 'bc')]

    def E(self):
        h, s, b, w, t = self.h, self.stem, self.bar, 420 * self.wide, self.slant
        m, mid = 0.51 * h, 0.9 * w
        return [[(0, 0), (0, h), (w, h), (w - t, h - b), (s, h - b), (s, m + b * 0.46), (mid, m + b * 0.46),
                 (mid - t, m - b * 0.46), (s, m - b * 0.46), (s, b), (w - t, b), (w, 0)]]

    def F(self):
        h, s, b, w, t = self.h, self.stem, self.bar, 408 * self.wide, self.slant
        m, mid = 0.47 * h, 0.88 * w
        return [[(0, 0), (0, h), (w, h), (w - t, h - b), (s, h - b), (s, m + b * 0.46), (mid, m + b * 0.46),
                 (mid - t, m - b * 0.46), (s, m - b * 0.46), (s, 0)]]

    def G(self):
        h, s, b, c, i, w = self.h, self.stem, self.bar, self.cut, self.inner, 490 * self.wide
        e, g = self.ends(), 0.53 * h
        return [[(c, 0), (0, c), (0, h - c), (c, h), (w - c, h), (w, h - c), (w, h - e), (w - s, h - e), (w - s, h - b - i),
                 (w - s - i, h - b), (s + i, h - b), (s, h - b - i), (s, b + i), (s + i, b), (w - s, b), (w - s, g - b * 0.9),
                 (w * 0.53, g - b * 0.9), (w * 0.53, g), (w, g), (w, c), (w - c, 0)]]

    def H(self):
        h, s, b, w = self.h, self.stem, self.bar, 500 * self.wide
        m = 0.51 * h
        return [[(0, 0), (0, h), (s, h), (s, m + b / 2), (w - s, m + b / 2), (w - s, h), (w, h), (w, 0), (w - s, 0),
                 (w - s, m - b / 2), (s, m - b / 2), (s, 0)]]

    def I(self):
        return [self.box(0, 0, self.stem, self.h)]

    def J(self):
        h, s, b, c, i, w = self.h, self.stem, self.bar, self.cut, self.inner, 420 * self.wide
        e = self.ends()
        return [[(c, 0), (0, c), (0, e), (s * 0.94, e), (s * 0.94, b + i), (s * 0.94 + i, b), (w - s - i, b), (w - s, b + i),
                 (w - s, h), (w, h), (w, c), (w - c, 0)]]

    def K(self):
        h, s, w = self.h, self.stem, 515 * self.wide
        q, low, foot = s * 1.17, (s, 0.2 * h), w + 10
        slope = (h - low[1]) / (w - 6 - s)
        arm = low, (w - 6, h)
        tip = cross(*arm, (0, 0.55 * h), (1, 0.55 * h))
        lean = tip[0] - foot, tip[1]
        inner = cross(*arm, (foot - q, 0), (foot - q + lean[0], lean[1]))
        return [[(0, 0), (0, h), (s, h), (s, low[1] + q * slope), (w - 6 - q, h), (w - 6, h), tip, (foot, 0), (foot - q, 0),
                 inner, low, (s, 0)]]

    def L(self):
        h, s, b, w = self.h, self.stem, self.bar, 402 * self.wide
        return [[(0, 0), (0, h), (s, h), (s, b), (w - self.slant, b), (w, 0)]]

    def M(self):
        h, s, w = self.h, self.stem, 680 * self.wide
        p, v, low, flat = s + 26, 0.4 * h, 0.07 * h, 48
        side = low + (h - v) / (w / 2 - p) * (w / 2 - flat - s)
        return [[(0, 0), (0, h), (p, h), (w / 2, v), (w - p, h), (w, h), (w, 0), (w - s, 0), (w - s, side), (w / 2 + flat, low),
                 (w / 2 - flat, low), (s, side), (s, 0)]]

    def N(self):
        h, s, w = self.h, self.stem, 520 * self.wide
        p = s + 4
        slope = 0.6 * h / (w - s - p)
        return [[(0, 0), (0, h), (p, h), (w - s, h - slope * (w - s - p)), (w - s, h), (w, h), (w, 0), (w - p, 0),
                 (s, slope * (w - s - p)), (s, 0)]]

    def O(self):
        h, s, b, w = self.h, self.stem, self.bar, 500 * self.wide
        return [self.box(0, 0, w, h, self.cut), self.hole(s, b, w - s, h - b)]

    def P(self):
        h, s, b, c, w = self.h, self.stem, self.bar, self.cut, 475 * self.wide
        p = 0.33 * h
        return [[(0, 0), (0, h), (w - c, h), (w, h - c), (w, p + c), (w - c, p), (s, p), (s, 0)],
                self.hole(s, p + b, w - s, h - b, 'bc')]

    def Q(self):
        w = 500 * self.wide
        return self.O() + [[(w * 0.5, 0.27 * self.h), (w * 0.76, 0.27 * self.h), (w + 26, -36), (w - 126, -36)]]

    def R(self):
        h, s, b, c, w = self.h, self.stem, self.bar, self.cut, 490 * self.wide
        p, q, foot = 0.35 * h, s * 1.1, w + 16
        waist = w - 0.62 * c, p + 0.1 * c
        lean = (foot - waist[0]) / waist[1]
        return [[(0, 0), (0, h), (w - c, h), (w, h - c), (w, p + 0.72 * c), waist, (foot, 0), (foot - q, 0),
                 (foot - q - lean * p, p), (s, p), (s, 0)],
                self.hole(s, p + b * 0.96, w - s, h - b, 'bc')]

    def S(self):
        h, s, b, c, i, w = self.h, self.stem, self.bar, self.cut, self.inner, 470 * self.wide
        m, half = 0.505 * h, b * 0.5
        gap = h - b - m - half
        e = b + 0.56 * gap
        return [[(c, h), (w - c, h), (w, h - c), (w, h - e), (w - s, h - e), (w - s, h - b - i), (w - s - i, h - b),
                 (s + i, h - b), (s, h - b - i), (s, m + half + i), (s + i, m + half), (w - c, m + half), (w, m + half - c),
                 (w, c), (w - c, 0), (c, 0), (0, c), (0, e), (s, e), (s, b + i), (s + i, b), (w - s - i, b), (w - s, b + i),
                 (w - s, m - half - i), (w - s - i, m - half), (c, m - half), (0, m - half + c), (0, h - c)]]

    def T(self):
        h, s, b, w = self.h, self.stem, self.bar, 458 * self.wide
        return [[(0, h), (w, h), (w, h - b), (w / 2 + s / 2, h - b), (w / 2 + s / 2, 0), (w / 2 - s / 2, 0),
                 (w / 2 - s / 2, h - b), (0, h - b)]]

    def U(self):
        h, s, b, c, i, w = self.h, self.stem, self.bar, self.cut, self.inner, 496 * self.wide
        return [[(0, h), (s, h), (s, b + i), (s + i, b), (w - s - i, b), (w - s, b + i), (w - s, h), (w, h), (w, c), (w - c, 0),
                 (c, 0), (0, c)]]

    def V(self):
        h, w, low, top = self.h, 556 * self.wide, 196, self.stem + 8
        lean = (w - low) / 2
        return [[(0, h), (top, h), (w / 2, h - (w / 2 - top) * h / lean), (w - top, h), (w, h), (w - lean, 0), (lean, 0)]]

    def W(self):
        h, s = self.h, self.stem
        d, t, f, m = 160 * self.wide, 166, s - 8, 46
        half = d + t - f + d + m
        left = (f, h), (f + d, 0)
        middle = (d + t - f, 0), (d + t - f + d, h)
        notch = (half - d - t) * h / d
        points = [(0, h), (f, h), cross(*left, *middle), (half - m, h)]
        return [points + [(2 * half - x, y) for x, y in points[::-1]] + [(2 * half - d, 0), (2 * half - d - t, 0),
                                                                         (half, notch), (d + t, 0), (d, 0)]]

    def X(self):
        h, w, q = self.h, 545 * self.wide, self.stem + 26
        falls, rises = ((q, h), (w, 0)), ((0, 0), (w - q, h))
        x, y = cross(*falls, *rises)
        side = cross((q, 0), (w, h), *falls)
        return [[(0, h), (q, h), (x, y), (w - q, h), (w, h), side, (w, 0), (w - q, 0), (w / 2, h - y), (q, 0), (0, 0),
                 (w - side[0], h / 2)]]

    def Y(self):
        h, s, w, q = self.h, self.stem, 530 * self.wide, self.stem + 16
        low = 0.36 * h
        slope = (h - low) / (w / 2 - s / 2)
        return [[(0, h), (q, h), (w / 2, h - slope * (w / 2 - q)), (w - q, h), (w, h), (w / 2 + s / 2, low), (w / 2 + s / 2, 0),
                 (w / 2 - s / 2, 0), (w / 2 - s / 2, low)]]

    def Z(self):
        h, b, w, q = self.h, self.bar, 450 * self.wide, self.stem * 1.2
        return [[(0, h), (w, h), (w, h - b), (q, b), (w, b), (w, 0), (0, 0), (0, b), (w - q, h - b), (0, h - b)]]

    def sharp(self):
        """Returns the letter ẞ."""
        h, s, b, c, i, w = self.h, self.stem, self.bar, self.cut, self.inner, 520 * self.wide
        m, x, r, q = 0.58 * h, s + 44, w - 20, 200
        return [[(0, 0), (0, h - c), (c, h), (r, h), (r, h - b), (w - c - 20, m), (w - c, m), (w, m - c), (w, c), (w - c, 0),
                 (x, 0), (x, b), (w - s - i, b), (w - s, b + i), (w - s, m - b - i), (w - s - i, m - b), (x, m - b),
                 (x, m - b + 24), (r - q, h - b), (s + i, h - b), (s, h - b - i), (s, 0)]]

    # Digits all have the same height. `glyphs` gives them the same width, so that changing numbers don't move.

    def zero(self):
        h, s, b, w = self.h, self.stem, self.bar, DIGIT
        return [self.box(0, 0, w, h, self.cut), self.hole(s, b, w - s, h - b)]

    def one(self):
        h, s, w = self.h, self.stem, 360
        return [[(w, 0), (w, h), (w - 140, h), (0, h - 124), (0, h - 264), (w - s, h - 178), (w - s, 0)]]

    def two(self):
        h, s, b, c, i, w = self.h, self.stem, self.bar, self.cut, self.inner, DIGIT
        e, bend, start = self.ends(), 0.5 * h, b + 34
        slope = (bend - b) / (w - s * 1.3)
        return [[(0, h - e), (0, h - c), (c, h), (w - c, h), (w, h - c), (w, bend), (s * 1.3, b), (w, b), (w, 0), (0, 0),
                 (0, start), (w - s, start + slope * (w - s)), (w - s, h - b - i), (w - s - i, h - b), (s + i, h - b),
                 (s, h - b - i), (s, h - e)]]

    def three(self):
        h, s, b, c, i, w = self.h, self.stem, self.bar, self.cut, self.inner, DIGIT
        m, half, n = 0.51 * h, b * 0.47, 0.45 * c
        e = self.ends() - 14
        return [[(0, h - e), (0, h - c), (c, h), (w - c, h), (w, h - c), (w, m + n), (w - n, m), (w, m - n), (w, c), (w - c, 0),
                 (c, 0), (0, c), (0, e), (s, e), (s, b + i), (s + i, b), (w - s - i, b), (w - s, b + i), (w - s, m - half - i),
                 (w - s - i, m - half), (w * 0.36, m - half), (w * 0.36, m + half), (w - s - i, m + half),
                 (w - s, m + half + i), (w - s, h - b - i), (w - s - i, h - b), (s + i, h - b), (s, h - b - i), (s, h - e)]]

    def four(self):
        h, s, b, w, r = self.h, self.stem, self.bar, DIGIT, 42
        low, tip = 0.16 * h, w - r - s - 58
        high = low + b
        lean = tip / (h - high)
        x = s * 1.02
        return [[(w - r, 0), (w - r - s, 0), (w - r - s, low), (0, low), (0, high), (tip, h), (w - r, h), (w - r, high),
                 (w, high), (w, low), (w - r, low)], Hole([(w - r - s, high), (x, high),
                                                           (w - r - s, high + (w - r - s - x) / lean)])]

    def five(self):
        h, s, b, c, i, w = self.h, self.stem, self.bar, self.cut, self.inner, DIGIT
        top, e = 0.62 * h, self.ends() - 14
        return [[(0, h), (w - 16, h), (w - 16, h - b), (s, h - b), (s, top), (w - c, top), (w, top - c), (w, c), (w - c, 0),
                 (c, 0), (0, c), (0, e), (s, e), (s, b + i), (s + i, b), (w - s - i, b), (w - s, b + i), (w - s, top - b - i),
                 (w - s - i, top - b), (0, top - b)]]

    def six(self):
        h, s, b, c, i, w = self.h, self.stem, self.bar, self.cut, self.inner, DIGIT
        top, e = 0.6 * h, b + 0.11 * h
        return [[(c, 0), (0, c), (0, h - c), (c, h), (w - c, h), (w, h - c), (w, h - e), (w - s, h - e), (w - s, h - b - i),
                 (w - s - i, h - b), (s + i, h - b), (s, h - b - i), (s, top), (w - c, top), (w, top - c), (w, c), (w - c, 0)],
                self.hole(s, b, w - s, top - b * 0.96)]

    def seven(self):
        h, b, w = self.h, self.bar, DIGIT
        foot, q = 92, self.stem * 1.06
        return [[(0, h), (w, h), (w, h - b - 8), (foot + q, 0), (foot, 0), (w - q, h - b), (0, h - b)]]

    def eight(self):
        h, s, b, c, w = self.h, self.stem, self.bar, self.cut, DIGIT
        m, n = 0.515 * h, 0.42 * c
        return [[(c, 0), (0, c), (0, m - n), (n, m), (0, m + n), (0, h - c), (c, h), (w - c, h), (w, h - c), (w, m + n),
                 (w - n, m), (w, m - n), (w, c), (w - c, 0)], self.hole(s, b, w - s, m - b * 0.46),
                 self.hole(s, m + b * 0.46, w - s, h - b)]

    def nine(self):
        return [type(outline)((DIGIT - x, self.h - y) for x, y in outline) for outline in self.six()]

    # Punctuation

    def dot(self, y=0, x=0):
        return [self.box(x, y, x + self.stem, y + self.stem * 0.96, 26)]

    def comma(self, y=0, x=0):
        s = self.stem
        return [[(x, y + s * 0.96), (x + s, y + s * 0.96), (x + s, y + s * 0.2), (x + s * 0.5, y - s * 0.72),
                 (x + s * 0.06, y - s * 0.72), (x + s * 0.34, y), (x, y)]]

    def shout(self):
        s, h = self.stem, self.h
        return self.dot() + [[(-8, h), (s + 8, h), (s - 18, 0.33 * h), (18, 0.33 * h)]]

    def question(self):
        h, s, b, c, i, w = self.h, self.stem, self.bar, self.cut, self.inner, 450
        e, x, low = self.ends() - 10, 0.5 * w - s / 2 - 6, 0.33 * h
        return self.dot(0, x) + [[(0, h - e), (0, h - c), (c, h), (w - c, h), (w, h - c), (w, 0.6 * h), (x + s, 0.45 * h),
                                  (x + s, low), (x, low), (x, 0.53 * h), (w - s, 0.66 * h), (w - s, h - b - i),
                                  (w - s - i, h - b), (s + i, h - b), (s, h - b - i), (s, h - e)]]

    def hyphen(self, w=250):
        return [self.box(0, (LOW - self.bar) / 2, w, (LOW + self.bar) / 2)]

    def slash(self):
        return [[(0, -40), (220, self.h + 20), (350, self.h + 20), (130, -40)]]

    def bracket(self):
        low, high, t, w, end, c = -100, self.h + 50, 122, 136, 112, 200
        outline = [(w, low), (0, low + c), (0, high - c), (w, high), (w + end, high), (t, high - c - 16), (t, low + c + 16),
                   (w + end, low)]
        return [softened(outline, 120)]

    def plus(self, a=400, t=128):
        p, q, r = (a - t) / 2, (a + t) / 2, a
        return [moved([(0, p), (0, q), (p, q), (p, r), (q, r), (q, q), (r, q), (r, p), (q, p), (q, 0), (p, 0), (p, p)], 0,
                      MIDDLE - a / 2)]

    def minus(self, a=400, t=128):
        return [box(0, MIDDLE - t / 2, a, MIDDLE + t / 2)]

    def times(self):
        """A turned plus sign. It is as wide as a digit and a little lower than capitals."""
        size, middle = 540, 0.47 * HIGH
        c = math.sqrt(0.5)
        (plus,) = self.plus(size, 134)
        return [[(c * (x - y), middle + c * (x + y - size / 2 - MIDDLE)) for x, y in plus]]

    def percent(self):
        h, s, w, t = self.h, 108, 330, 96
        ring = lambda x, y: [self.box(x, y, x + w, y + 0.47 * h, 74),
                             Hole(self.box(x + s, y + t, x + w - s, y + 0.47 * h - t, 18))]
        return ring(0, 0.53 * h) + ring(w + 130, 0) + [[(170, 0), (w + 170, h), (w + 290, h), (290, 0)]]

    def angle(self):
        w, t, high = 250, 140, 524
        return [moved([(0, 0), (w - t, high / 2), (0, high), (t, high), (w, high / 2), (t, 0)], 0, MIDDLE - high / 2)]


class SmallFace(Face):
    """Draws lower-case letters. `top` is the upper end of letters like b, and `low` is the lower end of letters like p."""

    def __init__(self, thickness=1):
        super().__init__(LOW, 150 * thickness, 112 * thickness, 0.88, 116)
        self.inner = 50 + 77 * (1 - thickness)
        self.top, self.low = 750, -190

    def a(self):
        h, s, b, c, i, w = self.h, self.stem, self.bar, self.cut, self.inner, 438
        m, n = 0.6 * h, 0.8 * c
        return [[(30, h), (w - c, h), (w, h - c), (w, 0), (n, 0), (0, n), (0, m - n), (n, m), (w - s, m), (w - s, h - b - i),
                 (w - s - i, h - b), (30 + self.slant, h - b)], self.hole(s - 6, b * 0.88, w - s, m - b * 0.82, 'ad')]

    def b(self):
        h, s, b, c, w = self.h, self.stem, self.bar, self.cut, 448
        return [[(0, 0), (0, self.top), (s, self.top), (s, h), (w - c, h), (w, h - c), (w, c), (w - c, 0)],
                self.hole(s, b, w - s, h - b, 'bc')]

    def c(self):
        h, s, b, c, i, w = self.h, self.stem, self.bar, self.cut, self.inner, 412
        e, n, t = b + 0.13 * h, 0.8 * c, 0.86 * s
        return [[(c, 0), (0, c), (0, h - c), (c, h), (w - n, h), (w, h - n), (w, h - e), (w - t, h - e), (w - t, h - b),
                 (s + i, h - b), (s, h - b - i), (s, b + i), (s + i, b), (w - t, b), (w - t, e), (w, e), (w, n), (w - n, 0)]]

    def d(self):
        return mirrored(self.b())

    def e(self):
        h, s, b, c, i, w = self.h, self.stem, self.bar, self.cut, self.inner, 444
        low, high = 0.385 * h, 0.385 * h + b * 0.86
        return [[(c, 0), (0, c), (0, h - c), (c, h), (w - c, h), (w, h - c), (w, low), (s, low), (s, b + i), (s + i, b),
                 (w - 12, b), (w - 12 - self.slant, 0)], self.hole(s, high, w - s, h - b + 4, 'ab')]

    def f(self):
        h, s, b, c, i, w, x, t = self.h, self.stem, self.bar, self.cut, self.inner, 330, 52, self.slant
        top = self.top
        return [[(x, 0), (x, h - b), (0, h - b), (0, h), (x, h), (x, top - c), (x + c, top), (w, top), (w - t, top - b),
                 (x + s + i, top - b), (x + s, top - b - i), (x + s, h), (w - 6, h), (w - 6 - t, h - b), (x + s, h - b),
                 (x + s, 0)]]

    def g(self):
        h, s, b, c, i, w, d, low = self.h, self.stem, self.bar, self.cut, self.inner, 448, self.low - 14, 0
        return [[(c, h), (w, h), (w, d + c), (w - c, d), (30, d), (30 + self.slant, d + b), (w - s - i, d + b),
                 (w - s, d + b + i), (w - s, low), (c, low), (0, low + c), (0, h - c)],
                self.hole(s, low + b, w - s, h - b, 'ad')]

    def h_(self):
        return [[(0, 0), (0, self.top), (self.stem, self.top), (self.stem, self.h), *self.n()[0][2:]]]

    def i(self):
        return self.dotless() + [self.box(0, self.top - 122, self.stem, self.top)]

    def dotless(self):
        return [self.box(0, 0, self.stem, self.h)]

    def j(self):
        h, s, b, c, i, d, x = self.h, self.stem, self.bar, self.cut, self.inner, self.low, 118
        return [[(x, h), (x + s, h), (x + s, d + c), (x + s - c, d), (0, d), (self.slant, d + b), (x - i, d + b),
                 (x, d + b + i)], self.box(x, self.top - 122, x + s, self.top)]

    def k(self):
        (outline,) = self.K()
        return [[(x, self.top if x <= self.stem and y == self.h else y) for x, y in outline]]

    def l(self):
        return [self.box(0, 0, self.stem, self.top)]

    def m(self):
        h, s, b, c, i, w = self.h, self.stem * 0.95, self.bar, self.cut, self.inner, 676
        x = w / 2 - s / 2
        return [[(0, 0), (0, h), (w - c, h), (w, h - c), (w, 0), (w - s, 0), (w - s, h - b - i), (w - s - i, h - b),
                 (x + s, h - b), (x + s, 0), (x, 0), (x, h - b - i), (x - i, h - b), (s, h - b), (s, 0)]]

    def n(self):
        h, s, b, c, i, w = self.h, self.stem, self.bar, self.cut, self.inner, 446
        return [[(0, 0), (0, h), (w - c, h), (w, h - c), (w, 0), (w - s, 0), (w - s, h - b - i), (w - s - i, h - b), (s, h - b),
                 (s, 0)]]

    def o(self):
        h, s, b, w = self.h, self.stem, self.bar, 452
        return [self.box(0, 0, w, h, self.cut), self.hole(s, b, w - s, h - b)]

    def p(self):
        return [type(part)((x, self.low if y == self.top else self.h - y) for x, y in part) for part in self.b()]

    def q(self):
        return mirrored(self.p())

    def r(self):
        h, s, b, w = self.h, self.stem, self.bar, 324
        c, e, t, i = 64, b + 0.14 * h, 116, 22
        return [[(0, 0), (0, h), (w - c, h), (w, h - c), (w, h - e), (w - t, h - e), (w - t, h - b), (s + i, h - b),
                 (s, h - b - i), (s, 0)]]

    def s(self):
        h, s, b, c, i, w, t = self.h, self.stem, self.bar * 0.96, self.cut, self.inner, 420, self.slant
        m, half = 0.505 * h, b * 0.5
        return [[(c, h), (w - 20, h), (w - 20 - t, h - b), (s + i, h - b), (s, h - b - i), (s, m + half + i), (s + i, m + half),
                 (w - c, m + half), (w, m + half - c), (w, c), (w - c, 0), (14, 0), (14 + t, b), (w - s - i, b), (w - s, b + i),
                 (w - s, m - half - i), (w - s - i, m - half), (c, m - half), (0, m - half + c), (0, h - c)]]

    def t(self):
        h, s, b, c, i, w, x, t = self.h, self.stem, self.bar, self.cut, self.inner, 336, 52, self.slant
        top = h + 130
        return [[(x, c), (x, h - b), (0, h - b), (0, h), (x, h), (x, top), (x + s, top), (x + s, h), (w - 6, h),
                 (w - 6 - t, h - b), (x + s, h - b), (x + s, b + i), (x + s + i, b), (w - t, b), (w, 0), (x + c, 0)]]

    def u(self):
        w = 446
        return [[(w - x, self.h - y) for x, y in self.n()[0]]]

    def v(self):
        h, w, low, top = self.h, 476, 164, self.stem + 6
        lean = (w - low) / 2
        return [[(0, h), (top, h), (w / 2, h - (w / 2 - top) * h / lean), (w - top, h), (w, h), (w - lean, 0), (lean, 0)]]

    def w(self):
        h, s = self.h, self.stem
        d, t, f, m = 130, 132, s - 20, 36
        half = d + t - f + d + m
        notch = (half - d - t) * h / d
        points = [(0, h), (f, h), cross((f, h), (f + d, 0), (d + t - f, 0), (d + t - f + d, h)), (half - m, h)]
        return [points + [(2 * half - x, y) for x, y in points[::-1]] + [(2 * half - d, 0), (2 * half - d - t, 0),
                                                                         (half, notch), (d + t, 0), (d, 0)]]

    def x(self):
        return self.X()

    def y(self):
        (v,) = self.v()
        (right, h), (foot, _), d = v[4], v[5], self.low
        lean = (right - foot) * (h - d) / h
        inner = v[3][0]
        left = cross(v[0], v[6], v[3], (inner - lean, d))
        return [v[:5] + [(right - lean, d), (inner - lean, d), left]]

    def z(self):
        return self.Z()

    def sharp(self):
        """Returns the letter ß."""
        h, s, b, c, i, w = self.top, self.stem, self.bar, self.cut, self.inner, 470
        m, half, n, x, r = 0.52 * h, b * 0.48, 0.4 * c, s + 46, w - 14
        return [[(0, 0), (0, h - c), (c, h), (r - c, h), (r, h - c), (r, m + n), (r - n, m), (w, m - n - 14), (w, c),
                 (w - c, 0), (x, 0), (x, b), (w - s - i, b), (w - s, b + i), (w - s, m - half - i), (w - s - i, m - half),
                 (x, m - half), (x, m + half), (r - s - i, m + half), (r - s, m + half + i), (r - s, h - b - i),
                 (r - s - i, h - b), (s + i, h - b), (s, h - b - i), (s, 0)]]


class Hole(list):
    """An outline that is cut out."""


def softened(outline, size):
    """Replaces the obtuse corners of an outline by curves. Each curve uses up to `size` of the lines beside it."""
    soft = type(outline)()
    for before, point, after in zip(outline[-1:] + outline[:-1], outline, outline[1:] + outline[:1]):
        (ax, ay), (bx, by) = ((x - point[0], y - point[1]) for x, y in (before, after))
        a, b = math.hypot(ax, ay), math.hypot(bx, by)
        if not -0.97 < (ax * bx + ay * by) / a / b < -0.5:
            soft.append(point)
            continue
        reach = min(size, 0.5 * a, 0.5 * b)
        for part in (0, 1 / 3, 2 / 3, 1):
            first, last = reach / a * (1 - part) ** 2, reach / b * part ** 2
            soft.append((point[0] + ax * first + bx * last, point[1] + ay * first + by * last))
    return soft


def tidy(points):
    return [p for p, before in zip(points, points[-1:] + points[:-1]) if math.dist(p, before) > 0.01]


def mirrored(outlines):
    return [type(outline)((-x, y) for x, y in outline) for outline in outlines]


def box(x0, y0, x1, y1):
    return [(x0, y0), (x0, y1), (x1, y1), (x1, y0)]


# The marks of accented letters. x is relative to the middle of the letter, and y to its upper edge, or to the base line
# for marks below.
MARKS = {
    0x300: [[(-130, 150), (10, 150), (80, 36), (-20, 36)]],
    0x301: [[(130, 150), (-10, 150), (-80, 36), (20, 36)]],
    0x302: [[(-150, 36), (-60, 150), (60, 150), (150, 36), (36, 36), (0, 82), (-36, 36)]],
    0x303: [[(-150, 40), (-150, 104), (-104, 140), (-40, 140), (40, 104), (150, 150), (150, 86), (104, 46), (40, 46),
             (-40, 84)]],
    0x304: [box(-140, 46, 140, 136)],
    0x306: [[(-140, 150), (-44, 150), (-30, 116), (30, 116), (44, 150), (140, 150), (96, 36), (-96, 36)]],
    0x307: [box(-62, 40, 62, 150)],
    0x308: [box(-164, 40, -38, 150), box(38, 40, 164, 150)],
    0x30a: [[(-106, 66), (-106, 140), (-60, 186), (60, 186), (106, 140), (106, 66), (60, 20), (-60, 20)],
            Hole(box(-34, 72, 34, 134))],
    0x30b: [[(30, 150), (-90, 150), (-140, 36), (-50, 36)], [(180, 150), (60, 150), (10, 36), (100, 36)]],
    0x30c: [[(-150, 150), (-36, 150), (0, 104), (36, 150), (150, 150), (60, 36), (-60, 36)]],
    0x326: [[(-70, -40), (60, -40), (60, -110), (10, -190), (-70, -190), (-30, -120), (-70, -120)]],
    0x327: [[(-50, 10), (50, 10), (50, -40), (90, -70), (90, -140), (40, -180), (-90, -180), (-90, -110), (-10, -110),
             (-10, -80), (-50, -80)]],
    0x328: [[(20, 10), (140, 10), (80, -70), (80, -100), (150, -100), (150, -180), (20, -180), (-30, -130), (-30, -70)]],
}


GAP = 92     # between two upright lines
SPACE = 250  # the width of a space
FAR = 1000.0  # the space beside a letter in rows that the letter doesn't reach
ROWS = np.arange(-50, HIGH, 15) + 7.5  # the heights at which the space beside a letter is measured


class Glyph:
    """A letter with its outlines. Letters that need the same space at their sides have the same `key`. `high` is the height
    up to which the space between this letter and its neighbours is measured. If `width` is set, the letter is in the
    middle of this width."""

    def __init__(self, key, outlines, high=HIGH, width=None):
        self.key, self.high = key, high
        xs = [x for outline in outlines for x, _ in outline] or [0]
        drawn = max(xs) - min(xs)
        self.width = width or drawn
        move = (self.width - drawn) / 2 - min(xs)
        self.outlines = [type(outline)(moved(outline, move)) for outline in outlines]

    def sides(self):
        """Returns for each row how much space there is at the left and at the right of the letter."""
        if not self.outlines:  # a space has the sides of an upright line
            return np.zeros((2, len(ROWS)), int)
        left, right = np.full(len(ROWS), FAR), np.full(len(ROWS), FAR)
        for outline in self.outlines:
            for (ax, ay), (bx, by) in zip(outline, outline[1:] + outline[:1]):
                if ay == by:
                    continue
                part = (ROWS - ay) / (by - ay)
                x = np.where((part >= 0) & (part <= 1), ax + part * (bx - ax), np.nan)
                left, right = np.fmin(left, x), np.fmin(right, self.width - x)
        return np.rint(left).astype(int), np.rint(right).astype(int)  # whole numbers have the same sum on each machine


def nearest(side):
    """Returns the space at a side if the letter's corners are considered that are a little higher or lower."""
    wide = np.pad(side, 3, constant_values=int(FAR))
    return np.min([wide[i:i + len(side)] for i in range(7)], 0)


def distance(first, second):
    """Returns the distance between two letters at which they look evenly spaced."""
    right, left = first.sides()[1], second.sides()[0]
    deep = 150  # space that is further away from the letter doesn't count
    used = (ROWS > 0) & (ROWS < min(first.high, second.high))
    room = np.minimum(right, deep) + np.minimum(left, deep)
    # Between upright lines, `free` is 0. The more room there is on average, the closer are the letters.
    free = np.minimum(room, 1.35 * deep)[used].mean()
    close = GAP - 0.2 * free - 0.0023 * free * free
    return max(close, 76 - np.min(nearest(right) + left), -0.4 * min(first.width, second.width))


def narrowed(outlines, width):
    return [type(outline)((x * width, y) for x, y in outline) for outline in outlines]


def glyphs(thickness, width):
    """Returns all letters, digits and signs by their characters."""
    face = Face(stem=162 * thickness, bar=134 * thickness)
    all = {letter: getattr(face, letter)() for letter in 'ABCDEFGHIJKLMNOPQRSTUVWXYZ'}
    for digit, name in enumerate(('zero', 'one', 'two', 'three', 'four', 'five', 'six', 'seven', 'eight', 'nine')):
        all[str(digit)] = getattr(face, name)()
    s, h = face.stem, HIGH
    beside = lambda outlines, by: outlines + [type(outline)(moved(outline, by)) for outline in outlines]
    quote = face.comma(h - s * 0.96)
    opening = [[(s - x, 2 * h - s * 1.68 - y) for x, y in outline] for outline in quote]
    upright = [[(0, h), (s * 0.86, h), (s * 0.72, h - 250), (s * 0.14, h - 250)]]
    left = mirrored(face.angle())
    upper_dot = face.dot(LOW - s * 0.96)
    # Texts contain the simple apostrophe of keyboards. It looks like the typographic one.
    all.update({
        ' ': [], '\u00a0': [], '.': face.dot(), ',': face.comma(), ':': face.dot() + upper_dot, ';': face.comma() + upper_dot,
        '…': face.dot() + face.dot(0, s + 70) + face.dot(0, 2 * (s + 70)), '·': face.dot(0.38 * h), '!': face.shout(),
        '?': face.question(), "'": quote, '"': beside(upright, s + 34), '’': quote, '‘': opening,
        '”': beside(quote, s + 40), '“': beside(opening, s + 40), '‚': face.comma(), '„': beside(face.comma(), s + 40),
        '-': face.hyphen(), '–': face.hyphen(420), '—': face.hyphen(640), '/': face.slash(), '\\': mirrored(face.slash()),
        '(': face.bracket(), ')': mirrored(face.bracket()), '+': face.plus(), '−': face.minus(), '×': face.times(), '%': face.percent(),
        '›': face.angle(), '‹': left, '»': beside(face.angle(), 220), '«': beside(left, 220)})
    all['ẞ'] = face.sharp()
    shapes = {character: Glyph(character, narrowed(outlines, width)) for character, outlines in all.items()}
    shapes.update((digit, Glyph('0', narrowed(all[digit], width), width=DIGIT * width)) for digit in '0123456789')
    # Small letters are slightly thicker and wider than drawn, so that they fit the capitals.
    small = SmallFace(thickness + 0.06)
    names = {letter: letter for letter in 'abcdefghijklmnopqrstuvwxyz'} | {'h': 'h_', 'ı': 'dotless', 'ß': 'sharp'}
    shapes.update((letter, Glyph(letter, narrowed(getattr(small, name)(), width * 1.04), LOW))
                  for letter, name in names.items())
    # Times like "5m 38s" have smaller letters for their units. These letters are in the private area of Unicode.
    for unit in 'smhdwTW':
        outlines = [type(outline)((x * UNIT, y * UNIT) for x, y in outline) for outline in shapes[unit].outlines]
        shapes[chr(0xe000 + ord(unit))] = Glyph(f'unit {unit}', outlines, shapes[unit].high * UNIT)
    for character in accented_letters():
        letter, mark = unicodedata.normalize('NFD', character)
        high = HIGH if letter.isupper() else small.top if letter in 'bdfhklt' else LOW
        # An accent replaces the dot.
        shapes[character] = accented(shapes['ı' if letter == 'i' and ord(mark) != 0x328 else letter], ord(mark), high)
    bars = {'ŁL': [(-50, 215), (-50, 325), (270, 475), (270, 365)], 'ØO': [(0, -40), (-40, 30), (480, 780), (520, 710)],
            'ĐD': [(-56, 310), (-56, 430), (250, 430), (250, 310)], 'łl': [(-50, 300), (-50, 400), (196, 500), (196, 400)],
            'øo': [(20, -40), (-50, 10), (422, 588), (492, 538)], 'đd': [(230, 600), (230, 684), (500, 684), (500, 600)]}
    for (character, letter), bar in bars.items():
        shapes[character] = Glyph(character, shapes[letter].outlines + narrowed([bar], width), shapes[letter].high)
    return shapes


def accented_letters():
    """Returns the characters that consist of a letter and one of the marks."""
    for character in map(chr, [*range(0xc0, 0x180), *range(0x218, 0x21c)]):
        parts = unicodedata.normalize('NFD', character)
        if len(parts) == 2 and parts[0].isascii() and ord(parts[1]) in MARKS:
            yield character


def accented(letter, mark, high):
    move = letter.width / 2, 0 if mark >= 0x326 else high
    glyph = Glyph(letter.key, letter.outlines, letter.high)
    glyph.outlines = glyph.outlines + [type(outline)(moved(outline, *move)) for outline in MARKS[mark]]
    return glyph


def has_font_order(outline):
    """Returns true if the points have the order that a font needs: clockwise, but counterclockwise for a hole."""
    area = sum(ax * by - bx * ay for (ax, ay), (bx, by) in zip(outline, outline[1:] + outline[:1]))
    return (area < 0) != isinstance(outline, Hole)


def drawn(outlines, left):
    """Returns the description of a letter in the font file."""
    if not outlines:
        return b''
    outlines = [outline if has_font_order(outline) else outline[::-1] for outline in outlines]
    outlines = [[(round(x + left), round(y)) for x, y in outline] for outline in outlines]
    points = [point for outline in outlines for point in outline]
    xs, ys = zip(*points)
    ends = np.cumsum([len(outline) for outline in outlines]) - 1
    steps = lambda values: struct.pack(f'>{len(values)}h', *np.diff(values, prepend=0))
    data = struct.pack('>5h', len(outlines), min(xs), min(ys), max(xs), max(ys)) + struct.pack(f'>{len(ends)}HH', *ends, 0)
    return data + b'\1' * len(points) + steps(xs) + steps(ys) + b'\0' * (len(points) % 2)


def kerning(shapes):
    """Returns the table that moves pairs of letters closer together. Letters of the same `key` form a class."""
    keys = list(dict.fromkeys(shape.key for shape in shapes))
    first = {shape.key: shape for shape in shapes[::-1]}
    values = np.zeros((len(keys) + 1, len(keys) + 1), int)
    for i, one in enumerate(keys):
        for j, two in enumerate(keys):
            if first[one].outlines or first[two].outlines:
                values[i + 1, j + 1] = round(distance(first[one], first[two]) - GAP)
    classes = struct.pack(f'>3H{len(shapes)}H', 1, 1, len(shapes), *(keys.index(shape.key) + 1 for shape in shapes))
    covered = struct.pack('>5H', 2, 1, 1, len(shapes), 0)
    size = 16 + values.size * 2
    pairs = struct.pack('>8H', 2, size, 4, 0, size + 10, size + 10,
                        *values.shape) + values.astype('>i2').tobytes() + covered + classes
    scripts = struct.pack('>H4sH', 1, b'DFLT', 8) + struct.pack('>HH', 4, 0) + struct.pack('>HHHH', 0, 0xffff, 1, 0)
    features = struct.pack('>H4sH', 1, b'kern', 8) + struct.pack('>HHH', 0, 1, 0)
    lookups = struct.pack('>HH', 1, 4) + struct.pack('>HHHH', 2, 0, 1, 8) + pairs
    return struct.pack('>HHHHH', 1, 0, 10, 10 + len(scripts), 10 + len(scripts) + len(features)) + scripts + features + lookups


def search_fields(count, size):
    """Returns three numbers that help programs to search a table of a font. The table has `count` entries of `size` bytes.
    The search begins with the first entries, whose number is the largest possible power of two. The numbers are the size of
    these entries, the exponent of the power, and the size of the other entries."""
    exponent = count.bit_length() - 1
    return size << exponent, exponent, (count - (1 << exponent)) * size


def font(thickness=1, width=1, size=1):
    """Returns the content of a TrueType file. The arguments compare its letters with those of the logo."""
    by_character = glyphs(thickness, width)
    units = round(EM / size)
    missing = Glyph('', [box(0, 0, 400, HIGH), Hole(box(80, 80, 320, HIGH - 80))])
    characters = sorted(by_character)
    shapes = [missing] + [by_character[character] for character in characters]
    pictures = [drawn(shape.outlines, GAP / 2) for shape in shapes]
    pictures = [picture + b'\0' * (-len(picture) % 4) for picture in pictures]
    places = np.cumsum([0] + [len(picture) for picture in pictures])
    widths = [round(shape.width + GAP) if shape.outlines else SPACE for shape in shapes]
    # Programs move each letter so that its left edge is at this place.
    lefts = [min((round(x + GAP / 2) for outline in shape.outlines for x, _ in outline), default=0) for shape in shapes]
    codes = [*map(ord, characters)]
    count, ends = len(codes) + 1, codes + [0xffff]  # each character has a segment of its own
    starts = [(i + 1 - code) & 0xffff for i, code in enumerate(codes)] + [1]
    segments = struct.pack(f'>4H{count}HH{count}H{count}H{count}H', count * 2, *search_fields(count, 2),
                           *ends, 0, *ends, *starts, *[0] * count)
    tables = {
        b'GPOS': kerning(shapes[1:]),
        b'cmap': struct.pack('>4HIHHH', 0, 1, 3, 1, 12, 4, len(segments) + 6, 0) + segments,
        b'glyf': b''.join(pictures),
        b'head': struct.pack('>IIIIHHQQ4hHHhhh', 0x10000, 0x10000, 0, 0x5f0f3cf5, 3, units, 0, 0, 0, -200, 1400, 950, 1, 8, 2, 1,
                             0),
        b'hhea': struct.pack('>I3hH11hH', 0x10000, 928, -244, 0, max(widths), 0, 0, 1400, 1, 0, 0, 0, 0, 0, 0, 0, len(shapes)),
        b'hmtx': b''.join(struct.pack('>Hh', *measures) for measures in zip(widths, lefts)),
        b'loca': places.astype('>u4').tobytes(),
        b'maxp': struct.pack('>IH13H', 0x10000, len(shapes), 200, 20, 0, 0, 2, 0, 0, 0, 0, 0, 0, 0, 0)}
    data, entries = b'', b''
    for name, table in tables.items():
        table += b'\0' * (-len(table) % 4)
        check = int(np.frombuffer(table, '>u4').sum(dtype=np.uint64)) & 0xffffffff
        entries += struct.pack('>4sIII', name, check, 12 + 16 * len(tables) + len(data), len(table))
        data += table
    return struct.pack('>IHHHH', 0x10000, len(tables), *search_fields(len(tables), 16)) + entries + data
