"""The host starts the Core as an ASGI application. The development Core is written in
TypeScript, so this package takes the place of the server and hands its command line over."""

import os
import shutil
import subprocess
import sys
from pathlib import Path

CORE_FOLDER = Path(__file__).resolve().parent.parent
MAIN = CORE_FOLDER.parent.parent / "dist" / "services" / "core" / "main.js"


def main() -> int:
    node = os.environ.get("npm_node_execpath") or shutil.which("node")
    if not node:
        print("找不到 Node.js，无法启动本地服务", file=sys.stderr)
        return 1
    if not MAIN.is_file():
        print(f"本地服务尚未构建：{MAIN}", file=sys.stderr)
        return 1
    command = [node, str(MAIN), *sys.argv[1:]]
    if os.name == "nt":
        return subprocess.call(command)
    # The same process goes on, so the host's signals and the parent check reach the Core itself.
    os.execv(node, command)
    return 0


if __name__ == "__main__":
    sys.exit(main())
