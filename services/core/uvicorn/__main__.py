"""The host starts the Core as an ASGI application. The development Core is written in
TypeScript, so this package takes the place of the server and hands its command line over."""

import os
import sys

ROOT = os.path.abspath(os.path.join(os.path.dirname(__file__), "..", "..", ".."))
MAIN = os.path.join(ROOT, "dist", "services", "core", "main.js")


def main() -> int:
    if not os.path.isfile(MAIN):
        print(f"本地服务尚未构建：{MAIN}", file=sys.stderr)
        return 1
    command = [os.environ.get("npm_node_execpath") or "node", MAIN, *sys.argv[1:]]
    try:
        if os.name == "nt":
            import subprocess

            return subprocess.call(command)
        # The same process goes on, so the host's signals and the parent check reach the Core itself.
        os.execvp(command[0], command)
    except FileNotFoundError:
        print("找不到 Node.js，无法启动本地服务", file=sys.stderr)
    return 1


if __name__ == "__main__":
    sys.exit(main())
