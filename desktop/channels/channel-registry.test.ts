import { describe, expect, it, vi } from "vitest";
import type { StartupStatus } from "../../contracts/bridge";
import type { AccountSession } from "../account/types";
import { registerHandlers } from "./channel-registry";
import { createLogout } from "../quit/logout";
import type { ChannelHandler, HostPage, HostWindow } from "../platform/types";
import { createStoreChannels } from "./store-channels";
import { createSenderCheck } from "./trusted-sender";

it("refuses every sender but the top frame of the main window's page, before the handler runs", () => {
  const page = { url: () => "file:///index.html" } as HostPage;
  const warn = vi.fn();
  const handler = vi.fn(() => ({ canceled: true }) as const);
  const registered = new Map<string, ChannelHandler>();
  const check = createSenderCheck(() => ({ exists: () => true, page }) as HostWindow, { info: vi.fn(), warn, error: vi.fn() });
  registerHandlers(
    { handle: (channel, handle) => void registered.set(channel, handle) },
    check,
    { "app:download-file": handler },
  );
  const ask = registered.get("app:download-file")!;
  const sender = { page, frameUrl: "https://frame.example/", isTopFrame: true };
  expect(ask(sender, "a")).toEqual({ canceled: true });
  expect(handler).toHaveBeenCalledWith("a");
  expect(() => ask({ ...sender, isTopFrame: false }, "a")).toThrow("Untrusted IPC sender.");
  expect(() => ask({ ...sender, page: { url: () => "" } as HostPage, frameUrl: "" })).toThrow("Untrusted IPC sender.");
  expect(handler).toHaveBeenCalledTimes(1);
  expect(warn.mock.calls).toEqual([
    ["[security] rejected IPC sender https://frame.example/"],
    ["[security] rejected IPC sender (unknown)"],
  ]);
});

describe("store channels", () => {
  function stores({ signedIn = true, phase = "ready", message = "" } = {}) {
    const unbindSheinStore = vi.fn(async () => ({ externalStoreId: "1", bindingStatus: "unbound" }) as const);
    const startApiService = vi.fn(async () => ({ phase, message, timestamp: "" }) as StartupStatus);
    const channels = createStoreChannels({
      signedInSession: () => (signedIn ? ({ unbindSheinStore } as unknown as AccountSession) : undefined),
      startApiService,
      createAuthorization: async (mode) => ({ authorizationUrl: mode }),
    });
    return { channels, unbindSheinStore, startApiService };
  }

  it("checks the business mode before it starts the Core, and passes on why the Core is not ready", async () => {
    const { channels, startApiService } = stores();
    await expect(channels.createSheinOAuthAuthorization({ businessMode: "semi_managed" })).rejects.toThrow("Unsupported SHEIN business mode.");
    await expect(channels.createSheinOAuthAuthorization(undefined)).rejects.toThrow("Unsupported SHEIN business mode.");
    expect(startApiService).not.toHaveBeenCalled();
    const ask = (host: ReturnType<typeof stores>) => host.channels.createSheinOAuthAuthorization({ businessMode: "SEMI_MANAGED" });
    expect(await ask(stores())).toEqual({ authorizationUrl: "SEMI_MANAGED" });
    await expect(ask(stores({ phase: "error", message: "端口被占用" }))).rejects.toThrow("端口被占用");
    await expect(ask(stores({ phase: "error" }))).rejects.toThrow("本地服务尚未就绪，请稍后重试");
    await expect(ask(stores({ signedIn: false }))).rejects.toThrow("Authorization is unavailable.");
  });

  it.each([
    [{ storeId: 12345 }, { storeId: "12345", reason: "用户在桌面客户端主动解绑店铺" }],
    [{ storeId: " 12345 ", reason: "  " }, { storeId: "12345", reason: "用户在桌面客户端主动解绑店铺" }],
    [{ storeId: "12345", reason: ` ${"长".repeat(300)}` }, { storeId: "12345", reason: "长".repeat(200) }],
  ])("unbinds %o", async (payload, sent) => {
    const { channels, unbindSheinStore } = stores();
    await channels.unbindSheinStore(payload);
    expect(unbindSheinStore).toHaveBeenCalledWith(sent);
  });

  it.each([undefined, {}, { storeId: 0 }, { storeId: "01234" }, { storeId: "1234" }, { storeId: "1".repeat(33) }])(
    "refuses to unbind %o",
    async (payload) => {
      await expect(stores().channels.unbindSheinStore(payload)).rejects.toThrow("Invalid SHEIN store ID.");
    },
  );
});

it("relaunches after a completed logout only, once its answer is on the way", async () => {
  const quit = { isQuitting: () => false, accept: () => true, quit: vi.fn(() => true) };
  const answer = vi.fn<() => Promise<boolean>>();
  const host = { relocating: false };
  const leaveMember = vi.fn();
  const logout = createLogout({
    quit,
    isRelocating: () => host.relocating,
    leaveMember,
    accountSession: () => ({ logout: answer }) as unknown as AccountSession,
  });
  const nextTurn = () => new Promise((resolve) => setImmediate(resolve));

  host.relocating = true;
  await expect(logout()).rejects.toThrow("正在迁移数据，请完成后再退出账号");
  expect(leaveMember).not.toHaveBeenCalled();
  host.relocating = false;

  answer.mockRejectedValueOnce(new Error("disk full"));
  await expect(logout()).rejects.toThrow("disk full");
  answer.mockResolvedValueOnce(false);
  expect(await logout()).toBe(true);
  await nextTurn();
  expect(quit.quit).not.toHaveBeenCalled();

  answer.mockResolvedValueOnce(true);
  expect(await logout()).toBe(true);
  expect(quit.quit).not.toHaveBeenCalled();
  await nextTurn();
  expect(quit.quit).toHaveBeenCalledExactlyOnceWith("logout", { relaunch: true });
});
