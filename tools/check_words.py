#!/usr/bin/env python3
"""Finds words in texts for users that have one better form everywhere.

Only what is wrong in any text stands here: a word that is right in some place would need exceptions.
"""
import pathlib
import re
import sys

from check_levels import files_below

WORDS = [
    (r"レイヤー|フォルダー|プリンター|スキャナー", "レイヤ, フォルダ, プリンタ, スキャナ"),
    (r"(ユーザ|ブラウザ|サーバ)(?![ー定])", "ユーザー, ブラウザー, サーバー"),
    (r"(ステータス|ツール) バー", "ステータスバー, ツールバー"),
    (r"プレゼンファイル", "ボード"),
    (r"データベース", "キャビネット, ファイル"),
    (r"製品リスト", "商品リスト"),
    (r"登録パネル", "登録ペイン"),
    (r"(ひとつ|\d個)(だけ)?選択すると", "1つ選択すると"),
    (r"もう(あります|この|一番)|にはもう", "既に"),
    (r"はまだ使えません", "このパソコンでは使えません"),
    (r"[Cc]olour|[Cc]ustomis", "color, customize: the English texts are American"),
]
TEXT = re.compile(r'"(?:[^"\\\n]|\\.)*"')


def texts(name, line):
    """What a user may read of a line: string literals of sources, all of a help page."""
    return line if name.endswith(".html") else " ".join(TEXT.findall(line.partition("#include")[0]))


def main(root):
    faults = []
    for name in sorted(files_below(root)):
        if not re.search(r"\.(cpp|h|html)$", name) or re.search(r"(_test|_bench)\.cpp$|^tests/", name):
            continue
        for number, line in enumerate((root / name).read_text(encoding="utf-8").splitlines(), 1):
            for wrong, right in WORDS:
                if found := re.search(wrong, texts(name, line)):
                    faults.append(f"{name}:{number}: {found.group()}: write {right}")
    print("\n".join(faults) or "one word for one thing")
    return 1 if faults else 0


if __name__ == "__main__":
    sys.exit(main(pathlib.Path(sys.argv[1] if len(sys.argv) > 1 else ".")))
