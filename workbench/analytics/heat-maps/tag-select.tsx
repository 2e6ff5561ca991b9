/*
 * Feeds the text being typed into `tagOptions`, which offers it as one more option while no known
 * tag matches. The chosen value belongs to the parent, the typed text to this component.
 */
import { Select } from "antd";
import { useState } from "react";
import { FIND_BY_LABEL } from "../../shared/fields/find-by-label";
import { tagOptions } from "./library-rules";

interface Props {
  tags: readonly string[];
  value?: string;
  onChange?: (tag: string | undefined) => void;
  id?: string;
}

/** Chooses a tag of the library, or names a new one by typing it. */
export function TagSelect({ tags, value, onChange, id }: Props) {
  const [typed, setTyped] = useState("");
  return (
    <Select
      {...(id && { id })}
      allowClear
      placeholder="选择或输入新标签"
      value={value || undefined}
      options={tagOptions(tags, typed)}
      showSearch={{
        searchValue: typed,
        onSearch: setTyped,
        ...FIND_BY_LABEL,
      }}
      onOpenChange={(open) => open || setTyped("")}
      onChange={(tag?: string) => {
        // Otherwise the text typed for this choice would stay behind and go on narrowing the
        // options.
        setTyped("");
        onChange?.(tag);
      }}
    />
  );
}
