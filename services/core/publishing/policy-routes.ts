/*
 * Serves reading and changing of three publishing policies: blocked categories, size filling and
 * material filling. Each change is checked before it is stored, and switching on a filling needs
 * `confirmed` to be exactly true.
 */
import type { BlockedCategories, SizePolicy } from "../../../contracts/core/publish-policies";
import { refuse } from "../api-error";
import type { Core } from "../core";
import type { Routes } from "../router";
import { publishPolicies } from "./publish-policies";

const DEFAULT_SIZE = 48;

export function policyRoutes(core: Core): Routes {
  const { blocked, size, material } = publishPolicies(core);
  return {
    "GET /api/blocked-category-policy": () => blocked.get(),
    "PUT /api/blocked-category-policy": (request) => {
      const { category, blocked: isBlocked } = request.json<{ category: keyof BlockedCategories; blocked: boolean }>();
      if (!category || !(category in blocked.get()) || typeof isBlocked !== "boolean") return refuse(422, "没有这个限制类目");
      return blocked.set({ ...blocked.get(), [category]: isBlocked });
    },
    "GET /api/publish-size-policy": () => size.get(),
    "PUT /api/publish-size-policy": (request) => {
      // `confirmed` is split off so that it is not stored with the policy.
      const { confirmed, ...policy } = request.json<SizePolicy & { confirmed: boolean }>();
      // A missing, null or blank value becomes 48, while 0 stays 0 and is refused below.
      const value = String(policy.value ?? "") === "" ? DEFAULT_SIZE : Number(policy.value);
      // Negated so that NaN, as from "abc", is refused too.
      if (!(value >= 1 && value <= 1000)) refuse(422, "补值须在 1 至 1000 之间");
      if ((policy.fill_missing || policy.first_skc) && confirmed !== true) refuse(422, "开启尺寸补值前请先确认");
      return size.set({ ...size.get(), ...policy, value });
    },
    "GET /api/publish-material-policy": () => material.get(),
    "PUT /api/publish-material-policy": (request) => {
      // Leaving out `fabric_fallback` switches it off, without confirmation.
      const { fabric_fallback = false, confirmed } = request.json<{ fabric_fallback: boolean; confirmed: boolean }>();
      if (fabric_fallback && confirmed !== true) refuse(422, "开启材质补值前请先确认");
      return material.set({ fabric_fallback });
    },
  };
}
