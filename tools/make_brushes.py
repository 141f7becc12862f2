#!/usr/bin/env python3
"""Draws the brushes of the retouch program into assets/brushes: grey pictures, white where the paint is full."""
import math
import pathlib
import random
import sys

from make_fills import save


def disc(size, softness):
    """A round tip; softness 0 is sharp, 1 falls off from the middle on."""
    middle, radius = (size + 1) / 2, size / 2

    def pixel(x, y):
        distance = math.hypot(x - middle, y - middle)
        edge = min(1, max(0, radius + .5 - distance))
        if softness and distance > radius * (1 - softness):
            t = max(0, (radius - distance) / (radius * softness))
            edge = min(edge, t * t * (3 - 2 * t))
        return 255 * edge
    return size + 2, pixel


def chalk(seed, size=48):
    """Grains that get rarer towards the edge."""
    rng = random.Random(seed)
    grains = [[rng.random() for _ in range(size)] for _ in range(size)]

    def pixel(x, y):
        distance = math.hypot(x - size / 2 + .5, y - size / 2 + .5) / (size / 2)
        near = sum(grains[(y + dy) % size][(x + dx) % size] for dy in (0, 1) for dx in (0, 1)) / 4
        return 255 * min(1, max(0, (near - .25 - .45 * distance ** (1 + seed % 3)) * 5)) if distance < 1 else 0
    return size, pixel


def leaf(lobes, width, size=64):
    """A leaf that points up, with its middle rib left out; lobes make it maple-like."""
    def pixel(x, y):
        px, py = (x - size / 2 + .5) / (size / 2), (y - size / 2 + .5) / (size / 2)
        if lobes:
            angle, distance = math.atan2(px, -py), math.hypot(px, py)
            inside = (.55 + .4 * abs(math.cos(lobes * angle / 2))) - distance
        else:
            inside = width * max(0, 1 - py * py) - abs(px)
        rib = min(1, abs(px) * size / 3)
        return 255 * min(1, max(0, inside * size / 2)) * (.35 + .65 * rib)
    return size, pixel


def main(root):
    brushes = {f"pen-{size:02}": disc(size, 0) for size in (1, 2, 3, 5, 8, 12, 16, 20)}
    brushes |= {f"hard-{size:02}": disc(size, .15) for size in (20, 40, 60, 80)}
    brushes |= {f"soft-{size:02}": disc(size, 1) for size in (20, 40, 60, 80)}
    brushes |= {f"chalk-{seed}": chalk(seed) for seed in (1, 2, 3, 4)}
    brushes |= {f"leaf-{i}": shape for i, shape in enumerate((leaf(0, .35), leaf(0, .6), leaf(5, 0), leaf(3, 0)), 1)}
    for name, (size, pixel) in brushes.items():
        save(root / "assets" / "brushes" / f"{name}.png", size, size, pixel, False)


if __name__ == "__main__":
    main(pathlib.Path(sys.argv[1] if len(sys.argv) > 1 else pathlib.Path(__file__).resolve().parent.parent))
