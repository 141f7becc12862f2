#!/usr/bin/env python3
"""Cars beside a house, seen from the side. One skin over curves; windows, lamps and doors are parts of it."""
import os
import sys

sys.path.append(os.path.dirname(os.path.abspath(__file__)))
from studio import *  # noqa: F403


def soft(points, x, reach=.05):
    """A line through points, its corners rounded."""
    at = np.array(points, float)
    shifts = np.linspace(-reach, reach, 9)
    weights = np.exp(-(shifts / reach * 1.6) ** 2)
    return sum(w * np.interp(x + s, at[:, 0], at[:, 1]) for s, w in zip(shifts, weights)) / weights.sum()


def within(outline, x, z, round_=.04):
    """How far points lie inside a polygon with round corners; negative outside."""
    p, shape = np.stack([x, z], -1), np.array(outline, float)
    middle = shape.mean(0)
    shape = shape + unit(middle - shape) * round_ * 1.3
    best, inside = np.full(x.shape, 1e9), np.zeros(x.shape, bool)
    for a, b in zip(shape, np.roll(shape, -1, 0)):
        way = b - a
        t = np.clip(((p - a) @ way) / (way @ way), 0, 1)
        best = np.minimum(best, np.linalg.norm(p - a - t[..., None] * way, axis=-1))
        cross = ((a[1] > z) != (b[1] > z)) & (x < (b[0] - a[0]) * (z - a[1]) / (b[1] - a[1] + 1e-12) + a[0])
        inside ^= cross
    return np.where(inside, best, -best) + round_


def wheel(x, y, r):
    tyre = plain('tyre', (.022, .022, .024), .85)
    rim = plain('rim', (.55, .56, .58), .25, 1)
    turn = (math.pi / 2, 0, 0)
    lathe([(r * .70, -.10), (r * .94, -.105), (r, -.085), (r, .085), (r * .94, .105), (r * .70, .10)], (x, y, r), tyre, 96, turn=turn)
    lathe([(0, .03), (r * .66, .03), (r * .68, .085), (r * .71, .10), (r * .70, .04)], (x, y, r), plain('well', (.03, .03, .032), .6), 96, turn=turn)
    lathe([(r * .64, .088), (r * .69, .102), (r * .72, .100), (r * .72, .09)], (x, y, r), rim, 96, turn=turn)
    lathe([(0, .092), (r * .13, .090), (r * .17, .075), (r * .17, .03)], (x, y, r), rim, 48, turn=turn)
    for i in range(5):
        for split in (-.13, .13):
            a = 2 * math.pi * i / 5 + .3
            p = (x + r * .12 * math.cos(a + split), y - .078, r + r * .12 * math.sin(a + split))
            q = (x + r * .67 * math.cos(a + split * 1.15), y - .090, r + r * .67 * math.sin(a + split * 1.15))
            rod(p, q, r * .055, rim, r * .040, 12)


def car(name, s, paint):
    length = s['length']
    x = np.linspace(0, length, 1100)
    top, low = soft(s['top'], x, .13), soft(s['low'], x)
    belt = np.minimum(soft(s['belt'], x, .2), top - .035)
    half, roof = soft(s['half'], x, .1), np.minimum(soft(s['roof'], x, .2), soft(s['half'], x) * .93)
    middle = low + .45 * (belt - low)
    keys = [(0 * x, top), (roof * .62, top - .006), (roof, top - np.minimum(.045, .4 * (top - belt))), (half * .958, belt + .004),
            (half * .995, belt - .30 * (belt - middle)), (half, middle), (half * .975, low + .25 * (middle - low)), (half * .93, low + .01),
            (half * .7, low), (0 * x, low)]
    parts = (6, 10, 110, 18, 40, 70, 40, 8, 4)  # many where windows and doors end
    ys, zs = [], []
    for i, count in enumerate(parts):
        for k in range(count):
            t = k / count
            a, b, c, d = (keys[min(max(j, 0), len(keys) - 1)] for j in (i - 1, i, i + 1, i + 2))
            for values, e in ((ys, 0), (zs, 1)):
                p, q, r, w = a[e], b[e], c[e], d[e]
                m, n = (.5 * (r - p), .5 * (w - q)) if i not in (2,) else (r - q, r - q)
                values.append(q * (2 * t ** 3 - 3 * t ** 2 + 1) + m * (t ** 3 - 2 * t ** 2 + t) + r * (3 * t ** 2 - 2 * t ** 3) + n * (t ** 3 - t ** 2))
    y, z = np.stack(ys, 1), np.stack(zs, 1)
    xx = np.repeat(x[:, None], y.shape[1], 1)
    glass = np.full(xx.shape, -1.)
    for outline in s['windows']:
        # The upper edge follows the roof.
        glass = np.maximum(glass, np.minimum(within([(a, b + (.12 if b > 1.25 else 0)) for a, b in outline], xx, z),
                                             top[:, None] - .105 - z))
    lamp, tail = within(s['lamp'], xx, z, .03), within(s['tail'], xx, z, .03)
    seam = np.full(xx.shape, 1.)
    for line in s['doors']:
        at = np.array(line, float)
        seam = np.minimum(seam, np.where((z > at[:, 1].min()) & (z < at[:, 1].max()), np.abs(xx - np.interp(z, at[::-1, 1], at[::-1, 0])), 1))
    seam = np.where(glass > -.03, 1, seam)
    crease = np.exp(-((z - soft(s['crease'], xx)) / .035) ** 2) * np.clip(np.minimum(xx - .5, length - .35 - xx) / .4, 0, 1)
    y = y - .014 * np.clip(glass / .008, 0, 1) - .008 * np.clip(1 - seam / .005, 0, 1) + .010 * crease * (y > half[:, None] * .8)
    r = s['wheel']
    arch = np.min([np.hypot(xx - w, z - r) for w in s['wheels']], 0)
    y = y + .012 * np.clip(1 - (arch - r * 1.10) / .05, 0, 1) * (z < r * 2.4)  # a lip around the wheels
    cut = arch < r * 1.11
    points = np.stack([xx - length / 2, -y, z], -1).reshape(-1, 3)
    faces = grid(len(x), y.shape[1])
    a, b, c = (points[faces[:, i]] for i in range(3))
    normals = np.zeros_like(points)
    for i in range(3):
        np.add.at(normals, faces[:, i], np.cross(b - a, c - a))
    inner = plain('inner', (.012, .012, .013), .9)
    color = plain('paint', paint, .16, 0, 1.1)
    kinds = np.zeros(xx.shape, int)
    kinds[z < soft(s['skirt'], xx)] = 2
    kinds[seam < .0034] = 2
    kinds[(arch < r * 1.17) & (z < r * 2.3)] = 2
    kinds[glass > -.012] = 2
    kinds[glass > .004] = 1
    kinds[lamp > 0] = 3
    kinds[tail > 0] = 4
    kinds = kinds.ravel()
    of = kinds[faces[:, 0]]
    open_ = cut.ravel()[faces].any(1)
    for kind, material in enumerate((color, plain('glass', (.018, .024, .028), .05, 0, 1.5), plain('trim', (.024, .025, .027), .5),
                                     plain('lens', (.62, .66, .70), .08, .6), plain('red', (.33, .012, .012), .12, 0, 1.2))):
        part = faces[(of == kind) & ~open_]
        if len(part):
            Thing(points, part, material, normals)
    # The far side only throws its shadow.
    few = np.stack([xx - length / 2, y, z], -1)[::12, ::12]
    Thing(few.reshape(-1, 3), grid(*few.shape[:2]), inner)
    for w in s['wheels']:
        at = w - length / 2
        box((r * 2.3, half.max() * 1.7, r * 1.1), (at, 0, r * 1.55), inner)
        for side in (-1, 1):
            wheel(at, side * (half.max() - .115), r)
    for handle in s['handles']:
        hx, hz = handle
        i = int(hx / length * len(x))
        box((.17, .03, .024), (hx - length / 2, -half[i] - .006, hz), color, .011)
    mx, mz = s['mirror']
    i = int(mx / length * len(x))
    box((.12, .20, .13), (mx - length / 2, -half[i] - .07, mz), color, .05, segments=4)
    shoot('車/' + name, length / 2 + .25, length / 2 + .9, top.max() + .06, 235, eye=1.45, below=.12)


hatchback = dict(
    length=4.05, wheel=.31, wheels=(.78, 3.34),
    top=[(0, .50), (.03, .66), (.14, .755), (.5, .86), (1.02, .965), (1.86, 1.42), (2.35, 1.505), (3.1, 1.475), (3.62, 1.37), (3.88, 1.08), (3.98, .95),
         (4.03, .70), (4.05, .52)],
    low=[(0, .42), (.05, .27), (.25, .19), (3.8, .20), (3.98, .30), (4.05, .46)],
    belt=[(0, .62), (.3, .76), (1.0, .90), (2.0, .945), (3.3, .99), (4.05, .97)],
    half=[(0, .56), (.08, .70), (.4, .825), (1.0, .85), (3.2, .85), (3.7, .82), (3.97, .73), (4.05, .60)],
    roof=[(0, .5), (1.0, .72), (1.9, .585), (2.5, .60), (3.4, .585), (3.9, .56), (4.05, .5)],
    windows=[[(1.36, .985), (1.98, 1.385), (2.36, 1.415), (2.36, .99)], [(2.42, .99), (2.42, 1.415), (2.95, 1.40), (3.36, 1.32), (3.50, 1.045), (3.30, 1.025)]],
    lamp=[(.10, .66), (.14, .725), (.44, .815), (.60, .80), (.46, .70)], tail=[(3.76, .86), (3.74, 1.0), (3.86, 1.06), (4.0, .95), (3.99, .86)],
    doors=[[(1.28, .95), (1.20, .60), (1.26, .30)], [(2.39, 1.0), (2.39, .30)], [(3.36, 1.02), (3.24, .74), (2.98, .50), (2.92, .30)]],
    crease=[(0, .70), (1, .775), (4.05, .86)], skirt=[(0, .30), (.4, .27), (3.6, .27), (4.05, .36)],
    handles=[(2.16, .855), (3.10, .885)], mirror=(1.52, 1.03))

van = dict(
    length=4.70, wheel=.325, wheels=(.86, 3.72),
    top=[(0, .55), (.03, .78), (.12, .92), (.45, 1.03), (.92, 1.13), (1.72, 1.70), (2.2, 1.815), (4.1, 1.80), (4.46, 1.72), (4.60, 1.30), (4.66, 1.0),
         (4.70, .60)],
    low=[(0, .42), (.05, .27), (.25, .19), (4.4, .20), (4.62, .30), (4.70, .46)],
    belt=[(0, .74), (.3, .90), (.9, 1.03), (2.0, 1.06), (4.70, 1.09)],
    half=[(0, .62), (.08, .74), (.4, .845), (1.0, .865), (4.1, .865), (4.5, .835), (4.66, .77), (4.70, .66)],
    roof=[(0, .55), (.9, .76), (1.8, .66), (2.5, .69), (4.3, .69), (4.70, .62)],
    windows=[[(1.30, 1.13), (1.76, 1.62), (2.28, 1.69), (2.28, 1.11)], [(2.34, 1.11), (2.34, 1.69), (3.40, 1.69), (3.40, 1.13)],
             [(3.46, 1.13), (3.46, 1.69), (4.24, 1.665), (4.40, 1.17)]],
    lamp=[(.08, .80), (.12, .90), (.40, .985), (.56, .97), (.44, .86)], tail=[(4.44, 1.0), (4.46, 1.45), (4.58, 1.42), (4.66, 1.02)],
    doors=[[(1.22, 1.08), (1.16, .70), (1.22, .30)], [(2.31, 1.12), (2.31, .30)], [(3.43, 1.14), (3.43, .78), (3.30, .62), (3.26, .30)]],
    crease=[(0, .82), (1, .90), (4.70, .95)], skirt=[(0, .30), (.4, .27), (4.2, .27), (4.70, .36)],
    handles=[(2.10, .965), (2.50, .965)], mirror=(1.46, 1.17))

kei = dict(
    length=3.40, wheel=.285, wheels=(.54, 2.99),
    top=[(0, .52), (.025, .78), (.10, .93), (.36, 1.03), (.66, 1.11), (1.22, 1.62), (1.6, 1.755), (2.9, 1.75), (3.20, 1.69), (3.33, 1.30), (3.37, 1.0),
         (3.40, .60)],
    low=[(0, .42), (.04, .27), (.2, .19), (3.2, .20), (3.35, .30), (3.40, .46)],
    belt=[(0, .74), (.25, .90), (.7, 1.0), (3.40, 1.04)],
    half=[(0, .55), (.07, .66), (.3, .725), (.8, .737), (2.9, .737), (3.2, .715), (3.37, .66), (3.40, .56)],
    roof=[(0, .5), (.7, .65), (1.3, .575), (1.8, .60), (3.1, .60), (3.40, .54)],
    windows=[[(.98, 1.09), (1.30, 1.53), (1.70, 1.64), (1.70, 1.075)], [(1.76, 1.075), (1.76, 1.64), (2.52, 1.64), (2.52, 1.09)],
             [(2.58, 1.09), (2.58, 1.64), (3.02, 1.625), (3.14, 1.13)]],
    lamp=[(.07, .80), (.10, .94), (.30, 1.0), (.40, .98), (.34, .83)], tail=[(3.21, .95), (3.22, 1.30), (3.31, 1.28), (3.37, .97)],
    doors=[[(.90, 1.05), (.86, .70), (.90, .30)], [(1.73, 1.08), (1.73, .30)], [(2.55, 1.10), (2.55, .70), (2.52, .30)]],
    crease=[(0, .80), (1, .86), (3.40, .90)], skirt=[(0, .30), (.3, .27), (3.1, .27), (3.40, .36)],
    handles=[(1.54, .955), (1.92, .955)], mirror=(1.10, 1.13))


def compact():
    car('コンパクト 白', hatchback, (.30, .305, .305))


def compact_blue():
    car('コンパクト 青', hatchback, (.06, .13, .21))


def minivan():
    car('ミニバン', van, (.25, .262, .275))


def small_wagon():
    car('軽ワゴン', kei, (.42, .365, .275))


if __name__ == '__main__':
    run((compact_blue, small_wagon, compact, minivan))
