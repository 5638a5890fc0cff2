/** A conversation that is dragged to the starred ones. */
import type { DragEvent } from "react";

/**
 * Drags from elsewhere have no entry under this type.
 */
const CHAT_CHANNEL_DRAG_TYPE = "application/x-kestrova-chat-channel-id";

export function setDraggedChannelId(data: DataTransfer, channelId: string): void {
  data.setData(CHAT_CHANNEL_DRAG_TYPE, channelId);
  data.effectAllowed = "move";
}

export function readDraggedChannelId(data: DataTransfer): string | null {
  // getData gives an empty string for a missing type, so such a drag reads as null.
  return data.getData(CHAT_CHANNEL_DRAG_TYPE).trim() || null;
}

export function allowChannelDrop(event: DragEvent): void {
  // Unless dragover is cancelled, browsers refuse the drop.
  event.preventDefault();
  event.dataTransfer.dropEffect = "move";
}
