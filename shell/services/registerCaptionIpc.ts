import type { IpcMain, Session } from "electron";
import { failureText, handle, handleResult, on, resultOf } from "#bridge/main";
import { bridgeMembers as members } from "#bridge/members";
import { createChunkTranscription } from "./captionChunks";
import { createCaptionRealtimeService } from "./captionRealtimeService";

const UNKNOWN = "Unknown error";

export interface CaptionDependencies {
  ipcMain: Pick<IpcMain, "handle" | "on">;
  /** Its default session is there once the application is ready. */
  session: { defaultSession: Pick<Session, "resolveProxy"> };
}

/** The channels by which a page has its call captioned. */
export function registerCaptionIpcHandlers({ ipcMain, session }: CaptionDependencies): void {
  const relay = createCaptionRealtimeService((address) => session.defaultSession.resolveProxy(address));
  const chunks = createChunkTranscription();

  handle(ipcMain, members.copilotStartRealtimeCaptionStream, ({ sender }, request) =>
    resultOf(UNKNOWN, () => relay.startRealtimeCaptionSession(request, sender)),
  );
  on(ipcMain, members.copilotSendRealtimeCaptionAudio, (_event, packet) => {
    try {
      relay.appendRealtimeCaptionAudio(packet);
    } catch (failure) {
      const { channel } = members.copilotSendRealtimeCaptionAudio;
      console.warn(`[${channel}] failed to append realtime audio chunk:`, failureText(failure, UNKNOWN));
    }
  });
  handleResult(ipcMain, members.copilotStopRealtimeCaptionStream, UNKNOWN, relay.stopRealtimeCaptionSession);
  handleResult(
    ipcMain,
    members.copilotReconnectRealtimeCaptionStream,
    UNKNOWN,
    relay.reconnectRealtimeCaptionSession,
  );
  handleResult(
    ipcMain,
    members.copilotRenewRealtimeCaptionStream,
    UNKNOWN,
    relay.renewRealtimeCaptionSession,
  );
  handleResult(
    ipcMain,
    members.copilotCreateRealtimeCaptionSession,
    UNKNOWN,
    relay.createRealtimeTranscriptionSession,
  );

  handleResult(ipcMain, members.copilotStartCaptionSession, UNKNOWN, chunks.startCaptionSession);
  handleResult(ipcMain, members.copilotTranscribeCaptionChunk, UNKNOWN, chunks.transcribeCaptionChunk);
  handleResult(ipcMain, members.copilotEndCaptionSession, UNKNOWN, chunks.endCaptionSession);
}
