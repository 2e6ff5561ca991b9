/*
 * Gives the dialog's forms their common props and a titled frame, whose optional name becomes the
 * data-section that the dialog scrolls to.
 */
import type { ReactNode } from "react";
import type { FulfillmentOptions } from "../../../contracts/core/order-fulfillment";
import type { Fulfillment } from "./use-fulfillment";

export interface SectionProps {
  options: FulfillmentOptions;
  fulfillment: Fulfillment;
}

/**
 * Without a name React omits the attribute, so no focus can find the section.
 */
export function Section({ title, name, children }: { title: string; name?: string; children: ReactNode }) {
  return (
    <section className="detail-section" data-section={name}>
      <h3>{title}</h3>
      {children}
    </section>
  );
}
