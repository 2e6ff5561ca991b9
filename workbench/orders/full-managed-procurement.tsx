import type { ComponentType } from "react";

/** Purchase orders and stock of full-managed stores; the order screen offers its tab once it exists. */
export const FullManagedProcurementPage: ComponentType | undefined = undefined;
