import { type AddressInfo, connect, createServer, type Socket } from "node:net";
import { setTimeout as wait } from "node:timers/promises";

export type Line = Awaited<ReturnType<typeof openLine>>;

/** The way to a server. It can be made long, it can break, and it can lose what the server tells by itself. */
export async function openLine(serverAddress: string) {
  const { hostname, port } = new URL(serverAddress);
  const sockets = new Set<Socket>();
  let isBroken = false;
  let delayMs = 0;
  /** Over these the server tells the window what others do. */
  const feeds = new Set<Socket>();
  let isFeedHeld = false;

  const passOn = (from: Socket, to: Socket) => {
    /** Never before what was said earlier. */
    let free = Promise.resolve();
    const later = (work: () => void) => {
      const arrives = delayMs > 0 ? wait(delayMs / 2) : undefined;
      free = free.then(() => arrives).then(() => void (to.destroyed || work()));
    };
    sockets.add(from);
    from.on("data", (bytes) => {
      if (bytes.includes("/api/notifications/stream")) feeds.add(to);
      if (!isFeedHeld || !feeds.has(from)) later(() => to.write(bytes));
    });
    from.on("end", () => later(() => to.end()));
    from.on("error", () => to.destroy());
    from.on("close", () => sockets.delete(from));
  };
  const server = createServer({ allowHalfOpen: true }, (near) => {
    if (isBroken) return void near.destroy();
    const far = connect({ host: hostname, port: Number(port), allowHalfOpen: true });
    passOn(near, far);
    passOn(far, near);
  });
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));

  const cut = () => {
    isBroken = true;
    for (const socket of sockets) socket.destroy();
  };
  return {
    address: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    /** What is said takes so long there and back. */
    delay(ms: number) {
      delayMs = ms;
    },
    cut,
    /** Everything else goes on, so nobody at the window notices. */
    holdFeed() {
      isFeedHeld = true;
    },
    mend() {
      isBroken = false;
    },
    close() {
      cut();
      server.close();
    },
  };
}
