import { mkdirSync, writeFileSync } from "node:fs";
import { afterEach, describe, expect, it, vi } from "vitest";
import { dataFile, inHome, startApplication, textOf } from "../testApplication";

afterEach(() => void vi.unstubAllEnvs());

describe("settings files", () => {
  it("offers the configured server until another one is stored", async () => {
    vi.stubEnv("KESTROVA_SYNC_BACKEND_URL", " http://sync.example ");
    const { bridge, reload } = startApplication();
    expect(bridge.bootstrapSyncConfig).toMatchObject({ clientId: "", serverUrl: "http://sync.example" });

    mkdirSync(inHome("userData/kestrova"), { recursive: true });
    writeFileSync(dataFile("app-data.json"), '{"other": 1, "syncState": {"seen": 2, "clientId": " c1 "}}');
    expect(
      await bridge.saveBootstrapSyncConfig({ clientId: "  ", serverUrl: "http://mine.example///" }),
    ).toEqual({
      clientId: "c1",
      serverUrl: "http://mine.example",
    });
    expect(JSON.parse(textOf(dataFile("app-data.json")))).toEqual({
      other: 1,
      syncState: { seen: 2, clientId: "c1", serverUrl: "http://mine.example" },
    });
    expect(reload().bootstrapSyncConfig).toEqual({
      ...(await bridge.saveBootstrapSyncConfig()),
      // Offered to whoever cannot reach the stored one.
      namedServerUrl: "http://sync.example",
    });
  });

  it.each(["not json", "[]", '{"syncState": ["x"]}'])("starts without a usable %s", async (content) => {
    vi.stubEnv("KESTROVA_SYNC_BACKEND_URL", "");
    vi.stubEnv("VITE_SYNC_BACKEND_URL", "http://never.example");
    const { bridge, reload } = startApplication();
    writeFileSync(dataFile("app-data.json"), content);
    expect(reload().bootstrapSyncConfig).toEqual({ clientId: "", serverUrl: "" });
    await bridge.saveBootstrapSyncConfig({ clientId: "c2" });
    expect(reload().bootstrapSyncConfig.clientId).toBe("c2");
  });

  it("keeps settings records, and says when a file is broken", async () => {
    const { bridge } = startApplication();
    expect(await bridge.loadRecordingSettings()).toEqual({ ok: true, data: {} });
    expect(await bridge.saveRecordingSettings({ recordingsFolderPath: "/r" })).toEqual({ ok: true });
    expect(await bridge.loadRecordingSettings()).toEqual({ ok: true, data: { recordingsFolderPath: "/r" } });
    await bridge.saveRecordingSettings([] as never);
    expect(textOf(dataFile("recording-settings-sidecar.json"))).toBe("{}");
    writeFileSync(dataFile("copilot-shortcuts-sidecar.json"), "{");
    expect(await bridge.loadCopilotShortcuts()).toMatchObject({
      ok: false,
      error: expect.stringContaining("JSON"),
      data: null,
    });
  });
});

it("keeps the stealth switch", async () => {
  const { bridge } = startApplication();
  expect(await bridge.stealthSetEnabled({ enabled: true })).toEqual({ enabled: true });
  expect(await bridge.stealthGetStatus()).toMatchObject({ enabled: true, supported: false });
  expect(await bridge.stealthSetEnabled()).toEqual({ enabled: false });
});

it("ends stealth when the page that asked for it goes", async () => {
  const { bridge, page } = startApplication();
  await bridge.stealthSetEnabled({ enabled: true });
  page.emit("did-navigate");
  expect((await bridge.stealthGetStatus()).enabled).toBe(false);
});
