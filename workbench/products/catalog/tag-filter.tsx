/*
 * Offers the market's tags as a choice and keeps that choice in the session's storage. Tags are
 * loaded on mounting, on a change of market and whenever `onTagsUpdated` reports a change. Each
 * successful load also checks that the stored tag still exists.
 */
import { useEffect, useRef, useState } from "react";
import type { CatalogTag } from "../../../contracts/core/products";
import { listCatalogTags } from "./catalog-api";
import { isSameTag } from "./same-tag";
import { forgetCatalogTag, storeCatalogTag, storedCatalogTag } from "./tag-choice";
import { onTagsUpdated } from "./tags-updated";
import "./catalog.css";

interface Props {
  targetMarket: string;
  onChange: (tag: string) => void | Promise<void>;
  disabled?: boolean;
}

/** The library's filter by catalog tag. The list reads the choice from the session's storage. */
export function CatalogTagFilter({ targetMarket, onChange, disabled = false }: Props) {
  const [tags, setTags] = useState<CatalogTag[]>([]);
  const [chosen, setChosen] = useState(() => storedCatalogTag(targetMarket));
  // Lets a running load call the newest callback without making the callback a reason to load
  // again.
  const latestOnChange = useRef(onChange);
  useEffect(() => {
    latestOnChange.current = onChange;
  });

  useEffect(() => {
    let current = true;
    const load = async () => {
      const items = await listCatalogTags(targetMarket).then(
        (reply) => reply.items,
        () => null,
      );
      // Drops an answer that arrives after unmounting or for a market that has been left.
      if (!current) return;
      if (items) setTags(items);
      // Read after the wait, since the seller may have chosen another tag meanwhile.
      const stored = storedCatalogTag(targetMarket);
      setChosen(stored);
      if (items && stored && !items.some(({ tag }) => isSameTag(tag, stored))) {
        // Storage is cleared before the callback, because the list takes its filter from there.
        forgetCatalogTag(targetMarket);
        setChosen("");
        await latestOnChange.current("");
      }
    };
    void load();
    const unsubscribe = onTagsUpdated(() => void load());
    return () => {
      current = false;
      unsubscribe();
    };
  }, [targetMarket]);

  const choose = (tag: string) => {
    setChosen(tag);
    // Stored first for the same reason: the callback may read the list at once.
    storeCatalogTag(targetMarket, tag);
    void onChange(tag);
  };

  return (
    <label className="catalog-tag-filter">
      <span>商品标签</span>
      <select aria-label="按商品标签筛选" value={chosen} disabled={disabled} onChange={(event) => choose(event.target.value)}>
        <option value="">全部标签</option>
        {tags.map(({ tag, count }) => (
          <option key={tag} value={tag}>{`${tag}（${count}）`}</option>
        ))}
        {chosen && !tags.some(({ tag }) => tag === chosen) && <option value={chosen}>{chosen}</option>}
      </select>
    </label>
  );
}
