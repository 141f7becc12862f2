#!/usr/bin/env python3
"""Trees, shrubs, flowers and hedges for photographs of houses: every leaf is a leaf, lit by sun and sky."""
import os
import sys

sys.path.append(os.path.dirname(os.path.abspath(__file__)))
from studio import *  # noqa: F403


# Outlines of leaves: (along, across, up), mid rib first. Faces are triangles.
def oval(width, fold=.12):
    edge = [(.22, .36), (.5, .5), (.78, .34)]
    rib = [(0, 0, 0)] + [(x, 0, -fold * width) for x, _ in edge] + [(1, 0, 0)]
    left = [(x, y * width, 0) for x, y in edge]
    right = [(x, -y * width, 0) for x, y in edge]
    points = rib + left + right
    faces = []
    for side, flip in ((5, False), (8, True)):
        ring = [0, side, side + 1, side + 2, 4]
        for i in range(4):
            quad = [(i, ring[i], ring[i + 1]), (i, ring[i + 1], i + 1)]
            faces += [t[::-1] if flip else t for t in quad]
    return np.array(points, float), np.array([f for f in faces if len(set(f)) == 3], int)


def hand(lobes=5):
    """A maple's leaf."""
    points, faces = [(.12, 0, 0)], []
    for i in range(lobes):
        a = math.radians(-104 + 208 * i / (lobes - 1))
        reach = .88 - .42 * abs(i - (lobes - 1) / 2) / ((lobes - 1) / 2)
        n = len(points)
        for turn, r, up in ((-.24, .30, .02), (0, reach, -.08), (.24, .30, .02)):
            points.append((.12 + r * math.cos(a + turn), r * math.sin(a + turn), up))
        faces += [(0, n, n + 1), (0, n + 1, n + 2)]
    return np.array(points, float), np.array(faces, int)


def petals(count=4, width=.8):
    points, faces = [(0, 0, 0)], []
    for i in range(count):
        a, n = 2 * math.pi * i / count, len(points)
        for turn, r, up in ((-width / 2, .36, .03), (-width / 4, .5, .06), (width / 4, .5, .06), (width / 2, .36, .03)):
            points.append((r * math.cos(a + turn), r * math.sin(a + turn), up))
        faces += [(0, n, n + 1), (0, n + 1, n + 2), (0, n + 2, n + 3)]
    return np.array(points, float), np.array(faces, int)


def leaves(at, way, up, size, shape, colors, material, rng, spread=.22):
    """One leaf at each point, its tip along `way`, its face towards `up`."""
    points, faces = shape
    n = len(at)
    way = unit(way)
    side = unit(np.cross(up, way))
    face = np.cross(way, side)
    length = size * rng.uniform(.65, 1.2, (n, 1, 1))
    corners = at[:, None] + length * (points[None, :, 0:1] * way[:, None] + points[None, :, 1:2] * side[:, None] +
                                      points[None, :, 2:3] * face[:, None])
    all_faces = faces[None] + (np.arange(n) * len(points))[:, None, None]
    mix = rng.random((n, 1))
    tone = np.asarray(colors[0]) * (1 - mix) + np.asarray(colors[1]) * mix
    tone = tone * rng.uniform(1 - spread, 1 + spread, (n, 1))
    return Thing(corners.reshape(-1, 3), all_faces.reshape(-1, 3), material, tones=np.repeat(tone, len(points), 0))


# ---------- trees: branches grow towards free places in the crown

def crown(lobes, count, rng):
    """Points within ellipsoids (middle, radii), more of them in the larger ones."""
    volume = np.array([np.prod(r) for _, r in lobes])
    pick = rng.choice(len(lobes), count, p=volume / volume.sum())
    ball = unit(rng.normal(size=(count, 3))) * rng.random((count, 1)) ** (1 / 2.4)
    return np.array([c for c, _ in lobes])[pick] + ball * np.array([r for _, r in lobes])[pick]


def grow(stems, places, step, reach, near, rng, rise=.12):
    """Answers the nodes of a skeleton and each one's parent."""
    at, parent = [], []
    for stem in stems:
        for i, p in enumerate(stem):
            parent.append(len(at) - 1 if i else -1)
            at.append(np.array(p, float))
    free = np.ones(len(places), bool)
    best, owner = np.full(len(places), 1e9), np.zeros(len(places), int)
    fresh = list(range(len(at)))
    for _ in range(160):
        gaps = np.linalg.norm(places[:, None] - np.array([at[i] for i in fresh])[None], axis=2)
        closest = gaps.argmin(1)
        gap = gaps[np.arange(len(places)), closest]
        better = gap < best
        best[better], owner[better] = gap[better], np.array(fresh)[closest[better]]
        free &= best > near
        pulled = free & (best < reach)
        if not pulled.any():
            if not free.any() or reach > 5:
                break
            reach *= 1.5
            fresh = [0]
            continue
        pull = {}
        for i in np.flatnonzero(pulled):
            pull.setdefault(owner[i], []).append(i)
        fresh = []
        for node, list_ in pull.items():
            way = unit(places[list_] - at[node]).sum(0)
            way = unit(unit(way) + rng.normal(0, .13, 3) + (0, 0, rise))
            new = at[node] + way * step
            if any(np.linalg.norm(new - at[c]) < step * .35 for c in children(parent, node)):
                free[list_[0]] = False
                continue
            fresh.append(len(at))
            at.append(new)
            parent.append(node)
            kids.setdefault(node, []).append(len(at) - 1)
        if not fresh:
            fresh = [0]
    return np.array(at), np.array(parent)


kids = {}


def children(_, node):
    return kids.get(node, ())


def tree(stems, lobes, leaf, shape, colors, bark, seed, per_twig=5, places=1500, step=.085, reach=.75, near=.14,
         foot=.05, tip=.0028, hang=.35, material=None, thin=1.0):
    rng = np.random.default_rng(seed)
    kids.clear()
    at, parent = grow(stems, crown(lobes, places, rng), step, reach, near, rng)
    n = len(at)
    heavy, kid = np.full(n, -1), np.zeros(n)
    power = 2.25
    area = np.full(n, tip ** power)
    inner = np.zeros(n, bool)
    inner[parent[parent >= 0]] = True
    area[inner] = 0
    for i in range(n - 1, -1, -1):  # children come after their parents
        p = parent[i]
        if p >= 0:
            area[p] += area[i]
            if area[i] > kid[p]:
                kid[p], heavy[p] = area[i], i
    r = area ** (1 / power)
    root = np.arange(n)
    for i in range(n):
        if parent[i] >= 0:
            root[i] = root[parent[i]]
    bare = r[root] < .3 * r.max()  # a stem whose crown found no room
    r *= 1 + (foot / max(r.max(), 1e-6) - 1) * (r / r.max()) ** 1.1
    for _ in range(5):  # softens the steps of growing
        moved = at.copy()
        ok = (parent >= 0) & (heavy >= 0)
        moved[ok] = .5 * at[ok] + .25 * (at[parent[ok]] + at[heavy[ok]])
        at = moved
    has = np.flatnonzero((parent >= 0) & ~bare)
    a, b = at[parent[has]], at[has]
    main = heavy[parent[has]] == has
    ra, rb = np.where(main, r[parent[has]], np.minimum(r[parent[has]], r[has] * 1.25)), r[has]
    way = unit(b - a)
    grand = parent[parent[has]]
    before = np.where((grand >= 0)[:, None] & main[:, None], unit(a - at[np.maximum(grand, 0)]) + way, way)
    after = np.where((heavy[has] >= 0)[:, None], unit(at[np.maximum(heavy[has], 0)] - b) + way, way)
    sides = 9
    angle = np.arange(sides) * 2 * math.pi / sides
    rings = []
    for middle, radius, axis in ((a, ra, unit(before)), (b, rb, unit(after))):
        u = unit(np.cross(axis, (.31, .95, .05)))
        v = np.cross(axis, u)
        rings.append(middle[:, None] + radius[:, None, None] * (np.cos(angle)[None, :, None] * u[:, None] +
                                                                np.sin(angle)[None, :, None] * v[:, None]))
    corners = np.concatenate(rings, 1)
    normals = unit(corners - np.repeat(np.stack([a, b], 1), sides, 1))
    faces = grid(2, sides, True)[None] + (np.arange(len(has)) * 2 * sides)[:, None, None]
    Thing(corners.reshape(-1, 3), faces.reshape(-1, 3), bark, normals.reshape(-1, 3))
    # Leaves along the thin ends.
    twigs = has[r[has] < tip * 2.1]
    twigs = twigs[rng.random(len(twigs)) < thin]
    many_ = np.repeat(twigs, per_twig)
    along = unit(at[many_] - at[parent[many_]])
    start = at[parent[many_]] + (at[many_] - at[parent[many_]]) * rng.random((len(many_), 1))
    out = unit(rng.normal(size=(len(many_), 3)))
    out = unit(out - along * (out * along).sum(1, keepdims=True))
    way = unit(out + .55 * along + (0, 0, -hang) + rng.normal(0, .2, out.shape))
    start = start + out * leaf * rng.uniform(.1, .7, (len(many_), 1))
    up = unit(np.array([0, 0, 1]) + rng.normal(0, .38, out.shape))
    leaves(start, way, up, leaf, shape, colors, material or leaf_material('leaf'), rng)
    print('tree', n, 'nodes', len(many_), 'leaves', flush=True)
    return at[twigs], rng


def stem(x, y, lean_x, lean_y, height, bend=.06, seed=0, step=.1):
    rng = random.Random(seed)
    count = max(2, int(height / step))
    side, turn = rng.uniform(-bend, bend), rng.uniform(2, 4)
    return [(x + lean_x * (i / count) ** 1.3 + side * math.sin(turn * i / count),
             y + lean_y * (i / count) ** 1.3 + side * .6 * math.sin(1 + turn * i / count) - side * .6 * math.sin(1),
             height * i / count) for i in range(count + 1)]


def clump(count, height, lean, seed, bend=.06):
    rng = random.Random(seed)
    stems = []
    for i in range(count):
        a = 2 * math.pi * i / count + rng.uniform(-.4, .4)
        reach = lean * rng.uniform(.55, 1.15)
        stems.append(stem(.05 * math.cos(a), .05 * math.sin(a), reach * math.cos(a), reach * math.sin(a) * .7,
                          height * rng.uniform(.8, 1.15), bend, seed * 10 + i))
    return stems


def gray_bark():
    return plain('gray', (0, 0, 0), .9, bump=(60, .5), clouds=clouds((.36, .33, .28), (.20, .175, .15), (14, 14, 5)))


def brown_bark():
    return plain('brown', (0, 0, 0), .9, bump=(50, .6), clouds=clouds((.21, .155, .11), (.10, .072, .05), (16, 16, 4)))


GREEN = ((.070, .150, .028), (.130, .220, .048))
DEEP = ((.030, .075, .018), (.070, .130, .030))


def sprinkle(twigs, rng, count, size, shape, colors, material, lift=.03, up=(0, 0, 1)):
    """Flowers or berries at the ends of some twigs."""
    at = twigs[rng.choice(len(twigs), min(count, len(twigs)), replace=False)] + rng.normal(0, .02, (min(count, len(twigs)), 3))
    face = unit(np.array(up) + rng.normal(0, .45, at.shape))
    way = unit(np.cross(face, rng.normal(size=at.shape)))
    return leaves(at + face * lift, way, face, size, shape, colors, material, rng, .08)


# ---------- 植栽

def shimatoneriko():
    tree(clump(5, 1.1, .38, 3), [((-.35, 0, 2.0), (.62, .6, .55)), ((.42, .1, 2.15), (.62, .6, .6)), ((.0, 0, 2.75), (.62, .6, .55)),
                                 ((-.1, -.2, 1.65), (.55, .5, .35)), ((.15, 0, 3.15), (.38, .4, .35))],
         .062, oval(.46), ((.080, .170, .030), (.150, .250, .055)), gray_bark(), 3, per_twig=6, places=5200, step=.062,
         near=.085, foot=.026)
    shoot('植栽/シマトネリコ', 1.3, 2.5, 3.9, 235)


def maple(name, colors):
    # Layers that reach out, with air between them.
    tiers = [((-.75, 0, 1.55), (.62, .55, .17)), ((.70, -.1, 1.75), (.72, .6, .18)), ((-.45, .1, 2.05), (.80, .7, .20)),
             ((.45, 0, 2.35), (.80, .7, .21)), ((-.15, 0, 2.72), (.72, .6, .20)), ((.12, 0, 3.02), (.42, .4, .16))]
    tree(clump(3, 1.0, .42, 8, .10), tiers, .078, hand(), colors, gray_bark(), 8, per_twig=5, places=4200, step=.065,
         near=.085, foot=.034, hang=.25, material=leaf_material('maple', .5))
    shoot(name, 1.7, 2.9, 3.4, 250)


def green_maple():
    maple('植栽/イロハモミジ', ((.105, .215, .035), (.185, .300, .060)))


def red_maple():
    maple('植栽/イロハモミジ 紅葉', ((.40, .050, .020), (.58, .165, .035)))


def olive():
    tree([stem(0, 0, .10, 0, 1.0, .05, 4)], [((-.35, 0, 1.55), (.48, .45, .42)), ((.38, 0, 1.62), (.48, .45, .45)),
                                            ((.02, 0, 2.05), (.52, .5, .45)), ((.2, -.1, 2.42), (.30, .3, .28))],
         .058, oval(.20, .3), ((.130, .175, .095), (.260, .310, .200)), gray_bark(), 12, per_twig=9, places=3600, step=.055,
         near=.075, foot=.048, hang=.05, material=leaf_material('olive', .15, .5))
    shoot('植栽/オリーブ', 1.1, 2.0, 3.0, 270)


def dogwood():
    twigs, rng = tree([stem(0, 0, -.05, 0, .95, .05, 21)] + [stem(.05, .02, .25, .05, .8, .05, 22)],
                      [((-.45, 0, 1.7), (.62, .6, .35)), ((.52, 0, 1.85), (.62, .6, .36)), ((-.1, 0, 2.3), (.75, .7, .42)),
                       ((.12, 0, 2.85), (.50, .5, .38))],
                      .082, oval(.52), ((.075, .165, .032), (.125, .230, .050)), brown_bark(), 21, per_twig=5, places=4200,
                      step=.062, near=.085, foot=.040, hang=.2)
    top = twigs[(twigs[:, 1] < .35)]
    sprinkle(top, rng, 420, .088, petals(4, 1.1), ((.80, .80, .70), (.90, .89, .82)), leaf_material('bract', .3, .6), .05,
             (0, -.5, 1))
    shoot('植栽/ヤマボウシ', 1.4, 2.5, 3.5, 250)


def holly():
    twigs, rng = tree(clump(3, .9, .22, 31), [((-.25, 0, 1.5), (.50, .5, .48)), ((.28, 0, 1.7), (.50, .5, .5)), ((0, 0, 2.2), (.52, .5, .5)),
                                              ((.05, 0, 2.65), (.34, .34, .34))],
                      .062, oval(.48), ((.045, .105, .022), (.085, .165, .035)), gray_bark(), 31, per_twig=7, places=4200, step=.060,
                      near=.080, foot=.026, material=leaf_material('gloss', .2, .3))
    berry, faces = petals(6, 1.05)
    sprinkle(twigs[twigs[:, 1] < .2], rng, 260, .026, (berry, faces), ((.50, .025, .015), (.62, .05, .02)), leaf_material('berry', 0, .25),
             .0, (0, -1, .3))
    shoot('植栽/ソヨゴ', 1.0, 2.0, 3.3, 255)


def cherry():
    twigs, rng = tree([stem(0, 0, .12, 0, 1.1, .10, 41)],
                      [((-1.0, 0, 2.2), (.95, .9, .50)), ((1.05, 0, 2.35), (1.0, .9, .52)), ((0, 0, 2.9), (1.25, 1.1, .60)),
                       ((-.4, 0, 3.35), (.75, .7, .40)), ((.55, -.3, 2.0), (.8, .6, .35))],
                      .045, oval(.45), ((.26, .17, .07), (.22, .22, .06)), brown_bark(), 41, per_twig=1, places=5200, step=.085,
                      near=.11, foot=.095, thin=.8)
    at = np.repeat(twigs, 20, 0) + rng.normal(0, .055, (len(twigs) * 20, 3))
    face = unit(rng.normal(size=at.shape) + (0, -.3, .1))
    leaves(at, unit(np.cross(face, rng.normal(size=at.shape))), face, .044, petals(5, 1.1), ((.78, .50, .56), (.90, .76, .78)),
           leaf_material('blossom', .12, .7), rng, .06)
    shoot('植栽/サクラ', 2.4, 3.7, 4.1, 210)


# ---------- shrubs

def mound(middle, radii, count, leaf, shape, colors, material, rng, boxy=2.0, lumps=.10, rise=.35):
    """Leaves on a rounded body over a dark core. Answers points on its outside and the way out there."""
    out = unit(rng.normal(size=(count, 3)))
    reach = (np.abs(out) ** boxy).sum(1, keepdims=True) ** (-1 / boxy)
    phase = rng.uniform(0, 6, 3)
    bump = 1 + lumps * (np.sin(5 * out[:, :1] + phase[0]) * np.cos(6 * out[:, 2:] + phase[1]) +
                        .5 * np.sin(13 * out[:, :1] + phase[2]) * np.sin(11 * out[:, 1:2]))
    skin = out * reach * bump * np.array(radii) + middle
    at = (skin - middle) * rng.uniform(.84, 1.02, (count, 1)) + middle
    seen = at[:, 2] > .02
    at, out, skin = at[seen], out[seen], skin[seen]
    way = unit(out + rng.normal(0, .55, out.shape) + (0, 0, rise))
    leaves(at, way, unit(out + (0, 0, .8) + rng.normal(0, .3, out.shape)), leaf, shape, colors, material, rng)
    a = np.linspace(-math.pi / 2, math.pi / 2, 12)
    lathe([(math.cos(x) * .8, math.sin(x) * .8) for x in a], middle, plain('core', (.012, .022, .008), 1, shine=0), 32, size=radii)
    return skin, out


def hydrangea_bush(x, y, r, blue, rng):
    skin, out = mound((x, y, r * .72), (r, r * .9, r * .80), 2600, .115, oval(.62), ((.060, .135, .028), (.115, .205, .045)),
                      leaf_material('leaf'), rng)
    heads = []
    for i in rng.permutation(len(skin)):
        if out[i][2] > .05 and out[i][1] < .45 and all(np.linalg.norm(skin[i] - h) > .135 for h, _ in heads):
            heads.append((skin[i], out[i]))
        if len(heads) == 26:
            break
    for at, way in heads:
        ball = unit(rng.normal(size=(340, 3)))
        ball = ball[(ball * way).sum(1) > -.35]
        size, tint = rng.uniform(.068, .095), rng.uniform(0, 1)
        cool = np.array((.22, .30, .72)) * (1 - tint) + np.array((.42, .34, .74)) * tint
        warm = np.array((.62, .30, .56)) * (1 - tint) + np.array((.46, .36, .74)) * tint
        color = cool if blue else warm
        leaves(at + way * .05 + ball * size, unit(np.cross(ball, rng.normal(size=ball.shape))), ball, .040, petals(4, 1.25),
               (color * .9, color * .75 + .24), leaf_material('petal', .3, .7), rng, .06)


def azalea_bush(x, y, r, color, rng):
    skin, out = mound((x, y, r * .52), (r, r * .85, r * .62), 15000, .034, oval(.45), DEEP, leaf_material('leaf'), rng)
    if color is None:
        return
    some = np.flatnonzero((out[:, 1] < .6) & (out[:, 2] > -.25) & (rng.random(len(out)) < .055))
    face = unit(out[some] + rng.normal(0, .3, (len(some), 3)))
    leaves(skin[some] + face * .012, unit(np.cross(face, rng.normal(size=face.shape))), face, .056, petals(5, 1.15),
           (np.array(color) * .85, np.array(color) * .9 + .08), leaf_material('petal', .3, .7), rng, .08)


def ball(x, y, r, rng):
    mound((x, y, r * .92), (r, r, r), int(165000 * r * r), .021, oval(.55), ((.050, .120, .022), (.120, .215, .044)),
          leaf_material('leaf'), rng, lumps=.015)


def blades(at, length, lean, width, colors, material, rng, bend=1.0, parts=7):
    """Long leaves that bow over; a strip each. Answers their tips and where they lean to."""
    n = len(at)
    turn = rng.uniform(0, 2 * math.pi, n)
    side = np.stack([-np.sin(turn), np.cos(turn), np.zeros(n)], 1)
    out = np.stack([np.cos(turn), np.sin(turn), np.zeros(n)], 1)
    reach, high = length * lean * rng.uniform(.35, 1.3, n), length * rng.uniform(.7, 1.1, n)
    corners = []
    for k in range(parts + 1):
        t = k / parts
        p = at + out * (reach * t ** 1.6)[:, None] + np.array((0, 0, 1)) * (high * (t - .42 * bend * t ** 3))[:, None]
        w = width / 2 * (1 - t) ** .6 * min(1, .5 + 3 * t)
        corners += [p - side * w, p + side * w]
    corners = np.stack(corners, 1)
    mix = rng.random((n, 1))
    tone = np.asarray(colors[0]) * (1 - mix) + np.asarray(colors[1]) * mix
    faces = grid(parts + 1, 2)[None] + (np.arange(n) * 2 * (parts + 1))[:, None, None]
    Thing(corners.reshape(-1, 3), faces.reshape(-1, 3), material, tones=np.repeat(tone, 2 * (parts + 1), 0))
    return corners[:, -1], out


def spikes(tips, out, each, length, thick, lean, leaf, shape, colors, material, rng, upright):
    """Flowers or seeds around the ends of stems."""
    stem_ = np.repeat(np.arange(len(tips)), each)
    t = rng.random(len(stem_))
    up = unit(np.array((0, 0, 1)) + lean * out[stem_])
    ring = unit(rng.normal(size=(len(stem_), 3)) * (1, 1, .3))
    at = tips[stem_] - up * (t * length)[:, None] + ring * (thick * np.sin(math.pi * np.clip(t * .9 + .08, 0, 1)) ** .7 *
                                                            rng.uniform(.5, 1, len(stem_)))[:, None]
    leaves(at, unit(ring + up * upright), unit(np.cross(ring, up)), leaf, shape, colors, material, rng, .12)


def around(x, y, r, count, rng):
    a, d = rng.uniform(0, 2 * math.pi, count), r * np.sqrt(rng.random(count))
    return np.stack([x + d * np.cos(a), y + d * np.sin(a), np.zeros(count)], 1)


def lavender_clump(x, y, r, rng):
    herb = leaf_material('herb', .25, .7)
    blades(around(x, y, r, 1500, rng), .30, .55, .006, ((.16, .20, .13), (.30, .35, .25)), herb, rng, .4)
    tips, out = blades(around(x, y, r, 170, rng), .60, .55, .004, ((.17, .23, .10), (.24, .30, .15)), herb, rng, .12)
    spikes(tips, out, 44, .10, .0095, .35, .014, oval(.7), ((.20, .12, .42), (.42, .30, .66)), leaf_material('petal', .3, .7), rng, .9)


def grass_clump(x, y, r, h, plumes, rng):
    blade = leaf_material('blade', .4, .5)
    blades(around(x, y, r, 1500, rng), h, .62, .009, ((.12, .20, .05), (.28, .34, .12)), blade, rng, 1.25, 9)
    if plumes:
        tips, out = blades(around(x, y, r * .7, plumes, rng), h * 1.5, .30, .005, ((.36, .30, .16), (.46, .40, .24)), blade, rng, .12)
        spikes(tips, out, 420, .26, .020, .30, .030, oval(.10), ((.50, .42, .30), (.72, .64, .50)), leaf_material('plume', .5, .8), rng, 1.6)


PINK, ROSE, WHITE = (.62, .10, .30), (.80, .30, .48), (.84, .80, .78)


def hydrangea():
    rng = np.random.default_rng(51)
    for x, y, r, blue in ((-.55, 0, .40, 0), (.18, -.08, .46, 1), (.88, .05, .36, 0)):
        hydrangea_bush(x, y, r, blue, rng)
    shoot('低木と花/アジサイ', 1.2, 1.7, 1.3, 360, below=.3)


def azalea():
    rng = np.random.default_rng(61)
    for x, y, r, color in ((-.85, .05, .42, PINK), (.0, -.05, .50, ROSE), (.9, .06, .40, WHITE)):
        azalea_bush(x, y, r, color, rng)
    shoot('低木と花/ツツジ', 1.5, 1.8, 1.0, 340, below=.35)


def boxwood():
    rng = np.random.default_rng(71)
    for x, y, r in ((-.72, .08, .34), (.0, -.10, .43), (.72, .05, .30)):
        ball(x, y, r, rng)
    shoot('低木と花/玉ツゲ', 1.2, 1.5, 1.1, 380, below=.3)


def lavender():
    rng = np.random.default_rng(81)
    for x, y, r in ((-.85, .05, .17), (-.38, -.06, .19), (.10, .06, .18), (.55, -.05, .20), (1.0, .04, .16)):
        lavender_clump(x, y, r, rng)
    shoot('低木と花/ラベンダー', 1.4, 1.6, 1.0, 360, below=.25)


def grasses():
    rng = np.random.default_rng(91)
    for x, y, r, h, plumes in ((-.75, .05, .10, .85, 26), (.0, -.05, .13, 1.05, 38), (.8, .08, .09, .75, 20)):
        grass_clump(x, y, r, h, plumes, rng)
    shoot('低木と花/グラス', 1.4, 1.9, 1.9, 330, below=.3)


def planting():
    """A bed along the whole photograph: balls and grasses behind, flowers in front."""
    rng = np.random.default_rng(95)
    x = -4.9
    while x < 4.9:  # behind
        kind = rng.choice(4, p=(.3, .25, .2, .25))
        r = rng.uniform(.28, .42)
        if kind == 0:
            ball(x + r, .5, r, rng)
        elif kind == 1:
            grass_clump(x + r, .5, .09, rng.uniform(.7, .95), int(rng.choice((0, 16))), rng)
        elif kind == 2:
            hydrangea_bush(x + r, .5, r, rng.random() < .6, rng)
        else:
            azalea_bush(x + r, .45, r * 1.15, None, rng)
        x += 2 * r * .95
    x = -4.9
    while x < 4.9:  # in front
        kind, r = rng.choice(3, p=(.4, .35, .25)), rng.uniform(.2, .3)
        if kind == 0:
            lavender_clump(x + r, -.1, r * .6, rng)
        elif kind == 1:
            azalea_bush(x + r, -.1, r, (PINK, ROSE, WHITE, None)[rng.choice(4)], rng)
        else:
            ball(x + r, -.1, r * .8, rng)
        x += 2 * r
    shoot('低木と花/植え込み', 4.5, 4.5, 1.5, 178, below=.3, keep_width=True)


# ---------- 生垣: they run out of the picture at both sides

def hedge(name, height, depth, leaf, shape, colors, count, seed, tips=None, material=None):
    rng = np.random.default_rng(seed)
    width = 9.6
    front = rng.random(count) < height / (height + depth)
    x = rng.uniform(-width / 2, width / 2, count)
    z = np.where(front, .05 + (height - .05) * rng.random(count) ** .92, height)
    y = np.where(front, -depth / 2, rng.uniform(-depth / 2, depth / 2, count))
    out = np.where(front[:, None], (0., -1., .15), (0., -.1, 1.))
    wave = .030 * np.sin(x * 2.3 + 1) * np.sin(z * 4 + x) + .018 * np.sin(x * 7.1) * np.cos(z * 9)
    inner = rng.random(count) ** 2 * .10
    at = np.stack([x, y, z], 1) + unit(out) * (wave - inner + rng.normal(0, .014, count))[:, None]
    corner = front & (z > height - .05)
    at[corner, 1] += .03
    way = unit(out + rng.normal(0, .55, out.shape) + (0, 0, .45))
    face = unit(out + (0, 0, .7) + rng.normal(0, .35, out.shape))
    material = material or leaf_material('leaf', .3)
    fresh = (rng.random(count) < np.clip((z - height * .35) / height, .03, .75)) & (inner < .04) if tips else np.zeros(count, bool)
    leaves(at[~fresh], way[~fresh], face[~fresh], leaf, shape, colors, material, rng, .3)
    if tips:
        leaves(at[fresh], way[fresh], face[fresh], leaf, shape, tips, material, rng, .2)
    box((width, depth - .16, height - .16), (0, .02, (height - .16) / 2 + .07), plain('core', (.012, .022, .008), 1, shine=0))
    for i in range(26):
        post = -width / 2 + width * (i + .5) / 26
        rod((post, 0, 0), (post, 0, .2), .018, brown_bark())
    shoot(name, 4.5, 4.5, height + .12, 178, below=.12, keep_width=True)


def oak_hedge():
    hedge('生垣/カシの生垣', 1.5, .5, .062, oval(.40), ((.060, .140, .028), (.135, .235, .052)), 90000, 101)


def photinia_hedge():
    hedge('生垣/レッドロビン', 1.4, .5, .066, oval(.44), ((.060, .125, .028), (.120, .200, .046)), 80000, 102,
          ((.46, .085, .045), (.62, .190, .075)), leaf_material('gloss', .3, .32))


def low_hedge():
    hedge('生垣/ツゲの低い生垣', .62, .42, .026, oval(.5), ((.050, .120, .022), (.120, .210, .045)), 150000, 103)


if __name__ == '__main__':
    run((shimatoneriko, green_maple, red_maple, olive, dogwood, holly, cherry, hydrangea, azalea, boxwood, lavender, grasses, planting, oak_hedge,
         photinia_hedge, low_hedge))
