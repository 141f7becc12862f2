#!/usr/bin/env python3
"""Draws the brushes of the retouch program into assets/brushes: grey pictures, white where the paint is full.

Tips are discs, hard or soft. Stamps (leaf-*) show one thing, textures (chalk-*) what chalk, bristles or a sponge leave."""
import math
import pathlib
import random
import sys

import numpy as np
from PIL import Image, ImageDraw, ImageFilter

side, fine = 128, 8


def disc(size, softness):
    """A round tip; softness 0 is sharp, 1 falls off from the middle on."""
    middle, radius = (size + 1) / 2, size / 2
    y, x = np.mgrid[:size + 2, :size + 2]
    distance = np.hypot(x - middle, y - middle)
    edge = np.clip(radius + .5 - distance, 0, 1)
    if softness:
        t = np.clip((radius - distance) / (radius * softness), 0, 1)
        edge = np.minimum(edge, np.where(distance > radius * (1 - softness), t * t * (3 - 2 * t), 1))
    return Image.fromarray((255 * edge).round().astype(np.uint8))


# ---------- stamps; the middle is (0, 0), the rim 1, y goes down

class Stamp:
    def __init__(self):
        self.image = Image.new('L', (side * fine, side * fine), 0)
        self.draw = ImageDraw.Draw(self.image)

    def at(self, x, y):
        return (x * .94 + 1) * side * fine / 2, (y * .94 + 1) * side * fine / 2

    def area(self, points, tone=255):
        self.draw.polygon([self.at(*p) for p in points], fill=tone)

    def line(self, points, width, tone=255):
        self.draw.line([self.at(*p) for p in points], fill=tone, width=max(1, int(width * side * fine / 2)), joint='curve')

    def done(self, soft=0):
        image = self.image.filter(ImageFilter.GaussianBlur(soft * fine)) if soft else self.image
        return image.resize((side, side), Image.LANCZOS)


def blade(stamp, x, y, angle, length, width, tone=255, rib=90):
    """A leaf from its stalk on; angle 0 points up."""
    c, s = math.cos(angle), math.sin(angle)
    place = lambda a, b: (x + a * c + b * s, y + a * s - b * c)
    edge = [(width * math.sin(math.pi * t ** .8) ** .9, t * length) for t in np.linspace(0, 1, 40)]
    stamp.area([place(a, b) for a, b in edge] + [place(-a, b) for a, b in edge[::-1]], tone)
    if rib:
        stamp.line([place(0, 0), place(0, length * .92)], .018, rib)
        for t in np.linspace(.18, .78, 6):
            w = width * math.sin(math.pi * t ** .8) * .8
            for q in (-1, 1):
                stamp.line([place(0, t * length), place(q * w, t * length + w * .75)], .009, 150)


def single_leaf():
    s = Stamp()
    s.line([(0, 1), (0, .7)], .03)
    blade(s, 0, .75, 0, 1.7, .48)
    return s.done()


def sprig():
    s = Stamp()
    stem = [(.25 * math.sin(t * 1.4) - .1, 1 - 1.7 * t) for t in np.linspace(0, 1, 30)]
    s.line(stem, .022)
    for i in range(4, 28, 4):
        x, y = stem[i]
        for q in (-1, 1):
            blade(s, x, y, q * (1.05 - .012 * i), .62 - .011 * i, .13 - .002 * i, 255 if q > 0 else 225, 120)
    blade(s, *stem[-1], .15, .32, .08, 255, 120)
    return s.done()


def maple():
    s = Stamp()
    tips = [(-2.15, .62), (-1.32, .86), (-.62, .95), (0, 1.08), (.62, .95), (1.32, .86), (2.15, .62)]
    outline = []
    for i, (a, r) in enumerate(tips):
        for shift, k in ((-.20, .52), (-.13, .70), (-.085, .72), (0, 1), (.085, .72), (.13, .70), (.20, .52)):
            outline.append((r * k * math.sin(a + shift), .12 - r * k * math.cos(a + shift)))
        if i + 1 < len(tips):
            b = (a + tips[i + 1][0]) / 2
            outline.append((.30 * math.sin(b), .12 - .30 * math.cos(b)))
    s.area(outline)
    for a, r in tips:
        s.line([(0, .12), (.86 * r * math.sin(a), .12 - .86 * r * math.cos(a))], .014, 110)
    s.line([(0, .12), (.05, .98)], .028)
    return s.done()


def ginkgo():
    s = Stamp()
    edge = [(r * math.sin(a), .42 - r * math.cos(a)) for a in np.linspace(-1.12, 1.12, 120)
            for r in [1.16 + .035 * math.sin(a * 17) - .42 * math.exp(-(a / .05) ** 2)]]
    s.area([(0, .46)] + edge)
    for a in np.linspace(-1.05, 1.05, 23):
        s.line([(.1 * math.sin(a), .42 - .1 * math.cos(a)), (1.08 * math.sin(a), .42 - 1.08 * math.cos(a))], .007, 170)
    s.line([(0, .44), (-.06, 1)], .03)
    return s.done()


def blossom():
    s = Stamp()
    for i in range(5):
        a = 2 * math.pi * i / 5
        petal = [(.46 * math.sin(math.pi * t ** .75), .10 + .86 * t - .10 * max(0, t - .9) * 10 * (t > .9)) for t in np.linspace(0, 1, 40)]
        points = petal + [(0, .86)] + [(-x, y) for x, y in petal[::-1]]
        s.area([(x * math.cos(a) + y * math.sin(a), x * math.sin(a) - y * math.cos(a)) for x, y in points], 235 if i % 2 else 255)
    for i in range(15):
        a, r = 2 * math.pi * i / 15, .30 + .08 * (i % 3)
        s.line([(0, 0), (r * math.sin(a), -r * math.cos(a))], .012, 120)
        x, y = s.at(r * math.sin(a), -r * math.cos(a))
        s.draw.ellipse((x - 14, y - 14, x + 14, y + 14), fill=90)
    return s.done()


def tuft():
    s, rng = Stamp(), random.Random(6)
    for _ in range(34):
        x, lean, high = rng.uniform(-.28, .28), rng.uniform(-.75, .75), rng.uniform(.8, 1.85)
        middle = [(x + lean * t ** 1.8, 1 - high * t * (1 - .12 * abs(lean) * t)) for t in np.linspace(0, 1, 24)]
        w = [.026 * (1 - t) ** .7 for t in np.linspace(0, 1, 24)]
        s.area([(a - q, b) for (a, b), q in zip(middle, w)] + [(a + q, b) for (a, b), q in zip(middle[::-1], w[::-1])], rng.randint(170, 255))
    return s.done()


def birds():
    s = Stamp()
    for x, y, k, turn in ((-.35, .15, .60, -.12), (.45, -.35, .42, .10), (.52, .45, .30, -.05)):
        upper, lower = [], []
        for t in np.linspace(-1, 1, 60):
            lift = -.46 * abs(t) ** .75 + .34 * t * t
            thick = .085 * (1 - abs(t)) ** .8 + .05 * math.exp(-(t / .10) ** 2)
            for line, sign in ((upper, -1), (lower, 1)):
                a, b = t * k, (lift + sign * thick * .5) * k
                line.append((x + a * math.cos(turn) - b * math.sin(turn), y + a * math.sin(turn) + b * math.cos(turn)))
        s.area(upper + lower[::-1])
    return s.done()


def sparkle():
    y, x = (np.mgrid[:side, :side] + .5) / side * 2 - 1
    r = np.hypot(x, y)
    rays = np.exp(-np.abs(x) / .022 - np.abs(y) * 3.2) + np.exp(-np.abs(y) / .022 - np.abs(x) * 3.2)
    rays += .35 * (np.exp(-np.abs(x - y) / .03 - r * 5) + np.exp(-np.abs(x + y) / .03 - r * 5))
    value = np.clip(rays + np.exp(-(r / .13) ** 2) + .22 * np.exp(-(r / .38) ** 2), 0, 1) * np.clip((1 - r) * 4, 0, 1)
    return Image.fromarray((value * 255).astype(np.uint8))


# ---------- textures

def clouds(seed, x, y, octaves=3):
    """Smooth values around 0.5; x and y: how many clouds lie across and down."""
    rng, total, whole = np.random.default_rng(seed), np.zeros((side, side)), 0
    for i in range(octaves):
        size = min(side, x * 2 ** i), min(side, y * 2 ** i)
        layer = Image.fromarray((rng.random(size[::-1]) * 255).astype(np.uint8)).resize((side, side), Image.BICUBIC)
        total, whole = total + np.asarray(layer) / 255 * .6 ** i, whole + .6 ** i
    return total / whole


def texture(value, roundness=2.0, rim=.25):
    """Fades the values out towards the rim of the tip."""
    y, x = (np.mgrid[:side, :side] + .5) / side * 2 - 1
    r = (np.abs(x) ** roundness + np.abs(y) ** roundness) ** (1 / roundness)
    return Image.fromarray((np.clip(value, 0, 1) * np.clip((1 - r) / rim, 0, 1) * 255).astype(np.uint8))


def step(low, high, value):
    t = np.clip((value - low) / (high - low), 0, 1)
    return t * t * (3 - 2 * t)


def splatter():
    s, rng = Stamp(), random.Random(9)
    for _ in range(150):
        a, d = rng.uniform(0, 2 * math.pi), rng.random() ** .8 * .92
        r = .008 + .075 * rng.random() ** 5 * (1.1 - d)
        x, y = s.at(d * math.cos(a), d * math.sin(a))
        k = r * side * fine
        s.draw.ellipse((x - k, y - k, x + k, y + k), fill=rng.randint(190, 255))
    return s.done()


def blot():
    y, x = (np.mgrid[:side, :side] + .5) / side * 2 - 1
    edge = .80 + .34 * (clouds(12, 5, 5) - .5) - np.hypot(x, y)
    rim = np.exp(-((edge - .035) / .035) ** 2)
    return Image.fromarray((np.clip(step(0, .025, edge) * (.42 + .30 * (clouds(13, 4, 4) - .5) + .45 * rim), 0, 1) * 255).astype(np.uint8))


def main(root):
    brushes = {f'pen-{size:02}': disc(size, 0) for size in (1, 2, 3, 5, 8, 12, 16, 20)}
    brushes |= {f'hard-{size:02}': disc(size, .15) for size in (20, 40, 60, 80)}
    brushes |= {f'soft-{size:02}': disc(size, 1) for size in (20, 40, 60, 80)}
    stamps = (single_leaf, sprig, maple, ginkgo, blossom, tuft, birds, sparkle)
    brushes |= {f'leaf-{i}': draw() for i, draw in enumerate(stamps, 1)}
    textures = (texture(step(.42, .62, clouds(1, 40, 40)), rim=.35),                                      # chalk
                texture(step(.38, .60, clouds(2, 3, 64, 2)) * step(.2, .45, clouds(3, 6, 12)), 6, .12),   # dry bristles
                texture(step(.46, .54, clouds(4, 14, 14, 2)), 3, .3),                                     # sponge
                splatter(),
                texture(step(.50, .72, clouds(5, 64, 40, 2)) * step(.3, .6, clouds(6, 4, 8)), 4, .3),     # charcoal
                blot(),
                texture(step(.52, .60, clouds(7, 64, 5, 2)), 4, .25),                                     # pencil strokes
                texture(step(.30, .80, clouds(8, 4, 4, 4)), 2, .8))                                       # haze
    brushes |= {f'chalk-{i}': image for i, image in enumerate(textures, 1)}
    for name, image in brushes.items():
        image.save(root / f'{name}.png', optimize=True)


if __name__ == '__main__':
    main(pathlib.Path(sys.argv[1]) if len(sys.argv) > 1 else pathlib.Path(__file__).resolve().parent.parent / 'assets/brushes')
