"""Copies a member's data folder to another place and proves the copy; the original stays as it is."""

import argparse
import json
import shutil
import sys
import time
from pathlib import Path

from folder_copy import DATABASE, CopyRefused, check_database, copy_files, digest, list_files, total_bytes

OWNER = "member-data-id.v1.json"
SPARE_BYTES = 1024**3
PROGRESS_SECONDS = 0.1


def write_line(record):
    print(json.dumps(record, ensure_ascii=False), flush=True)


def progress_of(phase, message, total):
    """A progress callback that keeps to ten lines a second, the last one always included."""
    last = 0.0

    def progress(completed):
        nonlocal last
        if completed < total and time.monotonic() - last < PROGRESS_SECONDS:
            return
        last = time.monotonic()
        write_line({"progress": {"phase": phase, "message": message, "completed": completed, "total": total}})

    return progress


def preview(source, target, data_id):
    try:
        owner = json.loads((source / OWNER).read_text(encoding="utf-8")).get("dataId")
    except (OSError, ValueError, AttributeError):
        owner = None
    if owner != data_id:
        raise CopyRefused("数据目录不属于当前会员账号")
    if not (source / DATABASE).is_file():
        raise CopyRefused("原目录缺少数据库，无法迁移")
    if target.exists():
        raise CopyRefused("目标位置已有同名目录，请选择其他目录")
    files = list_files(source)
    size = total_bytes(source, files)
    free = shutil.disk_usage(target.parent).free
    if free < size:
        raise CopyRefused("目标磁盘空间不足，请选择其他目录")
    result = {"bytes": size, "files": len(files)}
    if free - size < SPARE_BYTES:
        result["warnings"] = [{"message": "迁移后目标磁盘剩余空间不足 1 GB"}]
    return files, result


def migrate(source, target, data_id):
    files, _ = preview(source, target, data_id)
    partial = target.with_name(f"{target.name}.partial-{time.time_ns()}")
    try:
        copy_files(source, partial, files, progress_of("copying", "正在复制数据", len(files)))
        verified = progress_of("verifying", "正在校验文件", len(files))
        for count, file in enumerate(files, start=1):
            if digest(source / file) != digest(partial / file):
                raise CopyRefused(f"文件校验不一致，原目录已保留：{file.name}")
            verified(count)
        write_line({"progress": {"phase": "database", "message": "正在检查数据库"}})
        check_database(partial / DATABASE)
        partial.rename(target)
    except BaseException:
        shutil.rmtree(partial, ignore_errors=True)
        raise


def main():
    parser = argparse.ArgumentParser()
    parser.add_argument("--mode", choices=["preview", "migrate"], required=True)
    for name in ("--source", "--target", "--data-id"):
        parser.add_argument(name, required=True)
    arguments = parser.parse_args()
    source, target, data_id = Path(arguments.source), Path(arguments.target), arguments.data_id
    try:
        if arguments.mode == "preview":
            _, result = preview(source, target, data_id)
        else:
            migrate(source, target, data_id)
            result = {
                "status": "verified",
                "source": arguments.source,
                "target": arguments.target,
                "data_id": data_id,
            }
    except CopyRefused as refusal:
        write_line({"error": str(refusal)})
        return 1
    except OSError:
        write_line({"error": "迁移未完成，原目录已保留；请检查目标磁盘的剩余空间和写入权限后重试"})
        return 1
    write_line({"result": result})
    return 0


if __name__ == "__main__":
    sys.exit(main())
