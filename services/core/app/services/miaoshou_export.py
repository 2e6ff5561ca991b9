"""Packs products with their present images for the import into the Miaoshou ERP."""

import csv
import io
import json
import re
import sys
import urllib.error
import urllib.parse
import urllib.request
import zipfile
from pathlib import Path

ARCHIVE = "妙手素材包.zip"
PAGE_SIZE = 1000
EXTENSIONS = {"image/jpeg": ".jpg", "image/png": ".png", "image/webp": ".webp", "image/svg+xml": ".svg"}
COLUMNS = ["商品编号", "标题", "描述", "颜色", "尺码", "SKU", "价格", "币种", "库存", "图片目录"]


class ExportFailed(Exception):
    """Carries a finished sentence for the member."""


class CoreClient:
    def __init__(self, base_url, token):
        self.base_url = base_url
        self.token = token
        # The Core runs on this computer: no proxy in between.
        self.opener = urllib.request.build_opener(urllib.request.ProxyHandler({}))

    def read(self, path):
        request = urllib.request.Request(self.base_url + path, headers={"X-Shein-Local-Token": self.token})
        with self.opener.open(request, timeout=60) as response:
            return response.read(), response.headers.get_content_type()

    def json(self, path):
        """Half an emoji, left where a title was cut, can be written to no file and is dropped."""
        text = json.dumps(json.loads(self.read(path)[0]), ensure_ascii=False)
        return json.loads(text.encode("utf-8", "ignore"))


def write_line(record):
    print(json.dumps(record, ensure_ascii=False), flush=True)


def file_name(text, fallback):
    return re.sub(r'[\\/:*?"<>|\x00-\x1f]+', "_", text).strip(" .")[:80] or fallback


def cell(value):
    """Text from outside must not be run as a formula by a spreadsheet. Codes stay bare, unlike in csv.ts: the ERP reads them."""
    text = str(value)
    is_formula = re.match(r"[=+\-@\t\r]", text) and not re.fullmatch(r"[+-]?\d+(\.\d+)?", text, re.ASCII)
    return f"'{text}" if is_formula else text


def select_products(core, selection, filters, warnings):
    if selection:
        products = []
        for product_id in selection:
            try:
                products.append(core.json(f"/api/products/{product_id}"))
            except urllib.error.HTTPError as error:
                if error.code != 404:
                    raise
                warnings.append(f"商品 {product_id} 已不存在，已跳过")
        return [product for product in products if product["target_market"] == filters["target_market"]]
    products, page = [], 1
    while True:
        query = urllib.parse.urlencode({**filters, "page": page, "page_size": PAGE_SIZE})
        reply = core.json(f"/api/products?{query}")
        products += [product for product in reply["items"] if not product["is_import_placeholder"]]
        if not reply["items"] or page * PAGE_SIZE >= reply["total"]:
            return products
        page += 1


def image_places(core, product):
    """(address, folder, name, is heat image) of every image: the pack's when there is one, else the collected."""
    packs = core.json(f"/api/packs?product_id={product['id']}")
    if not packs:
        assets = core.json(f"/api/products/{product['id']}/assets")
        return [
            (f"/api/products/{product['id']}/assets/{asset['id']}/file", "采集图片", f"{number:02}", False)
            for number, asset in enumerate(assets, start=1)
        ]
    pack = packs[0]
    return [
        (
            f"/api/packs/{pack['id']}/images/{image['id']}/file",
            file_name(image["scope_label"], "默认"),
            f"{number:02}-{file_name(image['title'], image['slot_key'])}",
            image["slot_key"].startswith("heat_"),
        )
        for number, image in enumerate(pack["images"], start=1)
        if image["file_path"] or image["asset_id"] or image["source_url"]
    ]


def export(request):
    warnings = []
    counts = {"product_count": 0, "sku_count": 0, "heat_image_count": 0, "image_count": 0}
    core = CoreClient(request["api_base_url"], request["local_api_token"])
    products = select_products(core, request["selection"], request["filters"], warnings)
    if not products:
        raise ExportFailed("没有可导出的商品，请调整选择或筛选条件")

    archive = Path(request["work_dir"]) / ARCHIVE
    table = io.StringIO(newline="")
    rows = csv.writer(table)
    rows.writerow(COLUMNS)
    with zipfile.ZipFile(archive, "w") as package:
        for number, product in enumerate(products, start=1):
            write_line({"type": "progress", "phase": "正在打包商品", "current": number, "total": len(products)})
            folder = f"{number:04}-{file_name(product['sku'], product['id'])}"
            for address, group, name, is_heat in image_places(core, product):
                try:
                    content, content_type = core.read(address)
                except urllib.error.HTTPError:
                    warnings.append(f"{product['title']}：图片 {name} 读取失败，已跳过")
                    continue
                package.writestr(f"图片/{folder}/{group}/{name}{EXTENSIONS.get(content_type, '.jpg')}", content)
                counts["heat_image_count" if is_heat else "image_count"] += 1
            for variant in core.json(f"/api/products/{product['id']}/variants"):
                stock = variant["stock_quantity"]
                rows.writerow(map(cell, [
                    product["sku"], product["title"], product["description"], variant["color"], variant["size"],
                    variant["sku_code"], variant["price"], variant["price_currency"],
                    variant["stock_text"] if stock is None else stock, f"图片/{folder}",
                ]))
                counts["sku_count"] += 1
            counts["product_count"] += 1
        # The mark at the beginning makes spreadsheet programs read the file as UTF-8.
        package.writestr("商品资料.csv", table.getvalue().encode("utf-8-sig"))
        inventory = {"target_market": request["filters"]["target_market"], **counts, "warnings": warnings}
        package.writestr("导出清单.json", json.dumps(inventory, ensure_ascii=False, indent=2))
    return {"type": "result", "archive": str(archive), **counts, "warnings": warnings, "bytes": archive.stat().st_size}


def main():
    try:
        write_line(export(json.loads(sys.stdin.readline())))
    except ExportFailed as failure:
        write_line({"type": "error", "message": str(failure)})
        return 1
    except (urllib.error.URLError, TimeoutError):
        write_line({"type": "error", "message": "无法读取商品资料，请确认本地服务正常后重试"})
        return 1
    except OSError:
        write_line({"type": "error", "message": "素材包写入失败，请检查磁盘的剩余空间和写入权限后重试"})
        return 1
    return 0


if __name__ == "__main__":
    sys.exit(main())
