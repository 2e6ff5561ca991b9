/*
 * Lists the stores of the demo account, differing in site, status and business mode. The sample
 * orders read the site for currency and recipient, the mode for whether there are orders at all,
 * and the id for their numbers.
 */
import type { BusinessMode } from "../../contracts/bridge";

/** One store as the demo member's account binds it. */
export interface SampleStore {
  /**
   * The last four digits go into order numbers and must differ between stores. The lost
   * publication names 7100007, so that store has to remain.
   */
  externalStoreId: string;
  displayName: string;
  siteCode: string;
  status: "active" | "disabled";
  configured: boolean;
  /**
   * May be missing, as for 7100005. Such a store still gets sample orders, because only
   * FULL_MANAGED is left out.
   */
  businessMode?: BusinessMode;
}

/** The stores that the member service and the development Core both know, one for each state of a binding. */
export const SAMPLE_STORES: readonly SampleStore[] = [
  { externalStoreId: "7100001", displayName: "晨光家居美国店", siteCode: "US", status: "active", configured: true, businessMode: "SEMI_MANAGED" },
  { externalStoreId: "7100002", displayName: "晨光自营美国店", siteCode: "US", status: "active", configured: true, businessMode: "SELF_OPERATED" },
  { externalStoreId: "7100003", displayName: "晨光家居墨西哥店", siteCode: "MX", status: "active", configured: true, businessMode: "SEMI_MANAGED" },
  { externalStoreId: "7100004", displayName: "晨光全托管店", siteCode: "GLOBAL", status: "active", configured: true, businessMode: "FULL_MANAGED" },
  { externalStoreId: "7100005", displayName: "远帆服饰店", siteCode: "US", status: "active", configured: true },
  { externalStoreId: "7100006", displayName: "远帆配饰店", siteCode: "US", status: "disabled", configured: false, businessMode: "SEMI_MANAGED" },
  { externalStoreId: "7100007", displayName: "远帆鞋包店", siteCode: "US", status: "active", configured: true, businessMode: "SELF_OPERATED" },
  { externalStoreId: "7100009", displayName: "青禾厨具店", siteCode: "US", status: "active", configured: true, businessMode: "SEMI_MANAGED" },
];
