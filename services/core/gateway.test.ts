/*
 * Feeds known and unknown broker errors through a gateway with a fake transport, and checks that
 * code and status survive while the text becomes Chinese.
 */
import { expect, test } from "vitest";
import { SAFE_UPSTREAM_ERRORS } from "../../desktop/gateway/broker-errors";
import { createGateway } from "./gateway";

test("whatever the broker answers, the seller reads Chinese", async () => {
  const answers = { ...SAFE_UPSTREAM_ERRORS, REQUEST_TOO_LARGE: { statusCode: 413, message: "Gateway request exceeds 5242880 bytes." }, NEW_CODE: { statusCode: 400, message: "Something new." } };
  for (const [code, { statusCode: status, message }] of Object.entries(answers)) {
    const gateway = createGateway(async () => ({ status, value: { ok: false, error: { code, message } } }));
    // Four Chinese characters in a row are required; `code` names the failing case.
    await expect(gateway.call("/v1/commands", {}), code).rejects.toMatchObject({ code, status, detail: expect.stringMatching(/[一-鿿]{4}/) });
  }
});
