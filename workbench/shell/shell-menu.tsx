/*
 * Builds the side menu from the screens that have a menu entry, highlights the one the current
 * path belongs to and navigates on a click, unless that exact path is already open.
 */
import { Menu } from "antd";
import { useLocation, useNavigate } from "react-router-dom";
import { SCREENS } from "../routes";

const ITEMS = SCREENS.flatMap(({ path, menu }) =>
  menu ? [{ key: `/${path}`, label: menu.caption, icon: <menu.icon /> }] : [],
);

/** A path selects the first entry that it equals or lies below. */
export function selectedEntry(keys: readonly string[], path: string): string | undefined {
  // The added slash keeps `/productsX` from selecting `/products`, while `/products/manual` does
  // select it.
  return keys.find((key) => path === key || path.startsWith(`${key}/`));
}

export function ShellMenu() {
  const navigate = useNavigate();
  const { pathname } = useLocation();
  const selected = selectedEntry(ITEMS.map((item) => item.key), pathname);
  return (
    <Menu
      className="side-menu"
      theme="dark"
      mode="inline"
      items={ITEMS}
      selectedKeys={selected ? [selected] : []}
      onClick={({ key }) => key !== pathname && void navigate(key)}
    />
  );
}
