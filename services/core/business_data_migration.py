"""Copies the data of the time before accounts into the current business folder, once."""

import argparse
import json
import os
import shutil
import sys
from pathlib import Path

from folder_copy import DATABASE, CopyRefused, check_database, copy_files, list_files, total_bytes

MARKER = "business-data-migration.v1.json"


def migrate(source, target):
    if (target / DATABASE).is_file():
        if (target / MARKER).is_file():
            return "already-migrated", 0, 0
        raise CopyRefused("目标目录已有其他业务数据，未覆盖任何文件")
    if not (source / DATABASE).is_file():
        return "no-source", 0, 0

    staging = target / f".migration-{os.getpid()}"
    try:
        files = []
        # The old folder also holds the application's own settings, which stay where they are.
        for part in ("assets", "db"):
            if (source / part).is_dir():
                files += [Path(part) / file for file in list_files(source / part)]
        copy_files(source, staging, files)
        size = total_bytes(staging, files)
        check_database(staging / DATABASE)
        shutil.rmtree(target / "assets", ignore_errors=True)
        if (staging / "assets").is_dir():
            (staging / "assets").rename(target / "assets")
        write_marker(source, target, files)
        # The database last: without it the next start copies again.
        shutil.rmtree(target / "db", ignore_errors=True)
        (staging / "db").rename(target / "db")
    finally:
        shutil.rmtree(staging, ignore_errors=True)
    return "migrated", size, len(files)


def write_marker(source, target, files):
    record = {
        "schemaVersion": 1,
        "sourceName": source.name,
        "state": "complete",
        "targetName": target.name,
        "files": [file.as_posix() for file in files],
    }
    temporary = target / f"{MARKER}.tmp"
    temporary.write_text(json.dumps(record, ensure_ascii=False), encoding="utf-8")
    temporary.replace(target / MARKER)


def main():
    parser = argparse.ArgumentParser()
    parser.add_argument("--source-dir", required=True)
    parser.add_argument("--target-dir", required=True)
    arguments = parser.parse_args()
    try:
        status, size, count = migrate(Path(arguments.source_dir), Path(arguments.target_dir))
    except CopyRefused as refusal:
        return fail(str(refusal))
    except OSError:
        return fail("业务数据迁移失败，旧数据已保留；请检查磁盘的剩余空间和写入权限后重试")
    report({
        "status": status,
        "target_dir": arguments.target_dir,
        "copied_bytes": size,
        "copied_file_count": count,
        "rewritten_path_count": 0,
    })
    return 0


def fail(message):
    report({"status": "error", "message": message})
    return 1


def report(record):
    # The interpreter's own choice of encoding depends on the computer.
    sys.stdout.buffer.write(json.dumps(record, ensure_ascii=False).encode() + b"\n")


if __name__ == "__main__":
    sys.exit(main())
