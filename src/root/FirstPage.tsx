import { useEffect, useState } from "react";
import packageInfo from "../../package.json";

type ServerState = "asking" | "running" | "away";

const SERVER_TEXTS: Record<ServerState, string> = {
  asking: "Looking for the sync server…",
  running: "The sync server is running.",
  away: "The sync server does not answer.",
};

/** The server that the shell was started with, else the one on this machine. */
function serverUrl(): string {
  return window.kestrova?.bootstrapSyncConfig.serverUrl || "http://127.0.0.1:8787";
}

export function FirstPage() {
  const [server, setServer] = useState<ServerState>("asking");

  useEffect(() => {
    const request = new AbortController();
    const ask = () =>
      fetch(`${serverUrl()}/health`, { signal: request.signal })
        .then((reply) => setServer(reply.ok ? "running" : "away"))
        .catch(() => request.signal.aborted || setServer("away"));
    void ask();
    const timer = setInterval(ask, 5000);
    return () => {
      clearInterval(timer);
      request.abort();
    };
  }, []);

  return (
    <main className="grid h-full place-items-center">
      <section className="flex w-105 flex-col items-center gap-2 rounded-l bg-panel p-8 shadow-float">
        <h1 className="font-title text-xl font-semibold">Kestrova</h1>
        <p className="text-s text-faint tabular-nums">v{packageInfo.version}</p>
        <p className="mt-4 text-m text-muted" role="status">
          {SERVER_TEXTS[server]}
        </p>
      </section>
    </main>
  );
}
