import { onChange } from "#lib/store";
import { enteredWorkspace } from "./phase";

/**
 * For a room that owns its state: it is made when it is first asked for, outlives its view, and is stopped when the
 * person leaves the workspace. The next one gets its own.
 */
export function perWorkspace<Room extends { stop(): void }>(create: () => Room): () => Room {
  let room: Room | null = null;
  return () => {
    if (room) return room;
    room = create();
    const end = onChange(enteredWorkspace, () => {
      end();
      const left = room;
      room = null;
      left?.stop();
    });
    return room;
  };
}
