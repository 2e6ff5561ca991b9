"""Copies a business data folder without touching the original."""

import hashlib
import os
import shutil
import sqlite3
from pathlib import Path

DATABASE = Path("db") / "app.sqlite3"


class CopyRefused(Exception):
    """Carries a finished sentence for the member."""


def list_files(root):
    """Every file below root, relative to it; links could lead out of the folder and are refused."""
    files = []
    for folder, folders, names in os.walk(root):
        # The database library's lock is a folder that a killed process leaves behind.
        folders[:] = sorted(name for name in folders if not name.endswith(".sqlite3.lock"))
        for name in [*folders, *names]:
            if os.path.islink(os.path.join(folder, name)):
                raise CopyRefused(f"数据目录内含有链接，无法安全复制：{name}")
        files += [Path(folder, name).relative_to(root) for name in sorted(names)]
    return files


def total_bytes(root, files):
    size = 0
    for file in files:
        try:
            size += (root / file).stat().st_size
        except FileNotFoundError:
            # A running Core removes its journal at any time.
            continue
    return size


def copy_files(source, target, files, copied=lambda count: None):
    for count, file in enumerate(files, start=1):
        (target / file).parent.mkdir(parents=True, exist_ok=True)
        shutil.copy2(source / file, target / file)
        copied(count)


def digest(path):
    with open(path, "rb") as stream:
        checksum = hashlib.sha256()
        while chunk := stream.read(1024 * 1024):
            checksum.update(chunk)
    return checksum.digest()


def check_database(path):
    """Also finishes or undoes, in the copy, a write that an abrupt end interrupted."""
    try:
        database = sqlite3.connect(path)
        try:
            healthy = database.execute("PRAGMA integrity_check").fetchone() == ("ok",)
        finally:
            database.close()
    except sqlite3.DatabaseError:
        healthy = False
    if not healthy:
        raise CopyRefused("数据库校验失败，原目录已保留")
