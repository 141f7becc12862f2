#!/usr/bin/env python3
"""Draws people as calm silhouettes, for scale and life in a picture: people.py FOLDER [NAME...]

Lengths are metres; x to the right, z up from the ground. A figure is a few limbs and pieces of clothing in one tone;
softening and hardening the outline joins them as cloth and muscles do.
"""
import math
import os
import sys

from PIL import Image, ImageChops, ImageDraw, ImageFilter

density, times = 420, 4  # pixels a metre, and how much finer it is drawn
tone = (74, 84, 96)


def curve(points, count=40):
    """A smooth line through all points, of any number of values each."""
    line = []
    for i in range(len(points) - 1):
        a, b, c, d = (points[min(max(k, 0), len(points) - 1)] for k in (i - 1, i, i + 1, i + 2))
        for s in range(count):
            t = s / count
            line.append(tuple(.5 * (2 * q + (r - p) * t + (2 * p - 5 * q + 4 * r - s_) * t * t +
                                    (3 * q - p - 3 * r + s_) * t ** 3) for p, q, r, s_ in zip(a, b, c, d)))
    return line + [points[-1]]


class Sheet:
    def __init__(self, left, right, height):
        self.left, self.height = left, height
        self.size = int((left + right) * density * times), int((height + .08) * density * times)
        self.mask = Image.new('L', self.size, 0)
        self.layer()

    def layer(self):
        self.part = Image.new('L', self.size, 0)
        self.draw = ImageDraw.Draw(self.part)

    def at(self, x, z):
        return (x + self.left) * density * times, (self.height - z) * density * times

    def limb(self, *points, fill=255):
        """Points are x, z, radius."""
        line = curve(points)
        for x, z, r in line:
            (px, pz), k = self.at(x, z), r * density * times
            self.draw.ellipse((px - k, pz - k, px + k, pz + k), fill=fill)

    def shape(self, *points, fill=255):
        line = curve(list(points) + [points[0]])
        self.draw.polygon([self.at(*p[:2]) for p in line], fill=fill)

    def corners(self, *points, fill=255):
        self.draw.polygon([self.at(*p[:2]) for p in points], fill=fill)

    def join(self, soft=.008):
        """Adds what was drawn since the last time, with soft inner corners."""
        part = self.part.filter(ImageFilter.GaussianBlur(soft * density * times))
        part = part.point(lambda v: 255 if v > 127 else 0)
        self.mask = ImageChops.lighter(self.mask, part)
        self.layer()

    def save(self, path):
        small = self.mask.resize((self.size[0] // times, self.size[1] // times), Image.LANCZOS)
        w, h = small.size
        # A shadow on the ground, away from the light at the left.
        ground = int(self.height * density)
        flat = small.crop((0, 0, w, ground)).resize((w, max(1, int(ground * .10))), Image.BICUBIC)
        wide = Image.new('L', (w + int(ground * .34), h), 0)
        slant = flat.height
        shade = Image.new('L', wide.size, 0)
        for row in range(slant):
            push = int((slant - row) / slant * ground * .34)
            shade.paste(flat.crop((0, row, w, row + 1)), (push, ground - slant + row))
        shade = shade.filter(ImageFilter.GaussianBlur(2.2)).point(lambda v: int(v * .22))
        wide.paste(small, (0, 0))
        lift = Image.linear_gradient('L').resize(wide.size)  # a little lighter towards the feet
        body = [lift.point(lambda v, c=c: int(c + 16 * v / 255)) for c in tone]
        figure = Image.merge('RGBA', body + [wide.point(lambda v: int(v * .94))])
        under = Image.merge('RGBA', [Image.new('L', wide.size, c) for c in (26, 30, 36)] + [shade])
        picture = Image.alpha_composite(under, figure)
        box = picture.getchannel('A').point(lambda v: 255 if v > 6 else 0).getbbox()
        os.makedirs(os.path.dirname(path), exist_ok=True)
        picture.crop(box).save(path, optimize=True)


# ---------- figures, 1 = an adult of 1.7 m

def head(s, x, z, k=1, lean=0, hair=None):
    """Middle of the head; k its size."""
    s.limb((x + lean * .01, z + .035 * k, .078 * k), (x + lean * .016, z - .045 * k, .064 * k))
    s.limb((x - lean * .004, z - .07 * k, .047 * k), (x - lean * .012, z - .175 * k, .052 * k))
    if hair == 'bob':
        s.shape((x - .085 * k, z + .05 * k), (x, z + .122 * k), (x + .085 * k, z + .05 * k), (x + .092 * k, z - .08 * k), (x, z - .098 * k),
                (x - .092 * k, z - .08 * k))
    if hair == 'long':
        s.shape((x - .083 * k, z + .05 * k), (x, z + .12 * k), (x + .083 * k, z + .05 * k), (x + .09 * k, z - .10 * k), (x + .07 * k, z - .26 * k),
                (x - .07 * k, z - .26 * k), (x - .09 * k, z - .10 * k))
    if hair == 'bun':
        s.limb((x - lean * .055, z + .115 * k, .034 * k), (x - lean * .060, z + .122 * k, .034 * k))


def standing_man(s, x=0, k=1):
    """From behind, hands in his pockets."""
    p = lambda a, z, r=0: (x + a * k, z * k, r * k)
    s.shape(p(-.045, 1.495), p(.045, 1.495), p(.100, 1.452), p(.180, 1.418), p(.215, 1.33), p(.188, 1.16), p(.168, 1.00), p(.182, .80), p(0, .785),
            p(-.182, .80), p(-.168, 1.00), p(-.188, 1.16), p(-.215, 1.33), p(-.180, 1.418), p(-.100, 1.452))
    for q in (-1, 1):
        s.limb(p(q * .180, 1.345, .062), p(q * .250, 1.11, .047), p(q * .236, 1.01, .042), p(q * .180, .885, .040))
    s.join(.012)
    s.shape(p(-.178, .88), p(0, .90), p(.004, .80), p(-.030, .48), p(-.048, .07), p(-.160, .07), p(-.168, .45))  # trousers
    s.shape(p(.178, .88), p(0, .90), p(-.004, .80), p(.046, .48), p(.092, .07), p(.204, .07), p(.186, .45))
    s.limb(p(-.104, .045, .042), p(-.122, .030, .030))
    s.limb(p(.150, .045, .042), p(.176, .030, .030))
    s.join(.006)
    head(s, x, 1.600 * k, k)
    s.join(.010)


def standing_woman(s, x=0, k=.955, hair='bob'):
    """A long coat, a bag over the shoulder."""
    p = lambda a, z, r=0: (x + a * k, z * k, r * k)
    s.shape(p(-.038, 1.495), p(.038, 1.495), p(.080, 1.455), p(.140, 1.425), p(.166, 1.35), p(.132, 1.14), p(.125, 1.06), p(.165, .86), p(.215, .44),
            p(.05, .415), p(-.08, .42), p(-.200, .45), p(-.160, .86), p(-.125, 1.06), p(-.132, 1.14), p(-.166, 1.35), p(-.140, 1.425),
            p(-.080, 1.455))
    s.limb(p(-.138, 1.365, .050), p(-.192, 1.12, .039), p(-.222, .90, .029), p(-.228, .80, .027))
    s.limb(p(.138, 1.365, .050), p(.200, 1.13, .039), p(.205, .99, .032), p(.178, .90, .028))
    s.join(.010)
    s.corners(p(.150, .905), p(.290, .905), p(.312, .665), p(.140, .665))
    s.limb(p(.10, 1.44, .008), p(.175, 1.20, .008), p(.225, .90, .008))
    s.join(.005)
    s.limb(p(-.070, .47, .046), p(-.074, .32, .050), p(-.064, .09, .027))
    s.limb(p(.072, .47, .046), p(.082, .32, .050), p(.088, .09, .027))
    s.limb(p(-.064, .06, .029), p(-.072, .030, .030))
    s.limb(p(.090, .06, .029), p(.104, .030, .030))
    s.join(.005)
    head(s, x, 1.60 * k, k, hair=hair)
    s.join(.009)


def walking_woman(s, x=0, k=.955):
    """From the side, to the right: a coat that swings, a bag in the hand behind."""
    p = lambda a, z, r=0: (x + a * k, z * k, r * k)
    s.limb(p(-.02, .60, .070), p(-.12, .42, .056), p(-.26, .20, .040), p(-.345, .105, .030))  # the leg behind
    s.limb(p(-.345, .100, .030), p(-.315, .055, .028), p(-.270, .020, .020))
    s.limb(p(.03, .60, .070), p(.14, .42, .056), p(.215, .22, .044), p(.275, .07, .032))
    s.limb(p(.275, .050, .032), p(.335, .040, .026), p(.400, .048, .018))
    s.join(.006)
    s.shape(p(-.055, 1.45), p(.040, 1.46), p(.098, 1.34), p(.102, 1.22), p(.085, 1.08), p(.125, .86), p(.185, .55), p(.06, .50), p(-.12, .505),
            p(-.235, .535), p(-.165, .86), p(-.098, 1.08), p(-.118, 1.28), p(-.105, 1.39))
    s.join(.006)
    s.limb(p(-.012, 1.36, .053), p(-.085, 1.13, .043), p(-.115, 1.02, .038), p(-.165, .84, .028))
    s.limb(p(.0, 1.36, .050), p(.075, 1.14, .042), p(.150, 1.05, .036), p(.235, .98, .027))
    s.join(.006)
    s.shape(p(-.27, .79), p(-.07, .79), p(-.055, .65), p(-.08, .55), p(-.27, .55), p(-.285, .66))
    s.limb(p(-.21, .78, .008), p(-.172, .85, .008), p(-.13, .78, .008))
    s.join(.003)
    head(s, x + .030 * k, 1.585 * k, k, 1.2)
    s.shape(p(-.075, 1.62), p(-.03, 1.71), p(.06, 1.70), p(.085, 1.645), p(.02, 1.62), p(-.01, 1.52), p(-.06, 1.46), p(-.092, 1.52))
    s.limb(p(.108, 1.575, .012), p(.112, 1.570, .010))
    s.join(.007)


def walking_man(s, x=0, k=1):
    p = lambda a, z, r=0: (x + a * k, z * k, r * k)
    s.limb(p(-.03, .88, .098), p(-.080, .52, .070), p(-.215, .29, .060), p(-.325, .15, .052))
    s.limb(p(-.350, .110, .034), p(-.310, .058, .032), p(-.255, .022, .022))
    s.limb(p(.02, .88, .098), p(.140, .52, .072), p(.215, .28, .060), p(.282, .11, .053))
    s.limb(p(.300, .052, .036), p(.370, .044, .030), p(.440, .056, .020))
    s.join(.008)
    s.shape(p(-.050, 1.475), p(.040, 1.455), p(.100, 1.36), p(.126, 1.20), p(.112, 1.00), p(.135, .79), p(.0, .765), p(-.140, .79), p(-.122, 1.00),
            p(-.140, 1.22), p(-.122, 1.39))
    s.join(.006)
    s.limb(p(-.015, 1.365, .060), p(-.120, 1.135, .049), p(-.170, 1.02, .042), p(-.205, .865, .034), p(-.200, .82, .032))
    s.limb(p(-.005, 1.365, .058), p(.080, 1.120, .048), p(.160, 1.01, .042), p(.255, .900, .034), p(.270, .87, .032))
    s.join(.007)
    head(s, x + .018 * k, 1.600 * k, k, 1.2)
    s.limb(p(.100, 1.590, .012), p(.104, 1.585, .010))
    s.join(.014)


def child(s, x=0, k=.66, arm=-1, reach=(.30, 1.20)):
    """Seen from the front; one arm goes up to a grown-up's hand."""
    p = lambda a, z, r=0: (x + a * k, z * k, r * k)
    s.shape(p(-.05, 1.45), p(.05, 1.45), p(.15, 1.38), p(.185, 1.26), p(.165, 1.05), p(.205, .78), p(0, .755), p(-.205, .78), p(-.165, 1.05),
            p(-.185, 1.26), p(-.15, 1.38))
    s.limb(p(-arm * .165, 1.31, .056), p(-arm * .235, 1.08, .045), p(-arm * .262, .88, .038))
    s.limb(p(arm * .165, 1.31, .056), p(arm * .26, 1.22, .045), (x + arm * reach[0], reach[1], .036 * k))
    s.join(.006)
    for q in (-1, 1):
        s.limb(p(q * .085, .80, .084), p(q * .095, .45, .064), p(q * .100, .10, .050))
        s.limb(p(q * .105, .05, .050), p(q * .125, .040, .040))
    s.join(.005)
    head(s, x, 1.585 * k, k * 1.26)
    s.join(.007)


def man():
    s = Sheet(.45, .45, 1.75)
    standing_man(s)
    return s


def woman():
    s = Sheet(.45, .45, 1.75)
    standing_woman(s)
    return s


def pair():
    s = Sheet(.60, .72, 1.75)
    standing_man(s, -.24)
    standing_woman(s, .31, .93, 'long')
    return s


def mother_and_child():
    s = Sheet(.65, .65, 1.75)
    standing_woman(s, .14, .955, 'bun')
    child(s, -.40, .66, 1, (.325, .775))
    return s


def on_the_way():
    s = Sheet(.6, .6, 1.75)
    walking_woman(s)
    return s


def man_on_the_way():
    s = Sheet(.6, .6, 1.75)
    walking_man(s)
    return s


figures = {'男性 立つ': man, '女性 立つ': woman, '二人': pair, '母と子': mother_and_child, '女性 歩く': on_the_way, '男性 歩く': man_on_the_way}

if __name__ == '__main__':
    for name, draw in figures.items():
        if len(sys.argv) < 3 or name in sys.argv[2:]:
            draw().save(os.path.join(sys.argv[1], 'Ext/Front/人物', name + '.png'))
