import { useEffect, useState } from "react";
import { hostBridge } from "../../shared/bridge";

/** The built-in brand at first, then the tenant's own application name. */
export function useBrand(): string {
  const [brand, setBrand] = useState(() => document.documentElement.dataset.workbenchBrand || "经营数据中心");

  useEffect(() => {
    let mounted = true;
    hostBridge()?.getAppInfo?.().then(
      ({ tenant }) => {
        if (mounted && tenant?.appName) setBrand(tenant.appName);
      },
      () => {}, // The built-in name serves as well.
    );
    return () => {
      mounted = false;
    };
  }, []);

  return brand;
}
