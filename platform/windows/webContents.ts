import { EventEmitter } from "node:events";
import { readFileSync } from "node:fs";
import type { WebContents as ElectronWebContents, Input, Rectangle } from "electron";
import type { CDPSession, Protocol as DevTools } from "puppeteer-core";
import { refusable } from "../application/app";
import { answerCall, answerSync, hearMessage } from "../application/ipcMain";
import { handledAddresses, redirectToHandler } from "../application/protocol";
import { defaultSession, mayCapture } from "../application/session";
import { pressKey } from "../desktop/globalShortcut";
import { handToDesktop } from "../desktop/handOver";
import type { PartOf } from "../partOf";
import { createImage } from "../pictures/nativeImage";
import { getRuntime } from "../runtime";
import { type PageKey, pageChannels } from "./pageInput";
import { movePointer } from "./screen";

type WindowOpenHandler = Parameters<ElectronWebContents["setWindowOpenHandler"]>[0];

/** What the window around a page does for it. */
export interface PageHost {
  setZoom(factor: number): void;
  openDevTools(): void;
  /** The page came into sight. */
  shown(): void;
}

function deferred<Value>() {
  let settle = {} as { resolve: (value: Value) => void; reject: (error: Error) => void };
  const promise = new Promise<Value>((resolve, reject) => {
    settle = { resolve, reject };
  });
  return { promise, ...settle };
}

let created = 0;

/** The page in a window. Until the browser has opened that window, everything asked of the page waits. */
export class WebContents extends EventEmitter implements PartOf<ElectronWebContents> {
  readonly id = ++created;
  readonly session = defaultSession;
  #host: PageHost;
  #preload: string | undefined;
  #attached = deferred<CDPSession>();
  #frameId = "";
  #url = "";
  /** The document that is shown, and the last one that finished loading. */
  #document = "";
  #finished = "";
  #isLoading = false;
  /** Navigations that the application began are not its page's, and so not asked about. */
  #ownNavigations = 0;
  #isDestroyed = false;
  #zoom = 1;
  #answerWindowOpen: WindowOpenHandler = () => ({ action: "allow" });

  constructor(host: PageHost, preload?: string) {
    super();
    this.#host = host;
    this.#preload = preload;
    // A page that nobody waits for any more may go without an answer.
    this.#attached.promise.catch(() => {});
  }

  /** Takes hold of the page in a window that the browser has just opened; a second time when it had to open anew. */
  async attach(session: CDPSession, frameId: string): Promise<void> {
    if (this.#frameId) this.#attached = deferred();
    this.#frameId = frameId;
    session.on("Page.frameNavigated", ({ frame }) => this.#navigated(frame));
    session.on("Page.navigatedWithinDocument", ({ frameId, url }) => {
      if (frameId === this.#frameId) this.#url = url;
    });
    session.on("Page.lifecycleEvent", (event) => this.#lived(event));
    session.on("Page.windowOpen", ({ url }) => {
      this.#answerWindowOpen({ url } as never);
    });
    session.on("Inspector.targetCrashed", () =>
      this.emit("render-process-gone", {}, { reason: "crashed", exitCode: 1 }),
    );
    session.on("Runtime.consoleAPICalled", ({ args }) => this.#logged(args));
    session.on("Fetch.requestPaused", (event) => void this.#requested(session, event).catch(() => {}));
    await Promise.all([
      session.send("Page.enable"),
      session.send("Page.setLifecycleEventsEnabled", { enabled: true }),
      session.send("Runtime.enable"),
      session.send("Fetch.enable", {
        patterns: [
          { urlPattern: "*", resourceType: "Document" },
          ...handledAddresses().map((urlPattern) => ({ urlPattern })),
        ],
      }),
      this.#preload && this.#installPreload(session, this.#preload),
    ]);
    this.#attached.resolve(session);
  }

  /** Puts the bridge script before the page's own code, in the window's own document alone. */
  async #installPreload(session: CDPSession, path: string): Promise<void> {
    const addresses = getRuntime().link.join(this.id, {
      received: (channel, args) => {
        if (channel === pageChannels.pointer) movePointer(args[0] as never);
        else if (channel === pageChannels.shown) this.#host.shown();
        else hearMessage(this.#self, channel, args);
      },
      invoked: (channel, args) =>
        channel === pageChannels.capture ? mayCapture() : answerCall(this.#self, channel, args),
      askedSync: async (channel, args) => {
        if (channel === pageChannels.key) return this.#pressed(args[0] as PageKey);
        if (channel === pageChannels.navigation) return this.#refusesNavigation(args[0] as string);
        return answerSync(this.#self, channel, args);
      },
    });
    const script = readFileSync(path, "utf8");
    await session.send("Page.addScriptToEvaluateOnNewDocument", {
      source: `if (self === top) ((pageAddresses) => {\n${script}\n})(${JSON.stringify(addresses)});`,
    });
  }

  /** The compiler knows a part of Electron's class here; listeners get what they expect. */
  get #self(): ElectronWebContents {
    return this as unknown as ElectronWebContents;
  }

  #pressed(key: PageKey): boolean {
    if (pressKey(key)) return true;
    const event = refusable();
    this.emit("before-input-event", event, {
      ...key,
      modifiers: [],
      location: 0,
      isComposing: false,
    } satisfies Input);
    return event.defaultPrevented;
  }

  #refusesNavigation(url: string): boolean {
    const event = refusable({ url, isMainFrame: true });
    this.emit("will-navigate", event, url);
    return event.defaultPrevented;
  }

  #navigated({ id, url, urlFragment = "", loaderId }: DevTools.Page.Frame): void {
    if (id !== this.#frameId) return;
    this.#document = loaderId;
    this.#url = url + urlFragment;
    this.#isLoading = true;
    this.emit("did-navigate", {}, this.#url);
  }

  #lived({ frameId, loaderId, name }: DevTools.Page.LifecycleEventEvent): void {
    if (frameId !== this.#frameId || loaderId !== this.#document) return;
    if (name === "DOMContentLoaded") this.emit("dom-ready", {});
    if (name !== "load") return;
    this.#finished = loaderId;
    this.#isLoading = false;
    this.emit("did-finish-load", {});
    this.emit("did-stop-loading", {});
  }

  #logged(args: DevTools.Runtime.RemoteObject[]): void {
    const message = args.map(({ value, description }) => value ?? description ?? "").join(" ");
    this.emit("console-message", { message, level: "info" }, 1, message, 0, "");
  }

  async #requested(session: CDPSession, event: DevTools.Fetch.RequestPausedEvent): Promise<void> {
    if (await redirectToHandler(session, event)) return;
    const { requestId, frameId, request, redirectedRequestId } = event;
    const isPagesWish = frameId === this.#frameId && !redirectedRequestId && this.#ownNavigations === 0;
    if (isPagesWish && this.#refusesNavigation(request.url)) {
      await session.send("Fetch.failRequest", { requestId, errorReason: "Aborted" });
      return;
    }
    if (frameId === this.#frameId) this.#pageLeaves();
    await session.send("Fetch.continueRequest", { requestId });
  }

  /** Said before the next page begins: told later, it could be the new page's connection that is given up. */
  #pageLeaves(): void {
    getRuntime().link.pageLeft(this.id);
  }

  async loadURL(url: string): Promise<void> {
    this.#isLoading = true;
    this.emit("did-start-loading", {});
    const session = await this.#attached.promise;
    // Such a page is requested from nowhere.
    if (url.startsWith("data:")) this.#pageLeaves();
    this.#ownNavigations += 1;
    const { errorText, loaderId } = await session.send("Page.navigate", { url }).finally(() => {
      this.#ownNavigations -= 1;
    });
    if (errorText) {
      this.#isLoading = false;
      this.emit("did-fail-load", {}, -2, errorText, url, true);
      this.emit("did-stop-loading", {});
      throw new Error(`${errorText} loading '${url}'`);
    }
    if (loaderId && loaderId !== this.#finished) {
      await new Promise<void>((resolve, reject) => {
        this.once("did-finish-load", resolve);
        this.once("destroyed", () => reject(new Error(`The window closed while loading '${url}'`)));
      });
    }
    // Behind it lies the empty page that the window was opened with, one press of Alt+Left away.
    await session.send("Page.resetNavigationHistory");
  }

  async executeJavaScript(code: string, userGesture = false): Promise<unknown> {
    if (this.#isLoading || !this.#url) await new Promise((resolve) => this.once("did-stop-loading", resolve));
    const session = await this.#attached.promise;
    const { result, exceptionDetails } = await session.send("Runtime.evaluate", {
      expression: code,
      awaitPromise: true,
      returnByValue: true,
      userGesture,
    });
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
    return result.value;
  }

  async photograph(scale: number, area?: Rectangle) {
    const session = await this.#attached.promise;
    const { cssVisualViewport: view } = await session.send("Page.getLayoutMetrics");
    // A zoomed page measures itself in its own pixels.
    const [x, y, width, height] = [view.pageX, view.pageY, view.clientWidth, view.clientHeight].map(
      (length) => length * (view.zoom ?? 1),
    );
    const whole = { x, y, width, height };
    const { data } = await session.send("Page.captureScreenshot", { clip: { ...(area ?? whole), scale } });
    return createImage(Buffer.from(data, "base64"));
  }

  /** Runs code beside the page that the page can't see, as if the user had just clicked. */
  async runApart(code: string): Promise<unknown> {
    const session = await this.#attached.promise;
    const { executionContextId } = await session.send("Page.createIsolatedWorld", { frameId: this.#frameId });
    const { result, exceptionDetails } = await session.send("Runtime.evaluate", {
      expression: code,
      contextId: executionContextId,
      awaitPromise: true,
      returnByValue: true,
      userGesture: true,
    });
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
    return result.value;
  }

  send(channel: string, ...args: unknown[]): void {
    getRuntime().link.send(this.id, ["event", channel, args]);
  }

  getURL = () => this.#url;
  isDestroyed = () => this.#isDestroyed;

  getZoomFactor = () => this.#zoom;
  setZoomFactor(factor: number): void {
    this.#zoom = factor;
    this.#host.setZoom(factor);
  }

  /** Pages here go on working behind other windows in any case. */
  setBackgroundThrottling(): void {}

  setWindowOpenHandler(handler: WindowOpenHandler): void {
    this.#answerWindowOpen = handler;
  }

  openDevTools(): void {
    this.#host.openDevTools();
  }
  toggleDevTools(): void {
    this.#host.openDevTools();
  }

  startDrag({ file }: { file: string }): void {
    handToDesktop("drag", file);
  }

  destroyed(): void {
    this.#isDestroyed = true;
    getRuntime().link.leave(this.id);
    this.#attached.reject(new Error("The window is closed."));
    this.emit("destroyed", {});
  }
}
