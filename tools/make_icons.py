#!/usr/bin/env python3
"""Draws the icons of the suite: one SVG file each in assets/icons, and the list of their names.

The grid is 20 x 20. A line is 1.5 wide with round ends; straight edges lie on quarters (2.75, 17.25), so that
their outer side meets a pixel. Elements are written as a letter and a path:
  s  line                        f  soft fill with a line: the thing that is made or changed
  b  soft fill without a line    k  dot or sign in the colour of lines
  m  line in the mark's colour   o  fill in the mark's colour, for leader lines and numbered marks only
  t  thin line                   d  dashed line
"""
import pathlib
import re

LINE, FILL, MARK = "#3d4654", "#cfe3ec", "#d9822b"
STYLES = {
    "s": "",
    "f": f' fill="{FILL}"',
    "b": f' fill="{FILL}" stroke="none"',
    "k": f' fill="{LINE}" stroke="none"',
    "m": f' stroke="{MARK}"',
    "o": f' fill="{MARK}" stroke="none"',
    "t": ' stroke-width="1"',
    "d": ' stroke-dasharray="2 2.4" stroke-width="1.2"',
}


def rect(x, y, w, h, r=0):
    if not r:
        return f"M{x} {y}h{w}v{h}h{-w}z"
    return (f"M{x + r} {y}h{w - 2 * r}a{r} {r} 0 0 1 {r} {r}v{h - 2 * r}a{r} {r} 0 0 1 {-r} {r}"
            f"h{2 * r - w}a{r} {r} 0 0 1 {-r} {-r}v{2 * r - h}a{r} {r} 0 0 1 {r} {-r}z")


def disc(x, y, rx, ry=None):
    ry = ry or rx
    return f"M{x - rx} {y}a{rx} {ry} 0 1 0 {2 * rx} 0a{rx} {ry} 0 1 0 {-2 * rx} 0z"


SHEET = "M4.75 2.75h7l3.5 3.5v11h-10.5z"  # a page with a folded corner
FOLD = "M11.75 2.75v3.5h3.5"
PAGE = rect(4.75, 2.75, 10.5, 14.5, 1)
PLUS = "M14.75 11.75v6M11.75 14.75h6"
FRAME = rect(2.75, 3.75, 14.5, 12.5, 1)  # a picture
HILLS = "M3 14l4.2-4.2 3.3 3.2 2.2-2 4.3 4"
SUN = disc(12.9, 7.4, 1.3)
LENS = disc(8.75, 8.75, 5.5)
GRIP = "M12.9 12.9l4.1 4.1"


def picture(*more):
    return [("f", FRAME), ("s", HILLS), ("k", SUN), *more]


def effect(*inner):
    """A picture whose content tells what is done to it."""
    return [("s", FRAME), *inner]


def arrow(direction, x, y, length):
    """A short arrow with its tip at (x, y)."""
    ends = {"l": (1, 0), "r": (-1, 0), "u": (0, 1), "d": (0, -1)}
    dx, dy = ends[direction]
    h = 2.4
    wing = [(dx * h + dy * h, dy * h + dx * h), (dx * h - dy * h, dy * h - dx * h)]
    (ax, ay), (bx, by) = wing
    return (f"M{x + dx * length} {y + dy * length}L{x} {y}"
            f"M{x + ax:g} {y + ay:g}L{x} {y}L{x + bx:g} {y + by:g}")


def turned(items, how):
    """The same drawing mirrored or turned about the middle: h, v, d on the diagonal, or degrees clockwise."""
    return [("g", {"h": "matrix(-1 0 0 1 20 0)", "v": "matrix(1 0 0 -1 0 20)", "d": "matrix(0 1 1 0 0 0)"}.get(how) or f"rotate({how} 10 10)", items)]


ICONS = {}


def icon(name, text, *items):
    assert name not in ICONS, name
    ICONS[name] = (text, list(items))


# --- Files
icon("new", "新規作成", ("f", SHEET), ("s", FOLD))
icon("open", "開く", ("s", "M2.75 15.75v-11h5l1.7 2h6.8v2.5"), ("f", "M2.75 16.25l2.6-7h12.4l-2.6 7z"))
icon("save", "保存", ("f", "M2.75 2.75h11.5l3 3v11.5h-14.5z"), ("s", "M6.25 2.75v4.5h6.5v-4.5M5.75 17.25v-6h8.5v6"))
icon("save-as", "名前を付けて保存", ("f", "M2.75 2.75h10.5l3 3v3M2.75 2.75v13.5h5"), ("s", "M5.75 2.75v4h6v-4M5.75 16.25v-5h4.5"),
     ("s", "M10.75 17.25l.6-2.4 4.6-4.6 1.8 1.8-4.6 4.6z"))
icon("close", "閉じる", ("s", "M5.25 5.25l9.5 9.5M14.75 5.25l-9.5 9.5"))
icon("print", "印刷", ("s", "M5.75 7.25v-4.5h8.5v4.5"), ("f", "M5.75 14.25h-3v-7h14.5v7h-3"), ("s", rect(5.75, 11.75, 8.5, 5.5)))
icon("print-preview", "印刷プレビュー", ("f", "M8.25 17.25h-4.5v-14.5h7l3.5 3.5v1.5"), ("s", disc(12, 12, 3.25)), ("s", "M14.4 14.4l2.9 2.9"))
icon("export-picture", "画像として保存", ("f", rect(2.75, 2.75, 14.5, 8.5, 1)), ("s", "M3 10l3.6-3.2 2.8 2.4 2.2-1.8 5.4 2.8"), ("s", arrow("d", 10, 18, 4.5)))
icon("export-pdf", "PDFに保存", ("f", SHEET), ("s", FOLD), ("s", "M7.75 13.75c2.6-1.2 3.4-4.2 2.4-5.6-.9 2 1.2 4.6 3 4.8-1.9-.5-3.8 0-5.4.8z"))
icon("export-slides", "PowerPointに保存", ("f", rect(2.75, 3.75, 14.5, 9.5)), ("s", "M10 13.25v2M6.75 17.25l3.25-2 3.25 2"), ("s", "M8.75 6.25v4.5l3.5-2.25z"))
icon("export-csv", "商品情報出力", ("s", rect(2.75, 3.75, 11.5, 12.5)), ("b", rect(3.5, 4.5, 10, 2.7)), ("s", "M2.75 7.75h11.5M7.75 7.75v8.5M2.75 12h6.5"), ("s", arrow("r", 17.75, 12, 5.5)))
icon("template", "テンプレート", ("s", rect(2.75, 2.75, 14.5, 14.5, 1)), ("b", rect(3.5, 3.5, 13, 3.4)), ("s", "M2.75 7.25h14.5M9.25 7.25v10"), ("t", "M11.5 10h3.5M11.5 12.5h3.5"))
icon("slide-file", "スライド", ("f", rect(2.75, 4.75, 14.5, 10.5, 1)), ("s", "M8.25 7.5v5l4.25-2.5z"))
icon("page-setup", "ページ設定", ("f", PAGE), ("s", "M7.5 7.25v-1.75h1.75M12.5 12.75v1.75h-1.75"))
icon("background", "背景設定", ("f", rect(2.75, 2.75, 14.5, 14.5, 1)), ("t", "M3 8l5-5M3 13l10-10M3.5 17.25L17 3.5M8 17l9-9M13 17l4-4"))
icon("exit", "終了", ("s", "M8.25 3.75h-5.5v12.5h5.5"), ("s", arrow("r", 17.25, 10, 9.5)))
icon("properties", "プロパティ", ("f", rect(2.75, 2.75, 14.5, 14.5, 1)), ("s", "M6 6.75h8M6 10h8M6 13.25h4.5"))
icon("settings", "環境", ("f", disc(10, 10, 5)), ("s", disc(10, 10, 1.75)),
     ("s", "M10 5v-2.25M10 17.25v-2.25M5 10h-2.25M17.25 10h-2.25M6.46 6.46l-1.6-1.6M15.14 15.14l-1.6-1.6M6.46 13.54l-1.6 1.6M15.14 4.86l-1.6 1.6"))
icon("customize", "ユーザー設定", ("s", "M2.75 5.75h7M13.75 5.75h3.5M2.75 14.25h3.5M10.25 14.25h7"), ("f", disc(11.75, 5.75, 2)), ("f", disc(8.25, 14.25, 2)))
icon("help", "ヘルプ", ("f", disc(10, 10, 7.25)), ("s", "M7.9 8.1c0-2.9 4.4-2.8 4.4-.2 0 1.7-2.2 1.8-2.2 3.5"), ("k", disc(10.1, 13.8, .95)))
icon("information", "情報", ("f", disc(10, 10, 7.25)), ("s", "M10 9.5v4.25"), ("k", disc(10, 6.6, .95)))

# --- Editing
icon("undo", "元に戻す", ("s", "M6.75 3.75l-3.5 3.5 3.5 3.5"), ("s", "M3.5 7.25h8.25a4.5 4.5 0 0 1 0 9h-4"))
icon("redo", "やり直す", *turned([("s", "M6.75 3.75l-3.5 3.5 3.5 3.5"), ("s", "M3.5 7.25h8.25a4.5 4.5 0 0 1 0 9h-4")], "h"))
icon("cut", "切り取り", ("s", "M6.6 12.6l7.65-9.85M13.4 12.6L5.75 2.75"), ("f", disc(5.25, 14.5, 2.5)), ("f", disc(14.75, 14.5, 2.5)))
icon("copy", "コピー", ("s", "M6.25 13.25h-3.5v-10.5h9.5v2.5"), ("f", rect(6.75, 5.75, 10.5, 11.5, 1)))
icon("paste", "貼り付け", ("s", "M7 4.25h-3.25v13h3.5M13 4.25h3.25v2.5"), ("s", rect(7, 2.75, 6, 3, 1)), ("f", rect(8.75, 8.75, 8.5, 8.5, 1)))
icon("delete", "削除", ("s", "M3.25 5.25h13.5M7.75 5v-2.25h4.5v2.25"), ("f", "M4.75 5.25l.8 12h8.9l.8-12"), ("s", "M8.5 8.5v5.5M11.5 8.5v5.5"))
icon("duplicate", "複製", ("s", rect(2.75, 2.75, 9.5, 9.5, 1)), ("f", rect(7.75, 7.75, 9.5, 9.5, 1)), ("s", "M12.5 10v5M10 12.5h5"))
icon("replace", "差し替え", ("s", rect(2.75, 2.75, 7, 6, 1)), ("f", rect(10.25, 11.25, 7, 6, 1)), ("s", "M12.5 4.75h2.75v3.5M13.4 6.6l1.85 1.85 1.85-1.85"), ("s", "M7.5 15.25h-2.75v-3.5M2.9 13.4l1.85-1.85 1.85 1.85"))
icon("select-all", "すべて選択", ("d", rect(2.75, 2.75, 14.5, 14.5)), ("f", rect(6.25, 6.25, 7.5, 7.5)))
icon("find", "検索", ("f", LENS), ("s", GRIP))

# --- Pointer, zoom and view
POINTER = "M5.25 2.75l10.5 8-4.7.9 2.6 5-1.9 1-2.6-5-3.5 3.1z"
icon("select", "選択", ("f", POINTER))
icon("zoom", "ズーム", ("f", LENS), ("s", GRIP))
icon("zoom-in", "ズームアップ", ("f", LENS), ("s", GRIP), ("s", "M8.75 6.25v5M6.25 8.75h5"))
icon("zoom-out", "ズームダウン", ("f", LENS), ("s", GRIP), ("s", "M6.25 8.75h5"))
icon("hand", "ハンド", ("f", "M6.75 11.25v-5.75a1.1 1.1 0 0 1 2.2 0v-1.6a1.1 1.1 0 0 1 2.2 0v1.1a1.1 1.1 0 0 1 2.2 0v1.6a1.1 1.1 0 0 1 2.2 0v5.4c0 3.2-1.8 5.25-4.8 5.25-2.4 0-3.4-1-4.6-2.9l-2.7-4.2c-.5-1.4 1-2 1.9-1z"),
     ("s", "M8.95 5.5v4M11.15 5v4.5M13.35 6.6v3.2"))
icon("fit-page", "全体表示", ("f", rect(6.25, 6.25, 7.5, 7.5)), ("s", "M2.75 6.25v-3.5h3.5M13.75 2.75h3.5v3.5M17.25 13.75v3.5h-3.5M6.25 17.25h-3.5v-3.5"))
icon("grid", "グリッド", ("s", rect(2.75, 2.75, 14.5, 14.5)), ("t", "M7.5 3v14M12.5 3v14M3 7.5h14M3 12.5h14"))
icon("ruler", "ルーラ", ("f", "M2.75 2.75h14.5v5h-9.5v9.5h-5z"), ("t", "M6.5 3.5v1.8M9.5 3.5v2.2M12.5 3.5v1.8M15 3.5v2.2M3.5 9.5h2.2M3.5 12.5h1.8M3.5 15h2.2"))
icon("guides", "ガイドライン", ("t", rect(4, 4, 12, 12)), ("s", "M7.75 1.5v17M1.5 11.75h17"))
icon("center-line", "センターライン", ("t", rect(4, 4, 12, 12)), ("s", "M10 1.5v3M10 7v1M10 12v1M10 15.5v3M1.5 10h3M7 10h1M12 10h1M15.5 10h3"), ("k", disc(10, 10, .9)))
MAGNET = "M9.75 17.25v-4.5a3.75 3.75 0 0 1 7.5 0v4.5h-2.25v-4.5a1.5 1.5 0 0 0-3 0v4.5z"
icon("snap-grid", "グリッドにスナップ", ("t", "M2.5 6.5h15M6.5 2.5v15M2.5 11.5h5M11.5 2.5v4"), ("f", MAGNET))
icon("snap-guides", "ガイドラインにスナップ", ("s", "M5.25 2v16M2 5.25h16"), ("f", MAGNET))
icon("snap-objects", "オブジェクトにスナップ", ("s", rect(2.75, 2.75, 6.5, 6.5)), ("f", MAGNET))
icon("lock-guides", "ガイドラインのロック", ("s", "M5.25 2v16M2 5.25h16"), ("f", rect(9.25, 11.25, 8, 6, 1)), ("s", "M11.25 11.25v-1a2 2 0 0 1 4 0v1"))
icon("thumbnails", "サムネイル", ("f", rect(2.75, 2.75, 5, 5)), ("s", rect(2.75, 12.25, 5, 5)), ("s", rect(10.75, 2.75, 6.5, 14.5)))
icon("page-tabs", "ページタブ", ("s", "M2.75 7.25h14.5v10h-14.5z"), ("f", "M2.75 7.25v-3.5h5.5v3.5"), ("s", "M8.25 3.75h5v3.5"))

# --- Lines
END = lambda x, y: ("k", disc(x, y, 1.6))
icon("line", "直線", ("s", "M3.75 16.25l12.5-12.5"))
icon("polyline", "連続線", ("s", "M3 15.5l4.5-9 4.5 6.5 5-9"))
icon("corner-line", "折れ線", ("s", "M3.25 15.75h6.5v-11.5h7"))
icon("leader", "引出線", ("m", "M16.75 4.75h-6l-6 9"), ("o", disc(4.4, 14.6, 2.2)))
icon("curve", "曲線", ("s", "M2.75 14.25c3.5-13 8 6 14.5-8.5"))
icon("freehand", "フリーハンド", ("s", "M3 15.5c1.5-7.5 4-11.5 5.5-10s-3 8-1.2 9 4-6 5.7-5.2-1.4 4.2.2 5 2.8-1.3 3.8-2.6"))
icon("arc", "円弧", ("s", "M3.25 16.25a13 13 0 0 1 13-13"))
icon("dashes", "線種", ("s", "M2.75 5h14.5"), ("s", "M2.75 10h3.5M9 10h3.5M15.25 10h2"), ("s", "M3 15h0M6.5 15h0M10 15h0M13.5 15h0M17 15h0"))
icon("line-width", "線の太さ", ("t", "M2.75 4.5h14.5"), ("s", "M2.75 8.75h14.5"), ("k", rect(2, 12.5, 16, 4, .5)))

# --- Shapes
icon("rectangle", "四角形", ("f", rect(2.75, 4.75, 14.5, 10.5)))
icon("rounded-rectangle", "面取矩形", ("f", rect(2.75, 4.75, 14.5, 10.5, 3.5)))
icon("ellipse", "楕円", ("f", disc(10, 10, 7.25, 5.5)))
icon("polygon", "多角形", ("f", "M6 3.25l10.75 2.5-2.25 10.5-7.25-1-4.5-6z"))
icon("regular-polygon", "正多角形", ("f", "M10 2.75l7.2 5.2-2.75 8.5h-8.9l-2.75-8.5z"))
icon("sector", "扇形", ("f", "M4.25 16.25v-12.5a12.5 12.5 0 0 1 12.5 12.5z"))
ARROW = [("f", "M17.25 10l-6-6v3.25h-8.5v5.5h8.5v3.25z")]
icon("arrow-right", "右矢印", *ARROW)
icon("arrow-left", "左矢印", *turned(ARROW, "h"))
icon("arrow-up", "上矢印", *turned(ARROW, 270))
icon("arrow-down", "下矢印", *turned(ARROW, 90))
icon("rhombus", "ひし形", ("f", "M10 2.75l7.25 7.25-7.25 7.25-7.25-7.25z"))
icon("trapezium", "台形", ("f", "M6.25 4.75h7.5l3.5 10.5h-14.5z"))
icon("parallelogram", "平行四辺形", ("f", "M6.75 4.75h10.5l-4 10.5h-10.5z"))
icon("triangle", "二等辺三角形", ("f", "M10 3.25l7.25 13h-14.5z"))
icon("right-triangle", "直角三角形", ("f", "M3.75 3.25v13h13z"))
icon("star", "星形", ("f", "M10 2.5l2.3 4.9 5.3.7-3.9 3.7 1 5.3-4.7-2.6-4.7 2.6 1-5.3-3.9-3.7 5.3-.7z"))
icon("shapes", "図形", ("f", rect(2.75, 2.75, 8, 8)), ("f", disc(12.75, 12.75, 4.5)))
icon("registered-shape", "登録図形", ("f", "M3.25 16.75v-8l6.75-5 6.75 5v8z"), ("s", "M8 16.75v-5h4v5"))

# --- Callouts
icon("callout-ellipse", "円形吹き出し", ("f", "M7.1 14.1c-2.6-.8-4.35-2.7-4.35-5 0-3.2 3.2-5.6 7.25-5.6s7.25 2.4 7.25 5.6-3.2 5.6-7.25 5.6l-4 3z"))
icon("callout-rounded", "角丸四角形吹き出し", ("f", "M5.25 3.75h9.5a2.5 2.5 0 0 1 2.5 2.5v5a2.5 2.5 0 0 1-2.5 2.5h-4.75l-4 3.5v-3.5h-.75a2.5 2.5 0 0 1-2.5-2.5v-5a2.5 2.5 0 0 1 2.5-2.5z"))
icon("callout-cloud", "雲形吹き出し", ("f", "M6 13a3.1 3.1 0 0 1-.8-6.1 3.6 3.6 0 0 1 6.3-1.9 3.3 3.3 0 0 1 4.3 3.4 2.5 2.5 0 0 1-1.1 4.6z"), ("s", disc(6.5, 15.4, .9)), ("k", disc(4.1, 17.4, .9)))
icon("callout-line-1", "線付吹き出し1", ("f", rect(7.75, 3.75, 9.5, 6.5)), ("m", "M7.75 7l-5 9"))
icon("callout-line-2", "線付吹き出し2", ("f", rect(7.75, 3.75, 9.5, 6.5)), ("m", "M7.75 7h-2.5l-2.5 9"))
icon("callout-line-3", "線付吹き出し3", ("f", rect(7.75, 3.75, 9.5, 6.5)), ("m", "M7.75 7h-5v5.5l3 4"))
icon("callout-picture-1", "直角画像吹き出し1", ("f", rect(2.75, 2.75, 9.5, 7.5)), ("t", "M3.5 9l2.8-2.6 2.2 2 1.4-1.2 2 1.8"), ("m", "M7.5 10.25v6h9"))
icon("callout-picture-2", "直角画像吹き出し2", ("f", rect(2.75, 2.75, 9.5, 7.5)), ("t", "M3.5 9l2.8-2.6 2.2 2 1.4-1.2 2 1.8"), ("m", "M12.25 6.5h4v10"))

# --- Connectors, dimensions, building parts
BLOCKS = [("f", rect(2.75, 2.75, 5, 5)), ("f", rect(12.25, 12.25, 5, 5))]
icon("connector-line", "線コネクタ", *BLOCKS, ("s", "M7.75 7.75l4.5 4.5"))
icon("connector-leader", "引き出し線コネクタ", *BLOCKS, ("m", "M7.75 5.25h3l2.5 7"))
icon("connector-elbow", "カギ型コネクタ", *BLOCKS, ("s", "M7.75 5.25h7v7"))
icon("dimension", "寸法線", ("s", "M2.75 4.75v10.5M17.25 4.75v10.5"), ("s", "M5 10h10M7 8l-2 2 2 2M13 8l2 2-2 2"))
icon("dimension-polygon", "寸法指定多角形", ("f", "M6.75 2.75h10.5v6h-5v4.5h-5.5z"), ("s", "M2 2.75h2M2 13.25h2M3 2.75v10.5M6.75 16v2M12.25 16v2M6.75 17h5.5"))
icon("wall", "壁", ("f", rect(2.75, 3.75, 14.5, 12.5)), ("s", "M2.75 8h14.5M2.75 12.25h14.5M8 3.75v4.25M12.75 8v4.25M6.5 8v4.25M10 12.25v4"))
icon("column", "柱", ("f", rect(5.75, 5.75, 8.5, 8.5)), ("s", "M5.75 5.75l8.5 8.5M14.25 5.75l-8.5 8.5"), ("d", "M10 1.5v3M10 15.5v3M1.5 10h3M15.5 10h3"))
icon("door", "建具", ("s", "M2.75 16.25h2.5M15.25 16.25h2"), ("f", "M5.25 16.25v-10a10 10 0 0 1 10 10"), ("s", "M5.25 6.25v10"))
icon("parallel-lines", "平行線", ("s", "M3.25 12.75l9.5-9.5"), ("s", "M7.25 16.75l9.5-9.5"), ("d", "M6.5 9.5l4 4"))

# --- Text
icon("text-horizontal", "横書きテキストボックス", ("s", "M4.25 6.25v-2.5h11.5v2.5M10 3.75v12.5M7.75 16.25h4.5"))
icon("text-vertical", "縦書きテキストボックス", ("s", "M3.25 5.75v-2h8v2M7.25 3.75v11.5M5.5 15.25h3.5"), ("s", arrow("d", 15.25, 16.75, 13)))
icon("art-text", "アートテキスト", ("f", "M2.75 13.75l4.4-11h3.2l4.4 11h-3.2l-.9-2.4h-4l-.9 2.4z"), ("s", "M7.8 8.7h1.9l-.95-2.8z"), ("s", "M3 17.5c4-1.8 10-1.8 14 0"))
icon("text-frame", "テキスト枠", ("f", rect(2.75, 4.25, 14.5, 11.5)), ("s", "M6 7.75h8M10 7.75v5"))
icon("text-file", "外部テキスト", ("f", SHEET), ("s", FOLD), ("t", "M7.25 9.5h5.5M7.25 12h5.5M7.25 14.5h3.5"))
icon("date", "日付枠", ("f", rect(2.75, 4.25, 14.5, 13, 1)), ("s", "M2.75 8.25h14.5M6.25 2.5v3M13.75 2.5v3"), ("k", rect(11, 11.5, 3, 3)))
icon("bold", "太字", ("s", "M6.25 3.75h4.5a3 3 0 0 1 0 6h-4.5zM6.25 9.75h5.5a3.25 3.25 0 0 1 0 6.5h-5.5z"), ("s", "M7.25 3.75v12.5"))
icon("italic", "斜体", ("s", "M8.75 3.75h5.5M5.75 16.25h5.5M11.75 3.75l-3.5 12.5"))
icon("underline", "下線", ("s", "M5.75 3.25v5.5a4.25 4.25 0 0 0 8.5 0v-5.5M4.25 16.75h11.5"))
TEXT = "M2.75 4.25h14.5M2.75 8.25h9M2.75 12.25h14.5M2.75 16.25h7"
icon("text-left", "左揃え", ("s", TEXT))
icon("text-center", "中央揃え", ("s", "M2.75 4.25h14.5M5.5 8.25h9M2.75 12.25h14.5M6.5 16.25h7"))
icon("text-right", "右揃え", *turned([("s", TEXT)], "h"))
icon("text-top", "上揃え", ("s", "M2.75 2.75h14.5"), ("s", "M5 7h10M5 10.5h10"))
icon("text-middle", "上下中央揃え", ("s", "M2.75 2.75h14.5M2.75 17.25h14.5"), ("s", "M5 8.25h10M5 11.75h10"))
icon("text-bottom", "下揃え", ("s", "M2.75 17.25h14.5"), ("s", "M5 9.5h10M5 13h10"))
icon("text-style", "スタイル", ("s", "M2.75 14.25l4-10.5h1.5l4 10.5M4.2 10.5h6.6"), ("f", "M12 17.25c.2-2 1-2.8 2.2-2.6l3-4.4 1 .8-2.8 4.6c0 1.2-1.2 2-3.4 1.6z"))
icon("font", "フォント", ("s", "M2.75 15.25l4.25-11.5h1.5l4.25 11.5M4.3 11.25h6.9"), ("s", disc(15, 13, 2.25)), ("s", "M17.25 10.5v4.75"))

# --- Things to insert
icon("picture", "画像", *picture())
icon("scale-picture", "縮尺画像", ("f", rect(2.75, 2.75, 14.5, 10, 1)), ("s", "M3 11.3l4-3.6 3 2.6 2.2-1.8 4.8 3.2"), ("s", "M3 17h14M3 15.75v2.5M17 15.75v2.5"), ("t", "M6.5 16v1M10 15.5v1.5M13.5 16v1"))
icon("drawing", "図面", ("f", rect(2.75, 3.25, 14.5, 13.5)), ("s", "M2.75 9.75h5M10.75 9.75h6.5M10.75 3.25v3.5M10.75 9.75v7"))
icon("video", "ビデオ", ("f", rect(2.75, 4.75, 10, 10.5, 1)), ("s", "M12.75 9l4.5-2.75v7.5l-4.5-2.75"))
icon("web-video", "Webビデオ", ("f", rect(2.75, 4.25, 14.5, 11.5, 2.5)), ("k", "M8.25 7.1v5.8l4.9-2.9z"))
icon("sound", "サウンド", ("f", "M2.75 7.75h3l4.5-4v12.5l-4.5-4h-3z"), ("s", "M13 7.5a3.6 3.6 0 0 1 0 5M15.2 5a7 7 0 0 1 0 10"))
icon("object-file", "オブジェクトファイル", ("f", "M10 2.5l6.75 3.6v7.8l-6.75 3.6-6.75-3.6v-7.8z"), ("s", "M3.5 6.3l6.5 3.5 6.5-3.5M10 9.8v7.5"))
icon("screenshot", "スクリーンショット", ("s", "M2.75 6.25v-3.5h3.5M13.75 2.75h3.5v3.5M17.25 13.75v3.5h-3.5M6.25 17.25h-3.5v-3.5"), ("f", disc(10, 10, 3.75)), ("k", disc(10, 10, 1.1)))
icon("album", "アルバム", ("f", rect(3.75, 2.75, 12.5, 14.5, 1)), ("s", "M6.75 2.75v14.5"), ("s", rect(9.25, 6, 4.5, 3.75)))
icon("favourites", "お気に入り", ("f", "M10 16.75c-9-5.2-7.9-12.5-3.7-12.5 2 0 3.1 1.2 3.7 2.5.6-1.3 1.7-2.5 3.7-2.5 4.2 0 5.3 7.3-3.7 12.5z"))
icon("table", "表", ("s", rect(2.75, 3.75, 14.5, 12.5, 1)), ("b", rect(3.5, 4.5, 13, 3)), ("s", "M2.75 8h14.5M2.75 12.1h14.5M8.25 8v8.25"))
icon("parts-total", "部品集計表", ("s", rect(2.75, 2.75, 14.5, 14.5, 1)), ("b", rect(3.5, 13.4, 13, 3)), ("s", "M2.75 12.75h14.5M5.5 6h9M5.5 9h9"), ("s", "M11 15h3.5"))
icon("parts-list", "部品一覧表", ("f", rect(2.75, 3.25, 4, 4)), ("f", rect(2.75, 12.75, 4, 4)), ("s", "M9.75 4.25h7.5M9.75 6.75h4.5M9.75 13.75h7.5M9.75 16.25h4.5"))
icon("hyperlink", "ハイパーリンク", ("s", "M8.6 11.4a3.3 3.3 0 0 0 4.7 0l2.8-2.8a3.3 3.3 0 0 0-4.7-4.7l-1.3 1.3M11.4 8.6a3.3 3.3 0 0 0-4.7 0l-2.8 2.8a3.3 3.3 0 0 0 4.7 4.7l1.3-1.3"))

# --- Order, groups
icon("to-front", "最前面へ移動", ("s", "M7.25 4.75h-4.5v-2h6v2M12.75 15.25v2h4.5v-6h-2"), ("f", rect(5.75, 6.25, 8.5, 7.5)))
icon("to-back", "最背面へ移動", ("f", "M9.75 6.25h4.5v4h-4v3.5h-4.5v-4h4z"), ("s", rect(2.75, 2.75, 7, 7)), ("s", rect(10.25, 10.25, 7, 7)))
icon("forward", "前面へ移動", ("s", "M12.75 7.25v-4.5h-10v10h4.5"), ("f", rect(7.25, 7.25, 10, 10)))
icon("backward", "背面へ移動", ("f", "M7.25 12.75h-4.5v-10h10v4.5h-5.5z"), ("s", rect(7.25, 7.25, 10, 10)))
CORNERS = [("k", rect(x, y, 3, 3)) for x in (1.5, 15.5) for y in (1.5, 15.5)]
icon("group", "グループ化", ("t", rect(3, 3, 14, 14)), *CORNERS, ("f", rect(5.75, 5.75, 5.5, 5.5)), ("f", rect(8.75, 8.75, 5.5, 5.5)))
icon("ungroup", "グループ解除", ("f", rect(2.75, 2.75, 7, 7)), ("f", rect(10.25, 10.25, 7, 7)), ("d", "M13 3h4v4M3 13v4h4"))
icon("ungroup-all", "グループすべて解除", *[("f", rect(x, y, 4.5, 4.5)) for x, y in ((2.75, 2.75), (12.75, 2.75), (2.75, 12.75), (12.75, 12.75))], ("d", "M10 3v14M3 10h14"))
A, B = rect(2.75, 2.75, 9.5, 9.5), rect(7.75, 7.75, 9.5, 9.5)
BOTH = "M2.75 2.75h9.5v5h5v9.5h-9.5v-5h-5z"
icon("combine-none", "合成なし", ("s", A), ("s", B))
icon("combine-union", "合併", ("f", BOTH))
icon("combine-intersect", "交差", ("t", A), ("t", B), ("f", rect(7.75, 7.75, 4.5, 4.5)))
icon("combine-subtract", "切り抜き", ("f", "M2.75 2.75h9.5v5h-4.5v4.5h-5z"), ("d", "M12.25 7.75h5v9.5h-9.5v-5"))
icon("combine-exclude", "重なりの除去", ("f", "M2.75 2.75h9.5v5h-4.5v4.5h-5z"), ("f", "M17.25 17.25h-9.5v-5h4.5v-4.5h5z"))

# --- Alignment. One drawing each, turned for the other sides.
LEFT = [("s", "M3.25 2.25v15.5"), ("f", rect(5.75, 4.25, 11.5, 4)), ("f", rect(5.75, 11.75, 6.5, 4))]
MIDDLE = [("s", "M10 2.25v15.5"), ("f", rect(3.25, 4.25, 13.5, 4)), ("f", rect(6.25, 11.75, 7.5, 4))]
icon("align-left", "左揃え", *LEFT)
icon("align-right", "右揃え", *turned(LEFT, "h"))
icon("align-top", "上揃え", *turned(LEFT, 90))
icon("align-bottom", "下揃え", *turned(LEFT, 270))
icon("align-center", "左右中心揃え", *MIDDLE)
icon("align-middle", "上下中心揃え", *turned(MIDDLE, 90))
ANCHORS = [("t", "M2 10h16"), ("f", rect(2.75, 2.25, 5.5, 4)), ("f", rect(11.75, 13.75, 5.5, 4)), ("m", "M5.5 6.5v3M14.5 13.5v-3"),
           ("o", disc(5.5, 10, 1.8)), ("o", disc(14.5, 10, 1.8))]
icon("align-anchors-horizontal", "ポイント水平揃え", *ANCHORS)
icon("align-anchors-vertical", "ポイント垂直揃え", *turned(ANCHORS, 90))
def spread(side):
    """Bars below a scale that shows which of their sides are spaced evenly: 0 the first, 0.5 the middle, 1 the last."""
    starts = (2.75, 8.5, 14.25)
    marks = [x + 3 * side for x in starts]
    return [*[("f", rect(x, 8.25, 3, 9)) for x in starts], ("s", f"M{marks[0]} 4h11.5" + "".join(f"M{m} 2.25v3.5" for m in marks))]


icon("distribute-left", "左端間隔", *spread(0))
icon("distribute-center", "左右中央間隔", *spread(0.5))
icon("distribute-right", "右端間隔", *spread(1))
icon("distribute-top", "上端間隔", *turned(spread(0), "d"))
icon("distribute-middle", "上下中央間隔", *turned(spread(0.5), "d"))
icon("distribute-bottom", "下端間隔", *turned(spread(1), "d"))
WIDTH = [("f", rect(4.75, 2.75, 10.5, 4.5)), ("f", rect(4.75, 9.75, 10.5, 3)), ("s", "M4.75 16.75h10.5M6.5 15l-1.75 1.75 1.75 1.75M13.5 15l1.75 1.75-1.75 1.75")]
icon("same-width", "幅揃え", *WIDTH)
icon("same-height", "高さ揃え", *turned(WIDTH, 270))
icon("same-size", "同サイズ", ("f", rect(2.75, 2.75, 6, 6)), ("f", rect(11.25, 11.25, 6, 6)), ("s", "M12 4.5h4M12 7h4M4 13h4M4 15.5h4"))

# --- Turning, mirroring, locking
SQUARE = ("f", rect(6.75, 8.25, 9, 9))
TURN = [SQUARE, ("s", "M3.25 11.5v-3a4.5 4.5 0 0 1 4.5-4.5h4M9.75 1.75l2.25 2.25-2.25 2.25")]
icon("rotate-right", "右90度回転", *TURN)
icon("rotate-left", "左90度回転", *turned(TURN, "h"))
icon("rotate-180", "180度回転", ("f", rect(6.5, 6.5, 7, 7)), ("s", "M3.25 11.5a7 7 0 0 0 12.5 2.6M16.75 8.5a7 7 0 0 0-12.5-2.6M4 2.75v3.25h3.25M16 17.25v-3.25h-3.25"))
icon("rotate-angle", "角度入力", ("s", "M16.75 16.25h-13.5l9.5-12.5"), ("s", "M11.5 16.25a8.25 8.25 0 0 0-3.2-6.6"))
icon("rotate-free", "フリー回転", ("s", "M15.6 6.1a7 7 0 1 0 1.4 4.2M16.25 2.75v3.75h-3.75"), ("k", disc(10, 10, 1.4)))
FLIP = [("s", "M8 4.25v11.5h-5.25z"), ("f", "M12 4.25v11.5h5.25z"), ("d", "M10 2v16")]
icon("flip-horizontal", "左右反転", *FLIP)
icon("flip-vertical", "上下反転", *turned(FLIP, 90))
icon("slant", "斜変形", ("t", rect(2.75, 4.75, 10.5, 10.5)), ("f", "M6.75 4.75h10.5l-4 10.5h-10.5z"))
BODY = ("f", rect(4.25, 8.75, 11.5, 8.5, 1))
icon("lock", "ロック", ("s", "M6.75 8.75v-2.5a3.25 3.25 0 0 1 6.5 0v2.5"), BODY, ("s", "M10 12v2"))
icon("unlock", "ロック解除", ("s", "M6.75 8.75v-2.5a3.25 3.25 0 0 1 6.3-1.1"), BODY, ("s", "M10 12v2"))
PIN = ("f", "M7.25 2.75h5.5l-.75 5 2.75 3.5h-9.5l2.75-3.5z")
icon("fix", "フィックス", PIN, ("s", "M10 11.25v6"))
icon("unfix", "フィックス解除", PIN, ("s", "M10 11.25v6M3.5 3.5l13 13"))
EYE = "M2.25 10c4.2-6.6 11.3-6.6 15.5 0-4.2 6.6-11.3 6.6-15.5 0z"
icon("show", "表示", ("f", EYE), ("s", disc(10, 10, 2.25)))
icon("hide", "非表示", ("f", EYE), ("s", disc(10, 10, 2.25)), ("s", "M4 16.5L16 3.5"))
icon("no-print", "非印刷", ("s", "M5.75 7.25v-4.5h8.5v4.5"), ("f", "M5.75 14.25h-3v-7h14.5v7h-3"), ("s", rect(5.75, 11.75, 8.5, 5.5)), ("s", "M2.5 17.5L17.5 2.5"))
icon("keep-ratio", "縦横比固定", ("f", rect(2.75, 4.75, 14.5, 10.5)), ("s", "M6 11.75l8-3.5M6 8.75v3h2.5M14 11.25v-3h-2.5"))
icon("edit-points", "頂点移動", ("b", "M4 15.5l2.5-9.5 9-1.5 1 10z"), ("s", "M4 15.5l2.5-9.5 9-1.5"), *[("k", rect(x - 1.75, y - 1.75, 3.5, 3.5)) for x, y in ((4, 15.5), (6.5, 6), (15.5, 4.5))])
icon("open-outline", "図形の開閉", ("f", "M12 15.25h-9.25v-10.5h14.5v5.5"), ("k", rect(15.5, 9.5, 3.5, 3.5)), ("k", rect(10.5, 13.5, 3.5, 3.5)))

# --- Pages
icon("page", "ページ", ("f", PAGE))
icon("page-add", "ページの追加", ("f", "M9.25 17.25h-5.5v-14.5h10.5v6.5"), ("s", PLUS))
icon("page-insert", "ページの挿入", ("s", "M1.75 3.75h3v12.5h-3M18.25 3.75h-3v12.5h3"), ("f", rect(7.25, 3.75, 5.5, 12.5)))
icon("page-delete", "ページの削除", ("f", "M9.25 17.25h-5.5v-14.5h10.5v6.5"), ("s", "M12.25 12.25l4.75 4.75M17 12.25l-4.75 4.75"))
icon("page-rename", "ページ名の変更", ("f", "M8.25 17.25h-4.5v-14.5h10.5v4.5"), ("s", "M10.25 17.25l.6-2.4 5.1-5.1 1.8 1.8-5.1 5.1z"))
icon("page-move", "ページの移動またはコピー", ("f", rect(2.75, 2.75, 7.5, 10.5, 1)), ("s", arrow("r", 17.25, 8, 5)), ("d", "M7.75 16v1.25h7.5v-4"))
icon("page-cover", "表紙ページ", ("f", PAGE), ("k", rect(7, 6, 6, 2.5)), ("t", "M8 14.5h4"))
icon("page-master", "マスターページ", ("f", PAGE), ("s", "M4.75 6.25h10.5M4.75 14h10.5"))
icon("portrait", "用紙縦", ("f", rect(5.25, 2.75, 9.5, 14.5)), ("s", "M8.25 13.75h3.5"))
icon("landscape", "用紙横", ("f", rect(2.75, 5.25, 14.5, 9.5)), ("s", "M6.25 11.5h3.5"))
icon("transition", "画面切り替え", ("s", rect(2.75, 4.75, 9.5, 8.5)), ("f", rect(7.75, 7.25, 9.5, 8.5)), ("s", "M10.5 11.5h4M13 10l1.5 1.5-1.5 1.5"))

# --- Slide show and playing
icon("play", "実行", ("f", "M5.75 3.25v13.5l10.5-6.75z"))
icon("pause", "一時停止", ("f", rect(4.75, 3.75, 3.5, 12.5)), ("f", rect(11.75, 3.75, 3.5, 12.5)))
icon("stop", "停止", ("f", rect(4.25, 4.25, 11.5, 11.5, 1)))
icon("next-page", "次のページ", ("s", "M7.5 4l6 6-6 6"))
icon("previous-page", "前のページ", ("s", "M12.5 4l-6 6 6 6"))
icon("last-page", "最後のページ", ("s", "M5 4l6 6-6 6M14.75 4v12"))
icon("first-page", "最初のページ", ("s", "M15 4l-6 6 6 6M5.25 4v12"))
icon("home", "最初のページへ戻る", ("f", "M4.25 9v8.25h11.5v-8.25"), ("s", "M2.5 10.5l7.5-7.25 7.5 7.25M8.25 17v-4.5h3.5v4.5"))
icon("return", "最後に表示したスライドへ戻る", ("s", "M16.75 4.25v5a2.5 2.5 0 0 1-2.5 2.5h-10.5M7.25 8.25l-3.5 3.5 3.5 3.5"))
icon("pen", "ペン", ("f", "M3.25 16.75l1-4.5 9-9 3.5 3.5-9 9z"), ("s", "M11 5.5l3.5 3.5"))
icon("highlighter", "蛍光ペン", ("f", "M6.75 10.25l7-7.5 3.25 3-7 7.5z"), ("s", "M6.75 10.25l-1.5 3.5 1.25 1.25 3.5-1.75"), ("s", "M2.75 17.75h10"))
icon("eraser", "消しゴム", ("f", "M8.25 16.25l-5-5 7.5-8 6 6-6.75 7z"), ("s", "M6.75 7.5l6 6M8 16.25h9"))

# --- Colours. The bar below is painted in the chosen colour by the button itself.
icon("fill-color", "塗りつぶし", ("f", "M9 2.75l6 6-5.25 5.25h-1.5l-4.25-4.25v-1.5z"), ("s", "M4 9.25h10.5"), ("k", "M16.75 10.5c1.1 1.6 1.6 2.4 1.6 3.1a1.6 1.6 0 0 1-3.2 0c0-.7.5-1.5 1.6-3.1z"))
icon("line-color", "線色", ("f", "M4.25 13.75l.8-3.5 7.5-7.5 2.8 2.8-7.5 7.5z"), ("s", "M10.5 4.8l2.8 2.8"))
icon("shadow-color", "影色", ("k", "M6.5 13.5h8v-7h2v9h-10z"), ("f", rect(3.75, 2.75, 9, 9)))
icon("text-color", "フォント色", ("s", "M4.75 13.25l4.5-10.5h1.5l4.5 10.5M6.4 9.5h7.2"))
icon("background-color", "背景色", ("f", rect(3.25, 2.75, 13.5, 11)), ("t", "M6 6h8M6 8.5h5"))
icon("color-picker", "スポイト", ("f", "M9.9 6.9l3.2 3.2-6.6 6.6-3.6.5.5-3.6z"), ("s", "M8.5 5.5l6 6"), ("k", "M11.2 7.2l2.6-3a2.1 2.1 0 0 1 3 3l-3 2.6z"))


def body(items, indent="  "):
    lines = []
    for item in items:
        if item[0] == "g":
            lines.append(f'{indent}<g transform="{item[1]}">')
            lines += body(item[2], indent + "  ")
            lines.append(f"{indent}</g>")
        else:
            path = re.sub(r"-?\d*\.\d+", lambda n: f"{round(float(n.group()), 2):g}", item[1])
            lines.append(f'{indent}<path d="{path}"{STYLES[item[0]]}/>')
    return lines


def main(folder):
    folder.mkdir(parents=True, exist_ok=True)
    for old in folder.glob("*.svg"):
        if old.stem not in ICONS:
            old.unlink()
    for name, (_, items) in ICONS.items():
        lines = ['<svg xmlns="http://www.w3.org/2000/svg" width="20" height="20" viewBox="0 0 20 20">',
                 f' <g fill="none" stroke="{LINE}" stroke-width="1.5" stroke-linecap="round" stroke-linejoin="round">',
                 *body(items), " </g>", "</svg>", ""]
        (folder / f"{name}.svg").write_text("\n".join(lines), encoding="utf-8")
    rows = "".join(f"{name}\t{text}\n" for name, (text, _) in ICONS.items())
    (folder / "names.tsv").write_text("name\tstands for\n" + rows, encoding="utf-8")
    print(f"{len(ICONS)} icons")


if __name__ == "__main__":
    main(pathlib.Path(__file__).resolve().parent.parent / "assets/icons")
