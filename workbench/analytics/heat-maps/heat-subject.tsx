/*
 * Shows at most eight heat map items as figures, each with the first image of the item, if it has
 * one, above its tag; an empty tag is shown as `DEFAULT_TAG`.
 */
import type { HeatMapItem } from "../../../contracts/core/heat-maps";
import { heatMapImageUrl } from "../../core-api/heat-maps";
import { DEFAULT_TAG } from "./library-rules";

const SHOWN = 8;

/** The images that a question is about, or the first of them. */
export const HeatSubject = ({ items }: { items: readonly HeatMapItem[] }) => (
  <div className="question-subject heat-subject">
    {items.slice(0, SHOWN).map(({ id, tag, images: [image] }) => (
      <figure key={id}>
        {image && <img src={heatMapImageUrl(id, image.id, true)} alt="" />}
        <figcaption title={tag || DEFAULT_TAG}>{tag || DEFAULT_TAG}</figcaption>
      </figure>
    ))}
  </div>
);
