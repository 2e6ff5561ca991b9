/*
 * Answers a signed-in member with a fresh random token, provided that both nonces in the request
 * have the expected form.
 */
import { randomBytes } from "node:crypto";
import { BASE64URL_43, matches } from "../../contracts/checks/contract-values";
import { refuse } from "./errors";
import type { Route } from "./routes";

/** Proof for the local Core that its member is online. */
export const coreTokenRoutes: Route[] = [
  {
    method: "POST",
    path: "core-authorization",
    access: "member",
    handle({ body }) {
      if (!matches(body.instanceNonce, BASE64URL_43) || !matches(body.requestNonce, BASE64URL_43)) refuse("INVALID_REQUEST");
      // 48 bytes make 64 base64url characters, without padding.
      return { token: randomBytes(48).toString("base64url") };
    },
  },
];
